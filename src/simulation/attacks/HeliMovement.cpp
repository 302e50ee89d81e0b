/*
 * Flies helicopters towards the points that their chosen mode supplies, and spreads those that
 * share a target over places around it. Process turns the ticks since its last call into seconds
 * and picks one destination from the path of the current PathSupplier, unless a custom movement
 * overrides it. ApplyMovement then derives velocity, position, heading and tilt, in that order. A
 * HeliGroupOffset is shared by the helicopters of its mode and recounts its places only when
 * marked, so whatever changes the membership has to mark it.
 */
#include "simulation/attacks/HeliMovement.h"

#include "simulation/attacks/AirMovements.h"
#include "simulation/attacks/AttackRotation.h"
#include "simulation/attacks/HeliSettings.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "util/Numbers.h"

namespace simulation {

SIMULATION_CLASS(HeliGroupOffset)
SIMULATION_CLASS(HeliMovement)

static constexpr const char* kFollowTouch = "FollowTouch";
static constexpr const char* kPursuit = "Pursuit";

// ---- places in a group ----------------------------------------------------------------------------------------------

HeliGroupOffset* HeliMovement::GetGroupOffsetInstance(Simulation& sim, Text targetTypeId, Text baseTowerId) {
    if (!sim.factory.Any<HeliGroupOffset>()) {
        for (const char* mode : {kFollowTouch, kPursuit}) {
            auto& group =
                *sim.factory.CreateEntityWithBehavior<HeliGroupOffset>(*Make<HeliGroupOffsetModel>("HeliGroupOffset"));
            group.targetTypeId = mode;
            group.baseTowerId = baseTowerId;
        }
    }
    HeliGroupOffset* found = nullptr;
    for (HeliGroupOffset& group : sim.factory.GetUncast<HeliGroupOffset>())
        if (group.targetTypeId == targetTypeId) found = &group;
    return found;
}

void HeliGroupOffset::OnInitialise() { Sim().towerManager->OnTowerSold.Add<&HeliGroupOffset::TowerSold>(this); }

void HeliGroupOffset::OnDestroy() { Sim().towerManager->OnTowerSold.Remove<&HeliGroupOffset::TowerSold>(this); }

void HeliGroupOffset::TowerSold(Tower& tower, float) {
    if (tower.Definition().baseId == "HeliPilot" && tower.targetType.id == targetTypeId) needsUpdate_ = true;
}

void HeliGroupOffset::Update() {
    if (!needsUpdate_) return;
    needsUpdate_ = false;
    // Ids and offsets are parallel lists: a tower's index in the first is the index of its place
    // in the second. Both are therefore rebuilt together.
    idsOfHelisUsingOffset_.Clear();
    for (Tower& tower : Factory().GetUncast<Tower>()) {
        if (tower.Definition().baseId == baseTowerId && tower.targetType.id == targetTypeId)
            idsOfHelisUsingOffset_.Add(tower.Id);
    }
    CalculateOffsets(idsOfHelisUsingOffset_.Count(), availableOffsets_);
}

// One in the middle, then rings around it. The last ring is spread out evenly.
void HeliGroupOffset::CalculateOffsets(int count, SizedList<Vector2>& offsets) {
    constexpr float kSpacing = 15;
    offsets.Clear();
    if (count > 0) offsets.Add({0, 0});
    for (float radius = kSpacing; offsets.Count() < count; radius += kSpacing) {
        // Two places on a ring are kSpacing apart when the angle between them is 2 * asin(kSpacing
        // / 2 / radius): 60 degrees at radius 15, about 29 at radius 30.
        const float closest = 2 * Math::Asin(kSpacing * 0.5f / radius) * Math::Rad2Deg;
        offsets.Add({0, radius});
        const int left = count - offsets.Count();
        // The ring's first place is already taken, so left + 1 places share the circle if they
        // fit. With count 4, left is 2 and the step 120 degrees. With count 8, left is 6, the step
        // stays at 60, and the eighth place opens the ring at radius 30. The extra 0.01 absorbs
        // rounding, so that a full ring gets its last place.
        const float step = left < TruncToInt(360.01f / closest) ? 360 / static_cast<float>(left + 1) : closest;
        for (int i = 1; offsets.Count() < count && step * static_cast<float>(i) <= 360 - closest + 0.01f; ++i) {
            Vector2 offset{0, radius};
            offset.Rotate(step * static_cast<float>(i));
            offsets.Add(offset);
        }
    }
}

Vector2 HeliGroupOffset::GetAvailableOffset(int towerId) const {
    const int place = idsOfHelisUsingOffset_.IndexOf(towerId);
    return place >= 0 ? availableOffsets_[place] : Vector2{0, 0};
}

void HeliGroupOffset::State(MatchState& state) {
    state.Add("availableOffsets", availableOffsets_);
    state.Add("idsOfHelisUsingOffset", idsOfHelisUsingOffset_);
    state.Add("needsUpdate", needsUpdate_);
}

// ---- where it is sent -----------------------------------------------------------------------------------------------

void HeliMovement::OnInitialise() {
    // Starts the clock at now; otherwise the first Process would count the whole match so far as
    // one step.
    lastElapsed_ = Sim().time.elapsed;
    const Text baseId = tower->Definition().baseId;
    heliGroupOffsetTouch_ = GetGroupOffsetInstance(Sim(), kFollowTouch, baseId);
    heliGroupOffsetPursuit_ = GetGroupOffsetInstance(Sim(), kPursuit, baseId);
    heliGroupOffsetTouch_->NeedsUpdate();
    heliGroupOffsetPursuit_->NeedsUpdate();
    // GetPosition reads through this pointer, so it has to be set first.
    heliTransformBehavior = entity->GetTransformBehavior();
    const Vector2 at = GetPosition();
    heliTransformBehavior->SetPosition({at.x, at.y, kFlightHeight});
    heliTransformBehavior->rotation = 180;
}

void HeliMovement::OnAttatched() { FindPathSupplier(); }

void HeliMovement::State(MatchState& state) {
    state.Add("velocity", currentVelocity_.ToVector3());
    state.Add("pathIndex", pathIndex_);
    state.Add("groupOffset", lastGroupOffset.ToVector3());
    state.Add("hasCustomMovement", customMovement_.isActive);
    state.Add("canMoveOutsideScreen", canMoveOutsideScreen);
    state.Add("ignoreRepulsion", ignoreRepulsion);
    state.Add("currentPathSupplier", currentPathSupplier_);
    state.Add("lastElapsed", lastElapsed_);
    state.Add("customPosition", customMovement_.position);
}

// Keeps the one it has when none bears the name of the mode; a new helicopter begins by following the finger.
void HeliMovement::FindPathSupplier() {
    const Text wanted = tower->targetType.id;
    if (currentPathSupplier_ && currentPathSupplier_->GetName() == wanted) return;
    tower->entity->ForEachBehaviorInDependants<PathSupplier>([&](PathSupplier& supplier) {
        // The touch supplier is a stopgap: the callback returns false for it unless it is the
        // wanted one, and a later supplier with the wanted name replaces it.
        const bool isChosen = supplier.GetName() == wanted;
        if (isChosen || (!currentPathSupplier_ && supplier.GetName() == kFollowTouch)) currentPathSupplier_ = &supplier;
        return isChosen;
    });
}

void HeliMovement::OnChangeTargetPriority(const TargetType&) {
    FindPathSupplier();
    heliGroupOffsetTouch_->NeedsUpdate();
    heliGroupOffsetPursuit_->NeedsUpdate();
}

void HeliMovement::SetCustomMovement(float x, float y, bool ignoreTargeting) {
    // Holds of an earlier call go first, so that repeated calls don't pile up and a call without
    // ignoreTargeting gives the attacks back.
    heldBack_.Release();
    if (ignoreTargeting) {
        tower->entity->ForEachBehaviorInDependants<Attack>([this](Attack& attack) { heldBack_.Add(attack); });
        tower->entity->ForEachBehaviorInDependants<RotateToTargetAirUnit>(
            [this](RotateToTargetAirUnit& turn) { heldBack_.Add(turn); });
    }
    customMovement_ = {.position = {x, y}, .isActive = true};
}

void HeliMovement::EndCustomMovement() {
    heldBack_.Release();
    customMovement_.isActive = false;
}

static Vector2 CapToScreenBounds(Vector2 at) {
    return {Math::Clamp(at.x, -150.0f, 150.0f), Math::Clamp(at.y, -116.0f, 116.0f)};
}

void HeliMovement::Process(int elapsed) {
    // Ticks without a call are made up for: three ticks since the last one give a step of three
    // times kFixedUpdateTime.
    const float seconds = kFixedUpdateTime * static_cast<float>(elapsed - lastElapsed_);
    lastElapsed_ = elapsed;
    const Vector2 at = GetPosition();
    heliTransformBehavior->SetPosition({at.x, at.y, kFlightHeight});
    if (customMovement_.isActive) return ApplyMovement(customMovement_.position, seconds);

    if (!currentPathSupplier_) FindPathSupplier();
    PathSupplier* supplier = currentPathSupplier_.Get();
    if (!supplier) return;
    auto* pursuit = As<PursuitSetting>(supplier);
    // GetPath checks this timer to decide on a new target, so the time is added first.
    if (pursuit) pursuit->timer += seconds;
    // For pursuit this is more than a read: it can pick a target and write lastGroupOffset, which
    // the branch below relies on.
    const std::span<const Vector2> path = supplier->GetPath();
    if (path.empty()) return;

    if (pursuit) {
        const Vector2 destination = path[0] + lastGroupOffset;  // the offset that came with the path
        // The offset can push a point past the edge, where ApplyMovement would not let the
        // helicopter go: (145, 0) with (13, -7.5) gives (158, -7.5), capped to (150, -7.5).
        ApplyMovement(canMoveOutsideScreen ? destination : CapToScreenBounds(destination), seconds);
    } else if (supplier->Is<FollowTouchSetting>()) {
        lastGroupOffset = heliGroupOffsetTouch_->GetAvailableOffset(tower->Id);
        ApplyMovement(path[0] + lastGroupOffset, seconds);
    } else if (const auto* patrol = As<PatrolPointsSetting>(supplier)) {
        const int count = static_cast<int>(path.size());
        if (pathIndex_ >= count) pathIndex_ = 0;
        if (path[pathIndex_].DistanceSquared(at) < patrol->Definition().pointSwitchDistanceSquared)
            pathIndex_ = (pathIndex_ + 1) % count;
        ApplyMovement(path[pathIndex_], seconds);
    } else if (supplier->Is<LockInPlaceSetting>()) {
        ApplyMovement(path[0], seconds);
    }
}

// ---- how it flies ---------------------------------------------------------------------------------------------------

void HeliMovement::ApplyMovement(Vector2 destination, float seconds) {
    const HeliMovementModel& m = Definition();
    const Vector2 from = GetPosition(), way = destination - from;
    const float distanceSquared = way.MagnitudeSquared();
    if (distanceSquared == 0) return;
    const Vector2 direction = way.Normalized();
    if (distanceSquared > m.slowdownRadiusMinSquared) {
        const float distance = way.Magnitude();
        // The push fades as speed grows: at half of movementForceEnd it is half of
        // movementForceStart, at movementForceEnd it is zero, and beyond that its sign flips.
        Vector2 force = direction * m.movementForceStart * (1 - currentVelocity_.Magnitude() / m.movementForceEnd);
        float cap = 1;
        if (distance < m.slowdownRadiusMax) {
            // The speed limit falls linearly between the two radii. With a scale of 0.2 and radii
            // of 10 and 50, a distance of 30 gives 0.2 + 0.8 * 20 / 40 = 0.6 of maxSpeed.
            cap = m.minVelocityCapScale + (1 - m.minVelocityCapScale) * (distance - m.slowdownRadiusMin) /
                                              (m.slowdownRadiusMax - m.slowdownRadiusMin);
        }
        if (!ignoreRepulsion) force += GetRepulsionVector(from);
        currentVelocity_ += force * seconds;
        currentVelocity_.Truncate(m.maxSpeed * cap);
    } else {
        // Within the inner radius it stops dead. Repulsion is left out here too, so a helicopter
        // that has arrived isn't pushed off its place.
        currentVelocity_ = {0, 0};
    }
    Vector2 next = from + currentVelocity_ * seconds;
    if (!canMoveOutsideScreen) next = CapToScreenBounds(next);
    heliTransformBehavior->SetPosition({next.x, next.y, kFlightHeight});
    UpdateRotation(next, destination, direction);
    UpdateTilt();
}

// Away from the others that are near, the stronger the nearer they are.
Vector2 HeliMovement::GetRepulsionVector(Vector2 position) {
    const float range = Definition().otherHeliRepulsionRange;
    Vector2 away{0, 0};
    float force = 0;
    int count = 0;
    for (HeliMovement& other : Factory().GetUncast<HeliMovement>()) {
        const Vector2 way = position - other.GetPosition();
        if (&other == this || way.MagnitudeSquared() > range * range) continue;
        away += way;
        force += Definition().otherHeliRepulsonForce * (range - way.Magnitude()) / range;
        ++count;
    }
    // The direction comes from the sum and the strength from the average, so a crowd doesn't push
    // harder than its members. Ways that cancel out, or nobody in range, give zero; the test also
    // guards the division by count.
    return away.MagnitudeSquared() > 0 ? away.Normalized() * (force / static_cast<float>(count)) : Vector2{0, 0};
}

// On the last stretch it keeps looking where it looked, and so it does while one of its attacks aims.
void HeliMovement::UpdateRotation(Vector2 position, Vector2 destination, Vector2 direction) {
    if (position.DistanceSquared(destination) < Definition().strafeDistanceSquared) return;
    const bool isAiming = tower->entity->ForEachBehaviorInDependants<RotateToTargetAirUnit>(
        [](RotateToTargetAirUnit& turn) { return turn.appliedRotation && !turn.attack->IsPaused(); });
    if (isAiming) return;
    float& heading = heliTransformBehavior->rotation;
    // rotationSpeed is a share of the remaining turn for each call, not degrees a second: with
    // 0.1, a turn of 90 degrees begins with 9, then 8.1.
    heading = Math::LerpAngle(heading, direction.Rotation(), Definition().rotationSpeed);
}

void HeliMovement::UpdateTilt() {
    DisplayBehavior* display = entity->GetDisplayBehavior();
    if (!display) return;
    const HeliMovementModel& m = Definition();
    const float heading = heliTransformBehavior->rotation;
    Vector2 forward{0, 1};
    // The direction of flight as seen from the body: (0, 1) when it flies where it looks, which
    // makes the tilt axis below (-1, 0, 0), at right angles to it.
    forward.Rotate(currentVelocity_.Rotation() - heading);
    // Grows linearly from nothing at a speed of minVelocityCapScale to tiltAngle at maxSpeed; Max
    // keeps slower flight from tilting it the other way.
    const float tilt = Max(currentVelocity_.Magnitude() - m.minVelocityCapScale, 0.0f) /
                       (m.maxSpeed - m.minVelocityCapScale) * m.tiltAngle;
    display->node.rotationQuat =
        Quaternion::AngleAxis(heading + 180, Vector3::up) * Quaternion::AngleAxis(tilt, {-forward.y, forward.x, 0});
}

}  // namespace simulation
