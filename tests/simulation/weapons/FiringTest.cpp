/*
 * Checks the weapon behaviours that decide whether a weapon that has reloaded may fire. The Gates
 * fixture gives a weapon such a behaviour and a reload so short that the gate sets the pace, then
 * lists the ticks in which shots were made. A match runs 60 ticks a second, so 0.1 is 6 ticks.
 * Units, rounds and the like have to be set before Begin, and tests about rounds switch the
 * sandbox off and choose the round before they place the tower.
 */
#include "models/projectiles/EffectAndPickupModels.h"
#include "simulation/weapons/Firing.h"

#include <gmock/gmock.h>

#include "models/projectiles/CreationModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

using testing::ElementsAre;

// The ticks in which weapons fire that are ready in every one, but for what the gate says.
class Gates : public testing::Test {
protected:
    void Begin(bool isSandbox = true) {
        match.game->startingHealth = 100;
        match.Begin();
        // The spawner is reached through the running match, so this has to follow Begin.
        match.sim.map->spawner->SetSandbox(isSandbox);
    }
    // The default rate is a single tick, which leaves the gate as the one thing that spaces the
    // shots. The id on the shot lets Ticks tell two weapons apart.
    static Ref<WeaponModel> Gated(std::initializer_list<Ref<WeaponBehaviorModel>> gates, float rate = kFixedUpdateTime,
                                  Text shot = "Shot") {
        return WeaponOf(rate, Shot({}, [&](ProjectileModel& m) { m.id = shot; }),
                        [&](WeaponModel& m) { m.behaviors = gates; });
    }
    // Runs the match for count ticks and returns when shots with this id were made, counted from
    // the call. They are read from the factory after the run, and older shots are left out by
    // their creation tick, so calls can follow one another.
    std::vector<int> Ticks(int count, Text shot = "Shot") {
        std::vector<int> ticks;
        const int start = match.sim.time.elapsed;
        match.Run(count);
        for (const Projectile& fired : match.sim.factory.GetUncast<Projectile>()) {
            if (fired.Definition().id == shot && fired.createdAt > start) ticks.push_back(fired.createdAt - start);
        }
        return ticks;
    }
    SmallMatch match;
};

TEST_F(Gates, GiveSoManyShotsARound) {
    match.SetUnits({Unit("Slow", [](QuorbModel& m) { m.SetSpeed(0.1f); })});
    match.SetRounds({{Group("Slow", 2, 0, 600)}});
    Begin(false);
    match.Rounds().SetRound(0);
    match.Place(*Shooting(Gated(
                    {Make<EmissionsPerRoundFilterModel>("", [](EmissionsPerRoundFilterModel& m) { m.count = 3; })})),
                {0, 0});
    match.sim.StartRound();
    // Three shots over the 600 ticks of the group lie 600 / 2 = 300 apart, with one at either end.
    EXPECT_THAT(Ticks(700), ElementsAre(2, 302, 602));  // given in a tick, used in the next
}

TEST_F(Gates, GiveShotsInAdvance) {
    match.SetUnits({Unit("Slow", [](QuorbModel& m) { m.SetSpeed(0.1f); })});
    match.SetRounds({{Group("Slow", 2, 0, 100)}});
    Begin(false);
    match.Rounds().SetRound(0);
    match.Place(*Shooting(Gated({Make<EmissionsPerRoundFilterModel>("",
                                                                    [](EmissionsPerRoundFilterModel& m) {
                                                                        m.count = 2;
                                                                        // Hands out the two shots at once when the weapon is
                                                                        // set up, before any round has begun.
                                                                        m.allowSpawnOnInitialise = true;
                                                                    })})),
                {0, 0});
    match.Run(10);
    match.sim.StartRound();
    // The round alone would give shots for 2 and 102. The two in stock are still there after the
    // ten ticks of waiting and go at 1 and 2, and the round adds just the one at 102.
    EXPECT_THAT(Ticks(200), ElementsAre(1, 2, 102));  // those of the start, then the round's without its first
}

