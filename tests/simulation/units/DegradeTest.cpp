/*
 * Checks how damage works its way through the layers of a unit, and what it pays. ResultOf asks
 * the stepper for the outcome of a hit without dealing it, and Check compares that with a table
 * written by hand. Compare instead holds it against PointByPoint, a plain simulation of the same
 * hit. The last tests deal real damage to see that cash is paid once, and change definitions that
 * the stepper has already worked with.
 */
#include <gtest/gtest.h>

#include "simulation/SmallMatch.h"
#include "simulation/units/QuorbDegradeStepper.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {
namespace {

// The tables fill these fields by position, so their order must not change without the tables.
struct Hit {
    int damage;
    bool distributes;
    std::vector<std::pair<const char*, int>> states;  // units that are left, and their health
    int degrades, used, effective, layers;
    float cash;
};

// The unit keeps its health and layer, so one unit serves for a whole table. The result belongs to
// the unit and is overwritten by the next call.
DamageResult& ResultOf(SmallMatch& match, Quorb& unit, int damage, bool distributes) {
    match.sim.quorbManager->quorbDegradeStepper->UpdateDamageResult(unit, damage, distributes,
                                                                    Quorb::DamageListNormal());
    return unit.damageResult;
}

void Check(SmallMatch& match, Quorb& unit, const std::vector<Hit>& hits) {
    for (const Hit& hit : hits) {
        SCOPED_TRACE(testing::Message() << hit.damage << (hit.distributes ? " through all layers" : ""));
        const DamageResult& result = ResultOf(match, unit, hit.damage, hit.distributes);
        std::vector<std::pair<const char*, int>> states;
        for (const DamageResult::StateInfo& state : result.stateInfoPool)
            states.push_back({state.quorbModel->id.CString(), state.health});
        EXPECT_EQ(states.size(), hit.states.size());
        // The shorter length counts, since a wrong number of states doesn't stop the test and must
        // not lead past the end of either list.
        for (std::size_t i = 0; i < std::min(states.size(), hit.states.size()); ++i) {
            EXPECT_STREQ(states[i].first, hit.states[i].first);
            EXPECT_EQ(states[i].second, hit.states[i].second);
        }
        EXPECT_EQ(result.numOfDegrades, hit.degrades);
        EXPECT_EQ(result.damageUsed, hit.used);
        EXPECT_EQ(result.effectiveDamage, hit.effective);
        EXPECT_EQ(result.changeInLayers, hit.layers);
        EXPECT_EQ(result.cash, hit.cash);
    }
}

TEST(Degrades, GoDownLayerByLayer) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits(
            {Layer("Outer", 3, 1, {"Middle", "Middle"}), Layer("Middle", 2, 1, {"Inner"}), Layer("Inner", 1, 1, {})});
    });
    // With 2 points the first ends Outer and the second hits both Middle units: 2 used, but 1 + 2
    // = 3 effective and three pops. Anything beyond 3 points finds nobody left, so even a million
    // uses 3.
    Check(match, match.Put("Outer", 50),
          {{1, true, {{"Middle", 1}, {"Middle", 1}}, 1, 1, 1, 1, 1},
           {2, true, {{"Inner", 1}, {"Inner", 1}}, 3, 2, 3, 2, 3},
           {2, false, {{"Middle", 1}, {"Middle", 1}}, 1, 1, 1, 1, 1},  // just the layer
           {3, true, {}, 5, 3, 5, 3, 5},
           {1000000, true, {}, 5, 3, 5, 3, 5}});
}

TEST(Degrades, ShareWhatEndsInsideOfALayer) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Layer("Shell", 3, 10, {"Core", "Core"}), Layer("Core", 2, 4, {"Rest"}), Layer("Rest", 1, 1, {})});
    });
    Quorb& unit = match.Put("Shell", 50);
    // For 14 points, 10 go to Shell and 4 to each Core, which makes 10 + 8 = 18 effective. Two
    // Rest units are left, and Shell and both Cores pay 3.
    Check(match, unit,
          {{4, true, {{"Shell", 6}}, 0, 4, 4, 0, 0},
           {10, true, {{"Core", 4}, {"Core", 4}}, 1, 10, 10, 1, 1},
           {12, true, {{"Core", 2}, {"Core", 2}}, 0, 12, 14, 1, 1},  // 2 from both; no pops reported
           {14, true, {{"Rest", 1}, {"Rest", 1}}, 3, 14, 18, 2, 3}});
    // Of 9 points, 8 are used: 3 + 4 + 1 down one line. Effective are 3 + 2 * 4 + 2 * 1 = 13.
    unit.health = 3;
    Check(match, unit, {{3, true, {{"Core", 4}, {"Core", 4}}, 1, 3, 3, 1, 1}, {9, true, {}, 5, 8, 13, 3, 5}});
    // Once it was down to its core, and grew back: the shell is paid for.
    unit.lowestLayerNumber = 2;
    EXPECT_EQ(ResultOf(match, unit, 3, true).cash, 0);
    EXPECT_EQ(ResultOf(match, unit, 9, true).cash, 4);
}

