/*
 * Deals hits to units in a small match and follows them from immunities and rounding through pops
 * to status effects. The first tests look at the number that reaches the health, the next ones at
 * the children, cash and credit that a pop leaves. The last group adds mutators, which change a
 * unit's definition, and checks how long they stay, whom they reach and what they do as they end.
 * Many tests rely on the popped unit going on as its own first child, so the same reference is
 * used before and after.
 */
#include <gtest/gtest.h>

#include "models/core/Describe.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/projectiles/Damage.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/units/Spawner.h"

namespace simulation {
namespace {

// Gives a unit one behaviour more, as status effects do.
class AddBehavior final : public BehaviorMutator {
public:
    DEFINITION(AddBehavior, BehaviorMutator)
    Ref<Model> behavior;
    // The cast is unchecked, so this effect may be put on units only. The longer array replaces
    // the old one.
    bool Mutate(const Model&, Model& model) override {
        auto& unit = static_cast<QuorbModel&>(model);
        unit.behaviors = AddElementToArray(unit.behaviors, behavior);
        return true;
    }
};
DEFINE_MODEL(AddBehavior, "Tests") {}

Ref<BehaviorMutator> Adds(Text id, Ref<Model> behavior) {
    return MakeMutator<AddBehavior>([&](AddBehavior& m) {
        m.Initialise(id, true);
        m.behavior = behavior;
    });
}

// Multiplies the health, to see what a changed definition does to it.
class Stronger final : public BehaviorMutator {
public:
    // Health follows the definition: a unit at 1 of 1 becomes one at 2.5 of 2.5.
    DEFINITION(Stronger, BehaviorMutator)
    bool Mutate(const Model&, Model& model) override {
        static_cast<QuorbModel&>(model).maxHealth *= 2.5f;
        return true;
    }
};
DEFINE_MODEL(Stronger, "Tests") {}
Ref<BehaviorMutator> MakesStronger(Text id = "Stronger") {
    return MakeMutator<Stronger>([&](Stronger& m) { m.Initialise(id, true); });
}

// A hit that matches becomes (amount + addition) * multiplier, so a multiplier of 0 stops it
// entirely. A hit that also has a blacklisted type passes unchanged.
Ref<DamageTypeImunityModel> Immunity(Array<Text> types, float addition, float multiplier, Array<Text> blacklist = {}) {
    return Make<DamageTypeImunityModel>("", [&](DamageTypeImunityModel& m) {
        m.damageTypes = types;
        m.blacklist = blacklist;
        m.addition = addition;
        m.multiplier = multiplier;
    });
}

TEST(Hits, GoThroughTheImmunities) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) {
            unit.maxHealth = 100;
            // Sharp and Cold stand in one text, and a hit with Sharp alone matches it.
            unit.damageTypeImmunities = {Immunity({"Sharp,Cold"}, 1, 2, {"Normal"}), Immunity({"Fire"}, 0, 0)};
        })});
    });
    const struct {
        Array<Text> types, ignoring;
        float amount, left;
    } cases[] = {
        {{"Plain"}, {}, 3, 97},           {{"Sharp"}, {}, 3, 92},  // (3 + 1) * 2
        {{"Normal", "Sharp"}, {}, 3, 97},                          // the blacklist lets it through
        {{"Fire", "Sharp"}, {}, 3, 100},  {{"Fire"}, {"Unit"}, 3, 97}, {{"Fire"}, {"Other"}, 3, 100},
    };
    for (const auto& hit : cases) {
        // A new unit for each case, so that the hits don't add up.
        Quorb& unit = match.Put("Unit", 50);
        unit.Damage({.totalAmount = hit.amount, .types = hit.types, .ignoreImmunityForQuorbTypes = hit.ignoring});
        EXPECT_EQ(unit.health, hit.left) << hit.types[0].View();
    }
}

