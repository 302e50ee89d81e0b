#include <fmt/format.h>

#include "engine/TestStage.h"
#include "engine/assets/Assets.h"
#include "engine/assets/AudioClip.h"
#include "engine/assets/Sprite.h"
#include "engine/world/AudioSource.h"
#include "engine/world/Camera.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/ParticleSystem.h"
#include "engine/world/SpriteRenderer.h"

namespace engine {
namespace {

// The sprites `a` to `h` are a unit square up and right of their pivot; a quad's u tells which it is.
struct Letters {
    Letters() {
        for (char letter = 'a'; letter <= 'h'; ++letter) {
            assets.Add(Sprite{std::string(1, letter), &texture, {float(letter), 0, 1, 1}, {0, 0, 1, 1}});
        }
        assets.Add(AudioClip{"two", "", 2});
    }
    Texture texture{"letters", Pixels(1, 1)};
    Assets assets;
};

// A pixel to the unit, with the world's origin in the middle of the screen.
struct WorldTest : Letters, StageTest {
    static constexpr Vector2 kMiddle{150, 100};

    WorldTest() : StageTest(&assets) {
        device.size = kMiddle * 2;
        camera = Load("<Camera view='300 200' background='#0000'/>").Get<Camera>();
    }

    // The letters from back to front; a silhouette is a capital.
    std::string Drawn() {
        stage.Draw(list);
        std::string letters;
        for (std::size_t i = 0; i < list.Vertices().size(); i += 4) {
            const Vertex& corner = list.Vertices()[i];
            letters += static_cast<char>(corner.uv.x - (corner.paint.shade == Shade::silhouette ? 'a' - 'A' : 0));
        }
        return letters;
    }

    void ExpectPlace(char letter, const Affine& expected) {
        const std::size_t index = Drawn().find(letter);
        ASSERT_NE(index, std::string::npos);
        const Vertex* quad = &list.Vertices()[4 * index];
        const auto text = [](const Affine& place) {
            const auto tidy = [](float value) { return std::round(value * 100) / 100 + 0; };
            return fmt::format("x {} {}, y {} {}, at {} {}", tidy(place.xAxis.x), tidy(place.xAxis.y),
                               tidy(place.yAxis.x), tidy(place.yAxis.y), tidy(place.origin.x), tidy(place.origin.y));
        };
        const Vector2 origin = quad[0].position;
        EXPECT_EQ(text({quad[1].position - origin, quad[3].position - origin, origin - kMiddle}), text(expected));
    }

