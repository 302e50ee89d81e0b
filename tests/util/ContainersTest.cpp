/*
 * Small utilities are driven through short scripts whose results can be worked out by hand. The
 * map is compared with a plain vector that undergoes the same changes, the cache and the per-frame
 * list count how often they compute, and the scope guards are left by an exception. The tests
 * share no state, so their order doesn't matter.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>
#include <string>

#include "util/Cache.h"
#include "util/LockList.h"
#include "util/Optional.h"
#include "util/OrderedMap.h"
#include "util/Scope.h"
#include "util/Sequences.h"
#include "util/Text.h"
#include "util/Vectors.h"
#include "util/WeightedGroup.h"

namespace util {
namespace {

using testing::ElementsAre;

TEST(OrderedMap, KeepsTheOrderOfItsKeysThroughAnyChanges) {
    std::mt19937 random(3);
    OrderedMap<Text, int> map;
    // The vector is the model: erasing and appending keep the order of insertion, which the map
    // must show through At after each step.
    std::vector<std::pair<std::string, int>> expected;
    for (int step = 0; step < 3000; ++step) {
        const std::string key = "key" + std::to_string(random() % 60);
        const auto place =
            std::find_if(expected.begin(), expected.end(), [&](const auto& entry) { return entry.first == key; });
        const bool isThere = place != expected.end();
        if (random() % 2) {
            EXPECT_EQ(map.Remove(key), isThere);
            if (isThere) expected.erase(place);
        } else if (isThere) {
            // A refused Add must leave the old value alone; a stored -1 would show up in a later
            // comparison if the next line didn't write over it at once.
            EXPECT_FALSE(map.Add(key, -1));
            map[key] = place->second = step;
        } else {
            EXPECT_TRUE(map.Add(key, step));
            expected.push_back({key, step});
        }
        if (step % 500 == 499) {  // empty it now and then
            map.Clear();
            expected.clear();
        }
        ASSERT_EQ(map.Count(), expected.size());
        for (int i = 0; i < map.Count(); ++i) {
            ASSERT_EQ(map.At(i).key, expected[i].first);
            ASSERT_EQ(*map.Find(map.At(i).key), expected[i].second);
        }
    }
}

TEST(Cache, ComputesOnDemandAndInvalidatesWhatDependsOnIt) {
    std::string log;
    int computed = 0;
    Cache<int> a([&] { return ++computed; });
    {
        Cache<int> b([&] { return a.GetValue() * 10; });
        // The call is made on the cache that depends: from here on, invalidating a also
        // invalidates b.
        b.AddDependant(a);
        b.onInvalidate.Add([&](int old) { log += "b was " + std::to_string(old) + ";"; });
        // Nothing has been computed yet, so this calls no handler, and the log later starts with
        // the value 10.
        a.Invalidate();
        EXPECT_EQ(b.GetValue(), 10);
        EXPECT_EQ(b.GetValue(), 10);
        EXPECT_EQ(computed, 1);
        a.Invalidate();
        // The second call in a row finds b without a value, so the handler isn't called again.
        a.Invalidate();
        EXPECT_EQ(log, "b was 10;");
        EXPECT_EQ(b.GetValue(), 20);
    }
    a.Invalidate();  // nobody depends on it any more
    // The count goes from 2 to 3: b has been destroyed, and a computes once more on its own.
    EXPECT_EQ(a.GetValue(), 3);

    Cache<int> failing([]() -> int { throw std::runtime_error("no"); });
    EXPECT_THROW(failing.GetValue(), std::runtime_error);
    // A failure isn't kept as a value: asking again runs the function again and throws again.
    EXPECT_THROW(failing.GetValue(), std::runtime_error);
}

TEST(Optional, ReadsAsTheEmptyValueWhenUnset) {
    EXPECT_EQ(Optional<int>(5), 5);
    EXPECT_EQ(Optional<int>::Invalid, 0);
    EXPECT_EQ(Optional<Vector3>().Unwrap(), Vector3::zero);
}

TEST(WeightedGroup, PicksByShare) {
    WeightedGroup<char> group;
    group.Add('a', 1);
    EXPECT_EQ(group.Get(0.7f), 'a');
    group.Add('b', 3);
    const struct {
        float selector;
        char target;
    } cases[] = {{-1, 'a'}, {0.25f, 'a'}, {0.26f, 'b'}, {2, 'b'}};
    // The weights 1 and 3 add up to 4, so 'a' owns the selectors up to 1/4, with 0.25 itself
    // included, and 'b' the rest. Selectors below 0 or above 1 fall to the first or the last
    // entry.
    for (const auto& c : cases) EXPECT_EQ(group.Get(c.selector), c.target) << c.selector;

    WeightedGroup<char> weightless;
    weightless.Add('a', 0);
    weightless.Add('b', 0);
    weightless.Add('c', 0);
    EXPECT_EQ(weightless.Get(0), 'a');
    // With a total of 0 a selector above 0 lies past each share and ends at the last entry.
    EXPECT_EQ(weightless.Get(0.1f), 'c');
}

TEST(Sequences, FilterJoinAndReplay) {
    LockList<int> list;
    list.AddRange({1, 2, 3, 4});
    std::vector<int> seen;
    for (int i : WhereStruct(list, [](int i) { return i % 2 == 0; })) seen.push_back(i);
    EXPECT_THAT(seen, ElementsAre(2, 4));
    // The walk through the filter locks the list, and its end must release that lock.
    EXPECT_FALSE(list.IsLocked());

    const std::vector<SizedList<int>> parts{{}, {1, 2}, {}, {3}, {}};
    const auto joined = SelectManyConcat(parts, [](const SizedList<int>& part) { return part.Items(); });
    // The joined sequence is walked twice, since a second walk has to start again from the first
    // part and skip the empty ones.
    for (int round = 0; round < 2; ++round) {
        seen.clear();
        for (int i : joined) seen.push_back(i);
        EXPECT_THAT(seen, ElementsAre(1, 2, 3));
    }

    int tick = 7, collected = 0;
    // The list is collected again when the tick differs from that of the last collection. The old
    // items go first, so tick 8 gives {2} and not {1, 2}.
    CachedEnumerableFrame<int> cached(tick, [&](SizedList<int>& to) { to.Add(++collected); });
    EXPECT_THAT(cached.Items(), ElementsAre(1));
    EXPECT_THAT(cached.Items(), ElementsAre(1));
    ++tick;
    EXPECT_THAT(cached.Items(), ElementsAre(2));
    cached.ClearCache();
    EXPECT_THAT(cached.Items(), ElementsAre(3));
}

TEST(Scope, UndoesWhatItDidHoweverTheBlockEnds) {
    int depth = 0, exits = 0;
    bool flag = false;
    LockList<int> list;
    try {
        const Nested nested(depth);
        const ScopedValue value(flag, true);
        const ScopedLock lock(list);
        const OnScopeExit exit([&] { ++exits; });
        EXPECT_TRUE(depth == 1 && flag && list.IsLocked());
        // The throw destroys the four guards in reverse order before the handler is entered, so
        // the check below sees their work undone.
        throw 1;
    } catch (int) {}
    EXPECT_TRUE(depth == 0 && !flag && !list.IsLocked() && exits == 1);
}

}  // namespace
}  // namespace util
