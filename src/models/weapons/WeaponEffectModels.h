#pragma once

#include "models/weapons/WeaponModel.h"

// What is seen and heard when a weapon fires.
namespace models {

class EffectModel;
class SoundModel;

// ---- animations -----------------------------------------------------------------------------------------------------

// After each shot the tower shows the next animation.
class AlternateAnimationModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AlternateAnimationModel, WeaponBehaviorModel)
    int states;  // their number: 1 to states
};

// Each throw shows the next animation.
class CycleAnimationModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CycleAnimationModel, WeaponBehaviorModel)
    int minAnimationState;
    int maxAnimationState;
    Text loopMode;  // "Loop": begins anew; "Clamp": stays at the last
};

// Another animation, if the tower shows a certain one at that moment.
class AnimationStateOverrideModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AnimationStateOverrideModel, WeaponBehaviorModel)
    int stateFrom;     // what the tower shows
    int stateTo;       // what the weapon asks for
    int overrideWith;  // what comes instead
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

// Shows effectModel when the weapon fires. assetId, lifespan and fullscreen do nothing.
class EjectEffectModel final : public WeaponBehaviorModel {
public:
    DEFINITION(EjectEffectModel, WeaponBehaviorModel)
    Text assetId;
    Ref<EffectModel> effectModel;
    float lifespan;
    bool fullscreen;
    bool rotateToWeapon;
    bool useEjectPoint;   // where shots leave; else at the tower
    bool useEmittedFrom;  // one for every shot, where it leaves; wins over useEjectPoint
};

// Shows effectModel for every shot, where it leaves. assetId does nothing.
class EjectEffectWithOffsetsModel final : public WeaponBehaviorModel {
public:
    DEFINITION(EjectEffectWithOffsetsModel, WeaponBehaviorModel)
    Text assetId;
    Ref<EffectModel> effectModel;
    bool rotateToWeapon;
};

// Effects all over the map when the weapon fires. It is no test, in spite of its name.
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
    Text type;                                               // of the sounds of one type only one or two play at a time
};

}  // namespace models
