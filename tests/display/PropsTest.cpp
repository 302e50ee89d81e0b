// The small components that documents put on scenery.
#include <gmock/gmock.h>

#include <ctime>

#include "display/props/Interactable.h"
#include "engine/BuiltAssets.h"
#include "engine/TestStage.h"
#include "engine/animation/Animator.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/ParticleSystem.h"
#include "engine/world/Projection.h"
#include "engine/world/SpriteRenderer.h"
#include "maps/Clips.h"
#include "maps/Surroundings.h"
#include "player/TestDevice.h"
#include "util/CapturedLog.h"
#include "widgets/Context.h"

namespace display {
namespace {

struct PropsTest : engine::StageTest {
    // Surroundings is shared beyond this test, so the destructor sets hasGame back for whatever
    // runs next.
    PropsTest() : StageTest(&engine::BuiltAssets(), ASSET_FOLDER "/files") { maps::Surroundings::Get().hasGame = true; }
    ~PropsTest() override {
        maps::Surroundings::Get().hasGame = false;
        // After UseContext the context points into player, which is destroyed right after this
        // body, so it is cleared first.
        widgets::SetContext(nullptr);
    }

    static void Click(const Object& object) {
        for (InteractableObject* answer : object.GetAll<InteractableObject>()) answer->OnInteract();
    }
    void UseContext() { widgets::SetContext(&player.context); }

