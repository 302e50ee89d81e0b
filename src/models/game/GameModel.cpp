/*
 * Holds the tables of all game content, finds entries in them and merges a second set of data into
 * them. Built fills three dictionaries from the arrays, and the lookups for units, upgrades and
 * round sets go through these; the other lookups search an array or walk the whole tree of
 * definitions. Whatever replaces one of the three arrays has to update its dictionary afterwards,
 * as Combine does. Lookups that return a reference go through Existing, which throws, while the
 * others give null for a miss.
 */
#include "models/game/GameModel.h"

#include <algorithm>
#include <stdexcept>

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/ModModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"

namespace models {

DEFINE_MODEL(GameModel, "Assets.Scripts.Models") {
    FIELDS(cash, startingHealth, maxHealth, startingShield, maxShield, sellMultiplier, selectedDifficultyRating,
           incomeModifier, maxSoftcapHealth, softcapHealthPercentModifier, lockedAutoPlay, quorbSet, towerSellEnabled,
           powersEnabled, maxTowerCount, continueEnabled, gameMode, freeplayRoundSeed, distributeInventory,
           usePreSelectedHeroes, reverseMode, behaviors, towers, upgrades, upgradesByName, quorbs, quorbsByName,
           difficultyModels, roundSets, roundSetsByName, freeplayGroups, knowledgeSets, rankInfo, powers,
           achievementModels, towerSet, heroSet, mods, map, products, trackArrowModel, towerTierRestrictions, skins,
           coopPlayerIndicators, buffIndicatorModels, globalQuorbScale, savedShots);
    f.Children({towers, upgrades, quorbs, difficultyModels, rankInfo, knowledgeSets, powers, roundSets,
                achievementModels, freeplayGroups, towerSet, heroSet, mods, skins, coopPlayerIndicators,
                buffIndicatorModels, trackArrowModel, map});
    f.AlwaysNull({behaviors, map});
    f.RunTimeOnly({savedShots});

    // A copy takes the content, while the rules start anew.
    f.Forgets({cash,
               startingHealth,
               maxHealth,
               startingShield,
               maxShield,
               sellMultiplier,
               selectedDifficultyRating,
               incomeModifier,
               maxSoftcapHealth,
               softcapHealthPercentModifier,
               lockedAutoPlay,
               quorbSet,
               towerSellEnabled,
               powersEnabled,
               maxTowerCount,
               continueEnabled,
               gameMode,
               freeplayRoundSeed,
               distributeInventory,
               usePreSelectedHeroes,
               reverseMode,
               globalQuorbScale});
    // Products are left out of a copy too, so GetProduct is for the loaded data and not for a
    // match.
    f.Forgets({behaviors, map, products});
    // The dictionaries refer to definitions. Built makes new ones for each copy, so that their
    // entries are the copy's own definitions and not those of the original.
    f.Computes({upgradesByName, quorbsByName, roundSetsByName});
    f.NeverEqual();
}

void GameModel::StartValues() {
    cash = 650;
    startingHealth = 150;
    maxHealth = 5000;
    // A tower that cost 500 sells for 400.
    sellMultiplier = 0.8f;
    selectedDifficultyRating = 1;
    incomeModifier = 1;
    maxSoftcapHealth = 1000;
    softcapHealthPercentModifier = 0.05f;
    // GetRoundSet looks this up by sceneName and throws if the data has no such round set.
    quorbSet = "DefaultRoundSet";
    towerSellEnabled = true;
    powersEnabled = true;
    maxTowerCount = -1;
    continueEnabled = true;
    gameMode = "";
    freeplayRoundSeed = 1;
    globalQuorbScale = 1;
}

void GameModel::Built() {
    // The dictionaries have to exist before the update methods below put entries into them.
    upgradesByName = Dictionary<UpgradeModel>::Make();
    quorbsByName = Dictionary<QuorbModel>::Make();
    roundSetsByName = Dictionary<RoundSetModel>::Make();
    UpdateUpgradeNames();
    UpdateRoundSetNames();
    UpdateQuorbNames();
}

// Adds to the dictionary without clearing it, so a name that has left the array would still be
// found. That suits Combine, which replaces or appends upgrades but drops no name.
void GameModel::UpdateUpgradeNames() {
    for (UpgradeModel* upgrade : upgrades) upgradesByName.Set(upgrade->name, upgrade);
}
void GameModel::UpdateQuorbNames() {
    // The key is the id and not the name, since GetQuorb builds and looks up ids.
    for (QuorbModel* quorb : quorbs) quorbsByName.Set(quorb->id, quorb);
}
void GameModel::UpdateRoundSetNames() {
    for (RoundSetModel* set : roundSets) roundSetsByName.Set(set->sceneName, set);
}

// ---- combining ------------------------------------------------------------------------------------------------------

template <class T>
Array<T> GameModel::CombineArray(const Array<T>& origin, const Array<T>& with) {
    // The old array stops being a child before the merged one becomes one at the end; otherwise
    // walks would meet both. The caller still has to store the result in its field.
    RemoveChild(origin);
    const auto named = [](const Array<T>& in, Text wanted) {
        return std::find_if(in.begin(), in.end(), [&](T* one) { return one->name == wanted; });
    };
    std::vector<T*> combined;
    // Own entries keep their places. With A, B here and B, C in the other, the result is A, the
    // other's B, C.
    for (T* own : origin) {
        const auto other = named(with, own->name);
        combined.push_back(other == with.end() ? own : *other);
    }
    // The check is against the own entries alone, so two new ones of the same name would both be
    // appended.
    for (T* other : with)
        if (named(origin, other->name) == origin.end()) combined.push_back(other);

    // The array gets its length when it is made, which is why the entries are gathered in a vector
    // first. They are the same objects as in the two sources, not clones.
    Array<T> result(static_cast<int>(combined.size()));
    for (int i = 0; i < result.Length(); ++i) result.Set(i, combined[i]);
    AddChild(result);
    return result;
}

void GameModel::Combine(const GameModel& with) {
    towers = CombineArray(towers, with.towers);
    upgrades = CombineArray(upgrades, with.upgrades);
    // Has to follow the assignment above, or GetUpgrade would go on returning replaced upgrades.
    // The same holds for the two other update calls.
    UpdateUpgradeNames();
    quorbs = CombineArray(quorbs, with.quorbs);
    UpdateQuorbNames();
    difficultyModels = CombineArray(difficultyModels, with.difficultyModels);
    rankInfo = CombineArray(rankInfo, with.rankInfo);
    knowledgeSets = CombineArray(knowledgeSets, with.knowledgeSets);
    powers = CombineArray(powers, with.powers);
    roundSets = CombineArray(roundSets, with.roundSets);
    UpdateRoundSetNames();
    achievementModels = CombineArray(achievementModels, with.achievementModels);
    freeplayGroups = CombineArray(freeplayGroups, with.freeplayGroups);
    towerSet = CombineArray(towerSet, with.towerSet);
    heroSet = CombineArray(heroSet, with.heroSet);
    mods = CombineArray(mods, with.mods);
    // A single definition has no name to match: the other's wins if it has one, and null keeps the
    // own.
    if (with.trackArrowModel) trackArrowModel = with.trackArrowModel;
    towerTierRestrictions = CombineArray(towerTierRestrictions, with.towerTierRestrictions);
    coopPlayerIndicators = CombineArray(coopPlayerIndicators, with.coopPlayerIndicators);
    if (with.map) map = with.map;
}

// ---- looking up -----------------------------------------------------------------------------------------------------

namespace {

// The first match in array order, so among duplicates the earlier entry wins.
template <class T, class Test>
T* First(const Array<T>& in, Test test) {
    for (T* one : in)
        if (test(*one)) return one;
    return nullptr;
}

// Turns a null from a lookup into an exception that names the kind of thing and the key, so that
// callers can use the reference without a check.
template <class T>
T& Existing(T* found, const char* what, std::string_view key) {
    if (!found) throw std::out_of_range("the game data has no " + std::string(what) + " \"" + std::string(key) + "\"");
    return *found;
}

}  // namespace

QuorbModel& GameModel::GetQuorb(Text id) const { return Existing(quorbsByName.Find(id), "unit", id); }

QuorbModel& GameModel::GetQuorb(Text baseName, bool camo, bool regrow, bool fortified) const {
    // The order of the suffixes is part of the id. The base name "Red" with camo and regrow gives
    // "RedRegrowCamo"; "RedCamoRegrow" would be another key.
    std::string id(baseName.View());
    if (regrow) id += "Regrow";
    if (fortified) id += "Fortified";
    if (camo) id += "Camo";
    return GetQuorb(id);
}

UpgradeModel& GameModel::GetUpgrade(Text id) const { return Existing(upgradesByName.Find(id), "upgrade", id); }
RoundSetModel& GameModel::GetRoundSetByName(Text sceneName) const {
    return Existing(roundSetsByName.Find(sceneName), "round set", sceneName);
}

RankInfoModel& GameModel::GetRankInfo(int rank) const {
    // The rank is the index into the array, so rankInfo has to be sorted by rank without gaps. The
    // range is checked before the access, and a rank outside it becomes null, which Existing turns
    // into the exception.
    return Existing(rank >= 0 && rank < rankInfo.Length() ? rankInfo[rank] : nullptr, "rank", std::to_string(rank));
}

TowerModel* GameModel::GetTowerWithName(Text towerName) const {
    return First(towers, [&](const TowerModel& tower) { return tower.name == towerName; });
}

TowerModel* GameModel::GetTowerFromId(Text id) const {
    // The regular towers come first, so a power's tower of the same name is found only if towers
    // has none.
    if (TowerModel* tower = GetTowerWithName(id)) return tower;
    const PowerModel* power = First(powers, [&](const PowerModel& one) { return one.tower && one.tower->name == id; });
    return power ? power->tower.Get() : nullptr;
}

TowerModel* GameModel::GetTower(Text baseId, int pathOneTier, int pathTwoTier, int pathThreeTier) const {
    // A base tower may carry just its baseId as its name, without the tiers.
    const bool isBase = pathOneTier == 0 && pathTwoTier == 0 && pathThreeTier == 0;
    // For the baseId "X" and the tiers 2, 0, 3 this is "X-203".
    const std::string form = std::string(baseId.View()) + "-" + std::to_string(pathOneTier) +
                             std::to_string(pathTwoTier) + std::to_string(pathThreeTier);
    // Walks all descendants and not just towers, so a tower nested in another definition can be
    // found too.
    for (TowerModel& tower : GetDescendants<TowerModel>()) {
        if (tower.baseId != baseId) continue;
        // The form may be just a part of the name, so names with something before or after it
        // match as well. The first one in the walk is returned.
        if ((isBase && tower.name == baseId) || tower.name.Contains(form)) return &tower;
    }
    return nullptr;
}

Array<TowerModel> GameModel::GetTowersWithBaseId(Text baseId) const {
    // Without any towers the caller gets an empty array and not null, so it can loop over the
    // result.
    if (!towers) return Array<TowerModel>(0);
    return towers.Without([&](const TowerModel* tower) { return tower->baseId != baseId; });
}

PowerModel* GameModel::GetPowerWithName(Text powerName) const {
    return First(powers, [&](const PowerModel& power) { return power.name == powerName; });
}

ProductModel* GameModel::GetProduct(Text id) const {
    return First(products, [&](const ProductModel& product) { return product.productID == id; });
}

ProjectileModel* GameModel::GetProjectileByName(Text projectileName, bool checkPowerProjectile) const {
    for (ProjectileModel& projectile : GetDescendants<ProjectileModel>()) {
        // With checkPowerProjectile set, a projectile of the right name but without a
        // PowerProjectileModel is passed over and the search goes on.
        if (projectile.name == projectileName && (!checkPowerProjectile || projectile.GetChild<PowerProjectileModel>()))
            return &projectile;
    }
    return nullptr;
}

ProjectileModel* GameModel::GetProjectileBySaveId(Text saveId) const {
    for (SavedProjectileModel& saved : GetDescendants<SavedProjectileModel>()) {
        // The result is the projectile that the saved mark refers to, not the mark itself.
        if (saved.saveId == saveId) return saved.projectileModel.Get();
    }
    return nullptr;
}

MutatorModModel* GameModel::GetMod(Text modName) const {
    // Bundles are searched wherever they sit in the tree, such as in a difficulty, and not only in
    // mods. If several bundles have a modifier of this name, the first one met is returned.
    for (ModModel& bundle : GetDescendants<ModModel>()) {
        for (MutatorModModel* mod : bundle.mutatorMods)
            if (mod->name == modName) return mod;
    }
    return nullptr;
}

ModModel* GameModel::GetModModel(Text modName) const {
    for (ModModel& bundle : GetDescendants<ModModel>())
        if (bundle.name == modName) return &bundle;
    return nullptr;
}

int GameModel::GetHeroUnlockLevel(Text heroId) const {
    int level = -1;
    // There is no early exit: if several ranks unlock the hero, the last in the array counts. The
    // level is the entry's own rank and not its index.
    for (const RankInfoModel* info : rankInfo)
        if (info->GetHero() == heroId) level = info->rank;
    return level;
}

float GameModel::GetVezadoMoneyReward(Text modeDifficulty, Text trackDifficulty) const {
    const DifficultyModel* found =
        First(difficultyModels, [&](const DifficultyModel& one) { return one.name == modeDifficulty; });
    // An unknown difficulty earns nothing instead of throwing.
    return found ? found->GetScaledVezadoMoney(trackDifficulty) : 0;
}

}  // namespace models
