/*
 * Runs a match on a test stage and checks what reaches the picture and the ear: place, order,
 * colour, animation, sound and the number of draw calls. SceneTest writes to the simulation, by
 * spawning effects, placing towers or changing a DisplayNode, lets frames run so that the displays
 * follow, and then reads the VistaDisplayNodes it finds by a part of their asset name. FactoryTest
 * does without a match and drives the factory that hands these nodes out and takes them back,
 * calling its Update by hand.
 */
#include <gmock/gmock.h>

#include "display/ShownMatch.h"
#include "display/animation/VezadoAnimationController.h"
#include "display/scene/CameraManager.h"
#include "engine/assets/AudioClip.h"
#include "engine/draw/DrawList.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/world/AudioSource.h"
#include "engine/world/Gait.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/ParticleSystem.h"
#include "engine/world/Projection.h"
#include "engine/world/SpriteRenderer.h"
#include "engine/world/WorldText.h"
#include "models/skins/SkinModels.h"
#include "player/MapSaveDataModel.h"
#include "player/TestDevice.h"
#include "simulation/match/Simulation.h"
#include "simulation/show/Mesh.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/units/Quorb.h"
#include "widgets/Context.h"
#include "widgets/sound/AudioFactory.h"

namespace display {
namespace {

using simulation::DisplayNode;

// "Shots/Dart" becomes "Prefab:Assets/Shots/Dart.prefab", the form of id that effects and the
// factory are given here.
Text IdOf(std::string_view asset) { return "Prefab:Assets/" + std::string(asset) + ".prefab"; }

struct SceneTest : testing::Test, ShownMatch {
    simulation::Simulation& Sim() { return const_cast<simulation::Simulation&>(bridge->GetSim()); }

