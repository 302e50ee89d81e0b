/*
 * Moves shots tick by tick: straight ahead, back to where they were fired, along the track or
 * along a path of their own. Some behaviours add a step to the place that the shot already has,
 * while others work the place out anew from a distance travelled. Several depend on each other:
 * Accelerate acts only through the fields of TravelStrait and TrackTarget, ProjectileHeight reads
 * the progress of FollowPath, and KeepInBounds removes FollowPath. The rebound compares the shot's
 * place with the one it saw last, so it has to run after whatever moved the shot.
 */
#include "simulation/projectiles/Motion.h"

#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Seeking.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Weapon.h"
#include "util/Constants.h"
#include "util/Polygon.h"

namespace simulation {

SIMULATION_CLASS(TravelStrait)
SIMULATION_CLASS(RandomRangeTravelStraight)
SIMULATION_CLASS(Accelerate)
SIMULATION_CLASS(TravelTowardsEmitTower)
SIMULATION_CLASS(TravelAlongPath)
SIMULATION_CLASS(FollowPath)
SIMULATION_CLASS(ProjectileHeight)
SIMULATION_CLASS(FallToGround)
SIMULATION_CLASS(Instant)
SIMULATION_CLASS(Rotate)
SIMULATION_CLASS(ProjectileZeroRotation)
SIMULATION_CLASS(KeepInBounds)
SIMULATION_CLASS(ExpireProjectileAtScreenEdge)
SIMULATION_CLASS(ProjectileBlockerCollisionRebound)

// ---- straight ahead -------------------------------------------------------------------------------------------------

void TravelStrait::TakeDefinition() {
    // Runs again when the model is updated, which discards any speed that Accelerate has built up.
    // The lifespan still counts from createdAt, so a new one lengthens or shortens the life of a
    // shot in flight.
    speedFrames = Definition().speedFrames;
    lifespanFrames_ = projectile->lifespan = Definition().lifespanFrames;
}

float TravelStrait::GetRemainingDistance() const {
    const auto lifespan = static_cast<float>(lifespanFrames_);
    const auto left = static_cast<float>(projectile->createdAt + lifespanFrames_ - Sim().time.elapsed);
    // With speed 5, lifespan 60 and 15 ticks left this gives 5 * 60 * (15 / 60) = 75.
    return Definition().speedFrames * lifespan * (left / lifespan);
}

void TravelStrait::State(MatchState& state) {
    state.Add("speedFrames", speedFrames);
    state.Add("lifespanFrames", lifespanFrames_);
}

void RandomRangeTravelStraight::OnInitialise() {
    // Set only here: when a later model brings another speed, Recalculate still divides by this
    // first one.
    startSpeed_ = Definition().speed;
    Recalculate();
}

void RandomRangeTravelStraight::Recalculate() {
    // Draws a range and turns it into ticks, rounded to the nearest by the 0.5. Range 150 at speed
    // 300 takes 0.5 seconds, which is 25 ticks if a tick lasts 0.02. Each call draws again, so an
    // updated model also gives the shot a new range.
    const double range =
        Sim().random.NextDouble() * static_cast<double>(Definition().maxRange - Definition().minRange) +
        static_cast<double>(Definition().minRange);
    lifespanFrames = TruncToInt(range / static_cast<double>(startSpeed_) / static_cast<double>(kFixedUpdateTime) + 0.5);
}

void RandomRangeTravelStraight::Process(int elapsed) {
    if (elapsed - projectile->createdAt >= lifespanFrames) return projectile->Expire();
    projectile->SetPosition(projectile->Position() + projectile->direction * Definition().speedFrames);
}

void RandomRangeTravelStraight::State(MatchState& state) {
    state.Add("lifespanFrames", lifespanFrames);
    state.Add("startSpeed", startSpeed_);
}

void Accelerate::FindBehaviors() {
    travel_ = entity->GetBehavior<TravelStrait>();
    track_ = entity->GetBehavior<TrackTarget>();
}

// Slower down to 0, or faster up to the limit.
static void Change(float& value, float by, float max, bool decelerate) {
    // A value already above the limit drops to it at once: 12 with step 1 and limit 10 becomes 10.
    value = decelerate ? Max(value - by, 0.0f) : Min(value + by, max);
}

void Accelerate::Process(int) {
    const AccelerateModel& definition = Definition();
    if (TravelStrait* travel = travel_.Get())
        Change(travel->speedFrames, definition.accelerationFrames, definition.maxSpeedFrames, definition.decelerate);
    if (TrackTarget* track = track_.Get())
        Change(track->turnRatePerFrame, definition.turnRateChangeFrames, definition.maxTurnRateFrames,
               definition.decelerate);
}

void TravelTowardsEmitTower::Process(int) {
    const Vector3 way = projectile->emittedFrom - projectile->Position();
    // Exactly at the place of firing there is no direction to take, so the last one stays.
    if (way.MagnitudeSquared() > 0) targetDirection_ = way.Normalized();
    SubStep(1);
}

void TravelTowardsEmitTower::SubStep(float frames) {
    projectile->SetPosition(projectile->Position() + targetDirection_ * Definition().speedFrames * frames);
}

void TravelTowardsEmitTower::State(MatchState& state) { state.Add("targetDirection", targetDirection_); }

// ---- along a line ---------------------------------------------------------------------------------------------------

void TravelAlongPath::SetTarget(const Target& target) {
    const Quorb* unit = target.quorb.Get();
    // Without a unit the path stays null, and the first Process expires the shot.
    if (!unit) return;
    path = unit->path;
    distanceTraveled = unit->distanceTraveled;
}

void TravelAlongPath::Process(int elapsed) {
    const TravelAlongPathModel& definition = Definition();
    distanceTraveled += definition.reverse ? -definition.speedFrames : definition.speedFrames;
    if (!path || elapsed - projectile->createdAt >= definition.lifespanFrames) return projectile->Expire();
    // The distance may now lie on another path than before, so the path is looked up before the
    // end checks and the placing, which both use it.
    path = &path->DistanceToPath(distanceTraveled, nullptr);
    if (definition.reverse ? path->IsStartOfMap(distanceTraveled) : path->IsEndOfMap(distanceTraveled))
        return projectile->Expire();

    const QuickPointInfo place = path->DistanceToPointInfo(distanceTraveled);
    if (!definition.disableRotateWithPathDirection) {
        const float rotation = definition.reverse ? place.rotation + 180 : place.rotation;
        // The first tick takes the track's rotation as it is. Later ones close 15 percent of the
        // gap, so a turn from 0 to 90 goes through 13.5 and then about 25.
        prevRot_ = Math::LerpAngle(prevRot_ == kNone ? rotation : prevRot_, rotation, 0.15f);
        projectile->SetRotation(prevRot_);
    }
    projectile->SetPosition(hasOffsetPosition ? place.point + offsetPosition : place.point);
}

void TravelAlongPath::State(MatchState& state) {
    state.Add("distanceTraveled", distanceTraveled);
    state.Add("hasOffsetPosition", hasOffsetPosition);
    state.Add("offsetPosition", offsetPosition);
    state.Add("prevRot", prevRot_);
}

static std::span<const Vector3> Points(const Array<Vector3>& points) { return {points.begin(), points.end()}; }

void FollowPath::OnInitialise() {
    path_.Set(Points(Definition().path), true);
    easePath_.Set(Points(Definition().easePath));
}

void FollowPath::Process(int) {
    const PathImpl& timing = Timing();
    const float length = timing.Length();
    if (path_.IsEmpty() || DistanceTravelled > length) return;
    DistanceTravelled += Definition().speedFrames;
    if (DistanceTravelled > length) {
        if (Definition().destroyAtEndOfPath) return projectile->Expire();
        // There is no return here: the shot still takes its place for this last step before it
        // rests.
        SetPaused(true);
    }
    Vector3 place = timing.DistanceToPoint(DistanceTravelled);
    // The ease path's x is the progress. If its largest x is 200, a point with x 50 means a
    // quarter of the way, which is 100 along a path of length 400.
    if (!easePath_.IsEmpty()) place = path_.DistanceToPoint(place.x / easePath_.FindPathMax() * path_.Length());
    // The path's points are relative to the place of firing, so they must be turned before that
    // place is added.
    place.Rotate(projectile->EjectRotation);
    projectile->SetPosition(projectile->emittedFrom + place);
}

void FollowPath::State(MatchState& state) { state.Add("distanceTravelled", DistanceTravelled); }

// ---- height, turning and places -------------------------------------------------------------------------------------

// A buff may add this to a shot in flight, so the height is that of the weapon, and not of the shot.
void ProjectileHeight::OnInitialise() {
    OnUpdatedModel();
    const Tower* tower = projectile->EmittedBy();
    const Vector3 from = tower ? tower->Position() : projectile->Position();
    Weapon* weapon = projectile->weapon.Get();
    startHeight_ = weapon ? weapon->GetEmitPosition(from).z + weapon->Definition().ejectZ : from.z;
}

void ProjectileHeight::OnUpdatedModel() { heightEase_.Set(Points(Definition().heightEase)); }

void ProjectileHeight::Process(int) {
    const auto* flight = heightEase_.IsEmpty() ? nullptr : entity->GetBehavior<FollowPath>();
    if (!flight) return;
    // The start height sinks evenly to 0 while the z of the ease path is added: from 40, at
    // progress 0.25, it is 30 plus that z. Progress can pass 1 by part of a step, hence the Min.
    // FollowPath writes z as well, so this must run after it.
    const float progress = flight->DistanceTravelled / flight->GetPathLength();
    Vector3 position = projectile->Position();
    position.z = startHeight_ - Min(1.0f, progress) * startHeight_ +
                 heightEase_.DistanceToPoint(progress * heightEase_.Length()).z;
    projectile->SetPosition(position);
}

void ProjectileHeight::State(MatchState& state) { state.Add("startHeight", startHeight_); }

void FallToGround::SetStartPosition(Vector3 position) {
    // The speed is measured to the ground without terrain, but the fall stops at the terrain. From
    // 100 to ground 10 in 2 seconds the speed is 45; terrain of 20 stops the shot at 30, after
    // about 1.6 seconds.
    const float ground = Definition().groundOffset + Constants::trackProjHeight;
    groundHeight_ = ground + Sim().map->GetTerainHeight(position.ToVector2());
    speed_ = (position.z - ground) / Definition().timeToTake;
}

void FallToGround::Process(int) {
    Vector3 position = projectile->Position();
    position.z -= speed_ * kFixedUpdateTime;
    // Written as a negation so that a NaN height also counts as landed, as when a shot starts at
    // ground level with a timeToTake of 0.
    if (!(position.z > groundHeight_)) {
        if (Definition().expireOnContact) return projectile->Expire();
        position.z = groundHeight_;
    }
    projectile->SetPosition(position);
}

void FallToGround::State(MatchState& state) {
    state.Add("speed", speed_);
    state.Add("groundHeight", groundHeight_);
}

void Instant::Process(int) {
    const Target& target = projectile->GetTarget();
    if (target.IsValid()) projectile->SetPosition(*target.Position());
    else if (Definition().destroyIfInvalid) projectile->Destroy();
}

void KeepInBounds::Process(int) {
    const Vector3 position = projectile->Position();
    if (Map::IsPointOnMap(position)) return;
    const Vector2 inside = Map::GetPointWithinMap(position.ToVector2());
    projectile->SetPosition({inside.x, inside.y, position.z});
    // FollowPath works out its place from the distance travelled, so it would carry the shot
    // outside again on the next tick.
    entity->ForEachBehavior<FollowPath>([this](FollowPath& flight) { projectile->RemoveBehavior(flight); });
}

void ExpireProjectileAtScreenEdge::Process(int) {
    if (!Map::IsPointOnMap(projectile->Position())) projectile->Expire();
}

// At the first side crossed, the rest of the step goes on in the mirrored direction.
void ProjectileBlockerCollisionRebound::Process(int) {
    const Vector2 from = lastPosition_.ToVector2();
    const Vector2 to = projectile->Position().ToVector2();
    for (const Area* area : Sim().map->GetAreas()) {
        Vector2 corner, nextCorner, hit;
        // A shot that was already inside a blocker is let out without a bounce.
        if (!area->Definition().isBlocker ||
            !area->Definition().polygon->Intersects(from, to, corner, nextCorner, hit) || area->IsPointInside(from))
            continue;
        const Vector2 way = to - from;
        const Vector2 side = (nextCorner - corner).Normalized();
        // Keeps the part of the way along the side and reverses the part across it: way (3, -4) on
        // side (1, 0) becomes (3, 4). If 2 of its 5 units were used up before the hit, the shot
        // ends 3 units from there, at (1.8, 2.4).
        const Vector2 mirrored = (side * (2 * way.Dot(side)) - way).Normalized();
        const Vector2 place = hit + mirrored * (way.Magnitude() - (from - hit).Magnitude());
        projectile->SetPosition({place.x, place.y, projectile->Position().z});
        projectile->direction = {mirrored.x, mirrored.y, projectile->direction.z};
        break;
    }
    // Taken after the bounce, so the next check starts from the mirrored place and not from behind
    // the side.
    lastPosition_ = projectile->Position();
}

void ProjectileBlockerCollisionRebound::State(MatchState& state) { state.Add("lastPosition", lastPosition_); }

}  // namespace simulation
