#pragma once

#include "models/projectiles/ProjectileModel.h"
#include "util/Vectors.h"

// Effects, sounds and texts of a projectile. Times are in seconds.
namespace models {

class EffectModel;
class SoundModel;

// ---- effects --------------------------------------------------------------------------------------------------------

class CreateEffectOnContactModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateEffectOnContactModel, ProjectileBehaviorModel)
    Ref<EffectModel> effectModel;
};

// Once, when the shot has used up a part of itself.
class CreateEffectOnExhaustFractionModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateEffectOnExhaustFractionModel, ProjectileBehaviorModel)
    Text assetId;
    float lifespan;
    bool fullscreen;
    float fraction;          // of its pierce or of its life, whichever is first
    float durationFraction;  // or of its life alone; below 0: without effect
    bool randomRotation;
    Ref<EffectModel> effectModel;
};

// When it has used up its pierce, or ends in another way.
class CreateEffectOnExhaustedModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateEffectOnExhaustedModel, ProjectileBehaviorModel)
    Ref<EffectModel> effectModel;
    Text assetId;
    float lifespan;
    bool fullscreen;
    bool randomRotation;
};

namespace projectiles {  // towers have one, too

class CreateEffectOnExpireModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateEffectOnExpireModel, ProjectileBehaviorModel)
    Text assetId;
    float lifespan;
    bool fullscreen;
    bool randomRotation;
    Ref<EffectModel> effectModel;
};

}  // namespace projectiles

class CreateEffectProjectileAfterTimeModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateEffectProjectileAfterTimeModel, ProjectileBehaviorModel)
    Ref<EffectModel> effectModel;
    float time;
    int timeFrames;
};

class CreateEffectFollowProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateEffectFollowProjectileModel, ProjectileBehaviorModel)
    Vector3 offset;  // without effect
    Ref<EffectModel> effectModel;
};

// From each unit hit to the next.
class CreateEffectFromCollisionToCollisionModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateEffectFromCollisionToCollisionModel, ProjectileBehaviorModel)
    Ref<EffectModel> effectModel;
    float effectLength;  // before it is stretched
};

// Once, on the first fortified unit.
class BigSqueezeFortifiedEffectModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(BigSqueezeFortifiedEffectModel, ProjectileBehaviorModel)
    bool randomRotation;
    Ref<EffectModel> effectModel;
};

// The bolts of a LightningModel.
class CreateLightningEffectModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateLightningEffectModel, ProjectileBehaviorModel)
    float lifeSpan;
    Array<Text> displayPaths;  // three short ones, three medium, three long
    Array<float> displayLengths;
};

// A rope from the tower to the shot.
class CreateRopeEffectModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateRopeEffectModel, ProjectileBehaviorModel)
    Text assetId;
    Text endAssetId;
    float spriteSpacing;
    float spriteOffset;
    float spriteRadius;
};

class AnimateOnCollideModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AnimateOnCollideModel, ProjectileBehaviorModel)
    int animationState;
};

// Shows what a drop was worth.
class CreateTextEffectModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateTextEffectModel, ProjectileBehaviorModel)
    Text assetId;
    float lifespan;
    bool useTowerPosition;
};

// From this age on it shrinks until it ends.
class FadeProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FadeProjectileModel, ProjectileBehaviorModel)
    float startFadingAt;
    int startFadingAtFrames;
};

// ---- sounds, one of several at random -------------------------------------------------------------------------------

class CreateSoundOnProjectileCollisionModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateSoundOnProjectileCollisionModel, ProjectileBehaviorModel)
    Ref<SoundModel> sound1, sound2, sound3, sound4, sound5;
};

class CreateSoundOnProjectileExhaustModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateSoundOnProjectileExhaustModel, ProjectileBehaviorModel)
    Ref<SoundModel> sound1, sound2, sound3, sound4, sound5;
};

class CreateSoundOnProjectileExpireModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateSoundOnProjectileExpireModel, ProjectileBehaviorModel)
    Ref<SoundModel> sound1, sound2, sound3, sound4, sound5;
};

class CreateSoundOnDelayedCollisionModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateSoundOnDelayedCollisionModel, ProjectileBehaviorModel)
    Ref<SoundModel> sound1, sound2, sound3, sound4;
    float delay;  // after the hit
};

class CreateSoundOnPickupModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CreateSoundOnPickupModel, ProjectileBehaviorModel)
    Ref<SoundModel> sound;
};

}  // namespace models
