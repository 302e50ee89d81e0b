/*
 * Describes the behaviours that animate, show effects or play sounds when a weapon fires. There
 * are only descriptions here, no behaviour code: each lists the model's fields, and some also name
 * child models and how fields are compared.
 */
#include "models/weapons/WeaponEffectModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"

namespace models {

DEFINE_MODEL(AlternateAnimationModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(states);
}
DEFINE_MODEL(CycleAnimationModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(minAnimationState, maxAnimationState, loopMode);
}
DEFINE_MODEL(AnimationStateOverrideModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(stateFrom, stateTo, overrideWith);
}

DEFINE_MODEL(SwitchAnimStateForQuorbTypeModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(nonRozusAnimId, rozuAnimId, rirAnimId, viziAnimId, zozAnimId, badAnimId);
}

DEFINE_MODEL(AnimateAirUnitOnFireModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(animationState);
}
DEFINE_MODEL(SetTriggerOnAirUnitFireModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(triggerState);
}

DEFINE_MODEL(EjectEffectModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(assetId, effectModel, lifespan, fullscreen, rotateToWeapon, useEjectPoint, useEmittedFrom);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(EjectEffectWithOffsetsModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(assetId, effectModel, rotateToWeapon);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

// Unlike the two effect models above, this one has no child model, so it needs neither Children
// nor a rule for comparing one.
DEFINE_MODEL(EjectMultipleTestEffectModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, count, fullscreen, rotateToWeapon);
    f.Counts({count});
}

// All five sounds are children, but sound1 is not among the shared ones, and type is kept out of
// comparisons. Another sound would need a place in FIELDS, Children and Shares alike.
DEFINE_MODEL(CreateSoundOnProjectileCreatedModel, kWeaponBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5, type);
    f.Children({sound1, sound2, sound3, sound4, sound5});
    f.Shares({sound2, sound3, sound4, sound5});
    f.ComparesNot({type});
}

}  // namespace models
