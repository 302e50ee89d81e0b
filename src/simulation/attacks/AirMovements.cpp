/*
 * Moves flying units that belong to a tower, one step per Process call. PathMovement first runs a
 * take-off and then advances t along the path whose supplier bears the name of the tower's target
 * type; until onPath_ is true the unit steers towards the moving point, afterwards it is set right
 * on it. PathMovementFromScreenCenter goes from one listed point to the next instead, and the
 * figure classes work out eights and circles from a running angle.
 */
#include "simulation/attacks/AirMovements.h"

#include "simulation/attacks/AirUnit.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/space/TransformBehavior.h"
#include "simulation/towers/Tower.h"
#include "util/Geometry.h"
#include "util/Numbers.h"

namespace simulation {

SIMULATION_CLASS(PathMovement)
SIMULATION_CLASS(PathMovementFromScreenCenter)

// The way from one place to another; who stands still keeps his heading.
static float Heading(Vector2 from, Vector2 to, float heading) { return from == to ? heading : (to - from).Rotation(); }

// ---- round and round ------------------------------------------------------------------------------------------------

// Straight to the side of the tower, faster and faster.
class TakeOffPath {
public:
    // The run covers half of what full speed would in the same time: speed 100 over 2 seconds ends
    // 100 to the side. With an exponent of 2 it is at 25 when half the time is over, and it ends
    // at just that full speed.
    TakeOffPath(float exponent, float speed, float timeToTake)
        : exponent_(exponent), p2_{speed * 0.5f * timeToTake, 0} {}

