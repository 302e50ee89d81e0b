/*
 * Registers small ability behaviours: which fields each has, which of them are child models, and
 * which tick counts follow from seconds. They hold data for the code that runs them. Only the loan
 * builds something of its own, the collection model that Built derives from its figures.
 */
#include "models/abilities/ActivationModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/game/SimulationBehaviorModels.h"

namespace models {

DEFINE_MODEL(CashBoostModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    // Its length is given in ticks alone, so there are no seconds to keep in step with it.
    FIELDS(lifespanFrames, multiplier, range, filterTower);
}

DEFINE_MODEL(CashPerMelonFarmInRangeModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(baseCash, cash, rangeIncrease, textAssetId, textLifespan);
}

DEFINE_MODEL(CollectFromBankModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") { f.Runs(); }

DEFINE_MODEL(ImfLoanModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(amount, incomeRecoveryRate, assetId, lifespan, imfLoanCollection);
    f.Computes({imfLoanCollection});
    f.Requires({imfLoanCollection});
}

// The collection gets the loan's name and copies of its two figures. A later change of amount or
// incomeRecoveryRate does not reach it unless Built runs again.
void ImfLoanModel::Built() {
    imfLoanCollection = Make<ImfLoanCollectionModel>(name, [&](ImfLoanCollectionModel& m) {
        m.collectionRate = incomeRecoveryRate;
        m.amount = amount;
    });
}

DEFINE_MODEL(SyphonFundingModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(BonusLivesOnAbilityModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(amount);
}

DEFINE_MODEL(CreateEffectOnAbilityModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(effectModel, randomRotation, centerEffect, destroyOnEnd, useAttackTransform);
    f.Children({effectModel});
    // Two of these that differ only in destroyOnEnd count as equal.
    f.ComparesNot({destroyOnEnd});
    f.Requires({effectModel});
}

DEFINE_MODEL(CreateEffectOnAbilityEndModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(effectModel, lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(CreateSoundOnAbilityModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(sound, heroSound);
    f.Children({sound, heroSound});
}

}  // namespace models
