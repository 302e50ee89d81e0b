/*
 * Decides what loot entries come to for a player and then hands it over. Convert writes its
 * outcome to a new set: it draws random entries, opens packs, fills in the active tower and leaves
 * out Quorbs modes that are already unlocked. Apply then changes the profile or the player and,
 * for many kinds, raises an event. The order matters, because Apply on the random kinds only logs
 * an error and on packs does nothing.
 */
#include <fmt/core.h>

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/loot/LootSet.h"
#include "util/Log.h"
#include "util/Numbers.h"
#include "util/SeededRandom.h"
#include "util/TextFormat.h"

// What each kind of loot comes to for a player, and what it gives him.
namespace player {
namespace {

// How often something is done "for each": a quantity is any number that a gift's text may hold.
int Repeats(int quantity) { return std::min(quantity, 1000); }

// The set is the one being filled, whose activeTower LootSet::Convert sets before the first entry
// is converted. Apply can then use the tower field directly.
Text OrActive(Text tower, const LootSet& set) { return tower.IsNullOrEmpty() ? set.activeTower : tower; }

bool CanBeDrawn(Text power, RandomPowerType type) {
    static constexpr std::string_view kAttack[] = {"SuperVezadoStorm", "VezadoBoost", "RoadSpikes", "RozuMine",
                                                   "EnergisingTotem"};
    static constexpr std::string_view kAlsoBest[] = {"Thrive", "DartTime", "CashDrop", "MelonFarmer", "TechBot"};
    // Attack powers qualify for both types. The second list opens for anything but Attack, so also
    // for a type number that has no name.
    return std::ranges::count(kAttack, power.View()) > 0 ||
           (type != RandomPowerType::Attack && std::ranges::count(kAlsoBest, power.View()) > 0);
}

void GainKnowledgePoints(GameContext& context, int points, LootFrom from) {
    context.Profile().AddKnowledgePoints(points);
    context.events.gainKnowledgePoints.Raise(points, NameOf(from));
}

// A step can hold a hero, a tower, both or neither. A tower step unlocks at most one tower, the
// first in the list.
void GrantUnlocks(KavuPlayer& player, const models::RankInfoModel& step) {
    if (step.HasHero() && !player.HasUnlockedHero(step.GetHero())) player.UnlockHero(step.GetHero());
    if (!step.HasTower()) return;
    const std::vector<Text> locked = player.GetTowerList(step.GetTower());
    if (!locked.empty()) player.UnlockTower(locked.front());
}

void GrantCurrencies(GameContext& context, const models::RankInfoModel& step, LootFrom from) {
    if (step.HasKnowledge()) GainKnowledgePoints(context, 1, from);
    // Money that does not parse as an integer counts as 0.
    context.player->GainVezadoMoney(static_cast<float>(util::ParseNumber<int>(step.GetMM()).value_or(0)), NameOf(from));
}

}  // namespace

void VezadoMoneyLoot::Convert(GameContext&, LootSet& newLootSet) const { newLootSet.AddVezadoMoney(quantity); }
void VezadoMoneyLoot::Apply(GameContext& context, LootFrom from) const {
    context.player->GainVezadoMoney(static_cast<float>(quantity), NameOf(from));
}

void TrophyLoot::Convert(GameContext&, LootSet& newLootSet) const { newLootSet.AddTrophies(quantity); }
void TrophyLoot::Apply(GameContext& context, LootFrom from) const {
    context.player->GainTrophies(static_cast<float>(quantity), NameOf(from));
}

void CollectionEventLoot::Convert(GameContext& context, LootSet& newLootSet) const {
    newLootSet.AddCollectionEventItem(context, quantity);
}
void CollectionEventLoot::Apply(GameContext& context, LootFrom) const {
    // Checked here as well as in the conversion, since the event may have ended in between; the
    // profile data is touched only while it runs.
    if (context.collection.IsEventActive())
        context.collection.CollectionEventProfileData()->amountCollected += quantity;
}

void KnowledgePointsLoot::Convert(GameContext&, LootSet& newLootSet) const { newLootSet.AddKnowledgePoints(quantity); }
void KnowledgePointsLoot::Apply(GameContext& context, LootFrom from) const {
    GainKnowledgePoints(context, quantity, from);
}

void PowersPacksLoot::Convert(GameContext& context, LootSet& newLootSet) const {
    newLootSet.AddProduct(context, "kavu_powersattackpack");
}
void PowersPacksLoot::Apply(GameContext&, LootFrom) const {}

void InstaVezadoPacksLoot::Convert(GameContext& context, LootSet& newLootSet) const {
    newLootSet.AddProduct(context, "kavu_instatowerspack");
}
void InstaVezadoPacksLoot::Apply(GameContext&, LootFrom) const {}

void BigQuorbsModeLoot::Convert(GameContext& context, LootSet& newLootSet) const {
    // A mode that the player already has drops out of the converted set, so it is not given again.
    if (!context.Profile().unlockedBigQuorbs) newLootSet.AddBigQuorbsMode();
}
void BigQuorbsModeLoot::Apply(GameContext& context, LootFrom) const { context.Profile().unlockedBigQuorbs = true; }

void SmallQuorbsModeLoot::Convert(GameContext& context, LootSet& newLootSet) const {
    if (!context.Profile().unlockedSmallQuorbs) newLootSet.AddSmallQuorbsMode();
}
void SmallQuorbsModeLoot::Apply(GameContext& context, LootFrom) const { context.Profile().unlockedSmallQuorbs = true; }

void DoubleCashModeLoot::Convert(GameContext&, LootSet& newLootSet) const { newLootSet.AddDoubleCashMode(); }
void DoubleCashModeLoot::Apply(GameContext& context, LootFrom) const {
    // Owning the mode and having it switched on are separate flags; both are set before listeners
    // hear of the grant.
    context.Profile().purchase.purchasedDoubleCashMode = true;
    context.Profile().inGameSettings.doubleCash = true;
    context.events.doubleCashGranted.Raise();
}

void HeroBoosterLoot::Convert(GameContext&, LootSet& newLootSet) const { newLootSet.AddHeroBooster(); }
void HeroBoosterLoot::Apply(GameContext&, LootFrom) const {}

void FullTowerUnlockLoot::Convert(GameContext& context, LootSet& newLootSet) const {
    newLootSet.AddFullTowerUnlock(context, OrActive(tower, newLootSet));
}
void FullTowerUnlockLoot::Apply(GameContext& context, LootFrom) const {
    for (const models::TowerModel* form : context.Model().GetTowersWithBaseId(tower)) {
        for (const models::UpgradePathModel* path : form->upgrades) {
            if (!context.player->HasUpgrade(path->upgrade)) context.Profile().acquiredUpgrades.push_back(path->upgrade);
        }
    }
    context.events.upgradesChanged.Raise();
}

void InstaRankLoot::Convert(GameContext&, LootSet& newLootSet) const { newLootSet.AddInstaRank(rank); }
// Entry i of the table is the step to rank i + 1.
void InstaRankLoot::Apply(GameContext& context, LootFrom from) const {
    const auto& steps = context.Model().rankInfo;
    if (rank < 1 || rank > steps.Length()) return util::LogError(fmt::format("The game has no rank {}", rank));
    const int needed = util::TruncToInt(steps[rank - 1]->totalXpNeeded);
    // A player who is already there by xp or by rank gets nothing, so this loot lowers neither
    // value.
    if (context.Profile().xp >= needed || context.Profile().rank >= rank) return;

    // From rank 3 to rank 5 the loops take entries 3 and 4, the steps to ranks 4 and 5. A negative
    // rank would index before the table, hence the 0.
    const int first = std::max(context.Profile().Rank(), 0);
    for (int i = first; i < rank; ++i) GrantUnlocks(*context.player, *steps[i]);
    for (int i = first; i < rank; ++i) GrantCurrencies(context, *steps[i], from);
    // Rank and xp move together, and before the event, so listeners read the new state.
    context.Profile().rank = rank;
    context.Profile().xp = needed;
    context.events.unlocksChanged.Raise();
}

void InstaVezadoLoot::Convert(GameContext&, LootSet& newLootSet) const {
    newLootSet.AddInstaTower(OrActive(baseTower, newLootSet), tiers, quantity);
}
void InstaVezadoLoot::Apply(GameContext& context, LootFrom from) const {
    context.player->AddInstaTower(baseTower, tiers, quantity);
    // One event per tower, up to the cap, while PowerLoot raises a single event with the whole
    // quantity.
    for (int i = 0; i < Repeats(quantity); ++i) context.events.getInstaVezado.Raise(baseTower, tiers, from);
}

void PowerLoot::Convert(GameContext&, LootSet& newLootSet) const { newLootSet.AddPower(power, quantity); }
void PowerLoot::Apply(GameContext& context, LootFrom from) const {
    context.player->AddPower(power, quantity);
    context.events.getPower.Raise(power, quantity, from);
}

void RaceBadgeLoot::Convert(GameContext&, LootSet& newLootSet) const { newLootSet.AddRaceBadges(badgeType, quantity); }
void RaceBadgeLoot::Apply(GameContext& context, LootFrom) const { context.player->AddRaceBadges(badgeType, quantity); }

// The tower is drawn even when it is fixed: a seed gives the same tiers either way.
void RandomInstaVezadoLoot::Convert(GameContext& context, LootSet& newLootSet) const {
    const auto& candidates = context.Model().towerSet;
    const bool isFixed = !fixedBaseTower.IsNullOrEmpty();
    // An empty tower list matters only when the tower must come from it; with a fixed tower the
    // list is not indexed.
    if (candidates.Length() == 0 && !isFixed) return util::LogError("The game has no tower to draw");
    // One generator serves all passes, so a seed with quantity 3 gives three successive draws, and
    // gives the same ones again for the same tower list.
    util::SeededRandom seededRandom(seed);
    for (int i = 0; i < Repeats(quantity); ++i) {
        const int index =
            seed == -1 ? context.random.Next(candidates.Length()) : seededRandom.Range(0, candidates.Length());
        // The order of the two draws is part of what a seed means: taking the tower seed before
        // the index would change the result. A seed of -1 stands for no seed and is passed on as
        // such.
        const int towerSeed = seed == -1 ? -1 : seededRandom.Next();
        const Tiers tiers = InstaTowerModel::GenerateInstaTower(context, tier, towerSeed).tiers;
        newLootSet.AddInstaTower(isFixed ? fixedBaseTower : candidates[index]->towerId, tiers, 1);
    }
}
void RandomInstaVezadoLoot::Apply(GameContext&, LootFrom) const {
    util::LogError("Can't apply RandomInstaTowerTierLoot. Should have converted to InstaTowerLoot");
}

// The dearer a power, the likelier.
void RandomPowerLoot::Convert(GameContext& context, LootSet& newLootSet) const {
    std::vector<Text> names;
    std::vector<int> runningCosts;
    int total = 0;
    for (const models::PowerModel* power : context.Model().powers) {
        // A power without a positive cost has no share of the total and could not be drawn.
        if (!CanBeDrawn(power->name, randomPowerType) || power->cost <= 0) continue;
        total = util::SaturatingAdd(total, power->cost);
        names.push_back(power->name);
        runningCosts.push_back(total);
    }
    // With no candidates the total stays 0 and no draw is made.
    for (int i = 0; total > 0 && i < Repeats(quantity); ++i) {
        // With costs 50, 100 and 150 the running costs are 50, 150 and 300. A draw of 49 picks the
        // first power and 50 the second, as upper_bound finds the first running cost above the
        // draw; the second thus owns 100 of the 300 values.
        const auto drawn = std::ranges::upper_bound(runningCosts, context.random.Next(total));
        newLootSet.AddPower(names[drawn - runningCosts.begin()], 1);
    }
}
void RandomPowerLoot::Apply(GameContext&, LootFrom) const { util::LogError("Shouldn't apply RandomPowerLoot"); }

void TowerXPLoot::Convert(GameContext&, LootSet& newLootSet) const {
    newLootSet.AddTowerXP(OrActive(tower, newLootSet), quantity);
}
void TowerXPLoot::Apply(GameContext& context, LootFrom) const {
    context.player->AddXP(tower, static_cast<float>(quantity));
    context.events.towerXpGranted.Raise();
}

}  // namespace player
