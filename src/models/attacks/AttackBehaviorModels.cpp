/*
 * Describes how attacks turn a tower or its parts, and a few other additions to an attack. Many of
 * these models have no fields, so their mere presence among the behaviors carries the meaning.
 * RotateToTargetAirUnitModel pins inherited fields in FixedValues, and RotateToPointerModel
 * derives its rate per tick in Built.
 */
#include "models/attacks/AttackBehaviorModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(RotateToTargetModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(onlyRotateDuringThrow, useThrowMarkerHeight, rotateOnlyOnThrow, additionalRotation);
    f.ComparesNot({additionalRotation});
}

DEFINE_MODEL(RotateToTargetAirUnitModel, kAttackBehaviors) { f.Runs(); }

// Sets three of the four inherited fields; onlyRotateDuringThrow is left alone and is the one that
// can still differ between two such models.
void RotateToTargetAirUnitModel::FixedValues() {
    useThrowMarkerHeight = false;
    rotateOnlyOnThrow = false;
    additionalRotation = 0;
}

DEFINE_MODEL(RotateToMiddleOfTargetsModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(onlyRotateDuringThrow);
}

DEFINE_MODEL(RotateToPointerModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(rate, rateFrames, rotateTower);
    f.Computes({rateFrames});
}

// The rate per tick follows from rate alone, so rate is the one to change, and this must run
// afterwards.
void RotateToPointerModel::Built() { rateFrames = PerSecondToPerTick(rate); }

DEFINE_MODEL(RotateToDefaultPositionModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(rotation);
}
DEFINE_MODEL(RotateSideToTargetModel, kAttackBehaviors) { f.Runs(); }
DEFINE_MODEL(RotateToParentModel, kAttackBehaviors) { f.Runs(); }
DEFINE_MODEL(PrioritiseRotationModel, kAttackBehaviors) { f.Runs(); }

DEFINE_MODEL(CheckTargetsWithoutOffsetsModel, kAttackBehaviors) { f.Runs(); }
DEFINE_MODEL(UseTowerRangeModel, kAttackBehaviors) { f.Runs(); }

DEFINE_MODEL(CreateEffectWhileAttackingModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(effectModel, exitEffectModel);
    f.Children({effectModel, exitEffectModel});
    f.Shares({effectModel, exitEffectModel});
    f.ComparesByIdentity({effectModel, exitEffectModel});
    // Only effectModel must be there; exitEffectModel may be absent.
    f.Requires({effectModel});
}

DEFINE_MODEL(FindDeploymentLocationModel, kAttackBehaviors) {
    f.Runs();
    FIELDS(searchRadius, pointDistance, towerModel);
    f.Spaces({pointDistance});
    // With the largest radius, 400, and a pointDistance of 10, there are 40 steps from the middle
    // to the edge.
    f.Within({searchRadius}, 0, 400);
}

}  // namespace models
