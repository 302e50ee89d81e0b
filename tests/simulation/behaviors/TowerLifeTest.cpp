/*
 * Checks what ends a tower's life (its own lifespan, a finished round, a defeat, or the loss of a
 * parent or partner) and what it passes on or changes while it lives: pops, firing and sale value.
 * Where a tower is expected to vanish, the test holds a Handle, which turns false once the tower
 * is gone, whereas a plain reference would dangle. Children are ordinary placed towers that get
 * their parent's id written in afterwards.
 */
#include <gtest/gtest.h>

#include "models/emissions/EmissionModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/behaviors/ParentTower.h"

namespace simulation {
namespace {

Ref<TowerModel> Plain() { return TowerWith("Plain", Array<Model>(0)); }

// Adds the parent behavior beside the one under test, because PlaceChild looks it up and
// dereferences it without a check.
template <class T>
Ref<TowerModel> Child(const std::vector<Ref<Model>>& more = {}) {
    Array<Model> behaviors = {Make<ParentTowerModel>(""), Make<T>("")};
    for (const Ref<Model>& behavior : more) behaviors = AddElementToArray(behaviors, behavior);
    return TowerWith("Child", behaviors);
}
// The type must carry a ParentTowerModel, as those from Child do. The id is set after placing, so
// the placing itself runs without a parent.
Tower& PlaceChild(SmallMatch& match, TowerModel& type, const Tower& parent) {
    Tower& tower = match.Place(type, {0, 40});
    tower.entity->GetBehavior<ParentTower>()->parentTowerId = parent.Id;
    return tower;
}

TEST(TowerLife, AgesWhileRoundsRun) {
    SmallMatch match([](SmallMatch&) {});
    const auto type =
        TowerWith("Mine", {Make<TowerExpireModel>("", [](TowerExpireModel& m) { m.SetLifespan(0.5f); })});  // 29 ticks
    const Handle<Tower> tower = &match.Place(*type, {0, 40});
    // Remembered to show that an expiry pays nothing back, unlike a sale.
    const double cash = match.sim.GetCash(-1);
    // Far more than the lifespan, but no round is active, so none of these ticks count. After the
    // sandbox starts, 28 ticks leave the tower alive and the next one ends it.
    match.Run(100);
    EXPECT_TRUE(tower);
    match.sim.SetSandbox(true);
    match.Run(28);
    EXPECT_TRUE(tower);
    match.Run();
    EXPECT_FALSE(tower);
    EXPECT_EQ(match.sim.GetCash(-1), cash);
}

TEST(TowerLife, EndsWithTheRoundOrTheMatch) {
    const struct {
        bool round, defeat, isOverAfterRound, isOverAfterDefeat;
    } cases[] = {{true, false, true, true}, {false, true, false, true}, {false, false, false, false}};
    // The lifespan of 1000 keeps age out of it. Both events are raised for every row, so the first
    // row also covers a defeat that comes after the tower has already expired.
    for (const auto& c : cases) {
        SmallMatch match([](SmallMatch&) {});
        const auto expiry = Make<TowerExpireModel>("", [&](TowerExpireModel& m) {
            m.SetLifespan(1000);
            m.expireOnRoundComplete = c.round;
            m.expireOnDefeatScreen = c.defeat;
        });
        const Handle<Tower> tower = &match.Place(*TowerWith("Mine", {expiry}), {0, 40});
        tower->OnRoundComplete(0);
        EXPECT_EQ(!tower, c.isOverAfterRound);
        match.sim.OnDefeatScreen.Raise();
        EXPECT_EQ(!tower, c.isOverAfterDefeat);
    }
}

TEST(TowerLife, TowersOfATowerLeaveWithItInTurn) {
    SmallMatch match([](SmallMatch&) {});
    const auto type = Child<TowerExpireOnParentDestroyedModel>();
    Tower& parent = match.Place(*Plain(), {50, 40});
    const Handle<Tower> child = &PlaceChild(match, *type, parent);
    // Its parent is the child, not the sold tower. It goes only because the child's own removal
    // sets off the same rule again.
    const Handle<Tower> grandchild = &PlaceChild(match, *type, *child.Get());
    const Handle<Tower> upgraded = &PlaceChild(match, *type, parent);
    // Has the same behavior but was never given a parent, so the sale must pass it by.
    const Handle<Tower> stranger = &match.Place(*type, {0, 40});
    // Done while the parent still stands: the upgrade is what cuts the tie, even though the new
    // type has the same behavior.
    match.sim.towerManager->UpgradeTower(-1, *upgraded.Get(), *type, 0, {});
    match.sim.SellTower(parent, -1);
    EXPECT_FALSE(child);
    EXPECT_FALSE(grandchild);
    EXPECT_TRUE(upgraded);  // it has a life of its own
    EXPECT_TRUE(stranger);
}

TEST(TowerLife, TowersOfATowerLeaveWhenItIsUpgraded) {
    SmallMatch match([](SmallMatch&) {});
    Tower& parent = match.Place(*Plain(), {50, 40});
    Tower& other = match.Place(*Plain(), {-50, 40});
    const Handle<Tower> child = &PlaceChild(match, *Child<TowerExpireOnParentUpgradedModel>(), parent);
    // An upgrade of some other tower reaches the child too, and must be told apart by the parent's
    // id.
    match.sim.towerManager->UpgradeTower(-1, other, *Plain(), 0, {});
    EXPECT_TRUE(child);
    match.sim.towerManager->UpgradeTower(-1, parent, *Plain(), 0, {});
    EXPECT_FALSE(child);
}

TEST(TowerLife, PopsCountForTheParentToo) {
    SmallMatch match([](SmallMatch& m) { m.SetUnits({Unit("Red")}); });
    Tower& parent = match.Place(*Plain(), {50, 40});
    Tower& child = PlaceChild(match, *Child<CreditPopsToParentTowerModel>(), parent);
    match.Put("Red", 50);
    match.Run();
    Quorb& unit = match.Put("Red", 50);
    // The unit is hit before any tick has run for it, so it is made targetable by hand.
    unit.nonTargetable = false;
    unit.Damage({.totalAmount = 1, .types = Quorb::DamageListNormal(), .tower = &child});
    EXPECT_EQ(child.pops, 1);
    EXPECT_EQ(parent.pops, 1);
    // The damage is compared between the two towers, so the parent must get the full amount and
    // not a share.
    EXPECT_EQ(parent.damageDealt, child.damageDealt);
}

TEST(TowerLife, AShutoffSilencesATowerOnceAndForAWhile) {
    SmallMatch match([](SmallMatch&) {});
    const auto weapon = Make<WeaponModel>("", [](WeaponModel& m) {
        m.rate = 1;
        m.emission = Make<SingleEmissionModel>("");
        m.projectile = Shot();
        m.behaviors = Array<WeaponBehaviorModel>(0);
    });
    const auto shutoff = Make<DelayedShutoffModel>("", [](DelayedShutoffModel& m) {
        m.delay = 0;
        m.shutoffTime = 0.5f;  // 29 ticks
        m.shutoffTimeFrames = 29;
    });
    Tower& tower = match.Place(
        *TowerWith("Dart", {AttackOf(100, Array<Model>(0), [&](AttackModel& m) { m.weapons = {weapon}; }), shutoff}),
        {0, 40});
    // Reads the definition afresh on each call, since the shutoff shows there: the rate jumps from
    // 1 to over 1000 and later returns.
    const auto isSilent = [&] { return tower.Definition().GetDescendant<WeaponModel>()->rate > 1000; };
    match.Run(10);
    EXPECT_FALSE(isSilent());  // it waits for a round
    match.sim.SetSandbox(true);
    match.Run();
    EXPECT_TRUE(isSilent());
    match.Run(30);
    EXPECT_FALSE(isSilent());
    // The round is still active, so a shutoff that could repeat would have its chance here. The
    // last check falls outside any silence only if there was just one.
    match.Run(100);
    EXPECT_FALSE(isSilent());
}

TEST(TowerLife, SellsForMore) {
    SmallMatch match([](SmallMatch& m) { m.game->sellMultiplier = 0.7f; });
    const auto bonus = Make<TowerSellModel>("", [](TowerSellModel& m) {
        m.charges = 1;
        m.multiplier = 0.1f;
    });
    Tower& tower = match.Place(*TowerWith("Dart", {bonus}), {0, 40});
    tower.worth = 1000;
    // The bonus is added to the match's multiplier, not multiplied with it: 1000 * (0.7 + 0.1) =
    // 800, where 0.7 * 1.1 would give 770. The tolerance of 1 absorbs float rounding.
    EXPECT_NEAR(tower.SaleValue(), 800, 1);
    // Calls the event without selling, so the tower can still be asked for its value. It uses up
    // the single charge, and the price falls back to 1000 * 0.7.
    tower.OnSold(0);
    EXPECT_EQ(tower.SaleValue(), 700);
}

TEST(TowerLife, PartnersLeaveTogether) {
    SmallMatch match([](SmallMatch&) {});
    Tower& duo = match.Place(*TowerWith("Duo", {Make<DynamicDuoModel>("")}), {0, 40});
    // No id ties it to the duo. The two behaviors alone make them partners, which is why the plain
    // tower stays.
    const Handle<Tower> partner = &match.Place(*TowerWith("Partner", {Make<DynamicDuoRemovalModel>("")}), {50, 40});
    const Handle<Tower> other = &match.Place(*Plain(), {-50, 40});
    match.sim.SellTower(duo, -1);
    EXPECT_FALSE(partner);
    EXPECT_TRUE(other);
}

}  // namespace
}  // namespace simulation
