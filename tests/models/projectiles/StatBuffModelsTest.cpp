/*
 * Applies tower buffs through their mutators and checks the stats they leave behind. Attack and
 * Tower build a small tower, from attack through weapon and projectile to damage, so that a buff
 * has to walk down to reach its target. Mutate takes the unbuffed tower first and the one to
 * change second; passing the same tower twice makes it its own base.
 */
#include "models/projectiles/StatBuffModels.h"

#include <gtest/gtest.h>

#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {
namespace {

Ref<AttackModel> Attack(Text name, float range) {
    return Make<AttackModel>(name, [&](AttackModel& a) {
        a.range = range;
        a.weapons = {Make<WeaponModel>("w", [](WeaponModel& w) {
            w.projectile = Make<ProjectileModel>("", [](ProjectileModel& p) {
                p.id = "Dart";
                p.behaviors = {Make<DamageModel>("d", [](DamageModel& d) { d.damageTypes = {"Normal", "Cold"}; })};
            });
            w.emission = Make<EmissionModel>("e");
        })};
    });
}

Ref<TowerModel> Tower() {
    return Make<TowerModel>("T", [](TowerModel& m) {
        m.range = 40;
        m.behaviors = {Attack("a", 40)};
    });
}

TEST(StatBuffs, RangesAddUpInsteadOfCompounding) {
    // Both rounds take a quarter of the base range of 40, so 40 + 10 + 10 gives 60; compounding
    // would give 62.5.
    const Ref<RangeUpTowersModel> range =
        Make<RangeUpTowersModel>("r", [](RangeUpTowersModel& m) { m.increase = 0.25f; });
    const Ref<TowerModel> base = Tower(), buffed = Clone(*base);
    const Ref<AttackModel> late = Attack("late", 7);
    buffed->AddChildDependant(late.Get());
    for (int i = 0; i < 2; ++i) range->Mutator().Mutate(*base, *buffed);
    EXPECT_EQ(buffed->range, 60);
    EXPECT_EQ(As<AttackModel>(buffed->behaviors[0])->range, 60);
    EXPECT_EQ(late->range, 7);  // the unbuffed tower has none of its name
}

TEST(StatBuffs, ChangePierceRateAndDamageTypes) {
    const Ref<TowerModel> tower = Tower();
    const Ref<PierceUpTowersModel> pierce = Make<PierceUpTowersModel>("p", [](PierceUpTowersModel& m) {
        m.increase = 2;
        m.displayToAddPath = "Glow";
        m.mutatorId = "Up";
    });
    pierce->Mutator().Mutate(*tower, *tower);
    EXPECT_EQ(pierce->Mutator().id, "Up PierceUp");
    EXPECT_EQ(tower->GetDescendant<ProjectileModel>()->pierce, 3);
    // The buff's own display model is attached, not a copy, so it is shared by the towers it
    // reaches.
    ASSERT_EQ(tower->GetChild<DisplayModel>(), pierce->displayModel.Get());
    EXPECT_EQ(pierce->displayModel->name, "DisplayModel_GlowDisplay");

    const auto speed = Make<SpeedUpTowersModel>("s", [](SpeedUpTowersModel& m) {
        m.increase = 0.5f;
        m.mutatorId = "Up";
    });
    EXPECT_EQ(speed->Mutator().id, "Up RangeUp");
    speed->Mutator().Mutate(*tower, *tower);
    // Half a second is 30 ticks at 60 a second; the expected 29 shows the truncating conversion.
    EXPECT_EQ(tower->GetDescendant<WeaponModel>()->rateFrames, 29);

    const auto heat = Make<HeatItUpDamageBuffModel>("h", [](HeatItUpDamageBuffModel& m) { m.buffLocsName = "Heat"; });
    EXPECT_EQ(heat->Mutator().buffIndicator.Get(), heat->GetBuffIndicatorModel());
    DamageModel& damage = *tower->GetDescendant<DamageModel>();
    for (const auto& [before, after] :
         {std::pair("Normal", "Normal"), std::pair("Cold", "Glacier"), std::pair("Energy", "Plasma"),
          std::pair("Acid", "Acid"), std::pair("Sharp", "Normal")}) {
        // The first entry alone decides the result: {"Normal", "Cold"} becomes "Normal", not
        // "Glacier", and the second entry is dropped.
        damage.damageTypes = {before, "Cold"};
        heat->Mutator().Mutate(*tower, *tower);
        ASSERT_EQ(damage.damageTypes.Length(), 1);
        EXPECT_EQ(damage.damageTypes[0], after);
    }
    // A null list has no first entry to map and must stay null rather than turn into a one-entry
    // list.
    damage.damageTypes = nullptr;
    heat->Mutator().Mutate(*tower, *tower);
    EXPECT_TRUE(damage.damageTypes.IsNull());
}

}  // namespace
}  // namespace models
