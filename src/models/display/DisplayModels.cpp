#include "models/display/DisplayModels.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(GenericBehaviorModel, "Assets.Scripts.Models.GenericBehaviors") { f.Abstract(); }

DEFINE_MODEL(DisplayModel, "Assets.Scripts.Models.GenericBehaviors") {
    f.RunsAs("DisplayBehavior");
    FIELDS(display, layer, positionOffset, scale, ignoreRotation);
}

DEFINE_MODEL(BuffIndicatorModel, "Assets.Scripts.Models.GenericBehaviors") {
    f.Runs();
    FIELDS(buffName, iconName, stackable, maxStackSize, globalRange, onlyShowBuffIfMutated);
    f.Computes({stackable});
    f.ComparesByContent({name});
}

Ref<BuffIndicatorModel> BuffIndicatorModel::Of(Text iconName, Text buffName, bool globalRange, int maxStackSize,
                                               bool onlyShowBuffIfMutated) {
    return Make<BuffIndicatorModel>(Text(iconName + "-") + buffName, [&](BuffIndicatorModel& m) {
        m.buffName = buffName;
        m.iconName = iconName;
        m.globalRange = globalRange;
        m.maxStackSize = maxStackSize;
        m.onlyShowBuffIfMutated = onlyShowBuffIfMutated;
    });
}

DEFINE_MODEL(SoundModel, "Assets.Scripts.Models.Audio") { FIELDS(assetId); }

DEFINE_MODEL(BlankSoundModel, "Assets.Scripts.Models.Audio") { f.CopyIsItself(); }

Ref<SoundModel> SoundModel::Blank() {
    static const Ref<SoundModel> blank = Make<BlankSoundModel>("", [](BlankSoundModel& m) { m.assetId = ""; });
    return blank;
}

DEFINE_MODEL(EffectModel, "Assets.Scripts.Models.Effects") {
    FIELDS(assetId, scale, lifespan, fullscreen, useCenterPosition, useTransformPosition, useTransfromRotation,
           destroyOnTransformDestroy, alwaysUseAge, useRoundTime);
}

DEFINE_MODEL(AssetPathModel, "Assets.Scripts.Models.Effects") { FIELDS(assetPath); }

}  // namespace models