TEST(Hits, DrawOnlyForFractions) {
    SmallMatch match(
        [](SmallMatch& m) { m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.maxHealth = 1000; })}); });
    Quorb& unit = match.Put("Unit", 50);
    // Copied before the first hit, to foretell the draws and to show by its state when none was
    // made.
    MatchRandom expected = match.sim.random;
    unit.Damage(3);
    EXPECT_EQ(match.sim.random.GetState(), expected.GetState());
    int health = 997;
    for (int i = 0; i < 50; ++i) {
        // 2.25 deals 2, and with a chance of a quarter one more. Each such hit costs one draw,
        // while the whole 3 above cost none.
        health -= expected.NextDouble() <= 0.25 ? 3 : 2;
        unit.Damage(2.25f);
        EXPECT_EQ(unit.health, health);
    }
    // Far beyond what an int can hold, yet a whole number: it must end the unit and leave the
    // generator as it was.
    unit.Damage(3.4e38f);
    EXPECT_TRUE(unit.IsDestroyed());
    EXPECT_EQ(match.sim.random.GetState(), expected.GetState());
}

TEST(Hits, LeaveNobodyWithoutHealth) {
    SmallMatch match(
        [](SmallMatch& m) { m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.maxHealth = 10.4f; })}); });
    Quorb& unit = match.Put("Unit", 50);
    // 10.4 - 9 leaves 1 and not 1.4. In the same way the next unit is gone after 10, as 0.4 is not
    // enough to stay.
    unit.Damage(9);
    EXPECT_EQ(unit.health, 1);
    match.Put("Unit", 80).Damage(10);
    EXPECT_EQ(match.All<Quorb>().size(), 1u);
}

TEST(Hits, AreLostOnUnitsThatCannotBeHurt) {
    SmallMatch match([](SmallMatch& m) { m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.maxHealth = 10; })}); });
    Quorb& unit = match.Put("Unit", 50);
    unit.nonTargetable = true;
    unit.Damage(1);
    EXPECT_EQ(unit.health, 10);
    // The second argument gets past nonTargetable, but not past a pause of damage, as the last hit
    // shows.
    unit.Damage(1, true);
    EXPECT_EQ(unit.health, 9);
    unit.recieveDamagePauseCount = 1;
    unit.Damage(1, true);
    EXPECT_EQ(unit.health, 9);
}

TEST(Hits, WaitWhileOneIsWorkedOut) {
    SmallMatch match([](SmallMatch& m) { m.SetUnits({Layer("Outer", 2, 1, {"Inner"}), Layer("Inner", 1, 5, {})}); });
    Quorb& unit = match.Put("Outer", 50);
    // The handler strikes again in the middle of a pop. Its hit has to wait until the unit has
    // become Inner, and takes 2 of the 5 there; it pops nothing, so the handler isn't called a
    // second time.
    const Connection again = unit.OnQuorbDegrade.Connect([](Quorb& hit, DamageResult&) { hit.Damage(2); });
    unit.Damage(1);
    EXPECT_EQ(unit.quorbModel->id, "Inner");
    EXPECT_EQ(unit.health, 3);  // the second one met the child
}

TEST(Hits, CanBeTriedWithoutBeingDealt) {
    SmallMatch match(
        [](SmallMatch& m) { m.SetUnits({Layer("Outer", 2, 1, {"Inner", "Inner"}), Layer("Inner", 1, 1, {})}); });
    Quorb& unit = match.Put("Outer", 50);
    // Half a point is not taken as a pop. For destroying, 3 is needed, the health of Outer and
    // both Inner units added up.
    for (const auto& [amount, pops, destroys] :
         {std::tuple{0.5f, false, false}, {2.0f, true, false}, {3.0f, true, true}}) {
        const auto damage = Make<DamageModel>("", [&](DamageModel& m) { m.damage = amount; });
        EXPECT_EQ(unit.CanDamagePopQuorb(*damage), pops) << amount;
        EXPECT_EQ(unit.CanDamageDestroyQuorb(*damage), destroys) << amount;
    }
    EXPECT_EQ(unit.quorbModel->id, "Outer");
}

