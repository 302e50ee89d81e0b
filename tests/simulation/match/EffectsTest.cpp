/*
 * Tests SpawnEffect: when it makes an entity, when it returns null, and where the new entity
 * stands. A throwaway effect is only noted in a list of the simulation, so null doesn't always
 * mean that nothing happened.
 */
#include <gtest/gtest.h>

#include "simulation/SmallMatch.h"
#include "simulation/show/AudioManager.h"
#include "simulation/space/DisplayBehavior.h"

namespace simulation {
namespace {

TEST(Effects, AppearAsOftenAsTheirLimitAllows) {
    SmallMatch match([](SmallMatch&) {});
    Simulation& sim = match.sim;
    EXPECT_FALSE(sim.SpawnEffect({.asset = ""}));
    EXPECT_FALSE(sim.SpawnEffect({.asset = "Puff", .position = {1, 2, 3}, .throwawayEffect = true}));
    ASSERT_EQ(sim.throwawayEffects.size(), 1u);
    EXPECT_EQ(sim.throwawayEffects[0].position, Vector3(1, 2, 3));

    const auto spawn = [&](int limit) { return sim.SpawnEffect({.asset = "Boom", .limit = limit}) != nullptr; };
    EXPECT_TRUE(spawn(3));
    // One Boom is there and the limit in force is 3, so this one passes and brings in its own
    // limit of 1. That limit then stops the next.
    EXPECT_TRUE(spawn(1));  // still by the limit that the last one came with
    EXPECT_FALSE(spawn(1));
    EXPECT_TRUE(spawn(EffectRequest::kNoLimit));
    match.Run();
    EXPECT_TRUE(spawn(1));
}

TEST(Effects, StandWhereTheyWereMade) {
    SmallMatch match([](SmallMatch&) {});
    auto& followed = match.sim.factory.Create<Entity>().AddBehavior<TransformBehavior>();
    followed.SetPosition({5, 6, 0});
    Entity* one = match.sim.SpawnEffect({.asset = "Ring", .position = {1, 1, 0}, .lifespan = 1, .scale = 2});
    Entity* other = match.sim.SpawnEffect(
        {.asset = "Ring", .lifespan = 1, .transform = &followed, .followTransformPosition = true});
    // No tick has run, so the place and the scale must be right as soon as SpawnEffect returns.
    // The second effect was given no position and takes that of the transform it follows.
    EXPECT_EQ(one->GetTransformBehavior()->Position(), Vector3(1, 1, 0));
    EXPECT_EQ(one->GetTransformBehavior()->scale, Vector3(2, 2, 2));
    EXPECT_EQ(other->GetTransformBehavior()->Position(), Vector3(5, 6, 0));
    EXPECT_EQ(other->GetDisplayBehavior()->node.ObjectId(), "Ring");
}

}  // namespace
}  // namespace simulation
