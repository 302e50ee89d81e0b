/*
 * Tests how an object collects mutators and derives its current definition from them, using a
 * model with a single number. Change is the mutator, Thing the object that carries it, and the
 * fixture supplies a simulation whose ticks make timed mutators run out. The tests go through the
 * order of application, reuse of finished definitions, limits between mutators, durations,
 * refreshing, removal from within a removal, lookup by id and the handling of filters.
 */
#include <gtest/gtest.h>

#include "models/core/Describe.h"
#include "models/game/GameModel.h"
#include "simulation/match/Simulation.h"

namespace simulation {
namespace {

class ThingModel final : public Model {
public:
    DEFINITION(ThingModel, Model)
    float value;
};
DEFINE_MODEL(ThingModel, "Tests") {
    f.Runs();
    FIELDS(value);
}

// Adds first and multiplies afterwards, so the order of two changes can be read from the result:
// from 1, adding 10 and then doubling gives 22, the other way round 12.
class Change final : public BehaviorMutatorWithFilters {
public:
    DEFINITION(Change, BehaviorMutatorWithFilters)
    float add, times;
    // Returns whether the value really changed. The cast is unchecked, so a Change may be applied
    // to nothing but a ThingModel.
    bool Mutate(const Model&, Model& model) override {
        auto& value = static_cast<ThingModel&>(model).value;
        const float before = value;
        // The effectScale of the first filter takes the place of times and is not multiplied with
        // it. Without filters, or with an empty list, times is used.
        value = (value + add) * (filters && !filters->empty() ? (*filters)[0].effectScale : times);
        return value != before;
    }
};
DEFINE_MODEL(Change, "Tests") { FIELDS(add, times); }

// Lets a test steer the hooks of Mutable: bends are the filters handed to an arriving mutator,
// refuses turns it away, and onRemoved runs whenever one is taken out.
class Thing final : public Mutable {
public:
    RUNS(Thing, Mutable, ThingModel)
    std::vector<BehaviorMutatorFilter> bends;
    bool refuses = false;
    std::string removed;
    Delegate<void(Thing&)> onRemoved;
    float Value() const { return Definition().value; }

protected:
    bool FilterMutation(const BehaviorMutator&, std::vector<BehaviorMutatorFilter>& filters) override {
        filters.insert(filters.end(), bends.begin(), bends.end());
        return !refuses;
    }
    void RemovedMutator(BehaviorMutator& mutator) override {
        // The callback runs before the id is written down, so removals that it causes itself
        // appear earlier in the text.
        if (onRemoved) onRemoved(*this);
        removed += mutator.id.View();
    }
};
SIMULATION_CLASS(Thing)

class Mutables : public testing::Test {
protected:
    Mutables() { sim.Initialise(*Make<GameModel>("Game"), 1, 0); }

    // All things start from the same definition object, which is what lets a test compare their
    // models by address.
    Thing& NewThing() { return static_cast<Thing&>(*sim.factory.Create<Entity>().AddBehaviorFromModel(*definition)); }
    static Ref<Change> Adds(float add, const char* id, int priority = 0, bool isUnique = false,
                            bool lastAppliesFirst = false) {
        return MakeMutator<Change>([&](Change& m) {
            m.add = add;
            // The factor has to be 1, so that a mutator that only adds leaves the sum as it is.
            m.times = 1;
            m.Initialise(id, isUnique, priority, lastAppliesFirst);
        });
    }
    static Ref<Change> Times(float times, const char* id, int priority = 0) {
        const Ref<Change> made = Adds(0, id, priority);
        made->times = times;
        return made;
    }
    static std::string Ids(const Thing& thing) {
        std::string ids;
        for (const TimedMutator* held : thing.GetMutators()) ids += held->mutator->id.View();
        return ids;
    }
    // Counts the ticks until the list is empty, or gives -1 if something is left after the limit.
    // A mutator that stays for good therefore shows as -1.
    int TicksUntilGone(Thing& thing, int limit = 200) {
        for (int tick = 0; tick < limit; ++tick) {
            if (thing.GetMutators().IsEmpty()) return tick;
            sim.Simulate();
        }
        return -1;
    }