// Every point of damage hurts all units that are there, one after the other: slow, and without doubt.
struct Counted {
    std::vector<std::pair<QuorbModel*, int>> units;
    int popped = 0, touched = 0;
};
// Children take the place of their parent in the list and are first hurt by the next point.
// Compare relies on that order, as it matches states by index.
Counted PointByPoint(const GameModel& game, QuorbModel& type, int health, int damage) {
    Counted result{{{&type, health}}};
    for (; damage > 0; --damage) {
        std::vector<std::pair<QuorbModel*, int>> next;
        for (auto [unit, left] : result.units) {
            ++result.touched;
            if (--left > 0) {
                next.push_back({unit, left});
                continue;
            }
            ++result.popped;
            const List<QuorbModel>& children = unit->GetChildQuorbModels(game);
            for (int i = 0; i < children.Count(); ++i)
                next.push_back({children[i], static_cast<int>(children[i]->maxHealth)});
        }
        result.units = next;
    }
    return result;
}

void Compare(SmallMatch& match, Text id, int upTo, bool countsPops) {
    Quorb& unit = match.Put(id, 50);
    // Starts where the outer layer just pops and stops before upTo, at which no unit would be
    // left.
    for (int damage = static_cast<int>(unit.health); damage < upTo; ++damage) {
        SCOPED_TRACE(damage);
        const Counted expected = PointByPoint(*match.game, *unit.quorbModel, static_cast<int>(unit.health), damage);
        const DamageResult& result = ResultOf(match, unit, damage, true);
        ASSERT_EQ(result.NumOfStates(), static_cast<int>(expected.units.size()));
        for (int i = 0; i < result.NumOfStates(); ++i) {
            EXPECT_EQ(result.stateInfoPool[i].quorbModel, expected.units[i].first);
            EXPECT_EQ(result.stateInfoPool[i].health, expected.units[i].second);
        }
        EXPECT_EQ(result.effectiveDamage, expected.touched);
        // Pops are compared on request only: a hit that ends inside the children's layer reports
        // none, as the 12 points on Shell show.
        if (countsPops) { EXPECT_EQ(result.numOfDegrades, expected.popped); }
    }
}

TEST(Degrades, AgreeWithPointByPointDamage) {
    SmallMatch match([](SmallMatch& m) {
        const Ref<QuorbModel> uneven = Layer("Uneven", 4, 3, {"Strong", "Weak", "Strong", "Weak"});
        // Strong and Weak hold different totals, so the points can't be worked out for one child
        // and multiplied.
        uneven->hasChildrenWithDifferentTotalHealths = true;
        m.SetUnits({uneven, Layer("Even", 4, 5, {"Strong", "Strong"}), Layer("Strong", 3, 7, {"Weak", "Weak", "Weak"}),
                    Layer("Weak", 2, 2, {"Last", "Last"}), Layer("Last", 1, 1, {})});
    });
    Compare(match, "Even", 15, false);  // 5 + 7 + 2 + 1 in one line
    Compare(match, "Uneven", 13, true);
}

TEST(Degrades, PayOnlyOnceForWhatGrewBack) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Layer("Outer", 2, 1, {"Inner", "Inner"}), Layer("Inner", 1, 1, {})});
        m.game->cash = 0;
    });
    Quorb& unit = match.Put("Outer", 50);
    unit.Damage(1);
    // Turns the popped unit back into Outer, as growing would, while it keeps the record of what
    // it has paid.
    unit.UpdateRootModel(match.game->GetQuorb("Outer"));
    unit.ResetHealth();
    unit.Damage(1);
    ASSERT_EQ(match.All<Quorb>().size(), 3u);  // two from the first time, and one that has been paid for
    for (Quorb* inner : match.All<Quorb>()) inner->Damage(1);
    match.Run();
    // Outer pays 1 and two of the three Inner units pay 1 each; neither the second pop of Outer
    // nor the child from it adds anything.
    EXPECT_EQ(match.sim.GetCash(-1), 3);
}

TEST(Degrades, FollowChangedDefinitions) {
    SmallMatch match(
        [](SmallMatch& m) { m.SetUnits({Layer("Outer", 2, 3, {"Inner", "Inner"}), Layer("Inner", 1, 1, {})}); });
    Quorb& unit = match.Put("Outer", 50);
    // Asked once with the old definitions, so that the stepper has met them before they change.
    EXPECT_EQ(ResultOf(match, unit, 3, true).NumOfStates(), 2);
    for (SpawnChildrenModel& spawn : match.game->GetQuorb("Outer").GetDescendants<SpawnChildrenModel>())
        spawn.children = {"Inner"};
    match.game->GetQuorb("Outer").UpdateChildQuorbModels();
    match.game->GetQuorb("Inner").maxHealth = 5;
    // Comes after both changes, so that the stepper works from the new child list and the new
    // health.
    match.sim.quorbManager->quorbDegradeStepper->ForceUpdate(match.game->quorbs);
    Check(match, unit, {{4, true, {{"Inner", 4}}, 0, 4, 4, 1, 1}});
    // The 3 of Outer and the 5 of its single Inner.
    EXPECT_EQ(unit.GetModifiedTotalLeakDamage(), 8);
}

}  // namespace
}  // namespace simulation
