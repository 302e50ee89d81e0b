#pragma once

#include <vector>

#include "models/core/Model.h"
#include "models/game/SavedShots.h"

namespace models {

class AchievementModel;
class BuffIndicatorModel;
class CoopPlayerIndicatorModel;
class DifficultyModel;
class FreeplayQuorbGroupModel;
class KnowledgeSetModel;
class MapModel;
class ModModel;
class MutatorModModel;
class PowerModel;
class ProductModel;
class ProjectileModel;
class QuorbModel;
class RankInfoModel;
class RoundSetModel;
class SimulationBehaviorModel;
class SkinModel;
class TowerDetailsModel;
class TowerModel;
class TowerTierRestrictionModel;
class TrackArrowModel;
class UpgradeModel;

// What only one match has.
struct MatchRules {
    // Bundles of modifiers: a challenge's starting cash, the event that runs. Each replaces the shared bundle of its
    // name. If there is none, it is added at the end.
    std::vector<Ref<ModModel>> ownMods;
};

// Everything that the game knows: its rules and the tables of all content. One is loaded at the start and never
// changes; each match plays on a copy. The copy starts with the rules below at their start values and has no map.
class GameModel final : public Model {
public:
    DEFINITION(GameModel, Model)
    float cash;
    float startingHealth;
    float maxHealth;
    float startingShield;
    float maxShield;
    float sellMultiplier;                // the share of what a tower cost that selling it returns
    float selectedDifficultyRating;      // scales the experience of a round
    float incomeModifier;                // without effect
    float maxSoftcapHealth;              // of lives that are gained above this,
    float softcapHealthPercentModifier;  // only this share stays
    bool lockedAutoPlay;                 // rounds start by themselves, and the player cannot change that
    Text quorbSet;                       // the round set to play
    bool towerSellEnabled;
    bool powersEnabled;
    int maxTowerCount;  // -1 for no limit
    bool continueEnabled;
    Text gameMode;  // one of ModeType
    int freeplayRoundSeed;
    bool distributeInventory;   // in co-op the towers are dealt out among the players
    bool usePreSelectedHeroes;  // heroSet says who may be placed, and not what the players chose
    bool reverseMode;
    Array<SimulationBehaviorModel> behaviors;
    Array<TowerModel> towers;  // every form of every tower
    Array<UpgradeModel> upgrades;
    Dictionary<UpgradeModel> upgradesByName;
    Array<QuorbModel> quorbs;
    Dictionary<QuorbModel> quorbsByName;  // by id
    Array<DifficultyModel> difficultyModels;
    Array<RoundSetModel> roundSets;
    Dictionary<RoundSetModel> roundSetsByName;  // by sceneName
    Array<FreeplayQuorbGroupModel> freeplayGroups;
    Array<KnowledgeSetModel> knowledgeSets;
    Array<RankInfoModel> rankInfo;  // by rank
    Array<PowerModel> powers;
    Array<AchievementModel> achievementModels;
    Array<TowerDetailsModel> towerSet;
    Array<TowerDetailsModel> heroSet;
    Array<ModModel> mods;
    Ref<MapModel> map;  // of a match's copy
    Array<ProductModel> products;
    Ref<TrackArrowModel> trackArrowModel;
    Array<TowerTierRestrictionModel> towerTierRestrictions;
    Array<SkinModel> skins;
    Array<CoopPlayerIndicatorModel> coopPlayerIndicators;
    Array<BuffIndicatorModel> buffIndicatorModels;
    float globalQuorbScale;  // of the units' displays, as the player likes it
    SavedShots savedShots;

    // The data of one match: a copy, changed by the bundles that the names switch on. This stays as it is.
    Ref<GameModel> CreateModded(const std::vector<Text>& activeMods, MapModel* forMap = nullptr,
                                const MatchRules& rules = {}) const;
    // The powers alone as such a match has them, in the order of `powers`.
    std::vector<Ref<PowerModel>> GetModdedPowers(const std::vector<Text>& activeMods) const;

    void UpdateQuorbNames();  // after a change of quorbs
    // Takes over the other's content: an entry replaces the one of its name, new ones come last.
    void Combine(const GameModel& with);

    // Those that return a reference throw std::out_of_range when there is no such thing; the others return null.
    QuorbModel& GetQuorb(Text id) const;
    QuorbModel& GetQuorb(Text baseName, bool camo, bool regrow = false, bool fortified = false) const;
    UpgradeModel& GetUpgrade(Text id) const;
    RoundSetModel& GetRoundSetByName(Text sceneName) const;
    RoundSetModel& GetRoundSet() const { return GetRoundSetByName(quorbSet); }
    RankInfoModel& GetRankInfo(int rank) const;
    TowerModel* GetTowerWithName(Text towerName) const;
    TowerModel* GetTowerFromId(Text id) const;  // those that powers put down too
    TowerModel* GetTower(Text baseId, int pathOneTier = 0, int pathTwoTier = 0, int pathThreeTier = 0) const;
    Array<TowerModel> GetTowersWithBaseId(Text baseId) const;
    PowerModel* GetPowerWithName(Text powerName) const;
    ProductModel* GetProduct(Text id) const;
    ProjectileModel* GetProjectileByName(Text projectileName, bool checkPowerProjectile = false) const;
    ProjectileModel* GetProjectileBySaveId(Text saveId) const;
    MutatorModModel* GetMod(Text modName) const;
    ModModel* GetModModel(Text modName) const;
    int GetHeroUnlockLevel(Text heroId) const;  // -1 for a hero that no rank unlocks
    float GetVezadoMoneyReward(Text modeDifficulty, Text trackDifficulty) const;

    void StartValues();
    void FixedValues() { name = ""; }
    void Built();

private:
    template <class T>
    Array<T> CombineArray(const Array<T>& origin, const Array<T>& with);
    void UpdateUpgradeNames();
    void UpdateRoundSetNames();
};

}  // namespace models
