/*
 * Tests how an Animator chooses its states, times them and poses objects. Make wraps the states of
 * a test in a small document that also holds a Counter and a child named Arm. The tests then set
 * parameters or triggers, run frames of a sixtieth of a second and read the pose or the count. A
 * parameter takes effect with the next frame, so most steps set first, run frames and then look.
 */
#include "engine/animation/Animator.h"

#include "engine/TestStage.h"
#include "engine/objects/Describe.h"

namespace engine {
namespace {

// Tests add 1, 10 and 100 from different places, so the sum alone tells which actions ran and how
// often.
struct Counter : Component {
    COMPONENT(Counter, Component)
    void Add(int more) { count += more; }
    int count = 0;
};
DEFINE_COMPONENT(Counter) { ACTION(Add); }

struct Animation : StageTest {
    Animator& Make(const std::string& states) {
        return Load("<Animator box='w200 h100'><with.Counter/><Object name='Arm'/>" + states + "</Animator>")
            .Require<Animator>();
    }
};

TEST_F(Animation, AScreenReportsItsStateWhileTheGameStandsStill) {
    loop.SetTimeScale(0);
    Animator& screen = Make(R"(<state name="Open" when="Index=0" seconds="0.5" ease="linear" alpha="0 1"/>
                               <state name="Closed" when="Index=1" seconds="0.1" x="100%"/>)");
    // 15 steps follow the first frame, which is 0.25 of 0.5 seconds and so half the way from 0 to
    // 1.
    RunFrames(16);  // the first shows its beginning
    EXPECT_NEAR(screen.GetObject().GetPose().alpha, 0.5, 1e-4);
    EXPECT_FALSE(screen.HasReached("Open"));
    RunFrames(45);
    // 60 steps make one second, twice the length of the state: the time runs on past 1 after the
    // end.
    EXPECT_NEAR(screen.NormalizedTime(), 2, 1e-3);

    screen.SetInteger("Index", 1);
    // Setting the parameter alone changes no state; that takes a frame.
    EXPECT_TRUE(screen.IsIn("Open"));
    RunFrames(7);
    EXPECT_TRUE(screen.HasReached("Closed"));
    EXPECT_EQ(screen.GetObject().WorldRect().x, 100);
    // The pose is kept apart from the layout: the shift moves what is shown, while the local
    // position stays 0.
    EXPECT_EQ(screen.GetObject().LocalPosition().x, 0);

    screen.SetActive(false);
    screen.SetActive(true);
    EXPECT_FALSE(screen.HasReached("Closed"));
    RunFrames();
    EXPECT_EQ(screen.GetObject().GetPose().shift.x, 200);  // nobody saw it anywhere else
}

TEST_F(Animation, ParametersRunSideBySideAndWhatNobodyPosesRests) {
    Animator& header = Make(R"(<state name="Up" when="Raised=true" y="10"/><state name="Down" when="Raised=false"/>
                               <state name="Waving" when="Waves=true"><pose of="Arm" turn="50"/></state>)");
    // Raised and Waves drive separate states that hold at once. When Down, which poses nothing,
    // follows Up, the height returns to 0 and the arm keeps its turn.
    header.SetBool("Raised", true);
    RunFrames();
    header.SetBool("Waves", true);
    RunFrames();
    EXPECT_TRUE(header.IsIn("Waving"));
    EXPECT_EQ(header.GetObject().GetPose().shift.y, 10);
    header.SetBool("Raised", false);
    RunFrames();
    EXPECT_EQ(header.GetObject().GetPose().shift.y, 0);
    EXPECT_EQ(header.GetObject().FindChild("Arm")->GetPose().turn.z, 50);
}

TEST_F(Animation, ATriggerWaitsAndItsStateCallsEachActionOnce) {
    Animator& chest =
        Make(R"x(<state name="Idle" seconds="1" loop="true"><event at="0.5" do="Counter.Add(100)"/></state>
                               <state name="Open" when="Open" seconds="0.2" end="Counter.Add(10)" next="Idle">
                                 <event at="0" do="Counter.Add(1)"/></state>)x");
    chest.SetActive(false);
    chest.SetTrigger("Open");
    RunFrames(60);
    chest.SetActive(true);
    RunFrames(20);
    // 1 from the event at 0 and 10 from the end. Open took 12 frames, so Idle has not yet come to
    // its own event at 0.5.
    EXPECT_EQ(chest.Get<Counter>()->count, 11);
    EXPECT_TRUE(chest.IsIn("Idle"));
    chest.SetTrigger("Open");
    chest.ResetTrigger("Open");
    RunFrames(120);
    // The trigger was taken back, so Idle ran on for two seconds and its event came twice: 11 + 2
    // * 100.
    EXPECT_EQ(chest.Get<Counter>()->count, 211);
}

TEST_F(Animation, ClipsMixByTheirWeights) {
    Animator& tower = Make(R"(<state name="A" seconds="2" ease="linear" x="0 8"/><state name="B" scale="3"/>)");
    tower.SetEnabled(false);
    const Animator::Moment both[] = {{tower.States()->Find("A"), 1, 0.75f}, {tower.States()->Find("B"), 0, 0.25f}};
    tower.Show(both);
    // A is at 4 after one of its two seconds, and 0.75 * 4 = 3. The scale is 0.75 * 1 + 0.25 * 3 =
    // 1.5.
    EXPECT_EQ(tower.GetObject().GetPose(), (Pose{.shift = {3, 0, 0}, .scale = {1.5, 1.5, 1}}));
    tower.Show({});
    EXPECT_EQ(tower.GetObject().GetPose(), Pose{});
}

TEST_F(Animation, WhatAStateNamesMustBeThere) {
    for (const char* state :
         {"<state name='A' next='B'/>", "<state><pose of='Leg' x='1'/></state>", "<state wobble='1'/>"}) {
        EXPECT_THROW(Make(state), xml::DocumentError) << state;
    }
    // The question mark lets the named child be absent.
    Make("<state><pose of='Leg?' x='1'/></state>");
    RunFrames();
}

}  // namespace
}  // namespace engine
