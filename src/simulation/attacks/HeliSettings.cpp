/*
 * Supplies the points that HeliMovement flies to, one class for each mode, and looks for targets
 * from where the helicopter is instead of from its tower. GetPath gives a view of points held in
 * the supplier: the pointer's last place, a locked place, two patrol points, or a place ahead of a
 * hunted unit. The touch and pursuit modes also bring their shared HeliGroupOffset up to date, so
 * that helicopters with one destination don't stack up. Player input and saves change the stored
 * points, and the markers are placed from them.
 */
#include "simulation/attacks/HeliSettings.h"

#include <algorithm>

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "util/Geometry.h"
#include "util/Numbers.h"

namespace simulation {

SIMULATION_CLASS(PathSupplierHeli)
SIMULATION_CLASS(FollowTouchSetting)
SIMULATION_CLASS(LockInPlaceSetting)
SIMULATION_CLASS(PatrolPointsSetting)
SIMULATION_CLASS(PursuitSetting)

// ---- what it sees ---------------------------------------------------------------------------------------------------

bool PathSupplierHeli::CanHaveTarget() const {
    const auto* heli = attack->tower->entity->GetBehaviorInDependants<HeliMovement>();
    return heli && HasUnitAround(heli->heliTransformBehavior->Position());
}

void PathSupplierHeli::Targets(float range, TargetCallback callback) {
    if (!heli_) heli_ = attack->tower->entity->GetBehaviorInDependants<HeliMovement>();
    if (!heli_) return;
    const TargetQuery query = QueryFrom(heli_->heliTransformBehavior->Position(), range, TargetType::first);
    Sim().quorbManager->GetTargets(query, 999999999, [&](Quorb& quorb) { return callback(Target(&quorb)); });
}

Vector2 PathSupplierHeli::AirUnitPosition() const {
    const AirUnit* airUnit = AirUnit::Of(*attack->tower);
    return (airUnit ? airUnit->Position() : attack->tower->Position()).ToVector2();
}

// ---- after the pointer ----------------------------------------------------------------------------------------------

void FollowTouchSetting::OnAttatched() {
    // A group is found only under the names that GetGroupOffsetInstance knows, and Process relies
    // on having one, so GetName has to match.
    heliGroupOffset_ = HeliMovement::GetGroupOffsetInstance(Sim(), GetName(), attack->tower->Definition().baseId);
    currentPosition_ = attack->tower->Position().ToVector2();
}

// Holds the helicopter where it is until the pointer gives a new point.
void FollowTouchSetting::OnSwitchedTo() { currentPosition_ = AirUnitPosition(); }

void FollowTouchSetting::Process(int) {
    const int owner = attack->tower->owner;
    if (!Sim().InputExists(owner)) return;
    const InputManager& player = Sim().GetInputManager(owner);
    // With the pointer inactive, ignored or off the map, the last good point stays the
    // destination.
    if (!player.cursorActive || player.ignoreCursor || !Map::IsPointOnMap(player.cursorLocation)) return;
    heliGroupOffset_->Update();
    currentPosition_ = player.cursorLocation;
}

void FollowTouchSetting::State(MatchState& state) { state.Add("position", currentPosition_.ToVector3()); }

// ---- in one place ---------------------------------------------------------------------------------------------------

void LockInPlaceSetting::OnSwitchedTo() {
    // Only a switch without a point takes the current place; one that was locked before, or picked
    // by the player, is kept.
    if (lockedPosition_.x == kInvalidPos) lockedPosition_ = AirUnitPosition();
    PathSupplier::OnSwitchedTo();
}

void LockInPlaceSetting::SetLockedPosition(float x, float y) {
    lockedPosition_ = {x, y};
    targetImg_.MoveTo({x, y, 0});
}

CustomInputData LockInPlaceSetting::GetTargetTypeCustomInputData() const {
    return SelectTargetCIData{.targetImageId = Definition().display, .helperMessage = "Select Point"};
}

void LockInPlaceSetting::ApplyTargetTypeData(const CustomInputAnswer& data) {
    if (const auto* point = std::get_if<Vector2>(&data)) SetLockedPosition(point->x, point->y);
}

void LockInPlaceSetting::State(MatchState& state) { state.Add("position", lockedPosition_.ToVector3()); }

// ---- back and forth -------------------------------------------------------------------------------------------------

void PatrolPointsSetting::SetPositionFromsSave(std::span<const Vector2> points) {
    // Takes at most kNumPoints and leaves the rest alone: a single saved point (10, 20) replaces
    // the first, and the second keeps its value.
    std::copy_n(points.begin(), std::min<std::size_t>(points.size(), kNumPoints), patrolPoints_);
}

CustomInputData PatrolPointsSetting::GetTargetTypeCustomInputData() const {
    return SelectTargetCIData{
        .targetImageId = Definition().display, .helperMessage = "Patrol Message", .numberOfPoints = kNumPoints};
}

// In a shared match the points come some ticks after they were picked, when their tower is selected again.
void PatrolPointsSetting::ApplyTargetTypeData(const CustomInputAnswer& data) {
    const auto* points = std::get_if<std::vector<Vector2>>(&data);
    if (!points) return;
    SetPositionFromsSave(*points);
    Redraw();
}

void PatrolPointsSetting::StartDraw() {
    const PatrolPointsSettingModel& m = Definition();
    for (int i = 0; i < kNumPoints; ++i) targetImages_[i].Show(Sim(), m.display, patrolPoints_[i].ToVector3());
    const Vector2 way = patrolPoints_[1] - patrolPoints_[0];
    // The number of gaps is rounded down, then they are stretched to fill the line. With a length
    // of 100, dotOffset 10 and dotSpacing 15, 80 is usable, which gives 5 gaps of 16 and 6 dots,
    // from 10 to 90.
    const float length = way.Magnitude(), usable = length - 2 * m.dotOffset;
    const int gaps = m.dotSpacing > 0 ? TruncToInt(usable / m.dotSpacing) : 0;
    // Points too close together get no dots. With a dotOffset of zero or more, two equal points
    // end here too, before the division by length.
    if (gaps < 1) return;
    const Vector2 direction = way * (1 / length);
    firstDot_ = patrolPoints_[0] + direction * m.dotOffset;
    adjustedSpacing_ = direction * (usable / static_cast<float>(gaps));
    dotCount_ = gaps + 1;
    timer_ = 0;
}

void PatrolPointsSetting::StopDraw() {
    for (Marker& image : targetImages_) image.Hide();
    for (Marker& dot : dotImgs_) dot.Hide();
    dotImgs_.clear();
    dotCount_ = 0;
}

void PatrolPointsSetting::Process(int) {
    constexpr float kDotTime = 0.05f;
    if (static_cast<int>(dotImgs_.size()) >= dotCount_) return;
    timer_ += kFixedUpdateTime;
    if (timer_ < kDotTime) return;
    // Subtracting keeps the surplus for the next dot, so the pace holds over time although a call
    // adds at most one.
    timer_ -= kDotTime;
    // The size before the new dot is added is its index, so the first lands on firstDot_.
    const Vector2 at = firstDot_ + adjustedSpacing_ * static_cast<float>(dotImgs_.size());
    dotImgs_.emplace_back().Show(Sim(), Definition().lineDisplay, at.ToVector3());
}

void PatrolPointsSetting::State(MatchState& state) {
    for (const Vector2& point : patrolPoints_) state.Add("point", point.ToVector3());
}

// ---- in pursuit -----------------------------------------------------------------------------------------------------

void PursuitSetting::OnAttatched() {
    heliGroupOffset_ = HeliMovement::GetGroupOffsetInstance(Sim(), GetName(), attack->tower->Definition().baseId);
    attack->tower->SetTargetType(TargetType(GetName()));
}

void PursuitSetting::OnSwitchedTo() { lastDestination_ = AirUnitPosition(); }

std::span<const Vector2> PursuitSetting::GetPath() {
    lastDestination_ = GetPursuitDestination();
    return {&lastDestination_, 1};
}

Vector2 PursuitSetting::GetPursuitDestination() {
    // The timer starts full, so the first call chooses at once. The surplus carries over: 0.26
    // leaves 0.01.
    if (timer >= kUpdateTime) {
        timer -= kUpdateTime;
        // Cleared first, so that a search without a hit ends the hunt instead of keeping the old
        // unit.
        currentTarget_ = nullptr;
        GetTargetsMaxRange([this](const Target& first) {
            currentTarget_ = first.quorb;
            return true;
        });
    }
    Quorb* quorb = currentTarget_.Get();
    if (!quorb) return lastDestination_;
    if (!heliMovement_) heliMovement_ = attack->tower->entity->GetBehaviorInDependants<HeliMovement>();
    heliGroupOffset_->Update();
    // Handed over by writing to the movement, which adds it to the path right after GetPath
    // returns.
    if (heliMovement_) heliMovement_->lastGroupOffset = heliGroupOffset_->GetAvailableOffset(attack->tower->Id);

    // Half the radius plus the set distance: radius 10 and pursuitDistance 30 aim 35 ahead.
    const float ahead = quorb->Definition().radius * 0.5f + Definition().pursuitDistance;
    const float distance = quorb->distanceTraveled + ahead;
    const bool isOnPath = quorb->path->IsInBoundsOfPath(distance);
    // Outside the bounds of the path there is no point to look up, so the aim goes straight along
    // the unit's heading.
    const Vector2 aim =
        (isOnPath ? quorb->path->DistanceToPoint(distance) : quorb->Position() + quorb->Heading() * ahead).ToVector2();
    return Map::IsPointOnMap(aim) ? aim : AlongTheEdge(quorb->Position().ToVector2(), aim);
}

// Where the way from the unit leaves the map, it turns aside.
Vector2 PursuitSetting::AlongTheEdge(Vector2 unit, Vector2 aim) const {
    // The same limits as in CapToScreenBounds, so the two have to change together.
    constexpr float x = 150, y = 116;
    static constexpr Vector2 northVector{0, 1}, southVector{0, -1}, westVector{-1, 0}, eastVector{1, 0};
    static constexpr struct {
        Vector2 from, to, first, second;
    } edges[] = {
        {{-x, -y}, {x, -y}, eastVector, westVector},
        {{x, y}, {x, -y}, southVector, northVector},
        {{-x, y}, {x, y}, eastVector, westVector},
        {{-x, y}, {-x, -y}, southVector, northVector},
    };
    for (const auto& edge : edges) {
        Vector2 crossing;
        if (Math::FindIntersectionLineLine(unit, aim, edge.from, edge.to, crossing))
            return GetTweakedVector(crossing, (aim - unit).Normalized(), unit, edge.first, edge.second);
    }
    return lastDestination_;
}

// Along the edge for what is left of the way, to the side at the lesser signed angle.
Vector2 PursuitSetting::GetTweakedVector(Vector2 intersection, Vector2 targetToPursuitDirection,
                                         Vector2 pursuitTargetPosition, Vector2 directionOfFirstLine,
                                         Vector2 directionOfSecondLine) const {
    // With a pursuitDistance of 30 and a unit at (140, 0) heading for the edge at x = 150, the
    // crossing (150, 0) uses up 10, so the aim lands 20 along the edge, at (150, 20) or (150,
    // -20).
    const float left = Definition().pursuitDistance - pursuitTargetPosition.Distance(intersection);
    const bool isFirst = targetToPursuitDirection.AngleBetween(directionOfFirstLine) <
                         targetToPursuitDirection.AngleBetween(directionOfSecondLine);
    return intersection + (isFirst ? directionOfFirstLine : directionOfSecondLine) * left;
}

void PursuitSetting::State(MatchState& state) {
    state.Add("destination", lastDestination_.ToVector3());
    state.Add("target", currentTarget_);
    state.Add("timer", timer);
}

}  // namespace simulation
