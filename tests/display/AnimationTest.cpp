/*
 * Drives animation components on a test stage: the tests load small markup snippets, run frames,
 * then read back poses, sprites, speeds and player states. The fixture supplies clips that can be
 * told apart by x, and a loader for a tower whose state 0 is Idle and state 1 is Attack. Expected
 * numbers rest on sixty frames to a second, so frame counts and clip seconds must change together.
 * Tests that write to shared state put it back for those that follow.
 */
#include <gmock/gmock.h>

#include "display/animation/VezadoAnimationController.h"
#include "display/props/Interactable.h"
#include "display/props/StateBehaviours.h"
#include "display/scene/Batch.h"
#include "engine/BuiltAssets.h"
#include "engine/Input.h"
#include "engine/TestStage.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Sprite.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/SpriteRenderer.h"
#include "engine/world/WorldText.h"
#include "maps/Clips.h"
#include "maps/FrameAnimators.h"
#include "maps/Surroundings.h"
#include "util/CapturedLog.h"

namespace display {
namespace {

struct AnimationTest : engine::StageTest {
    AnimationTest() : StageTest(&engine::BuiltAssets(), ASSET_FOLDER "/files") {}
    // The surroundings are shared between tests. Clearing the callback here and not in a test body
    // means it goes even when a test stops halfway.
    ~AnimationTest() override { maps::Surroundings::Get().areRoundsActive = nullptr; }

    // Each clip holds the object at an x of its own.
    static constexpr char kClips[] = R"(
        <states name="Clips">
          <state name="Idle" seconds="1" loop="true" x="0 0"/><state name="Attack" seconds="0.5" x="1 1"/>
          <state name="Upgrade" seconds="0.5" x="2 2"/><state name="Ready" seconds="1" loop="true" x="10 10"/>
        </states>)";

    // Extra configs are numbered after the two fixed states. With an Upgrade placement and a Ready
    // attack idle, Upgrade is 2 and Ready is 3.
    VezadoAnimationController& LoadTower(const std::string& configs) {
        return Load(std::string(kClips) + R"(<Animator states="Clips"><with.VezadoAnimationController>
                       <field.animationStates name="Idle"/><field.animationStates name="Attack" priority="1"/>)" +
                    configs + "</with.VezadoAnimationController></Animator>")
            .Require<VezadoAnimationController>();
    }
    static PlayableAnimator& PlayerOf(Component& tower) { return tower.GetObject().Require<PlayableAnimator>(); }
};

TEST_F(AnimationTest, ThePlayingClipSaysWhoMayCutIn) {
    using enum InterruptBehaviour;
    // The rule belongs to the clip already playing, Attack at priority 1; the priority in the case
    // is that of Idle, which asks to replace it. Force overrules the comparing rules but not
    // NoInterrupt, which holds even against a forced 9.
    struct Case {
        InterruptBehaviour rule;
        int priority;  // against 1
        bool isForced, cutsIn;
    };
    auto& player = Load(std::string(kClips) + R"(<Animator states="Clips"><with.PlayableAnimator/></Animator>)")
                       .Require<PlayableAnimator>();
    for (const Case& one : {Case{SameOrHigher, 1, false, true},
                            {SameOrHigher, 0, false, false},
                            {SameOrHigher, 0, true, true},
                            {Higher, 1, false, false},
                            {Higher, 2, false, true},
                            {Higher, 0, true, true},
                            {Any, 0, false, true},
                            {NoInterrupt, 9, true, false}}) {
        player.SetAnimations(
            std::vector<CustomAnimationClipConfig>{{"Attack", 1, true, one.rule}, {"Idle", one.priority}});
        player.Rewind();
        player.Play();
        player.Play(1, one.isForced);
        EXPECT_EQ(player.CurrentAnimationState(), one.cutsIn ? 1 : 0);
        // A refused request is not lost: index 1 waits as the return state. A clip that cuts in
        // leaves nothing waiting, which reads as -1.
        EXPECT_EQ(player.QueuedReturnState(), one.cutsIn ? -1 : 1);
    }

    // What a clip has run over is kept.
    int loops = 0;
    player.Listen(player.OnLoopEvent, [&] { ++loops; });
    player.Rewind();
    // At speed 0 the frame adds no time of its own. The 0.8 s set below lies 0.3 s past the end of
    // the half-second clip, hence one loop event and 0.3 left over.
    player.SetAnimationSpeed(0);
    player.SetAnimationTime(0.8f);
    RunFrames();
    EXPECT_EQ(loops, 1);
    EXPECT_FLOAT_EQ(player.GetCurrentAnimationTime(), 0.3f);
}

