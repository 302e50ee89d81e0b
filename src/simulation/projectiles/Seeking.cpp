/*
 * Steers shots and picks their next targets. The behaviours meet in the projectile, whose target,
 * direction, rotation and position they read and set. The homing ones turn the direction by a
 * limited angle in Process; the bouncing ones act in Collide, at once or after a wait that Process
 * counts. ArriveAtTarget places the shot between two fixed points instead, and
 * HeightOffsetProjectile builds on the position it wrote. Searches through FindUnit first put
 * aside a filter that lets only the present target through.
 */
#include "simulation/projectiles/Seeking.h"

#include <cmath>

#include "models/projectiles/Curve.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/attacks/Attack.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Lifetime.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/towers/Filters.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(TrackTarget)
SIMULATION_CLASS(TrackTargetWithinTime)
SIMULATION_CLASS(TrackTargetSharedRange)
SIMULATION_CLASS(RetargetOnContact)
SIMULATION_CLASS(RetargetOnContactDelay)
SIMULATION_CLASS(ArriveAtTarget)
SIMULATION_CLASS(HeightOffsetProjectile)

// ---- what they share ------------------------------------------------------------------------------------------------

// A filter that lets only the present target through stands aside while another one is looked for.
static Filter* TargetOnlyFilter(Entity& entity) {
    if (const auto* own = entity.GetBehavior<ProjectileFilter>()) {
        for (Filter* filter : own->filters)
            if (filter->Is<FilterAllExceptTarget>()) return filter;
    }
    return nullptr;
}
static PauseHold StandAside(const Handle<Filter>& filter) { return filter ? PauseHold(*filter.Get()) : PauseHold(); }

// A unit at the very same place gives no direction: the shot keeps the one it has.
static void TurnTo(Projectile& shot, const Vector3& point) {
    const Vector2 way = point.ToVector2() - shot.Position().ToVector2();
    if (way.MagnitudeSquared() > 0) shot.direction = way.Normalized().ToVector3();
    shot.EjectRotation = shot.direction.Rotation();
    shot.SetRotation(shot.EjectRotation);
}

static float AngleTo(Projectile& shot, const Vector3& point) {
    return shot.direction.AngleBetween(point - shot.Position());
}

static float Limited(float angle, float max) { return Math::Clamp(angle, -max, max); }

// ---- homing ---------------------------------------------------------------------------------------------------------

void TrackTarget::OnInitialise() {
    // Starting both clocks at the present round time makes a shot from tick 100 search first at
    // 105.
    lastElapsed_ = lastTargetSearchElapsed_ = Sim().roundTime.elapsed;
    turnRatePerFrame = Definition().turnRatePerFrame;
}

void TrackTarget::OnAttatched() { disableFilterForTargetAquire_ = TargetOnlyFilter(*entity); }

void TrackTarget::Process(int) {
    const TrackTargetModel& definition = Definition();
    const int now = Sim().roundTime.elapsed;
    const int deltaFrames = now - lastElapsed_;
    lastElapsed_ = now;
    if (now - lastTargetSearchElapsed_ > 4) {
        lastTargetSearchElapsed_ = now;
        Quorb* unit = projectile->GetTarget().quorb.Get();
        if (!unit || !IsQuorbValid(*unit)) projectile->SetTarget({});
        if (definition.trackNewTargets && (definition.constantlyAquireNewTarget || !projectile->GetTarget().IsValid()))
            GetNewTarget();
    }
    // Without a target the shot keeps its direction. CalculateDirection relies on this return, as
    // it takes the target's position unchecked.
    if (!projectile->GetTarget().IsValid()) return;
    CalculateDirection(deltaFrames);
    if (!definition.overrideRotation) projectile->SetRotation(projectile->direction.Rotation());
}

void TrackTarget::Collide(Quorb& unit) {
    // With 0 here the next Process searches at once instead of waiting out its five ticks,
    // provided the round clock is past 4.
    if (projectile->GetTarget().quorb.Get() == &unit) lastTargetSearchElapsed_ = 0;
}

