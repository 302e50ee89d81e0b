#pragma once

#include "models/towers/AirUnitModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

class PathSupplier;
class TransformBehavior;

// Flying bodies keep this height.
inline constexpr float kFlightHeight = 250;

// Two circles side by side, once along both in 360 degrees, from the far end of the right one.
Vector2 PointOnFigureEight(float angle, float radius);

// Flies an air unit round and round the curve of the chosen mode. A new one takes off first, and after a change of
// curve it has to catch up with its place on the new one.
class PathMovement final : public TowerBehavior {
public:
    RUNS(PathMovement, TowerBehavior, PathMovementModel)

    float t = 0;  // where on the curve, 0 to 1
    bool takingOff = true;

    Vector2 GetPointOnPathInTime(int framesFromNow);
    void SetPositionFromSave(Vector3 position, float rotation, float timeOnPath);  // it has taken off long ago

    void OnChangeTargetPriority(const TargetType& type) override;

    void OnUpdatedModel();
    void OnAttatched();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    enum class Route : std::uint8_t { none, takeOff, supplier };
    void FindCurrSupplier();
    void UpdateSpeed();
    Vector2 PointAt(float time);
    void TakeOffAnimation();
    void Place(Vector2 at, float heading);

    Route route_ = Route::none;
    Handle<PathSupplier> currPathSupplier_;
    float tpf_ = 0;  // a tick's share of the curve
    bool onPath_ = true;
    float tt_ = 0, ttpf_ = 0;  // how far the take-off is shown, and a tick's share of it
    float pitch_ = 0;          // degrees, as lastBank_
    float lastBank_ = 0;
};

// Flies from point to point, measured from the middle of the map.
class PathMovementFromScreenCenter final : public TowerBehavior {
public:
    RUNS(PathMovementFromScreenCenter, TowerBehavior, PathMovementFromScreenCenterModel)

    void Process(int elapsed);
    void State(MatchState& state);

private:
    int pathIndex_ = 0;
    Text prevTargetId_;
};

}  // namespace simulation
