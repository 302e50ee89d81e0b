/*
 * Declares, for each effect, sound and text behaviour of a projectile, which fields it has, which
 * of them are child models, which tick count belongs to which time in seconds, and how two models
 * are compared. Nothing is shown or played here. The blocks look alike but treat their effect
 * differently in comparisons, so copying one for a new behaviour copies its rules too.
 */
#include "models/projectiles/ProjectileEffectModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"

namespace models {

DEFINE_MODEL(CreateEffectOnContactModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(effectModel);
    f.Children({effectModel});
    // Here the effect's presence is asked of the other side, while most effects below ask it of
    // this side, so the two forms are not interchangeable.
    f.ComparesIfPresentThere({effectModel});
}

DEFINE_MODEL(CreateEffectOnExhaustFractionModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, fullscreen, fraction, durationFraction, randomRotation, effectModel);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateEffectOnExhaustedModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(effectModel, assetId, lifespan, fullscreen, randomRotation);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(projectiles::CreateEffectOnExpireModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, fullscreen, randomRotation, effectModel);
    f.Children({effectModel});
    // Two models that differ in nothing but fullscreen count as equal, which is not declared for
    // the exhaust effects above.
    f.ComparesNot({fullscreen});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateEffectProjectileAfterTimeModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(effectModel, time, timeFrames);
    f.Children({effectModel});
    // Ticks come first and seconds second; swapping the two would tie them the wrong way round.
    f.Ticks(timeFrames, time);
    f.Shares({effectModel});
}

DEFINE_MODEL(CreateEffectFollowProjectileModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(offset, effectModel);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateEffectFromCollisionToCollisionModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(effectModel, effectLength);
    f.Children({effectModel});
    f.Shares({effectModel});
    // The effect is shared, so it is compared as the same object and not by its contents.
    f.ComparesByIdentity({effectModel});
}

DEFINE_MODEL(BigSqueezeFortifiedEffectModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(randomRotation, effectModel);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateLightningEffectModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(lifeSpan, displayPaths, displayLengths);
    // Names lifeSpan alone, although the display paths and their lengths are fields as well.
    f.Compares({lifeSpan});
}

DEFINE_MODEL(CreateRopeEffectModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(assetId, endAssetId, spriteSpacing, spriteOffset, spriteRadius);
}
DEFINE_MODEL(AnimateOnCollideModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(animationState);
}
DEFINE_MODEL(CreateTextEffectModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, useTowerPosition);
}

DEFINE_MODEL(FadeProjectileModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(startFadingAt, startFadingAtFrames);
    f.Ticks(startFadingAtFrames, startFadingAt);
}

DEFINE_MODEL(CreateSoundOnProjectileCollisionModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5);
    // Each slot has to be named here as well as in FIELDS: a sound left out would be a field but
    // no child.
    f.Children({sound1, sound2, sound3, sound4, sound5});
}

DEFINE_MODEL(CreateSoundOnProjectileExhaustModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5);
    f.Children({sound1, sound2, sound3, sound4, sound5});
}

DEFINE_MODEL(CreateSoundOnProjectileExpireModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5);
    f.Children({sound1, sound2, sound3, sound4, sound5});
}

DEFINE_MODEL(CreateSoundOnDelayedCollisionModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, delay);
    f.Children({sound1, sound2, sound3, sound4});
    // The delay does not count in comparisons, and it has no tick count beside it.
    f.ComparesNot({delay});
}

DEFINE_MODEL(CreateSoundOnPickupModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(sound);
    f.Children({sound});
}

}  // namespace models
