/*
 * Checks when shots end, what they may hit and when they may hit it again. Time is counted in
 * exact ticks, and round ends are reported by hand to the age behavior, so the moment of each
 * ending is known. Most shots are fired far from the track and meet units only through direct
 * calls; the test about units that leave lets the ticks find the collisions instead. Pierce serves
 * as the record of hits, since it falls with each one that counts.
 */
#include <gtest/gtest.h>

#include "models/filters/FilterModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/projectiles/Lifetime.h"

namespace simulation {
namespace {

// The model wants seconds, and 60 ticks make one. Giving ticks here lets a test name the very tick
// on which a shot ends.
Ref<Model> Lasts(int ticks, int rounds = 0, bool useRoundTime = false) {
    return Does<AgeModel>([&](AgeModel& m) {
        m.lifespan = static_cast<float>(ticks) / 60;
        m.rounds = rounds;
        m.useRoundTime = useRoundTime;
    });
}

class Lifetimes : public testing::Test {
protected:
    SmallMatch match{[](SmallMatch& m) {
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.maxHealth = 100; }),
                    Unit("Lead", [](QuorbModel& unit) { unit.tags = {"Lead"}; })});
    }};
    Quorb& Put(Text id) { return match.Put(id, 50); }
};

TEST_F(Lifetimes, EndByAgeOrByRounds) {
    Projectile& old = match.Fire(*Shot({Lasts(30)}), {0, 90, 0});
    match.Run(29);
    EXPECT_FALSE(old.IsDestroyed());
    EXPECT_EQ(old.GetAge(), 29);
    // The thirtieth tick is the one that ends it, not the one after.
    match.Run();
    EXPECT_TRUE(old.IsDestroyed());

    // With useRoundTime the ticks count only while a round is on, so 100 of them do not use up a
    // lifespan of 30.
    Projectile& waiting = match.Fire(*Shot({Lasts(30, 1, true)}), {0, 90, 0});
    match.Run(100);  // no round is on
    EXPECT_FALSE(waiting.IsDestroyed());
    // The limit of 1 is the number of round ends that it survives: the first is allowed, the
    // second destroys it.
    waiting.ageBehavior->OnRoundPassed();
    EXPECT_FALSE(waiting.IsDestroyed());
    waiting.ageBehavior->OnRoundPassed();
    EXPECT_TRUE(waiting.IsDestroyed());
}

// The tower that threw it may have been upgraded to one whose shots last less.
TEST_F(Lifetimes, OfSavedShotsAreTheirOwn) {
    MetaData saved;
    // The shot is saved at age 0 with its 60 ticks.
    match.Fire(*Shot({Lasts(60)}), {0, 90, 0}).ageBehavior->SetDataToSave(saved);
    Projectile& restored = match.Fire(*Shot({Lasts(30)}), {0, 90, 0});
    restored.SetInfoFromData(&saved);
    // Its own definition would have ended it after 30 ticks. Lasting until the sixtieth shows that
    // the lifespan comes from the saved data.
    match.Run(59);
    EXPECT_FALSE(restored.IsDestroyed());
    match.Run();
    EXPECT_TRUE(restored.IsDestroyed());
}

TEST_F(Lifetimes, BeginAgainWithAHit) {
    Projectile& shot = match.Fire(*Shot({Lasts(30, 2), Does<ResetAgeOnContactModel>()}, 9), {0, 90, 0});
    match.Run(20);
    // Uses up one of the two rounds first, for otherwise the expectation about roundsLeft would
    // hold without any reset.
    shot.ageBehavior->OnRoundPassed();
    shot.CollideQuorb(Put("Unit"));
    EXPECT_EQ(shot.GetAge(), 0);
    EXPECT_EQ(shot.ageBehavior->roundsLeft, 2);
}

TEST_F(Lifetimes, EndWithTowerOrTargetWhereAsked) {
    Tower& tower = match.Place(*TowerOf("Thrower"), {30, 40});
    Quorb& unit = Put("Unit");
    const Target aim(&unit);
    // The three shots share the tower and the target and differ only in their behavior, so that
    // each ending can be put down to it. The free one outlives both losses.
    Projectile& free = match.Fire(*Shot(), {0, 90, 0}, Vector3::forward, aim, &tower);
    Projectile& tied =
        match.Fire(*Shot({Does<DestroyProjectileIfTowerDestroyedModel>()}), {0, 90, 0}, Vector3::forward, aim, &tower);
    Projectile& aimed =
        match.Fire(*Shot({Does<DestroyIfTargetLostModel>()}), {0, 90, 0}, Vector3::forward, aim, &tower);
    match.Run();
    EXPECT_FALSE(free.IsDestroyed() || tied.IsDestroyed() || aimed.IsDestroyed());
    match.sim.towerManager->DestroyTower(tower, -1);
    unit.Destroy();
    match.Run();
    EXPECT_FALSE(free.IsDestroyed());
    EXPECT_TRUE(tied.IsDestroyed());
    EXPECT_TRUE(aimed.IsDestroyed());
}

TEST_F(Lifetimes, CostMorePierceForSomeUnits) {
    const Ref<Model> costly = Does<CollideExtraPierceReductionModel>([](CollideExtraPierceReductionModel& m) {
        // A hit on a unit with this tag costs 1 + 4 = 5 pierce in all.
        m.quorbTag = "Lead";
        m.extraAmount = 4;
    });
    Projectile& weak = match.Fire(*Shot({costly}, 4.5f), {0, 90, 0});
    weak.CollideQuorb(Put("Lead"));
    // 4.5 cannot pay for the 5, so the hit does not happen and nothing is spent. With exactly 5
    // the shot strikes, falls to 0 and is gone.
    EXPECT_EQ(weak.pierce, 4.5f);
    Projectile& strong = match.Fire(*Shot({costly}, 5), {0, 90, 0});
    strong.CollideQuorb(Put("Lead"));
    EXPECT_EQ(strong.pierce, 0);
    EXPECT_TRUE(strong.IsDestroyed());
}

