/*
 * Checks how shots pick a target, turn or jump toward it, and decide which units they may hit on
 * the way. The fixture supplies a match with two standing units; a test fires a shot whose model
 * holds the behavior in question, lets some ticks pass, and reads the target, direction, position
 * or filter result. Contacts are made by calling CollideQuorb directly, so no shot has to fly into
 * a unit. Run counts ticks, 60 to a second, and the expected angles and distances follow from
 * that.
 */
#include <gtest/gtest.h>

#include "models/filters/FilterModels.h"
#include "models/projectiles/Curve.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/projectiles/Seeking.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

// Two units that stand still at x -50 and 50 on a track along y = 0.
class Seeking : public testing::Test {
protected:
    // Members are built before this body runs, so both units are already on the track when these
    // two ticks pass.
    Seeking() { match.Run(2); }
    SmallMatch match{[](SmallMatch& m) {
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) {
            unit.maxHealth = 100;
            unit.SetSpeed(0);
        })});
    }};
    // Both come out of match, so match has to stay declared above them. The second argument is a
    // distance along the track: 50 lies at x -50 and 150 at x 50.
    Quorb& left = match.Put("Unit", 50);
    Quorb& right = match.Put("Unit", 150);
};

Ref<Model> Tracks(float maxSeekAngle = 360) {
    return Does<TrackTargetModel>([&](TrackTargetModel& m) {
        m.distance = 100;
        m.trackNewTargets = true;
        m.maxSeekAngle = maxSeekAngle;
        m.turnRate = 600;  // 10 a tick
    });
}

TEST_F(Seeking, TurnsToTheClosestUnitItMayHit) {
    // Left lies toward negative x from here, so the rotation falls from 0: two ticks of 10 give
    // -20, still short of facing the unit.
    Projectile& shot = match.Fire(*Shot({Tracks()}, 9), {-10, 30, 0}, Vector3::forward, Target(&left));
    match.Run(2);
    EXPECT_NEAR(shot.direction.Rotation(), -20, 1e-3);
    EXPECT_NEAR(shot.Rotation(), -20, 1e-3);

    // Searches need a round's clock.
    shot.CollideQuorb(left);
    // A repeated contact with the same unit must not upset the search, which passes over left, 50
    // away, because it was hit, and takes right, about 67 away and within the 100 of Tracks.
    shot.CollideQuorb(left);
    match.sim.roundTime.elapsed += 5;
    match.Run();
    EXPECT_EQ(shot.GetTarget().quorb.Get(), &right);

    // Seen along positive x from (-10, 30), right is about 27 degrees off the heading and left
    // about 143, so a limit of 90 rules out left although it is nearer.
    Projectile& narrow = match.Fire(*Shot({Tracks(90)}, 9), {-10, 30, 0}, {1, 0, 0}, {});
    match.sim.roundTime.elapsed += 5;
    match.Run();
    EXPECT_EQ(narrow.GetTarget().quorb.Get(), &right);  // the other one is behind it
}

TEST_F(Seeking, BouncesSoManyTimes) {
    const Ref<Model> bounces = Does<RetargetOnContactModel>([](RetargetOnContactModel& m) {
        m.distance = 200;
        m.maxBounces = 2;
        m.targetType = TargetType::close;
        m.expireIfNoTargetFound = true;
    });
    Projectile& shot = match.Fire(*Shot({bounces}, 9), left.Position(), Vector3::forward);
    shot.CollideQuorb(left);
    EXPECT_EQ(shot.GetTarget().quorb.Get(), &right);
    EXPECT_NEAR(shot.direction.x, 1, 1e-5);
    EXPECT_NEAR(shot.Rotation(), 90, 1e-4);
    // One of the two bounces is used, so it is the lack of an unhit unit, not the count, that ends
    // the shot.
    shot.CollideQuorb(right);
    EXPECT_TRUE(shot.IsDestroyed());  // nobody is left

    // A unit at the very same place gives no direction.
    Projectile& same = match.Fire(*Shot({bounces}, 9), right.Position(), {0, -1, 0});
    // The new target is where the shot already is, so the vector between them has no length to
    // make a direction from; the target changes and the old direction stays.
    same.CollideQuorb(left);
    EXPECT_EQ(same.GetTarget().quorb.Get(), &right);
    EXPECT_EQ(same.direction, Vector3(0, -1, 0));
}

