#pragma once

#include "models/projectiles/ProjectileModel.h"

namespace models {

class AgeingDestroyModel;
class DisplayModel;
class EmissionModel;
class SoundModel;

// ---- chains and drops -----------------------------------------------------------------------------------------------

// Jumps from unit to unit and splits on the way.
class LightningModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(LightningModel, ProjectileBehaviorModel)
    int splits;  // units that it goes on to each time
    Ref<EmissionModel> emissionModel;
    float splitRange;
    float delay;  // seconds from one to the next
    int delayFrames;
};

// Each hit sends such shots to units around.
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

// One of these pictures, at random.
class RandomDisplayModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RandomDisplayModel, ProjectileBehaviorModel)
    Array<Text> displayPaths;
    bool applyRandomRotation;
};

// Its picture shows how much pierce it has left.
class SetSpriteFromPierceModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(SetSpriteFromPierceModel, ProjectileBehaviorModel)
    Array<Text> sprites;  // one for each state of the pierce
    Text loopMode;        // if there are fewer: "Clamp" stays at the last, "Loop" begins anew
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

// The shot hits only what every filter accepts.
class ProjectileFilterModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ProjectileFilterModel, ProjectileBehaviorModel)
    Array<FilterModel> filters;
};

// Marks the shots of powers.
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
