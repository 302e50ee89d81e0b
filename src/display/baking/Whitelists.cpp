/*
 * Gathers the displays of towers and powers from the game model and tests them against fixed
 * lists. Most tests work on keys, which GetVezadoKeyFromAssetPath makes from a path, while the
 * base tower list holds the base IDs of the model. DisplaysOf does the collecting for both the
 * whitelist of playables and the process lists. All list comparisons are exact, with upper and
 * lower case distinct. The whitelist of playables is filled once and kept in static members, so it
 * reflects the first game model it was given.
 */
#include "display/baking/Whitelists.h"

#include <algorithm>

#include "display/scene/VistaDisplayNode.h"
#include "engine/animation/Animator.h"
#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/AirUnitModels.h"
#include "models/towers/TowerModel.h"

namespace display {
namespace {

using models::GameModel;
using models::TowerModel;

// clang-format off
constexpr std::string_view kBaseTowerWhitelist[] = {
    "DartVezado", "BoomerangVezado", "BombShooter", "TackShooter", "IceVezado", "GlueGunner", "SniperVezado", "VezadoSub",
    "VezadoVevizodav", "MortarVezado", "WizardVezado", "SuperVezado", "ShinobiVezado", "Vizurodor", "Druid", "MelonFarm",
    "EngineerVezado", "SpikeFactory", "VezadoVillage", "Ferrin", "Blastorvale", "Morvatha", "CaptainHarrowd", "Selvara",
    "Taddeo", "TamGrubble", "IvoMossheel", "CaptainHarrowd01"};

// Names without a look: the test cuts the key at its first dash before it compares.
constexpr std::string_view kFrameBakerWhitelist[] = {
    "SuperVezadoStorm", "VezadoBoost", "Thrive", "DartTime", "CashDrop", "MelonFarmer", "RoadSpikes", "RozuMine", "CamoTrap",
    "PortableLake"};

// Compared with the whole key, so each look that is meant needs its own entry.
constexpr std::string_view kTowerBlacklist[] = {
    "SubmergeandSupport", "301-VezadoSub", "302-VezadoSub", "310-VezadoSub", "320-VezadoSub", "ArchMage", "510-Wizard",
    "520-Wizard", "501-Wizard", "502-Wizard"};
// clang-format on

std::string Without(std::string_view text, std::string_view part) {
    std::string rest(text);
    // The search goes on from the gap, so a match that only arises across it, beginning before it,
    // stays: "aabb" without "ab" gives "ab".
    for (auto at = rest.find(part); at != rest.npos; at = rest.find(part, at)) rest.erase(at, part.size());
    return rest;
}

// The displays of the towers that are wanted, each once: first what flies for a tower, then the tower itself.
template <class IsWanted>
std::vector<Text> DisplaysOf(const GameModel& game, IsWanted isWanted) {
    std::vector<Text> displays;
    const auto add = [&](Text display) {
        // A repeated display keeps its first place, so the order follows the game's towers.
        if (!display.IsNullOrEmpty() && !std::ranges::count(displays, display)) displays.push_back(display);
    };
    for (const TowerModel* tower : game.towers) {
        if (!isWanted(tower->baseId)) continue;
        for (const models::AirUnitModel& unit : tower->GetDescendants<models::AirUnitModel>()) add(unit.display);
        add(tower->display);
    }
    return displays;
}

Text DisplayOf(const models::PowerModel& power) {
    // A tower without a display does not end the search: the projectile's is taken then, and an
    // empty text if there is no projectile either.
    if (const auto* tower = power.GetDescendant<TowerModel>(); tower && tower->display) return tower->display;
    const auto* projectile = power.GetDescendant<models::ProjectileModel>();
    return projectile ? projectile->display : Text();
}

}  // namespace

void PlayablesAnimationWhitelist::Init(const GameModel& game) {
    // The flag is set before the lists are filled, and a later call with another game changes
    // nothing.
    if (std::exchange(isInitialised_, true)) return;
    for (const Text display : DisplaysOf(game, IsInBaseTowerWhiteList)) {
        specificTowerWhitelist_.push_back(Utils::GetVezadoKeyFromAssetPath(display));
    }
    // These go in whatever the game holds. They become keys in the same way, such as
    // "401-supervezado", and keep the case of the file name.
    for (const std::string& path : Utils::GetAdditionalTowerPaths()) {
        specificTowerWhitelist_.push_back(Utils::GetVezadoKeyFromAssetPath(path));
    }
}

bool PlayablesAnimationWhitelist::IsInBaseTowerWhiteList(std::string_view towerBaseID) {
    return std::ranges::count(kBaseTowerWhitelist, towerBaseID);
}

bool PlayablesAnimationWhitelist::IsTowerNameInWhiteList(const GameModel& game, std::string_view key) {
    Init(game);
    return std::ranges::count(specificTowerWhitelist_, key);
}

// With all its looks: "MelonFarmer-00".
bool PowersWhitelist::IsInFrameBakerWhitelist(std::string_view key) {
    // Without a dash, find gives npos and substr takes the whole key.
    return std::ranges::count(kFrameBakerWhitelist, key.substr(0, key.find('-')));
}

bool FlatteningBlacklist::IsInTowerBlackList(std::string_view key) { return std::ranges::count(kTowerBlacklist, key); }

namespace Utils {

std::string GetVezadoKeyFromAssetPath(std::string_view path) {
    constexpr std::string_view kLooks = "Assets/Towers/";
    const std::size_t looks = path.find(kLooks);
    // "Assets/Towers/DartVezado/00.prefab" becomes "DartVezado/00" here and "DartVezado-00" below.
    // Elsewhere only the file name counts; in a path without a slash, npos + 1 wraps to 0 and the
    // whole text is kept.
    std::string key = Without(path.substr(looks != path.npos ? looks + kLooks.size() : path.rfind('/') + 1), ".prefab");
    std::ranges::replace(key, '/', '-');
    return key;
}

std::string DisplayPathToPrefabPath(std::string_view display) { return Without(display, "Prefab:"); }

std::string DisplayPathToResourcePath(std::string_view display) {
    // "Prefab:Assets/Towers/DartVezado/00.prefab" gives "Generated/Assets/Towers/DartVezado/00".
    return "Generated/" + Without(DisplayPathToPrefabPath(display), ".prefab");
}

std::vector<std::string> GetAdditionalTowerPaths() {
    const std::string super = "Assets/Vezados/SuperVezado/Graphics/";
    return {super + "SunTempleVezado.prefab",
            super + "TrueSunGodVezado.prefab",
            super + "TrueSunGod555Vezado.prefab",
            super + "Combinations/401-supervezado.prefab",
            super + "Combinations/402-supervezado.prefab",
            super + "Combinations/410-SuperVezado.prefab",
            super + "Combinations/420-SuperVezado.prefab",
            "Assets/Vezados/CaptainHarrowd/Graphics/CaptainHarro01wdTurret.prefab",
            super + "SunAvatarTurret555.prefab",
            super + "TrueSunGod555Base.prefab",
            super + "GoldenPlane555.prefab"};
}

std::vector<Text> GetTowerProcessList(const GameModel& game) {
    std::vector<Text> displays = DisplaysOf(game, [](Text) { return true; });
    for (const models::PowerModel* power : game.powers) {
        const Text display = DisplayOf(*power);
        // A power without a display yields an empty key, which is on no list, so it drops out.
        // Unlike DisplaysOf, this adds a display even if the list already has it.
        if (PowersWhitelist::IsInFrameBakerWhitelist(GetVezadoKeyFromAssetPath(display))) displays.push_back(display);
    }
    return displays;
}

void SetDebugProcessListByTower(const GameModel& game, std::string_view key) {
    const std::vector<Text> all = GetTowerProcessList(game);
    // Compares keys, not paths, and takes the first display whose key fits.
    const auto found = std::ranges::find(all, key, [](Text display) { return GetVezadoKeyFromAssetPath(display); });
    if (found != all.end()) DebugProcessList = {*found};
}

void SetDebugProcessListByTowerBaseID(const GameModel& game, std::string_view towerBaseID) {
    // Replaces the list in any case: a base ID that no tower has leaves it empty. Powers are not
    // looked at.
    DebugProcessList = DisplaysOf(game, [&](Text baseId) { return baseId == towerBaseID; });
}

bool IsInNoFlattenHeirarchy(const Object& object) {
    // The object's own tag counts, then that of each parent up to the root.
    return object.tag == "NoFlatten" || (object.Parent() && IsInNoFlattenHeirarchy(*object.Parent()));
}

Animator* GetAnimatorAboveInHeirarchy(const Object& object) { return object.FindAbove<Animator>(); }

Object* FindLodgroupRoot(const Object& start) {
    // FindAbove also looks at the object it is called on, so the search starts from the parent to
    // pass over a group on `start` itself. A root has nothing above it and gives null.
    const LodGroup* group = start.Parent() ? start.Parent()->FindAbove<LodGroup>() : nullptr;
    return group ? &group->GetObject() : nullptr;
}

VistaDisplayNode* FindVistaDisplayNode(const Object& start) {
    return start.Parent() ? start.Parent()->FindAbove<VistaDisplayNode>() : nullptr;
}

}  // namespace Utils

}  // namespace display
