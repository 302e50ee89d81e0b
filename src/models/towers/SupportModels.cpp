/*
 * Describes the models through which a tower helps others, all built on SupportModel. The base
 * holds whom a buff reaches and how it is shown, and its Built turns the buff's names into an
 * indicator child that GetBuffIndicatorModel finds later. Each block below adds its own fields and
 * picks which base fields go into a copy and which count in a comparison, and these two lists
 * often differ. TargetSupplierSupportModel also carries its own mutator, which gives every attack
 * of a tower a further way to pick targets.
 */
#include "models/towers/SupportModels.h"

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/filters/TowerFilterModels.h"

namespace models {

DEFINE_MODEL(SupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Abstract();
    FIELDS(filters, isGlobal, isCustomRadius, customRadius, appliesToOwningTower, showBuffIcon, buffLocsName,
           buffIconName, maxStackSize, onlyShowBuffIfMutated);
    // Follows from buffLocsName in Built, so setting it by hand does not last.
    f.Computes({showBuffIcon});
}

// Built compares buffLocsName with the same text that is set here. A model whose name was left
// alone therefore shows no icon; change both places together.
void SupportModel::StartValues() {
    buffLocsName = "";
    buffIconName = "";
}

// Needs the names, isGlobal, maxStackSize and onlyShowBuffIfMutated to be set already, as they are
// handed to the indicator here. There are three cases: a name left at its start value gives
// neither icon nor child, an absent name sets showBuffIcon but adds no child, and a real name
// gives both.
void SupportModel::Built() {
    showBuffIcon = buffLocsName != "";  // an absent name shows an icon without anything on it
    // The second test is for the absent name, which has passed the comparison above but has no
    // text to make an indicator from.
    if (!showBuffIcon || !buffLocsName) return;
    AddChildDependant(
        BuffIndicatorModel::Of(buffIconName, buffLocsName, isGlobal, maxStackSize, onlyShowBuffIfMutated).Get());
}

BuffIndicatorModel* SupportModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

DEFINE_MODEL(DamageSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(increase, mutatorId, isUnique);
    f.CopiesOfBase({filters, isGlobal, isCustomRadius, customRadius});
    f.Compares({increase, mutatorId, isUnique, filters, isGlobal, isCustomRadius, customRadius});
}

DEFINE_MODEL(DamageTypeSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(mutatorId, damageType, isUnique);
    f.CopiesOfBase({filters, buffLocsName, buffIconName});
    // The buff's names are copied but not compared, so two models that differ only in how the buff
    // is shown are equal. The same holds for most blocks below.
    f.Compares({mutatorId, damageType, isUnique, filters});
}

DEFINE_MODEL(PierceSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(pierce, mutatorId, isUnique);
    f.CopiesOfBase({filters, isGlobal, buffLocsName, buffIconName});
    f.Compares({pierce, mutatorId, isUnique, filters, isGlobal});
}

DEFINE_MODEL(ProjectileRadiusSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(multiplier, filterTowers, isUnique, mutatorId);
    f.CopiesDeep({filterTowers});  // and compared by identity: never equal to its own copy
    f.CopiesOfBase({filters, isGlobal});
    f.Compares({multiplier, filterTowers, isUnique, mutatorId, filters, isGlobal});
}

DEFINE_MODEL(ProjectileSpeedSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(multiplier, mutatorId, isUnique);
    f.CopiesOfBase({filters, buffLocsName, buffIconName});
    f.Compares({multiplier, mutatorId, isUnique, filters});
}

DEFINE_MODEL(RangeSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(multiplier, additive, mutatorId, isUnique);
    f.CopiesOfBase({filters, isGlobal, buffLocsName, buffIconName});
    f.Compares({multiplier, additive, mutatorId, isUnique, filters, isGlobal});
}

DEFINE_MODEL(RateSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(multiplier, isUnique, mutatorId, priority);
    f.CopiesOfBase({filters, isGlobal, buffLocsName, buffIconName});
    f.Compares({multiplier, isUnique, mutatorId, priority, filters, isGlobal});
}

DEFINE_MODEL(RateSupportExplosiveModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(multiplier, isUnique, mutatorId);
    f.CopiesOfBase({filters, isGlobal, buffLocsName, buffIconName});
    f.Compares({multiplier, isUnique, mutatorId, filters, isGlobal});
}

DEFINE_MODEL(RateSupportBombExpertModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(rangeMultiplier, pierceMultiplier, isUnique);
    f.CopiesOfBase({filters, isGlobal});
    f.Compares({rangeMultiplier, pierceMultiplier, isUnique, filters, isGlobal});
}

DEFINE_MODEL(SubCommanderSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(isUnique, pierceIncrease, damageIncrease);
    // The only block here that copies and compares appliesToOwningTower.
    f.CopiesOfBase({filters, appliesToOwningTower, buffLocsName, buffIconName});
    f.Compares({isUnique, pierceIncrease, damageIncrease, filters, appliesToOwningTower});
}

DEFINE_MODEL(VisibilitySupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(isUnique, mutatorId);
    f.CopiesOfBase({filters, buffLocsName, buffIconName});
    f.Compares({isUnique, mutatorId, filters});
}

DEFINE_MODEL(SupportRemoveFilterOutTagModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(mutatorId, removeScriptWithSupportMutatorId);
    f.CopiesOfBase({filters, isGlobal, isCustomRadius, customRadius, buffLocsName, buffIconName});
    f.Compares({mutatorId, removeScriptWithSupportMutatorId, filters, isGlobal, isCustomRadius, customRadius});
}

DEFINE_MODEL(TargetSupplierSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(mutatorId, targetSupplier, mutator);
    f.CopiesOfBase({filters});
    // The mutator is made on demand by Mutator() and can be made again from the other fields, so
    // it is neither stored as it stands nor compared.
    f.StoredAsStartValue({mutator});
    f.Shares({targetSupplier, mutator});
    f.Compares({mutatorId, targetSupplier, filters});
    // Equal means the very same supplier object, not one with the same contents. As copies share
    // the supplier, a copy still equals its original, unlike in ProjectileRadiusSupportModel,
    // where the deep copy of filterTowers prevents that.
    f.ComparesByIdentity({targetSupplier});
}

// Hands out the mutator in the slot; the function passed to Get sets up a new one with this
// model's id.
TargetSupplierSupportModel::MutatorTower& TargetSupplierSupportModel::Mutator() {
    return mutator.Get(*this, [&](MutatorTower& m) {
        m.Initialise(mutatorId, true, 1);
        // Mutate reads its settings through this pointer without a null check, so it must be set
        // before the mutator is used.
        m.supportModel = this;
    });
}

DEFINE_MODEL(TargetSupplierSupportModel::MutatorTower, "Assets.Scripts.Models.Towers.Behaviors") {
    FIELDS(supportModel);
}

// Gives each attack found anywhere below the tower its own supplier. False means that nothing was
// changed. With a supplier present the result is true, even if the tower has no attacks.
bool TargetSupplierSupportModel::MutatorTower::Mutate(const Model&, Model& model) {
    if (!supportModel->targetSupplier) return false;
    for (AttackModel& attack : model.GetDescendants<AttackModel>()) {
        // A fresh clone for each attack: a tower with three attacks gets three suppliers, so none
        // is shared between them or with the support model.
        const Ref<Model> supplier = supportModel->targetSupplier->Clone();
        attack.Append(attack.behaviors, supplier);
    }
    // Comes after the loop so that the tower's list takes in all the new suppliers. The cast is
    // unchecked: this mutator may only be put on a TowerModel.
    static_cast<TowerModel&>(model).UpdateTargetProviders();
    return true;
}

DEFINE_MODEL(AbilityCooldownScaleSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(isUnique, abilityCooldownSpeedScale, affectsOnlyWater);
    f.CopiesOfBase({filters, isGlobal, buffLocsName, buffIconName, onlyShowBuffIfMutated});
    // Unlike the other blocks, this one compares name and the buff's names but not filters. Two
    // models that reach different towers and agree in the rest are equal.
    f.Compares({name, isUnique, abilityCooldownSpeedScale, affectsOnlyWater, isGlobal, buffLocsName, buffIconName,
                onlyShowBuffIfMutated});
}

DEFINE_MODEL(HeroXpScaleSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(isUnique, heroXpScale);
    f.CopiesOfBase({filters});
    f.Compares({isUnique, heroXpScale, filters});
}

DEFINE_MODEL(AddBehaviorToTowerSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(behaviors, mutationId);
    f.Children({behaviors});
    f.CopiesOfBase({filters, buffLocsName, buffIconName});
    f.Compares({behaviors, mutationId, filters});
}

DEFINE_MODEL(FreeUpgradeSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(mutatorId, upgrade);
    // A copy keeps the same filter objects, so a change to one of them shows in both models.
    f.Shares({filters});
    f.CopiesOfBase({filters});
    f.Compares({mutatorId, upgrade, filters});
}

DEFINE_MODEL(MelonCashIncreaseSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(multiplier, mutatorId, isUnique, useTiers, firstPathTier, secondPathTier, thirdPathTier);
    f.CopiesOfBase({filters});
    // The tiers count even when useTiers is false: two models that both ignore tiers but hold 2
    // and 3 as firstPathTier are not equal.
    f.Compares({multiplier, mutatorId, isUnique, useTiers, firstPathTier, secondPathTier, thirdPathTier, filters});
}

// Has no fields of its own, so the filters alone decide whether two are equal.
DEFINE_MODEL(SupportTowerPlacementZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    f.CopiesOfBase({filters});
    f.Compares({filters});
}

}  // namespace models
