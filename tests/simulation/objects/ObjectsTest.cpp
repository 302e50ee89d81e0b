/*
 * Checks how behaviours and entities are created, run, destroyed, reused and looked up in a
 * Simulation. The behaviours defined here append a short mark to the shared string events at the
 * steps of their life, and many of the tests compare that string with the order they expect. The
 * fixture starts a match with one entity and an empty log. Tick empties the log again, simulates
 * once and returns what was written, so marks made between ticks have to be read before the next
 * Tick.
 */
#include <gtest/gtest.h>

#include "models/core/Describe.h"
#include "models/game/GameModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/ListPool.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/TransformBehavior.h"
#include "util/Scope.h"

namespace simulation {
namespace {

// Shared by the whole test program, because the factory constructs the behaviours and a test has
// no way to hand them a log of its own.
std::string events;  // what the objects below did, in order

class RunnerModel final : public Model {
public:
    DEFINITION(RunnerModel, Model)
    int speed;
};
class BoxedModel final : public Model {
public:
    DEFINITION(BoxedModel, Model)
};
class IdleModel final : public Model {
public:
    DEFINITION(IdleModel, Model)
};
DEFINE_MODEL(RunnerModel, "Tests") {
    f.Runs();
    FIELDS(speed);
}
// The behaviour of this model gets an entity of its own, a child of the one it is added to.
DEFINE_MODEL(BoxedModel, "Tests") { f.RunsOnOwnEntity(); }
// No behaviour runs this model, so adding it to an entity yields nothing: four definitions that
// include it give three behaviours.
DEFINE_MODEL(IdleModel, "Tests") {}

class Runner : public RootBehavior {
public:
    RUNS(Runner, RootBehavior, RunnerModel)
    int steps = 0;
    // Stays -1 until a RunnerModel supplies a value, so it also tells whether a model was ever
    // read.
    int speed = -1;
    bool makesAnother = false;
    void OnInitialise() {
        // Most runners here are added without a definition, and Boxed inherits this method with a
        // BoxedModel, so the type is checked before a speed is read.
        if (models::As<RunnerModel>(model)) speed = Definition().speed;
        events += "i";
    }
    // There is no type check as in OnInitialise: whoever updates the model must pass a
    // RunnerModel.
    void OnUpdatedModel() {
        speed = Definition().speed;
        events += "u";
    }
    void OnAttatched() { events += "a"; }
    void Process(int) {
        ++steps;
        // The space ends the number, so that ids written one after the other do not run together.
        events += std::to_string(Id) + " ";
        // Adding happens in the middle of the tick: the "ia" of the new runner lands right behind
        // this id, and its own id follows a tick later.
        if (makesAnother) entity->AddBehavior<Runner>();
        makesAnother = false;
    }
    void OnDestroy() { events += "d" + std::to_string(Id) + " "; }
};
class Boxed final : public Runner {
public:
    RUNS(Boxed, Runner, BoxedModel)

private:
    // Takes the place of the one in Runner, so a Boxed that is destroyed leaves a lone "b" without
    // its id.
    void OnDestroy() { events += "b"; }  // called all the same
};
SIMULATION_CLASS(Runner)
SIMULATION_CLASS(Boxed)

class Objects : public testing::Test {
protected:
    Objects() {
        sim.Initialise(*Make<GameModel>("Game"), 1, 0);
        entity = &sim.factory.Create<Entity>();
        events.clear();
    }
    std::string Tick() {
        events.clear();
        sim.Simulate();
        return events;
    }
    // Two calls with the same name and speed give separate models that are equal in content only,
    // which KeepRunningUnderChangedDefinitions relies on.
    Ref<RunnerModel> Definition(const char* name, int speed) {
        return Make<RunnerModel>(name, [&](RunnerModel& m) { m.speed = speed; });
    }
    Simulation sim;
    Entity* entity;
};

TEST_F(Objects, RunInTheOrderOfJoiningAndFirstNextTick) {
    Runner& first = entity->AddBehavior<Runner>();
    Runner& second = entity->AddBehavior<Runner>();
    first.makesAnother = true;
    const std::string one = std::to_string(first.Id) + " ", two = std::to_string(second.Id) + " ";
    // The third runner is initialised and attached while the first is being processed, but it does
    // not run in this tick, although the second, which joined earlier, still does.
    EXPECT_EQ(Tick(), one + "ia" + two);
    // Ids are handed out in sequence, so the runner made during the tick has the one after the
    // second.
    const std::string three = std::to_string(second.Id + 1) + " ";
    EXPECT_EQ(Tick(), one + two + three);
    {
        // Two holds on the same runner add up. Both end with this block, and the runner then takes
        // its old turn ahead of the others instead of joining at the end.
        const PauseHold hold(first), again(first);
        EXPECT_EQ(Tick(), two + three);
    }
    EXPECT_EQ(Tick(), one + two + three);
    second.Destroy();
    EXPECT_EQ(Tick(), one + three);
}

TEST_F(Objects, ComeBackAsDeclaredAtTheirOldPlace) {
    Runner& a = entity->AddBehavior<Runner>();
    Runner& b = entity->AddBehavior<Runner>();
    Runner& c = entity->AddBehavior<Runner>();
    Tick();
    const Handle<Runner> held(&a);
    a.Destroy();
    b.Destroy();
    // Get stops answering as soon as the object is destroyed, while Raw still gives the address,
    // because the storage has not been passed on yet.
    EXPECT_EQ(held.Get(), nullptr);
    EXPECT_EQ(held.Raw(), &a);
    EXPECT_EQ(a.steps, 1);                          // still readable
    EXPECT_NE(&entity->AddBehavior<Runner>(), &a);  // not before the next flush
    sim.factory.Flush();

    // The one constructed last comes first, and runs where it used to.
    EXPECT_EQ(&entity->AddBehavior<Runner>(), &b);
    EXPECT_EQ(&entity->AddBehavior<Runner>(), &a);
    // Reuse resets the fields to their declared values: the 1 counted before the destruction is
    // gone.
    EXPECT_EQ(a.steps, 0);
    // The handle was taken in the first life of a, so it must not lead to the second one at the
    // same address.
    EXPECT_EQ(held.Raw(), nullptr);
    const std::string run = Tick();
    // b was brought back before a, and c never left, yet the order is a, b, c. A reused object
    // keeps the turn it had, whatever the order of return.
    EXPECT_LT(run.find(std::to_string(a.Id)), run.find(std::to_string(b.Id)));
    EXPECT_LT(run.find(std::to_string(b.Id)), run.find(std::to_string(c.Id)));
}

TEST_F(Objects, CompactedPlacesAreJoinedAtTheEnd) {
    Runner& a = entity->AddBehavior<Runner>();
    Runner& b = entity->AddBehavior<Runner>();
    a.Destroy();
    sim.factory.Flush();
    // Drops the place that a left behind. Without this call a would run before b again, as in the
    // test above.
    sim.factory.process.Compact();
    Runner& again = entity->AddBehavior<Runner>();
    EXPECT_EQ(&again, &a);
    EXPECT_EQ(Tick(), std::to_string(b.Id) + " " + std::to_string(a.Id) + " ");
}

TEST_F(Objects, DieWithTheirEntityInOrder) {
    // The second definition has no behaviour, so made holds the runner of "a", the Boxed and the
    // runner of "b", in this order.
    Array<Model> definitions{Definition("a", 1), Make<IdleModel>("idle"), Make<BoxedModel>("boxed"),
                             Definition("b", 2)};
    SizedList<RootBehavior*> made;
    entity->AddBehaviorFromModels(definitions, &made);
    EXPECT_EQ(events, "iiiaaa");  // all initialised before the first is attached
    ASSERT_EQ(made.Count(), 3);
    // The Boxed sits on a child entity, which is why the search through the dependants finds it
    // and GetBehavior, which looks at the entity itself, does not.
    EXPECT_EQ(made[1]->entity->Parent, entity);
    EXPECT_EQ(entity->GetBehaviorInDependants<Boxed>(), made[1]);
    EXPECT_EQ(entity->GetBehavior<Boxed>(), nullptr);

    events.clear();
    entity->Destroy();
    // Reads the ids after the destruction, which works because no flush has come in between.
    const auto died = [&](int i) { return "d" + std::to_string(made[i]->Id) + " "; };
    // The Boxed goes in its turn between the two runners, although it lives on another entity.
    EXPECT_EQ(events, died(0) + "b" + died(1) + died(2));
}

TEST_F(Objects, KeepRunningUnderChangedDefinitions) {
    SizedList<RootBehavior*> behaviors;
    entity->AddBehaviorFromModels({Definition("a", 1), Definition("b", 2), Definition("c", 3)}, &behaviors);
    RootBehavior* const a = behaviors[0];
    RootBehavior* const c = behaviors[2];
    events.clear();
    // Definitions are matched with the running behaviours: a is unchanged and is left alone, c
    // gets its new speed, b has no counterpart and is destroyed, and d is created.
    entity->AddBehaviorsOrUpdateModels(behaviors, {Definition("c", 30), Definition("a", 1), Definition("d", 4)});
    ASSERT_EQ(behaviors.Count(), 3);
    // Those that stay keep their old order, a before c, although the new definitions name c first.
    EXPECT_EQ(behaviors[0], a);
    EXPECT_EQ(behaviors[1], c);
    EXPECT_EQ(static_cast<Runner*>(c)->speed, 30);
    EXPECT_EQ(events.substr(0, 2), "ud");  // only the changed one is told, then b goes
    EXPECT_TRUE(events.ends_with("ia"));
}

TEST_F(Objects, CallThoseWhoWaitOnceTheyAreAttached) {
    // This way of adding initialises the behaviour but leaves it to the caller to attach it.
    RootBehavior& late = *entity->AddBehaviorFromModelAndBox(*Definition("a", 1));
    late.DoWhenAttatched([] { events += "1"; });
    EXPECT_EQ(events, "i");
    late.Attatched();
    // Already attached, so the callback runs at once. The earlier one had to wait and ran after
    // OnAttatched, which gives "a" before "1".
    late.DoWhenAttatched([] { events += "2"; });
    EXPECT_EQ(events, "ia12");
}

TEST_F(Objects, ThatEndedWaitForTheFlushOfEverySixtiethTick) {
    Runner& runner = entity->AddBehavior<Runner>();
    EXPECT_TRUE(sim.factory.AnyUncast<Runner>());
    runner.Destroy();
    EXPECT_FALSE(sim.factory.AnyUncast<Runner>());
    // Runs 59 ticks. The destroyed runner no longer counts for AnyUncast, but it stays in the
    // cached list until the tick after this loop, the 60th, flushes it.
    for (int tick = 1; tick < 60; ++tick) Tick();
    EXPECT_EQ(sim.factory.GetUncastCached<Runner>().size(), 1u);
    Tick();
    EXPECT_TRUE(sim.factory.GetUncastCached<Runner>().empty());
}

TEST_F(Objects, OfThisPeerAloneTakeNothingFromTheOthers) {
    const int idNext = sim.idNext;
    {
        const Nested local(sim.useLocalIds);
        // Local ids count down from one below the largest int, far away from the ordinary ones
        // that count up.
        EXPECT_EQ(sim.factory.Create<Entity>().Id, 2147483646);
        EXPECT_EQ(sim.factory.Create<Entity>().Id, 2147483645);
    }
    // The shared counter has not moved, so the next ordinary object gets the id it would have had
    // without the local ones.
    EXPECT_EQ(sim.idNext, idNext);
    EXPECT_EQ(sim.factory.GetCount<Entity>(), 2);
    EXPECT_EQ(sim.factory.Create<Entity>().Id, idNext);
}

TEST_F(Objects, QueriesReplayTheTicksFirstAnswer) {
    Runner& a = entity->AddBehavior<Runner>();
    Runner& b = entity->AddBehavior<Runner>();
    const auto count = [&] {
        int found = 0;
        for ([[maybe_unused]] Runner& runner : sim.factory.Get<Runner>()) ++found;
        return found;
    };
    EXPECT_EQ(count(), 2);
    Boxed& boxed = entity->AddBehavior<Boxed>();
    b.Destroy();
    // The first answer was a and b. Replayed, it leaves out b, which was destroyed, but does not
    // yet know the Boxed.
    EXPECT_EQ(count(), 1);
    // The count is not replayed: it sees a and the Boxed, which counts as a Runner too.
    EXPECT_EQ(sim.factory.GetCount<Runner>(), 2);
    sim.factory.ClearCache();
    EXPECT_EQ(count(), 2);
    EXPECT_EQ(sim.factory.GetWithId<Runner>(a.Id), &a);
    EXPECT_EQ(sim.factory.GetWithId<Runner>(boxed.Id), nullptr);  // of exactly this class
}

TEST_F(Objects, LeaveTheSameFingerprintForTheSameLife) {
    const auto play = [](std::string& dump) {
        Simulation match;
        match.Initialise(*Make<GameModel>("Game"), 7, 0);
        Entity& thing = match.factory.Create<Entity>();
        thing.AddBehavior<TransformBehavior>().SetPosition({1, 2, 3});
        // 70 ticks go past the flush at the 60th, so the comparison covers the reuse of destroyed
        // runners as well.
        for (int i = 0; i < 70; ++i) {
            thing.AddBehavior<Runner>().Destroy();
            match.Simulate();
            match.random.Next();
        }
        MatchState state(&dump);
        match.State(state);
        return state.Hash();
    };
    std::string one, other;
    EXPECT_EQ(play(one), play(other));
    EXPECT_EQ(one, other);
    // The 2 is the y set above. Finding it shows that the dump really holds the state, since two
    // empty dumps would be equal too.
    EXPECT_NE(one.find("position = 2"), std::string::npos);
}

TEST(ListPools, PassLongStorageOnAndKeepTheItems) {
    ListPool<SizedList<int>> pool;
    const auto fill = [&](SizedList<int>& list) {
        for (int i = 0; i < 100; ++i) {
            // May exchange the storage for a longer one, so the items are compared at the end to
            // see that they moved along.
            pool.MakeRoom(list, 1);
            ASSERT_GT(list.Capacity(), i);
            list.Add(i);
        }
        for (int i = 0; i < 100; ++i) ASSERT_EQ(list[i], i);
    };
    SizedList<int> first, second;
    fill(first);
    const int* const storage = first.GetBackingList();
    pool.Return(first);
    EXPECT_TRUE(first.IsEmpty());
    // Growing to the same length leads the second list to the very storage that the first gave
    // back.
    fill(second);
    EXPECT_EQ(second.GetBackingList(), storage);
}

}  // namespace
}  // namespace simulation
