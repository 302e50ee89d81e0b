/*
 * Describes behaviors for towns, panel buttons, abilities that start by themselves, ammunition and
 * targeting. Each block lists the fields of one model and then marks references, tick counts and
 * the way of comparing where these apply. The header only forward-declares the ability classes
 * behind the Ref fields, so the ability headers are included here.
 */
#include "models/towers/TowerMechanismModels.h"

#include "models/abilities/AbilityModel.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(VezadoCityModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(roundsTillMultiplier, towerId, multiplier, mutatorId);
}

DEFINE_MODEL(VizozodidevoModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(filterTower, valueRequiredForCrate, cashFromCrate);
}

DEFINE_MODEL(MerchantShipModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(WizardsLibraryModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(UseActionButtonModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(actionId, buttonText);
}

DEFINE_MODEL(UseVezadoMoneyButtonModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(buttonText, cost);
}

DEFINE_MODEL(ActivateAbilityAfterIntervalModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(abilityModel, interval, intervalFrames);
    f.Children({abilityModel});
    // The interval is given in seconds and paired with its tick count, which comes first in the
    // call.
    f.Ticks(intervalFrames, interval);
    // The ability is the whole point of this behavior, so a model without one is not valid. The
    // same holds for the two models that follow.
    f.Requires({abilityModel});
}

DEFINE_MODEL(ActivateAbilityOnRoundStartModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(abilityModel);
    f.Children({abilityModel});
    f.Requires({abilityModel});
}

DEFINE_MODEL(LoadOverclockInfoModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(overclockPermanentModel);
    f.Children({overclockPermanentModel});
    f.Requires({overclockPermanentModel});
}

DEFINE_MODEL(AmmoBeltModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(startCount, maxCount, regenRate, regenRateFrames);
    // regenRate is a duration per shot, not shots per second: a larger value means slower
    // refilling, and regenRateFrames grows with it.
    f.Ticks(regenRateFrames, regenRate);
}

DEFINE_MODEL(StaggeredShotsModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(filterTower);
}

DEFINE_MODEL(SkimQuorbsModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(skimAmount);
}

DEFINE_MODEL(AcidicMixtureCheckModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(maxCount, mutationId);
}

DEFINE_MODEL(CollectCreatedProjectileModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(projectileId);
}

DEFINE_MODEL(SwitchTargetSupplierOnUpgradeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(targetSupplierName);
    f.ComparesLikeBase();
}

DEFINE_MODEL(VevizodavFighterTargetPrioritySyncModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(isSelectable);
    // isSelectable stays in FIELDS although it is named here; removing it there would change what
    // is stored.
    f.Forgets({isSelectable});
    f.ComparesLikeBase();
}

}  // namespace models
