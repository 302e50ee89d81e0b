#pragma once

#include "models/towers/TowerModel.h"
#include "util/Vectors.h"

namespace models {

class GenericBehaviorModel : public Model {
public:
    DEFINITION(GenericBehaviorModel, Model)
};

// What an object looks like.
class DisplayModel final : public GenericBehaviorModel {
public:
    DEFINITION(DisplayModel, GenericBehaviorModel)
    Text display;
    int layer;
    Vector3 positionOffset;
    float scale;
    bool ignoreRotation;

    void StartValues() { scale = 1; }
};

// The icon that shows a buff on a tower.
class BuffIndicatorModel final : public TowerBehaviorModel {
public:
    DEFINITION(BuffIndicatorModel, TowerBehaviorModel)
    Text buffName;  // tells it from other buffs with the same icon
    Text iconName;
    bool stackable;
    int maxStackSize;
    bool globalRange;
    bool onlyShowBuffIfMutated;  // not on towers that the buff does not change

    // As buffs show themselves: named after both texts.
    static Ref<BuffIndicatorModel> Of(Text iconName, Text buffName, bool globalRange, int maxStackSize = 0,
                                      bool onlyShowBuffIfMutated = false);
    void Built() { stackable = maxStackSize > 1; }
};

class SoundModel : public Model {
public:
    DEFINITION(SoundModel, Model)
    Text assetId;

    static Ref<SoundModel> Blank();  // one for the whole program
};

class BlankSoundModel final : public SoundModel {
public:
    DEFINITION(BlankSoundModel, SoundModel)
};

class EffectModel final : public Model {
public:
    DEFINITION(EffectModel, Model)
    Text assetId;
    float scale;
    float lifespan;  // seconds; 0 or less: for ever
    bool fullscreen;
    bool useCenterPosition;          // in the middle of the map
    bool useTransformPosition;       // moves with the object that shows it,
    bool useTransfromRotation;       // turns with it,
    bool destroyOnTransformDestroy;  // and ends with it. Then lifespan does nothing,
    bool alwaysUseAge;               // unless this is set
    bool useRoundTime;               // lifespan runs only during rounds
};

class AssetPathModel final : public Model {
public:
    DEFINITION(AssetPathModel, Model)
    Text assetPath;
};

class AchievementModel final : public Model {
public:
    DEFINITION(AchievementModel, Model)
    int achievementId;  // keys the player's progress
    float achievementGoal;
    Text loot;
    bool isCoop;
    Text steamStatName;
    bool hidden;  // until it is achieved
};

// Further circles of a large unit, beside the one around its centre.
class CollisionGroupModel final : public Model {
public:
    DEFINITION(CollisionGroupModel, Model)

    class CollisionGroupData final : public Object {
    public:
        DEFINITION(CollisionGroupData, Object)
        Vector3 offset;
        float radius;
        Vector3 precalculatedOffset;  // the offset turned with the unit
    };

    Array<CollisionGroupData> collisionGroup;

    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

// ---- attached to things that the match itself puts on the map -------------------------------------------------------

class TransformModel final : public Model {
public:
    DEFINITION(TransformModel, Model)
    Vector3 position;
    float rotation;  // degrees
};

class AgeingDestroyModel final : public Model {
public:
    DEFINITION(AgeingDestroyModel, Model)
    float time;  // seconds; SetTime keeps the ticks in step
    int timeFrames;
    bool useRoundTime;

    void SetTime(float seconds);
};

class DestroyOnAbilityEndModel final : public Model {
public:
    DEFINITION(DestroyOnAbilityEndModel, Model)
    LiveRef ability;
};

class DestroyOnTowerSoldModel final : public Model {
public:
    DEFINITION(DestroyOnTowerSoldModel, Model)
    LiveRef tower;
};

class DestroyOnTransformDestroyModel final : public Model {
public:
    DEFINITION(DestroyOnTransformDestroyModel, Model)
    LiveRef transform;  // any behaviour
};

class FollowTransformModel final : public Model {
public:
    DEFINITION(FollowTransformModel, Model)
    LiveRef transform;
    Vector3 offset;
};

class FollowTransformPositionModel final : public Model {
public:
    DEFINITION(FollowTransformPositionModel, Model)
    LiveRef transform;
    Vector3 offset;
};

class FollowTransformRotationModel final : public Model {
public:
    DEFINITION(FollowTransformRotationModel, Model)
    LiveRef transform;
    float rotationOffset;  // degrees
};

class HeliGroupOffsetModel final : public Model {
public:
    DEFINITION(HeliGroupOffsetModel, Model)
};

}  // namespace models
