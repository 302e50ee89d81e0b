#include "engine/animation/Animator.h"
#include "engine/assets/AudioClip.h"
#include "engine/assets/Sprite.h"
#include "engine/world/Mesh.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/ParticleSystem.h"
#include "engine/world/SpriteRenderer.h"
#include "engine/world/WorldText.h"
#include "maps/ScrollTexture.h"
#include "maps/TestMap.h"

namespace maps {
namespace {

using engine::Animator;

struct VisualsTest : MapTest {
    models::MapEventModel& Sale(const std::string& effects) {
        map = LoadMap("<Removeable removeableObject='.'>" + kArea + effects + "</Removeable>");
        return *map->mapEvents[0];
    }
    int CountOf(std::string_view name) const {
        int count = 0;
        loader->currentMap->Search(engine::Reach::active, [&](Object& object) {
            count += object.name == name;
            return false;
        });
        return count;
    }

    const std::string kArea = "<Area><with.PolyLineNodes points='0,0 1,0 1,1'/></Area>";
    Ref<models::MapModel> map;
};

TEST_F(VisualsTest, ADelayedEffectComesLateAndNotAfterARestart) {
    const auto& sale =
        Sale("<CreateObjectOnRemoveableSold obj='Stump' delay='0.5'/><Object name='Stump' active='false'/>");
    sale.PerformActions();
    RunFrames(28);
    EXPECT_EQ(CountOf("Stump"), 0);
    RunFrames(4);
    EXPECT_EQ(CountOf("Stump"), 1);

    sale.PerformActions();
    loader->ResetMap();
    RunFrames(40);
    EXPECT_EQ(CountOf("Stump"), 0);
    sale.GotoPostActions();
    EXPECT_EQ(CountOf("Stump"), 1);
}

TEST_F(VisualsTest, ASalePlaysAndARestoredOneDoesNot) {
    const auto& sale = Sale(R"(
        <PlayEffectOnRemoveableSold effectPrefab="Dust" delay="0.2"/>
        <ParticleSystem name="Dust" active="false" duration="0.3" delay="0.1"/>
        <PlaySoundOnRemoveableSold playInteractableAudio=".">
          <with.PlayInteractableAudio audioClips="Sounds/Chop" audioDelays="0.25"/>
        </PlaySoundOnRemoveableSold>
        <PlayAnimationOnRemoveableSold animator="." triggerId="Go">
          <with.Animator><state name="Falls" when="Go"/></with.Animator>
        </PlayAnimationOnRemoveableSold>)");
    std::vector<SoundRequest> sounds;
    loader->Listen(Surroundings::Get().onSound, [&](const SoundRequest& sound) { sounds.push_back(sound); });
    const Animator& animator = *loader->currentMap->FindBelow<Animator>();
    sale.GotoPostActions();
    RunFrames(20);
    EXPECT_TRUE(sounds.empty() && CountOf("Dust") == 0 && !animator.IsIn("Falls"));

    sale.PerformActions();
    ASSERT_EQ(sounds.size(), 1u);
    EXPECT_TRUE(sounds[0].groupId == "Sounds/Chop interactableAudio" && sounds[0].delay == 0.25f);
    // There from 0.2 s to 0.6 s.
    for (const auto [frames, there] : {std::pair{10, 0}, {5, 1}, {19, 1}, {6, 0}}) {
        RunFrames(frames);
        EXPECT_EQ(CountOf("Dust"), there);
    }
    EXPECT_TRUE(animator.IsIn("Falls"));
}

TEST_F(VisualsTest, ADelayedEffectShowsWhereTheSaleWas) {
    const auto& sale = Sale(R"(
        <PlayEffectOnRemoveableSold name="Cart" effectPrefab="Dust" delay="0.2" useGameObjectPosition="true"/>
        <ParticleSystem name="Dust" active="false" duration="1"/>)");
    const Vector3 soldAt{10, 0, 20};
    Find("Cart")->SetWorldPosition(soldAt);
    sale.PerformActions();
    Find("Cart")->SetWorldPosition({90, 0, 20});
    RunFrames(15);
    const Object* dust =
        loader->currentMap->Search(engine::Reach::active, [](Object& object) { return object.name == "Dust"; });
    ASSERT_TRUE(dust);
    EXPECT_NEAR(dust->WorldPosition().x, soldAt.x, 0.001f);
}

TEST_F(VisualsTest, ASaleMayPlayAClipAndPutItAway) {
    const auto& sale = Sale(R"(
        <PlayAnimationOnRemoveableSold animationPrefab="Falling" clipLength="1"/>
        <Animator name="Falling" active="false">
          <state name="Fall" seconds="1" ease="linear" x="0 60"/><with.PlayableAnimatorSimple/>
        </Animator>)");
    for (int match = 0; match < 2; ++match) {
        sale.PerformActions();
        RunFrames(30);
        EXPECT_NEAR(Find("Falling")->GetPose().shift.x, 30, 1.5f);
        RunFrames(35);
        EXPECT_EQ(CountOf("Falling"), 0);
        loader->ResetMap();
    }
}

TEST_F(VisualsTest, AGizmoShowsItsTimeAndDrivesTextures) {
    map = LoadMap(R"(
        <MapGizmo>
          <with.GizmoTimeDisplay text="Clock"/>
          <with.GizmoScrollTextureRateChanger scrollTextures="Belt" onActivateMultiplier="2"/>
          <with.GizmoScrollTextureRateChanger scrollTextures="Belt" onActivateMultiplier="3" onDeactivateMultiplier="0.5"/>
          <WorldText name="Clock"/>
          <SpriteRenderer name="Belt"><with.ScrollTexture horizontal="true"/></SpriteRenderer>)" +
                  kArea + "</MapGizmo>");
    const auto tell = [&](void (models::MapGizmoVistaBehavior::*what)()) {
        for (models::MapGizmoVistaBehavior* visual : map->gizmos[0]->vistaBehaviors) (visual->*what)();
        return Find("Belt")->Require<ScrollTexture>().FinalRate();
    };
    using Visual = models::MapGizmoVistaBehavior;
    EXPECT_EQ(tell(&Visual::OnMapStart), 0.5f);
    EXPECT_EQ(tell(&Visual::OnActivate), 6);
    EXPECT_EQ(tell(&Visual::OnDeactivate), 0.5f);
    tell(&Visual::OnActivate);
    EXPECT_EQ(tell(&Visual::OnMapStart), 0.5f);  // a restart while it runs

