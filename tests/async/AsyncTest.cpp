#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>

#include "async/Loop.h"
#include "util/CapturedLog.h"
#include "util/Scope.h"

namespace async {
namespace {

using testing::ElementsAre;
using Trace = std::vector<std::string>;

struct Actor : Living {
    explicit Actor(Trace& trace) : trace(trace) {}

    void Heard(int value) { trace.push_back("heard " + std::to_string(value)); }
    void Woke() { trace.push_back("woke"); }
    Routine WokeLater() {
        co_await NextFrame();
        trace.push_back("later");
    }

    Task<int> Double(Task<int> input) const {
        const util::OnScopeExit note([&trace = trace] { trace.push_back("unwound"); });
        const int value = co_await input;
        trace.push_back("resumed");
        co_return 2 * value;
    }
    Task<> Try(Task<int> input) {
        try {
            Heard(co_await input);
        } catch (const std::exception& error) { trace.push_back(error.what()); }
    }
    Routine After(Wait wait, std::string word) {
        co_await wait;
        trace.push_back(word);
    }
    Routine Outer(Routine inner) {
        trace.push_back("begun");
        co_await std::move(inner);
        trace.push_back("ended");
    }
    Routine StopHostThenGoOn() {
        co_await NextFrame();
        StopAllRoutines();
        trace.push_back("same step");
        co_await NextFrame();
        trace.push_back("next step");
    }
    Routine Throw() {
        co_await NextFrame();
        throw std::runtime_error("broken");
    }
    Routine Join(RoutineHandle other) {
        co_await other;
        trace.push_back("joined");
    }