bool TrackTarget::IsQuorbValid(Quorb& unit) const {
    return projectile->FilterQuorb(unit) && IsTargetInSeekAngleRange(unit.Position()) &&
           (projectile->ignoreBlockers || Sim().map->IsTargetLineClear(unit.Position(), projectile->Position()));
}

bool TrackTarget::IsTargetInSeekAngleRange(Vector3 point) const {
    const TrackTargetModel& definition = Definition();
    return definition.ignoreSeekAngle || definition.maxSeekAngle > 181 ||
           Math::Abs(GetAngleBetweenDirectionAndTarget(point)) <= definition.maxSeekAngle;
}

float TrackTarget::GetAngleBetweenDirectionAndTarget(Vector3 point) const { return AngleTo(*projectile, point); }

void TrackTarget::GetNewTarget() {
    // Has to last until FindUnit is done: IsQuorbValid asks the shot's filters, and this one would
    // refuse all but the present target.
    const PauseHold aside = StandAside(disableFilterForTargetAquire_);
    float range = Definition().distance;
    if (Definition().useLifetimeAsDistance) {
        if (const auto* flight = entity->GetBehavior<TravelStrait>()) range = flight->GetRemainingDistance();
    }
    // Set even when nothing was found, so a constant search can also end the old target.
    projectile->SetTarget(
        Target(projectile->FindUnit(TargetType::close, range, [this](Quorb& unit) { return IsQuorbValid(unit); })));
}

// Mostly the target lies beyond what one tick can turn. Then only its side matters, and the turn is the same each time.
void TrackTarget::CalculateDirection(int) {
    const Vector3 point = *projectile->GetTarget().Position();
    const Vector2 ahead = projectile->direction.ToVector2(), way = (point - projectile->Position()).ToVector2();
    if (turnRatePerFrame > 0 && turnRatePerFrame < 90) {
        // Sine and cosine are worked out only when the rate changes. The stored rate starts at 0,
        // which this branch excludes, so the first use computes them.
        if (std::exchange(fullTurnDegrees_, turnRatePerFrame) != turnRatePerFrame)
            fullTurn_ = Math::SinCos(Math::Deg2Rad * turnRatePerFrame);
        // Sine and cosine of the angle to the target, both scaled by the same lengths; the sign of
        // left tells the side.
        const float left = ahead.x * way.y - ahead.y * way.x, along = ahead.x * way.x + ahead.y * way.y;
        const float doubt = 1e-4f * (Math::Abs(left) + Math::Abs(along)) + 1e-20f;  // far more than rounding makes
        // The second test is positive when the angle exceeds one turn. With ahead (1, 0) and a
        // rate of 10, way (0, 5) gives 5 * 0.985 = 4.92, so a full turn is made; way (5, 0.5)
        // gives 0.49 - 0.87, below zero, and its 5.7 degrees are left to the last line.
        if (Math::Abs(left) > doubt && Math::Abs(left) * fullTurn_.cos - along * fullTurn_.sin > doubt) {
            const float sin = left > 0 ? fullTurn_.sin : -fullTurn_.sin;
            projectile->direction.x = fullTurn_.cos * ahead.x - sin * ahead.y;
            projectile->direction.y = sin * ahead.x + fullTurn_.cos * ahead.y;
            return;
        }
    }
    // Rates outside the shortcut and targets almost straight ahead or behind end up here too. An
    // angle below the limit is turned whole, so the shot then points right at the target.
    projectile->direction.Rotate(Limited(GetAngleBetweenDirectionAndTarget(point), turnRatePerFrame));
}

void TrackTarget::State(MatchState& state) {
    state.Add("turnRatePerFrame", turnRatePerFrame);
    state.Add("lastTargetSearchElapsed", lastTargetSearchElapsed_);
    state.Add("lastElapsed", lastElapsed_);
}

