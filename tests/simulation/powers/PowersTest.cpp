/*
 * Checks what a power does once the PowerManager activates it. The fixture begins a match with
 * three rounds, Power wraps a single behaviour model in a PowerModel, and Use activates it. Ticks
 * pass with match.Run, but a round begins only with StartRound. Several effects count only ticks
 * within a round or end when a round starts, so the tests advance both and look at the models of
 * units and towers before and after.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/show/AudioManager.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {
namespace {

class Powers : public testing::Test {
protected:
    Powers() {
        match.SetRounds({{Group("Unit", 1)}, {Group("Unit", 1)}, {Group("Unit", 1)}});
        // One plain unit and one tagged "Dud", which the slowing power passes over.
        match.SetUnits({Unit("Unit", [](QuorbModel& m) { m.maxHealth = 10; }),
                        Unit("Dud", [](QuorbModel& m) { m.tags = {"Dud"}; })});
        match.Begin();
    }
    template <class T, class Init>
    Ref<PowerModel> Power(Init&& init) {
        return Make<PowerModel>("Power", [&](PowerModel& m) { m.behaviors = {Make<T>("", init)}; });
    }
    // The 3 is the player who uses the power, and a trap made by it reports that number as its
    // owner.
    void Use(PowerModel& power, Vector2 at = {0, 0}) { match.sim.powerManager->Activate(at, power, 3); }
    SmallMatch match;
};

TEST_F(Powers, TrapsBelongOnTheTrack) {
    const Ref<PowerModel> spikes = Power<RoadSpikesModel>([](RoadSpikesModel& m) {
        m.projectileModel = Make<ProjectileModel>("", [](ProjectileModel& shot) { shot.id = "Spikes"; });
    });
    PowerManager& powers = *match.sim.powerManager;
    // Every seven units of track have their point in the middle: the fifteenth is 101.5 from the start.
    EXPECT_TRUE(powers.CheckLocation({1.5f, 4.9f}, *spikes));
    // At the same x a y of 4.9 is accepted and 5 is not, so exactly 5 is already too far.
    EXPECT_FALSE(powers.CheckLocation({1.5f, 5}, *spikes));
    Use(*spikes, {2, 1});
    Projectile& trap = *match.sim.factory.GetUncast<Projectile>().begin();
    // The trap lies where it was put and is not moved to the nearest point of the track.
    EXPECT_EQ(trap.Position().ToVector2().DistanceSquared({2, 1}), 0);
    EXPECT_EQ(trap.Owner(), 3);
    // A power has no tower behind it, so the trap has an owner but no emitter.
    EXPECT_EQ(trap.EmittedBy(), nullptr);
}

TEST_F(Powers, SlowEveryUnitForItsTimeInRounds) {
    const Ref<PowerModel> slow = Power<DartTimeModel>([](DartTimeModel& m) {
        m.quorbSpeed = 0.5f;
        m.towerAttackSpeed = 0.5f;
        m.duration = 1;
    });
    Quorb& unit = match.Put("Unit", 10);
    Quorb& dud = match.Put("Dud", 10);
    const float speed = unit.quorbModel->speed;
    Use(*slow);
    EXPECT_EQ(unit.quorbModel->speed, speed / 2);
    EXPECT_EQ(dud.quorbModel->speed, speed);
    match.Run(100);
    EXPECT_EQ(unit.quorbModel->speed, speed / 2);  // no round is running

    match.Rounds().StartRound();
    match.Run(30);
    Quorb& late = match.Put("Unit", 10);
    // Tells the manager of the new unit by hand, since this is where a unit that arrives during
    // the effect gets slowed.
    match.sim.quorbManager->QuorbSpawned(late);
    EXPECT_EQ(late.quorbModel->speed, speed / 2);
    // Makes 30 + 35 = 65 ticks of the round, past the 60 that a duration of 1 lasts. The 100 ticks
    // before the round did not count.
    match.Run(35);
    EXPECT_EQ(late.quorbModel->speed, speed);
    Quorb& next = match.Put("Unit", 10);
    match.sim.quorbManager->QuorbSpawned(next);
    // A unit that arrives after the end keeps its full speed.
    EXPECT_EQ(next.quorbModel->speed, speed);
}

TEST_F(Powers, PayMoreUntilTheSecondRoundFromNow) {
    const auto farm = Make<TowerModel>("Farm", [](TowerModel& m) {
        m.baseId = "Farm";
        m.behaviors = {Make<PerRoundCashBonusTowerModel>(
            "", [](PerRoundCashBonusTowerModel& bonus) { bonus.cashPerRound = 100; })};
    });
    match.Sell({farm});
    Tower& tower = match.Place(*farm, {0, 50});
    // Asks the tower for its definition at every call, because the power changes what the tower
    // runs under and a model kept from before could be out of date.
    const auto cash = [&] { return tower.Definition().GetDescendant<PerRoundCashBonusTowerModel>()->cashPerRound; };
    Use(*Power<ThriveModel>([](ThriveModel& m) { m.cashScale = 1.25f; }));
    // 100 per round times 1.25.
    EXPECT_EQ(cash(), 125);
    EXPECT_EQ(match.sim.powerManager->GetThriving(), 1);  // which a match that is resumed before the next round needs
    match.Rounds().StartRound();
    EXPECT_EQ(cash(), 125);
    // The count drops with the first round, but the raised cash lasts through it. It is the second
    // start that brings back the 100.
    EXPECT_EQ(match.sim.powerManager->GetThriving(), 0);
    match.Rounds().StartRound();
    EXPECT_EQ(cash(), 100);
}

TEST_F(Powers, ThatAreTowersOnlyTellThatTheyWereUsed) {
    int used = 0;
    match.sim.powerManager->OnActivate.Add([&](PowerModel&, Vector2, int) { ++used; });
    const Ref<PowerModel> bang = Power<CreateSoundOnPowerModel>([](CreateSoundOnPowerModel& m) {
        m.sound = Make<SoundModel>("", [](SoundModel& sound) { sound.assetId = "Bang"; });
    });
    const auto& sounds = match.sim.audioManager->audioTasks;
    const std::size_t before = sounds.size();
    Use(*bang);
    ASSERT_EQ(sounds.size(), before + 1);
    EXPECT_EQ(sounds.back().assetId, "Bang");
    // With a tower set, the behaviours of the power are not run: no second sound is added, while
    // OnActivate still reports the use.
    bang->tower = Make<TowerModel>("Tower");
    Use(*bang);
    EXPECT_EQ(sounds.size(), before + 1);
    EXPECT_EQ(used, 2);
}

TEST_F(Powers, ReachATowerPlacedSinceTheLastTick) {
    match.Place(*TowerOf("Early"), {0, 40});
    match.Run();
    // Stores an answer that holds only the early tower. If the power relied on it, it would miss
    // the one placed next.
    match.sim.factory.Get<Tower>();  // as anybody may have asked
    const Tower& late = match.Place(*TowerOf("Late"), {20, 40});
    Use(*Power<VezadoBoostModel>([](auto& m) { m.rateScale = 0.5f, m.duration = 1; }));
    // One tick more than a duration of 1, so the boost would be gone if it ran down outside a
    // round.
    match.Run(61);
    EXPECT_TRUE(late.IsMutatedBy("VezadoBoost"));  // no round is running
    match.Rounds().StartRound();
    match.Run(61);
    EXPECT_FALSE(late.IsMutatedBy("VezadoBoost"));
}

// With nothing on the map that could show it.
TEST_F(Powers, ThatLastAreInTheFingerprint) {
    for (const Ref<PowerModel>& power :
         {Power<DartTimeModel>([](DartTimeModel& m) { m.duration = 1; }), Power<ThriveModel>([](ThriveModel&) {})}) {
        // Taken anew for each power: the second is compared with a state in which the first is
        // already active.
        const std::uint64_t before = match.Hash();
        Use(*power);
        // The name tells which of the two powers left the hash unchanged.
        EXPECT_NE(match.Hash(), before) << power->behaviors[0]->name.View();
    }
}

}  // namespace
}  // namespace simulation