    Vector2 GetPathPosition(float t) const { return p2_ * Math::Pow(t, exponent_); }

private:
    float exponent_;
    Vector2 p2_;  // where the run ends
};

void PathMovement::OnAttatched() {
    TransformBehavior& body = *entity->GetTransformBehavior();
    body.SetPosition(tower->Position());
    body.rotation = 90;
}

void PathMovement::OnUpdatedModel() { route_ = Route::none; }

void PathMovement::OnChangeTargetPriority(const TargetType&) { FindCurrSupplier(); }

void PathMovement::State(MatchState& state) {
    state.Add("t", t);
    state.Add("tpf", tpf_);
    state.Add("onPath", onPath_);
    state.Add("takingOff", takingOff);
    state.Add("currPathSupplier", currPathSupplier_);
    state.Add("tt", tt_);
    state.Add("pitch", pitch_);
    state.Add("lastBank", lastBank_);
}

// Keeps the current supplier while it exists and has the wanted name, so it can be called on each
// step. During take-off the target type has no say. If no supplier has the name, route and
// supplier stay as they were.
void PathMovement::FindCurrSupplier() {
    const Text wanted = tower->targetType.id;
    if (route_ == Route::supplier && !currPathSupplier_) route_ = Route::none;
    if (route_ == Route::supplier && currPathSupplier_->GetName() == wanted) return;
    if (takingOff) {
        if (route_ != Route::none) return;
        route_ = Route::takeOff;
        onPath_ = true;
        tpf_ = kFixedUpdateTime / Definition().takeOffTime;
        ttpf_ = kFixedUpdateTime / Definition().takeOffAnimTime;
        return;
    }
    tower->entity->ForEachBehaviorInDependants<PathSupplier>([&](PathSupplier& supplier) {
        if (supplier.GetName() != wanted) return false;
        currPathSupplier_ = &supplier;
        route_ = Route::supplier;
        onPath_ = false;
        UpdateSpeed();
        return true;
    });
}

// Needs a live currPathSupplier_. A path of length 500 at speed 100 with steps of 0.05 seconds
// gives 0.01 of the path per step; a path without length gives 0, so the point stands still and
// nothing is divided by zero.
void PathMovement::UpdateSpeed() {
    const float length = currPathSupplier_->GetPathLength();
    tpf_ = length > 0 ? Definition().speed / length * kFixedUpdateTime : 0;
}

Vector2 PathMovement::PointAt(float time) {
    const Vector2 at = tower->Position().ToVector2();
    if (route_ == Route::takeOff) {
        const PathMovementModel& m = Definition();
        return at + TakeOffPath(m.takeOffExponent, m.speed, m.takeOffTime).GetPathPosition(time);
    }
    PathSupplier* supplier = currPathSupplier_.Get();
    if (route_ == Route::none || !supplier) return at;
    return (supplier->UseTowerPosition() ? at : Vector2{0, 0}) + supplier->GetPathPosition(time);
}

// Tells where the path's point will be, which is not where the unit is while it still catches up.
// From t 0.9 with 0.01 per frame, 30 frames lead to 1.2 and thus to 0.2.
Vector2 PathMovement::GetPointOnPathInTime(int framesFromNow) {
    const float then = t + tpf_ * static_cast<float>(framesFromNow);
    return PointAt(then >= 1 ? then - Math::Floor(then) : then);
}

void PathMovement::SetPositionFromSave(Vector3 position, float rotation, float timeOnPath) {
    TransformBehavior& body = *entity->GetTransformBehavior();
    body.SetPosition(position);
    body.rotation = rotation;
    t = timeOnPath - Math::Floor(timeOnPath);
    // Must be settled before FindCurrSupplier, which could otherwise pick the take-off route;
    // onPath_ is set after it, because a new supplier resets it.
    takingOff = false;
    tt_ = 1;
    FindCurrSupplier();
    onPath_ = true;
}

void PathMovement::Process(int) {
    const PathMovementModel& m = Definition();
    if (m.ignoreTargetType) return;
    FindCurrSupplier();
    if (route_ == Route::none) return;
    if (route_ == Route::supplier && currPathSupplier_->RecalculatePathSpeed()) {
        UpdateSpeed();
        onPath_ = false;
    }
    t += tpf_;
    if (t >= 1) {
        t -= 1;
        if (takingOff) {
            takingOff = false;
            // Looked up within the same step, so that PointAt below can already answer with the
            // new path.
            FindCurrSupplier();
        }
    }
    TakeOffAnimation();

    const TransformBehavior& body = *entity->GetTransformBehavior();
    const Vector2 from = body.Position().ToVector2(), to = PointAt(t);
    const float wanted = Heading(from, to, body.rotation);
    if (onPath_) return Place(to, wanted);

    const float turn = m.rotation * kFixedUpdateTime;
    const float heading = body.rotation + Math::Clamp(Math::DeltaAngle(body.rotation, wanted), -turn, turn);
    // The point moves on at its own speed meanwhile, so a catchUpSpeed above 1 is what lets the
    // unit gain on it.
    const float step = m.speed * m.catchUpSpeed * kFixedUpdateTime;
    Vector2 way{0, 1};
    way.Rotate(heading);
    Place(from + way * step, heading);
    // Joins the path only within one step of the point and with a heading less than 25 degrees
    // off. From then on the unit is placed there outright, so a greater gap would show as a jump.
    onPath_ = from.DistanceSquared(to) <= step * step && Math::Abs(Math::DeltaAngle(heading, wanted)) < 25;
}

void PathMovement::TakeOffAnimation() {
    if (tt_ >= 1) return;
    const PathMovementModel& m = Definition();
    tt_ = Min(tt_ + ttpf_, 1.0f);
    const auto wave = [this](float exponent, float halfTurns) {
        return (Math::Sin((Math::Pow(tt_, exponent) - 0.25f) * halfTurns * Math::PI) + 1) * 0.5f;
    };
    const float scale = m.takeOffScale + wave(m.takeOffScaleExponent, 1) * (1 - m.takeOffScale);
    entity->GetTransformBehavior()->scale = {scale, scale, scale};
    // This wave starts at 0, peaks at 1 and is back at 0 when tt_ is 1, so the unit ends level and
    // pitch_ can keep its last value afterwards.
    pitch_ = wave(m.takeOffPitchExponent, 2) * m.takeOffPitch;
}

void PathMovement::Place(Vector2 at, float heading) {
    const PathMovementModel& m = Definition();
    TransformBehavior& body = *entity->GetTransformBehavior();
    // Worked out before the rotation is overwritten below, or the change would be 0. With
    // bankRotationMul 0.1 and bankRotation 30, a turn of 2 degrees asks for 6, while one of 20
    // asks for 60 and is held at 30. Each call covers 7 percent of the way there, so the tilt
    // builds up gently.
    const float bank = Math::CapAngle180(heading - body.rotation) * m.bankRotationMul * m.bankRotation;
    lastBank_ = Math::LerpAngle(lastBank_, Math::Clamp(bank, -m.bankRotation, m.bankRotation), 0.07f);
    body.SetPosition({at.x, at.y, kFlightHeight});
    body.rotation = heading;
    if (DisplayBehavior* display = entity->GetDisplayBehavior()) {
        display->node.rotationQuat.SetEulerAngles(Vector3{-pitch_, -lastBank_, 180 - heading} * Math::Deg2Rad);
    }
}

// ---- from point to point --------------------------------------------------------------------------------------------

void PathMovementFromScreenCenter::State(MatchState& state) {
    state.Add("pathIndex", pathIndex_);
    state.Add("prevTargetId", prevTargetId_);
}

static int GetClosestPathIndex(std::span<const Vector2> path, Vector2 at) {
    int closest = 0;
    for (int i = 1; i < static_cast<int>(path.size()); ++i) {
        if (path[i].DistanceSquared(at) < path[closest].DistanceSquared(at)) closest = i;
    }
    return closest;
}

void PathMovementFromScreenCenter::Process(int) {
    const Text wanted = tower->targetType.id;
    const float speed = Definition().speedFrames;
    TransformBehavior& body = *entity->GetTransformBehavior();
    tower->entity->ForEachBehaviorInDependants<PathSupplier>([&](PathSupplier& supplier) {
        if (supplier.GetName() != wanted && !Definition().ignoreTargetType) return;
        const std::span<const Vector2> path = supplier.GetPath();
        if (path.empty()) return;
        const int count = static_cast<int>(path.size());
        const Vector2 from = body.Position().ToVector2();
        // A new mode enters the path at its nearest point rather than at an index left over from
        // another path.
        if (prevTargetId_ != wanted) pathIndex_ = GetClosestPathIndex(path, from);
        prevTargetId_ = wanted;
        if (pathIndex_ >= count) pathIndex_ = 0;
        // The distance is squared but the limit isn't: at speed 5 the limit is 25, so the next
        // point is chosen once this one is closer than 5 units. After the last point comes the
        // first.
        if (path[pathIndex_].DistanceSquared(from) < speed * 5) pathIndex_ = (pathIndex_ + 1) % count;
        const Vector2 to = path[pathIndex_];
        const Vector3 next = Vector3::MoveTowards(body.Position(), {to.x, to.y, kFlightHeight}, speed);
        body.rotation = Math::LerpAngle(body.rotation, Heading(from, next.ToVector2(), body.rotation), 0.1f);
        body.SetPosition(next);
    });
}

// ---- figures without a mode of their own ----------------------------------------------------------------------------

Vector2 PointOnFigureEight(float angle, float radius) {
    const auto loop = [=](float at, float side) {
        return Math::PointOnCircleCircumference(at, radius) + Vector2{side * radius, 0};
    };
    // Half of the circle at +x, the whole one at -x in the opposite sense, then the other half at
    // +x: 45 gives 90 on the first, 180 gives -180 on the second and 300 gives 240 on the first
    // again. Expects angles from 0 to 360.
    if (angle < 90) return loop(angle * 2, 1);
    return angle < 270 ? loop((angle - 90) * -2, -1) : loop((angle - 270) * 2 + 180, 1);
}

// Follows a point that goes round the tower, whether the mode is chosen or not.
class FigureMovement : public TowerBehavior {
public:
    SIMULATED(FigureMovement, TowerBehavior)