TEST_F(AnimationTest, AnAttackPlaysOutThenTheTowerStaysReadyAndFadesToIdle) {
    maps::Surroundings::Get().areRoundsActive = [] { return true; };
    VezadoAnimationController& tower = LoadTower(R"(<field.attackIdleConfigs name="Ready"/>)");
    const auto pose = [&] { return tower.GetObject().GetPose().shift.x; };
    tower.SetState(1, false);
    RunFrames();
    // Idle is requested one frame into the attack, yet the attack still holds x at 1 after 26
    // frames, since it lasts 30. After 36 frames it is over, and Ready has followed instead of
    // Idle.
    tower.SetState(0, false);
    RunFrames(25);
    EXPECT_EQ(pose(), 1);
    RunFrames(10);
    EXPECT_EQ(pose(), 10);

    // Two seconds after the attack, at the end of a loop: from 10 to 0 in 0.2 s.
    int frames = 36;
    // The count starts at the 1 + 25 + 10 frames already run. Attack and two seconds make 150,
    // with some room for the loop to finish. The cap of 400 turns a pose that never leaves 10 into
    // a failure, not a hang.
    for (; pose() == 10 && frames < 400; ++frames) RunFrames();
    EXPECT_NEAR(frames, 153, 4);
    // The loop above stopped on the first frame of the fade, so five more make six of its twelve:
    // halfway from 10 to 0.
    RunFrames(5);
    EXPECT_NEAR(pose(), 5, 0.01f);
    RunFrames(10);
    EXPECT_EQ(pose(), 0);
    EXPECT_EQ(PlayerOf(tower).CurrentAnimationState(), 0);
}

TEST_F(AnimationTest, AnUpgradeThatIsCutShortDoesNotLockTheQueueForGood) {
    VezadoAnimationController& tower =
        LoadTower(R"(<field.placementConfigs name="Upgrade" isUpgradeAnimation="true"/>)");
    tower.SetState(2, false);
    RunFrames();
    tower.SetState(0, false);
    RunFrames(70);
    tower.SetState(1, false);
    RunFrames();
    tower.SetState(0, false);
    RunFrames(40);
    EXPECT_EQ(PlayerOf(tower).CurrentAnimationState(), 0);
}

TEST_F(AnimationTest, StatesAndTriggersBeyondTheListsDoNothing) {
    VezadoAnimationController& tower =
        LoadTower(R"(<field.placementConfigs name="Upgrade" eventTrigger="FrameAnimator.Stop"/>)");
    const auto& book = Load(R"(<SpriteRenderer><with.CustomSpriteFrameAnimator frames="heart"/></SpriteRenderer>)")
                           .Require<maps::FrameAnimator>();
    tower.SetState(3, false);
    // Indices -1 and 3 lie outside the list and 1 has no event trigger, so the book plays on.
    // Index 2 carries the trigger and stops it, although the book was loaded apart from the tower.
    tower.TriggerStates(std::vector{-1, 1, 3});
    EXPECT_TRUE(book.IsPlaying());
    tower.TriggerStates(std::vector{2});
    EXPECT_FALSE(book.IsPlaying());
    EXPECT_EQ(tower.CurrentAnimationState(), 3);
    EXPECT_EQ(PlayerOf(tower).CurrentAnimationState(), 0);
    EXPECT_THROW(LoadTower(R"(<field.placementConfigs name="Unknown"/>)"), engine::xml::DocumentError);
}

