/*
 * Checks effects that a hit leaves on a unit, such as slows, freezes, slaps and cleansing, and a
 * shot that turns into a pool when it hits nothing. Units are told apart by id, tags and health,
 * and shots act on them through direct CollideQuorb calls from a place away from the track.
 * Results are mostly read from the unit's own quorbModel, whose speed or id the effect changes at
 * once, without a tick in between. Where time matters, the tests run ticks up to the last one
 * before the change and then one more.
 */
#include <gtest/gtest.h>

#include "models/projectiles/FlightModels.h"
#include "models/projectiles/QuorbChangeModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "simulation/SmallMatch.h"

namespace simulation {
namespace {

class LastingHits : public testing::Test {
protected:
    LastingHits() { match.Run(); }
    SmallMatch match{[](SmallMatch& m) {
        // Hidden and fortified follow from the words in the id, so the id, the flags and the tags
        // have to be kept in step when a unit is added here.
        const auto unit = [](Text id, Array<Text> tags, float health) {
            return Unit(id, [&](QuorbModel& u) {
                u.baseId = "Plain";
                u.tags = tags;
                u.maxHealth = health;
                u.isCamo = id.Contains("Camo");
                u.isFortified = id.Contains("Fortified");
            });
        };
        m.SetUnits({unit("Plain", {"Lead"}, 100), unit("PlainFortified", {"Lead", "Fortified"}, 200),
                    unit("PlainFortifiedCamo", {"Lead", "Fortified", "Camo"}, 200), unit("Ceramic", {"Ceramic"}, 100)});
    }};
    // Puts down a fresh unit for each call, so effects from an earlier call cannot add up, and
    // reads the speed right after the contact. An untouched unit gives 60.
    float SpeedAfter(const std::vector<Ref<Model>>& behaviors, Text id = "Plain") {
        Quorb& unit = match.Put(id, 50);
        match.Fire(*Shot(behaviors, 9), {0, 90, 0}).CollideQuorb(unit);
        return unit.quorbModel->speed;
    }
};

Ref<Model> Slows(Text id, float factor, int layers = 0) {
    return Does<SlowModel>([&](SlowModel& m) {
        m.mutationId = id;
        m.multiplier = factor;
        m.isUnique = true;
        m.layers = layers;
        m.SetLifespan(0.5f);
    });
}

TEST_F(LastingHits, SlowUnitsForAWhile) {
    Quorb& unit = match.Put("Plain", 50);
    const Ref<ProjectileModel> type = Shot({Slows("Glue", 0.5f)}, 9);
    match.Fire(*type, {0, 90, 0}).CollideQuorb(unit);
    // Two slows of one half would give 15 if they stacked; with one id the speed stays at 30.
    match.Fire(*type, {0, 90, 0}).CollideQuorb(unit);  // of one id only one acts
    EXPECT_EQ(unit.quorbModel->speed, 30);
    for (int i = 0; i < 29; ++i) {
        // The round clock is moved by hand together with the tick. The half second is over after
        // 29 such steps.
        ++match.sim.roundTime.elapsed;
        match.Run();
    }
    EXPECT_EQ(unit.quorbModel->speed, 60);

    const Ref<Model> halfAsMuch = Does<SlowModifierForTagModel>([](SlowModifierForTagModel& m) {
        m.tag = "Lead";
        // Part of the slow's id is enough to match it. On a unit with the Lead tag the two factors
        // multiply, 60 * 0.5 * 0.5 = 15; Ceramic lacks the tag and keeps 30.
        m.slowId = "Gl";
        m.slowMultiplier = 0.5f;
    });
    EXPECT_EQ(SpeedAfter({Slows("Glue", 0.5f), halfAsMuch}), 15);
    EXPECT_EQ(SpeedAfter({Slows("Glue", 0.5f), halfAsMuch}, "Ceramic"), 30);
}

TEST_F(LastingHits, ChooseTheirUnits) {
    const auto only = [](Text id, Text tag, bool excluding) {
        return Does<SlowForQuorbModel>([&](SlowForQuorbModel& m) {
            m.mutationId = "Glue";
            m.multiplier = 0.5f;
            m.SetLifespan(1);
            m.quorbId = id;
            m.quorbTag = tag;
            m.excluding = excluding;
        });
    };
    EXPECT_EQ(SpeedAfter({only("", "", false)}), 30);
    EXPECT_EQ(SpeedAfter({only("", "", true)}), 30);
    EXPECT_EQ(SpeedAfter({only("Plain", "", false)}), 30);
    EXPECT_EQ(SpeedAfter({only("Plain", "", true)}), 60);
    // Plain has Lead but not Ceramic, so having one of the two listed tags does not get it slowed.
    EXPECT_EQ(SpeedAfter({only("", "Lead,Ceramic", false)}), 60);
    EXPECT_EQ(SpeedAfter({only("", "Lead", false)}), 30);
}

TEST_F(LastingHits, DrawForEveryChance) {
    for (const float chance : {0.0f, 1.0f}) {
        const Ref<Model> freezes = Does<FreezeModel>([&](FreezeModel& m) {
            m.mutationId = "Ice";
            m.enablePercentChanceToFreeze = true;
            m.percentChanceToFreeze = chance;
            m.SetLifespan(1);
        });
        // A copy of the generator, moved on by one draw, shows what state the match must end in.
        // Chances of 0 and 1 are certain, yet they must use up a number too, or later draws in the
        // match would shift with the chance.
        MatchRandom expected = match.sim.random;
        expected.NextDouble();
        EXPECT_EQ(SpeedAfter({freezes}), chance > 0 ? 0 : 60);
        EXPECT_EQ(match.sim.random.GetState(), expected.GetState());
    }
}

TEST_F(LastingHits, SlapWithABudget) {
    const Ref<Model> slaps = Does<QuorbSlapModel>([](QuorbSlapModel& m) {
        m.valueForCeramicQuorbs = 2;
        m.valueForNormalQuorbs = 1;
        m.mutationId = "Slap";
        m.lifespanFrames = 10;
        m.lightMultiplier = 2;
    });
    Projectile& shot = match.Fire(*Shot({slaps}, 3), {0, 90, 0});
    // The budget is the 3 given to the model, not the 9 set on the fired shot; with 9 the second
    // Ceramic would be slapped as well.
    shot.pierce = 9;
    const auto speed = [&](Text id) {
        Quorb& unit = match.Put(id, 50);
        shot.CollideQuorb(unit);
        return unit.quorbModel->speed;
    };
    // A multiplier of 2 turns 60 into 60 * (1 - 2) = -60, which is walking backwards.
    EXPECT_EQ(speed("Ceramic"), -60);
    EXPECT_EQ(speed("Ceramic"), 60);  // 4 are too many
    // The refused unit cost nothing: 2 for the first Ceramic and 1 for this one make 3, which uses
    // up the budget and ends the shot.
    EXPECT_EQ(speed("Plain"), -60);
    EXPECT_TRUE(shot.IsDestroyed());
}

TEST_F(LastingHits, TakeWhatAUnitsIdSays) {
    const auto cleanses = [](bool camo, bool fortified, bool lead) {
        return Shot({Does<RemoveQuorbModifiersModel>([&](RemoveQuorbModifiersModel& m) {
                        m.cleanseCamo = camo;
                        m.cleanseFortified = fortified;
                        m.cleanseLead = lead;
                    })},
                    9);
    };
    Quorb& unit = match.Put("PlainFortifiedCamo", 50);
    match.Fire(*cleanses(true, false, false), {0, 90, 0}).CollideQuorb(unit);
    EXPECT_EQ(unit.quorbModel->id, "PlainFortified");
    match.Fire(*cleanses(true, true, false), {0, 90, 0}).CollideQuorb(unit);
    EXPECT_EQ(unit.quorbModel->id, "Plain");
    // The unit had 200 of 200 and now has 100 of 100, so health is scaled to the new maximum and
    // not carried over as a number.
    EXPECT_EQ(unit.health, 100);  // the same share
    // Lead has no plainer unit to fall back to here, so this cleanse destroys the unit instead of
    // changing its model.
    match.Fire(*cleanses(false, false, true), {0, 90, 0}).CollideQuorb(unit);
    EXPECT_TRUE(unit.IsDestroyed());
}

TEST_F(LastingHits, BecomeAPoolWhenTheyMiss) {
    const Ref<ProjectileModel> type = Shot({Does<AcidPoolModel>([](AcidPoolModel& m) {
                                               m.SetLifespan(0.1f);
                                               m.SetLifespanIfMisses(0.5f);
                                               m.radiusIfMisses = 8;
                                               m.pierce = 7;
                                           })},
                                           2);
    // Both shots come from one model, and the contact alone decides which of them lives on with
    // the other lifespan, radius and pierce.
    Projectile& misses = match.Fire(*type, {0, 90, 0});
    Projectile& hits = match.Fire(*type, {0, 90, 0});
    hits.CollideQuorb(match.Put("Plain", 50));
    match.Run(6);  // 0.1 s
    EXPECT_TRUE(hits.IsDestroyed());
    EXPECT_EQ(misses.pierce, 7);
    EXPECT_EQ(misses.Radius(), 8);
    // The longer life starts when the first one ends, so the pool goes at tick 6 + 29 = 35.
    match.Run(28);  // half a second is 29 ticks
    EXPECT_FALSE(misses.IsDestroyed());
    match.Run();
    EXPECT_TRUE(misses.IsDestroyed());
}

}  // namespace
}  // namespace simulation