    Camera* camera;
    DrawList list;
};

TEST_F(WorldTest, GroundAndCardTakeTheHeadingWhetherOrNotTheyAreTilted) {
    Object& root = Load(R"(<Object position="10 4 20" scale="2">
        <SpriteRenderer sprite="a" plane="ground"/><SpriteRenderer sprite="b" plane="card"/></Object>)");
    const Vector2 at{10, 20 * kTiltSine + 2};
    for (const Rotation towardsTheRight : {Rotation::Euler(0, 90, 0), Rotation::Euler(60, 0, -90)}) {
        root.SetLocalRotation(towardsTheRight);
        ExpectPlace('a', {{0, -2 * kTiltSine}, {2, 0}, at});
        ExpectPlace('b', {{0, -2}, {2, 0}, at});
    }
}

TEST_F(WorldTest, AnUprightFigureMirrorsWithSlackAndSwingsItsTool) {
    Object& root = Load(R"(<Object><SpriteRenderer name="Body" sprite="a" plane="upright">
        <SpriteRenderer name="Tool" sprite="b" position="4 3 0" swing="30"/></SpriteRenderer></Object>)");
    const float c = std::sqrt(3.f) / 2;
    const struct {
        float heading, facing;
        Vector2 tool;
    } steps[] = {
        {180, 1, {1, 0}},                           // a new tower
        {90, 1, {1, 0}},      {355, 1, {c, 0.5f}},  // a little to the left of up: as it was
        {340, -1, {c, 0.5f}}, {5, -1, {c, 0.5f}},  {185, -1, {c, -0.5f}}, {180, 1, {1, 0}},
    };
    for (const auto& [heading, facing, tool] : steps) {
        SCOPED_TRACE(heading);
        root.SetLocalRotation(Rotation::Euler(0, heading, 0));
        ExpectPlace('a', {{facing, 0}, {0, 1}});
        ExpectPlace('b', {{facing * tool.x, tool.y}, {-facing * tool.y, tool.x}, {facing * 4, 3}});
    }

    // Poses act within the frame, and a recoil along the tool.
    root.SetLocalRotation(Rotation::Euler(0, 330, 0));
    root.FindChild("Body")->SetPose({.shift = {1, 3, 0}});
    root.FindChild("Body/Tool")->SetPose({.shift = {-2, 0, 0}});
    ExpectPlace('b', {{-c, 0.5f}, {0.5f, c}, {-(1 + 4 - 2 * c), 3 + 3 - 1}});
}

TEST_F(WorldTest, BandsComeInOrderStandingByRowAndOthersByOrder) {
    Load(R"(<Object>
        <SpriteRenderer sprite="h" band="air" order="70000" position="0 0 50"/>
        <SpriteRenderer sprite="g" band="air" order="-70000" position="0 0 -50"/>
        <SpriteRenderer sprite="f" order="-9" position="0 0 -1"/>
        <SpriteRenderer sprite="d" rank="2"/>
        <SpriteRenderer sprite="e" rank="2" order="-5" position="0 17.3205 -10"/>
        <SpriteRenderer sprite="c" order="9"/>
        <SpriteRenderer sprite="b" position="0 0 1"/>
        <SpriteRenderer sprite="a" band="track" position="0 0 -50"/></Object>)");
    EXPECT_EQ(Drawn(), "abcdefgh");
}

TEST_F(WorldTest, AGroupSortsAndIsOutlinedAsOneWithoutItsShadow) {
    Object& root = Load(R"(<Object><SortingGroup name="Tower">
            <SpriteRenderer sprite="d" order="1" position="0 0 30"/>
            <SpriteRenderer sprite="c" position="0 0 -30"/>
            <SpriteRenderer sprite="a" band="shadow"/>
            <SpriteRenderer sprite="f" band="air"/></SortingGroup>
        <SpriteRenderer sprite="b" position="0 0 1"/><SpriteRenderer sprite="e" position="0 0 -1"/></Object>)");
    EXPECT_EQ(Drawn(), "abcdef");
    for (Renderer* renderer : root.FindChild("Tower")->FindAllBelow<Renderer>()) renderer->isHighlighted = true;
    EXPECT_EQ(Drawn(), "abCDCDCDCDCDCDCDCDcdef");
}

TEST_F(WorldTest, WhatIsDisabledInactiveOrPosedAwayIsNotDrawn) {
    Object& root = Load(R"(<SpriteRenderer sprite="a" enabled="false"><SpriteRenderer sprite="b" colour="#ffffff80"/>
        <SpriteRenderer sprite="c" active="false"/></SpriteRenderer>)");
    root.SetPose({.alpha = 0.5f});
    EXPECT_EQ(Drawn(), "b");
    EXPECT_EQ(list.Vertices()[0].paint.a, 64);
    Load("<Camera depth='1' background='#000' view='300 200'/>");
    EXPECT_EQ(Drawn(), "b");  // only once: the later camera covers the first
    EXPECT_EQ(list.Grounds().size(), 1u);
}

TEST_F(WorldTest, ACameraMapsBothWaysAndPicksTheNearest) {
    camera->SetPixelRect(Rect{100, 0, 600, 1000});
    EXPECT_EQ(camera->ShownRect(), (Rect{100, 300, 600, 400}));
    EXPECT_NEAR(camera->WorldToPixel({10, 0, 100}).Distance({420, 500 + 200 * kTiltSine}), 0, 0.01f);
    EXPECT_NEAR(camera->GroundAt(camera->WorldToPixel({10, 0, 100})).Distance({10, 0, 100}), 0, 0.01f);

    Load(
        R"(<Object><BoxCollider name="Sign" layer="Props" upright="true" position="0 0 -20" center="0 10 0" size="4 20 0"/>
        <BoxCollider name="Crate" layer="Props" center="0 5 0" size="10"/>
        <BoxCollider name="Floor" layer="Platform" size="100 0 100"/></Object>)");
    const auto picked = [&](Vector3 point, util::Text layer = {}) -> std::string_view {
        const Object* object = camera->Pick(camera->WorldToPixel(point), layer);
        return object ? object->name.View() : "nothing";
    };
    EXPECT_EQ(picked({4, 0, 10}), "Crate");  // its top hides the ground behind it
    EXPECT_EQ(picked({4, 0, 11}), "Floor");
    EXPECT_EQ(picked({4, 0, 11}, "Props"), "nothing");
    EXPECT_EQ(picked({0, 0, 0}), "Sign");
    EXPECT_EQ(picked({0, 0, 0}, "Platform"), "Floor");
    EXPECT_NEAR(camera->PointAt(camera->WorldToPixel({4, 10, 0})).Distance({4, 10, 0}), 0, 0.01f);
}

TEST_F(WorldTest, AColliderWithinAnUprightDrawingIsWhereItsPictureIs) {
    const Object& root = Load(R"(<SpriteRenderer sprite="b" plane="upright">
        <BoxCollider name="Door" upright="true" position="30 40 0" size="4 4 0"/></SpriteRenderer>)");
    const auto at = [&](Vector2 inPicture) { return camera->Pick(camera->WorldToPixel(OnGround(inPicture))); };
    EXPECT_EQ(at({30, 40}), root.FindChild("Door"));
    EXPECT_EQ(at({30, 20}), nullptr);  // where a height of 40 would show
}

TEST_F(WorldTest, AMeshSkipsTrianglesThatAreParkedOrLackACorner) {
    Object& root = Load("<MeshRenderer materials='b'><with.MeshFilter/></MeshRenderer>");
    root.Get<MeshFilter>()->OwnMesh() = {.positions = {{0, 0, 0}, {9, 0, 0}, {0, 0, 9}, Vector3::invalid},
                                         .uvs = {{0, 0}, {1, 0}, {0, 3}, {0, 0}},
                                         .subMeshes = {{3, 3, 3, 0, 1, 2, 0, 1, 4, 0, -1, 2, 0}}};
    Object& copy = root.Clone();
    copy.Get<Renderer>()->OwnMaterial().scroll = {0, 0.5f};
    stage.Draw(list);
    ASSERT_EQ(list.Vertices().size(), 6u);
    EXPECT_EQ(list.Vertices()[2].uv, (Vector2{'b', 3}));
    EXPECT_EQ(list.Vertices()[5].uv, (Vector2{'b', 3.5f}));

    copy.Get<MeshFilter>()->OwnMesh().Clear();
    EXPECT_EQ(root.Get<MeshFilter>()->mesh->positions.size(), 4u);
}

TEST_F(WorldTest, MeshesCombineUnderMatricesAndTexturesShrinkToFitAnAtlas) {
    Mesh all{.positions = {{7, 7, 7}}, .colours = {Color::black}};
    all.Append(Mesh::Of(*assets.FindSprite("a")), Matrix::From({10, 0, 0}, Rotation::Euler(90, 0, 0), {2, 2, 2}));
    EXPECT_EQ(all.Triangles(), (std::vector{1, 2, 3, 1, 3, 4}));
    EXPECT_NEAR(all.positions[3].Distance({12, 0, 2}), 0, 1e-4f);
    EXPECT_NEAR(all.normals[3].Distance({0, 1, 0}), 0, 1e-4f);
    EXPECT_EQ(all.uvs.size(), 5u);
    EXPECT_EQ(all.colours.back(), Color::white);

    Texture small("small", Pixels(8, 8)), large("large", Pixels(16, 16));
    small.Edit().Fill({1, 0, 0});
    const PackedTextures packed = PackTextures("atlas", std::vector<const Texture*>{&small, &large}, 16);
    EXPECT_EQ(packed.rectangles, (std::vector<Rect>{{0.5f, 0, 0.25f, 0.25f}, {0, 0, 0.5f, 0.5f}}));
    EXPECT_EQ(packed.atlas->Read().Get(11, 3), (Color{1, 0, 0}));
}

TEST_F(WorldTest, ParticlesBurstAfterTheirDelayKeepTheirCapAndDieOut) {
    ParticleSystem& system =
        Load(R"(<ParticleSystem sprites="a" delay="0.5" duration="1" burst="3" rate="10" life="2" cap="9">
        <ParticleSystem sprites="b" burst="1" life="5"/></ParticleSystem>)")
            .Require<ParticleSystem>();
    const std::pair<float, int> counts[] = {{0.4f, 0}, {0.55f, 4}, {0.85f, 7}, {1.4f, 9}, {3.6f, 0}};
    for (const auto& [seconds, count] : counts) {
        system.Simulate(seconds);
        RunFrames(10);  // it is held
        EXPECT_EQ(system.ParticleCount(), count) << seconds;
        EXPECT_TRUE(system.IsAlive());
    }
    system.Simulate(5.1f);
    EXPECT_FALSE(system.IsAlive());

    system.loop = true;
    system.Play();
    RunFrames(400);
    EXPECT_GT(system.ParticleCount(), 0);
    system.Stop();
    EXPECT_TRUE(system.IsAlive());
    RunFrames(121);
    EXPECT_FALSE(system.IsAlive());
}

TEST_F(WorldTest, AParticleFliesFallsAndStaysBehindItsEmitter) {
    Object& root =
        Load(R"(<ParticleSystem sprites="a" burst="1" life="9" direction="90" cone="0" speed="20" gravity="10"/>)");
    root.SetLocalPosition({5, 0, 0});  // as one from a pool is put in its place after it is activated
    RunFrames(1);
    root.SetLocalPosition({80, 0, 0});
    RunFrames(119);
    ExpectPlace('a', Affine::Shift({5 + 20 * 2, -10 * 2 * 2 / 2}));
}

TEST_F(WorldTest, AGaitHopsOnlyWhileItGetsAhead) {
    Object& root = Load("<Gait height='3' stride='10'/>");
    int landings = 0;
    float highest = 0;
    for (int frame = 0; frame < 240; ++frame) {
        const float before = root.GetPose().shift.y;
        root.SetLocalPosition({frame / 4.f, 0, 0});
        RunFrames();
        landings += before > 0 && root.GetPose().shift.y == 0;
        highest = std::max(highest, root.GetPose().shift.y);
    }
    EXPECT_NEAR(landings, 6, 1);
    EXPECT_NEAR(highest, 3, 0.05f);
    RunFrames(12);
    EXPECT_EQ(root.GetPose(), Pose{});
}

TEST_F(WorldTest, ASourceKeepsItsOwnTimeThroughPausesPitchesAndLoops) {
    AudioSource& source = Load("<AudioSource clip='two' volume='0.5'/>").Require<AudioSource>();
    source.Play();
    RunFrames(30);
    source.Pause();
    RunFrames(600);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_TRUE(device.voices.back().settings.paused);
    source.UnPause();
    source.SetPitch(2);
    source.SetLoop(true);
    RunFrames(60);
    EXPECT_NEAR(source.Time(), 0.5f + 2 - 2, 0.001f);
    EXPECT_EQ(device.voices.back().settings, (VoiceSettings{0.5f, 2, true}));

    source.SetLoop(false);
    RunFrames(46);
    EXPECT_FALSE(source.IsPlaying());
    source.SetLoop(true);
    EXPECT_FALSE(source.IsPlaying());

    source.Play();
    source.GetObject().DestroyNow();
    EXPECT_EQ(device.voicesStarted, 2);
    EXPECT_TRUE(device.voices.empty());
}

}  // namespace
}  // namespace engine