    Trace& trace;
};

struct Async : testing::Test {
    Trace trace;
    Loop loop{{.virtualClock = true, .startDate = 1000}};
    std::unique_ptr<Actor> actor = std::make_unique<Actor>(trace);
};

TEST_F(Async, AHandleIsEmptyOnceItsObjectDiedAlthoughTheSlotIsUsedAgain) {
    const Weak<Actor> weak = actor.get();
    EXPECT_EQ(weak.Get(), actor.get());
    actor.reset();
    const Actor next(trace);
    EXPECT_FALSE(weak);
    EXPECT_THROW(weak->Woke(), Gone);
}

TEST_F(Async, ListeningCountsOnceAndEndsWithTheListener) {
    util::Event<int> event;
    for (int i = 0; i < 2; ++i) {
        actor->Listen(event, &Actor::Heard);
        actor->Listen(event, &Actor::Woke);
    }
    event.Raise(1);
    actor->StopListening(event, &Actor::Woke);
    event.Raise(2);
    event.Clear();
    actor->Listen(event, &Actor::Heard);
    event.Raise(3);
    actor.reset();
    event.Raise(4);
    EXPECT_THAT(trace, ElementsAre("heard 1", "woke", "heard 2", "heard 3"));
}

// A screen says for each of its tabs what its one button does.
TEST_F(Async, WhoListensToAControlAnewMeansTheLatest) {
    ControlEvent<> click;
    const auto showTab = [&](int tab) { actor->Listen(click, [this, tab] { actor->Heard(tab); }); };
    for (const int tab : {1, 2}) showTab(tab);  // a loop means both
    click.Raise();
    loop.RunFrame();
    showTab(3);
    actor->Listen(click, &Actor::Woke);
    click.Raise();
    EXPECT_THAT(trace, ElementsAre("heard 1", "heard 2", "heard 3", "woke"));

    const auto stranger = std::make_unique<Living>();
    EXPECT_THROW(stranger->Listen(click, &Actor::Woke), std::logic_error);
    actor->Listen(click, &Actor::WokeLater);  // a routine is started
    trace.clear();
    click.Raise();
    loop.RunFrame();
    EXPECT_THAT(trace, ElementsAre("heard 3", "woke", "later"));
}

TEST_F(Async, AllAwaitersGoOnAtTheMomentATaskSettles) {
    const auto input = Task<int>::Pending();
    const Task<int> doubled = actor->Double(input);
    actor->Try(doubled);
    actor->Try(doubled);
    input.Resolve(21);
    input.Resolve(5);
    actor->Try(doubled);
    EXPECT_THAT(trace, ElementsAre("resumed", "unwound", "heard 42", "heard 42", "heard 42"));
}

TEST_F(Async, AnErrorPassesUnchangedAndIsLoggedOnlyIfNobodyTakesIt) {
    const util::CapturedLog log;
    actor->Try(actor->Double(Task<int>::Rejected(std::runtime_error("taken"))));
    actor->Double(Task<int>::Rejected(std::runtime_error("ignored"))).IgnoreErrors();
    actor->Double(Task<int>::Rejected(std::runtime_error("lost")));
    EXPECT_EQ(trace[1], "taken");
    EXPECT_EQ(log.Entries().size(), 1u);
    EXPECT_EQ(log.CountOf("lost"), 1);
}

TEST_F(Async, ATaskUnwindsWithItsOwnerAndItsAwaitersHearOfItAFrameLater) {
    const auto input = Task<int>::Pending();
    Actor other(trace);
    other.Try(actor->Double(input));
    actor.reset();
    input.Resolve(1);
    EXPECT_THAT(trace, ElementsAre("unwound"));
    loop.RunFrame();
    EXPECT_THAT(trace, ElementsAre("unwound", "cancelled"));
}

TEST_F(Async, EachWaitGoesByItsOwnClock) {
    bool isOpen = false;
    loop.SetTimeScale(0.5f);
    actor->StartRoutine(actor->After(Seconds(1), "game"));
    actor->StartRoutine(actor->After(RealSeconds(1), "real"));
    actor->StartRoutine(actor->After(Frames(3), "frames"));
    actor->StartRoutine(actor->After(Until([&] { return isOpen; }), "until"));
    std::vector<std::int64_t> frames;
    while (trace.size() < 4) {
        isOpen = loop.FrameCount() >= 9;
        loop.RunFrame();
        frames.resize(trace.size(), loop.FrameCount());
    }
    EXPECT_THAT(trace, ElementsAre("frames", "until", "real", "game"));
    EXPECT_THAT(frames, ElementsAre(3, 10, 60, 120));
    EXPECT_EQ(loop.UnixMilliseconds(), 3000);
}

TEST_F(Async, ARoutineIsLazyAndANestedOneCostsNoFrame) {
    Routine routine = actor->Outer(actor->After(NextFrame(), "inner"));
    EXPECT_THAT(trace, ElementsAre());
    actor->StartRoutine(actor->Join(actor->StartRoutine(std::move(routine))));
    EXPECT_THAT(trace, ElementsAre("begun"));
    loop.RunFrame();
    EXPECT_THAT(trace, ElementsAre("begun", "inner", "ended", "joined"));
}

TEST_F(Async, StoppingEndsNestedRoutinesButNotTheStepUnderWay) {
    const RoutineHandle handle = actor->StartRoutine(actor->Outer(actor->StopHostThenGoOn()));
    actor->StartRoutine(actor->Outer(actor->After(Frames(2), "never")));
    loop.RunFor(1);
    EXPECT_THAT(trace, ElementsAre("begun", "begun", "same step"));
    EXPECT_FALSE(handle.IsRunning());
}

TEST_F(Async, WhatARoutineThrowsReachesTheLoop) {
    const util::CapturedLog log;
    actor->Listen(loop.onException, [this](std::string_view text) { trace.emplace_back(text); });
    actor->StartRoutine(actor->Outer(actor->Throw()));
    loop.RunFrame();
    EXPECT_THAT(trace, ElementsAre("begun", "Exception in a routine: broken"));
    EXPECT_EQ(log.Entries().size(), 1u);
}

TEST_F(Async, TheVirtualClockStandsStillWhileTheOutsideWorks) {
    int polls = 0;
    std::optional<Loop::Busy> busy(std::in_place);
    actor->Listen(loop.onPoll, [&] {
        if (++polls == 5) busy.reset();
    });
    actor->StartRoutine(actor->After(UntilOutside([&] { return polls >= 8; }), "loaded"));
    loop.RunFrame();
    EXPECT_EQ(polls, 8);
    EXPECT_THAT(trace, ElementsAre("loaded"));
}

Task<std::unique_ptr<int>> Wrap(Task<int> input) { co_return std::make_unique<int>(co_await input); }

TEST_F(Async, ASweepTakesOnlyThoseWithoutOwner) {
    const auto input = Task<int>::Pending();
    const auto free = Wrap(input);
    const auto owned = actor->Double(input);
    Loop::SweepCoroutines();
    input.Resolve(2);
    EXPECT_THROW(free.Result(), Cancelled);
    EXPECT_EQ(owned.Result(), 4);
    EXPECT_EQ(*loop.Await(Wrap(input)), 2);
}

}  // namespace
}  // namespace async