TEST_F(AnimationTest, BakedStatesAreCountedWithoutThePlacements) {
    VezadoAnimationController& tower =
        LoadTower(R"(<field.placementConfigs name="Upgrade"/><field.attackIdleConfigs name="Ready"/>)");
    const util::CapturedLog log;
    tower.DebugLogIndices();
    EXPECT_EQ(log.CountOf("Attack Idle: 3 Ready"), 1);
    // Counted with the placement, the list runs Idle 0, Attack 1, Upgrade 2, Ready 3. Without it
    // Ready moves down to 2.
    tower.WriteLowQualityAnimationIndices();
    EXPECT_EQ(tower.AttackIdleIndex(), 2);
}

TEST_F(AnimationTest, FlipBooks) {
    const auto load = [&](const std::string& more) -> Object& {
        return Load(R"(<SpriteRenderer><with.CustomSpriteFrameAnimator frames="heart coin star" )" + more +
                    "</with.CustomSpriteFrameAnimator></SpriteRenderer>");
    };
    const auto shown = [](const Object& book) { return book.Require<engine::SpriteRenderer>().sprite; };
    const Object& hidden = load(R"(fps="10" loop="false">)");
    const Object& held = load(R"(fps="10" loop="false" endLoopBehaviour="StopOnLastFrame">)");
    const Object& rewound = load(R"(fps="10" loop="false" endLoopBehaviour="ReturnToFirstFrame">)");
    const Object& lingering = load(R"(fps="10"><field.frameOverrides frame="1" frameDuration="0.5"/>)");
    const Object& withoutRate = load(R"(fps="0">)");
    // This is 0.45 s. At 10 fps three pictures take 0.3 s, so the books that do not loop are past
    // their end and show what their end behaviour leaves, which is no sprite by default. The
    // lingering book holds its coin from 0.1 s to 0.6 s.
    RunFrames(27);
    EXPECT_EQ(shown(hidden), nullptr);
    EXPECT_EQ(shown(held)->name, "star");
    EXPECT_EQ(shown(rewound)->name, "heart");
    EXPECT_EQ(shown(lingering)->name, "coin");
    EXPECT_EQ(shown(withoutRate)->name, "star");  // five steps of a twelfth of a second
    // Frame 99 is held to the last of the three. Wrapping would give 99 % 3 = 0 and show the
    // heart.
    rewound.Require<maps::FrameAnimator>().GotoAndPlay(99);
    EXPECT_EQ(shown(rewound)->name, "star");
}

TEST_F(AnimationTest, EyesCloseForSixFrames) {
    const auto& eyes =
        Load(R"(<EyesBlink><SpriteRenderer name="eyeMeshRenderer"/></EyesBlink>)").FindBelow<engine::Renderer>();
    int open = 0, closed = 0;
    for (; !eyes->IsEnabled() && open < 1000; ++open) RunFrames();
    for (; eyes->IsEnabled() && closed < 1000; ++closed) RunFrames();
    EXPECT_THAT(open, testing::AllOf(testing::Ge(300), testing::Lt(700)));
    EXPECT_EQ(closed, 6);
}

TEST_F(AnimationTest, CurvesRunOnGameTimeAndEndAsTheyAreTold) {
    const Object& once =
        Load(R"(<CustomMoveAnimator target="." position="5 0 0" duration="2" loop="false" disableOnEnd="true"/>)");
    const Object& looping = Load(R"(<CustomScaleAnimator target="."/>)");
    const Object& turning = Load(R"(<CustomRotationAnimator target="." axis="Y" duration="10"/>)");
    const Object& clock = Load(R"(<WorldText text="wait"><with.DigitalClockFaceAnimator/></WorldText>)");
    loop.SetTimeScale(0);
    RunFrames(10);
    EXPECT_EQ(once.LocalPosition().y, 0);
    EXPECT_EQ(clock.Require<engine::WorldText>().text, "wait");
    loop.SetTimeScale(1);
    // After 2.5 s the two-second move has ended and rests on its last value, y 1. The turn has
    // done a quarter of its ten seconds, which is 90 degrees.
    RunFrames(150);
    EXPECT_EQ(once.LocalPosition(), Vector3(5, 1, 0));
    EXPECT_NEAR(looping.LocalScale().x, 0.5f, 0.02f);
    EXPECT_NEAR(turning.LocalRotation().EulerAngles().y, 90, 1);

    once.Require<maps::CustomAnimationComponent>().Trigger();
    RunFrames(60);
    EXPECT_NEAR(once.LocalPosition().y, 0.5f, 0.02f);
    // With the 150 and 60 frames before, this makes 3930 frames or 65.5 s of game time, shown as
    // whole minutes and seconds.
    RunFrames(62 * 60);
    EXPECT_EQ(clock.Require<engine::WorldText>().text, "01:05");
}

