#pragma once

#include "models/abilities/AbilityModel.h"
#include "models/attacks/AttackModels.h"

namespace models {

class EffectModel;

// ---- turning the tower ----------------------------------------------------------------------------------------------

class RotateToTargetModel : public AttackBehaviorModel {
public:
    DEFINITION(RotateToTargetModel, AttackBehaviorModel)
    bool onlyRotateDuringThrow;
    bool useThrowMarkerHeight;
    bool rotateOnlyOnThrow;
    int additionalRotation;  // degrees
};

class RotateToTargetAirUnitModel final : public RotateToTargetModel {
public:
    DEFINITION(RotateToTargetAirUnitModel, RotateToTargetModel)
    void FixedValues();
};

class RotateToMiddleOfTargetsModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateToMiddleOfTargetsModel, AttackBehaviorModel)
    bool onlyRotateDuringThrow;
};

class RotateToPointerModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateToPointerModel, AttackBehaviorModel)
    float rate;        // degrees a second
    float rateFrames;  // degrees a tick
    bool rotateTower;

    void Built();
};

class RotateToDefaultPositionModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateToDefaultPositionModel, AttackBehaviorModel)
    float rotation;  // degrees
};

class RotateSideToTargetModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateSideToTargetModel, AttackBehaviorModel)
};

class RotateToParentModel final : public AttackBehaviorModel {
public:
    DEFINITION(RotateToParentModel, AttackBehaviorModel)
};

class PrioritiseRotationModel final : public AttackBehaviorModel {
public:
    DEFINITION(PrioritiseRotationModel, AttackBehaviorModel)
};

// ---- others ---------------------------------------------------------------------------------------------------------

class CheckTargetsWithoutOffsetsModel final : public AttackBehaviorModel {
public:
    DEFINITION(CheckTargetsWithoutOffsetsModel, AttackBehaviorModel)
};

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

// Looks for a place near the tower where another one can stand.
class FindDeploymentLocationModel final : public AbilityBehaviorModel {
public:
    DEFINITION(FindDeploymentLocationModel, AbilityBehaviorModel)
    float searchRadius;
    float pointDistance;  // between the places it tries
    Ref<TowerModel> towerModel;
};

}  // namespace models