    RunFrames(150);  // 1.25 tiles
    EXPECT_NEAR(Find("Belt")->Require<engine::Renderer>().materials[0]->scroll.x, 0.25f, 0.02f);

    for (const auto [seconds, text] : {std::pair{59, "00:59"}, {3600, "00:00"}, {3725, "02:05"}}) {
        map->gizmos[0]->vistaBehaviors[0]->OnUpdateTimeDisplay(seconds);
        EXPECT_EQ(Find("Clock")->Require<engine::WorldText>().text, text);
    }
}

TEST_F(VisualsTest, LowQualityKeepsOnlyWhatMatters) {
    Surroundings::Get().hasGame = Surroundings::Get().isLowQuality = true;
    LoadMap(R"(
        <Animator name="Duck"><state name="Bob" seconds="9"/>
          <with.AnimatorRandomStartFrame randomLowerLimit="0.6" randomUpperLimit="0.7"/></Animator>
        <Animator name="Flood"><with.AnimationProperties enabledOnLowQuality="true"/></Animator>
        <ParticleSystem name="Smoke"/>)");
    EXPECT_FALSE(Find("Duck")->Require<Animator>().IsEnabled());
    EXPECT_NEAR(Find("Duck")->Require<Animator>().NormalizedTime(), 0.65f, 0.05f);
    EXPECT_TRUE(Find("Flood")->Require<Animator>().IsEnabled());
    EXPECT_FALSE(Find("Smoke")->IsActive());
}

TEST_F(VisualsTest, ARandomStateIsNeverTheSameTwice) {
    Object& object = Load(R"(
        <Animator><with.AnimatorRandomStateBehavior state="Idle"/>
          <state name="Idle" seconds="0.1" loop="true" when="NumAnimations=-1 0"/>
          <state name="One" seconds="0.1" when="NumAnimations=1" next="Idle"/>
          <state name="Two" seconds="0.1" when="NumAnimations=2" next="Idle"/>
        </Animator>)");
    std::vector<Text> chosen;
    object.Listen(object.Require<Animator>().onStateEntered, [&](const engine::AnimationState& state) {
        if (state.name != "Idle") chosen.push_back(state.name);
    });
    RunFrames(200);
    EXPECT_GT(chosen.size(), 8u);
    EXPECT_EQ(std::ranges::adjacent_find(chosen), chosen.end());
}

TEST_F(VisualsTest, DecorationBeginsWhereItIsToldAndGoesOnAfterAShareOfItsState) {
    Surroundings::Get().hasGame = true;
    LoadMap(R"(
        <Animator><state name="Sleep"/><state name="Graze" seconds="1" loop="true"/>
          <with.AnimatorRandomStartFrameLabel orChooseSpecificLabel="Graze"/>
          <with.AnimatorRandomStatePlayLength state="Graze" minRandomWaitTime="0.5"/>
        </Animator>)");
    const Animator& animator = *loader->currentMap->FindBelow<Animator>();
    RunFrames(25);
    EXPECT_TRUE(animator.IsIn("Graze") && !animator.GetBool("GoNextAnimation"));
    RunFrames(40);
    EXPECT_TRUE(animator.GetBool("GoNextAnimation"));
}

TEST_F(VisualsTest, AHolidaySwapsPictures) {
    for (const auto& [skin, picture] : {std::pair{"easter", "star"}, {"race", "heart"}}) {
        LoadMap(R"(
            <SpriteRenderer name="Flat" sprite="heart"><with.SwapEventSprite eventNames="Easter" sprite="star"/></SpriteRenderer>
            <SwapEventTexture eventNames="Easter" materials="star"><MeshRenderer name="Solid" materials="heart"/></SwapEventTexture>)",
                {skin});
        EXPECT_EQ(Find("Flat")->Require<engine::SpriteRenderer>().sprite->name, picture);
        EXPECT_EQ(Find("Solid")->Require<engine::MeshRenderer>().materials.at(0)->name, picture);
    }
}

