/*
 * Checks abilities that change towers for a limited time, either once at the moment of use or
 * through a zone that keeps watching who is inside. The tests place towers in a match, trigger the
 * ability with Use, step the simulation with Run, and read the result from the towers' current
 * models or from a unit that was hit. Zones take up and drop towers while the simulation steps, so
 * a moved tower shows its new state only after a Run. The durations are set in ticks, which lets
 * the tests check the last tick with the effect and the first one without it.
 */
#include <gtest/gtest.h>

#include "models/abilities/ActivationModels.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/SlowModels.h"
#include "simulation/abilities/Abilities.h"

namespace simulation {
namespace {

// The init callback runs after the defaults are set, so a test overrides just the values it cares
// about. The same helper also builds the changed definition that is handed to a zone already at
// work.
template <class Init>
Ref<TowerModel> Giver(Init&& init) {
    return TowerWith(
        "Giver",
        {GunOf(), AbilityOf({Make<ActivateTowerDamageSupportZoneModel>("", [&](ActivateTowerDamageSupportZoneModel& m) {
             m.range = 50;
             m.damageIncrease = 1;
             m.maxNumTowersModified = 10;
             m.mutatorId = "Zone";
             m.lifespan = Seconds(kTicks);
             init(m);
         })})});
}

TEST(AbilityZones, BuffTheNearestOnce) {
    const struct {
        int most;
        bool own;
        // A gun deals 2 and the buff adds 1. With three places and the tower itself included, two
        // are left for the others, so those at 10 and 20 get 3 and the one at 30 stays at 2.
        // Without itself, the three nearest others fit. The tower at 90 lies beyond the range of
        // 50 in each case.
        std::vector<float> damage;  // of the tower itself and of others 10, 20, 30 and 90 away
    } cases[] = {{3, true, {3, 3, 3, 2, 2}},
                 {3, false, {2, 3, 3, 3, 2}},
                 {1, true, {3, 3, 3, 3, 2}},  // no room for others is no limit
                 {0, false, {2, 3, 3, 3, 2}},
                 {0, true, {3, 3, 3, 3, 2}}};
    for (const auto& c : cases) {
        RoundMatch match;
        const auto support = Make<ActivateTowerDamageSupportModel>("", [&](auto& m) {
            m.range = 50;
            m.damageIncrease = 1;
            m.maxNumTowersModified = c.most;
            m.affectThisTower = c.own;
            m.mutatorId = "Nearest";
            m.lifespan = Seconds(kTicks);
        });
        // The giver comes first and the others follow by distance, the same order as the expected
        // damage.
        std::vector<Tower*> towers{&match.Place(*TowerWith("Giver", {GunOf(), AbilityOf({support})}), {0, 40})};
        for (float x : {10.0f, 20.0f, 30.0f, 90.0f})
            towers.push_back(&match.Place(*TowerWith("Other", {GunOf()}), {x, 40}));
        Use(*towers[0]);
        std::vector<float> damage;
        for (Tower* tower : towers) damage.push_back(Damage(*tower));
        EXPECT_EQ(damage, c.damage) << c.most << c.own;
    }
}

TEST(AbilityZones, BuffWhoIsInsideWhileTheyLast) {
    RoundMatch match;
    const auto plain = TowerWith("Other", {GunOf()});
    Tower& giver = match.Place(*Giver([](auto&) {}), {0, 40});
    Tower& near = match.Place(*plain, {30, 40});
    Tower& far = match.Place(*plain, {90, 40});
    Use(giver);
    match.Run();
    // The zone leaves out the tower that makes it.
    EXPECT_EQ(Damage(giver), 2);
    EXPECT_EQ(Damage(near), 3);
    EXPECT_EQ(Damage(far), 2);
    // One newcomer 30 away and one tower moved out to 80 are both settled by the same single step.
    Tower& late = match.Place(*plain, {-30, 40});
    near.SetPosition({80, 40, 0});
    match.Run();
    EXPECT_EQ(Damage(late), 3);
    EXPECT_EQ(Damage(near), 2);
    // A new definition changes the buff of a zone that is already running, without a step in
    // between: 2 + 5 = 7.
    giver.UpdateRootModel(*Giver([](auto& m) { m.damageIncrease = 5; }));
    EXPECT_EQ(Damage(late), 7);
    // Two steps have passed since the use, so this makes kTicks in total and the buff still holds.
    // The next step ends it.
    match.Run(kTicks - 2);
    EXPECT_EQ(Damage(late), 7);
    match.Run();
    EXPECT_EQ(Damage(late), 2);

    Use(giver);
    match.Run();
    EXPECT_EQ(Damage(late), 7);
    // Selling the giver takes the buff away at once, with no step needed.
    match.sim.SellTower(giver, -1);
    EXPECT_EQ(Damage(late), 2);
}

// Of towers of one kind too; who comes too late has to come again.
TEST(AbilityZones, HaveRoomForSoMany) {
    RoundMatch match;
    const auto type = Giver([](auto& m) { m.maxNumTowersModified = 2; });
    const auto plain = TowerWith("Other", {GunOf()});
    // Each of the three others is within 50 of both givers, yet two zones with two places each
    // buff two towers and not three: the limit counts for zones of one kind together.
    Tower* givers[] = {&match.Place(*type, {0, 40}), &match.Place(*type, {20, 100})};
    std::vector<Tower*> others;
    for (float x : {10.0f, 20.0f, 30.0f}) others.push_back(&match.Place(*plain, {x, 60}));
    const auto count = [&] {
        int count = 0;
        for (Tower* tower : others) count += Damage(*tower) > 2;
        return count;
    };
    for (Tower* giver : givers) Use(*giver);
    match.Run();
    EXPECT_EQ(count(), 2);
    others[2]->SetPosition({100, 100, 0});  // has no buff to lose
    match.Run();
    others[2]->SetPosition({30, 60, 0});
    match.Run();
    EXPECT_EQ(count(), 2);
    // This frees a place, but the tower that has been standing inside without a buff does not get
    // it. The count falls to 1 until that tower leaves and enters again.
    match.sim.SellTower(*others[0], -1);
    others.erase(others.begin());
    match.Run();
    EXPECT_EQ(count(), 1);
    // After the erase this is the tower that was others[2], the one without a buff.
    others[1]->SetPosition({100, 100, 0});
    match.Run();
    others[1]->SetPosition({30, 60, 0});
    match.Run();
    EXPECT_EQ(count(), 2);
}

TEST(AbilityZones, BoostTheCashOfFarms) {
    RoundMatch match(false);
    const auto farm = [](int tier) {
        const auto gun = GunOf();
        auto& shot = *gun->weapons[0]->projectile;
        const auto cash = Make<CashModel>("", [](CashModel& m) { m.minimum = m.maximum = 10; });
        // The cash replaces whatever the shot did before. It is assigned past the usual builder,
        // so it is linked as a dependant by hand as well.
        shot.behaviors = {cash};
        shot.AddChildDependant(cash.Get());
        const auto tower = TowerWith("MelonFarm", {gun});
        tower->tiers = {0, 0, tier};
        return tower;
    };
    const auto boost = Make<CashBoostModel>("", [](CashBoostModel& m) {
        m.lifespanFrames = kTicks;
        m.multiplier = 2;
        m.range = 50;
        m.filterTower = "MelonFarm";
    });
    Tower& booster = match.Place(
        *TowerWith("Booster", {AbilityOf({boost}, [](AbilityModel& m) { m.canActivateBetweenRounds = true; })}),
        {0, 40});
    // Without a farm in range there is nothing to boost, and the ability refuses to be used.
    EXPECT_FALSE(AbilityOn(booster).CanUseAbility());
    Tower& simple = match.Place(*farm(2), {30, 40});
    Tower& great = match.Place(*farm(3), {-30, 40});
    Use(booster);
    match.Run(kTicks * 2);  // time stands still between rounds
    // The farm of tier 2 goes from 10 to 20, while the one of tier 3 is left out although it
    // stands just as near.
    EXPECT_EQ(Part<CashModel>(simple).maximum, 20);
    EXPECT_EQ(Part<CashModel>(great).maximum, 10);
    match.StartRound();
    // The kTicks * 2 steps before the round took nothing off the boost, so it lasts a full kTicks
    // from here and ends one step later.
    match.Run(kTicks);
    EXPECT_EQ(Part<CashModel>(simple).maximum, 20);
    match.Run();
    EXPECT_EQ(Part<CashModel>(simple).maximum, 10);
}

TEST(AbilityZones, LendShotsABehaviourThatActsOnHits) {
    RoundMatch match;
    const auto giverOf = [](float speed) {
        const auto lends =
            Make<AddProjectileBehaviorToTowersInZoneModel>("", [=](AddProjectileBehaviorToTowersInZoneModel& m) {
                m.behavior = Make<SlowModel>("", [=](SlowModel& slow) {
                    slow.mutationId = "Sticky";
                    slow.multiplier = speed;
                    slow.lifespan = 1;
                });
                m.range = 50;
                m.maxNumTowersModified = 10;
                m.mutatorId = "Zone";
                m.lifespan = Seconds(kTicks);
            });
        return TowerWith("Giver", {AbilityOf({lends})});
    };
    Tower& giver = match.Place(*giverOf(0.5f), {0, 40});
    Tower& inside = match.Place(*TowerWith("Gun", {GunOf()}), {20, 40});
    const auto speed = [&] {  // of a unit that was hit
        // A fresh unit for each measurement carries no slow from an earlier one, and 100 health
        // lets it survive the hit.
        Quorb& unit = match.Put(*Unit("Tough", [](QuorbModel& m) { m.maxHealth = 100; }), 10);
        // The shot is made from the tower's present definition and collides directly, so the
        // result does not depend on aiming or flight.
        match.Fire(Part<ProjectileModel>(inside), {0, 90, 0}).CollideQuorb(unit);
        return unit.quorbModel->speed;
    };
    Use(giver);
    match.Run(2);
    // A unit moves at 60, and 60 * 0.5 = 30.
    EXPECT_EQ(speed(), 30);
    match.Run(kTicks + 1);
    EXPECT_EQ(speed(), 60);

    Tower& stronger = match.Place(*giverOf(0.25f), {0, 40});
    // Both orders of use are tried: the stronger slow wins whether it came first or last, 60 *
    // 0.25 = 15.
    for (Tower* last : {&giver, &stronger}) {
        Use(last == &giver ? stronger : giver);
        match.Run(2);
        Use(*last);
        match.Run(2);
        EXPECT_EQ(speed(), 15);
        // Lets both zones run out, so the second order starts without any left over.
        match.Run(kTicks + 2);
    }
}

}  // namespace
}  // namespace simulation
