/*
 * Tests abilities that change their own tower, or the towers around it, for a limited time. Towers
 * are built with a buff that lasts kTicks, and the tests read the changed value before, during and
 * after it. They also cover what cuts a buff short or prolongs it: the defeat screen, a second
 * use, an upgrade and a stronger buff of the same kind.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/CreationModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/space/DisplayBehavior.h"

namespace simulation {
namespace {

// Some kinds hold their length in seconds and others in frames. The compile-time check fills
// whichever field exists, so that each lasts kTicks. The caller's init runs afterwards and can
// override it.
template <class Kind, class Init>
Ref<TowerModel> Buffed(Init&& init) {
    const auto buff = Make<Kind>("", [&](Kind& m) {
        if constexpr (requires { m.lifespan; }) m.lifespan = Seconds(kTicks);
        else m.lifespanFrames = kTicks;
        init(m);
    });
    return TowerWith("Dart", {GunOf(), AbilityOf({buff})}, 100);
}
Ref<TowerModel> TurboTower(float multiplier) {
    return Buffed<TurboModel>([=](TurboModel& m) { m.multiplier = multiplier, m.extraDamage = 3; });
}

TEST(TowerBuffs, ChangeTheirTowerForAWhile) {
    const auto damage = [](Tower& t) { return Part<DamageModel>(t).damage; };
    // Adds the two ranges, so one number shows that both were changed. The added 5 therefore
    // counts twice: 200 * 2 + 5 + 5 = 410.
    const auto range = [](Tower& t) { return AttackOn(t).range + t.Definition().range; };
    // The field isActive tells whether the ability itself reports being active meanwhile; several
    // kinds change the tower without that. The field value is a plain function pointer, so the
    // lambdas given for it must not capture anything.
    const struct {
        const char* name;
        Ref<TowerModel> tower;
        float (*value)(Tower& tower);
        float before, during;
        bool isActive, endsOnDefeat;
    } cases[] = {
        {"Turbo", TurboTower(0.5f), [](Tower& t) { return Part<WeaponModel>(t).rate; }, 1, 0.5f, true, false},
        {"Turbo's damage", TurboTower(0.5f), damage, 2, 5, true, false},
        {"DamageUp", Buffed<DamageUpModel>([](DamageUpModel& m) { m.additionalDamage = 4; }), damage, 2, 6, true,
         false},
        {"one damage",
         Buffed<MutateDamageOnAbilityModel>([](auto& m) { m.damageIncrease = 4, m.targetDamageId = "Model_"; }), damage,
         2, 6, false, false},
        {"no damage",
         Buffed<MutateDamageOnAbilityModel>([](auto& m) { m.damageIncrease = 4, m.targetDamageId = "Other"; }), damage,
         2, 2, false, false},
        {"range", Buffed<IncreaseRangeModel>([](auto& m) { m.multiplier = 2, m.addative = 5; }), range, 200, 410, false,
         false},
        {"range until defeat",
         Buffed<IncreaseRangeModel>([](auto& m) { m.multiplier = 2, m.endOnDefeatScreen = true; }), range, 200, 400,
         false, true},
        {"damage type", Buffed<ChangeDamageTypeModel>([](auto& m) { m.damageType = "Normal"; }),
         [](Tower& t) { return Part<DamageModel>(t).damageTypes[0] == "Normal" ? 1.0f : 0.0f; }, 0, 1, true, false},
        {"display", Buffed<SwitchDisplayModel>([](auto& m) { m.display = "Other", m.resetOnDefeatScreen = true; }),
         [](Tower& t) { return t.Definition().display == "Other" ? 1.0f : 0.0f; }, 0, 1, true, true},
        {"no attacks", Buffed<MutateRemoveAllAttacksOnAbilityActivateModel>([](auto&) {}),
         [](Tower& t) { return t.CheckIfModelBehaviorExists<Attack>() ? 1.0f : 0.0f; }, 1, 0, true, true},
    };
    for (const auto& c : cases) {
        RoundMatch match;
        Tower& tower = match.Place(*c.tower, {0, 40});
        EXPECT_FLOAT_EQ(c.value(tower), c.before) << c.name;
        Use(tower);
        EXPECT_FLOAT_EQ(c.value(tower), c.during) << c.name;
        EXPECT_EQ(AbilityOn(tower).IsActive(), c.isActive) << c.name;
        // The value must hold up to the last tick and be back to normal one tick later.
        match.Run(kTicks - 1);
        EXPECT_FLOAT_EQ(c.value(tower), c.during) << c.name;
        match.Run();
        EXPECT_FLOAT_EQ(c.value(tower), c.before) << c.name;
        EXPECT_FALSE(AbilityOn(tower).IsActive()) << c.name;

        // A second use starts the buff again, so that the defeat screen meets it running: some
        // kinds end there, the others carry on.
        Use(tower);
        match.sim.OnDefeatScreen.Raise();
        EXPECT_FLOAT_EQ(c.value(tower), c.endsOnDefeat ? c.before : c.during) << c.name;
    }
}

TEST(TowerBuffs, DontAddUpButLastLonger) {
    RoundMatch match;
    Tower& tower = match.Place(*TurboTower(0.5f), {0, 40});
    const auto rate = [&] { return Part<WeaponModel>(tower).rate; };
    Use(tower);
    match.Run(60);
    // Restarts the time instead of adding strength: the rate stays 0.5 and does not fall to 0.25.
    // The end moves from tick 100 to tick 160, which leaves 40 at tick 120.
    Use(tower);
    match.Run(60);
    EXPECT_EQ(rate(), 0.5f);
    tower.UpdateRootModel(*TurboTower(0.25f));  // an upgrade changes the strength, not the 40 ticks that are left
    EXPECT_EQ(rate(), 0.25f);
    match.Run(39);
    EXPECT_EQ(rate(), 0.25f);
    match.Run();
    EXPECT_EQ(rate(), 1);

    Use(tower);
    // An upgrade that takes the ability away ends its buff at once instead of letting it run out.
    tower.UpdateRootModel(*TowerWith("Dart", {GunOf()}));  // without the ability
    EXPECT_EQ(rate(), 1);
}

TEST(TowerBuffs, CallToArmsIsForOthers) {
    RoundMatch match;
    const auto caller = [](bool useRadius, float multiplier = 2) {
        return Buffed<CallToArmsModel>([=](CallToArmsModel& m) { m.multiplier = multiplier, m.useRadius = useRadius; });
    };
    Tower* towers[] = {&match.Place(*caller(true), {0, 40}), &match.Place(*caller(false), {100, 40}),
                       &match.Place(*TowerWith("Dart", {GunOf()}), {-60, 40})};
    const auto pierces = [&] {
        std::vector<float> pierces;
        for (Tower* tower : towers) pierces.push_back(Part<ProjectileModel>(*tower).pierce);
        return pierces;
    };
    Use(*towers[0]);
    // The caller keeps its 4, while the towers 100 and 60 away from it are doubled.
    EXPECT_EQ(pierces(), (std::vector<float>{4, 8, 8}));
    EXPECT_TRUE(AbilityOn(*towers[0]).IsActive());
    match.Run(kTicks);
    EXPECT_EQ(pierces(), (std::vector<float>{4, 4, 4}));
    EXPECT_FALSE(AbilityOn(*towers[0]).IsActive());
    // This caller has useRadius off, so the tower 160 away is reached as well.
    Use(*towers[1]);  // 160 from the last
    EXPECT_EQ(pierces(), (std::vector<float>{8, 4, 8}));
    match.Run(kTicks);
    Use(match.Place(*caller(false, 3), {0, 80}));
    // The stronger call wins and the two are not multiplied: 4 * 3 = 12, neither 8 nor 24. The
    // last caller in the list gets it too, since the call came from another tower.
    Use(*towers[1]);  // weaker, and later
    EXPECT_EQ(pierces(), (std::vector<float>{12, 12, 12}));
}

TEST(SwitchedDisplay, ShowsItsEndByTheClockOfTheMatch) {
    RoundMatch match(false);
    Tower& tower = match.Place(*Buffed<SwitchDisplayModel>([](auto& m) {
        m.display = "Other";
        m.createEffectOnSwitchBackModel = EffectOf("Puff");
    }),
                               {0, 40});
    // The match starts without a round here, so the ability must be allowed between rounds before
    // it is used. The effect at the switch back then has to come after kTicks even though no round
    // is running.
    AbilityOn(tower).Definition().canActivateBetweenRounds = true;

    Use(tower);
    match.Run(kTicks - 1);
    EXPECT_EQ(Shown(match, "Puff"), 0);
    match.Run();
    EXPECT_EQ(Shown(match, "Puff"), 1);
}

}  // namespace
}  // namespace simulation
