/*
 * Checks projectiles that catch units or pass from one to the next: eating traps, walls, a harpoon
 * and lightning. The units stand still, and the tests usually hit them by calling CollideQuorb
 * directly instead of waiting for a collision. A few ticks then let the projectile finish its
 * work. Live lists the projectiles left in the match, among them the drop through which a trap or
 * wall pays, and Pickup on that drop gives the amount.
 */
#include <gtest/gtest.h>

#include <set>

#include "models/emissions/EmissionModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/projectiles/WorthModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/projectiles/Damage.h"
#include "simulation/projectiles/Lightning.h"

namespace simulation {
namespace {

class Captures : public testing::Test {
protected:
    SmallMatch match{[](SmallMatch& m) {
        // A Large has 20 health and breaks into two Blue, and each Blue holds a Red. A Blue is
        // therefore two layers, the measure by which the traps below fill up.
        const Ref<QuorbModel> large = Layer("Large", 3, 20, {"Blue", "Blue"});
        large->tags = {"Rozus"};
        m.SetUnits({large, Layer("Blue", 2, 1, {"Red"}), Layer("Red", 1, 1, {})});
        // Without speed the units stay at the distance they are put at, however many ticks a test
        // runs.
        for (QuorbModel* unit : m.game->quorbs) unit->SetSpeed(0);
    }};
    Simulation& sim = match.sim;
    // What traps and walls emit when they pay. Its worth depends on what was caught and is not
    // bound by the maximum of 1.
    const Ref<ProjectileModel> drop = Shot({Does<CashModel>([](CashModel& m) { m.maximum = 1; })});
    std::vector<Projectile*> Live() { return match.All<Projectile>(); }
};

TEST_F(Captures, TrapsPayWhatTheyAteWhenTheyAreFull) {
    // Room for four layers, so the first Blue leaves the trap half full and the second fills it.
    // The pierce of 99 keeps it from being used up before that.
    const Ref<ProjectileModel> trap = Shot({Does<EatQuorbModel>([&](EatQuorbModel& m) {
                                               m.zurCapacity = 4;
                                               m.zurCashMultiplier = 2;
                                               m.projectile = drop;
                                               m.emission = Make<SingleEmissionModel>("");
                                           })},
                                           99);
    Projectile& shot = match.Fire(*trap, {0, 90, 0});
    Quorb& first = match.Put("Blue", 50);
    const double cash = sim.GetCash(-1);
    shot.CollideQuorb(first);
    // The unit is gone at the first touch, but its worth is held back in the trap.
    EXPECT_TRUE(first.IsDestroyed());
    EXPECT_FALSE(shot.IsDestroyed());
    shot.CollideQuorb(match.Put("Blue", 50));
    match.Run();
    EXPECT_TRUE(shot.IsDestroyed());
    EXPECT_EQ(sim.GetCash(-1), cash);  // not yet
    ASSERT_EQ(Live().size(), 1u);
    EXPECT_EQ(Live()[0]->Pickup(), 8);  // twice the four layers
    // Lets the drop that was picked up disappear, so that the count below finds only the new one.
    match.Run();

    // Or when the tower leaves that they would leave with.
    trap->behaviors = AddElementToArray(trap->behaviors, Does<DestroyProjectileIfTowerDestroyedModel>());
    Tower& tower = match.Place(*TowerOf("Trapper"), {0, 90});
    match.Fire(*trap, {0, 90, 0}, Vector3::forward, {}, &tower).CollideQuorb(match.Put("Blue", 50));
    // The trap holds a single Blue, half its capacity, so it is the sale and not a full trap that
    // makes it pay.
    sim.SellTower(tower, -1);
    match.Run();
    ASSERT_EQ(Live().size(), 1u);
    // Two layers times the multiplier of 2.
    EXPECT_EQ(Live()[0]->Pickup(), 4);
}

TEST_F(Captures, AreCalledInByTheTowerInItsNextForm) {
    const Ref<ProjectileModel> trap = Shot({Does<EatQuorbModel>([&](EatQuorbModel& m) {
                                               // Far more than one Blue fills, so the trap can only
                                               // end by being called in.
                                               m.zurCapacity = 100;
                                               m.zurCashMultiplier = 1;
                                               m.projectile = drop;
                                               m.emission = Make<SingleEmissionModel>("");
                                           })},
                                           99);
    Tower& tower = match.Place(*TowerOf("Trapper"), {0, 90});
    Projectile& own = match.Fire(*trap, {0, 90, 0}, Vector3::forward, {}, &tower);
    Projectile& other = match.Fire(*trap, {0, 90, 0});
    own.CollideQuorb(match.Put("Blue", 50));
    // The new form of the tower collects as soon as it takes over, without a tick in between. Both
    // traps have the same definition, but only the one that this tower fired is taken.
    tower.UpdateRootModel(*TowerOf("Trapper", [](TowerModel& m) {
        m.behaviors = {
            Make<CollectCreatedProjectileModel>("", [](CollectCreatedProjectileModel& c) { c.projectileId = "Shot"; })};
    }));
    EXPECT_TRUE(own.IsDestroyed());
    EXPECT_FALSE(other.IsDestroyed());
    EXPECT_EQ(Live().size(), 2u);  // that one and the drop
}

TEST_F(Captures, WallsLetLargeUnitsPassThatDoNotFit) {
    const Ref<ProjectileModel> wall = Shot({Does<WallOfTreesModel>([&](WallOfTreesModel& m) {
                                               m.zurCapacity = 10;
                                               m.projectile = drop;
                                               m.emission = Make<SingleEmissionModel>("");
                                           })},
                                           99);
    Projectile& shot = match.Fire(*wall, {0, 90, 0});
    Quorb& large = match.Put("Large", 50);
    shot.CollideQuorb(large);
    // Not even hurt: a unit too big for the space left passes through whole and takes up none of
    // it.
    EXPECT_EQ(large.health, 20);
    // Five Blue of two layers each make exactly the capacity of 10.
    for (int i = 0; i < 5; ++i) shot.CollideQuorb(match.Put("Blue", 50));
    EXPECT_TRUE(shot.IsDestroyed());
    ASSERT_EQ(Live().size(), 1u);
    // One for each layer, as no multiplier is set here.
    EXPECT_EQ(Live()[0]->Pickup(), 10);
}

TEST_F(Captures, AHarpoonThatMissesLetsTheUnitGo) {
    Quorb& large = match.Put("Large", 50);
    const Ref<ProjectileModel> harpoon =
        Shot({Does<RozuTakedownModel>([](RozuTakedownModel& m) {
                  m.increaseWorthTextEffectModel = Make<IncreaseWorthTextEffectModel>("");
              }),
              Does<TravelTowardsEmitTowerModel>([](TravelTowardsEmitTowerModel& m) { m.speed = 600; })},
             99);
    match.Run();
    Projectile& misses = match.Fire(*harpoon, {0, 90, 0}, Vector3::forward, Target(&large));
    // While the harpoon is on its way it holds up the end of the round and keeps its target from
    // being damaged by others.
    EXPECT_EQ(sim.roundEndPauseCount, 1);
    large.Damage(1);
    EXPECT_EQ(large.health, 20);
    // Ends the harpoon without a hit. Both holds must be released here too, or the unit could
    // never be hurt again and the pause would stay.
    misses.Destroy();
    EXPECT_EQ(sim.roundEndPauseCount, 0);
    large.Damage(1);
    EXPECT_EQ(large.health, 19);

    Projectile& hits = match.Fire(*harpoon, {0, 90, 0}, Vector3::forward, Target(&large));
    // 30 away from where it was fired. At 600 a second, or 10 a tick, the way back takes about
    // three ticks: it is still there after two and gone after five.
    hits.SetPosition({0, 60, 0});
    hits.CollideQuorb(large);
    EXPECT_TRUE(large.IsDestroyed());
    match.Run(2);
    EXPECT_FALSE(hits.IsDestroyed());
    match.Run(3);
    EXPECT_TRUE(hits.IsDestroyed());  // back at the tower
}

// From one unit to two others, which no shot of the chain chooses again.
TEST_F(Captures, LightningChoosesEachUnitOnce) {
    const Ref<ProjectileModel> lightning = Shot({Does<LightningModel>([](LightningModel& m) {
                                                    // Up to three, but the match holds only two others.
                                                    // The chain thus ends for want of units, with pierce
                                                    // left over.
                                                    m.splits = 3;
                                                    m.splitRange = 100;
                                                    m.delay = 0.04f;  // 2 ticks
                                                    m.emissionModel = Make<SingleEmissionModel>("");
                                                })},
                                                [](ProjectileModel& m) {
                                                    m.pierce = 9;
                                                    m.dontUseCollisionChecker = true;
                                                });
    std::vector<Quorb*> units;
    // 40 lies between the outermost, so each unit is within the splitRange of 100 from every
    // other.
    for (const float distance : {100.0f, 120.0f, 140.0f}) units.push_back(&match.Put("Large", distance));
    match.Run(2);
    Projectile& shot = match.Fire(*lightning, {0, 90, 0}, Vector3::forward, Target(units[0]));
    match.Run();
    // The first strike costs one of the 9 pierce and moves the shot onto the unit it struck.
    EXPECT_EQ(shot.pierce, 8);
    EXPECT_EQ(shot.Position(), units[0]->Position());
    EXPECT_EQ(Live().size(), 1u);
    match.Run(2);  // two others are found: one for itself, one for a new shot
    ASSERT_EQ(Live().size(), 2u);
    // The new shot starts with the pierce that the first had left, not with a full 9.
    EXPECT_EQ(Live()[1]->pierce, 8);
    const Quorb* next[] = {Live()[0]->GetTarget().quorb.Get(), Live()[1]->GetTarget().quorb.Get()};
    EXPECT_NE(next[0], next[1]);
    EXPECT_TRUE(next[0] != units[0] && next[1] != units[0]);
    match.Run(9);  // the new shot may still go back to the first unit
    EXPECT_EQ(Live().size(), 0u);
}

TEST_F(Captures, BookNothingForAUnitThatCannotBeHurtJustNow) {
    // Takes auto because the two models have the same fields but are different types.
    const auto holds = [&](auto& m) {
        // A Blue has two layers, so catching a single one would fill either kind at once.
        m.zurCapacity = 2, m.projectile = drop, m.emission = Make<SingleEmissionModel>("");
    };
    for (const Ref<Model>& trap : {Does<EatQuorbModel>(holds), Does<WallOfTreesModel>(holds)}) {
        Projectile& shot = match.Fire(*Shot({trap}, 99), {0, 90, 0});
        Quorb& held = match.Put("Blue", 50);
        // Stands in for whatever may keep a unit from being damaged for a time.
        ++held.recieveDamagePauseCount;
        shot.CollideQuorb(held);
        match.Run();
        EXPECT_FALSE(shot.IsDestroyed());  // it would be full
        --held.recieveDamagePauseCount;
        const double cash = sim.GetCash(-1);
        // The unit still pays its usual 1 when hit by something else, so the failed catch has not
        // claimed its worth.
        held.Damage(1);
        match.Run();
        EXPECT_EQ(sim.GetCash(-1), cash + 1);
    }
}

TEST_F(Captures, LightningForksToOthersInRangeAfterItsDelay) {
    const Ref<ProjectileModel> forks = Shot({Does<LightningSplitOnContactModel>([](LightningSplitOnContactModel& m) {
                                                // Three may be hit, but only the units at 80 and 120
                                                // are within 30 of the one at 100. The one at 190
                                                // must stay out.
                                                m.targets = 3;
                                                m.splitRange = 30;
                                                m.delayFrames = 3;
                                                m.delay = 0.055f;
                                                // The forks cannot collide, so they are still there
                                                // with their targets when the test looks.
                                                m.projectileModel =
                                                    Shot({}, [](auto& fork) { fork.canCollideWithQuorbs = false; });
                                                m.emissionModel = Make<SingleEmissionModel>("");
                                            })},
                                            9);
    std::vector<Quorb*> units;
    for (const float distance : {100.0f, 80.0f, 120.0f, 190.0f}) units.push_back(&match.Put("Large", distance));
    match.Run(2);
    match.Fire(*forks, {0, 90, 0}).CollideQuorb(*units[0]);
    // Two of the three ticks of delay. The forks appear with the next one, and the shot itself
    // makes the third projectile.
    match.Run(2);
    EXPECT_EQ(Live().size(), 1u);
    match.Run();
    ASSERT_EQ(Live().size(), 3u);
    // A set, since the order in which the two are chosen does not matter here.
    const std::set<const Quorb*> aimedAt{Live()[1]->GetTarget().quorb.Get(), Live()[2]->GetTarget().quorb.Get()};
    EXPECT_EQ(aimedAt, (std::set<const Quorb*>{units[1], units[2]}));
    // The forks start from the unit that was struck and not from the shot, which still lies at y =
    // 90.
    EXPECT_EQ(Live()[1]->emittedFrom, units[0]->Position());
}

}  // namespace
}  // namespace simulation