TEST_F(AnimationTest, AClickSpinsAMillUpOnceForEachClip) {
    const Object& mill = Load(std::string(kClips) + R"(
        <Animator states="Clips">
          <with.PlayInteractableClip animationClip="Attack" activationsTillDestroy="1"/>
          <with.SpeedUpSlowDownRotation anticlockwise="true" maxSpeed="1" minSpeed="0.2" acceleration="0.1" deceleration="0.1"/>
          <CustomRotationSimple speed="-0.1"/>
        </Animator>)");
    const auto click = [&] {
        for (InteractableObject* answer : mill.GetAll<InteractableObject>()) answer->OnInteract();
    };
    const float& speed = mill.FindBelow<maps::CustomRotationSimple>()->speed;
    RunFrames();
    click();
    RunFrames(10);
    EXPECT_LE(speed, -0.99f);
    EXPECT_EQ(mill.GetPose().shift.x, 1);
    RunFrames(15);
    // Only 25 frames have passed since the first click and the clip lasts 30, so this click must
    // not spin the mill up again. An accepted one would have pushed the speed beyond the -0.1 of
    // the markup.
    click();  // within the clip's half second
    RunFrames(3);
    EXPECT_EQ(speed, -0.1f);
}

TEST_F(AnimationTest, AClickedClipCanBeWound) {
    const Object& mill = Load(R"(
        <Animator>
          <state name="Turn" seconds="2" ease="linear" x="0 10"/>
          <with.PlayInteractableClip animationClip="Turn"/>
        </Animator>)");
    auto& clip = mill.Require<PlayInteractableClip>();
    RunFrames();
    clip.OnInteract();
    RunFrames(60);
    EXPECT_NEAR(clip.ClipTime(), 1, 0.01f);
    // Winding poses the object at once, without a frame: 0.2 of the way from 0 to 10 is 2. Play
    // goes on from there, and 30 frames add a quarter of the two seconds, giving 0.45.
    clip.SetNormalizedTime(0.2f);
    EXPECT_NEAR(mill.GetPose().shift.x, 2, 0.01f);
    RunFrames(30);
    EXPECT_NEAR(clip.NormalizedTime(), 0.45f, 0.01f);
    EXPECT_NEAR(mill.GetPose().shift.x, 4.5f, 0.1f);
}

TEST_F(AnimationTest, IdlesAreChosenByWeightUnlessLocked) {
    const auto& selector =
        Load(R"(<Animator><with.AnimatorRandomIdleSelector idleCount="3" weightOverrides="2 2"/></Animator>)")
            .Require<AnimatorRandomIdleSelector>();
    int counts[3]{};
    // The expected counts fit weights of 2, 2 and 0.06: 4060 * 2 / 4.06 = 2000, which leaves 60
    // for the third idle, the one without an override.
    for (int i = 0; i < 4060; ++i) ++counts[selector.GetRandom()];
    EXPECT_NEAR(counts[1], 2000, 200);
    EXPECT_NEAR(counts[2], 60, 40);

    VezadoAnimationController& tower = LoadTower(R"(<field.IdleVariants name="Ready" variantWeight="1e9"/>)");
    const auto idleOfTower = [&] {
        tower.SetState(0, true);
        return PlayerOf(tower).QueuedReturnState();
    };
    EXPECT_EQ(idleOfTower(), 2);
    AnimatorRandomIdleSelector::LockToDefaultIdle = true;
    for (int i = 0; i < 20; ++i) EXPECT_EQ(selector.GetRandom(), 0);
    EXPECT_EQ(idleOfTower(), 0);
    // The lock is static and would hold later tests to the default idle. The checks above are
    // EXPECT and not ASSERT, so a failing one still gets here.
    AnimatorRandomIdleSelector::LockToDefaultIdle = false;
}

