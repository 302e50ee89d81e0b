/*
 * Declares modifiers that hold amounts to add, subtract or multiply and apply them to one tower
 * through MutateTower. The tower arrives by non-const reference and is changed in place, so the
 * order of modifiers matters where shares and fixed amounts meet on the same figure. All overrides
 * accept a target, but several of them ignore it and change everything of their kind in the tower.
 * HeroXpPerRoundModModel has a second entry, MutateGame, that reaches towers beyond the one handed
 * in.
 */
#pragma once

#include "models/mods/ModModels.h"

namespace models {

// Abilities, income and heroes of the towers that subscribe. Times are in seconds.

// ---- abilities and timed effects ------------------------------------------------------------------------------------

class AbilityCooldownPercentageModModel final : public MutatorModModel {
public:
    DEFINITION(AbilityCooldownPercentageModModel, MutatorModModel)
    float cooldownPercentageReduction;  // a fraction

    void MutateTower(TowerModel& tower, Text target) override;
};

// Takes off a fixed time where the class above takes a share, so short cooldowns shrink the most
// in proportion. The new cooldown is held at 0.05 or more. The target is ignored.
class AbilityCooldownTimeModModel final : public MutatorModModel {
public:
    DEFINITION(AbilityCooldownTimeModModel, MutatorModModel)
    float cooldownTimeReduction;

    void MutateTower(TowerModel& tower, Text target) override;
};

class AcidPoolModModel final : public MutatorModModel {
public:
    DEFINITION(AcidPoolModModel, MutatorModModel)
    float additionalTime;

    void MutateTower(TowerModel& tower, Text target) override;
};

// Lengthens the attack and the display switch that goes with it by the same time.
class ActivateAttackModModel final : public MutatorModModel {
public:
    DEFINITION(ActivateAttackModModel, MutatorModModel)
    float additionalTime;

    void MutateTower(TowerModel& tower, Text target) override;
};

class AgeModModel final : public MutatorModModel {
public:
    DEFINITION(AgeModModel, MutatorModModel)
    float additionalTime;

    void MutateTower(TowerModel& tower, Text target) override;
};

class CallToArmsModModel final : public MutatorModModel {
public:
    DEFINITION(CallToArmsModModel, MutatorModModel)
    float additionalTime;

    void MutateTower(TowerModel& tower, Text target) override;
};

// Unlike the modifiers that go through ForEachTarget, this one needs the creator's exact full
// name, or an empty target for all of them.
class CreateEffectOnAbilityModModel final : public MutatorModModel {
public:
    DEFINITION(CreateEffectOnAbilityModModel, MutatorModModel)
    float additionalLifespan;

    void MutateTower(TowerModel& tower, Text target) override;
};

// ---- income ---------------------------------------------------------------------------------------------------------

class BankModModel final : public MutatorModModel {
public:
    DEFINITION(BankModModel, MutatorModModel)
    float additionalCapacity;

    void MutateTower(TowerModel& tower, Text target) override;
};

class CashIncreaseModModel final : public MutatorModModel {
public:
    DEFINITION(CashIncreaseModModel, MutatorModModel)
    float additionalAmount;
    // Added as it stands to the present multiplier, so 0.1 means 0.1 more and not a tenth of what
    // is there.
    float percentIncrease;

    void MutateTower(TowerModel& tower, Text target) override;
};

class CashModModel final : public MutatorModModel {
public:
    DEFINITION(CashModModel, MutatorModModel)
    float percentBonus;  // a fraction
    // Also a plain addition, independent of percentBonus; either may be zero to leave its part
    // unchanged.
    float bonusMultiplierBuff;

    void MutateTower(TowerModel& tower, Text target) override;
};

class CashPerRoundModModel final : public MutatorModModel {
public:
    DEFINITION(CashPerRoundModModel, MutatorModModel)
    float additionalMoney;

    void MutateTower(TowerModel& tower, Text target) override;
};

class DiscountZoneModModel final : public MutatorModModel {
public:
    DEFINITION(DiscountZoneModModel, MutatorModModel)
    float additionalMultiplier;
    Text specificScriptId;  // part of the zone's name; none or empty for all zones

    void MutateTower(TowerModel& tower, Text target) override;
};

class ImfLoanModModel final : public MutatorModModel {
public:
    DEFINITION(ImfLoanModModel, MutatorModModel)
    float additionalLoanAmount;
    // Subtracted from the loan's incomeRecoveryRate in that rate's own unit, so a positive value
    // lowers it.
    float interestRateDecreaseAmount;

    void MutateTower(TowerModel& tower, Text target) override;
};

// Gains are cut to whole lives, so a small fraction of a small amount may add nothing.
class LivesModModel final : public MutatorModModel {
public:
    DEFINITION(LivesModModel, MutatorModModel)
    float percentBonus;  // a fraction

    void MutateTower(TowerModel& tower, Text target) override;
};

class EatQuorbModModel final : public MutatorModModel {
public:
    DEFINITION(EatQuorbModModel, MutatorModModel)
    float additionalTrapAmount;

    void MutateTower(TowerModel& tower, Text target) override;
};

// ---- heroes ---------------------------------------------------------------------------------------------------------

class HeroCostToLevelModModel final : public MutatorModModel {
public:
    DEFINITION(HeroCostToLevelModModel, MutatorModModel)
    float costMultiplier;

    // Multiplies the present cost, so 1 changes nothing and 0 makes it zero.
    void MutateTower(TowerModel& tower, Text target) override;
};

class HeroXpPerRoundModModel final : public MutatorModModel {
public:
    DEFINITION(HeroXpPerRoundModModel, MutatorModModel)
    float additionalXpBonus;
    bool applyGlobally;  // to every hero, besides those that subscribe

    void MutateTower(TowerModel& tower, Text target) override;
    // Does nothing unless applyGlobally is set. MutateTower does not look at that flag and works
    // either way.
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

}  // namespace models