TEST_F(Gates, LetAWeaponFollowAnother) {
    Begin();
    // The number 4 on both behaviours ties the two weapons together. This one reloads in 12 ticks,
    // the second in 18.
    const auto first =
        Gated({Make<FireAlternateWeaponModel>("", [](FireAlternateWeaponModel& m) { m.weaponId = 4; })}, 0.2f);
    const auto second = Gated(
        {Make<FireWhenAlternateWeaponIsReadyModel>("", [](FireWhenAlternateWeaponIsReadyModel& m) { m.weaponId = 4; })},
        0.3f, "Second");
    match.Place(*Shooting({first, second}), {0, 0});
    EXPECT_THAT(Ticks(50), ElementsAre(1, 13, 25, 37, 49));

    // Reads the factory directly, since another call of Ticks would run the match further.
    std::vector<int> ticks;
    for (const Projectile& fired : match.sim.factory.GetUncast<Projectile>())
        if (fired.Definition().id == "Second") ticks.push_back(fired.createdAt);
    // After its shot at 13 the second weapon is ready at 31, so it misses the first one's shot at
    // 25 and goes with the one at 37.
    EXPECT_THAT(ticks, ElementsAre(13, 37));  // not with the first shot, and only when it has reloaded
}

TEST_F(Gates, TakeShotsFromTheBelt) {
    Begin();
    const Ref<TowerModel> type =
        Shooting(Gated({Make<CheckAmmoBeltModel>("", [](CheckAmmoBeltModel& m) { m.fireRate = 0.1f; })}));
    // Adds the belt to the behaviours already there, as replacing them would take away the attack.
    type->behaviors = AddElementToArray(type->behaviors, Make<AmmoBeltModel>("", [](AmmoBeltModel& m) {
                                            m.startCount = m.maxCount = 3;
                                            m.regenRate = 100;
                                        }));
    match.Place(*type, {0, 0});
    const std::vector<int> ticks = Ticks(30);
    // The belt sets the pace of 6 ticks although the weapon could fire in each one. Its three
    // shots are gone after 18, so nothing comes at 24 or 30.
    EXPECT_THAT(ticks, ElementsAre(6, 12, 18));
}

TEST_F(Gates, LimitTowersThatTheWeaponMade) {
    Begin();
    Tower& tower = match.Place(*Shooting(Gated({Make<SubTowerFilterModel>("",
                                                                          [](SubTowerFilterModel& m) {
                                                                              m.maxNumberOfSubTowers = 2;
                                                                              m.delay = 0.1f;  // 6 ticks
                                                                          })},
                                               0.1f)),
                               {0, 0});
    auto& gate = *WeaponOn(tower).entity->GetBehavior<SubTowerFilter>();
    // The shot itself builds no tower, so the gate is told by hand about those it has to count.
    gate.SubTowerCreated(match.Place(*TowerOf("Sub"), {50, 0}));
    EXPECT_THAT(Ticks(6), ElementsAre(1));
    Tower& last = match.Place(*TowerOf("Sub"), {60, 0});
    gate.SubTowerCreated(last);
    EXPECT_THAT(Ticks(10), ElementsAre());
    match.sim.towerManager->SellTower(last, -1);
    // The runs of 6 and 10 ticks end at tick 16, where the gate still refused. Six ticks of delay
    // lead to 22, the sixth tick of this run.
    EXPECT_THAT(Ticks(8), ElementsAre(6));  // counted from the last refusal
}

TEST_F(Gates, LimitTrapsOfAKind) {
    Begin();
    const auto trapper = [](bool replacesOld) {
        const auto trap = Make<EatQuorbModel>("", [](EatQuorbModel& m) {
            m.zurCapacity = 9;
            // The drop that a trap leaves behind makes it possible to count how many were
            // replaced.
            m.projectile = Shot({}, [](ProjectileModel& drop) { drop.id = "Drop"; });
            m.emission = Make<SingleEmissionModel>("");
        });
        return Shooting(WeaponOf(0.1f, Shot({trap}, [](ProjectileModel& m) { m.id = "Trap"; }), [=](WeaponModel& m) {
            m.behaviors = {Make<LimitProjectileModel>("", [=](LimitProjectileModel& limit) {
                limit.projectileId = "Trap";
                limit.limit = 2;
                limit.delayInFrames = 4;
                limit.limitByDestroyedPriorProjectile = replacesOld;
            })};
        }));
    };
    Tower& tower = match.Place(*trapper(false), {0, 0});
    EXPECT_THAT(Ticks(30, "Trap"), ElementsAre(1, 7));
    match.All<Projectile>().at(0)->Expire();
    // Refused until tick 30, the weapon fires at 34. That makes two traps again, so nothing
    // follows at 40.
    EXPECT_THAT(Ticks(10, "Trap"), ElementsAre(4));  // after the last refusal
    tower.Destroy();

    match.Place(*trapper(true), {0, 0});
    match.Run(20);  // four more, of which the last lies there
    int traps = 0, drops = 0;
    for (const Projectile& shot : match.sim.factory.GetUncast<Projectile>())
        (shot.Definition().id == "Trap" ? traps : drops) += 1;
    // Two traps remain from the first tower. The second one fires at 1, 7, 13 and 19, and each new
    // trap ends the one before, which leaves one trap and three drops.
    EXPECT_EQ(traps, 2 + 1);
    EXPECT_EQ(drops, 3);
}

