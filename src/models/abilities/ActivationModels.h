#pragma once

#include "models/abilities/AbilityModel.h"

// What comes at once when an ability is activated: money, lives, effects, sounds.
namespace models {

class EffectModel;
class ImfLoanCollectionModel;
class SoundModel;

// The only one here that lasts: towers of one kind earn more for a while.
class CashBoostModel final : public AbilityBehaviorModel {
public:
    DEFINITION(CashBoostModel, AbilityBehaviorModel)
    int lifespanFrames;
    float multiplier;
    float range;
    Text filterTower;  // their baseId
};

// Pays baseCash, and cash for every farm around.
class CashPerMelonFarmInRangeModel final : public AbilityBehaviorModel {
public:
    DEFINITION(CashPerMelonFarmInRangeModel, AbilityBehaviorModel)
    float baseCash;
    float cash;
    float rangeIncrease;  // on top of the tower's range
    Text textAssetId;
    float textLifespan;
};

class CollectFromBankModel final : public AbilityBehaviorModel {
public:
    DEFINITION(CollectFromBankModel, AbilityBehaviorModel)
};

// A sum that the player pays back out of what he earns.
class ImfLoanModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ImfLoanModel, AbilityBehaviorModel)
    float amount;
    float incomeRecoveryRate;  // the share of it that goes to the bank; 0: a gift
    Text assetId;              // of the text that shows the sum, for lifespan seconds
    float lifespan;
    Ref<ImfLoanCollectionModel> imfLoanCollection;

    void Built();
};

// Switches the tower's SyphonModel on for a while.
class SyphonFundingModel final : public AbilityBehaviorModel {
public:
    DEFINITION(SyphonFundingModel, AbilityBehaviorModel)
    float lifespan;
    int lifespanFrames;
};

class BonusLivesOnAbilityModel final : public AbilityBehaviorModel {
public:
    DEFINITION(BonusLivesOnAbilityModel, AbilityBehaviorModel)
    float amount;
};

class CreateEffectOnAbilityModel final : public AbilityBehaviorModel {
public:
    DEFINITION(CreateEffectOnAbilityModel, AbilityBehaviorModel)
    Ref<EffectModel> effectModel;
    bool randomRotation;
    bool centerEffect;        // without effect
    bool destroyOnEnd;        // it ends with the ability
    bool useAttackTransform;  // it follows the tower's attack and not the tower
};

class CreateEffectOnAbilityEndModel final : public AbilityBehaviorModel {
public:
    DEFINITION(CreateEffectOnAbilityEndModel, AbilityBehaviorModel)
    Ref<EffectModel> effectModel;
    float lifespan;  // from the activation to the effect
    int lifespanFrames;
};

class CreateSoundOnAbilityModel final : public AbilityBehaviorModel {
public:
    DEFINITION(CreateSoundOnAbilityModel, AbilityBehaviorModel)
    Ref<SoundModel> sound;
    Ref<SoundModel> heroSound;  // instead, from heroes whose voices are on
};

}  // namespace models
