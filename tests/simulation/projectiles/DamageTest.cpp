/*
 * Fires shots built from damage models at units and compares the health that is lost with totals
 * worked out by hand. The helpers build one model each. The fixture puts a fresh unit on the track
 * for each measurement, calls the collision directly and removes the unit again, so no expectation
 * depends on the one before it. Later tests cover damage that comes without a collision: to units
 * as they spawn, and to everyone in reach when a shot expires.
 */
#include <gtest/gtest.h>

#include "models/projectiles/DamageModifierModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/projectiles/DamageModifiers.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {
namespace {

// A maxDamage of 0 means no cap, which is why the default suits tests that only add up.
Ref<Model> Hurts(float damage, float maxDamage = 0) {
    return Does<DamageModel>([&](DamageModel& m) {
        m.damage = damage;
        m.maxDamage = maxDamage;
        m.damageTypes = {"Normal"};
        m.distributeToChildren = true;
    });
}
// The tags may be a list with commas, where one match is enough unless all is set. With overMax
// the addition comes after the cap and can go beyond it.
Ref<Model> MoreFor(Text tags, float damage, bool all = false, bool overMax = false) {
    return Does<DamageModifierForTagModel>([&](DamageModifierForTagModel& m) {
        m.tag = tags;
        m.damageAddative = damage;
        m.mustIncludeAllTags = all;
        m.applyOverMaxDamage = overMax;
    });
}

class Damages : public testing::Test {
protected:
    SmallMatch match{[](SmallMatch& m) {
        m.SetUnits({Unit("Tank", [](QuorbModel& unit) {
            unit.maxHealth = 1000;
            unit.leakDamage = 250;
            unit.tags = {"Tank", "Lead"};
            // The name Crew is what the modifier for behaviors finds further down.
            unit.behaviors = {Make<SpawnChildrenModel>("Crew")};
        })});
    }};
    // The 1000 must stay equal to maxHealth above. The unit is destroyed at the end, so that the
    // next call measures a new one at full health.
    float Taken(const std::vector<Ref<Model>>& behaviors) {
        Quorb& unit = match.Put("Tank", 50);
        match.Fire(*Shot(behaviors), unit.Position()).CollideQuorb(unit);
        const float taken = 1000 - unit.health;
        unit.Destroy();
        return taken;
    }
};

TEST_F(Damages, AddUpUnderTheCap) {
    EXPECT_EQ(Taken({Hurts(5, 3)}), 5);  // nothing that could raise it, no cap
    // The unit has no tag Other, so nothing is added. The mere presence of a modifier brings the
    // cap into force, and 5 falls to 3.
    EXPECT_EQ(Taken({Hurts(5, 3), MoreFor("Other", 9)}), 3);
    EXPECT_EQ(Taken({Hurts(5), MoreFor("Lead", 9)}), 14);
    // The tag Lead gives 4 + 3 = 7, which the cap cuts to 5. The 2 for Tank are applied over the
    // cap, which makes 7 again.
    EXPECT_EQ(Taken({Hurts(4, 5), MoreFor("Lead", 3), MoreFor("Tank", 2, false, true)}), 7);
    // A null tag matches a unit whatever its tags are.
    EXPECT_EQ(Taken({Hurts(1), MoreFor(nullptr, 2)}), 3);
    EXPECT_EQ(Taken({Hurts(1), MoreFor("Lead,Other", 2)}), 3);
    // Now both tags are required and Other is missing, so only the base damage of 1 is left.
    EXPECT_EQ(Taken({Hurts(1), MoreFor("Lead,Other", 2, true)}), 1);

    const auto moreWith = [](Text behavior) {
        return Does<DamageModifierForModifiersModel>([&](auto& m) { m.modifier = behavior, m.damageAddative = 2; });
    };
    // One of the listed names is enough here too: the unit has Crew but not Frozen, and 1 + 2 = 3.
    EXPECT_EQ(Taken({Hurts(1), moreWith("Frozen,Crew")}), 3);
    EXPECT_EQ(Taken({Hurts(1), moreWith("Frozen")}), 1);
}

TEST_F(Damages, GrowWithTheHealthOnTheMap) {
    const auto wrath = [](int threshold) {
        return Does<DamageModifierWrathModel>([&](DamageModifierWrathModel& m) {
            m.zurThreshold = threshold;
            m.damage = 3;
            m.maxDamageBoost = 5;
        });
    };
    // The one unit on the map has a leakDamage of 250. That holds one whole step of 200, so 3 are
    // added to 1. With steps of 100 it would be 2 * 3 = 6, which maxDamageBoost cuts to 5.
    EXPECT_EQ(Taken({Hurts(1), wrath(200)}), 4);
    EXPECT_EQ(Taken({Hurts(1), wrath(100)}), 6);  // 2 thresholds, capped
    // A threshold of zero or less adds nothing, so there is no division by it to worry about in
    // the expected value.
    EXPECT_EQ(Taken({Hurts(1), wrath(0)}), 1);
    EXPECT_EQ(Taken({Hurts(1), wrath(-1)}), 1);
}

TEST_F(Damages, StrikeNewUnitsWhereverTheyAre) {
    const Ref<Model> percent = Does<DamagePercentOfMaxModel>([](DamagePercentOfMaxModel& m) {
        m.percent = 0.25f;
        m.tags = {"Tank"};
        m.damageQuorbsOffscreenOnly = true;
    });
    // In an ordinary collision the percentage stays out, and only the 1 of the plain damage
    // counts.
    EXPECT_EQ(Taken({Hurts(1), percent}), 1);
    Projectile& shot = match.Fire(*Shot({Hurts(1), percent}, 9), {0, 90, 0});
    Quorb& unit = match.Put("Tank", 10);
    // The spawn is reported by hand, and the shot strikes without touching the unit: a quarter of
    // 1000 plus 1 leaves 749. It costs one pierce like any other hit.
    match.sim.quorbManager->QuorbSpawned(unit);
    EXPECT_EQ(unit.health, 749);
    EXPECT_EQ(shot.pierce, 8);
    shot.Destroy();
    // Nothing is expected of this call but that it returns, although the shot that listened is
    // destroyed.
    match.sim.quorbManager->QuorbSpawned(match.Put("Tank", 10));  // nobody listens any more
}

TEST_F(Damages, SpareTheMiddleOfARing) {
    const Ref<Model> ring = Does<DamageInRingRadiusModel>([](DamageInRingRadiusModel& m) {
        m.damage = 10;
        m.damageTypes = {"Normal"};
        // The inner radius is a fraction of the shot's radius: 0.5 * 20 = 10. A unit at 9.9 is
        // spared, one at exactly 10 is struck.
        m.innerRingRadius = 0.5f;
    });
    for (const float distance : {0.0f, 9.9f, 10.0f}) {
        Quorb& unit = match.Put("Tank", 50);
        match.Fire(*Shot({ring}, [](ProjectileModel& m) { m.radius = 20; }), unit.Position() + Vector3{0, distance, 0})
            .CollideQuorb(unit);
        EXPECT_EQ(unit.health, distance < 10 ? 1000 : 990);
    }
}

// Two of the upper tier take 30 each out of 100. The 40 that are left are lost, and the tier below is struck from the
// other budget.
TEST(DamageStrongest, SpendsOneBudgetTierByTier) {
    const auto unit = [](Text id, float danger, float health) {
        return Unit(id, [&](QuorbModel& m) {
            m.danger = danger;
            m.maxHealth = health;
        });
    };
    SmallMatch match([&](SmallMatch& m) {
        // Dangers of 2.1 and 2.9 differ but count as one tier, so both units draw on the same 100.
        m.SetUnits({unit("Weak", 1, 500), unit("Strong", 2.1f, 30), unit("Stronger", 2.9f, 30)});
    });
    const Ref<ProjectileModel> type = Shot({Make<DamageStrongestEvenlyModel>("",
                                                                             [](DamageStrongestEvenlyModel& m) {
                                                                                 m.damage = 100;
                                                                                 m.maxDamageToChildren = 70;
                                                                             })},
                                           [](ProjectileModel& m) {
                                               m.pierce = 10;
                                               m.radius = 100;
                                               m.dontUseCollisionChecker = true;
                                           });
    Quorb& weak = match.Put("Weak", 100);
    Quorb& strong = match.Put("Strong", 100);
    Quorb& stronger = match.Put("Stronger", 100);
    match.Run(2);
    // The damage is set off by the expiry; the test calls no collision. The weak unit then loses
    // the 70 of maxDamageToChildren: 500 - 70 = 430.
    match.Fire(*type, {0, 0, 0}).Expire();
    EXPECT_TRUE(strong.IsDestroyed());
    EXPECT_TRUE(stronger.IsDestroyed());
    EXPECT_EQ(weak.health, 430);
}

}  // namespace
}  // namespace simulation