    Simulation sim;
    Ref<ThingModel> definition = Make<ThingModel>("thing", [](ThingModel& m) { m.value = 1; });
};

TEST_F(Mutables, ApplyTheHighestPriorityFirst) {
    const Ref<Change> add = Adds(10, "a", 10), twice = Times(2, "t", 5);
    Thing& one = NewThing();
    one.AddMutator(*add, {});
    one.AddMutator(*twice, {});
    Thing& other = NewThing();
    other.AddMutator(*twice, {});
    other.AddMutator(*add, {});
    EXPECT_EQ(one.Value(), 22);
    EXPECT_EQ(one.model, other.model);  // remembered: the very same definition

    // Where an equal priority goes decides which of several unique ones acts.
    Thing& equals = NewThing();
    for (const char* id : {"1", "2", "3", "4", "5"}) equals.AddMutator(*Adds(1, id), {});
    // Each newcomer lands at index Count / 2 among its equals: 1, then 21, 231, 2431 and 24531. It
    // is neither the order of arrival nor its reverse.
    EXPECT_EQ(Ids(equals), "24531");

    one.RemoveMutator(*add);
    EXPECT_EQ(one.Value(), 2);
    one.RemoveAllMutators();
    EXPECT_EQ(one.model, definition);
    EXPECT_EQ(one.removed, "at");

    // The clone has the same content but another address. The thing must keep the object it
    // already has.
    one.UpdateModelIfDifferent(*Clone(*definition));
    EXPECT_EQ(one.model, definition);  // not its equal
}

TEST_F(Mutables, RememberWhatABuffMadeForAWhileAfterItIsGone) {
    const Ref<Change> potion = Adds(1, "potion");
    Thing& thing = NewThing();
    // Removes before it waits, so the seconds count from the moment the buff is gone. The wait is
    // 600 ticks for 10 seconds and 1800 for 30.
    const auto comesAgainAfter = [&](int seconds) {
        thing.RemoveAllMutators();
        for (int tick = 0; tick < 60 * seconds; ++tick) sim.Simulate();
        thing.AddMutator(*potion, {});
        return thing.model;
    };
    // Holding this reference keeps the first definition alive, so a newly made one cannot turn up
    // at the same address.
    const Ref<Model> first = comesAgainAfter(0);
    EXPECT_EQ(comesAgainAfter(10), first);
    EXPECT_NE(comesAgainAfter(30), first);
}

TEST_F(Mutables, LetOneOfAUniqueIdAct) {
    Thing& thing = NewThing();
    for (const float add : {1.0f, 2.0f, 4.0f}) thing.AddMutator(*Adds(add, "same", 0, true), {});
    // Read from the list, because equals do not stand in the order of their arrival. All three are
    // kept, but only the one in front acts, or the one at the back with lastAppliesFirst.
    const float first = static_cast<const Change&>(*thing.GetMutators()[0]->mutator).add;
    EXPECT_EQ(thing.GetMutators().Count(), 3);
    EXPECT_EQ(thing.Value(), 1 + first);

    Thing& last = NewThing();
    for (const float add : {1.0f, 2.0f, 4.0f}) last.AddMutator(*Adds(add, "same", 0, true, true), {});
    EXPECT_EQ(last.Value(), 1 + static_cast<const Change&>(*last.GetMutators()[2]->mutator).add);

    const Ref<Change> exclusive = Adds(1, "same");
    // An exclusive mutator is not taken in while its id is already present, so the count stays at
    // 3.
    exclusive->isExclusiveInMutationList = true;
    thing.AddMutator(*exclusive, {});
    EXPECT_EQ(thing.GetMutators().Count(), 3);

    // Priority -1 puts it behind the others. The exclusion looks at what already acts before it,
    // so 100 is held but not added.
    const Ref<Change> excluded = Adds(100, "x", -1);
    excluded->AddExclusionIfAlreadyApplied("same");
    thing.AddMutator(*excluded, {});
    EXPECT_EQ(thing.Value(), 1 + first);
}

// The rule in plain form, which looks along the whole list for each mutator.
std::vector<Ref<BehaviorMutator>> ThoseThatAct(const SortedSizedList<TimedMutator*>& list) {
    std::vector<Ref<BehaviorMutator>> acting;
    for (int i = 0; i < list.Count(); ++i) {
        const Ref<BehaviorMutator>& next = list[i]->mutator;
        bool acts = true;
        // An exclusion heeds only mutators that stand earlier and act themselves. One that was
        // held back excludes nobody.
        for (const Text excluding : next->excludeIfApplied)
            for (const Ref<BehaviorMutator>& earlier : acting) acts &= !(earlier->id == excluding);
        for (const MutationLimiter& limit : next->limiters) {
            int rivals = 0;
            // Rivals are counted whether they act or not, ahead of this one or, with
            // lastAppliesFirst, behind it. Three of one id with a count of 1 have 0, 1 and 2
            // rivals ahead, so the first alone acts.
            for (int j = 0; j < list.Count(); ++j)
                rivals += (limit.lastAppliesFirst ? j > i : j < i) && list[j]->mutator->id == limit.id;
            acts &= rivals < limit.count;
        }
        if (acts) acting.push_back(next);
    }
    return acting;
}

TEST_F(Mutables, AreKeptBackInLongListsAsByThePlainRule) {
    const char* const ids[] = {"a", "b", "c", "d", "e", "f", "g", "h", "i"};
    // A fixed seed makes a failing list come up again in the next run. The upper bound of Next is
    // exclusive, as the index into ids requires.
    MatchRandom random(5);
    const auto anyId = [&] { return ids[random.Next(0, std::size(ids))]; };
    for (int list = 0; list < 20; ++list) {
        Thing& thing = NewThing();
        for (int length = 1; length <= 40; ++length) {
            const Ref<Change> change = Adds(1, anyId(), random.Next(0, 3));
            // Draws none, one or two limits. The last one is on the mutator's own id, a second one
            // on any id.
            for (int limits = random.Next(0, 3); limits > 0; --limits)
                change->limiters.push_back(
                    {limits == 1 ? change->id : anyId(), random.Next(1, 4), random.Next(0, 2) == 0});
            if (random.Next(0, 4) == 0) change->AddExclusionIfAlreadyApplied(anyId());
            thing.AddMutator(*change, {});
            // Compared after each addition, so a failure stops at the shortest list that shows it.
            ASSERT_TRUE(std::ranges::equal(thing.MutatedWith(), ThoseThatAct(thing.GetMutators()))) << Ids(thing);
        }
    }
}

TEST_F(Mutables, StayAsLongAsFiltersLeaveThem) {
    struct Case {
        int time;
        float durationScale;
        int ticks;  // -1 for good
    };
    // Scales can shorten but not lengthen: 100 becomes 50 at 0.5 and stays 100 at 1.5. The result
    // is at least one tick, and shortening one that would stay for good leaves it a single tick.
    for (const Case& c : {Case{100, 0.5f, 50}, {100, 1.5f, 100}, {1, 0.5f, 1}, {0, 1, 1}, {-1, 1, -1}, {-1, 0.5f, 1}}) {
        Thing& thing = NewThing();
        // The second filter lacks modifyDurationScale, so its 0.9 must be ignored. Otherwise the
        // first case would end at 45 instead of 50.
        thing.bends = {{.durationScale = c.durationScale, .modifyDurationScale = true}, {.durationScale = 0.9f}};
        thing.AddMutator(*Adds(1, "a"), {.time = c.time});
        EXPECT_EQ(TicksUntilGone(thing), c.ticks) << c.time << " x " << c.durationScale;
    }
    Thing& immune = NewThing();
    immune.bends = {{.preventMutation = true}};
    immune.AddMutator(*Adds(1, "a"), {});
    // Cleared so that the second attempt is turned away by FilterMutation returning false, and not
    // by the filter again.
    immune.bends.clear();
    immune.refuses = true;
    immune.AddMutator(*Adds(1, "a"), {});
    EXPECT_TRUE(immune.GetMutators().IsEmpty());
}

TEST_F(Mutables, CountDownOnlyTheTimeThatConcernsThem) {
    const Ref<Change> unique = Adds(1, "u", 0, true);
    Thing& thing = NewThing();
    thing.AddMutator(*Adds(1, "round"), {.time = 2, .useRoundTime = true});
    // Simulate alone does not move the round clock here, so these ticks leave a mutator on round
    // time untouched. The test advances that clock by hand, and the second step ends it.
    for (int i = 0; i < 5; ++i) sim.Simulate();
    EXPECT_EQ(Ids(thing), "round");
    ++sim.roundTime.elapsed;
    sim.Simulate();
    sim.Simulate();
    EXPECT_EQ(Ids(thing), "round");
    ++sim.roundTime.elapsed;
    sim.Simulate();
    EXPECT_EQ(Ids(thing), "");

    // The one in front acts, the other waits for its turn.
    thing.AddMutator(*unique, {.time = 3, .onlyTimeoutWhenActive = true});
    // Priority 1 puts this one in front, so it acts first for its 4 ticks and the other then runs
    // its full 3. If both ran down together, the list would be empty after 4.
    thing.AddMutator(*Adds(5, "u", 1, true), {.time = 4, .onlyTimeoutWhenActive = true});
    EXPECT_EQ(thing.Value(), 6);
    EXPECT_EQ(TicksUntilGone(thing), 4 + 3);
}

TEST_F(Mutables, RefreshInsteadOfStacking) {
    const Ref<Change> change = Adds(1, "a");
    Thing& thing = NewThing();
    thing.AddMutator(*change, {.time = 60, .cascadeMutators = true});
    for (int i = 0; i < 50; ++i) sim.Simulate();
    thing.AddMutator(*change, {.time = 5, .cascadeMutators = true});
    // removeAt holds the ticks still to go, here 60 - 50 = 10. A refresh of 5 is shorter than that
    // and changes nothing, while the 20 below is longer and sets the mutator back to its first 60.
    EXPECT_EQ(thing.GetTimedMutator("a")->removeAt, 10);
    thing.AddMutator(*change, {.time = 20, .cascadeMutators = true});
    EXPECT_EQ(thing.GetTimedMutator("a")->removeAt, 60);  // its own time, not the new one
    EXPECT_EQ(thing.GetMutators().Count(), 1);

    Thing& child = NewThing();
    const Ref<Change> own = Adds(1, "own");
    own->dontCopy = true;
    thing.AddMutator(*own, {});
    child.CopyMutatorsFrom(thing);
    EXPECT_EQ(Ids(child), "a");
    EXPECT_EQ(child.GetTimedMutator("a")->removeAt, 60);
    // The copy runs on round time although the mutator it was taken from was added without it.
    EXPECT_TRUE(child.GetTimedMutator("a")->useRoundTime);
}

// What an object does when it hears of a removal: the mutators at hand are taken out once, and no other in their place.
TEST_F(Mutables, MayChangeWhileTheyAreRemoved) {
    Thing& thing = NewThing();
    for (const char* id : {"a", "b", "a"}) thing.AddMutator(*Adds(1, id), {});
    thing.onRemoved = [](Thing& t) {
        t.RemoveMutatorsById("a");
        t.RemoveMutatorsById("b");
        if (!t.GetMutator("c")) t.AddMutator(*Adds(1, "c"), {});
    };
    // Taking out the first a makes the callback remove the second, and that in turn removes b,
    // whose callback adds c. The ids are written as the calls return, b, a, a, and c is left alone
    // because it was not there at the start.
    thing.RemoveMutatorsById("a");
    EXPECT_EQ(thing.removed, "baa");
    EXPECT_EQ(Ids(thing), "c");

    // Here the object is destroyed while its last removal is still under way.
    thing.onRemoved = [](Thing& t) { t.Destroy(); };
    thing.RemoveAllMutators();
    EXPECT_TRUE(thing.GetMutators().IsEmpty());
}

TEST_F(Mutables, AreFoundByTheirIdAndItsFirstParts) {
    Thing& thing = NewThing();
    thing.AddMutator(*Adds(1, "Stun:Weak:Long"), {});
    // Ids are split at the colons and match by whole leading parts, so Long alone finds nothing.
    for (const char* id : {"Stun:Weak:Long", "Stun", "Stun:Weak"}) EXPECT_TRUE(thing.IsMutatedBy(id)) << id;
    EXPECT_FALSE(thing.IsMutatedBy("Long"));
    EXPECT_FALSE(thing.GetMutator("Stun"));
    // Removal by id, like GetMutator, wants the complete id, so this takes nothing out. The calls
    // by key look for a piece of text anywhere, even across a colon as in k:L.
    thing.RemoveMutatorsById("Stun");
    EXPECT_TRUE(thing.GetMutatorByKey("Weak"));
    thing.RemoveMutatorsByKey("k:L");
    EXPECT_TRUE(thing.GetMutators().IsEmpty());
}

// The mutator belongs to the game data, the filters to a unit that is soon somebody else.
TEST_F(Mutables, DoNotLeaveTheirFiltersToOthers) {
    const Ref<Change> change = Times(3, "slow");
    Thing& bent = NewThing();
    bent.bends = {{.effectScale = 0.5f, .modifyEffectScale = true}};
    bent.AddMutator(*change, {});
    // The effectScale replaces the factor 3, so 1 becomes 0.5.
    EXPECT_EQ(bent.Value(), 0.5f);

    Thing& plain = NewThing();
    // Another root definition keeps a result remembered from the first thing from being reused, so
    // the change has to be worked out anew: 2 * 3 = 6. Filters left on the shared mutator would
    // give 2 * 0.5 = 1.
    plain.UpdateRootModel(*Make<ThingModel>("other", [](ThingModel& m) { m.value = 2; }));
    plain.AddMutator(*change, {});
    EXPECT_EQ(plain.Value(), 6);
}

}  // namespace
}  // namespace simulation
