/*
 * Checks how a hero gains experience, rises in level by it or for money, and what this does to its
 * tower's worth and to the player's statistics. The fixture sells four hero towers linked by
 * upgrades and places the first; the tests then add points, buy levels or set them directly. Since
 * each level is a tower of its own, rising in level is a tower upgrade, and the hero behavior with
 * its points has to live through it.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "models/towers/SupportModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"

namespace simulation {
namespace {

// Four levels for 100, 200 and 300 points.
class HeroTest : public testing::Test {
protected:
    static constexpr int kLevels = 4;
    SmallMatch match{[](SmallMatch& m) {
        for (int level = 1; level <= kLevels; ++level) {
            m.Sell({TowerOf("Hero", [&](TowerModel& t) {
                t.towerSet = "Hero";
                t.name = level == 1 ? Text("Hero") : "Hero " + std::to_string(level);
                t.tier = level - 1;
                t.tiers = {level - 1, 0, 0};
                // Only the length matters here: one entry for each level above the first.
                t.appliedUpgrades = Array<Text>(level - 1);
                t.behaviors = {Make<HeroModel>("", [](HeroModel& h) { h.xpScale = 1.5f, h.costPerXpToLevel = 2; })};
                // The last level offers no upgrade, which is how the top is reached.
                if (level == kLevels) return;
                t.upgrades = {MakeRecord<UpgradePathModel>([&](UpgradePathModel& path) {
                    path.upgrade = "Level " + std::to_string(level + 1);
                    path.tower = "Hero " + std::to_string(level + 1);
                })};
            })});
            if (level == 1) continue;
            // The cost belongs to the upgrade that leads to this level: 100 for level 2, 200 for
            // level 3 and 300 for level 4.
            const auto upgrade = Make<UpgradeModel>("Level " + std::to_string(level),
                                                    [&](UpgradeModel& u) { u.xpCost = 100 * (level - 1); });
            m.game->upgradesByName.Set(upgrade->name, upgrade.Get());
        }
        m.game->cash = 1000;
    }};
    // Members are initialized in the order they are declared, so the match, the tower and the hero
    // must keep this order.
    Tower& tower = match.Place(*match.game->towers[0], {0, 40});
    Hero& hero = *tower.entity->GetBehavior<Hero>();
    const AnalyticsGameSessionInfo& statistics =
        match.sim.analyticsTrackerSimManager->AnalyticsTrackerById(-1).sessionInfo;
};

TEST_F(HeroTest, SeveralLevelsAtOnceAreOneUpgrade) {
    struct Counter {
        int upgrades = 0;
        void Count(Tower&, TowerModel&, float, int) { ++upgrades; }
    } counter;
    match.sim.towerManager->OnTowerUpgraded.Add<&Counter::Count>(&counter);
    EXPECT_EQ(hero.maxLevel, 4);
    // Points are scaled by 1.5 before they are stored: 40 become 60, leaving 40 of the 100 to go.
    hero.AddXp(40);
    EXPECT_EQ(hero.xp, 60);
    EXPECT_EQ(hero.GetXPToLevel(), 40);
    hero.AddXp(180);  // 60 + 270 = 100 + 200 + 30
    EXPECT_EQ(hero.GetHeroLevel(), 3);
    EXPECT_EQ(hero.xp, 30);
    EXPECT_EQ(counter.upgrades, 1);
    EXPECT_EQ(statistics.heroLevel, 3);
    // Counts the scaled points, 60 + 270, not the 220 that were passed in.
    EXPECT_EQ(statistics.heroExpGained, 330);

    hero.AddXp(1000);
    EXPECT_EQ(hero.GetHeroLevel(), 4);
    EXPECT_EQ(hero.xp, 1230);  // 30 + 1500 - 300
    // At the top nothing more is added, but the surplus from the last rise is kept.
    hero.AddXp(1000);
    EXPECT_EQ(hero.xp, 1230);
    EXPECT_TRUE(hero.IsAtTopLevel());
    EXPECT_TRUE(std::isinf(hero.GetCostToLevelUp()));
    EXPECT_FALSE(hero.PurchaseHeroLevelUp(-1));
    // Levels reached by experience add nothing to the worth; only money paid does.
    EXPECT_EQ(tower.worth, 0);
}

TEST_F(HeroTest, LearnsFasterNearATeacher) {
    const auto teaching = Does<HeroXpScaleSupportModel>([](auto& m) { m.heroXpScale = 1.25f; });
    match.Place(*TowerWith("Teacher", {teaching}), {30, 40});
    // The support needs ticks to reach the hero. Its bonus is added to the hero's own scale;
    // multiplied, the two would give 75.
    match.Run(2);
    hero.AddXp(40);
    EXPECT_EQ(hero.xp, 70);  // 40 * (1.5 + 0.25)
}

TEST_F(HeroTest, LevelsCostWhatIsMissing) {
    hero.AddXp(40);
    // With 60 of 100 points, 40 are missing at 2 each, so 79 is one too few and 80 is exactly
    // enough.
    match.sim.SetCash(79, -1);
    EXPECT_FALSE(hero.PurchaseHeroLevelUp(-1));
    match.sim.SetCash(80, -1);
    EXPECT_FALSE(hero.PurchaseHeroLevelUp(0));  // another player
    EXPECT_TRUE(hero.PurchaseHeroLevelUp(-1));  // 40 points at 2
    EXPECT_EQ(match.sim.GetCash(-1), 0);
    EXPECT_EQ(tower.worth, 80);
    EXPECT_EQ(hero.xp, 0);
    EXPECT_EQ(hero.GetHeroLevel(), 2);
}

TEST_F(HeroTest, GetsAFifthOfCheatedExperience) {
    // A fifth of 100 is 20, and the scale of 1.5 makes 30 of it.
    match.sim.CheatAddXp(100);
    EXPECT_EQ(hero.xp, 30);  // and half as much again by its scale
}

TEST_F(HeroTest, CanBeSetToALevel) {
    hero.AddXp(20);
    // There is no fifth level, so this fails. The current level is accepted and changes nothing,
    // not even the points.
    EXPECT_FALSE(hero.UpgradeToLevel(5));
    EXPECT_TRUE(hero.UpgradeToLevel(1));
    EXPECT_EQ(hero.xp, 30);
    EXPECT_FALSE(hero.PurchaseMaxHeroLevel(0));
    // Despite its name it takes no cash: the 1000 are all still there below. Only the owner may
    // use it.
    EXPECT_TRUE(hero.PurchaseMaxHeroLevel(-1));
    EXPECT_EQ(hero.GetHeroLevel(), 4);
    EXPECT_EQ(statistics.heroLevel, 4);
    EXPECT_EQ(hero.xp, 0);
    EXPECT_EQ(hero.totalXp, 600);  // 30, then 70 + 200 + 300
    EXPECT_EQ(match.sim.GetCash(-1), 1000);
}

TEST(TransformTowerXp, AddsUp) {
    SmallMatch match([](SmallMatch&) {});
    const auto more = [](Text name) {
        return Make<TransformTowerXpModel>(name, [](TransformTowerXpModel& m) { m.multiplier = 0.25f; });
    };
    // The multipliers follow one another, 100 * 1.25 * 1.25. Added up they would give just 150.
    EXPECT_EQ(match.Place(*TowerWith("School", {more("a"), more("b")}), {0, 40}).TransformXp(100), 156.25f);
}

}  // namespace
}  // namespace simulation
