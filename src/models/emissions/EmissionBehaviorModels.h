#pragma once

#include "models/weapons/WeaponModel.h"

// Which way the shots of an emission leave. Without any of these that is where the tower points. Angles are in degrees.
namespace models {

// All shots leave where the tower points, even those of an arc.
class EmissionRotationOffTowerDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffTowerDirectionModel, EmissionBehaviorModel)
    int offsetRotation;
};

class EmissionArcRotationOffTowerDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionArcRotationOffTowerDirectionModel, EmissionBehaviorModel)
    int offsetRotation;  // every shot turns by it, from its place in the arc
};

// All shots leave where the picture of the attack points, which may turn without its tower.
class EmissionRotationOffDisplayModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffDisplayModel, EmissionBehaviorModel)
    int offsetRotation;
};

// The same, but a row of shots is laid out by the direction of the tower.
class EmissionRotationOffDisplayOnEmitModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffDisplayOnEmitModel, EmissionBehaviorModel)
    int offsetRotation;
};

// The middle of the arc is where the picture of the attack points.
class EmissionArcRotationOffDisplayDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionArcRotationOffDisplayDirectionModel, EmissionBehaviorModel)
    int offsetRotation;  // of the middle
};

// The middle of the arc is where the first of the tower's attacks with a picture of its own points.
class EmissionRotationOffAlternateDisplayModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffAlternateDisplayModel, EmissionBehaviorModel)
    int offsetRotation;  // of the middle
};

// All shots leave towards the target.
class EmissionRotationOffQuorbDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffQuorbDirectionModel, EmissionBehaviorModel)
};

// For shots that come out of a shot: they fan out around the way that it flies.
class EmissionRotationOffProjectileDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffProjectileDirectionModel, EmissionBehaviorModel)
    float startingOffset;  // of the first one
    float angleInBetween;
    bool alwaysCentre;  // the fan lies evenly around that way, and startingOffset does nothing
};

class EmissionRotationOffsetModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffsetModel, EmissionBehaviorModel)
    float offsetRotation;  // every shot turns by it
};

// A shot at a camouflaged unit can hit all camouflaged units.
class EmissionCamoIfTargetIsCamoModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionCamoIfTargetIsCamoModel, EmissionBehaviorModel)
};

}  // namespace models