    std::vector<VistaDisplayNode*> Shown(std::string_view asset) {
        std::vector<VistaDisplayNode*> found = engine::VistaHelpers::GetAllComponents<VistaDisplayNode>();
        // Nodes that were given back can still be among the components, so InUse has to be asked.
        // Contains matches parts of a name: "Burst" finds the bursts of all colours, "Burst/Red"
        // those of one.
        std::erase_if(found, [&](auto* node) { return !node->InUse() || !node->cloneOf.Contains(asset); });
        return found;
    }
    VistaDisplayNode& TheOnly(std::string_view asset) {
        const std::vector<VistaDisplayNode*> found = Shown(asset);
        // Throws because a reference has to be returned and there is none to give. The test
        // framework reports the exception as a failure, with the count that was found.
        if (found.size() != 1) throw std::runtime_error(std::to_string(found.size()) + " of " + std::string(asset));
        return *found.front();
    }
    // The reference leads into the simulation's side of the display: what a test writes to it
    // shows once frames have run.
    DisplayNode& Spawn(std::string_view asset, Vector3 position = Vector3::zero) {
        return Sim().SpawnEffect({.asset = IdOf(asset), .position = position})->GetDisplayBehavior()->node;
    }
    void Burst(std::string_view kind, float x, float y = 0) {
        Sim().SpawnEffect(
            {.asset = IdOf("Effects/Burst/" + std::string(kind)), .position = {x, y, 0}, .throwawayEffect = true});
    }
};

TEST_F(SceneTest, ATowerLandsThrowsAtWhatComesAndChangesItsLook) {
    const auto tower = Place("DartVezado", -24, 30);
    ASSERT_TRUE(tower);
    RunFrames();
    const auto& player = TheOnly("Towers/DartVezado/00").GetObject().Require<PlayableAnimator>();
    std::vector<std::string> clips{player.GetAnimNameByIndex(player.CurrentAnimationState())};
    bool sawShot = false, sawBurst = false;
    Send("Red");
    for (int frame = 0; frame < 1500 && !sawBurst; ++frame) {
        RunFrames();
        const std::string clip = player.GetAnimNameByIndex(player.CurrentAnimationState());
        // Notes a clip when it changes, not once a frame, and leaves Fidget out of the list.
        if (clip != clips.back() && clip != "Fidget") clips.push_back(clip);
        // A shot or burst is in the picture for a while only, so a single sighting is remembered.
        sawShot |= !Shown("Shots/").empty();
        sawBurst |= !Shown("Burst/Red").empty();
    }
    EXPECT_THAT(clips, testing::IsSupersetOf({"Place", "Idle", "Attack"}));
    EXPECT_TRUE(sawShot && sawBurst);
    RunFrames(60);
    EXPECT_THAT(Shown("Burst"), testing::IsEmpty());
    EXPECT_THAT(Shown("Quorbs/"), testing::IsEmpty());

    bridge->UpgradeTower(tower->id(), 0);
    RunFrames();
    EXPECT_EQ(Shown("Towers/DartVezado/11").size(), 1u);
    EXPECT_THAT(Shown("Towers/DartVezado/00"), testing::IsEmpty());
    EXPECT_THAT(stage.TakeDefects(), testing::IsEmpty());

    // Its face is drawn over ground that lies 9 units farther off.
    const engine::Camera& camera = *CameraLookup::instance->Scene;
    // The tower stands at y 30 in the match, which is z -30 in the world: the two axes run against
    // each other.
    const Vector2 foot = camera.WorldToPixel({-24, 0, -30});
    const auto picked = scene->TowerFootAt(foot + Vector2{0, 8 * camera.PixelsPerUnit()});
    ASSERT_TRUE(picked);
    EXPECT_LT(picked->Distance({-24, 30}), 0.01f);
    EXPECT_FALSE(scene->TowerFootAt(foot + Vector2{12 * camera.PixelsPerUnit(), 0}));
}

TEST_F(SceneTest, ANodeGivesItsPlaceHeadingOrderAndColour) {
    DisplayNode& node = Spawn("Shots/Dart", {10, 20, 30});
    node.layer = 10;
    node.groupId = 3;
    node.transparency = 0.5f;
    for (const float degrees : {0.f, 30.f, 90.f, 200.f, -45.f, 725.f}) {
        *node.rotation = degrees;
        RunFrames(1, 0);
        Vector2 way = Vector2::forward;
        way.Rotate(degrees);
        engine::DrawList list;
        stage.Draw(list);
        const auto quad = list.Vertices().last(4);  // what flies is drawn last
        // The edge from vertex 0 to vertex 3 points along the nose. On the screen the match's y is
        // turned round and shortened by the tilt, so dividing by minus kTiltSine gives the
        // direction in the match again.
        const Vector2 nose = (quad[3].position - quad[0].position) * Vector2{1, -1 / engine::kTiltSine};
        EXPECT_LT(way.Distance(nose.Normalized()), 0.01f) << degrees;
    }
    VistaDisplayNode& shown = TheOnly("Shots/Dart");
    // The match's height never shows; half of the display's own lift does.
    EXPECT_LT(engine::Project(shown.Position()).Distance({10, -20 * engine::kTiltSine + 1}), 1e-3f);
    const auto& picture = shown.GetObject().Require<engine::SpriteRenderer>();
    // The order is groupId times 20 plus layer, here 3 * 20 + 10 = 70, counted from -32767.
    EXPECT_EQ(picture.order, 70 - 32767);
    EXPECT_EQ(picture.colour.a, 0.5f);

    node.groupId = 3276;  // 65530, which wraps at 65534
    node.flipLayers = true;
    RunFrames(1, 0);
    EXPECT_EQ(picture.order, -65530 - 32767);
    // 3276 * 20 + 20 is 65540, which is 6 past the wrap at 65534, and flipping makes it -6.
    // SortingOrder leaves out the shift by 32767 that picture.order carries.
    node.layer = 20;
    RunFrames(1, 0);
    EXPECT_EQ(shown.SortingOrder(), -6);
}

TEST_F(SceneTest, ATowerSavedInALookThatWearsOffComesBackAsItself) {
    const auto tower = Place("Vizurodor", -24, 30);
    for (int tier = 0; tier < 4; ++tier) tower->Upgrade(1);
    // Read after the upgrades and before the ability, so that it is the look the tower has to come
    // back with.
    const Text own = tower->Def()->display;
    bridge->ResetAbilityCooldowns(false);
    tower->Abilities().at(0).Activate();
    RunFrames(2);
    // Makes sure that the passing look is on while saving; otherwise the restart below would prove
    // nothing.
    ASSERT_NE(tower->Def()->display, own);

    const player::MapSaveDataModel saved = bridge->GetSaveData(0);
    bridge->ExeRestart(&saved);
    RunFrames(2);
    EXPECT_EQ(Shown(own).size(), 1u);
}

TEST_F(SceneTest, WeatherGoesWithTheCameraAndFillsThePicture) {
    Sim().SpawnEffect({.asset = IdOf("Effects/Weather/Snowflake"), .isFullscreen = true});
    RunFrames(60);
    const Object& weather = TheOnly("Weather/Snowflake").GetObject();
    // A fullscreen effect hangs below the camera's object, so it moves along with the view and
    // projects onto the zero point.
    EXPECT_EQ(weather.Parent(), &CameraLookup::instance->Scene->GetObject());
    EXPECT_EQ(engine::Project(weather.WorldPosition()), Vector2::zero);
    EXPECT_GT(weather.Require<engine::ParticleSystem>().ParticleCount(), 50);
}

TEST(SkinTest, AHeroWearsHisSkinAlsoAfterARestart) {
    models::SkinChoices choices;
    // Chooses skins that are not the default. ShownMatch takes the choices in its constructor,
    // which is why this test builds its own match instead of using the fixture.
    for (const models::SkinModel* skin : ShownWorld::ShippedGame().skins) {
        if (!skin->isDefaultTowerSkin) choices.Add(skin->towerBaseId, skin->name);
    }
    ShownMatch match(nullptr, choices);
    const Text plain = match.game->GetTower("Ferrin")->display;
    ASSERT_TRUE(match.Place("Ferrin", -24, 30));
    const Text worn = match.bridge->GetAllTowers().at(0)->Def()->display;
    EXPECT_NE(worn, plain);
    EXPECT_THAT(
        match.bridge->GetAudioTasks(),
        testing::Contains(testing::Field(&simulation::AudioTask::assetId, IdOf("Sounds/Heroes/FerrinFestive/Place"))));

    // The tower is rebuilt from the save, so the skin has to be applied a second time and not just
    // when the hero is placed.
    const player::MapSaveDataModel saved = match.bridge->GetSaveData(0);
    match.bridge->ExeRestart(&saved);
    match.RunFrames();
    EXPECT_EQ(engine::VistaHelpers::GetAllComponents<LodGroup>().at(0)->Get<VistaDisplayNode>()->cloneOf, worn);
}

TEST_F(SceneTest, ThingsWithoutAControllerAnswerTheMatchToo) {
    for (const auto& [asset, picture] :
         {std::pair{"Shots/Traps/JamJar", "Picture"}, {"Towers/VezadoAce/00/Craft", "Body"}}) {
        DisplayNode& node = Spawn(asset);
        // The scale has to be 1 after a while at rest, so that the difference below comes from the
        // new state.
        RunFrames(30);
        const Object& moving = *engine::VistaHelpers::FindObject(TheOnly(asset).GetObject(), picture);
        EXPECT_EQ(moving.GetPose().scale.x, 1) << asset;
        node.SetAnimationState(1);
        RunFrames(5);
        EXPECT_NE(moving.GetPose().scale.x, 1) << asset;
    }
}

TEST_F(SceneTest, WhatIsBelowTheWaterLooksDived) {
    const auto find = [&](Text name) {
        return engine::VistaHelpers::FindObject(TheOnly("Towers/VezadoSub/33").GetObject(), name);
    };
    Vector3 place{10, 20, 0};
    // The node reads its place through this pointer, so the later write to place.z moves the
    // display without another call.
    Spawn("Towers/VezadoSub/33").position = &place;
    RunFrames(2, 0);
    EXPECT_TRUE(find("Body")->IsActive() && !find("dived")->IsActive());
    place.z = -5;
    RunFrames(2, 0);
    EXPECT_TRUE(!find("Body")->IsActive() && find("dived")->IsActive());
}

// None of their displays says so.
TEST_F(SceneTest, OnlyWhatIsLobbedRisesOverAShadow) {
    // Gives the greatest height of a shot over its shadow, 0 for shots without a shadow, and -1 if
    // no shot was seen. So a tower that throws nothing cannot pass for one whose shots stay low.
    const auto highest = [&](std::string_view tower, std::string_view shot) {
        EXPECT_TRUE(Place(tower, -24, 30));
        Send("Red");
        std::optional<float> height;
        // Goes on until a shot has been seen and none is left, or gives up after 1500 frames.
        for (int frame = 0; frame < 1500 && !(height && Shown(shot).empty()); ++frame) {
            RunFrames();
            const auto shots = Shown(shot), shadows = Shown("Effects/Shadow");
            EXPECT_TRUE(shadows.empty() || shadows.size() == shots.size());
            if (shots.empty()) continue;
            const Vector2 above = shadows.empty()
                                      ? Vector2::zero
                                      : engine::Project(shots[0]->Position()) - engine::Project(shadows[0]->Position());
            EXPECT_NEAR(above.x, 0, 0.01f);
            height = std::max(height.value_or(0), above.y);
        }
        // Sold so that the next call finds its own tower at index 0 and the same place free.
        bridge->SellTower(bridge->GetAllTowers().at(0)->id());
        RunFrames();
        return height.value_or(-1);
    };
    EXPECT_GT(highest("Vizurodor", "Shots/Flask"), 5);
    EXPECT_EQ(highest("DartVezado", "Shots/Dart"), 0);
}

TEST_F(SceneTest, AShotThatHasASoundIsHeardEachTimeItIsShown) {
    player::TestDevice machine;
    widgets::SetContext(&machine.context);
    Object::Create("Sounds").Add<widgets::AudioFactory>();
    int squirts = 0;
    const util::Connection listening = engine::AudioSource::onClipBegun.Connect(
        [&](const engine::AudioClip& clip) { squirts += clip.name == "Sounds/Squirt"; });
    for (int i = 0; i < 2; ++i) {
        DisplayNode& water = Spawn("Shots/Water");
        RunFrames(60, 0);
        // Lets go of the picture, so that the second round can be served with the same one. Its
        // sound has to begin again even then.
        water.DropGraphic();
        water.position = nullptr;
        RunFrames(2, 0);
    }
    EXPECT_EQ(squirts, 2);
    // The machine ends with this test, so the shared context must not go on pointing into it.
    widgets::SetContext(nullptr);
}

TEST_F(SceneTest, ATimedScaleRunsOnceAndSnapsBack) {
    DisplayNode& node = Spawn("Shots/Dart");
    node.scaleTime = 0.5f;
    node.minScale = Vector3::one * 2;
    node.maxScale = Vector3::one * 4;
    std::vector<float> scales;
    for (int frame = 0; frame < 35; ++frame) {
        RunFrames(1, 0);
        scales.push_back(TheOnly("Shots/Dart").Scale().x);
    }
    EXPECT_EQ(scales[0], 2);
    // Half a second is 30 frames, so index 15 is halfway from 2 to 4. The 35 frames outlast the
    // run, and the last one shows the plain scale of 1.
    EXPECT_NEAR(scales[15], 3, 0.01f);
    EXPECT_EQ(std::ranges::max(scales), 4);
    EXPECT_EQ(scales.back(), 1);
}

TEST_F(SceneTest, AUnitAndWhatItWearsHopAndTurnTogetherAndRestWhenItIsHeld) {
    DisplayNode& body = Spawn("Quorbs/Red");
    auto& place = const_cast<Vector3&>(*body.position);
    const auto walk = [&](Vector3 step, int frames) {
        // The step is taken in the body and the frame runs in the loop's increment, so each frame
        // sees a place that has already moved.
        for (int i = 0; i < frames; ++i, RunFrames(1, 0)) place += step;
    };
    const auto hopOf = [&](const char* asset) { return TheOnly(asset).GetGait()->GetObject().GetPose().shift.y; };
    walk({-0.5f, 0, 0}, 20);
    walk({0, 0.5f, 0}, 7);  // straight down the screen it goes on facing left

    DisplayNode& overlay = Spawn("Overlays/Glue/Small");
    // Sharing the position pointer and the group ties the overlay to the body. It joins 27 frames
    // late and still has to hop in step.
    overlay.position = body.position;
    overlay.groupId = body.groupId;
    float highest = 0;
    for (int frame = 0; frame < 20; ++frame) {
        walk({0, 0.5f, 0}, 1);
        EXPECT_EQ(hopOf("Overlays/"), hopOf("Quorbs/Red"));
        highest = std::max(highest, hopOf("Quorbs/Red"));
    }
    EXPECT_NEAR(highest, 3, 0.1f);
    EXPECT_EQ(TheOnly("Overlays/").Rotation(), 270);
    EXPECT_EQ(TheOnly("Quorbs/Red").Rotation(), 270);

    // Steps of zero stand for a unit that is held; its hop has to come down to 0 within these 20
    // frames.
    walk(Vector3::zero, 20);
    EXPECT_EQ(hopOf("Quorbs/Red"), 0);
}

TEST_F(SceneTest, WhatAHiddenUnitWearsIsHiddenToo) {
    Send("Green", 200, 0.2f);
    RunFrames(100);
    // A hidden unit keeps its display in use with alpha 0, so Shown still counts it: 200 in use,
    // fewer than 60 drawn.
    const auto isDrawn = [](const VistaDisplayNode* shown) { return shown->GetObject().GetPose().alpha > 0; };
    std::vector<DisplayNode*> worn;
    Sim().factory.ForEachLive<simulation::Quorb>([&](simulation::Quorb& unit) {
        worn.push_back(&Spawn("Overlays/Glue/Small", unit.Position()));
        // The entity's id as group tells whose overlay this is, so that it can be hidden along
        // with that unit.
        worn.back()->groupId = unit.entity->Id;
    });
    RunFrames(1, 0);
    EXPECT_EQ(Shown("Quorbs/Green").size(), 200u);
    const auto drawn = std::ranges::count_if(Shown("Quorbs/Green"), isDrawn);
    EXPECT_LT(drawn, 60);
    EXPECT_EQ(std::ranges::count_if(Shown("Overlays/"), isDrawn), drawn);
}

// The rules lead all of them along one line, 4 units above the middle of the road.
TEST_F(SceneTest, UnitsWalkInTheMiddleOfTheRoadAndThoseOfAPackBesideEachOther) {
    // Zero stands for the middle of the road at x 10, with y turned round and shortened as the
    // projection does it. The Rozu at x 60 therefore belongs at exactly (50, 0).
    const auto fromTheMiddle = [&](const VistaDisplayNode& shown) {
        return engine::Project(shown.Position()) - Vector2{10, -(20 + 4) * engine::kTiltSine};
    };
    Spawn("Quorbs/Rozu", {60, 20, 120});
    const int pack = Spawn("Quorbs/Red", {10, 20, 20}).groupId;
    Spawn("Overlays/Glue/Small", {10, 20, 20}).groupId = pack;
    Sim().SpawnEffect({.asset = IdOf("Effects/Burst/Blue"), .position = {9, 20, 20}, .throwawayEffect = true});
    for (int i = 0; i < 9; ++i) Spawn("Quorbs/Green", {10, 20, 20});
    RunFrames(1, 0);

    EXPECT_LT(fromTheMiddle(TheOnly("Quorbs/Rozu")).Distance({50, 0}), 0.01f);
    const Vector2 own = fromTheMiddle(TheOnly("Quorbs/Red"));
    EXPECT_LT(own.Distance(fromTheMiddle(TheOnly("Overlays/"))), 1e-3f);
    std::vector<Vector2> places{own};
    for (const VistaDisplayNode* shown : Shown("Quorbs/Green")) {
        const Vector2 place = fromTheMiddle(*shown);
        // Along either axis a unit may stand 3 from the middle, with the tilt divided out of y;
        // the 0.01 is for rounding.
        EXPECT_LE(std::max(std::abs(place.x), std::abs(place.y) / engine::kTiltSine), 3.01f);
        // The list starts with the Red one, so ten units are compared in pairs, all spawned on one
        // spot.
        for (const Vector2 other : places) EXPECT_GT(place.Distance(other), 0.8f);
        places.push_back(place);
    }
    // The burst goes with whoever changed beside it.
    const Vector2 burst = fromTheMiddle(TheOnly("Burst/Blue")) + Vector2{1, 0};
    // The burst was spawned at x 9, one to the left of the pack, and the 1 added above evens that
    // out. It has to match one of the ten places; which one is left open.
    EXPECT_TRUE(std::ranges::any_of(places, [&](Vector2 place) { return place.Distance(burst) < 1e-3f; }));
}

TEST_F(SceneTest, BurstsOfAllColoursKeepACellApartAndShareOneLimit) {
    // Of these four, 4.8 shares the cell of 4.9, 5.1 lies in the cell beside it and 10.1 is far
    // enough off, so the bursts at 4.9 and 10.1 remain. That one is Red and the others Blue shows
    // that colours do not count.
    Burst("Red", 4.9f);
    Burst("Blue", 4.8f);  // the same cell
    Burst("Blue", 5.1f);  // the next
    Burst("Blue", 10.1f);
    RunFrames(1, 0);
    EXPECT_EQ(Shown("Burst").size(), 2u);

    // These stand where bursts are already showing, and two still appear, so clanks and bursts do
    // not take cells from each other.
    for (const float x : {4.8f, 4.9f, 5.1f, 10.1f})  // what bounces off
        Sim().SpawnEffect({.asset = IdOf("Effects/Clank"), .position = {x, 0, 0}, .throwawayEffect = true});
    RunFrames(1, 0);
    EXPECT_EQ(Shown("Clank").size(), 2u);

    // A grid of 10 columns 12 apart and 8 rows 11 apart, wide enough that no cell refuses one. Of
    // the 80 asked for, Red and Green together get no further than 50, counting the two bursts
    // from before.
    for (int i = 0; i < 80; ++i) Burst(i % 2 ? "Red" : "Green", i % 10 * 12.f, 20.f + i / 10 * 11);
    RunFrames(1, 0);
    EXPECT_EQ(Shown("Burst").size(), 50u);

    // Neither those that ran out nor those that were flushed keep their cell.
    for (const bool isFlushed : {false, true}) {
        if (isFlushed) scene->factory.Flush();
        else RunFrames(60, 0);
        // The same spot in both rounds. In the second, the burst of the first is one frame old and
        // would still hold the cell if the flush had not freed it.
        Burst("Red", 4.9f);
        RunFrames(1, 0);
        EXPECT_EQ(Shown("Burst").size(), 1u);
    }
}

TEST_F(SceneTest, ATextShowsWhatItWasGivenEachTimeItIsUsed) {
    for (const char* text : {"+$20", "+$5"}) {
        Sim().CreateTextEffect({0, 0, 0}, IdOf("Texts/Cash"), 0.2f, text, true);
        RunFrames();
        EXPECT_EQ(TheOnly("Texts/").GetObject().FindBelow<engine::WorldText>()->text, text);
        // The text lives 0.2 seconds, which is 12 frames, so after 20 more it is gone and TheOnly
        // finds a single one in the next round.
        RunFrames(20);
    }
}

TEST_F(SceneTest, ARopeFollowsItsMeshAsTheMatchChangesIt) {
    simulation::Mesh mesh{
        .triangles = {0, 1, 2}, .uvs = {{0, 0}, {0, 1}, {1, 0}}, .verticies = {{0, 0, 0}, {0, 5, 0}, {1, 0, 0}}};
    Spawn("Effects/Lines/Rope").mesh = &mesh;
    RunFrames(1, 0);
    // The node holds a pointer to the mesh, so the change has to show in the next frame without
    // any notice. (0, 9, 0) in the match is (0, 0, -9) in the world.
    mesh.verticies[1].y = 9;
    RunFrames(1, 0);
    EXPECT_EQ(TheOnly("Rope").GetObject().FindBelow<engine::MeshFilter>()->mesh->positions[1], Vector3(0, 0, -9));
}

TEST_F(SceneTest, RangesShowWhileTheyAreKept) {
    const simulation::Mesh triangle{
        {0, 1, 2}, {{0.6f, 0.6f}, {1, 1}, {0.4f, 0.4f}}, {{0, 0, 0}, {0, 5, 0}, {5, 0, 0}}, {10, 0, 0}};
    simulation::Mesh refused = triangle;
    refused.isValid = false;
    // What Add returns keeps the mesh in the list; resetting it below takes the mesh out again.
    MeshList::Shown first = scene->uiMeshes.Add({triangle});
    const MeshList::Shown second = scene->uiMeshes.Add({refused});
    RunFrames();
    engine::Mesh& mesh = *scene->uiMeshes.GetMesh();
    // Both ranges are joined into one mesh, so the indices of the second are raised by the 3
    // vertices of the first.
    EXPECT_THAT(mesh.Triangles(), testing::ElementsAre(0, 1, 2, 3, 4, 5));
    // The vertex (0, 5) moved by the mesh's own 10 is (10, 5) in the match, and the 5 becomes z -5
    // in the world.
    EXPECT_EQ(mesh.positions[1], Vector3(10, 0, -5));
    EXPECT_EQ(mesh.uvs[1].x, 1);

    first.reset();
    RunFrames();
    ASSERT_EQ(mesh.uvs.size(), 3u);
    // The refused range is now the one left. With isValid false its uvs are altered: 1 becomes 0.4
    // and 0.4 becomes 0, while the valid triangle kept its 1.
    EXPECT_FLOAT_EQ(mesh.uvs[1].x, 0.4f);
    EXPECT_EQ(mesh.uvs[2].x, 0);
}

TEST_F(SceneTest, TheMatchAndItsPicturesMayGoInEitherOrder) {
    Place("DartVezado", -24, 30);
    RunFrames();
    // Takes the pictures away from under a living tower, which then has to get exactly one new
    // picture.
    scene->factory.Flush();
    RunFrames();
    EXPECT_EQ(Shown("Towers/").size(), 1u);

    bridge->ExeRestart(nullptr);
    // Here the match and the pictures are cleared with no frame in between, and the old tower must
    // not come back.
    scene->factory.Flush();
    RunFrames(120);
    EXPECT_THAT(Shown("Towers/"), testing::IsEmpty());

    bridge->SetCash(1e4, bridge::kSinglePlayer);
    ASSERT_TRUE(Place("DartVezado", -24, 30));
    RunFrames();
    scene.reset();
    stage.FindScene("Global")->Unload();
    stage.RunFrame();
    // Nothing is asserted after this: selling towers whose pictures went with the scene has to get
    // through without a crash.
    bridge->SellAllTowers();
}

TEST_F(SceneTest, EveryDisplayAssetWakesAndABusyMapTakesFewDrawCalls) {
    int count = 0;
    for (const std::string& resource : stage.GetDocuments().ResourceNames()) {
        VistaDisplayNode* node =
            scene->factory.Create("Prefab:" + resource.substr(std::strlen("Generated/")) + ".prefab");
        ASSERT_TRUE(node) << resource;
        // Spreads the displays over the map: x runs from -140 to 130 in 28 columns, z from -100 to
        // 99.
        node->SetPosition({count % 28 * 10.f - 140, 0, count * 7 % 200 - 100.f});
        node->SetAnimationState(1);
        // Each asset is created once, but just every fourth stays for the drawing, and none with
        // Lines in its name.
        if (++count % 4 != 0 || resource.find("Lines") != resource.npos) node->Destroy();
    }
    RunFrames(2);
    engine::DrawList list;
    stage.Draw(list);
    EXPECT_GT(list.Vertices().size(), 4u * 200);
    EXPECT_LE(list.Batches().size(), 30u);
}

TEST_F(SceneTest, TheTimeOfDrawingIsMeasured) {
    RunFrames();
    const CameraManager& cameras = *engine::VistaHelpers::GetAllComponents<CameraManager>().at(0);
    // Running frames leaves the average at 0; it takes a Draw of the stage to give it a value.
    EXPECT_EQ(cameras.averageRenderTime(), 0);
    engine::DrawList list;
    stage.Draw(list);
    EXPECT_GT(cameras.averageRenderTime(), 0);
}

// ---- the factory ----------------------------------------------------------------------------------------------------

struct FactoryTest : testing::Test, ShownWorld {
    Factory& factory = scene->factory;
    const Text dart = IdOf("Shots/Dart");
};

TEST_F(FactoryTest, WhatIsGivenBackServesAgainAfterTheNextUpdate) {
    factory.RegisterLimit(dart, 2);
    // The first limit stands: with 5 in force the third Create below would not be refused.
    factory.RegisterLimit(dart, 5);
    VistaDisplayNode* first = factory.Create(dart);
    first->SetHilight(true);
    // Until the next Update a node that was given back stays active, counts against the limit and
    // is not handed out again.
    first->Destroy();
    EXPECT_TRUE(first->GetObject().IsActive());
    EXPECT_NE(factory.Create(dart), first);
    EXPECT_EQ(factory.Create(dart), nullptr);

    factory.Update();
    EXPECT_FALSE(first->GetObject().IsActive());
    EXPECT_EQ(factory.Create(dart), first);
    EXPECT_FALSE(first->Hilight());
    EXPECT_EQ(factory.Create(dart), nullptr);

    // Clears the count as well: the limit was used up a line ago, and now two more can be had.
    factory.Flush();
    EXPECT_TRUE(factory.Create(dart) && factory.Create(dart));
}

TEST_F(FactoryTest, AskingInVainUsesUpNoLimit) {
    const Text late = IdOf("Not/There");
    factory.RegisterLimit(late, 3);
    // Ten tries against a limit of 3: if failures counted, the Create after the registration would
    // be refused too. The missing asset is reported once, not ten times.
    for (int i = 0; i < 10; ++i) EXPECT_EQ(factory.Create(late), nullptr);
    EXPECT_EQ(stage.TakeDefects().size(), 1u);
    factory.RegisterPrototype(late, Object::Create("Late"));
    EXPECT_TRUE(factory.Create(late));
}

TEST_F(FactoryTest, OtherIdsAreRegisteredObjectsOrPlaceholders) {
    EXPECT_EQ(factory.Create("NoColon"), nullptr);
    // Nothing is registered under these two ids, so placeholders come back, and the name with Icon
    // gets the square one.
    EXPECT_EQ(factory.Create("Scene:Root/Thing")->GetObject().name, "Pink-Cube");
    EXPECT_EQ(factory.Create("Scene:Root/ThingIcon")->GetObject().name, "Pink-Square");
    EXPECT_EQ(factory.GetSprite(dart), assets.FindSprite("Shots/Dart"));
    EXPECT_EQ(factory.GetAudioClip(IdOf("Sounds/Click")), assets.FindClip("Sounds/Click"));

    factory.RegisterPrototype("Map:Arrow", Object::Create("First"));
    // A second registration under the same id changes nothing, as the name "First" shows below.
    factory.RegisterPrototype("Map:Arrow", Object::Create("Second"));
    // Switches the prototype off, yet the copy made from it has to be active. The registration
    // must also outlast the flush.
    factory.SetPrototypesInactive();
    factory.Flush();  // as a restart does, while the map stays
    const Object& arrow = factory.Create("Map:Arrow")->GetObject();
    EXPECT_EQ(arrow.name, "First");
    EXPECT_TRUE(arrow.IsActive());
}

TEST_F(FactoryTest, ASceneCanBeLoadedForItsPrototypes) {
    factory.StartRoutine(factory.LoadAndSet("TownCentre:Anything"));
    // Three frames for the routine to load the scene, register its objects and unload it again.
    // The scene is gone afterwards, but its prototypes have to stay.
    stage.RunFrame();
    stage.RunFrame();
    stage.RunFrame();
    EXPECT_EQ(stage.FindScene("TownCentre"), nullptr);
    // A separate build of the same scene tells which path and sprite to expect.
    const auto* picture = stage.GetDocuments().BuildScene("TownCentre").GetComponentInScene<engine::SpriteRenderer>();
    EXPECT_EQ(factory.GetSprite(picture->GetObject().Path()), picture->sprite);
}

}  // namespace
}  // namespace display