void TrackTargetWithinTime::CalculateDirection(int deltaFrames) {
    const float max = Definition().turnRatePerFrame;
    const float whole = Limited(GetAngleBetweenDirectionAndTarget(*projectile->GetTarget().Position()), max);
    // Spreads the clamped angle over timeInFrames: 90 degrees under a limit of 60, over 10 frames,
    // turn by 60 / 10 = 6 in one frame, or by 12 when two have passed.
    const float angle = whole / (Definition().timeInFrames / static_cast<float>(deltaFrames));
    // A timeInFrames of 0 makes the angle infinite, which the clamp brings to the limit, or not a
    // number when there is nothing to turn; that must not reach the direction.
    if (!std::isnan(angle)) projectile->direction.Rotate(Limited(angle, max));
}

void TrackTargetSharedRange::Process(int elapsed) {
    const Weapon* weapon = projectile->weapon.Get();
    // Without weapon or attack the shot flies on as it was. FindTarget follows both pointers
    // unchecked and relies on this line.
    if (!Definition().sharedRangeEnabled || !weapon || !weapon->attack || weapon->attack->IsDestroyed()) return;
    if (!projectile->GetTarget().IsValid()) FindTarget(elapsed);
    if (!projectile->GetTarget().IsValid()) return;
    SeeTarget();
    projectile->direction.Rotate(
        Limited(AngleTo(*projectile, *projectile->GetTarget().Position()), PerSecondToPerTick(Definition().turnRate)));
    projectile->SetRotation(projectile->direction.Rotation());
}

void TrackTargetSharedRange::FindTarget(int elapsed) {
    Attack& attack = *projectile->weapon->attack;
    projectile->SetTarget(attack.frameTarget);
    // The attack's present target is tried every time; only the search below has to wait. With a
    // reaquireTargetDelay of 10, one at 100 is followed by the next at 110 or later.
    if (projectile->GetTarget().IsValid() ||
        static_cast<float>(elapsed - lastUpdateTimeStamp_) < Definition().reaquireTargetDelay)
        return;
    lastUpdateTimeStamp_ = elapsed;
    Target next;
    attack.GetTargets([&](const Target& target) {
        next = target;
        return true;
    });
    projectile->SetTarget(next);
}

// Others see for it: a camouflaged target can be hit by this shot, whatever its own filter says.
void TrackTargetSharedRange::SeeTarget() {
    if (!camoFilter_) {
        seesCamo_.Release();
        entity->ForEachBehaviorInDependants<ProjectileFilter>([&](const ProjectileFilter& own) {
            for (Filter* filter : own.filters)
                if (auto* camo = As<FilterInvisible>(filter)) camoFilter_ = camo;
        });
    }
    const Quorb* unit = projectile->GetTarget().quorb.Get();
    // Acts only when the hold and the unit disagree: a camouflaged target needs the filter paused,
    // any other needs it back.
    if (!camoFilter_ || !unit || unit->quorbModel->isCamo == bool(seesCamo_)) return;
    if (seesCamo_) seesCamo_.Release();
    else seesCamo_ = PauseHold(*camoFilter_.Get());
    // Has to follow the hold: false while the filter is paused, otherwise whatever the filter
    // says.
    projectile->cantHitCamo = !seesCamo_ && camoFilter_->CantTargetCamo();
}

void TrackTargetSharedRange::State(MatchState& state) { state.Add("lastUpdateTimeStamp", lastUpdateTimeStamp_); }

// ---- bouncing -------------------------------------------------------------------------------------------------------

void RetargetOnContact::OnAttatched() { disableFilterForTargetAquire_ = TargetOnlyFilter(*entity); }

void RetargetOnContact::Collide(Quorb&) {
    if (currentBounceCount_ < 1) return;
    if (!UseDelay()) return Retarget();
    // Another hit during the wait starts it anew but costs no bounce, since only Retarget counts
    // down.
    processing_ = true;
    startFrame_ = Sim().time.elapsed;
}