    player::TestDevice player;
    util::CapturedLog log;
};

// What the cases look at, on the object named "it".
float Yaw(const Object& it) { return it.WorldRotation().EulerAngles().y; }
float Z(const Object& it) { return it.LocalPosition().z; }
float PoseX(const Object& it) { return it.GetPose().shift.x; }
float Red(const Object& it) { return it.Require<engine::SpriteRenderer>().colour.r; }
// Flags and counts come back as float too, so that each of these helpers fits the one function
// pointer type of the table below.
float IsDrawn(const Object& it) { return it.Require<engine::Renderer>().IsEnabled(); }
float HasMesh(const Object& it) { return it.Require<engine::MeshFilter>().mesh != nullptr; }
float IsPlainMesh(const Object& it) { return !it.Get<engine::SkinnedMeshRenderer>() && HasMesh(it); }
float Flag(const Object& it) { return it.Require<Animator>().GetBool("PlayAnimationToEnd"); }
float ClipLength(const Object& it) { return maps::GetAnimationLength(it.Require<Animator>(), "Wave"); }
float ShownChildren(const Object& it) { return std::ranges::count_if(it.Children(), &Object::IsActive); }
float Height(const Object& it) { return it.WorldPosition().y; }
// Distance of the projected point from the projection's zero. An object moved from there along the
// line of sight stays at 0.
float OffOnScreen(const Object& it) { return engine::Project(it.WorldPosition()).Magnitude(); }

TEST_F(PropsTest, EachIsWhereItsNumbersSay) {
    // Seconds count from the loading of the row's document and have to rise within a row, as the
    // clock runs forward.
    struct Moment {
        float seconds, expected;
    };
    // Some expected values worked out: black to white in 2 seconds is 0.5 after 1 second, and 0.5
    // again at 3. The toggle curve climbs from 0 to 2 in a second, so the renderer shows in its
    // upper half, at 0.6 but not at 0.4, and at 1.4 the curve has begun anew. Three mesh frames at
    // 10 a second last 0.3 seconds, so there is a mesh at 0.25 and none at 0.35. The flyover
    // covers 700 units in 2 seconds, so its slack of 10 is about 0.03 seconds of flight.
    const struct {
        const char* document;
        float (*look)(const Object&);
        std::vector<Moment> moments;
        float slack = 0.02f;
    } cases[] = {
        {"<SpriteRenderer name='it'><with.CustomColorAnimator target='.' color1='#000000' color2='#ffffff' duration='2'/>"
         "</SpriteRenderer>",
         Red,
         {{1, 0.5f}, {3, 0.5f}}},
        {"<CustomFlyoverAnimator target='it' duration='2' loop='false'><Object name='it'/></CustomFlyoverAnimator>",
         Z,
         {{0, -350}, {1, 0}, {3, 350}},
         10},
        {"<SpriteRenderer name='it'><with.CustomRendererToggleAnimator renderer='.' curve='0 0, 1 2'/></SpriteRenderer>",
         IsDrawn,
         {{0.4f, 0}, {0.6f, 1}, {1.4f, 0}}},
        {"<MeshFilter name='it'><with.CustomMeshFrameAnimator frames='heart coin star' fps='10' loop='false'/></MeshFilter>",
         HasMesh,
         {{0.25f, 1}, {0.35f, 0}}},
        // A quarter turn a second, although its carrier is turned by 40 degrees.
        {"<Object rotation='0 40 0'><Object><RotateDisplayModel name='it' rotationsPerSecond='0.25'/></Object></Object>",
         Yaw,
         {{1, 90}, {1.5f, 135}},
         2},
        // Up to 60 degrees a second within half a second (15), on at that (30), and down again (15).
        {"<SpinUpDisplayModel name='it' spinningUp='true' axisAccelerations='0 120 0' axisMaxSpeeds='0 60 0' "
         "autoSpinDown='true' autoSpinDownTime='1'/>",
         Yaw,
         {{0.5f, 15}, {1, 45}, {2, 60}, {3, 60}},
         2},
        {"<Object rotation='0 70 0'><RotationReset name='it'/></Object>", Yaw, {{0.1f, 0}}},
        // 10 sin 60 above its parent, and yet on the same spot of the screen.
        {"<Object rotation='0 70 0'><OffsetTowardsCamera name='it' offset='10'/></Object>", Height, {{0.1f, 8.66f}}},
        {"<Object rotation='0 70 0'><OffsetTowardsCamera name='it' offset='10'/></Object>", OffOnScreen, {{0.1f, 0}}},
        {"<Animator name='it'><state name='Wave' seconds='0.5' next='Rest'/><state name='Rest'/>"
         "<with.PlayAnimationToEnd state='Wave'/></Animator>",
         Flag,
         {{0.4f, 1}, {0.6f, 0}}},
        {"<Animator name='it'><state name='Wave' seconds='0.5' next='Rest'/><state name='Rest' seconds='2'/></Animator>",
         ClipLength,
         {{0.4f, 0.5f}, {0.6f, 2}}},
        {"<Object name='it'><Animator><with.SetActiveCallback target='.'/>"
         "<state name='Go' seconds='0.5' end='SetActiveCallback.HideTarget'/></Animator>"
         "<Animator><with.DestroyComponent/><state name='Go' seconds='1' end='DestroyComponent.TriggerDestroy'/></Animator>"
         "</Object>",
         ShownChildren,
         {{0.4f, 2}, {0.6f, 1}, {1.1f, 0}}},
        {"<Animator name='it'><state name='Walk' seconds='1' loop='true' x='3 9'/>"
         "<with.QualityPurge quality='High' behavior='.'/></Animator>",
         PoseX,
         {{0.1f, 3}, {0.5f, 3}}},
        {"<SkinnedMeshRenderer name='it' mesh='heart'>"
         "<with.QualityPurgeDegradeToPlainMeshRenderer quality='High' behavior='.'/></SkinnedMeshRenderer>",
         IsPlainMesh,
         {{0.1f, 1}}},
    };
    for (const auto& one : cases) {
        const Object& it =
            *engine::VistaHelpers::FindObject(Load(std::string("<Object>") + one.document + "</Object>"), "it");
        // The clock runs on from row to row, hence a start of its own for each.
        const double start = async::Time();
        for (const Moment& moment : one.moments) {
            while (async::Time() - start < moment.seconds) RunFrames();
            // The loop above stops at the first step on or past the moment, so a value may be read
            // slightly late. The slack covers that.
            EXPECT_NEAR(one.look(it), moment.expected, one.slack) << one.document << " at " << moment.seconds;
        }
    }
    EXPECT_EQ(log.Count(util::LogLevel::Error), 0);
}

TEST_F(PropsTest, AClockShowsTheLocalTimeWithAnHourHandThatJumps) {
    const Object& clock =
        Load("<ClockTimeAnimator><Object name='hourHand'/><Object name='minuteHand'/></ClockTimeAnimator>");
    RunFrames();
    const std::time_t now = async::UnixMilliseconds() / 1000;
    const std::tm local = *std::localtime(&now);
    // Turns of the dial: at 15:40 the hour hand stands at 3 / 12, a quarter turn, and the minutes
    // do not move it. The minute hand stands at 40 / 60.
    for (const auto& [hand, turns] :
         {std::pair{"hourHand", local.tm_hour % 12 / 12.0}, {"minuteHand", local.tm_min / 60.0}}) {
        // Compares where an upward tip ends up instead of angles, which can differ by a whole turn
        // for the same hand. A quarter turn puts the tip at (1, 0).
        const Vector3 tip = clock.FindChild(hand)->LocalRotation() * Vector3{0, 1, 0};
        EXPECT_NEAR(tip.x, std::sin(turns * 2 * std::numbers::pi), 0.001) << hand;
        EXPECT_NEAR(tip.y, std::cos(turns * 2 * std::numbers::pi), 0.001) << hand;
    }
}

TEST_F(PropsTest, AnEffectWaitsForItsDelayAndTakesNoClickWhileItsClipLasts) {
    const Object& toy = Load(R"(
        <Animator><state name="Wobble" when="Wobble" seconds="1"/>
          <with.PlayInteractableEffect clip="Wobble" delay="0.25"/>
          <ParticleSystem name="effect" active="false" burst="1" duration="0.1" life="1.5 1.5"/>
        </Animator>)");
    // The calls share one timeline: each clicks and then runs on from where the last one ended.
    // The inactive "effect" in the document is not counted, as the first result of 0 shows.
    const auto copiesAfterAClickAnd = [&](int frames) {
        Click(toy);
        RunFrames(frames);
        return toy.FindAllBelow<engine::ParticleSystem>().size();
    };
    EXPECT_EQ(copiesAfterAClickAnd(10), 0u);
    // This second click comes 10 frames after the first, while the clip still runs, and adds no
    // copy. The one counted belongs to the first click, whose delay has passed by now.
    EXPECT_EQ(copiesAfterAClickAnd(55), 1u);
    EXPECT_EQ(copiesAfterAClickAnd(180), 2u);  // the first still flies
    EXPECT_EQ(copiesAfterAClickAnd(30), 2u);
}

TEST_F(PropsTest, AMeshComesBackFromItsFile) {
    UseContext();
    const Object& tester =
        Load("<MeshRenderer><with.MeshFilter mesh='heart'/><with.BinaryMeshSaveLoadTest/></MeshRenderer>");
    RunFrames();
    // The first filter holds the heart from the document, the second the mesh that was written out
    // and read again, so their positions have to agree.
    const std::vector<engine::MeshFilter*> both = tester.FindAllBelow<engine::MeshFilter>();
    ASSERT_EQ(both.size(), 2u);
    EXPECT_EQ(both[1]->mesh->positions, both[0]->mesh->positions);
}

}  // namespace
}  // namespace display
