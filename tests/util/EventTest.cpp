/*
 * Handlers write a letter into a log, and the log then shows which were called and in what order.
 * Most of the cases change or destroy the event from inside a handler, where the raise in progress
 * must carry on. Others count living subscribers to see when a handler lets go of what it owns, or
 * copy events and delegates and use both sides.
 */
#include "util/Event.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>

namespace util {
namespace {

struct Listener {
    std::string* log;
    char name;
    void Hear(int value) { *log += name + std::to_string(value); }
};

TEST(Event, CallsInOrderAndRemovesTheFirstEqualHandler) {
    std::string log;
    Listener a{&log, 'a'}, b{&log, 'b'};
    Event<int> event;
    event.Add<&Listener::Hear>(&a);
    event.Add<&Listener::Hear>(&b);
    event.Add<&Listener::Hear>(&a);
    event.Raise(1);
    EXPECT_EQ(log, "a1b1a1");
    // The handlers are a, b, a. The first equal one goes, so the next raise calls b before the
    // remaining a.
    EXPECT_TRUE(event.Remove<&Listener::Hear>(&a));
    log.clear();
    event.Raise(2);
    EXPECT_EQ(log, "b2a2");
    EXPECT_TRUE(event.Remove<&Listener::Hear>(&a));
    EXPECT_FALSE(event.Remove<&Listener::Hear>(&a));
}

TEST(Event, ChangesCountFromTheNextRaiseOn) {
    std::string log;
    Listener b{&log, 'b'}, added{&log, 'n'};
    Event<int> event;
    event.Add([&](int value) {
        log += 'a';
        event.Remove<&Listener::Hear>(&b);
        // The test for 1 keeps the inner raise from adding handlers or raising again without end.
        for (int i = 0; i < 20 && value == 1; ++i) event.Add<&Listener::Hear>(&added);
        if (value == 1) event.Raise(2);  // sees the changes, the raise around it does not
    });
    event.Add<&Listener::Hear>(&b);
    event.Raise(1);
    std::string inner = "a";
    for (int i = 0; i < 20; ++i) inner += "n2";
    // The inner raise calls 'a' and the twenty new handlers, then the outer one goes on to b,
    // which is removed already but was there when it began.
    EXPECT_EQ(log, "a" + inner + "b1");
    EXPECT_EQ(event.Count(), 21);
}

TEST(Event, ADroppedConnectionIsSilentAtOnce) {
    std::string log;
    Event<> event;
    Connection second;
    const Connection first = event.Connect([&] {
        log += '1';
        // Unlike Remove, dropping a connection takes effect within the current raise: '2' is
        // skipped although its turn is still to come.
        second = {};
    });
    second = event.Connect([&] { log += '2'; });
    event.Add([&] { log += '3'; });
    event.Raise();
    EXPECT_EQ(log, "13");
    EXPECT_FALSE(second);
    EXPECT_EQ(event.Count(), 2);
}

TEST(Event, AHandlerMayDestroyTheEvent) {
    std::string log;
    std::optional<Event<>> event(std::in_place);
    event->Add([&] {
        log += '1';
        event.reset();
    });
    // The connection outlives the event that made it, so its destructor must cope with an event
    // that is gone.
    const Connection connection = event->Connect([&] { log += '2'; });
    event->Raise();
    EXPECT_EQ(log, "12");
}

// The handler holds the only lasting reference to its subscriber, so removing the handler destroys
// the subscriber.
struct Subscriber : Counted {
    explicit Subscriber(Event<>& event, int& alive) : event(event), alive(alive) {
        ++alive;
        event.Add(Bind<&Subscriber::Once>(Ref(this)));
    }
    ~Subscriber() override {
        --alive;
        // Adding from the destructor changes the list in the middle of a removal or an assignment.
        event.Add([] {});  // the list is sound while its handlers die
    }
    // A newly bound delegate equals the stored one when method and object are the same.
    void Once() { event.Remove(Bind<&Subscriber::Once>(Ref(this))); }
    Event<>& event;
    int& alive;
};

TEST(Event, KeepsAliveWhatAHandlerOwns) {
    int alive = 0;
    Event<> event;
    new Subscriber(event, alive);
    new Subscriber(event, alive);
    EXPECT_EQ(alive, 2);
    event.Raise();
    EXPECT_EQ(alive, 0);
    // Both subscribers removed themselves, and each left one empty handler behind.
    EXPECT_EQ(event.Count(), 2);

    new Subscriber(event, alive);
    event = Event<>();
    EXPECT_EQ(alive, 0);
}

TEST(Event, ACopyHasTheSameHandlers) {
    std::string log;
    Event<> event;
    const Connection connection = event.Connect([&] { log += '1'; });
    Event<> copy = event;
    copy.Add([&] { log += '2'; });
    // Assignment replaces the handlers instead of appending them, so '1' is heard once.
    event = copy;
    event.Raise();
    EXPECT_EQ(log, "12");
}

TEST(Delegate, HoldsSmallAndLargeClosures) {
    const std::string word = "a text that is far too long to lie inside";
    Delegate<std::string(int)> large = [word, one = 1](int n) { return word.substr(0, n + one); };
    const Delegate<std::string(int)> copy = large;
    large = nullptr;
    EXPECT_FALSE(large);
    EXPECT_EQ(copy(0), "a");
    EXPECT_EQ(copy, copy);

    int n = 5;
    // The spelled-out return type matters: without it the lambda would return a copy of n.
    const Delegate<int&()> reference = [&n]() -> int& { return n; };
    reference() = 6;
    EXPECT_EQ(n, 6);
}

}  // namespace
}  // namespace util
