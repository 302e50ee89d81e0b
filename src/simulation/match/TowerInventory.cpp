/*
 * Keeps a grid of counts and limits for each kind of tower, and works out from it what may be
 * placed or upgraded and at what price. Init builds the grids, the setters narrow the limits, and
 * created, updated and destroyed towers then move the counts that the checks compare with those
 * limits. A base id that Init did not register has no grid: its limits are ignored and the checks
 * refuse it. Prices draw on two further stores, free towers by base id and discounts by definition
 * name, and both can be written to a save and restored.
 */
#include "simulation/match/TowerInventory.h"

#include "models/game/ShopModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/objects/MatchState.h"
#include "util/Constants.h"
#include "util/Math.h"

namespace simulation {

// The tiers of a path include tier 0.
static constexpr int kPathMax = Constants::pathCount, kTierMax = Constants::tierCount + 1;
// A hero has one path with tiers 0 to 20. SetHero tells heroes from other towers by that single
// path.
static constexpr int kHeroPathMax = 1, kHeroTierMax = 21;

bool TowerDiscount::TowerCostTransform(const TowerModel& tower, float& totalMultiplier,
                                       float& totalDirectValueChange) const {
    // Matches the full definition name, while the counts and the free towers go by base id, so a
    // discount can apply to one definition of a tower and not to another. The totals are added to
    // and never reset here, which lets a caller run several discounts over the same two variables.
    if (charges < 1 || !towers || !towers.Contains(tower.name)) return false;
    totalMultiplier += multiplier;
    totalDirectValueChange += subtraction;
    return true;
}

// ---- what is allowed ------------------------------------------------------------------------------------------------

void TowerInventory::Init(const std::vector<TowerDetailsModel*>& allTowersInTheGame) {
    // Replaces the whole entry of an id, so running this again sets its counts back to 0 and its
    // limits back to their defaults. PathCount divides by tierMax, so the tier limit and the grid
    // have to be set together.
    for (const TowerDetailsModel* tower : allTowersInTheGame) {
        Kind kind;
        if (tower->Is<HeroDetailsModel>()) {
            kind.tierMax = kHeroTierMax;
            kind.tiers.resize(kHeroPathMax * kHeroTierMax);
        } else {
            kind.tierMax = kTierMax;
            kind.tiers.resize(kPathMax * kTierMax);
            // The last tier of each path starts with room for a single tower; all other tiers
            // start unlimited.
            for (int path = 0; path < kPathMax; ++path) kind.At(path, kTierMax - 1).max = 1;
        }
        kinds[tower->towerId] = std::move(kind);
    }
}

// Starts by forbidding every kind, heroes included. Called after SetHero, it takes the chosen hero
// away again unless the list names him.
void TowerInventory::SetTowerMaxes(const std::vector<TowerAllowance>& towers) {
    for (auto& [id, kind] : kinds) kind.max = 0;
    for (const TowerAllowance& tower : towers) {
        if (Kind* kind = kinds.Find(tower.towerId)) kind->max = tower.count == -1 ? kUnlimited : tower.count;
    }
}

// The comparison becomes the limit: 1 for the chosen hero, 0 for every other one. Kinds with more
// paths keep theirs.
void TowerInventory::SetHero(Text hero) {
    for (auto& [id, kind] : kinds)
        if (kind.PathCount() == kHeroPathMax) kind.max = id == hero;
}

// Changes from several calls add up, and an unknown id, path or tier is ignored. A tier limited to
// 1 allows 2 after a change of 1. An unlimited tier ignores a positive change, because adding to
// INT_MAX would overflow.
void TowerInventory::AddTierRestriction(Text baseId, int path, int tier, int change) {
    Kind* kind = kinds.Find(baseId);
    if (!kind || path < 0 || path >= kind->PathCount() || tier < 0 || tier >= kind->tierMax) return;
    int& max = kind->At(path, tier).max;
    if (max != kUnlimited || change < 0) max += change;
}

// ---- what is there --------------------------------------------------------------------------------------------------

// The places of a tower in the grid of its kind: its tier on each path that the kind has.
template <class Kind, class Callback>
static void ForEachTier(Kind& kind, const TowerModel& definition, Callback&& callback) {
    // Stops at the shorter of the two path lists and skips tiers outside the grid, so a definition
    // that does not fit its kind cannot reach beyond the vector.
    for (int path = 0; path < kind.PathCount() && path < definition.tiers.Length(); ++path) {
        const int tier = definition.tiers[path];
        if (tier >= 0 && tier < kind.tierMax) callback(kind.At(path, tier));
    }
}

void TowerInventory::Count(const TowerModel& definition, int by) {
    if (Kind* kind = kinds.Find(definition.baseId))
        ForEachTier(*kind, definition, [&](Kind::Tier& tier) { tier.count += by; });
}

// A tower counts once in the total, once in its kind and once on each of its paths, tier 0
// included. One at tiers 2, 0, 0 adds to tier 2 of the first path and to tier 0 of the other two.
void TowerInventory::CreatedTower(const TowerModel& definition) {
    ++totalTowerCount;
    if (Kind* kind = kinds.Find(definition.baseId)) ++kind->count;
    Count(definition, 1);
}

// The total and the count of the kind stay as they are, since the tower remains. Going from 2, 0,
// 0 to 3, 0, 0 moves one from tier 2 to tier 3 on the first path; on the others the minus and the
// plus cancel out.
void TowerInventory::UpdatedTower(const TowerModel& before, const TowerModel& definition) {
    Count(before, -1);
    Count(definition, 1);
}

// Needs the definition the tower had last. With an older one the wrong tiers would lose a count
// and the grid would drift from what stands on the map.
void TowerInventory::DestroyedTower(const TowerModel& definition) {
    --totalTowerCount;
    if (Kind* kind = kinds.Find(definition.baseId)) --kind->count;
    Count(definition, -1);
}

// Three limits must all leave room: the total over all kinds, the kind itself, and each tier the
// definition occupies.
bool TowerInventory::HasInventory(const TowerModel& definition) const {
    const Kind* kind = kinds.Find(definition.baseId);
    return totalTowerCount < totalTowerMax && kind && kind->count < kind->max && HasUpgradeInventory(definition);
}

bool TowerInventory::HasUpgradeInventory(const TowerModel& definition) const {
    const Kind* kind = kinds.Find(definition.baseId);
    if (!kind) return false;
    bool isFull = false;
    // One full tier on any path is enough to refuse the whole definition.
    ForEachTier(*kind, definition, [&](const Kind::Tier& tier) { isFull |= tier.IsFull(); });
    return !isFull;
}

// Looks at one place of the grid only, unlike HasUpgradeInventory. What lies outside the grid
// counts as locked, so a caller may ask for the tier after the last one.
bool TowerInventory::IsPathTierLocked(const TowerModel& tower, int path, int tier) const {
    const Kind* kind = kinds.Find(tower.baseId);
    return !kind || path < 0 || path >= kind->PathCount() || tier < 0 || tier >= kind->tierMax ||
           kind->At(path, tier).IsFull();
}

// Negative when more towers stand than are allowed: a limit of 2 with 3 placed gives -1. The total
// limit and the tier limits play no part.
int TowerInventory::GetTowerInventoryRemaining(const TowerModel& definition) const {
    const Kind* kind = kinds.Find(definition.baseId);
    return kind ? kind->max - kind->count : 0;
}

OrderedMap<Text, int> TowerInventory::GetTowerInventoryMaxes() const {
    OrderedMap<Text, int> maxes;
    for (const auto& [baseId, kind] : kinds) maxes[baseId] = kind.max;
    return maxes;
}

std::vector<Text> TowerInventory::RetrieveTowerDisplayOrder() const {
    std::vector<Text> order;
    for (const auto& [baseId, kind] : kinds) order.push_back(baseId);
    return order;
}

// ---- prices ---------------------------------------------------------------------------------------------------------

int TowerInventory::GetFreeTowerCount(const TowerModel& definition) const {
    const int* charges = freeTowers.Find(definition.baseId);
    return charges ? *charges : 0;
}

// With useCharge false this only asks; with true the bool takes off exactly one charge.
bool TowerInventory::GetFreeTower(const TowerModel& definition, bool useCharge) {
    int* charges = freeTowers.Find(definition.baseId);
    if (!charges || *charges < 1) return false;
    *charges -= useCharge;
    return true;
}

void TowerInventory::AddTowerDiscount(Text discountName, const Array<Text>& towers, int charges, float multiplier,
                                      float subtraction) {
    // A known id only gains charges. The towers, multiplier and subtraction passed with it are
    // dropped in favour of those already stored.
    for (TowerDiscount& discount : towerDiscounts) {
        if (discount.id != discountName) continue;
        discount.charges += charges;
        return;
    }
    towerDiscounts.push_back({discountName, towers, charges, multiplier, subtraction});
}

// Every discount that applies adds its share, and with useCharge each of them loses a charge, not
// just the first.
void TowerInventory::GetTowerDiscount(const TowerModel& definition, float& multiplier, float& subtraction,
                                      bool useCharge) {
    for (TowerDiscount& discount : towerDiscounts)
        if (discount.TowerCostTransform(definition, multiplier, subtraction) && useCharge) --discount.charges;
}

// A free tower comes before any discount. Otherwise the shares of all fitting discounts are summed
// first and applied once, so two multipliers of 0.25 take off half and not 0.4375.
float TowerInventory::GetTowerCost(const TowerModel& tower) const {
    if (GetFreeTowerCount(tower) > 0) return 0;
    float multiplier = 0, subtraction = 0;
    for (const TowerDiscount& discount : towerDiscounts) discount.TowerCostTransform(tower, multiplier, subtraction);
    return DiscountedCost(tower.cost, multiplier, subtraction);
}

float TowerInventory::DiscountedCost(float cost, float multiplier, float subtraction) {
    // The subtraction comes off first, so the multiplier works on what is left. A cost of 425 with
    // 100 off and a multiplier of 0.25 gives 325 * 0.75 = 243.75, which rounds to 245.
    const float price = (cost - subtraction) * (1 - multiplier);
    return price < 0 ? 0 : static_cast<float>(Math::RoundToNearestInt(price, 5));
}

// ---- saves ----------------------------------------------------------------------------------------------------------

std::vector<FreeTowerSaveDataModel> TowerInventory::GetFreeTowersSaveData() const {
    std::vector<FreeTowerSaveDataModel> data;
    for (const auto& [baseId, charges] : freeTowers) data.push_back({baseId, charges});
    return data;
}

void TowerInventory::SetFreeTowersSaveData(const std::vector<FreeTowerSaveDataModel>& data) {
    // Ids missing from the save end at 0 charges but keep their entry. Where the save names an id
    // twice, the later one counts.
    for (auto& [baseId, charges] : freeTowers) charges = 0;
    for (const FreeTowerSaveDataModel& saved : data) freeTowers[saved.baseTowerID] = saved.charges;
}

// Discounts without a limit come from the game data of every match and are not saved, so a restore leaves them alone
// too.
std::vector<TowerDiscountSaveDataModel> TowerInventory::GetTowerDiscountSaveData() const {
    std::vector<TowerDiscountSaveDataModel> data;
    for (const TowerDiscount& discount : towerDiscounts) {
        if (discount.charges > kUnlimitedCharges) continue;
        std::vector<Text> towers;
        for (Text tower : discount.towers) towers.push_back(tower);
        data.push_back({discount.id, discount.charges, std::move(towers), discount.multiplier, discount.subtraction});
    }
    return data;
}

void TowerInventory::SetTowerDiscountSaveData(const std::vector<TowerDiscountSaveDataModel>& data) {
    // Limited discounts are emptied rather than erased, so one that was added after the save stays
    // in the list without effect.
    for (TowerDiscount& discount : towerDiscounts)
        if (discount.charges <= kUnlimitedCharges) discount.charges = 0;
    for (const TowerDiscountSaveDataModel& saved : data) {
        TowerDiscount* known = nullptr;
        for (TowerDiscount& discount : towerDiscounts)
            if (!known && discount.id == saved.discountName) known = &discount;
        // Only the charges come from the save here; the stored towers and amounts stay. An id that
        // is not known yet is rebuilt from the saved values in full.
        if (known) {
            known->charges = saved.charges;
            continue;
        }
        towerDiscounts.push_back(
            {saved.discountName, Array<Text>(saved.towers), saved.charges, saved.multiplier, saved.subtraction});
    }
}

void TowerInventory::State(MatchState& state) const {
    state.Add("towers", totalTowerCount);
    state.Add("towers allowed", totalTowerMax);
    for (const auto& [baseId, kind] : kinds) {
        state.Add("kind", baseId);
        state.Add("placed", kind.count);
        state.Add("allowed", kind.max);
        state.Add("highest tier", kind.tierMax);
        for (const Kind::Tier& tier : kind.tiers) {
            state.Add("of the tier", tier.count);
            state.Add("allowed of the tier", tier.max);
        }
    }
    for (const auto& [baseId, charges] : freeTowers) state.Add("free towers", charges);
    for (const TowerDiscount& discount : towerDiscounts) state.Add("discounts", discount.charges);
}

}  // namespace simulation
