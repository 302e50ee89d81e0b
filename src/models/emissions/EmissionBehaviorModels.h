#pragma once

#include "models/weapons/WeaponModel.h"

// What turns the directions of an emission. Some give its base direction, some turn every shot, some do both. All
// angles are in degrees.
namespace models {

class EmissionRotationOffTowerDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffTowerDirectionModel, EmissionBehaviorModel)
    int offsetRotation;
};

class EmissionArcRotationOffTowerDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionArcRotationOffTowerDirectionModel, EmissionBehaviorModel)
    int offsetRotation;  // of every shot, from the direction that its arc gave it
};

class EmissionRotationOffDisplayModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffDisplayModel, EmissionBehaviorModel)
    int offsetRotation;
};

class EmissionRotationOffDisplayOnEmitModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffDisplayOnEmitModel, EmissionBehaviorModel)
    int offsetRotation;  // of every shot
};

class EmissionArcRotationOffDisplayDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionArcRotationOffDisplayDirectionModel, EmissionBehaviorModel)
    int offsetRotation;  // of the base direction
};

class EmissionRotationOffAlternateDisplayModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffAlternateDisplayModel, EmissionBehaviorModel)
    int offsetRotation;  // from the display of the tower's other attack
};

class EmissionRotationOffQuorbDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffQuorbDirectionModel, EmissionBehaviorModel)
};

// For shots released by a shot.
class EmissionRotationOffProjectileDirectionModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffProjectileDirectionModel, EmissionBehaviorModel)
    float startingOffset;
    float angleInBetween;
    bool alwaysCentre;  // then startingOffset does nothing
};

class EmissionRotationOffsetModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionRotationOffsetModel, EmissionBehaviorModel)
    float offsetRotation;
};

// Shots at a hidden unit can hit hidden units.
class EmissionCamoIfTargetIsCamoModel final : public EmissionBehaviorModel {
public:
    DEFINITION(EmissionCamoIfTargetIsCamoModel, EmissionBehaviorModel)
};

}  // namespace models
