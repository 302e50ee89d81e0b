/*
 * Tests small tower mechanisms that act by themselves once they are on a tower: ammunition that
 * refills, abilities that go off, a chosen target mode, a count of neighbours and a library that
 * holds up others. The timed ones advance the match tick by tick and check the tick before and the
 * tick of the change. The others place, upgrade or sell towers and look at the result directly. No
 * round is really played; where one is needed, its start is called on the tower.
 */
#include <gtest/gtest.h>

#include "models/abilities/AbilityModel.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/abilities/Ability.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/behaviors/TowerMechanisms.h"

namespace simulation {
namespace {

TEST(Mechanisms, ABeltFillsUpFromItsFirstShotOn) {
    SmallMatch match([](SmallMatch&) {});
    match.sim.SetSandbox(true);
    // Starts late, so that a belt that counted from tick 0 would be found out: it would refill at
    // 1080, a multiple of 120, when it still has to be empty.
    match.Run(1000);
    const auto ammunition = Make<AmmoBeltModel>("", [](AmmoBeltModel& m) {
        m.startCount = m.maxCount = 3;
        // 2.01 seconds are 120.6 ticks, and the fraction is dropped.
        m.regenRate = 2.01f;  // 120 ticks
    });
    Tower& tower = match.Place(*TowerWith("Dart", {ammunition}), {0, 40});
    auto& belt = *tower.entity->GetBehavior<AmmoBelt>();
    for (int shot = 0; shot < 3; ++shot) {  // at 1000, 1010 and 1020
        EXPECT_TRUE(belt.RequestAmmo(1));
        belt.UseAmmo(1);
        match.Run(10);
    }
    EXPECT_FALSE(belt.RequestAmmo(1));
    match.Run(89);  // 1119
    EXPECT_EQ(belt.Count(), 0);
    // Tick 1120 is 120 after the first shot. The two later shots did not start the wait again.
    match.Run();
    EXPECT_EQ(belt.Count(), 1);
    // The next wait runs from the last refill, so tick 1239 is still too early and 1240 brings the
    // second shot.
    match.Run(119);
    EXPECT_EQ(belt.Count(), 1);
    match.Run();
    EXPECT_EQ(belt.Count(), 2);
    // Long enough for many refills, but the belt stops at its maximum.
    match.Run(1000);
    EXPECT_EQ(belt.Count(), 3);
}

// An ability without effect: what it did is seen by its activations in the round.
Ref<AbilityModel> Power() {
    return Make<AbilityModel>("Power", [](AbilityModel& m) {
        m.enabled = true;
        m.maxActivationsPerRound = -1;
        m.behaviors = Array<Model>(0);
    });
}

TEST(Mechanisms, AbilitiesGoOffByThemselves) {
    SmallMatch match([](SmallMatch&) {});
    match.sim.SetSandbox(true);
    match.Run(10);
    const auto power = Power();
    // Negative as long as the ability has never been used.
    const auto lastTime = [](Tower& tower) {
        return tower.entity->GetBehaviorInDependants<Ability>()->lastActivatedAt;
    };
    const auto timer = Make<ActivateAbilityAfterIntervalModel>("", [&](auto& m) {
        m.abilityModel = power;
        m.interval = 1.01f;  // 60 ticks
    });
    // Both towers share one ability model, which is also the one the triggers name. Each still has
    // an ability of its own, as their times differ.
    Tower& often = match.Place(*TowerWith("Often", {power, timer}), {0, 40});
    Tower& once = match.Place(*TowerWith("Once", {power, Make<ActivateAbilityOnRoundStartModel>(
                                                             "", [&](auto& m) { m.abilityModel = power; })}),
                              {50, 40});
    match.Run(61);
    // The match stood at tick 10, so the timer goes off on the first tick after placing. At 71
    // exactly 60 ticks have passed, which is not yet enough; the next activation is at 72.
    EXPECT_EQ(lastTime(often), 11);
    EXPECT_LT(lastTime(once), 0);
    match.Run();
    EXPECT_EQ(lastTime(often), 72);  // more than 60 later
    // The call itself activates nothing yet. The ability goes off on the next tick, 73, and not
    // again in the four that follow.
    once.OnRoundStart(1);
    match.Run(5);
    EXPECT_EQ(lastTime(once), 73);
}

TEST(Mechanisms, ANewModeIsChosenForThePlayerOnce) {
    SmallMatch match([](SmallMatch&) {});
    const auto type = [](Text mode) {
        return TowerWith(
            "Dart", {AttackOf(100, {ModeOf<TargetFirstModel>(), ModeOf<TargetStrongModel>()}),
                     Make<SwitchTargetSupplierOnUpgradeModel>(mode, [&](auto& m) { m.targetSupplierName = mode; })});
    };
    // No mode is called Nobody, so that tower keeps its first one.
    const auto strong = type("Strong"), unknown = type("Nobody");
    EXPECT_EQ(match.Place(*strong, {50, 40}).targetType.id, "Strong");
    Tower& tower = match.Place(*unknown, {0, 40});
    EXPECT_EQ(tower.targetType.id, "First");
    // The upgrade brings a new switching model, and so the mode is chosen again.
    match.sim.towerManager->UpgradeTower(-1, tower, *strong, 0, {});
    EXPECT_EQ(tower.targetType.id, "Strong");
    // From here on the player's choice counts. Placing the tower again must not bring back the
    // mode of the model.
    tower.SetTargetType(TargetType::first);
    tower.OnPlace();  // it was moved
    EXPECT_EQ(tower.targetType.id, "First");
}

TEST(Mechanisms, TheFirstKindOfAGroupNearbyCounts) {
    SmallMatch match([](SmallMatch&) {});
    const auto place = [&](Text baseId, Text set, float worth, Vector2 at) {
        match.Place(*TowerOf(baseId, [&](TowerModel& m) { m.towerSet = set; }), at).worth = worth;
    };
    // Another group, so its worth of 5000 must not show up, although it stands nearest.
    place("Ice", "Magic", 5000, {10, 40});
    place("Dart", "Primary", 500, {20, 40});
    place("Tack", "Primary", 900, {30, 40});
    place("Dart", "Primary", 200, {-20, 40});
    place("Dart", "Primary", 100, {-100, 40});  // too far away
    Tower& tower = match.Place(
        *TowerWith("Academy", {Make<BaseTowersInRadiusModel>("", [](auto& m) { m.towerGroup = "Primary"; })}), {0, 40});
    const auto& towers = *tower.entity->GetBehavior<BaseTowersInRadius>();
    EXPECT_TRUE(towers.ContainsBaseTower("Dart"));
    // Only the Darts in range count, 500 + 200. The Tack is in the group and worth more, but it is
    // a second kind and is left out.
    EXPECT_EQ(towers.GetBaseIdWorth(), 700);
}

TEST(Mechanisms, WithoutALibraryATowerLosesItsCheapestPath) {
    const auto form = [](Array<int> tiers, Array<Text> upgrades) {
        return TowerOf("Wizard", [&](TowerModel& m) {
            m.name = Text("Wizard-") + std::to_string(tiers[0]) + std::to_string(tiers[1]) + std::to_string(tiers[2]);
            m.tiers = tiers;
            m.appliedUpgrades = upgrades;
        });
    };
    const auto full = form({3, 2, 1}, {"A", "B", "C"}), two = form({2, 2, 0}, {"A", "B"}),
               less = form({3, 2, 0}, {"A", "B"});
    SmallMatch match([&](SmallMatch& m) {
        // The reduced tower has to be known to the game, as the wizard turns into that form.
        m.game->AddChild(Array<TowerModel>{full, two, less});
        m.game->upgradesByName = Dictionary<UpgradeModel>::Make();
        int path = 0;
        for (const auto& [id, cost] : {std::pair{"A", 1000}, {"B", 800}, {"C", 300}}) {
            // The path numbers follow the order of the list: A is 0, B is 1, C is 2. The cost is
            // copied in the capture, since a structured binding could not be captured directly
            // before C++20.
            m.game->upgradesByName.Set(id, Make<UpgradeModel>(id, [&, cost = cost](UpgradeModel& u) {
                                               u.cost = cost, u.path = path++;
                                           }).Get());
        }
    });
    const auto library = TowerWith("Library", {Make<WizardsLibraryModel>("")});
    Tower& sold = match.Place(*library, {0, 40});
    match.Place(*library, {100, 40});
    Tower& alone = match.Place(*full, {20, 40});
    Tower& kept = match.Place(*full, {90, 40});
    Tower& small = match.Place(*two, {-20, 40});
    // Without the library next to it, the 3-2-1 wizard loses path C, the cheapest at 300, and
    // becomes 3-2-0. The one at 90 is still covered by the library at 100. The 2-2-0 wizard has
    // upgrades on just two paths and keeps both.
    match.sim.SellTower(sold, -1);
    EXPECT_EQ(alone.Definition().tiers[2], 0);
    EXPECT_EQ(alone.Definition().tiers[0], 3);
    EXPECT_EQ(kept.Definition().tiers[2], 1);
    EXPECT_EQ(small.Definition().tiers[1], 2);
}

}  // namespace
}  // namespace simulation