TEST(Hits, CreditTheTower) {
    SmallMatch match(
        [](SmallMatch& m) { m.SetUnits({Layer("Outer", 2, 4, {"Inner", "Inner"}), Layer("Inner", 1, 1, {})}); });
    Tower& tower = match.Place(*TowerOf("Dart"), {0, 100});
    Quorb& unit = match.Put("Outer", 50);
    unit.Damage({.totalAmount = 1, .tower = &tower});
    EXPECT_EQ(tower.damageDealt, 1);
    EXPECT_EQ(tower.pops, 0);
    unit.Damage({.totalAmount = 4, .tower = &tower});  // 3 for the layer, 1 for each of its children
    EXPECT_EQ(tower.damageDealt, 1 + 5);
    // The pops are Outer and its two children; the damage counts what each unit took, so 4 points
    // bring 5.
    EXPECT_EQ(tower.pops, 3);
}

TEST(Pops, LeaveChildrenBehindEachOther) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Layer("Outer", 2, 1, {"Inner", "Inner", "Inner", "Inner"}), Layer("Inner", 1, 1, {})});
    });
    // Placed near the start, so that the last child would fall before it: 15, 8.325, 1.65, and
    // then 0 in place of -5.025.
    Quorb& unit = match.Put("Outer", 15);
    const int id = unit.Id, layer = unit.layerId;
    unit.spawnRound = 7;
    const Quorb::Collision hit(unit);
    unit.Damage(1);
    ASSERT_EQ(unit.childrenCreatedOut.Count(), 4);
    // The popped unit is the first of its own children. It keeps its Id and gets a new layer id,
    // while the old one goes into the lineage of all four.
    EXPECT_EQ(unit.childrenCreatedOut[0], &unit);
    EXPECT_EQ(unit.Id, id);
    EXPECT_NE(unit.layerId, layer);
    for (int i = 0; i < 4; ++i) {
        const Quorb& child = *unit.childrenCreatedOut[i];
        EXPECT_EQ(child.quorbModel->id, "Inner");
        EXPECT_FLOAT_EQ(child.distanceTraveled, std::max(15 - 26.7f / 4 * static_cast<float>(i), 0.0f));
        EXPECT_EQ(child.spawnRound, 7);
        EXPECT_TRUE(child.lineage.Contains(layer));
        EXPECT_FALSE(child.nonTargetable);
    }
    EXPECT_NEAR(unit.childrenCreatedOut[1]->Position().x, -100 + 15 - 26.7f / 4, 0.01f);
    Quorb& alone = match.Put("Outer", 50);
    const Quorb::Collision second(alone);
    alone.Damage({.totalAmount = 1, .blockSpawnChildren = true});
    // With spawning blocked, the unit itself still goes on as the one entry.
    EXPECT_EQ(alone.childrenCreatedOut.Count(), 1);
}

TEST(Pops, PayForEachLayerOnce) {
    SmallMatch match([](SmallMatch& m) {
        const auto grow = [](const char* to) {
            return Make<GrowModel>("", [&](GrowModel& g) {
                g.rate = 1;
                g.growToId = to;
            });
        };
        m.SetUnits({Layer("Outer", 2, 1, {"Inner"}, {grow("")}), Layer("Inner", 1, 1, {}, {grow("Outer")})});
        for (QuorbModel* unit : m.game->quorbs) {
            unit->isGrow = true;
            unit->SetSpeed(0);
        }
    });
    const double before = match.sim.GetCash(-1);
    // Runs a tick before it reads the cash, and that tick counts for growing: with the 57 below it
    // makes 58, one short of the 59 needed. The sum is the total since the start, not since the
    // last call.
    const auto earned = [&] {
        match.Run();
        return match.sim.GetCash(-1) - before;
    };
    Quorb& unit = match.Put("Outer", 50);
    match.Run();
    unit.Damage(1);
    EXPECT_EQ(earned(), 1);
    match.Run(57);
    EXPECT_EQ(unit.quorbModel->id, "Inner");
    match.Run();  // a second has 59 ticks
    EXPECT_EQ(unit.quorbModel->id, "Outer");
    match.Run(200);
    EXPECT_EQ(unit.quorbModel->id, "Outer");  // up to where it began
    // Outer has paid before it grew back, so this pop leaves the total at 1. The Inner below has
    // not, and brings it to 2.
    unit.Damage(1);
    EXPECT_EQ(earned(), 1);
    unit.Damage(1);
    EXPECT_EQ(earned(), 2);
    EXPECT_TRUE(unit.IsDestroyed());
}

