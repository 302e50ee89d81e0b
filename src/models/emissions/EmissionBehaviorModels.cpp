/*
 * Describes how the shots of an emission are turned, with a block for each way of choosing the
 * direction, and one behaviour for camouflaged targets. Nothing is computed here; the angles are
 * stored as given.
 */
#include "models/emissions/EmissionBehaviorModels.h"

#include "models/core/Describe.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Behaviors.Emissions.Behaviors";
}

DEFINE_MODEL(EmissionRotationOffTowerDirectionModel, kBehaviors) {
    f.Runs();
    FIELDS(offsetRotation);
}
DEFINE_MODEL(EmissionArcRotationOffTowerDirectionModel, kBehaviors) {
    f.Runs();
    FIELDS(offsetRotation);
}
DEFINE_MODEL(EmissionRotationOffDisplayModel, kBehaviors) {
    f.Runs();
    FIELDS(offsetRotation);
}
DEFINE_MODEL(EmissionRotationOffDisplayOnEmitModel, kBehaviors) {
    f.Runs();
    FIELDS(offsetRotation);
}
DEFINE_MODEL(EmissionArcRotationOffDisplayDirectionModel, kBehaviors) {
    f.Runs();
    FIELDS(offsetRotation);
}
DEFINE_MODEL(EmissionRotationOffAlternateDisplayModel, kBehaviors) {
    f.Runs();
    FIELDS(offsetRotation);
}
DEFINE_MODEL(EmissionRotationOffQuorbDirectionModel, kBehaviors) { f.Runs(); }

DEFINE_MODEL(EmissionRotationOffProjectileDirectionModel, kBehaviors) {
    f.Runs();
    FIELDS(startingOffset, angleInBetween, alwaysCentre);
}

// offsetRotation is a float here, while the blocks above hold whole degrees under the same name.
DEFINE_MODEL(EmissionRotationOffsetModel, kBehaviors) {
    f.Runs();
    FIELDS(offsetRotation);
}
DEFINE_MODEL(EmissionCamoIfTargetIsCamoModel, kBehaviors) {
    // Another definition of this class counts as different, so a running behaviour takes it; the
    // very same object still passes the address check in IsEqual.
    f.Runs();
    f.NeverEqual();
}

}  // namespace models
