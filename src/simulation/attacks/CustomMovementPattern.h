#pragma once

#include <array>
#include <vector>

#include "models/attacks/AirUnitPatternModels.h"
#include "simulation/attacks/FlightPatterns.h"

namespace simulation {

// A smooth loop past points around the tower that the player has set; a circle until then.
class CustomMovementPattern final : public DrawnPattern {
public:
    RUNS(CustomMovementPattern, DrawnPattern, CustomMovementPatternModel)

    static constexpr int pointMax = 6;

    std::span<const Vector2> GetPath() override { return path_; }  // those points, seen from the tower
    std::span<const Vector2> GetCustomPoints() const { return path_; }
    void SetPath(std::span<const Vector2> points);
    // A point on the map. Near one that is there it moves that one, near two it does nothing. SetPath makes the loop.
    void SelectPoint(Vector2 point);

    Vector2 GetPathPosition(float t) override;
    float GetPathLength() override;
    bool RecalculatePathSpeed() override { return std::exchange(recalculated_, false); }

    Text GetTargetTypeCustomInputClass() const override { return "SelectMultiPointInput"; }
    CustomInputData GetTargetTypeCustomInputData() const override;
    void ApplyTargetTypeData(const CustomInputAnswer& data) override;

    void State(MatchState& state);

protected:
    void StartDraw() override;
    void StopDraw() override;

private:
    struct Node {
        Vector2 priorMarker, node, postMarker;  // the curve passes the middle one, drawn towards the others
    };
    void BuildPath();
    void AddCorner(Vector2 point, Vector2 previous, Vector2 next);
    Vector2 GetPositionOnPath(float t) const;
    Vector2 PointOnSegment(int segment, float t) const;

    std::array<Vector2, pointMax> path_{};
    int pathIndex_ = 0;  // the next free point
    std::vector<Node> finalPath_;
    std::vector<float> pathLength_;  // from the start to the end of each segment; empty without a loop
    bool recalculated_ = false;
    std::array<Marker, pointMax> nodeImages_;
};

}  // namespace simulation
