/*
 * Checks when an ability may be used and how its cooldown moves: at placement, during and between
 * rounds, on upgrades, among abilities of one name and when lives are lost. The towers built here
 * carry an ability that adds a life, so the health of the match tells how often it went off. Cases
 * move time on with Run, and since a cooldown stands still between rounds, a round has to be
 * started before recharging can be watched.
 */
#include <gtest/gtest.h>

#include "models/abilities/ActivationModels.h"
#include "simulation/abilities/Abilities.h"

namespace simulation {
namespace {

// Each activation adds a life.
Ref<Model> Lives() {
    return Make<BonusLivesOnAbilityModel>("", [](BonusLivesOnAbilityModel& m) { m.amount = 1; });
}

// Takes the change that a case wants as a function on the AbilityModel. AbilityOf runs it last, so
// it can override defaults such as the cooldown of 1000 ticks.
template <class Init>
Ref<TowerModel> With(Init&& init) {
    return TowerWith("Tower", {AbilityOf({Lives()}, init)});
}

// A new ability has 330 of its 1000 ticks left to wait. resetCooldownOnTierUpgrade raises that to
// the full 1000, but activateOnLeak wins over it and gives 0, as activateOnPreLeak does alone;
// activateOnLivesLost leaves the 330 as they are.
TEST(Abilities, BeginWithAPartOfTheirCooldown) {
    const struct {
        const char* name;
        void (*change)(AbilityModel& m);
        float cooldown;
    } cases[] = {
        {"a third", [](AbilityModel&) {}, 330},
        {"all of it", [](AbilityModel& m) { m.resetCooldownOnTierUpgrade = true; }, 1000},
        {"leak", [](AbilityModel& m) { m.activateOnLeak = m.resetCooldownOnTierUpgrade = true; }, 0},
        {"before a leak", [](AbilityModel& m) { m.activateOnPreLeak = true; }, 0},
        {"lives lost", [](AbilityModel& m) { m.activateOnLivesLost = true; }, 330},
    };
    RoundMatch match;
    // The towers share one match, but no tick runs between placing one and reading it, so the
    // values are those at placement.
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(AbilityOn(match.Place(*With(c.change), {0, 40})).CooldownRemaining(), c.cooldown) << c.name;
}

TEST(Abilities, RechargeWhileRoundsRun) {
    RoundMatch match(false);
    Tower& plain = match.Place(*With([](AbilityModel& m) { m.canActivateBetweenRounds = true; }), {0, 40});
    // A scale of 0.5 halves the time to recharge: from the 330 it begins with, 100 ticks take off
    // 200 and leave 130.
    Tower& fast = match.Place(*With([](AbilityModel& m) { m.cooldownSpeedScale = 0.5f; }), {40, 40});
    Ability& ability = AbilityOn(plain);
    ability.ClearCooldown();
    ability.Activate(false);
    EXPECT_EQ(match.sim.Health(), 101);
    // No round runs yet, so these 10 ticks take nothing off.
    match.Run(10);
    EXPECT_EQ(ability.CooldownRemaining(), 1000);
    match.StartRound();
    match.Run(100);
    EXPECT_EQ(ability.CooldownRemaining(), 900);
    EXPECT_FLOAT_EQ(AbilityOn(fast).CooldownRemaining(), 130);  // two a tick
    // 900 ticks are left, so an activation that respects the cooldown adds no life.
    ability.Activate(false);
    EXPECT_EQ(match.sim.Health(), 101);
    ability.Activate(true);  // by something automatic
    EXPECT_EQ(match.sim.Health(), 102);
    // A forced activation leaves the cooldown where it was instead of starting it again at 1000.
    EXPECT_EQ(ability.CooldownRemaining(), 900);

    // The definition's cooldown caps the remaining time, both when it is set and when a shorter
    // definition comes in: 5000 becomes 1000, then 800.
    ability.SetCooldownRemaining(5000);
    EXPECT_EQ(ability.CooldownRemaining(), 1000);
    plain.UpdateRootModel(*With([](AbilityModel& m) { m.cooldown = Seconds(800); }));
    EXPECT_EQ(ability.CooldownRemaining(), 800);
    // The result tells whether there was anything left to clear.
    EXPECT_TRUE(ability.ClearCooldown());
    EXPECT_FALSE(ability.ClearCooldown());
}

TEST(Abilities, RechargeAnewForAHigherTier) {
    RoundMatch match;
    const auto tier = [](int tier, int cooldown) {
        const auto tower =
            With([=](AbilityModel& m) { m.resetCooldownOnTierUpgrade = true, m.cooldown = Seconds(cooldown); });
        tower->tier = tier;
        return tower;
    };
    Tower& tower = match.Place(*tier(3, 1000), {0, 40});
    AbilityOn(tower).ClearCooldown();
    tower.UpdateRootModel(*tier(4, 1000));  // the ability itself is the same
    tower.OnUpgraded();
    EXPECT_EQ(AbilityOn(tower).CooldownRemaining(), 1000);
    AbilityOn(tower).ClearCooldown();
    // The tier stays at 4, so OnUpgraded does not start the wait again, although the definition of
    // the ability has changed.
    tower.UpdateRootModel(*tier(4, 900));
    tower.OnUpgraded();
    EXPECT_LE(AbilityOn(tower).CooldownRemaining(), 0);
    // With a higher tier and a changed ability, the new definition alone starts the full 700,
    // without a call of OnUpgraded.
    tower.UpdateRootModel(*tier(5, 700));
    EXPECT_EQ(AbilityOn(tower).CooldownRemaining(), 700);
}

TEST(Abilities, OfOneNameCanShareTheirCooldown) {
    RoundMatch match;
    const auto type = With([](AbilityModel& m) { m.sharedCooldown = true; });
    const auto shorter = With([](AbilityModel& m) { m.sharedCooldown = true, m.cooldown = Seconds(600); });
    Tower& first = match.Place(*type, {0, 40});
    AbilityOn(first).SetCooldownRemaining(800);
    // On joining, the second takes over the 800 of the first uncut, though its own cooldown is
    // just 600.
    Tower& second = match.Place(*shorter, {40, 40});
    EXPECT_EQ(AbilityOn(second).CooldownRemaining(), 800);
    AbilityOn(second).ClearCooldown();
    // The first must be ready too, because Activate(false) respects the cooldown.
    AbilityOn(first).ClearCooldown();
    AbilityOn(first).Activate(false);
    EXPECT_EQ(AbilityOn(second).CooldownRemaining(), 600);  // all it can have
}

// The lives follow from the cost and the life gained each time: at a cost of 5, 6 - 5 + 1 = 2 are
// left, which cannot pay for a second go. A cost of 6 is refused because it would take the last
// life.
TEST(Abilities, AreRefused) {
    const struct {
        const char* name;
        bool duringRound;
        void (*change)(AbilityModel& m);
        int activations;  // of three attempts
        float lives;      // of 6
    } cases[] = {
        {"free", true, [](AbilityModel&) {}, 3, 9},
        {"costs too much", true, [](AbilityModel& m) { m.livesCost = 6; }, 0, 6},
        {"costs most", true, [](AbilityModel& m) { m.livesCost = 5; }, 1, 2},
        {"limited", true, [](AbilityModel& m) { m.maxActivationsPerRound = 2; }, 2, 8},
        {"taken over", true, [](AbilityModel& m) { m.disabledByAnotherTower = true; }, 0, 6},
        {"no round", false, [](AbilityModel&) {}, 0, 6},
        {"any time", false, [](AbilityModel& m) { m.canActivateBetweenRounds = true; }, 3, 9},
    };
    for (const auto& c : cases) {
        RoundMatch match(c.duringRound);
        match.sim.SandboxModifyHealth(6);
        Ability& ability = AbilityOn(match.Place(*With(c.change), {0, 40}));
        int activations = 0;
        for (int i = 0; i < 3; ++i) {
            // Readiness is asked before each attempt, since the attempt may change the answer.
            // Both calls pass true, so the cooldown plays no part here.
            activations += ability.IsReady(true);
            ability.Activate(true);
        }
        EXPECT_EQ(activations, c.activations) << c.name;
        EXPECT_EQ(match.sim.Health(), c.lives) << c.name;
    }
}

TEST(Abilities, CanBeUsedAgainInTheNextRound) {
    RoundMatch match;
    Ability& ability = AbilityOn(match.Place(*With([](AbilityModel& m) { m.maxActivationsPerRound = 1; }), {0, 40}));
    ability.Activate(true);
    EXPECT_FALSE(ability.IsReady(true));
    match.StartRound();
    EXPECT_TRUE(ability.IsReady(true));
    // The hold lasts until the end of the scope. Health stays at the 101 of the first activation.
    const PauseHold hold(ability);  // ready, but not to be used
    ability.Activate(true);
    EXPECT_EQ(match.sim.Health(), 101);
}

// The lives that one costs set off the others, but never the same one again.
TEST(Abilities, GoOffWhenLivesAreLost) {
    RoundMatch match;
    const auto lostLives = [](AbilityModel& m) { m.activateOnLivesLost = true, m.livesCost = 2; };
    const auto leak = [](AbilityModel& m) { m.activateOnLeak = true; };
    const auto beforeLeak = [](AbilityModel& m) { m.activateOnPreLeak = true; };
    Tower* towers[] = {&match.Place(*With(lostLives), {0, 40}), &match.Place(*With(leak), {20, 40}),
                       &match.Place(*With(beforeLeak), {40, 40})};
    // Tells which abilities were cooling down and makes them all ready again. The next step
    // depends on that side effect.
    const auto cooling = [&] {
        std::vector<bool> cooling;
        for (Tower* tower : towers) cooling.push_back(AbilityOn(*tower).ClearCooldown());
        return cooling;
    };
    cooling();
    AbilityOn(*towers[0]).Activate(false);
    EXPECT_EQ(match.sim.Health(), 100 - 2 + 1);
    EXPECT_EQ(cooling(), (std::vector{true, false, false}));

    // The unit starts close to the end of the track and leaks within three ticks: one life is lost
    // to it, two pay for the first tower's ability, and three come back, one from each ability.
    match.Put("Unit", 199);
    match.Run(3);
    EXPECT_EQ(cooling(), (std::vector{true, true, true}));
    EXPECT_EQ(match.sim.Health(), 99 - 1 - 2 + 3);
}

}  // namespace
}  // namespace simulation