TEST(StatusEffects, ReachTheChildrenOfTheSameHit) {
    SmallMatch match(
        [](SmallMatch& m) { m.SetUnits({Layer("Outer", 2, 1, {"Inner", "Inner"}), Layer("Inner", 1, 1, {})}); });
    Quorb& unit = match.Put("Outer", 50);
    // Held as an optional so that the collision can be ended in the middle of the test. Until then
    // an effect put on the unit also reaches the children of the hit.
    std::optional<Quorb::Collision> hit(std::in_place, unit);
    unit.Damage(1);
    Quorb& child = *unit.childrenCreatedOut[1];
    unit.AddMutator(*MakesStronger(), {.time = 10});
    hit.reset();
    unit.AddMutator(*MakesStronger("Later"), {.time = 10});
    EXPECT_TRUE(child.IsMutatedBy("Stronger"));
    EXPECT_FALSE(child.IsMutatedBy("Later"));
    EXPECT_EQ(child.health, 2.5f);  // the same share of more
}

TEST(StatusEffects, LastSoManyLayers) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits(
            {Layer("A", 4, 1, {"B", "B"}), Layer("B", 3, 1, {"C"}), Layer("C", 2, 1, {"D"}), Layer("D", 1, 1, {})});
    });
    const Ref<BehaviorMutator> mutator = MakesStronger();
    Quorb& unit = match.Put("A", 50);
    // The layer that it starts on counts as the first, so it lasts for A, B and C and is gone at
    // D.
    unit.AddMutatorForNumLayers(*mutator, -1, 3);
    // 100 is more than any layer has even when made stronger, and nothing is handed on, so each
    // such hit ends exactly one layer.
    unit.Damage({.totalAmount = 100, .distributeToChildren = false});
    Quorb& child = *unit.childrenCreatedOut[1];
    unit.Damage({.totalAmount = 100, .distributeToChildren = false});
    EXPECT_TRUE(unit.IsMutatedBy("Stronger"));
    EXPECT_TRUE(child.IsMutatedBy("Stronger"));
    // Layers that are passed within one hit count as well: C is skipped and the effect is used up
    // all the same.
    child.Damage(2);  // two layers at once
    EXPECT_EQ(child.quorbModel->id, "D");
    EXPECT_FALSE(child.IsMutatedBy("Stronger"));
    unit.Damage(1);
    EXPECT_FALSE(unit.IsMutatedBy("Stronger"));
}

TEST(StatusEffects, FallOffLargeUnitsWithTheirLayer) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Layer("Large", 2, 1, {"Inner"}), Layer("Inner", 1, 1, {})});
        m.game->GetQuorb("Large").isRozu = true;
    });
    Quorb& unit = match.Put("Large", 50);
    unit.AddRoundMutator(*MakesStronger("OfTheRound"));
    unit.AddMutator(*MakesStronger("Buff"), {});
    unit.AddMutator(*MakesStronger("Wind"), {});
    // Three effects raise the health to about 15.6, so 1000 surely ends the layer, and Inner stays
    // to be asked.
    unit.Damage({.totalAmount = 1000, .distributeToChildren = false});
    EXPECT_TRUE(unit.IsMutatedBy("OfTheRound"));
    EXPECT_TRUE(unit.IsMutatedBy("Wind"));
    EXPECT_FALSE(unit.IsMutatedBy("Buff"));
}

