/*
 * Describes the tower behaviors that show effects, play sounds, change animations or fire a
 * projectile when something happens to a tower. Each DEFINE_MODEL block works on f: FIELDS lists
 * the members of one model, and further calls such as Children, Shares or Requires pick out some
 * of them for special treatment. Nothing here reacts to an event; the blocks are descriptions
 * only. A member named in one of the further calls also stands in FIELDS, so a new reference may
 * need an entry in more than one list.
 */
#include "models/towers/TowerEventModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/weapons/WeaponModel.h"

namespace models {

DEFINE_MODEL(CreateEffectAfterTimeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(effectModel, lifespan, lifespanFrames, useRoundTime);
    // Ties the tick count to the seconds. The order matters: the integer field comes first, its
    // source in seconds second.
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(CreateEffectOnAirUnitModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(effectModel, rotation, scale);
}

// The qualifier is needed because the class lives in the nested namespace towers; shots have a
// model of the same name.
DEFINE_MODEL(towers::CreateEffectOnExpireModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(effectModel);
    f.Children({effectModel});
    f.Shares({effectModel});
}

DEFINE_MODEL(CreateEffectOnPlaceModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(effectModel, placementEffectModel, destroyOnTowerUpgrade);
    f.Children({effectModel});
    // The comparison takes in both effects, while the list of children above has effectModel
    // alone. Keep the two lists apart when editing.
    f.ComparesIfPresentHere({effectModel, placementEffectModel});
}

DEFINE_MODEL(CreateEffectOnSellModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(effectModel);
    f.Children({effectModel});
    f.Shares({effectModel});
    f.ComparesIfPresentHere({effectModel});
}

DEFINE_MODEL(CreateEffectOnUpgradeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(assetId, lifespan, fullscreen);
}

DEFINE_MODEL(CreateProjectileOnTowerDestroyModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(projectileModel, emissionModel, useTowerRotation);
    f.Children({projectileModel, emissionModel});
    // A shot needs both what is fired and how it is emitted, so neither reference may be left out.
    f.Requires({projectileModel, emissionModel});
}

DEFINE_MODEL(PlayAnimationOnUpgradeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(placeAnimation, upgradeAnimation);
}

DEFINE_MODEL(CreateSoundOnAttachedModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(sound, altSound);
    // The sounds are children but not required, as in the sound models below.
    f.Children({sound, altSound});
}

DEFINE_MODEL(CreateSoundOnQuorbEnterTrackModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(rozuSound, rirSound, zozSound, viziSound, badSound);
    f.Children({rozuSound, rirSound, zozSound, viziSound, badSound});
}

DEFINE_MODEL(CreateSoundOnQuorbLeakModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(sound1, sound2);
    f.Children({sound1, sound2});
}

DEFINE_MODEL(CreateSoundOnVezadoMoneyActivatedModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(sound);
    f.Children({sound});
}

DEFINE_MODEL(CreateSoundOnSelectedModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5, sound6, altSound1, altSound2);
    f.Children({sound1, sound2, sound3, sound4, sound5, sound6, altSound1, altSound2});
}

DEFINE_MODEL(CreateSoundOnSellModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(sound);
    f.Children({sound});
}

DEFINE_MODEL(CreateSoundOnTowerPlaceModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(sound1, sound2, heroSound1, heroSound2);
    f.Children({sound1, sound2, heroSound1, heroSound2});
}

DEFINE_MODEL(CreateSoundOnUpgradeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(sound, sound1, sound2, sound3, sound4, sound5, sound6, sound7, sound8);
    // The plain upgrade sound and the eight spoken ones are treated alike here; the random draw is
    // not part of the description.
    f.Children({sound, sound1, sound2, sound3, sound4, sound5, sound6, sound7, sound8});
}

}  // namespace models
