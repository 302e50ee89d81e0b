#include "models/projectiles/ProjectileEffectModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Projectiles.Behaviors";
}

DEFINE_MODEL(CreateEffectOnContactModel, kBehaviors) {
    f.Runs();
    FIELDS(effectModel);
    f.Children({effectModel});
    f.ComparesIfPresentThere({effectModel});
}

DEFINE_MODEL(CreateEffectOnExhaustFractionModel, kBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, fullscreen, fraction, durationFraction, randomRotation, effectModel);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateEffectOnExhaustedModel, kBehaviors) {
    f.Runs();
    FIELDS(effectModel, assetId, lifespan, fullscreen, randomRotation);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(projectiles::CreateEffectOnExpireModel, kBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, fullscreen, randomRotation, effectModel);
    f.Children({effectModel});
    f.ComparesNot({fullscreen});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateEffectProjectileAfterTimeModel, kBehaviors) {
    f.Runs();
    FIELDS(effectModel, time, timeFrames);
    f.Children({effectModel});
    f.Ticks(timeFrames, time);
    f.Shares({effectModel});
}

DEFINE_MODEL(CreateEffectFollowProjectileModel, kBehaviors) {
    f.Runs();
    FIELDS(offset, effectModel);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateEffectFromCollisionToCollisionModel, kBehaviors) {
    f.Runs();
    FIELDS(effectModel, effectLength);
    f.Children({effectModel});
    f.Shares({effectModel});
    f.ComparesByIdentity({effectModel});
}

DEFINE_MODEL(BigSqueezeFortifiedEffectModel, kBehaviors) {
    f.Runs();
    FIELDS(randomRotation, effectModel);
    f.Children({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateLightningEffectModel, kBehaviors) {
    f.Runs();
    FIELDS(lifeSpan, displayPaths, displayLengths);
    f.Compares({lifeSpan});
}

DEFINE_MODEL(CreateRopeEffectModel, kBehaviors) {
    f.Runs();
    FIELDS(assetId, endAssetId, spriteSpacing, spriteOffset, spriteRadius);
}
DEFINE_MODEL(AnimateOnCollideModel, kBehaviors) {
    f.Runs();
    FIELDS(animationState);
}
DEFINE_MODEL(CreateTextEffectModel, kBehaviors) {
    f.Runs();
    FIELDS(assetId, lifespan, useTowerPosition);
}

DEFINE_MODEL(FadeProjectileModel, kBehaviors) {
    f.Runs();
    FIELDS(startFadingAt, startFadingAtFrames);
    f.Ticks(startFadingAtFrames, startFadingAt);
}

DEFINE_MODEL(CreateSoundOnProjectileCollisionModel, kBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5);
    f.Children({sound1, sound2, sound3, sound4, sound5});
}

DEFINE_MODEL(CreateSoundOnProjectileExhaustModel, kBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5);
    f.Children({sound1, sound2, sound3, sound4, sound5});
}

DEFINE_MODEL(CreateSoundOnProjectileExpireModel, kBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5);
    f.Children({sound1, sound2, sound3, sound4, sound5});
}

DEFINE_MODEL(CreateSoundOnDelayedCollisionModel, kBehaviors) {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, delay);
    f.Children({sound1, sound2, sound3, sound4});
    f.ComparesNot({delay});
}

DEFINE_MODEL(CreateSoundOnPickupModel, kBehaviors) {
    f.Runs();
    FIELDS(sound);
    f.Children({sound});
}

}  // namespace models
