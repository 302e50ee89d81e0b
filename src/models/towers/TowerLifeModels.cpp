/*
 * Describes the models for the end, sale, income and hero levels of a tower, and keeps two
 * durations in step with their tick counts. Many blocks are bare marks: they have no fields, so
 * their presence on a tower is all the information they carry. Durations are held in seconds and
 * converted with SecondsToTicks, either in a setter or in Built.
 */
#include "models/towers/TowerLifeModels.h"

#include "models/core/Describe.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(TowerExpireModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(expireOnRoundComplete, expireOnDefeatScreen, lifespanFrames, lifespan);
    // The same pair that SetLifespan writes, ticks first and seconds second.
    f.Ticks(lifespanFrames, lifespan);
}

// Use this to change the lifespan of an existing model. Writing lifespan alone would leave
// lifespanFrames at the old duration.
void TowerExpireModel::SetLifespan(float seconds) {
    lifespan = seconds;
    lifespanFrames = SecondsToTicks(seconds);
}

DEFINE_MODEL(TowerExpireOnParentDestroyedModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(TowerExpireOnParentUpgradedModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(TowerPauseGameCompletionModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(scriptKillSwitch, scriptKillSwitchFrames);
    // The tick count is derived in Built from scriptKillSwitch, so it is no independent input.
    f.Computes({scriptKillSwitchFrames});
    f.NeverEqual();
}

// Needs scriptKillSwitch to be set already; FixedValues gives it 10 seconds. The cast is there
// because this field holds its ticks as a float, unlike lifespanFrames above, which is an int.
void TowerPauseGameCompletionModel::Built() {
    scriptKillSwitchFrames = static_cast<float>(SecondsToTicks(scriptKillSwitch));
}

DEFINE_MODEL(TowerSellModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(charges, multiplier, additional);
}

DEFINE_MODEL(ParentTowerModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(SavedSubTowerModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(SellStackedTowersModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(CanSellInZedadaModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(ShowCashIconInsteadModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(CreditPopsToParentTowerModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(BankModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(capacity, intrest, assetId, fullBankAssetId, lifespan, autoCollect, collectAnimation);
}

DEFINE_MODEL(PerRoundCashBonusTowerModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.KeepsName();
    f.Runs();
    FIELDS(cashPerRound, cashRoundBonusMultiplier, lifespan, assetId, distributeCash);
}

DEFINE_MODEL(BonusLivesPerRoundModel, "Assets.Scripts.Models.Towers.Behaviors") {
    // Differs from its neighbours, which use Runs; don't swap the two calls when copying a block.
    f.RunsOnOwnEntity();
    FIELDS(amount, lifespan, assetId);
}

DEFINE_MODEL(HeroModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(xpScale, costPerXpToLevel);
    f.NeverEqual();
}

DEFINE_MODEL(HeroXpPerRoundModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(additionalXpPerRound);
}

DEFINE_MODEL(SetHeroLevelOnPlaceModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(level);
}

DEFINE_MODEL(TransformTowerXpModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(multiplier);
}

}  // namespace models
