// A whole fight: a round sends units, a tower aims at them, its shots fly and hit.
#include <gtest/gtest.h>

#include "models/attacks/AttackBehaviorModels.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

// A shot flies 300 units a second for one second. It deals one point of damage.
Ref<ProjectileModel> Dart() {
    return Shot({Make<TravelStraitModel>("",
                                         [](TravelStraitModel& m) {
                                             m.speed = 300;
                                             m.lifespan = 1;
                                         }),
                 Make<DamageModel>("", [](DamageModel& m) {
                     m.damage = 1;
                     m.damageTypes = {"Normal"};
                     m.distributeToChildren = true;
                 })});
}

Ref<TowerModel> Thrower() {
    return TowerWith("Dart", {AttackOf(60, {ModeOf<TargetFirstModel>(), Make<RotateToTargetModel>("")},
                                       [](AttackModel& m) { m.weapons = {WeaponOf(0.95f, Dart())}; })});
}

TEST(Fight, FromNothingToAPop) {
    SmallMatch match([](SmallMatch& m) {
        m.game->cash = 100;
        m.game->startingHealth = 10;
        // A Blue holds one Red, so a single Blue takes two pops to clear.
        m.SetUnits({Layer("Blue", 2, 1, {"Red"}), Layer("Red", 1, 1, {})});
        m.SetRounds({{Group("Blue", 1)}, {Group("Red", 3, 0, 60)}});
        m.Sell({Thrower()});
    });
    match.Rounds().SetRound(0);
    Tower& tower = match.Place(*match.game->towers[0], {0, 20});
    // Read after the tower is placed, so whatever placing did to the cash does not matter to the
    // sums below.
    const double before = match.sim.GetCash(-1);
    match.Run(120);
    EXPECT_EQ(match.sim.factory.GetCount<Projectile>(), 0);  // nothing to shoot at

    match.sim.StartRound();
    match.Run(200);
    EXPECT_EQ(match.sim.factory.GetCount<Quorb>(), 0);
    EXPECT_EQ(tower.pops, 2);  // one layer after the other
    EXPECT_EQ(tower.damageDealt, 2);
    EXPECT_EQ(match.sim.GetCash(-1), before + 2);
    EXPECT_EQ(match.sim.Health(), 10);
    // The round has to have ended by itself before the next one is started.
    EXPECT_FALSE(match.sim.AreRoundsActive());

    match.sim.StartRound();
    match.Run(300);
    // The count runs on through both rounds: 2 from the Blue and its Red, then 3 Reds.
    EXPECT_EQ(tower.pops, 5);
    EXPECT_EQ(match.sim.GetCash(-1), before + 5);
}

// A shot outlives its tower. What it pops is paid to the player, and no other tower gets the credit.
TEST(Fight, GoesOnAfterASale) {
    SmallMatch match([](SmallMatch& m) {
        m.game->startingHealth = 10;
        m.SetUnits({Layer("Red", 1, 1, {})});
        m.Sell({Thrower()});
    });
    match.sim.map->spawner->SetSandbox(true);
    Tower& tower = match.Place(*match.game->towers[0], {0, 30});
    Quorb& unit = match.Put("Red", 100);
    // Two ticks are enough for the tower to aim and to let its first shot go.
    match.Run(2);
    ASSERT_EQ(match.sim.factory.GetCount<Projectile>(), 1);
    match.sim.towerManager->SellTower(tower, -1);
    // The sold tower's object must be back in the pool before the next tower is placed, or the two
    // would not share an address.
    match.sim.factory.Flush();
    // It stands 130 units from the first, so that the unit's pop is not its own work.
    Tower& next = match.Place(*match.game->towers[0], {0, -100});
    // With different objects the check of the pops at the end would prove nothing.
    ASSERT_EQ(&next, &tower);
    const double before = match.sim.GetCash(-1);
    match.Run(20);
    EXPECT_TRUE(unit.IsDestroyed());
    EXPECT_EQ(match.sim.GetCash(-1), before + 1);
    EXPECT_EQ(next.pops, 0);
}

}  // namespace
}  // namespace simulation
