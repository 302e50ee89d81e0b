/*
 * Checks display models and small general behaviors: collision circles, a followed transform,
 * ageing and the blank sound. The tests fix what equality takes into account, how seconds become
 * frames, and that the blank sound exists once.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"

namespace models {
namespace {

TEST(CollisionGroups, AreEqualByTheirCirclesAlone) {
    using Circle = CollisionGroupModel::CollisionGroupData;
    const auto group = [](std::initializer_list<float> radii, float turned) {
        return Make<CollisionGroupModel>("g", [&](CollisionGroupModel& m) {
            // The array gets its full size before the circles are set by index, so the counter has
            // to advance once per radius.
            m.collisionGroup = Array<Circle>(static_cast<int>(radii.size()));
            int i = 0;
            for (float radius : radii) {
                m.collisionGroup.Set(i++, MakeRecord<Circle>([&](Circle& c) {
                                              c.radius = radius;
                                              c.precalculatedOffset = {turned, 0, 0};
                                          }).Get());
            }
        });
    };
    // The precalculated offsets, 0 and 5, are ignored; radii and the number of circles are
    // compared.
    EXPECT_TRUE(group({1, 2}, 0)->IsEqual(group({1, 2}, 5).Get()));
    EXPECT_FALSE(group({1, 2}, 0)->IsEqual(group({1, 3}, 0).Get()));
    EXPECT_FALSE(group({1, 2}, 0)->IsEqual(group({1}, 0).Get()));
}

TEST(GenericBehaviors, CompareTheLifeTheyFollow) {
    // Just an address to follow; its value plays no part.
    int object = 0;
    const auto follow = [&](std::int32_t id, float x) {
        return Make<FollowTransformPositionModel>("f", [&](FollowTransformPositionModel& m) {
            // A transform is an object together with the id of its life, so the same address with
            // another id is a different target.
            m.transform = {&object, id};
            m.offset = {x, 2, 3};
        });
    };
    EXPECT_TRUE(follow(1, 2)->IsEqual(follow(1, 2).Get()));
    EXPECT_TRUE(follow(1, 2)->IsEqual(follow(1, 2)->Clone().Get()));
    EXPECT_FALSE(follow(1, 2)->IsEqual(follow(2, 2).Get()));  // the same object in a later life
    EXPECT_FALSE(follow(1, 2)->IsEqual(follow(1, 1).Get()));
}

TEST(GenericBehaviors, AgeInTicks) {
    const Ref<AgeingDestroyModel> ageing = Make<AgeingDestroyModel>("a", [](AgeingDestroyModel& m) { m.time = 2; });
    // Two seconds give 119 frames, one short of 120, and half a second gives 29. SetTime must
    // refresh the frames as well.
    EXPECT_EQ(ageing->timeFrames, 119);
    ageing->SetTime(0.5f);
    EXPECT_EQ(ageing->timeFrames, 29);
}

// Cloning the blank sound returns the same object, so comparing against Blank() still works on
// copies.
TEST(Sounds, HaveOneBlank) { EXPECT_EQ(SoundModel::Blank()->Clone(), SoundModel::Blank()); }

}  // namespace
}  // namespace models
