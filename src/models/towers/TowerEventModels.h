#pragma once

#include "models/towers/TowerModel.h"

// What is seen and heard when something happens to a tower.
namespace models {

class EffectModel;
class EmissionModel;
class ProjectileModel;
class SoundModel;

// ---- effects --------------------------------------------------------------------------------------------------------

class CreateEffectAfterTimeModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateEffectAfterTimeModel, TowerBehaviorModel)
    Ref<EffectModel> effectModel;
    float lifespan;  // seconds until the effect
    int lifespanFrames;
    bool useRoundTime;  // waits only during rounds
};

class CreateEffectOnAirUnitModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateEffectOnAirUnitModel, TowerBehaviorModel)
    Ref<EffectModel> effectModel;
    float rotation;
    float scale;  // without effect: that of effectModel counts
};

namespace towers {  // shots have one, too

class CreateEffectOnExpireModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateEffectOnExpireModel, TowerBehaviorModel)
    Ref<EffectModel> effectModel;
};

}  // namespace towers

class CreateEffectOnPlaceModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateEffectOnPlaceModel, TowerBehaviorModel)
    Ref<EffectModel> effectModel;
    Ref<EffectModel> placementEffectModel;  // wins over effectModel
    bool destroyOnTowerUpgrade;             // without effect
};

class CreateEffectOnSellModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateEffectOnSellModel, TowerBehaviorModel)
    Ref<EffectModel> effectModel;
};

class CreateEffectOnUpgradeModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateEffectOnUpgradeModel, TowerBehaviorModel)
    Text assetId;
    float lifespan;  // seconds
    bool fullscreen;
};

// Shoots once more when the tower is sold or expires.
class CreateProjectileOnTowerDestroyModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateProjectileOnTowerDestroyModel, TowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
    Ref<EmissionModel> emissionModel;
    bool useTowerRotation;
};

class PlayAnimationOnUpgradeModel final : public TowerBehaviorModel {
public:
    DEFINITION(PlayAnimationOnUpgradeModel, TowerBehaviorModel)
    int placeAnimation;
    int upgradeAnimation;  // 0: the same as when it was placed
};

// ---- sounds ---------------------------------------------------------------------------------------------------------

class CreateSoundOnAttachedModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnAttachedModel, TowerBehaviorModel)
    Ref<SoundModel> sound;
    Ref<SoundModel> altSound;  // in fast forward
};

// What a hero says to the first carrier of each kind in a round.
class CreateSoundOnQuorbEnterTrackModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnQuorbEnterTrackModel, TowerBehaviorModel)
    Ref<SoundModel> rozuSound;
    Ref<SoundModel> rirSound;
    Ref<SoundModel> zozSound;
    Ref<SoundModel> viziSound;
    Ref<SoundModel> badSound;
};

class CreateSoundOnQuorbLeakModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnQuorbLeakModel, TowerBehaviorModel)
    Ref<SoundModel> sound1;
    Ref<SoundModel> sound2;
};

class CreateSoundOnVezadoMoneyActivatedModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnVezadoMoneyActivatedModel, TowerBehaviorModel)
    Ref<SoundModel> sound;
};

class CreateSoundOnSelectedModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnSelectedModel, TowerBehaviorModel)
    Ref<SoundModel> sound1;
    Ref<SoundModel> sound2;
    Ref<SoundModel> sound3;
    Ref<SoundModel> sound4;
    Ref<SoundModel> sound5;
    Ref<SoundModel> sound6;
    Ref<SoundModel> altSound1;  // when he is clicked again and again
    Ref<SoundModel> altSound2;
};

class CreateSoundOnSellModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnSellModel, TowerBehaviorModel)
    Ref<SoundModel> sound;
};

class CreateSoundOnTowerPlaceModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnTowerPlaceModel, TowerBehaviorModel)
    Ref<SoundModel> sound1;
    Ref<SoundModel> sound2;
    Ref<SoundModel> heroSound1;  // of heroes whose voices are on
    Ref<SoundModel> heroSound2;
};

// The numbered ones are what a hero says, one of them drawn at random.
class CreateSoundOnUpgradeModel final : public TowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnUpgradeModel, TowerBehaviorModel)
    Ref<SoundModel> sound;
    Ref<SoundModel> sound1;
    Ref<SoundModel> sound2;
    Ref<SoundModel> sound3;
    Ref<SoundModel> sound4;
    Ref<SoundModel> sound5;
    Ref<SoundModel> sound6;
    Ref<SoundModel> sound7;
    Ref<SoundModel> sound8;
};

}  // namespace models
