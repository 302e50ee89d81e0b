/*
 * Checks when a weapon fires, how many projectiles it brings and how strong they are, mostly by
 * stepping the match one tick at a time. A tick is 1/60 s, so a rate in seconds times 60 gives the
 * reload in ticks. Tests that try several rates destroy each tower before the next one, because
 * projectiles are counted over the whole match. A gate behaviour, steered by two globals, lets a
 * test hold a weapon back in the middle of a throw.
 */
#include "simulation/weapons/WeaponBehavior.h"

#include <gmock/gmock.h>

#include "models/core/Describe.h"
#include "models/weapons/FiringModels.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

using testing::ElementsAre;

// Shared by every Gate, so a change takes effect from the next tick without reaching into the
// weapon. The fixture sets both to true again before each test.
bool canFire, filterEmission;  // what the behaviour below says

class GateModel final : public WeaponBehaviorModel {
public:
    DEFINITION(GateModel, WeaponBehaviorModel)
};
DEFINE_MODEL(GateModel, "Tests") { f.Runs(); }

class Gate final : public WeaponBehavior {
public:
    RUNS(Gate, WeaponBehavior, GateModel)
    bool CanFire() override { return canFire; }
    bool FilterEmission() override { return filterEmission; }
};
SIMULATION_CLASS(Gate)

class Weapons : public testing::Test {
protected:
    Weapons() {
        match.game->startingHealth = 100;
        match.Begin();
        match.sim.map->spawner->SetSandbox(true);
        canFire = filterEmission = true;
    }
    // How many shots each of the next ticks brings.
    std::vector<int> Count(int ticks) {
        std::vector<int> counts;
        for (int i = 0; i < ticks; ++i) {
            // The result is the change in the total, so shots from all towers in the match are
            // added together.
            const int before = match.sim.factory.GetCount<Projectile>();
            match.Run();
            counts.push_back(match.sim.factory.GetCount<Projectile>() - before);
        }
        return counts;
    }

    SmallMatch match;
};

TEST_F(Weapons, ReloadInWholeTicks) {
    const struct Case {
        float rate;
        int ticks;
    } cases[] = {{0.35f, 21}, {0.125f, 7}, {0.1f, 6}, {2, 120}};
    // 0.125 s is 7.5 ticks and the half is dropped, giving 7. The first shot comes at index 0, so
    // the second is due at index c.ticks.
    for (const Case& c : cases) {
        Tower& tower = match.Place(*Shooting(WeaponOf(c.rate, Shot())), {0, 0});
        const std::vector<int> counts = Count(c.ticks + 2);
        EXPECT_EQ(counts.front(), 1) << c.rate;  // a new weapon is ready
        for (int i = 1; i < c.ticks; ++i) EXPECT_EQ(counts[i], 0) << c.rate;
        EXPECT_EQ(counts[c.ticks], 1) << c.rate;
        tower.Destroy();
    }
}

// A tick is too coarse for fast weapons: what they miss comes with a later shot.
TEST_F(Weapons, CatchUp) {
    const auto doubles = [&](float rate, int ticksPerShot) {
        Tower& tower = match.Place(*Shooting(WeaponOf(rate, Shot())), {0, 0});
        const std::vector<int> counts = Count(12 * ticksPerShot);
        std::vector<int> found;
        for (int shot = 0; shot < 12; ++shot)
            if (counts[shot * ticksPerShot] == 2) found.push_back(shot + 1);
        tower.Destroy();
        return found;
    };
    // 0.025 s is 1.5 ticks, so 24 ticks owe 16 shots. Twelve firing ticks leave four to be made up
    // by doubles. At 0.02 s, or 1.2 ticks, 20 are owed and eight ticks bring two.
    EXPECT_THAT(doubles(0.025f, 2), ElementsAre(4, 6, 9, 12));
    EXPECT_THAT(doubles(0.02f, 2), ElementsAre(2, 3, 5, 6, 8, 9, 11, 12));
}

TEST_F(Weapons, HitHarderWhenTheyCannotBeFaster) {
    const auto damages = [&](float rate) {
        const Ref<ProjectileModel> shot = Shot({Make<DamageModel>("", [](DamageModel& m) { m.damage = 10; })});
        Tower& tower = match.Place(*Shooting(WeaponOf(rate, shot)), {0, 0});
        match.Run(10);
        const std::vector<int> all = match.OfShots(
            [](Projectile& fired) { return TruncToInt(fired.Definition().GetDescendant<DamageModel>()->damage); });
        // The extra damage must not reach the shared model, or every later shot would build on it.
        EXPECT_EQ(shot->GetDescendant<DamageModel>()->damage, 10);
        tower.Destroy();
        // Clears the old projectiles, so that the next call reads only its own.
        for (Projectile& fired : match.sim.factory.GetUncast<Projectile>()) fired.entity->Destroy();
        match.sim.factory.Flush();
        // Ten ticks must have brought at least twelve shots, or this would read past the end.
        return std::vector<int>(all.begin(), all.begin() + 12);
    };
    // 0.005 s is 0.3 ticks, so six ticks owe 20 shots of 10 damage, 200 in all. The twelve values,
    // two per tick, add up to just that. At 0.004 s, 25 shots are owed and the sum is 250.
    EXPECT_THAT(damages(0.005f), ElementsAre(10, 20, 20, 10, 20, 20, 10, 20, 20, 10, 20, 20));
    EXPECT_THAT(damages(0.004f), ElementsAre(20, 20, 20, 20, 20, 20, 20, 20, 20, 20, 20, 30));
}

