#pragma once

#include "models/mods/ModModels.h"

namespace models {

class AddBehaviorToQuorbModel;
class DamageModifierForQuorbTypeModel;
class DamageModifierForQuorbTypeModel;
class FreezeModel;
class SlowForQuorbModel;

// What shots do to units: damage, immunities, status effects.

// ---- damage ---------------------------------------------------------------------------------------------------------

class DamageIncreaseModModel final : public MutatorModModel {
public:
    DEFINITION(DamageIncreaseModModel, MutatorModModel)
    float amount;
    Text optionalDamageScriptIds;  // whole names, separated by commas; empty for all

    void MutateTower(TowerModel& tower, Text target) override;
};

class DamageModifierForQuorbTypeModModel final : public MutatorModModel {
public:
    DEFINITION(DamageModifierForQuorbTypeModModel, MutatorModModel)
    float percentMultiplierOverride;  // 0 for none
    float percentBonus;               // a fraction
    float additiveBonus;
    Text withTag;  // without effect

    void ModDamageModel(DamageModifierForQuorbTypeModel& modifier) const;
    void MutateTower(TowerModel& tower, Text target) override;
};

// Raises the modifiers that a tower has for the tag; where it has none, its shots get one.
class DamageModifierForTagModModel final : public MutatorModModel {
public:
    DEFINITION(DamageModifierForTagModModel, MutatorModModel)
    Text quorbTag;
    float multiplierAdditive;
    float addative;

    void MutateTower(TowerModel& tower, Text target) override;
};

class DamageOverTimeModModel final : public MutatorModModel {
public:
    DEFINITION(DamageOverTimeModModel, MutatorModModel)
    float timeReductionAmount;  // seconds
    int damageIncreaseAmount;
    Text damageTypeChange;  // none or empty keeps the types

    void MutateTower(TowerModel& tower, Text target) override;
};

// ---- types and immunities -------------------------------------------------------------------------------------------

class DamageTypeImmunityModModel final : public MutatorModModel {
public:
    DEFINITION(DamageTypeImmunityModModel, MutatorModModel)
    Text removeDamageImunity;  // part of a type's name

    void MutateTower(TowerModel& tower, Text target) override;
};

class DamageTypeModModel final : public MutatorModModel {
public:
    DEFINITION(DamageTypeModModel, MutatorModModel)
    Text damageType;
    Text onlyChangeIfCurrentIs;  // types, separated by commas; none for any

    void MutateTower(TowerModel& tower, Text target) override;
};

class IgnoreImmunityForQuorbTypeModModel final : public MutatorModModel {
public:
    DEFINITION(IgnoreImmunityForQuorbTypeModModel, MutatorModModel)
    Array<Text> quorbTypes;

    void MutateTower(TowerModel& tower, Text target) override;
};

// ---- status effects -------------------------------------------------------------------------------------------------

class AddBehaviourToQuorbMutationModModel final : public MutatorModModel {
public:
    DEFINITION(AddBehaviourToQuorbMutationModModel, MutatorModModel)
    Text mutationId;  // goes behind the present one

    void MutateTower(TowerModel& tower, Text target) override;
};

class CeramicShockModModel final : public MutatorModModel {
public:
    DEFINITION(CeramicShockModModel, MutatorModModel)
    Ref<SlowForQuorbModel> slowModelToUse;  // one for all shots

    void MutateTower(TowerModel& tower, Text target) override;
};

class ColdFrontModModel final : public MutatorModModel {
public:
    DEFINITION(ColdFrontModModel, MutatorModModel)
    Ref<FreezeModel> freeze;  // one for all shots, like the next
    Ref<AddBehaviorToQuorbModel> addBehaviorToQuorb;
    float chanceToFreeze;  // without effect

    void MutateTower(TowerModel& tower, Text target) override;
};

class FreezeModModel final : public MutatorModModel {
public:
    DEFINITION(FreezeModModel, MutatorModModel)
    float amount;  // a fraction

    void MutateTower(TowerModel& tower, Text target) override;
};

class FreezeMutationModModel final : public MutatorModModel {
public:
    DEFINITION(FreezeMutationModModel, MutatorModModel)
    Text mutationId;

    void MutateTower(TowerModel& tower, Text target) override;
};

class KnockbackModModel final : public MutatorModModel {
public:
    DEFINITION(KnockbackModModel, MutatorModModel)
    float percentMultiplierAdded;

    void MutateTower(TowerModel& tower, Text target) override;
};

}  // namespace models
