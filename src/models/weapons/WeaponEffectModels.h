#pragma once

#include "models/weapons/WeaponModel.h"

// What is seen and heard when a weapon fires.
namespace models {

class EffectModel;
class SoundModel;

// ---- animations -----------------------------------------------------------------------------------------------------

class AlternateAnimationModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AlternateAnimationModel, WeaponBehaviorModel)
    int states;  // 1 to states in turn
};

class CycleAnimationModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CycleAnimationModel, WeaponBehaviorModel)
    int minAnimationState;
    int maxAnimationState;
    Text loopMode;  // "Loop": begins anew; "Clamp": stays at the last
};

class AnimationStateOverrideModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AnimationStateOverrideModel, WeaponBehaviorModel)
    int stateFrom;  // while the tower is in this one,
    int stateTo;    // a weapon's animation of this number
    int overrideWith;
};

// The first tag that the target has decides, in this order: "Rozu", "Rir", "Vizi", "Zoz", "Dud".
class SwitchAnimStateForQuorbTypeModel final : public WeaponBehaviorModel {
public:
    DEFINITION(SwitchAnimStateForQuorbTypeModel, WeaponBehaviorModel)
    int nonRozusAnimId;
    int rozuAnimId;
    int rirAnimId;
    int viziAnimId;
    int zozAnimId;
    int badAnimId;
};

class AnimateAirUnitOnFireModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AnimateAirUnitOnFireModel, WeaponBehaviorModel)
    int animationState;  // below 1: none
};

class SetTriggerOnAirUnitFireModel final : public WeaponBehaviorModel {
public:
    DEFINITION(SetTriggerOnAirUnitFireModel, WeaponBehaviorModel)
    int triggerState;
};

// ---- effects and sounds ---------------------------------------------------------------------------------------------

// What is shown, how long and how large is the effect's own affair; the fields here that say the same do nothing.
class EjectEffectModel final : public WeaponBehaviorModel {
public:
    DEFINITION(EjectEffectModel, WeaponBehaviorModel)
    Text assetId;
    Ref<EffectModel> effectModel;
    float lifespan;
    bool fullscreen;
    bool rotateToWeapon;
    bool useEjectPoint;
    bool useEmittedFrom;  // at every shot; wins over useEjectPoint
};

class EjectEffectWithOffsetsModel final : public WeaponBehaviorModel {
public:
    DEFINITION(EjectEffectWithOffsetsModel, WeaponBehaviorModel)
    Text assetId;
    Ref<EffectModel> effectModel;  // at the places that the emission shoots from
    bool rotateToWeapon;
};

class EjectMultipleTestEffectModel final : public WeaponBehaviorModel {
public:
    DEFINITION(EjectMultipleTestEffectModel, WeaponBehaviorModel)
    Text assetId;
    float lifespan;
    int count;
    bool fullscreen;
    bool rotateToWeapon;
};

class CreateSoundOnProjectileCreatedModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CreateSoundOnProjectileCreatedModel, WeaponBehaviorModel)
    Ref<SoundModel> sound1, sound2, sound3, sound4, sound5;  // one of them, at random
    Text type;                                               // sounds of one type share a group
};

}  // namespace models