TEST_F(Weapons, DealOutAFractionOfPierce) {
    match.Place(*Shooting(WeaponOf(0.1f, Shot({}, 1.5f))), {0, 0});
    match.Run(24);
    // Each shot leaves half a point over. Two halves make a whole one, which goes to every second
    // shot: 1.5 + 1 = 2.5.
    EXPECT_THAT(match.OfShots([](Projectile& shot) { return shot.pierce; }), ElementsAre(1.5f, 2.5f, 1.5f, 2.5f));
}

TEST_F(Weapons, ReleaseWhenTheirAnimationIsReady) {
    const auto slow = [](float rate, int offset) {
        return WeaponOf(rate, Shot(), [=](WeaponModel& m) {
            // The added 0.001 s is a small part of a tick; it keeps rounding from turning the
            // offset into one tick less.
            m.animationOffset = static_cast<float>(offset) / 60 + 0.001f;
            m.behaviors = {Make<GateModel>("")};
        });
    };
    Tower& tower = match.Place(*Shooting(slow(0.35f, 3)), {0, 0});
    const Weapon& weapon = WeaponOn(tower);
    EXPECT_THAT(Count(2), ElementsAre(0, 0));
    EXPECT_TRUE(weapon.IsInThrow());
    EXPECT_FALSE(weapon.hasFiredThisFrame);  // only in the tick in which it began
    canFire = false;
    EXPECT_THAT(Count(3), ElementsAre(0, 0, 0));  // holds back the throw that has begun
    canFire = true;
    filterEmission = false;
    // The delayed shot leaves at once although filterEmission is already false: that check stops
    // new throws, not one that has begun. It also keeps the next throw from starting when the 21
    // ticks of reload are over.
    EXPECT_THAT(Count(20), ElementsAre(1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
    filterEmission = true;
    // A throw starts in the first tick after the filter opens and releases 3 ticks later.
    EXPECT_THAT(Count(4), ElementsAre(0, 0, 0, 1));
    tower.Destroy();

    match.Place(*Shooting(slow(0.1f, 8)), {0, 0});
    // The throw needs 8 ticks but the reload only 6, so the first shot leaves at tick 7, when the
    // second throw begins, and not at tick 9.
    EXPECT_THAT(Count(13), ElementsAre(0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1));  // each new throw releases the last
}

TEST_F(Weapons, RestBetweenRounds) {
    match.sim.map->spawner->SetSandbox(false);
    match.Place(*Shooting(WeaponOf(0.1f, Shot())), {0, 0});
    Tower& sleepless =
        match.Place(*Shooting(WeaponOf(0.1f, Shot(), [](WeaponModel& m) { m.fireBetweenRounds = true; })), {0, 0});
    // Only the sleepless weapon fires here; the other would have doubled the counts.
    EXPECT_THAT(Count(7), ElementsAre(1, 0, 0, 0, 0, 0, 1));
    match.sim.map->spawner->SetSandbox(true);
    // The rested weapon was ready all along and fires at once, while the sleepless one is still
    // reloading.
    EXPECT_THAT(Count(3), ElementsAre(1, 0, 0));
    sleepless.Destroy();
    match.sim.map->spawner->SetSandbox(false);
    match.Run(100);
    match.sim.map->spawner->SetSandbox(true);
    // Two of its 6 ticks of reload had passed before the 100 idle ones. Three more go by and the
    // shot comes in the next.
    EXPECT_THAT(Count(5), ElementsAre(0, 0, 0, 1, 0));  // its reload stood still
    match.sim.pauseWeapons = true;
    // The pause holds even while the sandbox is on.
    EXPECT_THAT(Count(7), ElementsAre(0, 0, 0, 0, 0, 0, 0));
}

TEST_F(Weapons, KeepTheirReloadThroughUpgrades) {
    const auto type = [](float rate, float floor) {
        return Shooting(WeaponOf(rate, Shot(), [=](WeaponModel& m) {
            if (floor > 0)
                m.behaviors = {Make<WeaponRateMinModel>("", [=](WeaponRateMinModel& min) { min.min = floor; })};
        }));
    };
    Tower& tower = match.Place(*type(0.2f, 0.5f), {0, 0});
    Weapon& weapon = WeaponOn(tower);
    // The floor of 0.5 s wins over the rate of 0.2 s: 30 ticks instead of 12.
    EXPECT_EQ(weapon.rateFrames, 30);
    match.Run(5);
    match.sim.towerManager->UpgradeTower(-1, tower, *type(0.2f, 0), 0, {});
    // The upgrade keeps the weapon object, so references to it stay valid.
    EXPECT_EQ(&WeaponOn(tower), &weapon);
    EXPECT_EQ(weapon.rateFrames, 12);
    // Five ticks had passed before the upgrade, so the eighth is the 13th overall, 12 after the
    // first shot. The new reload counts from that shot, not from the upgrade.
    EXPECT_THAT(Count(8), ElementsAre(0, 0, 0, 0, 0, 0, 0, 1));
}

TEST_F(Weapons, EjectWhereTheCameraSeesTheMuzzle) {
    Tower& tower = match.Place(*Shooting(WeaponOf(1, Shot(),
                                                  [](WeaponModel& m) {
                                                      m.ejectY = 10;
                                                      m.ejectZ = 20;
                                                  })),
                               {100, 50});
    tower.SetRotation(90);
    const Vector3 muzzle = WeaponOn(tower).GetEjectPosition();
    // The quarter turn brings the 10 along y round to x: 100 + 10.
    EXPECT_NEAR(muzzle.x, 110, 0.001f);
    // The height of 20 moves the point by 20 / tan(60), about 11.55, so y is near 38.45.
    EXPECT_NEAR(muzzle.y, 50 - 20 / 1.7320508f, 0.001f);  // the camera looks down at 60 degrees
    EXPECT_EQ(muzzle.z, 20);
}

}  // namespace
}  // namespace simulation
