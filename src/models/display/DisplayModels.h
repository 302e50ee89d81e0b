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
    Text buffName;
    Text iconName;
    bool stackable;
    int maxStackSize;
    bool globalRange;
    bool onlyShowBuffIfMutated;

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
    float lifespan;  // seconds
    bool fullscreen;
    bool useCenterPosition;
    bool useTransformPosition;
    bool useTransfromRotation;
    bool destroyOnTransformDestroy;
    bool alwaysUseAge;
    bool useRoundTime;
};

class AssetPathModel final : public Model {
public:
    DEFINITION(AssetPathModel, Model)
    Text assetPath;
};

}  // namespace models