TEST_F(Lifetimes, EndAtAnImmunityUnlessTheyAreToldOtherwise) {
    // Deplete is called directly, and the flag alone decides whether it ends the shot.
    for (const bool ends : {false, true}) {
        Projectile& shot =
            match.Fire(*Shot({Does<DestroyWhenHitImmuneModel>([&](auto& m) { m.getsDestroyed = ends; })}), {0, 90, 0});
        shot.Deplete();
        EXPECT_EQ(shot.IsDestroyed(), ends);
    }
}

TEST_F(Lifetimes, RefillAndForget) {
    // Both intervals are 30 ticks, so one run of 30 brings the refill and the forgetting together.
    const Ref<Model> refills = Does<RefreshPierceModel>([](RefreshPierceModel& m) { m.interval = 0.5f; });
    const Ref<Model> forgets = Does<ClearHitQuorbsModel>([](ClearHitQuorbsModel& m) { m.interval = 0.5f; });
    const Ref<ProjectileModel> type = Shot({refills, forgets}, [](ProjectileModel& m) {
        m.pierce = 9;
        m.maxPierce = 4;
    });
    Projectile& shot = match.Fire(*type, {0, 90, 0});
    Quorb& unit = Put("Unit");
    shot.CollideQuorb(unit);
    // The unit has been hit already, so this collision costs nothing. The cap lets the shot start
    // with 4, not 9, and one hit leaves 3.
    shot.CollideQuorb(unit);
    EXPECT_EQ(shot.pierce, 3);
    match.Run(30);
    EXPECT_EQ(shot.pierce, 9);  // whatever the cap
    // The same unit counts again because the list of hits was emptied; without that the pierce
    // would stay at 9.
    shot.CollideQuorb(unit);
    EXPECT_EQ(shot.pierce, 8);
}

// Who is still touched is spared; who left can be hit again.
TEST_F(Lifetimes, ForgetUnitsThatLeft) {
    const Ref<Model> forgets = Does<ClearHitQuorbsWhenNoLongerCollidingModel>(
        [](ClearHitQuorbsWhenNoLongerCollidingModel& m) { m.intervalFrames = 1; });
    Quorb& stays = match.Put("Unit", 50);
    Quorb& leaves = match.Put("Unit", 50);
    // Both units must stand still, so that only the moves below decide who touches the shot.
    stays.followPath = leaves.followPath = false;
    Projectile& shot = match.Fire(*Shot({forgets}, 99), stays.Position());
    match.Run(5);
    // Each unit is hit once in five ticks: 99 - 2 = 97. Being touched all the time does not make a
    // unit count again.
    EXPECT_EQ(shot.pierce, 97);
    leaves.SetPosition({90, 90, 0});
    // Gives the shot time to notice that the unit is away before it comes back. Only that unit is
    // hit again, which leaves 96.
    match.Run(2);
    leaves.SetPosition(stays.Position());
    match.Run(5);
    EXPECT_EQ(shot.pierce, 96);
}

TEST_F(Lifetimes, LetFiltersDecide) {
    const Ref<Model> everySecond =
        Does<FilterFractionOfQuorbTypeModel>([](FilterFractionOfQuorbTypeModel& m) { m.quorb = "Lead"; });
    Projectile& fraction = match.Fire(*Shot({everySecond}, 9), {0, 90, 0});
    std::string hits;
    for (int i = 0; i < 5; ++i) {
        const float before = fraction.pierce;
        // Each round brings a new unit, so a miss is due to the filter and not to the list of
        // units already hit.
        fraction.CollideQuorb(Put("Lead"));
        hits += fraction.pierce < before ? 'x' : '.';
    }
    EXPECT_EQ(hits, "x.x.x");

    const Ref<Model> noLead = Does<ProjectileFilterModel>([](ProjectileFilterModel& m) {
        m.filters = {Make<FilterOutTagModel>("", [](FilterOutTagModel& filter) { filter.tag = "Lead"; }),
                     Make<FilterInvisibleModel>("", [](FilterInvisibleModel& filter) { filter.isActive = true; })};
    });
    Projectile& picky = match.Fire(*Shot({noLead}, 9), {0, 90, 0});
    // The filter for invisible units shows up as a flag of the shot itself, while the tag is
    // judged for each unit by FilterQuorb.
    EXPECT_TRUE(picky.cantHitCamo);
    EXPECT_FALSE(picky.onlyHitRozu);
    EXPECT_FALSE(picky.FilterQuorb(Put("Lead")));
    EXPECT_TRUE(picky.FilterQuorb(Put("Unit")));

    Quorb& wanted = Put("Unit");
    Projectile& single =
        match.Fire(*Shot({Does<CollideOnlyWithTargetModel>()}, 9), {0, 90, 0}, Vector3::forward, Target(&wanted));
    // Another unit of the same type is refused: the target is this one unit, not its kind.
    EXPECT_FALSE(single.FilterQuorb(Put("Unit")));
    EXPECT_TRUE(single.FilterQuorb(wanted));
}

}  // namespace
}  // namespace simulation
