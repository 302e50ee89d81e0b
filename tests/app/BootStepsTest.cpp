// The pieces that a start-up is made of, each by itself. StartUpTest.cpp runs the whole.
#include <gmock/gmock.h>

#include "app/boot/Initialiser.h"
#include "app/boot/InternetConnectivityCheck.h"
#include "engine/TestStage.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Label.h"
#include "services/Context.h"
#include "services/ScriptedHost.h"
#include "util/CapturedLog.h"

namespace app {
namespace {

using tasks::ParallelTasks;
using tasks::SeriesTasks;
using testing::MatchesRegex;

// Stage for the start-up pieces, with a captured log, because several of them show what they did
// only by what they write there.
struct Boot : engine::StageTest {
    Initialiser& MakeInitialiser() {
        Load("<Canvas><Initialiser><Label name='Status'/></Initialiser></Canvas>");
        return *VistaHelpers::GetAllComponents<Initialiser>().front();
    }
    // Reads the first label on the stage, so MakeInitialiser() has to have loaded one before.
    std::string Status() { return std::string(VistaHelpers::GetAllComponents<Label>().front()->Text()); }

    util::CapturedLog log;
};

// The slow and quick tasks run side by side, the promised one starts when both are done, and its
// failure keeps the last one from running.
TEST_F(Boot, RunsListsOfTasksUpToTheFirstThatFails) {
    // Settled by the test itself, so the failure comes at a chosen moment. The copy that the
    // lambda returns shares its state with this one.
    const Task<> promise = Task<>::Pending();
    bool hasReachedTheLast = false;
    auto first = std::make_unique<ParallelTasks>(), second = std::make_unique<ParallelTasks>();
    first->Add("slow", [] { return Initialiser::CompoundWait(0.5, 0.001); });
    first->Add("quick", [] {});
    second->Add("promised", [promise] { return promise; });
    auto series = std::make_unique<SeriesTasks>();
    series->Add(std::move(first));
    series->Add(std::move(second));
    series->Add("last", [&] { hasReachedTheLast = true; });
    // Counts the tasks and not the lists around them: slow, quick, promised and last.
    EXPECT_EQ(series->TotalTaskCount(), 4);

    const Task<> all = MakeInitialiser().RunTasks(std::move(series));
    EXPECT_THAT(Status(), MatchesRegex("Loading:\nslow .\nquick :\\)"));
    // Long enough for the half second of the slow task to pass, after which the second list shows
    // up in the status.
    RunFrames(40);
    EXPECT_THAT(Status(), MatchesRegex("Loading:\nslow :\\)\nquick :\\)\npromised ."));
    promise.Reject(std::runtime_error("no host"));
    ASSERT_TRUE(all.IsRejected());
    EXPECT_EQ(async::MessageOf(all.Error()), "no host");
    // The rejection is known at once, but the label gets two frames to show it.
    RunFrames(2);
    EXPECT_THAT(Status(), testing::EndsWith("promised failed"));
    EXPECT_FALSE(hasReachedTheLast);
    // The failure is handed to whoever holds the returned task, so it is not logged as an error as
    // well.
    EXPECT_EQ(log.Count(util::LogLevel::Error), 0);
}

// Here nobody takes the series' outcome, so the log has to name both the error and the task, once
// each.
TEST_F(Boot, WorkThatThrowsRejectsItsTaskAndReachesTheFrame) {
    SeriesTasks series;
    series.Add("doomed", [] { return Initialiser::WaitAndThrow(0.1); });
    series.Start();
    RunFrames(10);
    EXPECT_TRUE(series.outcome.IsRejected());
    EXPECT_EQ(log.CountOf("wham bam"), 1);
    EXPECT_EQ(log.CountOf("doomed"), 1);
}

TEST_F(Boot, WaitsForAHostThatIsAwayOrSaysNothing) {
    services::ScriptedHost host;
    services::Context online(host.Settings(), {});
    online.network.isOffline = true;
    SimpleMessageObject message;
    stage.StartRoutine(InternetConnectivityCheck::CheckConnectivity(
        &online, &InternetConnectivityCheck::ConnectivityStateHandler, &message));
    RunFrames(400);
    EXPECT_EQ(message.Message, "No connection, retrying...");
    EXPECT_EQ(log.CountOf("no connection"), 2);

    online.network.isOffline = false;
    // A status of 200 with an empty body still counts as no connection, as the third log entry
    // shows.
    host.Respond({200, ""});
    RunFrames(300);
    EXPECT_EQ(log.CountOf("no connection"), 3);
    // A 404 that says something does count: it is the answer that matters, not its status.
    host.Respond({404, "not here"});
    RunFrames(600);
    EXPECT_EQ(log.CountOf("Internet connection confirmed"), 1);
    EXPECT_FALSE(message.isValid);
}

// No frame runs between loading and checking, so the removal has to happen on waking. One
// component takes its whole object away, the other only the label beside it.
TEST_F(Boot, WhatIsForDevelopersGoesAsItWakes) {
    const Object& root = Load(R"(<Object><Object name="cheats"><with.TurnOffOnRelease/></Object>
        <Label name="counter"><with.TurnOffComponentOnRelease component="."/></Label></Object>)");
    EXPECT_EQ(root.FindChild("cheats"), nullptr);
    EXPECT_EQ(root.FindChild("counter")->Get<Label>(), nullptr);
    EXPECT_EQ(log.CountOf("Removing cheats"), 1);
    EXPECT_EQ(log.CountOf("Removing component Label from counter"), 1);
}

TEST_F(Boot, UpdatesTheStoresClientOnlyOnceItHasConnected) {
    struct Store : services::StoreClient {
        std::optional<User> Connect(std::uint32_t) override { return User{"Ann", "7"}; }
        void Update() override { ++updates; }
        int updates = 0;
    };
    services::OutsideServices outside;
    outside.InitializeStoreClient(1);
    EXPECT_EQ(log.CountOf("logged into the store"), 1);

    const auto store = std::make_shared<Store>();
    outside.store = store;
    outside.InitializeStoreClient(1);
    outside.InitializeStoreClient(1);
    EXPECT_EQ(log.CountOf("already initialised"), 1);
    // Reset after two initialisations, so that 5 frames must give exactly 5 updates. A second call
    // that registered the client again would give 10.
    store->updates = 0;
    RunFrames(5);
    EXPECT_EQ(store->updates, 5);
}

}  // namespace
}  // namespace app
