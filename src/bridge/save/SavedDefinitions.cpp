/*
 * Turns the names, tiers and ids of a saved match back into pointers into the loaded game model.
 * Towers and shots are looked up through a string key in a cache, and only a miss searches the
 * model; a null result is stored too, so a failed search is not repeated. A shot is sought first
 * among the parts of the tower that fired it and then in the whole game. Heroes go straight to the
 * model, and the check for assets keeps nothing between calls.
 */
#include "bridge/save/SavedDefinitions.h"

#include <fmt/format.h>

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/MapSaveDataModel.h"

namespace bridge {

using namespace models;

namespace {

// On the first path: tier 4 is the temple, anything above it the true one.
constexpr int kTempleTier = 4;

// Tries the name as saved, then with each '-' turned into a blank, so "A-B" also finds "A B". Null
// if neither exists.
TowerModel* FindHero(const GameModel& game, Text name) {
    if (TowerModel* hero = game.GetTowerWithName(name)) return hero;
    std::string withBlanks(name.View());
    std::ranges::replace(withBlanks, '-', ' ');
    return game.GetTowerWithName(withBlanks);
}

ProjectileModel* FindShot(const TowerModel& shooter, std::string_view saveId) {
    for (ProjectileModel& shot : shooter.GetDescendants<ProjectileModel>()) {
        const auto* mark = shot.GetChild<SavedProjectileModel>();
        if (mark && mark->saveId == saveId) return &shot;
    }
    return nullptr;
}

// Looks at the definition's own text fields and lists of text only. Models nested in it are not
// entered, so HasAsset walks the descendants itself.
bool HasText(const Model& definition, std::string_view text) {
    for (const FieldInfo& field : definition.Class().AllFields()) {
        if (field.kind == FieldKind::Text && field.In<Text>(definition) == text) return true;
        if (field.kind != FieldKind::ValueArray || field.valueKind != FieldKind::Text) continue;
        for (const Text element : field.In<Array<Text>>(definition))
            if (element == text) return true;
    }
    return false;
}

}  // namespace

bool SavedDefinitions::IsTrueTemple(const player::TowerSaveDataModel& tower) {
    return tower.baseId == "SuperVezado" && tower.pathOneTier > kTempleTier;
}

TowerModel* SavedDefinitions::Of(const player::TowerSaveDataModel& tower) {
    if (!tower.heroId.IsNullOrEmpty()) return FindHero(game_, tower.heroId);
    // A saved 5-0-0 is looked up as "SuperVezado 4 0 0", and shares its cache entry with a real
    // 4-0-0.
    const int pathOneTier = IsTrueTemple(tower) ? kTempleTier : tower.pathOneTier;
    const std::string key =
        fmt::format("{} {} {} {}", tower.baseId.View(), pathOneTier, tower.pathTwoTier, tower.pathThreeTier);
    if (TowerModel* const* known = towers_.Find(key)) return *known;
    return towers_[key] = game_.GetTower(tower.baseId, pathOneTier, tower.pathTwoTier, tower.pathThreeTier);
}

ProjectileModel* SavedDefinitions::Of(const player::ProjectileSaveDataModel& shot, const TowerModel* shooter) {
    const std::string* saveId = shot.metaData.Find("saveId");
    const bool hasSaveId = saveId && !saveId->empty();
    if (hasSaveId && shooter) {
        // The tower's id is part of the key because two towers may have different shots under one
        // save id.
        const std::string key = fmt::format("{} {}", shot.emittedByTowerId, *saveId);
        ProjectileModel* const* known = shots_.Find(key);
        // A null here, fresh or cached, means that this tower has no such shot, and the search
        // goes on in the whole game.
        if (ProjectileModel* own = known ? *known : shots_[key] = FindShot(*shooter, *saveId)) return own;
    }
    const std::string key = hasSaveId ? *saveId : std::string(shot.baseId.View());
    if (ProjectileModel* const* known = shots_.Find(key)) return *known;
    return shots_[key] = hasSaveId ? game_.GetProjectileBySaveId(key) : game_.GetProjectileByName(key, shot.power);
}

bool SavedDefinitions::HasAsset(const Model& definition, std::string_view asset) const {
    if (HasText(definition, asset)) return true;
    for (const Model& part : definition.GetDescendants<Model>())
        if (HasText(part, asset)) return true;
    // Replacements hang on the skins and not on the definition, so the walk through its parts
    // can't meet them.
    for (const SkinModel* skin : game_.skins) {
        for (const SwapTowerGraphicModel* swap : skin->graphics)
            if (swap->lodReplacement == asset) return true;
    }
    return false;
}

}  // namespace bridge
