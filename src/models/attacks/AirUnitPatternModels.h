#pragma once

#include "models/attacks/TargetSupplierModels.h"

// How an air unit flies is chosen like a way to choose targets.
namespace models {

// ---- figures around the tower or the map ----------------------------------------------------------------------------

class CirclePatternModel final : public SelectableTargetSupplier<CirclePatternModel> {
public:
    DEFINITION(CirclePatternModel, TargetSupplierModel)
    static constexpr const char* kMode = "Circle";
    float radius;
    bool isSelectable;
    bool reverse;
    Text display;  // markers along the path
    int displayCount;
};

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
    bool rotated;
    Text display;
    int displayCount;

    Text GetName() const override { return rotated ? "FigureEight" : kMode; }
};

class PathMovementFromScreenCenterPatternModel final
    : public SelectableTargetSupplier<PathMovementFromScreenCenterPatternModel> {
public:
    DEFINITION(PathMovementFromScreenCenterPatternModel, TargetSupplierModel)
    static constexpr const char* kMode = "First";
    float radius;
    bool isSelectable;
};

// Drawn by the player.
class CustomMovementPatternModel final : public SelectableTargetSupplier<CustomMovementPatternModel> {
public:
    DEFINITION(CustomMovementPatternModel, TargetSupplierModel)
    static constexpr const char* kMode = "CustomPath";
    bool isSelectable;
    Text display;
    Text nodeDisplay;
    int displayCount;

    bool GetIsActionable() const override { return true; }
};

// ---- fighters, which follow a target --------------------------------------------------------------------------------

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

class FollowTouchSettingModel final : public SelectableTargetSupplier<FollowTouchSettingModel> {
public:
    DEFINITION(FollowTouchSettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "FollowTouch";
    bool isSelectable;
};

class LockInPlaceSettingModel final : public SelectableTargetSupplier<LockInPlaceSettingModel> {
public:
    DEFINITION(LockInPlaceSettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "LockInPlace";
    bool isSelectable;
    Text display;  // marks the place

    bool GetIsActionable() const override { return true; }
};

class PatrolPointsSettingModel final : public SelectableTargetSupplier<PatrolPointsSettingModel> {
public:
    DEFINITION(PatrolPointsSettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "PatrolPoints";
    bool isSelectable;
    float pointSwitchDistance;  // this near to a point it turns to the next
    float pointSwitchDistanceSquared;
    float minimumPointDistance;
    float minimumPointDistanceSquared;
    float dotSpacing;  // of the line between the points, as far as it comes out even
    float dotOffset;   // kept free at both ends of the line
    Text display;
    Text lineDisplay;
    int lineDelayFrames;
    float lineDelay;  // seconds

    bool GetIsActionable() const override { return true; }
    void Built();
};

class PursuitSettingModel final : public SelectableTargetSupplier<PursuitSettingModel> {
public:
    DEFINITION(PursuitSettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "Pursuit";
    bool isSelectable;
    float pursuitDistance;  // kept from the unit, beyond half its radius
};

}  // namespace models