void RetargetOnContact::Process(int elapsed) {
    if (!processing_ || !UseDelay() || elapsed - startFrame_ < Definition().delayFrames) return;
    processing_ = false;
    Retarget();
}

void RetargetOnContact::Retarget() {
    // Counted before the search, so one that finds nothing costs a bounce too.
    --currentBounceCount_;
    Quorb* next;
    {
        const PauseHold aside = StandAside(disableFilterForTargetAquire_);
        next = projectile->FindUnit(Definition().targetType, Definition().distance);
    }
    if (!next) {
        if (Definition().expireIfNoTargetFound) projectile->Expire();
        return;
    }
    TurnTo(*projectile, next->Position());
    Target target = projectile->GetTarget();  // all but the unit stays
    target.quorb = next;
    projectile->SetTarget(target);
}

void RetargetOnContact::State(MatchState& state) {
    state.Add("currentBounceCount", currentBounceCount_);
    state.Add("startFrame", startFrame_);
    state.Add("processing", processing_);
}

void RetargetOnContactDelay::OnAttatched() {
    auto* flight = entity->GetBehavior<TravelStrait>();
    if (flight && entity->GetBehavior<FollowPath>()) flightPause_ = PauseHold(*flight);
}

void RetargetOnContactDelay::Collide(Quorb& unit) {
    auto* flight = entity->GetBehavior<TravelStrait>();
    auto* path = entity->GetBehavior<FollowPath>();
    // The holds come before the count is checked, so a shot without bounces left stops here as
    // well. A hold taken earlier is kept.
    if (flight && !flightPause_) flightPause_ = PauseHold(*flight);
    if (path && !pathPause_) pathPause_ = PauseHold(*path);
    if (currentBounceCount_ < 1) return;
    // Looks at the unit as it is now: if another behaviour destroys it only later in the same hit,
    // it still counts as alive and the shot ends.
    if (!unit.IsDestroyed() && Definition().onlyIfFirstQuorbDestroyed) return projectile->Expire();
    --currentBounceCount_;
    isInDelay_ = true;
    delayStartedAt_ = Sim().time.elapsed;
}

void RetargetOnContactDelay::Process(int elapsed) {
    // One tick longer than in RetargetOnContact: with delayFrames 5 and a hit at 100, Retarget
    // comes at 106 here and at 105 there.
    if (!isInDelay_ || elapsed <= delayStartedAt_ + Definition().delayFrames) return;
    isInDelay_ = false;
    Retarget();
}

// During the search the last of the shot's filter behaviours holds the filters of all, without those for the present
// target alone.
Quorb* RetargetOnContactDelay::FindNext() {
    ProjectileFilter* last = nullptr;
    const ScratchList<Filter*> filterList;
    entity->ForEachBehaviorInDependants<ProjectileFilter>([&](ProjectileFilter& own) {
        last = &own;
        for (Filter* filter : own.filters)
            if (!filter->Is<FilterAllExceptTarget>()) filterList->Add(filter);
    });
    // The merged list already includes the filters of `last` itself. Nothing may return between
    // the two swaps, or the shot would keep the merged list for good.
    if (last) std::swap(last->filters, *filterList);
    Quorb* next = projectile->FindUnit(TargetType::close, Definition().distance);
    if (last) std::swap(last->filters, *filterList);
    return next;
}

void RetargetOnContactDelay::LetFly() {
    flightPause_.Release();
    pathPause_.Release();
}

void RetargetOnContactDelay::Retarget() {
    // Also ends the hold from OnAttatched, so a shot that followed a path has its straight flight
    // back from the first bounce on.
    LetFly();
    Quorb* next = FindNext();
    if (!next) return projectile->Expire();
    const Vector3 from = projectile->Position();
    TurnTo(*projectile, next->Position());
    projectile->SetTarget(Target(next));
    if (!Definition().displayPath.IsNullOrEmpty()) CreateVisual(from, next->Position());
}