TEST_F(Seeking, BouncesAfterAWhile) {
    const Ref<Model> bounces = Does<RetargetOnContactModel>([](RetargetOnContactModel& m) {
        m.distance = 200;
        m.maxBounces = 1;
        m.targetType = TargetType::close;
        m.delay = 0.05f;  // 3 ticks
    });
    Projectile& shot = match.Fire(*Shot({bounces}, 9), left.Position(), Vector3::forward);
    shot.CollideQuorb(left);
    match.Run(2);
    EXPECT_EQ(shot.GetTarget().quorb.Get(), nullptr);
    match.Run();
    EXPECT_EQ(shot.GetTarget().quorb.Get(), &right);
    // Right has not been hit and could still be chosen. Nine ticks are three more delays, enough
    // to show a timer that starts itself again.
    shot.SetTarget(Target());
    match.Run(9);
    EXPECT_EQ(shot.GetTarget().quorb.Get(), nullptr);  // that was its one bounce
}

TEST_F(Seeking, LooksPastFiltersForItsTarget) {
    // This filter passes just the current target, so a search that obeyed it could not find right.
    const Ref<Model> onlyTarget = Does<ProjectileFilterModel>(
        [](ProjectileFilterModel& m) { m.filters = {Make<FilterAllExceptTargetModel>("")}; });
    const Ref<Model> bounces = Does<RetargetOnContactDelayModel>([](RetargetOnContactDelayModel& m) {
        m.distance = 200;
        m.maxBounces = 1;
        m.delayFrames = 3;
    });
    Projectile& shot = match.Fire(*Shot({onlyTarget, bounces}, 9), left.Position(), Vector3::forward, Target(&left));
    EXPECT_FALSE(shot.FilterQuorb(right));
    shot.CollideQuorb(left);
    // Three delay frames keep the old target for three ticks and change it on the fourth, while
    // the delay of 0.05 s above changes it on the third.
    match.Run(3);
    EXPECT_EQ(shot.GetTarget().quorb.Get(), &left);
    match.Run();
    EXPECT_EQ(shot.GetTarget().quorb.Get(), &right);
    EXPECT_TRUE(shot.FilterQuorb(right));
}

TEST_F(Seeking, ArrivesInTime) {
    const Ref<Model> arrives = Does<ArriveAtTargetModel>([](ArriveAtTargetModel& m) {
        m.timeToTake = 0.5f;
        m.curveSamples = {0, 1};
        m.filterCollisionWhileMoving = true;
    });
    // The middle of the three samples belongs to half the time, so z is 10 at tick 15 of 30, when
    // the shot has covered 30 of its 60.
    const Ref<Model> rises =
        Does<HeightOffsetProjectileModel>([](HeightOffsetProjectileModel& m) { m.samples = {0, 10, 0}; });
    Projectile& shot = match.Fire(*Shot({arrives, rises}), {0, 0, 0}, Vector3::forward, Target(Vector3{0, 60, 0}));
    match.Run(15);
    EXPECT_NEAR(shot.Position().y, 30, 1e-3);
    EXPECT_NEAR(shot.Position().z, 10, 1e-3);
    EXPECT_FALSE(shot.canCollideWithQuorbs);
    match.Run(15);
    EXPECT_NEAR(shot.Position().y, 60, 1e-3);
    EXPECT_TRUE(shot.canCollideWithQuorbs);
}

