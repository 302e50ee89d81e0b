/*
 * Checks how pictures follow the things they belong to and when they end. The fixture gives each
 * test an entity with a transform, and Show adds a display to it whose node reads its place from
 * that transform. Later tests leave the node and look at whole entities that are tied to a
 * transform or a tower: effects, followers and entities that end together with a tower. Most
 * changes of place need a tick before a follower shows them, while the node of a display needs
 * none.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/space/Attachments.h"
#include "simulation/space/DisplayBehavior.h"

namespace simulation {
namespace {

Ref<DisplayModel> Look(Text asset, bool ignoreRotation = false) {
    return Make<DisplayModel>("", [&](DisplayModel& m) {
        m.display = asset;
        m.layer = 3;
        m.ignoreRotation = ignoreRotation;
    });
}

class Display : public testing::Test {
protected:
    // Stands in for a real graphic and only counts. It lives on the stack of a test, so its
    // Destroy must not free it.
    struct Picture : NodeGraphic {
        int destroyed = 0;
        void Destroy() override { ++destroyed; }
    };
    // The order of these members matters: the entity comes from the match and the transform from
    // the entity.
    SmallMatch match{[](SmallMatch&) {}};
    Entity& entity = match.sim.factory.Create<Entity>();
    TransformBehavior& transform = entity.AddBehavior<TransformBehavior>();
    DisplayBehavior& Show(DisplayModel& look) {
        // The cast holds because a DisplayModel makes a DisplayBehavior.
        return static_cast<DisplayBehavior&>(*entity.AddBehaviorFromModel(look));
    }
};

TEST_F(Display, SharesThePlaceOfTheTransform) {
    DisplayNode& node = Show(*Look("Dart")).node;
    // The transform changes after the node was made and no tick runs, so the node must read it at
    // the moment it is asked.
    transform.SetPosition({1, 2, 3});
    transform.rotation = 90;
    transform.scale = {1.5f, 1.5f, 1};
    EXPECT_TRUE(node.IsShown());
    EXPECT_EQ(node.Position(), Vector3(1, 2, 3));
    EXPECT_EQ(node.Rotation(), 90);
    EXPECT_EQ(node.layer, 3);
    // Offsets belong to the node alone: the position adds up, 3 + 5 = 8, the scale multiplies, 1.5
    // * 2 = 3, and the transform keeps its own values.
    node.positionOffset = {0, 0, 5};
    node.scaleOffset = {2, 2, 1};
    EXPECT_EQ(node.Position(), Vector3(1, 2, 8));
    EXPECT_EQ(node.Scale(), Vector3(3, 3, 1));
    EXPECT_EQ(transform.Position(), Vector3(1, 2, 3));

    // The transform is still turned by 90, which this look ignores.
    EXPECT_EQ(Show(*Look("Arrow", true)).node.Rotation(), 0);
}

TEST_F(Display, AnotherAssetNeedsAnotherPicture) {
    const Ref<DisplayModel> dart = Look("Dart");
    DisplayBehavior& display = Show(*dart);
    Picture picture;
    display.node.graphic = &picture;
    // A different model object with the same asset keeps the picture, so it is the asset that is
    // compared.
    display.UpdatedModel(*Look("Dart"));
    EXPECT_EQ(picture.destroyed, 0);
    display.UpdatedModel(*Look("Bomb"));
    EXPECT_EQ(picture.destroyed, 1);

    // The picture is hung up again before each step, so that the step has something to destroy.
    display.node.graphic = &picture;
    display.Disconnect();
    EXPECT_EQ(picture.destroyed, 2);
    EXPECT_FALSE(display.node.IsShown());
    display.Connect();
    EXPECT_TRUE(display.node.IsShown());
    display.node.graphic = &picture;
    display.Destroy();
    EXPECT_EQ(picture.destroyed, 3);
}

TEST_F(Display, APictureIsSentAwayWhenTheMatchEnds) {
    Picture picture;
    Show(*Look("Dart")).node.graphic = &picture;
    // The picture dies with this test body, before the match of the fixture does, so Delete has to
    // be done with it.
    match.sim.Delete();
    EXPECT_EQ(picture.destroyed, 1);
}

TEST_F(Display, TheHighestAnimationOfAFrameWins) {
    DisplayNode node;
    // No frame passes between the calls. After 3 a 2 changes nothing, but 0 and -1 take hold at
    // once even though they are lower, and the next higher number counts from there.
    for (const auto& [asked, expected] : {std::pair{3, 3}, {2, 3}, {0, 0}, {3, 3}, {-1, -1}, {1, 1}}) {
        node.SetAnimationState(asked);
        EXPECT_EQ(node.AnimationState(), expected);
    }
}

TEST_F(Display, EffectsEndWithWhatTheyHangOn) {
    transform.SetPosition({5, 0, 0});
    Entity* follower = match.sim.SpawnEffect(
        {.asset = "Ring", .lifespan = 1, .transform = &transform, .followTransformPosition = true});
    Entity* tied = match.sim.SpawnEffect(
        {.asset = "Ring", .lifespan = 0.05f, .transform = &transform, .destroyOnTransformDestroy = true});
    transform.SetPosition({7, 0, 0});
    // A lifespan of 0.05 s would be over after 3 ticks, so 5 are enough to show that the tied
    // effect outlives it.
    match.Run(5);
    EXPECT_EQ(follower->GetTransformBehavior()->Position(), Vector3(7, 0, 0));
    EXPECT_FALSE(tied->IsDestroyed());  // its lifespan does not count
    entity.Destroy();
    EXPECT_TRUE(tied->IsDestroyed());
    match.Run();
    EXPECT_EQ(follower->GetTransformBehavior()->Position(), Vector3(7, 0, 0));  // where it was left
    // With the 5 and the 1 before, this makes 58 ticks, one short of the lifespan.
    match.Run(52);
    EXPECT_FALSE(follower->IsDestroyed());
    match.Run();  // 1 s is 59 ticks
    EXPECT_TRUE(follower->IsDestroyed());
}

TEST_F(Display, FollowersKeepTheirOffsets) {
    // Without the written return type the lambda would return a copy, which no tick would move.
    const auto follower = [&](const Ref<Model>& how) -> TransformBehavior& {
        auto& own = match.sim.factory.CreateEntityWithBehavior<TransformBehavior>();
        own.entity->AddBehaviorFromModel(*how);
        return own;
    };
    const TransformBehavior& whole =
        follower(Does<FollowTransformModel>([&](auto& m) { m.transform = Refer(transform), m.offset = {0, 0, 4}; }));
    const TransformBehavior& turning = follower(
        Does<FollowTransformRotationModel>([&](auto& m) { m.transform = Refer(transform), m.rotationOffset = 5; }));
    transform.SetPosition({1, 2, 3});
    transform.rotation = 40;
    // Followers catch up in a tick. One takes position and rotation, with 3 + 4 = 7 for the
    // height; the other takes the rotation only, 40 + 5, and stays at zero.
    match.Run();
    EXPECT_EQ(whole.Position(), Vector3(1, 2, 7));
    EXPECT_EQ(whole.rotation, 40);
    EXPECT_EQ(turning.Position(), Vector3::zero);
    EXPECT_EQ(turning.rotation, 45);
}

TEST_F(Display, WhatIsTiedToATowerEndsWithItsFormOrWithItself) {
    Tower& tower = match.Place(*TowerOf("Dart"), {0, 50});
    const auto tied = [&](const Ref<Model>& how) {
        Entity& own = match.sim.factory.Create<Entity>();
        // The handle is taken before the behavior is added, because that behavior may end the
        // entity at once, as in the last check.
        const Handle<Entity> held = &own;
        own.AddBehaviorFromModel(*how);
        return held;
    };
    const auto toForm = Does<DestroyOnTowerSoldModel>([&](auto& m) { m.tower = Refer(tower); });
    const auto toTower = Does<DestroyOnTransformDestroyModel>([&](auto& m) { m.transform = Refer(tower); });
    const Handle<Entity> ofFirstForm = tied(toForm), ofTower = tied(toTower);
    // The upgrade ends what hung on the old form, while the tower itself goes on. The same model
    // used afterwards ties to the new form.
    match.sim.towerManager->UpgradeTower(-1, tower, *TowerOf("Dart"), 0, {});
    const Handle<Entity> ofSecondForm = tied(toForm);
    EXPECT_TRUE(!ofFirstForm && ofTower && ofSecondForm);
    match.sim.SellTower(tower, -1);
    EXPECT_FALSE(ofTower || ofSecondForm);
    EXPECT_FALSE(tied(toForm) || tied(toTower));  // too late
}

}  // namespace
}  // namespace simulation
