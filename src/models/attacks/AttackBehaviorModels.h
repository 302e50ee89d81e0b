#pragma once

#include "models/abilities/AbilityModel.h"
#include "models/attacks/AttackModels.h"

namespace models {

class EffectModel;

// ---- turning the tower ----------------------------------------------------------------------------------------------

// Turns the tower to its target, or just the attack if that has a picture of its own.
class RotateToTargetModel : public AttackBehaviorModel {
public:
    DEFINITION(RotateToTargetModel, AttackBehaviorModel)
    bool onlyRotateDuringThrow;
    bool useThrowMarkerHeight;  // aims from the height of its weapons; else from 10
    bool rotateOnlyOnThrow;     // once for each throw, and not all the time
    int additionalRotation;     // degrees
};

// Turns the tower's helicopter.
class RotateToTargetAirUnitModel final : public RotateToTargetModel {
public:
    DEFINITION(RotateToTargetAirUnitModel, RotateToTargetModel)
    void FixedValues();
};

// The tower looks between the targets of its two hands.
class RotateToMiddleOfTargetsModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateToMiddleOfTargetsModel, AttackBehaviorModel)
    bool onlyRotateDuringThrow;
};

// Turns the attack to its target, no faster than this.
class RotateToPointerModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateToPointerModel, AttackBehaviorModel)
    float rate;        // degrees a second
    float rateFrames;  // degrees a tick
    bool rotateTower;  // the tower too

    void Built();
};

// The tower and all its parts begin at this rotation.
class RotateToDefaultPositionModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateToDefaultPositionModel, AttackBehaviorModel)
    float rotation;  // degrees
};

// The tower turns its side to the target while it throws.
class RotateSideToTargetModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateSideToTargetModel, AttackBehaviorModel)
};

// The picture of the attack turns with the tower.
class RotateToParentModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateToParentModel, AttackBehaviorModel)
};

// Without effect.
class PrioritiseRotationModel final : public AttackBehaviorModel {
public:
    DEFINITION(PrioritiseRotationModel, AttackBehaviorModel)
};

// ---- others ---------------------------------------------------------------------------------------------------------

// What hides a target is judged from the middle of the tower, and not from where shots leave.
class CheckTargetsWithoutOffsetsModel final : public AttackBehaviorModel {
public:
    DEFINITION(CheckTargetsWithoutOffsetsModel, AttackBehaviorModel)
};

// The attack reaches as far as the tower's range says, whatever its own is.
class UseTowerRangeModel final : public AttackBehaviorModel {
public:
    DEFINITION(UseTowerRangeModel, AttackBehaviorModel)
};

class CreateEffectWhileAttackingModel final : public AttackBehaviorModel {
public:
    DEFINITION(CreateEffectWhileAttackingModel, AttackBehaviorModel)
    Ref<EffectModel> effectModel;      // as long as there is a target
    Ref<EffectModel> exitEffectModel;  // once, when there is none any more
};

// Looks around the air unit for a place where towerModel can stand. An attack with UsePresetTargetModel aims there.
class FindDeploymentLocationModel final : public AbilityBehaviorModel {
public:
    DEFINITION(FindDeploymentLocationModel, AbilityBehaviorModel)
    float searchRadius;
    float pointDistance;  // between the places it tries
    Ref<TowerModel> towerModel;
};

}  // namespace models