TEST_F(Gates, WantATargetInView) {
    match.SetUnits({Unit("Unit", [](QuorbModel& m) { m.SetSpeed(0); })});
    Begin();
    Tower& tower = match.Place(
        *TowerWith("Gun", {AttackOf(90, {ModeOf<TargetFirstModel>()},
                                    [](AttackModel& m) {
                                        m.weapons = {
                                            Gated({Make<FilterTargetAngleFilterModel>(
                                                      "", [](FilterTargetAngleFilterModel& f) { f.fieldOfView = 90; })},
                                                  0.1f)};
                                    })}),
        {0, 20});
    match.Put("Unit", 100);  // straight below it
    // The unit lies at 180, and a view of 90 reaches 45 to either side: 136 and -136 are 44 away
    // and pass, 134 is 46 away and fails.
    for (const auto& [rotation, expected] :
         std::initializer_list<std::pair<float, int>>{{180, 1}, {136, 1}, {134, 0}, {-136, 1}, {0, 0}}) {
        tower.SetRotation(rotation);
        EXPECT_EQ(Ticks(6).size(), static_cast<std::size_t>(expected)) << rotation;
    }
}

TEST_F(Gates, GiveTheShotsOfARoundOnceWhenItBeginsAnew) {
    match.SetUnits({Unit("Slow", [](QuorbModel& m) { m.SetSpeed(0.1f); })});
    match.SetRounds({{Group("Slow", 2, 0, 600)}});
    Begin(false);
    match.Rounds().SetRound(0);
    const auto three = Make<EmissionsPerRoundFilterModel>("", [](EmissionsPerRoundFilterModel& m) { m.count = 3; });
    match.Place(*Shooting(Gated({three})), {0, 0});
    match.sim.StartRound();
    match.Run(100);
    // Breaks the round off after its first shot and begins it again. The two shots still to come
    // from the first try must be dropped, or they would mix with the new ones.
    match.Rounds().Clear();
    match.Rounds().ResetRound();
    match.sim.StartRound();
    EXPECT_THAT(Ticks(700), ElementsAre(2, 302, 602));  // not 202 and 502 of the first try
}

// A unit of strength 1 is held for 29 ticks, and the vine is gone when it has withered.
TEST_F(Gates, WaitForTheirVine) {
    match.SetUnits({Standing("Red", 1)});
    Begin();
    Quorb& unit = match.Put("Red", 100);
    const Ref<ProjectileModel> plants =
        Shot({Does<JungleVineEffectModel>([](JungleVineEffectModel& m) { m.destroyAfterPopTime = 0.5f; })});
    const auto one = Make<JungleVineLimitProjectileModel>("");
    Tower& tower =
        match.Place(*Shooting(WeaponOf(0.1f, plants, [&](WeaponModel& m) { m.behaviors = {one}; })), {0, 50});
    match.Run();
    const int first = WeaponOn(tower).lastEmission;
    // Makes the hit by hand, so the test does not depend on the shot's flight.
    match.All<Projectile>().at(0)->CollideQuorb(unit);
    match.Run(50);
    // The weapon reloads in 6 ticks, yet waits: 29 ticks of holding and 0.5 seconds of withering,
    // 30 ticks, come to about 59. That lies beyond these 50 but within the 70 reached next.
    EXPECT_EQ(WeaponOn(tower).lastEmission, first);
    match.Run(20);
    EXPECT_GT(WeaponOn(tower).lastEmission, first);
}

}  // namespace
}  // namespace simulation
