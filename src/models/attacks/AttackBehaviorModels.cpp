#include "models/attacks/AttackBehaviorModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "util/Numbers.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Behaviors.Attack.Behaviors";
}

DEFINE_MODEL(RotateToTargetModel, kBehaviors) {
    f.Runs();
    FIELDS(onlyRotateDuringThrow, useThrowMarkerHeight, rotateOnlyOnThrow, additionalRotation);
    f.ComparesNot({additionalRotation});
}

DEFINE_MODEL(RotateToTargetAirUnitModel, kBehaviors) { f.Runs(); }

void RotateToTargetAirUnitModel::FixedValues() {
    useThrowMarkerHeight = false;
    rotateOnlyOnThrow = false;
    additionalRotation = 0;
}

DEFINE_MODEL(RotateToMiddleOfTargetsModel, kBehaviors) {
    f.Runs();
    FIELDS(onlyRotateDuringThrow);
}

DEFINE_MODEL(RotateToPointerModel, kBehaviors) {
    f.Runs();
    FIELDS(rate, rateFrames, rotateTower);
    f.Computes({rateFrames});
}

void RotateToPointerModel::Built() { rateFrames = PerSecondToPerTick(rate); }

DEFINE_MODEL(RotateToDefaultPositionModel, kBehaviors) {
    f.Runs();
    FIELDS(rotation);
}
DEFINE_MODEL(RotateSideToTargetModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(RotateToParentModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(PrioritiseRotationModel, kBehaviors) { f.Runs(); }

DEFINE_MODEL(CheckTargetsWithoutOffsetsModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(UseTowerRangeModel, kBehaviors) { f.Runs(); }

DEFINE_MODEL(CreateEffectWhileAttackingModel, kBehaviors) {
    f.Runs();
    FIELDS(effectModel, exitEffectModel);
    f.Children({effectModel, exitEffectModel});
    f.Shares({effectModel, exitEffectModel});
    f.ComparesByIdentity({effectModel, exitEffectModel});
}

DEFINE_MODEL(FindDeploymentLocationModel, kBehaviors) {
    f.Runs();
    FIELDS(searchRadius, pointDistance, towerModel);
}

}  // namespace models