void RetargetOnContactDelay::CreateVisual(Vector3 from, Vector3 to) {
    const RetargetOnContactDelayModel& definition = Definition();
    if (definition.displayLifetime <= 0) return;
    const Vector3 way = to - from;
    Entity* effect = Sim().SpawnEffect({.asset = definition.displayPath,
                                        .position = from + way * 0.5f,
                                        .rotation = Vector3::forward.AngleBetween(way),
                                        .lifespan = definition.displayLifetime});
    // The effect sits at the midpoint and is stretched to reach both ends: a way of 100 with a
    // displayLength of 50 and a displayLengthScale of 1 gives a scale of 2.
    if (effect)
        effect->GetTransformBehavior()->scale.y =
            way.Magnitude() / (definition.displayLength * definition.displayLengthScale);
}

void RetargetOnContactDelay::State(MatchState& state) {
    state.Add("currentBounceCount", currentBounceCount_);
    state.Add("delayStartedAt", delayStartedAt_);
    state.Add("isInDelay", isInDelay_);
}

// ---- thrown to a point ----------------------------------------------------------------------------------------------

void ArriveAtTarget::OnAttatched() { startFrame_ = Sim().time.elapsed; }

void ArriveAtTarget::SetTarget(const Target& target) {
    Weapon* weapon = projectile->weapon.Get();
    // Without a weapon the start is what SetStartPosition was given, so that has to be called
    // first. The target's position is read once here; later moves of the unit do not count.
    origPos_ = weapon ? weapon->GetEjectPosition() : startPos_;
    targetPos_ = target.Position().value_or(Vector3::zero);
    const ArriveAtTargetModel& definition = Definition();
    // With a speed the time depends on the way: 100 units at an altSpeed of 50 take 2 seconds.
    timeToTake_ = definition.altSpeed > 0 ? origPos_.Distance(targetPos_) / definition.altSpeed : definition.timeToTake;
}

void ArriveAtTarget::Process(int elapsed) {
    const ArriveAtTargetModel& definition = Definition();
    if (definition.stopOnTargetReached && arrivedAtTarget) return;
    perc_ = Min(kFixedUpdateTime * static_cast<float>(elapsed - startFrame_) / timeToTake_, 1.0f);
    // The curve turns the share of time into a share of the way. After 1 of 2 seconds perc_ is
    // 0.5; if the curve gives 0.25 for that, the shot is a quarter of the way along.
    projectile->SetPosition(origPos_ + (targetPos_ - origPos_) * definition.curve->Evaluate(perc_));
    if (perc_ >= 1) {
        projectile->canCollideWithQuorbs = true;
        arrivedAtTarget = true;
        if (definition.expireOnArrival) projectile->Expire();
    } else if (definition.filterCollisionWhileMoving) {
        projectile->canCollideWithQuorbs = false;
    }
}

void ArriveAtTarget::State(MatchState& state) {
    state.Add("perc", perc_);
    state.Add("targetPos", targetPos_);
    state.Add("arrivedAtTarget", arrivedAtTarget);
    state.Add("startPos", startPos_);
    state.Add("startFrame", startFrame_);
    state.Add("timeToTake", timeToTake_);
}

void HeightOffsetProjectile::Process(int) {
    if (arrived_) return;
    if (!arriveAtTarget_) arriveAtTarget_ = entity->GetBehavior<ArriveAtTarget>();
    const float perc = arriveAtTarget_ ? arriveAtTarget_->GetPercThruMovement() : 0;
    Vector3 position = projectile->Position();
    // Adds to the height the shot has now, so ArriveAtTarget has to have written the position
    // earlier in the same tick; otherwise the offsets of successive ticks would pile up.
    position.z += Definition().curve->Evaluate(perc);
    projectile->SetPosition(position);
    // Set last, so the offset for the end of the way is still applied once.
    arrived_ = perc >= 1;
}

void HeightOffsetProjectile::State(MatchState& state) { state.Add("arrived", arrived_); }

}  // namespace simulation
