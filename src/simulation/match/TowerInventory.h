#pragma once

#include <climits>
#include <vector>

#include "models/core/Collections.h"
#include "models/game/SaveData.h"
#include "util/OrderedMap.h"
#include "util/Text.h"

namespace models {
class TowerDetailsModel;
class TowerModel;
}  // namespace models

namespace simulation {

class MatchState;

using namespace models;
using namespace util;

// Some purchases at a lower price.
struct TowerDiscount {
    Text id;             // two of one id are one discount with the charges of both
    Array<Text> towers;  // names of definitions
    int charges = 0;
    float multiplier = 0;   // the fraction taken off
    float subtraction = 0;  // taken off before that

    // Adds what it takes off this tower; false when it is not for that one, or used up.
    bool TowerCostTransform(const TowerModel& tower, float& totalMultiplier, float& totalDirectValueChange) const;
};

// How many towers of one kind a player may have.
struct TowerAllowance {
    Text towerId;
    int count = 0;  // -1 for no limit
};

// What one player may still place and upgrade, and what a new tower costs him. The tower manager keeps the counts up to
// date. They may exceed what is allowed, when a player who leaves hands towers over.
class TowerInventory {
public:
    static constexpr int kUnlimited = INT_MAX;
    static constexpr int kUnlimitedCharges = 9999;  // from here on they are not dealt out

    // Towers of one kind: how many there are and may be, in all and on each tier of each upgrade path. Heroes have a
    // single path.
    struct Kind {
        struct Tier {
            int count = 0;
            int max = kUnlimited;
            bool IsFull() const { return count >= max; }
        };
        int count = 0;
        int max = kUnlimited;
        int tierMax = 0;
        std::vector<Tier> tiers;  // path after path

        int PathCount() const { return static_cast<int>(tiers.size()) / tierMax; }
        Tier& At(int path, int tier) { return tiers[path * tierMax + tier]; }
        const Tier& At(int path, int tier) const { return tiers[path * tierMax + tier]; }
    };

    void Init(const std::vector<TowerDetailsModel*>& allTowersInTheGame);
    void SetMaxTowerCount(int maxTowerCount) { totalTowerMax = maxTowerCount == -1 ? kUnlimited : maxTowerCount; }
    void SetTowerMaxes(const std::vector<TowerAllowance>& towers);  // who is not among them may not be placed
    void SetHero(Text hero);
    void AddTierRestriction(Text baseId, int path, int tier, int change);

    void CreatedTower(const TowerModel& definition);
    void UpdatedTower(const TowerModel& before, const TowerModel& definition);
    void DestroyedTower(const TowerModel& definition);

    bool HasInventory(const TowerModel& definition) const;
    bool HasUpgradeInventory(const TowerModel& definition) const;
    bool IsPathTierLocked(const TowerModel& tower, int path, int tier) const;
    int GetTowerInventoryRemaining(const TowerModel& definition) const;
    OrderedMap<Text, int> GetTowerInventoryMaxes() const;  // by base id
    std::vector<Text> RetrieveTowerDisplayOrder() const;

    int GetFreeTowerCount(const TowerModel& definition) const;
    bool GetFreeTower(const TowerModel& definition, bool useCharge);
    void AddFreeTowers(Text baseId, int numberToAdd) { freeTowers[baseId] += numberToAdd; }
    void AddTowerDiscount(Text discountName, const Array<Text>& towers, int charges, float multiplier,
                          float subtraction);
    // Adds what all discounts on this tower take off.
    void GetTowerDiscount(const TowerModel& definition, float& multiplier, float& subtraction, bool useCharge);
    float GetTowerCost(const TowerModel& tower) const;  // uses no charge
    // The rule for the price of any new tower.
    static float DiscountedCost(float cost, float multiplier, float subtraction);

    std::vector<FreeTowerSaveDataModel> GetFreeTowersSaveData() const;
    void SetFreeTowersSaveData(const std::vector<FreeTowerSaveDataModel>& data);
    std::vector<TowerDiscountSaveDataModel> GetTowerDiscountSaveData() const;
    void SetTowerDiscountSaveData(const std::vector<TowerDiscountSaveDataModel>& data);

    void State(MatchState& state) const;  // for the match's fingerprint

    int totalTowerCount = 0;
    int totalTowerMax = kUnlimited;
    OrderedMap<Text, Kind> kinds;  // by base id; heroes first, then towers as the shop shows them
    OrderedMap<Text, int> freeTowers;
    std::vector<TowerDiscount> towerDiscounts;

private:
    void Count(const TowerModel& definition, int by);
};

}  // namespace simulation