    void OnInitialise() { entity->GetTransformBehavior()->SetPosition(tower->Position()); }
    void State(MatchState& state) { state.Add("currentAngle", currentAngle_); }

protected:
    // Takes off one full turn at most, so speed must not exceed 360: 359 plus 2 gives 1.
    float Advance(float speed) {
        currentAngle_ += speed;
        if (currentAngle_ > 360) currentAngle_ -= 360;
        return currentAngle_;
    }
    void MoveTo(Vector2 offset, float turn) {
        TransformBehavior& body = *entity->GetTransformBehavior();
        const Vector3 from = body.Position();
        // At most 1 unit per call, so a unit that starts at the tower or has just been given the
        // mode glides to the point instead of jumping.
        const Vector3 next =
            Vector3::MoveTowards(from, tower->Position() + Vector3{offset.x, offset.y, kFlightHeight}, 1);
        const float heading = Heading(from.ToVector2(), next.ToVector2(), body.rotation);
        body.rotation = turn == 1 ? heading : Math::LerpAngle(body.rotation, heading, turn);
        body.SetPosition(next);
    }

private:
    float currentAngle_ = 0;
};
SIMULATION_CLASS(FigureMovement)

class FigureEightMovement final : public FigureMovement {
public:
    RUNS(FigureEightMovement, FigureMovement, FigureEightMovementModel)

    void Process(int) {
        static const Text eight = "FigureEight", infinite = "FigureInfinite";
        const float angle = Advance(Definition().speed);
        const Text chosen = tower->targetType.id;
        if (chosen != eight && chosen != infinite) return;
        const Vector2 offset = PointOnFigureEight(angle, Definition().radius);
        MoveTo(chosen == infinite ? offset.Perpendicular() : offset, 0.1f);
    }
};
SIMULATION_CLASS(FigureEightMovement)

class CircleMovement final : public FigureMovement {
public:
    RUNS(CircleMovement, FigureMovement, CircleMovementModel)

    void Process(int) {
        static const Text circle = "Circle";
        const float angle = Advance(Definition().speed);
        if (tower->targetType.id == circle) MoveTo(Math::PointOnCircleCircumference(angle, Definition().radius), 1);
    }
};
SIMULATION_CLASS(CircleMovement)

}  // namespace simulation
