/*
 * Checks where shots are after a known number of ticks under each kind of movement: straight,
 * slowing, along the track, along a path of their own, falling, rebounding and held inside the
 * field. Speeds are given per second and chosen so that a tick moves a simple distance, which lets
 * the expected places be worked out by hand. Most tests look just before the end of a movement and
 * again after it.
 */
#include <gtest/gtest.h>

#include "simulation/SmallMatch.h"
#include "simulation/projectiles/Motion.h"

namespace simulation {
namespace {

// Speed is per second, and the ticks are turned into seconds for the model.
Ref<Model> Flies(float speed, int ticks) {
    return Does<TravelStraitModel>([&](TravelStraitModel& m) {
        m.speed = speed;
        m.lifespan = static_cast<float>(ticks) / 60;
    });
}

// Positions are sums of many small float steps, so they are compared with a tolerance. The message
// of the first check adds the other two coordinates.
void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_NEAR(a.x, b.x, 1e-3) << "y " << a.y << " z " << a.z;
    EXPECT_NEAR(a.y, b.y, 1e-3);
    EXPECT_NEAR(a.z, b.z, 1e-3);
}

class Motion : public testing::Test {
protected:
    SmallMatch match{[](SmallMatch& m) {
        m.SetUnits({Unit("Unit")});
        // Covers x from 50 to 90. Shots that fly along x at y = 0 meet its edge at 50.
        m.map->areas = {Ground("Wall", AreaType::unplaceable, {{50, -50}, {90, 50}},
                               [](AreaModel& area) { area.isBlocker = true; })};
    }};
};

TEST_F(Motion, StraightUntilItsTimeIsOver) {
    Projectile& shot = match.Fire(*Shot({Flies(120, 10)}), {0, 0, 5}, {1, 0, 0});
    auto& travel = *shot.entity->GetBehavior<TravelStrait>();
    match.Run(5);
    ExpectNear(shot.Position(), {10, 0, 5});  // 2 a tick
    // Five of the ten ticks are left, at 2 each.
    EXPECT_NEAR(travel.GetRemainingDistance(), 10, 1e-3);
    match.Run(4);
    EXPECT_FALSE(shot.IsDestroyed());
    match.Run();
    EXPECT_TRUE(shot.IsDestroyed());
}

TEST_F(Motion, StraightAsFarAsOneDrawSays) {
    // A copy of the generator, taken before the shot is fired, foretells the draw without using it
    // up. Taken later, it would already be past that number.
    MatchRandom same = match.sim.random;
    // The range lies between 20 and 60. Adding 0.5 before cutting off the fraction rounds it to
    // whole ticks.
    const int ticks = TruncToInt(20 + 40 * same.NextDouble() + 0.5);  // 1 a tick
    Projectile& shot = match.Fire(
        *Shot({Does<RandomRangeTravelStraightModel>([](auto& m) { m.minRange = 20, m.maxRange = 60, m.speed = 60; })}),
        {0, 0, 0});
    match.Run(ticks - 1);
    // Without a direction a shot flies along y.
    ExpectNear(shot.Position(), {0, static_cast<float>(ticks - 1), 0});
    match.Run();
    EXPECT_TRUE(shot.IsDestroyed());
}

TEST_F(Motion, SlowsDownToAStand) {
    const Ref<Model> slower = Does<AccelerateModel>([](AccelerateModel& m) {
        // Per tick this takes 1800 / 3600 = 0.5 off a speed of 1 a tick. The shot moves 1, then
        // 0.5, and then stands; it does not turn back.
        m.acceleration = 1800;
        m.decelerate = true;
    });
    Projectile& shot = match.Fire(*Shot({Flies(60, 100), slower}), {0, 0, 0});
    match.Run(10);
    ExpectNear(shot.Position(), {0, 1.5f, 0});  // 1 + 0.5
}

TEST_F(Motion, AlongTheTrackFromTheUnit) {
    const auto along = [](bool reverse) {
        return Does<TravelAlongPathModel>([&](TravelAlongPathModel& m) {
            m.speedFrames = 2;
            m.lifespanFrames = 1000;
            m.reverse = reverse;
        });
    };
    Quorb& unit = match.Put("Unit", 50);
    // Both are fired at the origin but start from the place of their target on the track, at x =
    // -50. Ten ticks of 2 bring them to -30 and -70.
    Projectile& forth = match.Fire(*Shot({along(false)}, 5), {0, 0, 0}, Vector3::forward, Target(&unit));
    Projectile& back = match.Fire(*Shot({along(true)}, 5), {0, 0, 0}, Vector3::forward, Target(&unit));
    match.Run(10);
    EXPECT_NEAR(forth.Position().x, -30, 0.1);
    EXPECT_NEAR(forth.Rotation(), 90, 1e-3);
    EXPECT_NEAR(back.Position().x, -70, 0.1);
    EXPECT_NEAR(back.Rotation(), 270, 1e-3);
    // The lifespan of 1000 ticks is far from over, so it is the ends of the track that finish both
    // shots.
    match.Run(70);
    EXPECT_TRUE(match.All<Projectile>().empty());
}

TEST_F(Motion, AlongAPathThatIsTurnedWithTheShot) {
    for (const bool ends : {false, true}) {
        const Ref<Model> path = Does<FollowPathModel>([&](FollowPathModel& m) {
            // The path is 15 long and is walked at 1 a tick, so tick 15 reaches its last point.
            m.path = {{0, 0, 0}, {10, 0, 0}, {10, 5, 0}};
            m.speed = 60;
            m.destroyAtEndOfPath = ends;
        });
        Projectile& straight = match.Fire(*Shot({path}), {1, 1, 1});
        Projectile& turned = match.Fire(*Shot({path}), {0, 0, 0}, {1, 0, 0});
        match.Run(15);
        // The path is laid out from the shot: its y points ahead and its x to the left. Flying
        // along y, {10, 5} becomes {-10, 5} from the start {1, 1}. Flying along x, it becomes {5,
        // 10}.
        ExpectNear(straight.Position(), {-9, 6, 1});
        ExpectNear(turned.Position(), {5, 10, 0});
        match.Run(5);
        EXPECT_EQ(straight.IsDestroyed(), ends);
        // A shot that is not destroyed stays at the last point.
        if (!ends) ExpectNear(straight.Position(), {-9, 6, 1});
    }
}

TEST_F(Motion, DownToTheGround) {
    for (const bool expires : {false, true}) {
        const Ref<Model> falls = Does<FallToGroundModel>([&](FallToGroundModel& m) {
            m.timeToTake = 0.5f;
            m.expireOnContact = expires;
            m.groundOffset = 1;
        });
        Projectile& shot = match.Fire(*Shot({falls}), {0, 0, 63});
        match.Run(15);
        EXPECT_NEAR(shot.Position().z, 33, 1e-3);  // halfway from 63 to 3
        // The fall takes 30 ticks, so the thirty-first is past its end. The shot is then either
        // gone or rests at 3 without sinking further.
        match.Run(16);
        EXPECT_EQ(shot.IsDestroyed(), expires);
        if (!expires) { EXPECT_EQ(shot.Position().z, 3); }
    }
}

TEST_F(Motion, OffWalls) {
    Projectile& shot =
        match.Fire(*Shot({Flies(600, 100), Does<ProjectileBlockerCollisionReboundModel>()}), {35, 0, 0}, {1, 0, 0});
    match.Run(2);  // 10 a tick: 5 beyond the wall
    // The steps lead to 45 and then 55. The 5 beyond the edge at 50 are folded back to 45, and the
    // direction is turned round.
    ExpectNear(shot.Position(), {45, 0, 0});
    ExpectNear(shot.direction, {-1, 0, 0});
    match.Run(2);
    ExpectNear(shot.Position(), {25, 0, 0});
}

TEST_F(Motion, StaysInsideTheField) {
    const Ref<Model> path = Does<FollowPathModel>([](FollowPathModel& m) {
        // For a shot that faces along y, a negative x of the path leads to the right, so both
        // shots run from 145 towards 245.
        m.path = {{0, 0, 0}, {-100, 0, 0}};
        m.speed = 600;
    });
    Projectile& kept = match.Fire(*Shot({path, Does<KeepInBoundsModel>()}), {145, 0, 3});
    Projectile& ended = match.Fire(*Shot({path, Does<ExpireProjectileAtScreenEdgeModel>()}), {145, 0, 3});
    match.Run(3);
    // Three ticks would have led to 175. The shot is held at the edge, 150, and keeps its height.
    ExpectNear(kept.Position(), {150, 0, 3});
    EXPECT_TRUE(ended.IsDestroyed());
}

}  // namespace
}  // namespace simulation