TEST_F(Seeking, FollowsTheAttackAndHitsTheHiddenUnitThatOthersSee) {
    const Ref<Model> follows = Does<TrackTargetSharedRangeModel>([](TrackTargetSharedRangeModel& m) {
        m.sharedRangeEnabled = true;
        m.turnRate = 600;  // 10 a tick
    });
    const Ref<Model> blind = Does<ProjectileFilterModel>([](ProjectileFilterModel& m) {
        m.filters = {Make<FilterInvisibleModel>("", [](FilterInvisibleModel& filter) { filter.isActive = true; })};
    });
    const Ref<ProjectileModel> type = Shot({follows, blind}, 9);
    Quorb& hidden = match.Put(*Unit("Hidden", [](QuorbModel& m) { m.isCamo = true; }), 190);
    Tower& tower = match.Place(*Shooting(WeaponOf(1, type)), {0, 30});
    Projectile& shot = match.Fire(*type, {0, 30, 0});
    Projectile& stray = match.Fire(*type, {0, 30, 0});
    // The target reaches the shot from the attack's frameTarget by way of this weapon. The stray
    // has no such link and gets no target.
    shot.weapon = &WeaponOn(tower);
    AttackOn(tower).frameTarget = Target(&hidden);
    match.Run(2);
    EXPECT_EQ(shot.GetTarget().quorb.Get(), &hidden);
    EXPECT_NEAR(shot.Rotation(), 20, 1e-3);
    EXPECT_TRUE(shot.FilterQuorb(hidden));
    // Both shots share one model, so leave to hit the hidden unit has to be kept per shot.
    EXPECT_FALSE(stray.FilterQuorb(hidden));  // of the same definition
}

TEST_F(Seeking, StaysOnItsTargetUntilThatIsGone) {
    const Ref<Model> stays = Does<InstantModel>([](InstantModel& m) { m.destroyIfInvalid = true; });
    Projectile& shot = match.Fire(*Shot({stays}, 9), {0, 90, 0}, Vector3::forward, Target(&right));
    match.Run();
    EXPECT_EQ(shot.Position(), right.Position());
    right.Destroy();
    match.Run();
    EXPECT_TRUE(match.All<Projectile>().empty());
}

TEST_F(Seeking, FliesAnArcAndHitsNothingBeforeItLands) {
    const Ref<Model> flies = Does<FollowPathModel>([](FollowPathModel& m) {
        m.path = {{0, 0, 0}, {0, 10, 0}};
        m.speed = 60;
    });
    // The curve is 12 long and the path 10, at 1 a tick. Tick 5 is half of the path and meets the
    // curve's middle point, z 8.
    const Ref<Model> arc = Does<ProjectileHeightModel>(
        [](ProjectileHeightModel& m) { m.heightEase = {{0, 0, 0}, {6, 0, 8}, {12, 0, 0}}; });
    const Ref<Model> waits = Does<ProjectileFilterModel>(
        [](ProjectileFilterModel& m) { m.filters = {Make<FilterCollisionWhileMovingModel>("")}; });
    Projectile& shot = match.Fire(*Shot({flies, arc, waits}, 9), {0, 50, 0});
    match.Run(5);
    EXPECT_NEAR(shot.Position().z, 8, 1e-3);
    EXPECT_FALSE(shot.FilterQuorb(left));
    match.Run(5);
    EXPECT_NEAR(shot.Position().z, 0, 1e-3);
    EXPECT_TRUE(shot.FilterQuorb(left));

    // Where a buff brings the arc, the shot comes down from the weapon that fired it.
    const Ref<Model> level =
        Does<ProjectileHeightModel>([](ProjectileHeightModel& m) { m.heightEase = {{0, 0, 0}, {12, 0, 0}}; });
    const Ref<ProjectileModel> plain = Shot({flies}, 9);
    Tower& tower = match.Place(*Shooting(WeaponOf(1, plain, [](WeaponModel& m) { m.ejectZ = 6; })), {0, 50});
    Projectile& buffed = match.Fire(*plain, {0, 50, 0}, Vector3::forward, {}, &tower);
    buffed.weapon = &WeaponOn(tower);
    // The weapon is set first, since the start height is its ejectZ. The new curve is flat, so the
    // height is what remains of that: 6 * (1 - 5 / 10) = 3.
    buffed.UpdateRootModel(*Shot({flies, level}, 9));
    match.Run(5);
    EXPECT_NEAR(buffed.Position().z, 3, 1e-3);
}

}  // namespace
}  // namespace simulation
