#pragma once

#include "models/projectiles/ProjectileModel.h"

namespace models {

class AgeingDestroyModel;
class DisplayModel;
class EmissionModel;
class SoundModel;

// ---- chains and drops -----------------------------------------------------------------------------------------------

class LightningModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(LightningModel, ProjectileBehaviorModel)
    int splits;
    Ref<EmissionModel> emissionModel;
    float splitRange;
    float delay;
    int delayFrames;
};

class LightningSplitOnContactModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(LightningSplitOnContactModel, ProjectileBehaviorModel)
    int targets;
    Ref<ProjectileModel> projectileModel;
    Ref<EmissionModel> emissionModel;
    float splitRange;
    float delay;
    int delayFrames;
};

class LivesModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(LivesModel, ProjectileBehaviorModel)
    float minimum, maximum;
    float salvage;  // part of them that a drop still gives when nobody picks it up
};

class PickupModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(PickupModel, ProjectileBehaviorModel)
    float collectRadius;
    float delay;
    float delayFrames;  // whole ticks

    void Built();
};

// ---- what it looks like ---------------------------------------------------------------------------------------------

class JungleVineEffectModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(JungleVineEffectModel, ProjectileBehaviorModel)
    Text displayFrontAssetId;
    Text displayBackAssetId;
    bool fullscreen;
    float destroyAfterPopTime;
    Ref<SoundModel> sound1, sound2, sound3, sound4;
    Ref<AgeingDestroyModel> ageingDestroyModel;
    Ref<DisplayModel> backEffectDisplayModel, quorbEffectDisplayModel, frontEffectDisplayModel;

    void FixedValues() { collisionPass = -1; }
    void Built();
};

class RandomDisplayModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RandomDisplayModel, ProjectileBehaviorModel)
    Array<Text> displayPaths;
    bool applyRandomRotation;
};

class SetSpriteFromPierceModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(SetSpriteFromPierceModel, ProjectileBehaviorModel)
    Array<Text> sprites;  // one for each state of the pierce
    Text loopMode;
};

class ShowTextOnHitModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ShowTextOnHitModel, ProjectileBehaviorModel)
    Text assetId;
    float lifespan;
    bool useTowerPosition;
    Text text;
};

class ProjectileSetAnimationOnContactModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ProjectileSetAnimationOnContactModel, ProjectileBehaviorModel)
    int onContactAnimationId;
};

// ---- what it is -----------------------------------------------------------------------------------------------------

class ProjectileFilterModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ProjectileFilterModel, ProjectileBehaviorModel)
    Array<FilterModel> filters;
};

class PowerProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(PowerProjectileModel, ProjectileBehaviorModel)
};

// Stays on the map when the match is saved.
class SavedProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(SavedProjectileModel, ProjectileBehaviorModel)
    Ref<ProjectileModel> projectileModel;  // may be the one that this belongs to
    Text saveId;
};

}  // namespace models
