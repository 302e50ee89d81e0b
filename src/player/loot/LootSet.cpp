/*
 * Builds, converts and applies sets of loot. Convert makes a second set, lets the entries add
 * their outcome to it through the Add methods, and sorts it; Apply walks a set in order and gives
 * out what it holds. Add methods that go through Merge join equal things into one entry, while the
 * others append. AddProduct parses a product's loot and converts it into the same set, which may
 * open further products.
 */
#include "player/loot/LootSet.h"

#include <fmt/core.h>

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "player/GameContext.h"
#include "util/Log.h"
#include "util/Numbers.h"

namespace player {
namespace {

constexpr auto kAlways = [](const BaseLoot&) { return true; };

LootSet GetLootSet(const models::ProductModel& product) { return LootSet::Deserialize(product.loot); }

}  // namespace

LootSet LootSet::Convert(GameContext& context, Text tower) const {
    LootSet converted;
    // Must be set before the loop, since entries without a tower read it while they convert.
    converted.activeTower = tower;
    for (const auto& entry : *this) entry->Convert(context, converted);
    converted.SortByType();
    return converted;
}

void LootSet::Apply(GameContext& context, LootFrom from) const {
    for (const auto& entry : *this) entry->Apply(context, from);
}

void LootSet::SortByType() {
    // Insertion keeps equal entries in their order, and a set that is sorted costs one pass.
    const auto byOrder = [](const auto& a, const auto& b) { return a->GetSortOrder() < b->GetSortOrder(); };
    // Everything before next is already sorted. For orders 1, 3, 2 the last pass finds the place
    // before 3 and rotates 2 into it: 1, 2, 3.
    for (auto next = begin(); next != end(); ++next)
        std::rotate(std::upper_bound(begin(), next, *next, byOrder), next, next + 1);
}

void LootSet::RemoveHiddenLoot() {
    std::erase_if(*this, [](const auto& entry) { return !entry->Display(); });
}

int LootSet::TotalQuantityOf(const std::type_info& kind) const {
    int total = 0;
    for (const auto& entry : *this) {
        const BaseLoot& loot = *entry;
        if (typeid(loot) == kind) total = util::SaturatingAdd(total, loot.GetQuantity());
    }
    return total;
}

int LootSet::GetInstaRankLevel() const {
    const auto entry = FindLootByType<InstaRankLoot>();
    // With several rank entries the first in the set counts, not the highest; 0 means there is
    // none.
    return entry ? entry->rank : 0;
}

template <class T, class IsSameThing>
void LootSet::Merge(T added, IsSameThing isSameThing) {
    for (auto& entry : *this) {
        // The exact type test has to come first, because the cast after it is unchecked.
        if (!IsExactly<T>(*entry) || !isSameThing(static_cast<const T&>(*entry))) continue;
        added.quantity = util::SaturatingAdd(added.quantity, entry->GetQuantity());
        // Copies of a set share entries, so the sum goes into a new object: 250 plus 100 leaves
        // 350 here and still 250 in a copy made before.
        entry = std::make_shared<T>(added);
        return;
    }
    push_back(std::make_shared<T>(added));
}

void LootSet::AddVezadoMoney(int vezadoMoney) { Merge(VezadoMoneyLoot(vezadoMoney), kAlways); }

void LootSet::AddKnowledgePoints(int knowledgePoints) { Merge(KnowledgePointsLoot(knowledgePoints), kAlways); }

void LootSet::AddTrophies(int amount) { Merge(TrophyLoot(amount), kAlways); }

void LootSet::AddCollectionEventItem(const GameContext& context, int amount) {
    if (amount > 0 && context.collection.IsEventActive()) Merge(CollectionEventLoot(amount), kAlways);
}

void LootSet::AddPower(Text power, int quantity) {
    Merge(PowerLoot(power, quantity), [=](const PowerLoot& entry) { return entry.power == power; });
}

void LootSet::AddInstaTower(Text baseTower, const Tiers& tiers, int quantity) {
    Merge(InstaVezadoLoot(baseTower, tiers, quantity),
          [&](const InstaVezadoLoot& entry) { return entry.baseTower == baseTower && entry.TiersEqual(tiers); });
}

void LootSet::AddRaceBadges(RaceBadgeType badgeType, int quantity) {
    Merge(RaceBadgeLoot(badgeType, quantity), [=](const RaceBadgeLoot& entry) { return entry.badgeType == badgeType; });
}

void LootSet::AddRandomPower(RandomPowerType powerType, int quantity) {
    Merge(RandomPowerLoot(powerType, quantity),
          [=](const RandomPowerLoot& entry) { return entry.randomPowerType == powerType; });
}

// Two grants for the same tower stay two entries; GetTowerXP sums over all towers.
void LootSet::AddTowerXP(Text tower, int towerXP) { push_back(std::make_shared<TowerXPLoot>(tower, towerXP)); }

void LootSet::AddRandomInstaVezado(Text fixedBaseVezado, int tier, int quantity, int seed) {
    push_back(std::make_shared<RandomInstaVezadoLoot>(fixedBaseVezado, tier, quantity, seed));
}

void LootSet::AddInstaRank(int rankLevel) { push_back(std::make_shared<InstaRankLoot>(rankLevel)); }

void LootSet::AddFullTowerUnlock(const GameContext& context, Text tower) {
    if (context.Model().GetTower(tower)) push_back(std::make_shared<FullTowerUnlockLoot>(tower));
}

void LootSet::AddHeroBooster() { push_back(std::make_shared<HeroBoosterLoot>()); }

void LootSet::AddDoubleCashMode() { push_back(std::make_shared<DoubleCashModeLoot>()); }

void LootSet::AddBigQuorbsMode() { push_back(std::make_shared<BigQuorbsModeLoot>()); }

void LootSet::AddSmallQuorbsMode() { push_back(std::make_shared<SmallQuorbsModeLoot>()); }

void LootSet::AddPowersPacks(int quantity) { push_back(std::make_shared<PowersPacksLoot>(quantity)); }

void LootSet::AddInstaTowersPacks(int quantity) { push_back(std::make_shared<InstaVezadoPacksLoot>(quantity)); }

void LootSet::AddProduct(GameContext& context, Text productID) {
    const models::ProductModel* product = context.Model().GetProduct(productID);
    if (!product) return util::LogError(fmt::format("The game has no product {}", productID.View()));
    // Converting a pack entry calls AddProduct on this same set, so the list holds the products
    // that are still open. A product met again while open would recurse without end; here it is
    // logged and skipped.
    if (std::ranges::count(productsBeingOpened_, productID) > 0) {
        return util::LogError(fmt::format("The product {} contains itself", productID.View()));
    }
    productsBeingOpened_.push_back(productID);
    for (const auto& entry : GetLootSet(*product)) entry->Convert(context, *this);
    // Closing the product again lets the same pack appear twice side by side.
    productsBeingOpened_.pop_back();
}

}  // namespace player