TEST_F(AnimationTest, PurgesActAtOrBelowTheirQuality) {
    maps::Surroundings& game = maps::Surroundings::Get();
    game.hasGame = true;
    for (const bool isLow : {false, true}) {
        game.isLowQuality = isLow;
        const Object& low = Load("<QualityPurge/>");
        const Object& high = Load(R"(<QualityPurge quality="High"/>)");
        const Object& stopped = Load(
            std::string(kClips) +
            R"(<Animator states="Clips"><with.QualityPurgeStopAtTime animator="." stateName="Ready"/></Animator>)");
        RunFrames(4);
        EXPECT_EQ(low.IsActive(), !isLow);
        EXPECT_FALSE(high.IsActive());
        // On low quality the animator is switched off only after posing the named state, so x
        // stays at Ready's 10.
        EXPECT_EQ(stopped.GetPose().shift.x, isLow ? 10 : 0);
        EXPECT_EQ(stopped.Require<Animator>().IsEnabled(), !isLow);
    }
    game.hasGame = game.isLowQuality = false;
}

TEST_F(AnimationTest, ABatchOverflowsIntoASecondOneThatItKeeps) {
    Batch& batch = Load("<MeshFilter><with.Batch/></MeshFilter>").Require<Batch>();
    const auto meshOf = [](Batch& one) -> engine::Mesh& { return *one.GetObject().Require<engine::MeshFilter>().mesh; };
    const std::vector<Vector3> corners(4000);
    const std::vector<Vector2> uvs(4000);
    // Two additions of 4000 corners fit into the first mesh; the third goes whole to the overflow
    // batch. Indices count from the start of their own addition, so the second 0, 1, 2 becomes
    // 4000, 4001, 4002.
    for (int i = 0; i < 3; ++i) batch.Add(corners, uvs, std::vector{0, 1, 2});
    batch.Commit();
    EXPECT_THAT(meshOf(batch).Triangles(), testing::ElementsAre(0, 1, 2, 4000, 4001, 4002));
    EXPECT_EQ(meshOf(*batch.overFlow).positions.size(), 4000u);
    batch.Commit();
    EXPECT_THAT(meshOf(*batch.overFlow).Triangles(), testing::IsEmpty());
}

TEST_F(AnimationTest, TheTesterOfClipsPlaysThemInTurn) {
    const Object& dummy = Load(std::string(kClips) + R"(
        <Animator states="Clips"><with.PlayablesTest animator="." clips="Attack Upgrade"/></Animator>)");
    RunFrames(2);
    std::vector<float> poses;
    for (int frame = 0; frame < 100; ++frame, RunFrames()) poses.push_back(dummy.GetPose().shift.x);
    // Only equal neighbours are dropped, so one entry is left for each turn of a clip. A player
    // stuck on one clip would leave a single entry.
    poses.erase(std::unique(poses.begin(), poses.end()), poses.end());
    EXPECT_THAT(poses, testing::Each(testing::AnyOf(1, 2)));
    EXPECT_THAT(poses.size(), testing::AnyOf(4u, 5u));  // half a second each, of which the first is under way
}

TEST_F(AnimationTest, TheDevelopmentSceneAnswersItsKeys) {
    engine::Scene& scene = stage.PrepareScene("Animation");
    scene.Activate();
    RunFrames(2);
    // States count from 0, so the key for 2 must bring the three figures to index 1. Frames have
    // to run before the key takes effect.
    stage.GetInput().Inject({.kind = engine::InputEvent::Kind::keyDown, .key = engine::Key::Alpha2});
    RunFrames(2);
    for (const char* name : {"ByName", "AsInAMatch", "ByIndex"}) {
        EXPECT_EQ(engine::VistaHelpers::FindObject(*scene.Roots().front(), name)
                      ->Require<PlayableAnimator>()
                      .CurrentAnimationState(),
                  1)
            << name;
    }
    EXPECT_EQ(engine::VistaHelpers::GetAllComponents<VezadoAnimationController>().size(), 2u + 42);
    EXPECT_EQ(engine::VistaHelpers::GetAllComponents<maps::PlayableAnimatorSimple>().size(), 24u);
}

}  // namespace
}  // namespace display
