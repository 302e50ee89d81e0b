#pragma once

#include <climits>
#include <memory>
#include <vector>

#include "models/core/Collections.h"
#include "util/OrderedMap.h"
#include "util/Text.h"

namespace models {
class TowerDetailsModel;
class TowerModel;
}  // namespace models

namespace simulation {

using namespace models;
using namespace util;

class Tower;

// Some purchases at a lower price.
struct TowerDiscount {
    Text id;  // two of one id are one discount with the charges of both
    Array<Text> towers;
    int charges = 0;
    float multiplier = 0;   // the fraction taken off
    float subtraction = 0;  // taken off before that

    bool AppliesTo(const TowerModel& tower) const;
};

struct FreeTowerSaveDataModel {
    Text baseTowerID;
    int charges = 0;
};

struct TowerDiscountSaveDataModel {
    Text discountName;
    int charges = 0;
    std::vector<Text> towers;
    float multiplier = 0;
    float subtraction = 0;
};

// What one player may still place and upgrade, and what a new tower costs him. The tower manager keeps the counts up to date.
class TowerInventory {
public:
    static constexpr int kUnlimited = INT_MAX;
    static constexpr int kUnlimitedCharges = 9999;  // from here on they are neither dealt out nor lost

    void Init(const std::vector<Ref<TowerDetailsModel>>& allTowersInTheGame);
    void SetMaxTowerCount(int maxTowerCount);  // -1 for no limit
    void SetTowerMaxes(const std::vector<Ref<TowerDetailsModel>>& towers);
    void SetHero(Text hero);
    void AddTierRestriction(Text baseId, int path, int tier, int change);

    void CreatedTower(const TowerModel& definition);
    void UpdatedTower(const TowerModel& before, const TowerModel& definition);
    void DestroyedTower(const TowerModel& definition);

    bool HasInventory(const TowerModel& definition) const;
    bool HasUpgradeInventory(const TowerModel& definition) const;
    bool IsPathTierLocked(const TowerModel& tower, int path, int tier) const;
    int GetTowerInventoryRemaining(const TowerModel& definition) const;

    int GetFreeTowerCount(const TowerModel& definition) const;
    bool GetFreeTower(const TowerModel& definition, bool useCharge);
    void AddFreeTowers(Text baseId, int numberToAdd);
    void AddTowerDiscount(Text discountName, const Array<Text>& towers, int charges, float multiplier, float subtraction);
    // Adds what all discounts on this tower take off.
    void GetTowerDiscount(const TowerModel& definition, float& multiplier, float& subtraction, bool useCharge);
    float GetTowerCost(const TowerModel& tower) const;  // uses no charge

    std::vector<FreeTowerSaveDataModel> GetFreeTowersSaveData() const;
    void SetFreeTowersSaveData(const std::vector<FreeTowerSaveDataModel>& data);
    std::vector<TowerDiscountSaveDataModel> GetTowerDiscountSaveData() const;
    void SetTowerDiscountSaveData(const std::vector<TowerDiscountSaveDataModel>& data);

    int totalTowerCount = 0;
    int totalTowerMax = kUnlimited;
    OrderedMap<Text, int> towerMaxes;     // by base id
    std::vector<Text> towerDisplayOrder;  // heroes, then towers as the shop shows them
    OrderedMap<Text, int> freeTowers;
    std::vector<TowerDiscount> towerDiscounts;
};

}  // namespace simulation