Ref<DamageOverTimeModel> Burn(int damage, float interval) {
    return Make<DamageOverTimeModel>("Burn", [&](DamageOverTimeModel& m) {
        m.damage = damage;
        m.damageTypes = {"Normal"};
        m.SetInterval(interval);
    });
}

TEST(StatusEffects, BurnInTheRhythmOfTheRound) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) {
            unit.maxHealth = 100;
            unit.SetSpeed(0);
        })});
    });
    Quorb& unit = match.Put("Unit", 50);
    unit.AddMutator(*Adds("Burn", Burn(3, 0.5f)), {});  // 29 ticks
    match.Run(100);
    EXPECT_EQ(unit.health, 100);  // no round runs
    // From here on the time of the round goes by. The 100 ticks before gave no head start, as the
    // first burn still takes a full 29.
    match.sim.map->spawner->SetSandbox(true);
    match.Run(28);
    EXPECT_EQ(unit.health, 100);
    match.Run();
    EXPECT_EQ(unit.health, 97);
    match.Run(29);
    EXPECT_EQ(unit.health, 94);
}

// The burn ends while the unit takes its definition without it. What it still deals then must find one whole unit.
TEST(StatusEffects, LeaveAWholeUnitWhenTheirLastDamagePopsIt) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Layer("Outer", 2, 10, {"Inner", "Inner"}), Layer("Inner", 1, 1, {})});
        // Unlike the 5 of Inner, so that the check of the radius shows whether the new definition
        // has been taken over.
        m.game->GetQuorb("Outer").radius = 9;
        for (QuorbModel* unit : m.game->quorbs) unit->SetSpeed(0);
    });
    match.sim.map->spawner->SetSandbox(true);
    Quorb& unit = match.Put("Outer", 50);
    // Ends at tick 29 of the round, the very tick on which its first damage is due, and that
    // damage is just the health of Outer.
    unit.AddMutator(*Adds("Burn", Burn(10, 0.5f)), {.time = 29, .useRoundTime = true});
    match.Run(28);
    EXPECT_EQ(unit.quorbModel->id, "Outer");
    match.Run();
    EXPECT_EQ(unit.quorbModel->id, "Inner");
    EXPECT_EQ(unit.health, 1);
    EXPECT_EQ(unit.Radius(), 5);
    // Both pointers must name the same definition, or the unit would be half Outer and half Inner.
    EXPECT_EQ(unit.quorbModel.Get(), unit.model.Get());
    EXPECT_FALSE(unit.IsMutatedBy("Burn"));
}

TEST(StatusEffects, BlowUnitsBackAndLetGoOnTheTrack) {
    SmallMatch match([](SmallMatch& m) { m.SetUnits({Unit("Unit")}); });
    Quorb& unit = match.Put("Unit", 100);
    match.Run();
    const float x = unit.Position().x;
    // Equal bounds leave the distance no room for chance.
    unit.AddMutator(*Adds("Wind", Make<MoveWithWindModel>(
                                      "Wind", [](MoveWithWindModel& m) { m.distanceMin = m.distanceMax = 30; })),
                    {});
    EXPECT_EQ(unit.offTrackCount, 1);
    // The distance jumps back at once, from 101 to 71, while the unit stays where it is and then
    // flies there off the track.
    EXPECT_FLOAT_EQ(unit.distanceTraveled, 101 - 30);
    EXPECT_EQ(unit.Position().x, x);
    match.Run(27);
    EXPECT_EQ(unit.offTrackCount, 1);
    EXPECT_FLOAT_EQ(unit.Position().x, x - 27);  // a unit a tick
    match.Run();                                 // three ticks of travel are near enough
    EXPECT_EQ(unit.offTrackCount, 0);
    EXPECT_FALSE(unit.IsMutatedBy("Wind"));
    match.Run();
    // Walking goes on from 71, so the flight itself has added nothing to the distance.
    EXPECT_FLOAT_EQ(unit.distanceTraveled, 72);
}

}  // namespace
}  // namespace simulation
