/*
 * Describes behaviours for chained shots, pickups, the look of a projectile and the marks that say
 * what kind it is. Most are plain records whose delays in ticks follow from seconds. The vine
 * effect is the exception: it assembles its own helper models from its stored fields in Built(),
 * so those helpers are results and not input.
 */
#include "models/projectiles/EffectAndPickupModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/weapons/WeaponModel.h"
#include "util/Numbers.h"

namespace models {

// ---- chains and drops -----------------------------------------------------------------------------------------------

DEFINE_MODEL(LightningModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(splits, emissionModel, splitRange, delay, delayFrames);
    f.Ticks(delayFrames, delay);
    f.Counts({splits});
    // Required, yet not listed as a child, whereas LightningSplitOnContactModel below lists its
    // emission as both.
    f.Requires({emissionModel});
}

DEFINE_MODEL(LightningSplitOnContactModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(targets, projectileModel, emissionModel, splitRange, delay, delayFrames);
    f.Children({projectileModel, emissionModel});
    f.Ticks(delayFrames, delay);
    f.Requires({projectileModel, emissionModel});
}

DEFINE_MODEL(LivesModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(minimum, maximum, salvage);
}

DEFINE_MODEL(PickupModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(collectRadius, delay, delayFrames);
    f.Computes({delayFrames});
}

// Converted by hand because this field is a float that holds a whole number of ticks, while the
// models above keep theirs in an int and use f.Ticks.
void PickupModel::Built() { delayFrames = static_cast<float>(SecondsToTicks(delay)); }

// ---- what it looks like ---------------------------------------------------------------------------------------------

DEFINE_MODEL(JungleVineEffectModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(displayFrontAssetId, displayBackAssetId, fullscreen, destroyAfterPopTime, sound1, sound2, sound3, sound4,
           ageingDestroyModel, backEffectDisplayModel, quorbEffectDisplayModel, frontEffectDisplayModel);
    f.Children({sound1, sound2, sound3, sound4});
    f.Computes({ageingDestroyModel, backEffectDisplayModel, quorbEffectDisplayModel, frontEffectDisplayModel});
    f.Requires({ageingDestroyModel});
}

void JungleVineEffectModel::Built() {
    // The time is copied into the helper, so a later change to destroyAfterPopTime does not reach
    // it until Built() runs again.
    ageingDestroyModel =
        Make<AgeingDestroyModel>("DestroyEffect", [&](AgeingDestroyModel& m) { m.time = destroyAfterPopTime; });
    // The inner lambda captures this call's parameters by reference, so Make must run it before
    // displayOf returns.
    const auto displayOf = [](Text name, Text asset, int layer) {
        return Make<DisplayModel>(name, [&](DisplayModel& m) {
            m.display = asset;
            m.layer = layer;
        });
    };
    backEffectDisplayModel = displayOf("BackEffect", displayBackAssetId, 0);
    // Layer 1 puts the quorb's effect between the back picture at 0 and the front picture at 2.
    quorbEffectDisplayModel = displayOf("QuorbEffect", "", 1);
    frontEffectDisplayModel = displayOf("FrontEffect", displayFrontAssetId, 2);
}

DEFINE_MODEL(RandomDisplayModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(displayPaths, applyRandomRotation);
    f.CopiesDeep({displayPaths});
    // A copy has its own array, so comparing by identity would make it differ from its original.
    f.ComparesByContent({displayPaths});
}

DEFINE_MODEL(SetSpriteFromPierceModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(sprites, loopMode);
}

DEFINE_MODEL(ShowTextOnHitModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, useTowerPosition, text);
}

DEFINE_MODEL(ProjectileSetAnimationOnContactModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(onContactAnimationId);
}

// ---- what it is -----------------------------------------------------------------------------------------------------

DEFINE_MODEL(ProjectileFilterModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(filters);
    f.Children({filters});
}

DEFINE_MODEL(PowerProjectileModel, kProjectileBehaviors) { f.Runs(); }

DEFINE_MODEL(SavedProjectileModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(projectileModel, saveId);
    // Shared and not a child, because it may be the very projectile that owns this behaviour.
    // Following it as a child could then go round in a circle.
    f.Shares({projectileModel});
    f.MayContainItself();
}

}  // namespace models