TEST_F(VisualsTest, ARestartGivesABeltItsOwnSpeedBack) {
    map = LoadMap(R"(
        <MapEvent triggers="Reversed" vistaActions="Turn"><ReverseModeTrigger name="Reversed"/></MapEvent>
        <MeshRenderer name="Belt"><with.ScrollTexture rate="2"/></MeshRenderer>
        <ScrollTextureChangeAction name="Turn" scrollTexture="Belt" changeScrollSpeed="true" scrollSpeed="-3" flipUVY="true"/>)");
    const engine::Material& belt = Find("Belt")->Require<engine::Renderer>().OwnMaterial();
    map->mapEvents[0]->GotoPostActions();  // a saved match is restored before the first frame
    RunFrames(100);
    EXPECT_TRUE(belt.flipY && belt.scroll.y >= 0 && belt.scroll.y <= 1);
    loader->ResetMap();
    RunFrames();
    EXPECT_TRUE(!belt.flipY && Find("Belt")->Require<ScrollTexture>().FinalRate() == 2);
}

TEST_F(VisualsTest, DecorationIsCalmDuringARoundAndStillAtLowQuality) {
    Surroundings::Get().hasGame = Surroundings::Get().isLowQuality = true;
    Surroundings::Get().areRoundsActive = [] { return true; };
    Animator& animator = Load(R"(
        <Animator><state name="Idle"/>
          <with.AnimatorWeightedRandomStateBehavior state="Idle" PercentChance="0.3 0.7 1"/>
          <with.RandomStateBehavior state="Idle"/>
        </Animator>)")
                             .Require<Animator>();
    RunFrames();
    Surroundings::Get().areRoundsActive = nullptr;
    EXPECT_TRUE(animator.GetInteger("Animation") == 2 && animator.GetFloat("Percent") == 1);
    EXPECT_TRUE(animator.GetInteger("Anim") == -1 && !animator.IsEnabled());
}

}  // namespace
}  // namespace maps
