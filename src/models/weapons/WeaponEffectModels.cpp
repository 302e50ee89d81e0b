#include "models/weapons/WeaponEffectModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Weapons.Behaviors";
}

DEFINE_MODEL(AlternateAnimationModel, kBehaviors) {
    f.Runs();
    FIELDS(states);
}
DEFINE_MODEL(CycleAnimationModel, kBehaviors) {
    f.Runs();
    FIELDS(minAnimationState, maxAnimationState, loopMode);
}
DEFINE_MODEL(AnimationStateOverrideModel, kBehaviors) {
    f.Runs();
    FIELDS(stateFrom, stateTo, overrideWith);
}

DEFINE_MODEL(SwitchAnimStateForQuorbTypeModel, kBehaviors) {
    f.Runs();
    FIELDS(nonRozusAnimId, rozuAnimId, rirAnimId, viziAnimId, zozAnimId, badAnimId);
}

DEFINE_MODEL(AnimateAirUnitOnFireModel, kBehaviors) {
    f.Runs();
    FIELDS(animationState);
}
DEFINE_MODEL(SetTriggerOnAirUnitFireModel, kBehaviors) {
    f.Runs();
    FIELDS(triggerState);
}

DEFINE_MODEL(EjectEffectModel, kBehaviors) {
    f.Runs();
    FIELDS(assetId, effectModel, lifespan, fullscreen, rotateToWeapon, useEjectPoint, useEmittedFrom);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(EjectEffectWithOffsetsModel, kBehaviors) {
    f.Runs();
    FIELDS(assetId, effectModel, rotateToWeapon);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(EjectMultipleTestEffectModel, kBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, count, fullscreen, rotateToWeapon);
}

DEFINE_MODEL(CreateSoundOnProjectileCreatedModel, kBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5, type);
    f.Children({sound1, sound2, sound3, sound4, sound5});
    f.Shares({sound2, sound3, sound4, sound5});
    f.ComparesNot({type});
}

}  // namespace models
