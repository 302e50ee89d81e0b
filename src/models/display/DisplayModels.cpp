/*
 * Tells the kernel what pictures, sounds, effects and map objects are made of: the blocks give a
 * stored namespace, the fields and class rules such as naming or equality. Make runs start values,
 * then the caller's lines, then computed fields, so the factories here set only what is chosen.
 * Definitions near the end point at live objects through a LiveRef.
 */
#include "models/display/DisplayModels.h"

#include <algorithm>

#include "models/core/Describe.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(GenericBehaviorModel, "Assets.Scripts.Models.GenericBehaviors") { f.Abstract(); }

// scale is 1 before the caller's lines run, so a definition that sets none has 1, not 0.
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

// stackable is not set here: Built works it out from maxStackSize after these lines, so 0 and 1
// give false and 2 gives true. "Icon" and "Buff" are joined as "Icon-Buff" for the name.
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

// Built on the first call and then shared by all callers, so a change made through one would show
// for the others.
Ref<SoundModel> SoundModel::Blank() {
    static const Ref<SoundModel> blank = Make<BlankSoundModel>("", [](BlankSoundModel& m) { m.assetId = ""; });
    return blank;
}

DEFINE_MODEL(EffectModel, "Assets.Scripts.Models.Effects") {
    FIELDS(assetId, scale, lifespan, fullscreen, useCenterPosition, useTransformPosition, useTransfromRotation,
           destroyOnTransformDestroy, alwaysUseAge, useRoundTime);
}

DEFINE_MODEL(AssetPathModel, "Assets.Scripts.Models.Effects") { FIELDS(assetPath); }

DEFINE_MODEL(AchievementModel, "Assets.Scripts.Models") {
    f.KeepsName();
    FIELDS(achievementId, achievementGoal, loot, isCoop, steamStatName, hidden);
}

DEFINE_MODEL(CollisionGroupModel, "Assets.Scripts.Models.Physics") { FIELDS(collisionGroup); }

DEFINE_MODEL(CollisionGroupModel::CollisionGroupData, "Assets.Scripts.Models.Physics") {
    FIELDS(offset, radius, precalculatedOffset);
}

// Compares circle by circle in order, so the same circles in another order are unequal, as are
// lists of different length. precalculatedOffset is left out, since it changes as the unit turns.
// The cast is unchecked: the argument must be of this class.
bool CollisionGroupModel::IsEqualAfterReferenceCheck(const Model& to) const {
    const auto& other = static_cast<const CollisionGroupModel&>(to).collisionGroup;
    return std::equal(collisionGroup.begin(), collisionGroup.end(), other.begin(), other.end(),
                      [](const CollisionGroupData* a, const CollisionGroupData* b) {
                          return a->offset == b->offset && a->radius == b->radius;
                      });
}

DEFINE_MODEL(TransformModel, "Assets.Scripts.Models.Behaviors") {
    f.RunsAs("TransformBehavior");
    FIELDS(position, rotation);
}

DEFINE_MODEL(AgeingDestroyModel, "Assets.Scripts.Models.Behaviors") {
    f.Runs();
    FIELDS(time, timeFrames, useRoundTime);
    f.Ticks(timeFrames, time);
    f.ComparesByContent({timeFrames});
}

// Writes both fields, because setting time alone on a finished definition would leave timeFrames
// at the old count.
void AgeingDestroyModel::SetTime(float seconds) {
    time = seconds;
    timeFrames = SecondsToTicks(seconds);
}

// The LiveRef holds a plain pointer, so this definition does not keep the ability alive.
DEFINE_MODEL(DestroyOnAbilityEndModel, "Assets.Scripts.Models.Behaviors") {
    f.Runs();
    FIELDS(ability);
}

DEFINE_MODEL(DestroyOnTowerSoldModel, "Assets.Scripts.Models.Behaviors") {
    f.Runs();
    FIELDS(tower);
}

DEFINE_MODEL(DestroyOnTransformDestroyModel, "Assets.Scripts.Models.Behaviors") {
    f.Runs();
    FIELDS(transform);
}

DEFINE_MODEL(FollowTransformModel, "Assets.Scripts.Models.Behaviors") {
    f.Runs();
    FIELDS(transform, offset);
}

DEFINE_MODEL(FollowTransformPositionModel, "Assets.Scripts.Models.Behaviors") {
    f.Runs();
    FIELDS(transform, offset);
}

DEFINE_MODEL(FollowTransformRotationModel, "Assets.Scripts.Models.Behaviors") {
    f.Runs();
    FIELDS(transform, rotationOffset);
}

DEFINE_MODEL(HeliGroupOffsetModel, "Assets.Scripts.Models.Behaviors") { f.Runs(); }

}  // namespace models
