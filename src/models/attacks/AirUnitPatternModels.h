#pragma once

#include "models/attacks/TargetSupplierModels.h"

// Ways to fly for planes and helicopters. The player chooses among them where other towers have First, Last, Close and
// Strong.
namespace models {

// ---- figures around the tower or the map ----------------------------------------------------------------------------

class CirclePatternModel final : public SelectableTargetSupplier<CirclePatternModel> {
public:
    DEFINITION(CirclePatternModel, TargetSupplierModel)
    static constexpr const char* kMode = "Circle";
    float radius;
    bool isSelectable;
    bool reverse;      // the other way round
    Text display;      // markers along the path
    int displayCount;  // of the markers
};

// Around the middle of the map.
class CenterElipsePatternModel final : public SelectableTargetSupplier<CenterElipsePatternModel> {
public:
    DEFINITION(CenterElipsePatternModel, TargetSupplierModel)
    static constexpr const char* kMode = "Centered";
    float widthRadius;
    float heightRadius;
    bool isSelectable;
    bool reverse;
    Text display;
    int displayCount;
};

class FigureEightPatternModel final : public SelectableTargetSupplier<FigureEightPatternModel> {
public:
    DEFINITION(FigureEightPatternModel, TargetSupplierModel)
    static constexpr const char* kMode = "FigureInfinite";
    float radius;  // of each loop
    bool isSelectable;
    bool rotated;  // stands upright
    Text display;
    int displayCount;

    Text GetName() const override { return rotated ? "FigureEight" : kMode; }
};

// A circle around the middle of the map.
class PathMovementFromScreenCenterPatternModel final
    : public SelectableTargetSupplier<PathMovementFromScreenCenterPatternModel> {
public:
    DEFINITION(PathMovementFromScreenCenterPatternModel, TargetSupplierModel)
    static constexpr const char* kMode = "First";
    float radius;
    bool isSelectable;
};

// A loop past points that the player sets.
class CustomMovementPatternModel final : public SelectableTargetSupplier<CustomMovementPatternModel> {
public:
    DEFINITION(CustomMovementPatternModel, TargetSupplierModel)
    static constexpr const char* kMode = "CustomPath";
    bool isSelectable;
    Text display;
    Text nodeDisplay;  // marks those points
    int displayCount;

    bool GetIsActionable() const override { return true; }
};

// ---- fighters, which follow a target --------------------------------------------------------------------------------

// In these four offsetDistance does nothing.
class FighterPilotPatternFirstModel final : public SelectableTargetSupplier<FighterPilotPatternFirstModel> {
public:
    DEFINITION(FighterPilotPatternFirstModel, TargetSupplierModel)
    static constexpr const char* kMode = "First";
    bool isSelectable;
    float offsetDistance;
};

class FighterPilotPatternLastModel final : public SelectableTargetSupplier<FighterPilotPatternLastModel> {
public:
    DEFINITION(FighterPilotPatternLastModel, TargetSupplierModel)
    static constexpr const char* kMode = "Last";
    bool isSelectable;
    float offsetDistance;
};

class FighterPilotPatternCloseModel final : public SelectableTargetSupplier<FighterPilotPatternCloseModel> {
public:
    DEFINITION(FighterPilotPatternCloseModel, TargetSupplierModel)
    static constexpr const char* kMode = "Close";
    bool isSelectable;
    float offsetDistance;
};

class FighterPilotPatternStrongModel final : public SelectableTargetSupplier<FighterPilotPatternStrongModel> {
public:
    DEFINITION(FighterPilotPatternStrongModel, TargetSupplierModel)
    static constexpr const char* kMode = "Strong";
    bool isSelectable;
    float offsetDistance;
};

// ---- helicopters ----------------------------------------------------------------------------------------------------

// Follows the pointer.
class FollowTouchSettingModel final : public SelectableTargetSupplier<FollowTouchSettingModel> {
public:
    DEFINITION(FollowTouchSettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "FollowTouch";
    bool isSelectable;
};

// Stays in one place.
class LockInPlaceSettingModel final : public SelectableTargetSupplier<LockInPlaceSettingModel> {
public:
    DEFINITION(LockInPlaceSettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "LockInPlace";
    bool isSelectable;
    Text display;  // marks the place

    bool GetIsActionable() const override { return true; }
};

// To and fro between two points.
class PatrolPointsSettingModel final : public SelectableTargetSupplier<PatrolPointsSettingModel> {
public:
    DEFINITION(PatrolPointsSettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "PatrolPoints";
    bool isSelectable;
    float pointSwitchDistance;  // this near to one it turns to the other
    float pointSwitchDistanceSquared;
    float minimumPointDistance;  // without effect, as lineDelay
    float minimumPointDistanceSquared;
    float dotSpacing;  // of the line between them, roughly
    float dotOffset;   // kept free at both ends of the line
    Text display;
    Text lineDisplay;
    int lineDelayFrames;
    float lineDelay;

    bool GetIsActionable() const override { return true; }
    void Built();
};

// Hunts the first unit of the map.
class PursuitSettingModel final : public SelectableTargetSupplier<PursuitSettingModel> {
public:
    DEFINITION(PursuitSettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "Pursuit";
    bool isSelectable;
    float pursuitDistance;  // how far ahead of the unit it stays, beyond half its radius
};

}  // namespace models
