/*
 * Lists are changed step by step and written out as short strings of letters to compare. The plain
 * list is tested for what stays in its storage after removals and for what a walk sees while the
 * list changes. Sorting is measured against a slow reference that defines the order of equals. For
 * the list with a lock, changes made while it is locked wait until the last unlock, and the table
 * at the end fixes what their indices then refer to.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "util/LockList.h"
#include "util/SizedList.h"
#include "util/SortedSizedList.h"
#include "util/Vectors.h"

namespace util {
namespace {

using testing::ElementsAre;

using Letters = SizedList<char>;

std::string Text(const Letters& list) { return {list.begin(), list.end()}; }
std::string Text(const LockList<char>& list) {
    std::string text;
    // The walk takes a lock of its own and releases it, so a list that was already locked stays
    // locked.
    for (char c : list) text += c;
    return text;
}

TEST(SizedList, RemovingLeavesStaleSlotsReadableAndUnfound) {
    Letters list{'a', 'b', 'c', 'd', 'e'};
    EXPECT_EQ(list.Capacity(), 8);
    list.SwapRemoveAt(0);
    // The last item moves into the gap, so 'e' now stands first, while RemoveAt below keeps the
    // order.
    EXPECT_EQ(Text(list), "ebcd");
    list.RemoveAt(1);
    EXPECT_EQ(Text(list), "ecd");
    EXPECT_EQ(list.Pop(), 'd');
    list.SwapRemoveAt(1);
    EXPECT_EQ(Text(list), "e");
    // The count is 1, but slot 1 still holds its old item: indexing reads past the count, whereas
    // searches stop at it.
    EXPECT_EQ(list[1], 'c');
    EXPECT_FALSE(list.Contains('c'));
    EXPECT_FALSE(list.Remove('c'));
    EXPECT_TRUE(list.Remove('e'));
    EXPECT_EQ(list[0], 'e');
    list.Reset();
    // Reset clears the slots themselves, not just the count.
    EXPECT_EQ(list[0], '\0');
}

TEST(SizedList, RemovesSeveralInOnePass) {
    const struct {
        SizedList<int> indices;
        const char* rest;
    } cases[] = {{{}, "abcde"}, {{1, 3}, "ace"}, {{0}, "bcde"}, {{3, 4}, "abc"}, {{0, 1, 2, 3, 4}, ""}};
    for (const auto& c : cases) {
        Letters list{'a', 'b', 'c', 'd', 'e'};
        // The indices are ascending and refer to the list before the call: {1, 3} takes 'b' and
        // 'd', not 'b' and 'e'.
        list.RemoveAt(c.indices);
        EXPECT_EQ(Text(list), c.rest);
    }
}

TEST(SizedList, InsertsARange) {
    const struct {
        int index;
        const char* result;
    } cases[] = {{0, "xyzabc"}, {1, "axyzbc"}, {2, "abxyzc"}, {3, "abcxyz"}, {9, "abcxyz"}};
    for (const auto& c : cases) {
        Letters list{'a', 'b', 'c'};
        // An index beyond the end, such as 9, appends.
        list.InsertRange(c.index, {'x', 'y', 'z'});
        EXPECT_EQ(Text(list), c.result);
    }
}

TEST(SizedList, IsCopiedIntoTheMiddleOfAnArray) {
    std::string array = "......";
    Letters{'a', 'b', 'c'}.CopyTo(array, 2);
    EXPECT_EQ(array, "..abc.");
}

TEST(SizedList, AWalkKeepsItsNumberOfVisitsAndReadsLiveSlots) {
    Letters list{'a', 'b', 'c'};
    std::string seen;
    for (char c : list) {
        seen += c;
        // The number of visits is fixed when the walk begins, but each item is read from the
        // current storage, so growth in between does no harm.
        for (int i = 0; i < 10; ++i) list.Add('x');  // moves the storage as well
    }
    EXPECT_EQ(seen, "abc");

    list = {'a', 'b', 'c'};
    seen.clear();
    for (char c : list) {
        if (seen.empty()) list.RemoveAt(0);
        seen += c;
    }
    // After 'a' is removed the slots hold b, c and a stale c. The walk goes on at slot 1, so it
    // misses 'b' and reads 'c' twice.
    EXPECT_EQ(seen, "acc");
}

TEST(SizedList, AssigningKeepsTheStorage) {
    Letters list{'a', 'b', 'c', 'd', 'e'};
    const char* storage = list.GetBackingList();
    const Letters fresh;
    list = fresh;
    EXPECT_TRUE(list.IsEmpty());
    // Even assigning a temporary must not swap in its storage, or the pointer compared below would
    // change.
    list = Letters();
    list.AddRange({'x', 'y'});
    EXPECT_EQ(list.GetBackingList(), storage);
    EXPECT_EQ(Text(list), "xy");
}

TEST(SizedList, ThePoolReturnsTheLastList) {
    Letters* list = Letters::NewFromPool();
    list->Add('a');
    Letters::ReturnToPool(list);
    // The list returned last is handed out first, and it comes back empty.
    EXPECT_EQ(Letters::NewFromPool(), list);
    EXPECT_TRUE(list->IsEmpty());
    Letters::ReturnToPool(list);
}

TEST(SizedList, LooksForExactlyThisItemWhereEqualityIsTolerant) {
    const Vector3 one{1, 0, 0}, near{1, 1e-30f, 0};
    ASSERT_EQ(one, near);
    const SizedList<Vector3> list{one, near};
    // The two vectors compare as equal, so a search with == would stop at index 0.
    EXPECT_EQ(list.IndexOf(near), 1);
}

// The rule the order of targets rests on, to the letter: neighbours change places until a pass changes none.
template <class Comparison>
void SortByExchange(std::vector<int>& items, Comparison comparison) {
    for (bool changed = true; changed;) {
        changed = false;
        for (std::size_t i = 0; i + 1 < items.size(); ++i) {
            // Equal items (0) are not exchanged and keep their order; the loop ends only if the
            // comparison never asks for both orders of a pair.
            if (comparison(items[i], items[i + 1]) < 1) continue;
            std::swap(items[i], items[i + 1]);
            changed = true;
        }
    }
}

TEST(SizedList, SortingGivesWhatExchangingNeighboursGives) {
    std::mt19937 random(7);
    for (int size : {0, 1, 2, 5, 12, 13, 14, 40, 101}) {
        for (int round = 0; round < 20; ++round) {
            std::vector<int> expected;
            SizedList<int> list;
            // The thousands are the key and the rest is the position at the start, so any change
            // of order among equal keys is visible.
            for (int i = 0; i < size; ++i) expected.push_back(static_cast<int>(random() % 10) * 1000 + i);
            list.AddRange(expected);
            // Larger keys come first, and 3005 and 3012 count as equal.
            const auto byKey = [](int a, int b) { return b / 1000 - a / 1000; };
            SortByExchange(expected, byKey);
            list.Sort(byKey);
            EXPECT_THAT(list, testing::ElementsAreArray(expected));
        }
    }
}

struct Buff {
    int priority;
    char name;
};

TEST(SortedSizedList, AnEqualGoesBeforeTheOneTheSearchMeets) {
    SortedSizedList<Buff> list([](Buff a, Buff b) {
        return a.priority < b.priority ? 1 : a.priority > b.priority ? -1 : 0;
    });
    const auto names = [&] {
        std::string text;
        for (const Buff& buff : list) text += buff.name;
        return text;
    };
    // The search looks first at the item at count / 2 and inserts before it if equal. B goes
    // before A, C before A, D before C and E before C, which gives BDECA.
    for (char name : {'A', 'B', 'C', 'D', 'E'}) list.Add({1, name});
    EXPECT_EQ(names(), "BDECA");
    list.Add({5, 'x'});
    list.Add({0, 'z'});
    list.Add({3, 'y'});
    EXPECT_EQ(names(), "xyBDECAz");
    // An equal goes before 'y' but never crosses into another priority.
    list.Add({3, 'w'});
    EXPECT_EQ(names(), "xwyBDECAz");
}

TEST(LockList, ChangesWaitForTheLastUnlock) {
    LockList<char> list;
    list.AddRange({'a', 'b'});
    {
        const auto lock = list.GetDisposableLock();
        {
            const auto inner = list.GetDisposableLock();
            list.Add('c');
            list.RemoveAt(0);
        }
        // The inner lock is gone, but the outer one still holds both changes back.
        EXPECT_FALSE(list.Contains('c'));
        EXPECT_EQ(lock.count, 2);
        EXPECT_EQ(lock.list[0], 'a');
    }
    // The changes are applied in the order they were made: "abc" first, then without its first
    // item.
    EXPECT_EQ(Text(list), "bc");
}

TEST(LockList, AWalkMayRemoveWhatItVisits) {
    LockList<char> list;
    list.AddRange({'a', 'b', 'c'});
    std::string seen;
    for (char c : list) {
        seen += c;
        // The walk locks the list, so the removals and additions wait for its end and each item is
        // visited once.
        list.Remove(c);
        list.Add('x');
    }
    EXPECT_EQ(seen, "abc");
    EXPECT_EQ(Text(list), "xxx");
    for (char c : list) {
        if (c == 'x') break;
    }
    // Leaving a walk early must release its lock as well.
    EXPECT_FALSE(list.IsLocked());
}

TEST(LockList, WaitingRemovalsKeepPointingAtTheirItems) {
    using List = LockList<char>;
    const struct {
        const char* name;
        void (*change)(List&);
        const char* result;
    } cases[] = {
        {"in order",
         [](List& l) {
             // Indices mean positions as they were under the lock: 3 is still 'd', though by then
             // it has moved to 2.
             l.RemoveAt(1);
             l.RemoveAt(3);
         },
         "ac"},
        {"the same twice",
         [](List& l) {
             l.RemoveAt(1);
             // The item is gone already, so the second removal does nothing and 'c' is spared.
             l.RemoveAt(1);
         },
         "acd"},
        {"the last takes the place of a swapped one",
         [](List& l) {
             l.SwapRemoveAt(0);
             // 'd' has moved to the front by now. It is found there, and 'c' fills its place.
             l.SwapRemoveAt(3);
         },
         "cb"},
        {"a swap moves nothing else",
         [](List& l) {
             l.SwapRemoveAt(0);
             l.RemoveAt(2);
         },
         "db"},
        {"several, then one",
         [](List& l) {
             l.RemoveAt({0, 1});
             // Index 2 means 'c', which stands first once 'a' and 'b' are gone.
             l.RemoveAt(2);
         },
         "d"},
        {"a swap, then several",
         [](List& l) {
             l.SwapRemoveAt(1);
             // The swap leaves "adc", where 'a' and 'd' are then removed although 'd' has moved to
             // 1.
             l.RemoveAt({0, 3});
         },
         "c"},
        {"by item, then by index",
         [](List& l) {
             l.Remove('a');
             l.RemoveAt(1);
             l.Remove('z');
         },
         "cd"},
        {"nothing is left of the old items",
         [](List& l) {
             l.Clear();
             l.RemoveAt(0);
             l.Add('x');
         },
         "x"},
        {"an added item",
         [](List& l) {
             l.Add('e');
             l.RemoveAt(0);
             // Index 4 is the place the added item would have had behind the four old ones.
             l.RemoveAt(4);
         },
         "bcd"},
    };
    for (const auto& c : cases) {
        List list;
        list.AddRange({'a', 'b', 'c', 'd'});
        list.Lock();
        c.change(list);
        EXPECT_EQ(Text(list), "abcd") << c.name;
        list.Unlock();
        EXPECT_EQ(Text(list), c.result) << c.name;
    }
}

}  // namespace
}  // namespace util
