#pragma once

#include "models/attacks/AirUnitPatternModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/attacks/HeliMovement.h"
#include "simulation/show/Marker.h"

namespace simulation {

// Where a helicopter should be, and what it sees from there.
class PathSupplierHeli : public PathSupplier {
public:
    SIMULATED(PathSupplierHeli, PathSupplier)

    bool CanHaveTarget() const override;
    void GetTargets(TargetCallback callback) override { Targets(attack->range, callback); }
    void GetTargetsMaxRange(TargetCallback callback) { Targets(99999, callback); }

protected:
    void Targets(float range, TargetCallback callback);
    Vector2 AirUnitPosition() const;  // or the tower's

private:
    Handle<HeliMovement> heli_;
};

// Follows the owner's pointer.
class FollowTouchSetting final : public PathSupplierHeli {
public:
    RUNS(FollowTouchSetting, PathSupplierHeli, FollowTouchSettingModel)

    void SetPosition(Vector2 point) { currentPosition_ = point; }
    std::span<const Vector2> GetPath() override { return {&currentPosition_, 1}; }
    Vector2 GetPositionSaveData() const override { return currentPosition_; }
    void OnSwitchedTo() override;

    void OnAttatched();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    Vector2 currentPosition_{0, 0};
    Handle<HeliGroupOffset> heliGroupOffset_;
};

// Stays at a point that the player picks, or else where it is when the mode is chosen.
class LockInPlaceSetting final : public PathSupplierHeli {
public:
    RUNS(LockInPlaceSetting, PathSupplierHeli, LockInPlaceSettingModel)

    void SetLockedPosition(float x, float y);
    std::span<const Vector2> GetPath() override { return {&lockedPosition_, 1}; }
    Vector2 GetPositionSaveData() const override { return lockedPosition_; }
    void OnSwitchedTo() override;

    Text GetTargetTypeCustomInputClass() const override { return "SelectPointInput"; }
    CustomInputData GetTargetTypeCustomInputData() const override;
    void ApplyTargetTypeData(const CustomInputAnswer& data) override;

    void State(MatchState& state);

protected:
    void StartDraw() override { targetImg_.Show(Sim(), Definition().display, lockedPosition_.ToVector3()); }
    void StopDraw() override { targetImg_.Hide(); }

private:
    static constexpr float kInvalidPos = -1000;  // where no point on the map is
    Vector2 lockedPosition_{kInvalidPos, 0};
    Marker targetImg_;
};

// Back and forth between two points.
class PatrolPointsSetting final : public PathSupplierHeli {
public:
    RUNS(PatrolPointsSetting, PathSupplierHeli, PatrolPointsSettingModel)

    static constexpr int kNumPoints = 2;

    std::span<const Vector2> GetPatrolPoints() const { return patrolPoints_; }
    void SetPositionFromsSave(std::span<const Vector2> points);
    std::span<const Vector2> GetPath() override { return patrolPoints_; }

    Text GetTargetTypeCustomInputClass() const override { return "SelectMultiPointInput"; }
    CustomInputData GetTargetTypeCustomInputData() const override;
    void ApplyTargetTypeData(const CustomInputAnswer& data) override;

    void Process(int elapsed);
    void State(MatchState& state);

protected:
    void StartDraw() override;
    void StopDraw() override;

private:
    Vector2 patrolPoints_[kNumPoints] = {{-50, 0}, {50, 0}};
    Marker targetImages_[kNumPoints];
    // The line between them grows dot by dot.
    std::vector<Marker> dotImgs_;
    int dotCount_ = 0;
    Vector2 firstDot_{0, 0}, adjustedSpacing_{0, 0};
    float timer_ = 0;
};

// Hunts the first unit of the map, from a little ahead of it. A tower that gets this mode takes it at once.
class PursuitSetting final : public PathSupplierHeli {
public:
    RUNS(PursuitSetting, PathSupplierHeli, PursuitSettingModel)

    static constexpr float kUpdateTime = 0.25f;
    float timer = kUpdateTime;  // seconds towards the next choice, counted while this is the chosen mode

    void SetPositionSaveData(Vector2 point) { lastDestination_ = point; }
    std::span<const Vector2> GetPath() override;
    Vector2 GetPositionSaveData() const override { return lastDestination_; }
    void OnSwitchedTo() override;

    void OnAttatched();
    void State(MatchState& state);

private:
    Vector2 GetPursuitDestination();
    Vector2 AlongTheEdge(Vector2 unit, Vector2 aim) const;
    Vector2 GetTweakedVector(Vector2 intersection, Vector2 targetToPursuitDirection, Vector2 pursuitTargetPosition,
                             Vector2 directionOfFirstLine, Vector2 directionOfSecondLine) const;

    Vector2 lastDestination_{0, 0};
    Handle<HeliGroupOffset> heliGroupOffset_;
    Handle<HeliMovement> heliMovement_;
    Handle<Quorb> currentTarget_;
};

}  // namespace simulation
