/*
 * Describes the fields of abilities that change their own tower for a while, and builds and
 * applies the changes that some of them make. Each DEFINE_MODEL body declares a model's fields and
 * how they are treated. Where a definition has a mutator, a getter such as Mutator() fills it from
 * the definition, and its Mutate then edits the second model it is given, in place. The mutators
 * here ignore the first model and return true, even when nothing matched. Most carry copies of the
 * values they need, but two point back to their definition and read it when they run.
 */
#include "models/abilities/OwnTowerAbilityModels.h"

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/QuorbBehaviorModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerMutatorModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {

// ---- stronger shots -------------------------------------------------------------------------------------------------

DEFINE_MODEL(TurboModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, multiplier, projectileDisplay, lifespan, extraDamage);
    f.Children({projectileDisplay});
    f.Ticks(lifespanFrames, lifespan);
}

// The length is held in ticks alone. With no field for seconds, there is no pair for f.Ticks to
// tie together.
DEFINE_MODEL(DamageUpModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, additionalDamage, projectileDisplay, mutator);
}

DamageUpModel::DamageUpMutator& DamageUpModel::Mutator() {
    return mutator.Get(*this, [&](DamageUpMutator& m) {
        m.Initialise("DamageUp", true, 1);
        m.projectileDisplay = projectileDisplay;
        m.additionalDamage = additionalDamage;
    });
}

DEFINE_MODEL(DamageUpModel::DamageUpMutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(projectileDisplay, additionalDamage);
}

// Adds the same amount to each damage found at whatever depth below the model, so with
// additionalDamage 2 a damage of 1 becomes 3 and one of 0 becomes 2.
bool DamageUpModel::DamageUpMutator::Mutate(const Model&, Model& model) {
    for (DamageModel& damage : model.GetDescendants<DamageModel>()) damage.damage += additionalDamage;
    // The display is assigned without a test, so an absent projectileDisplay replaces the shots'
    // own look as well.
    for (ProjectileModel& projectile : model.GetDescendants<ProjectileModel>()) projectile.display = projectileDisplay;
    return true;
}

DEFINE_MODEL(IncreaseRangeModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, multiplier, addative, endOnDefeatScreen, mutator);
}

IncreaseRangeModel::RangeMutator& IncreaseRangeModel::Mutator() {
    return mutator.Get(*this, [&](RangeMutator& m) {
        m.Initialise("Range", true, 1);
        m.rangeMultiplier = multiplier;
        m.addative = addative;
    });
}

DEFINE_MODEL(IncreaseRangeModel::RangeMutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(rangeMultiplier, addative);
}

// The cast is unchecked, so this mutator may only be applied to a TowerModel. It multiplies first
// and adds afterwards: a range of 40 with multiplier 1.5 and addative 10 gives 70, where the other
// order would give 75.
bool IncreaseRangeModel::RangeMutator::Mutate(const Model&, Model& model) {
    auto& tower = static_cast<TowerModel&>(model);
    tower.range = tower.range * rangeMultiplier + addative;
    // Attacks hold a range of their own, which would stay behind if only the tower's changed. Each
    // is worked out from its own value, so an attack with range 0 ends up with just addative.
    for (AttackModel& attack : tower.GetDescendants<AttackModel>())
        attack.range = attack.range * rangeMultiplier + addative;
    return true;
}

DEFINE_MODEL(CallToArmsModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(multiplier, useRadius, buffLocsName, buffIconName, lifespanFrames, lifespan, _mutator);
    f.Ticks(lifespanFrames, lifespan);
    f.Shares({_mutator});
}

// Hangs the indicator on the definition as a child, which is where GetBuffIndicatorModel looks for
// it. Mutator() passes it on to Initialise, so this has to run first for the mutator to carry it.
void CallToArmsModel::Built() {
    AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, !useRadius).Get());
}

BuffIndicatorModel* CallToArmsModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

// The multiplier copied here serves twice: Mutate scales by it, and Strength() reports it.
CallToArmsModel::CallToArmsMutator& CallToArmsModel::Mutator() {
    return _mutator.Get(*this, [&](CallToArmsMutator& m) {
        m.Initialise("CallToArms", true, 1, false, GetBuffIndicatorModel());
        m.multiplier = multiplier;
    });
}

DEFINE_MODEL(CallToArmsModel::CallToArmsMutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(multiplier);
}

// The rate is divided because a smaller one fires faster, while pierce is multiplied. With
// multiplier 2, a rate of 1 becomes 0.5 and a pierce of 3 becomes 6. The multiplier must not be 0,
// since it is the divisor.
bool CallToArmsModel::CallToArmsMutator::Mutate(const Model&, Model& model) {
    for (WeaponModel& weapon : model.GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate / multiplier);
    for (ProjectileModel& projectile : model.GetDescendants<ProjectileModel>()) projectile.pierce *= multiplier;
    return true;
}

DEFINE_MODEL(ChangeDamageTypeModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, damageType);
}

DEFINE_MODEL(ChangeProjectileDisplayModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, projectileModel, displayPath, mutator);
    f.Children({displayPath, projectileModel});
    f.Ticks(lifespanFrames, lifespan);
    // Mutate dereferences both without a test, so neither may be absent by the time the mutator is
    // applied.
    f.Requires({projectileModel, displayPath});
}

ChangeProjectileDisplayModel::ChangeProjectileDisplayMutator& ChangeProjectileDisplayModel::Mutator() {
    return mutator.Get(*this, [&](ChangeProjectileDisplayMutator& m) {
        m.Initialise("ChangeProjectileDisplay", true, 1);
        // A plain pointer, not a copy: the mutator reads projectileModel and displayPath from the
        // definition each time it runs, so the definition must outlive it.
        m.changeDamageTypeModel = this;
    });
}

DEFINE_MODEL(ChangeProjectileDisplayModel::ChangeProjectileDisplayMutator,
             "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(changeDamageTypeModel);
}

// A shot has to match in both name and display. The order of mutators therefore matters: if
// DamageUpMutator has already given the shots of the same model another display, they no longer
// match here and keep that one.
bool ChangeProjectileDisplayModel::ChangeProjectileDisplayMutator::Mutate(const Model&, Model& model) {
    const ProjectileModel& meant = *changeDamageTypeModel->projectileModel;
    for (ProjectileModel& projectile : model.GetDescendants<ProjectileModel>()) {
        if (projectile.name == meant.name && projectile.display == meant.display) {
            projectile.display = changeDamageTypeModel->displayPath->assetPath;
        }
    }
    return true;
}

DEFINE_MODEL(MutateDamageOnAbilityModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, damageIncrease, targetDamageId, mutator);
}

MutateDamageOnAbilityModel::DamageMutator& MutateDamageOnAbilityModel::Mutator() {
    return mutator.Get(*this, [&](DamageMutator& m) {
        m.Initialise("DamageMutatorZZZ", true, 1);
        m.damageIncrease = damageIncrease;
        m.targetDamageId = targetDamageId;
    });
}

DEFINE_MODEL(MutateDamageOnAbilityModel::DamageMutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(damageIncrease, targetDamageId);
}

// Picks damages by the end of their name, so an id of "Blast" matches "DamageModel_Blast" but not
// "Blast_2". An empty id matches every name and raises all damages.
bool MutateDamageOnAbilityModel::DamageMutator::Mutate(const Model&, Model& model) {
    for (DamageModel& damage : model.GetDescendants<DamageModel>()) {
        if (damage.name.View().ends_with(targetDamageId.View())) damage.damage += damageIncrease;
    }
    return true;
}

DEFINE_MODEL(MutateProjectileOnAbilityModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, projectileBehaviorModel, mutatorId, projectileModel, mutator);
    f.ComparesByIdentity({projectileModel});  // so a copy never equals its source
    f.Requires({projectileModel});
}

MutateProjectileOnAbilityModel::ProjectileMutator& MutateProjectileOnAbilityModel::Mutator() {
    return mutator.Get(*this, [&](ProjectileMutator& m) {
        // The id comes from the definition, unlike the fixed ones such as "Range", so two
        // definitions can have mutators with different ids.
        m.Initialise(mutatorId, true, 1);
        m.mutateProjectileOnAbilityModel = this;
    });
}

DEFINE_MODEL(MutateProjectileOnAbilityModel::ProjectileMutator,
             "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(mutateProjectileOnAbilityModel);
}

// Compares the whole name and nothing else. Unlike ChangeProjectileDisplayMutator it does not look
// at the display, so shots whose look has been changed still get the behaviour.
bool MutateProjectileOnAbilityModel::ProjectileMutator::Mutate(const Model&, Model& model) {
    const MutateProjectileOnAbilityModel& owner = *mutateProjectileOnAbilityModel;
    for (ProjectileModel& projectile : model.GetDescendants<ProjectileModel>()) {
        if (projectile.name != owner.projectileModel->name) continue;
        projectile.AddBehavior(owner.projectileBehaviorModel.Get());
    }
    return true;
}

DEFINE_MODEL(MutateCreateProjectileOnExhaustPierceOnAbilityModel,
             "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, countIncrease, targetCPOEPId);
    f.Counts({countIncrease});
}

DEFINE_MODEL(GroundZeroBombBuffModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(towerMutatorModel, damageIncrease, lifespan, lifespanFrames, _mutator);
    f.Forgets({towerMutatorModel});
    f.Ticks(lifespanFrames, lifespan);
    f.Shares({_mutator});
    f.Compares({damageIncrease});
}

GroundZeroBombBuffModel::GroundZeroBuffMutator& GroundZeroBombBuffModel::Mutator() {
    return _mutator.Get(*this, [&](GroundZeroBuffMutator& m) {
        // The definition's name is part of the id, so differently named definitions get different
        // ids, and a definition named "Bomb" gives "Bomb DamageUp", distinct from the plain
        // "DamageUp" of DamageUpModel.
        m.Initialise(name + " DamageUp", true, 1);
        m.increase = damageIncrease;
    });
}

DEFINE_MODEL(GroundZeroBombBuffModel::GroundZeroBuffMutator,
             "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(increase);
}

// Damages are searched from each weapon that passes the test, not from the whole model, so that
// those of weapons without an EmissionOverTimeModel are left alone.
bool GroundZeroBombBuffModel::GroundZeroBuffMutator::Mutate(const Model&, Model& model) {
    for (WeaponModel& weapon : model.GetDescendants<WeaponModel>()) {
        if (!weapon.GetChild<EmissionOverTimeModel>()) continue;
        for (DamageModel& damage : weapon.GetDescendants<DamageModel>()) damage.damage += increase;
    }
    return true;
}

DEFINE_MODEL(ActivateMutatorModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(towerMutatorModel);
}

// ---- looks and protection -------------------------------------------------------------------------------------------

DEFINE_MODEL(SwitchDisplayModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, display, excludeSubTowers, createEffectOnSwitchBackModel, resetOnDefeatScreen);
    f.Ticks(lifespanFrames, lifespan);
    f.ComparesIfPresentHere({createEffectOnSwitchBackModel});
}

DEFINE_MODEL(ImmunityModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, effectModel);
    // This model has no SetLifespan, so code that changes lifespan later must set lifespanFrames
    // as well.
    f.Ticks(lifespanFrames, lifespan);
    f.ComparesIfPresentHere({effectModel});
}

// ---- other attacks --------------------------------------------------------------------------------------------------

DEFINE_MODEL(MutateRemoveAllAttacksOnAbilityActivateModel,
             "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(ActivateAttackModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, attacks, processOnActivate, cancelIfNoTargets, turnOffExisting, endOnRoundEnd,
           endOnDefeatScreen);
    f.Children({attacks});
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(ActivateAttackSwitchModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, firstAttack, secondAttack, processOnActivate);
    f.Children({firstAttack, secondAttack});
    // As with MutateProjectileOnAbilityModel, comparing by identity means that a copy of this
    // definition does not equal its source.
    f.ComparesByIdentity({firstAttack, secondAttack});
    f.Requires({firstAttack, secondAttack});
}

// Overwrites whatever names the attacks had, so a search for the earlier names finds nothing
// afterwards. An absent attack is skipped here instead of being dereferenced.
void ActivateAttackSwitchModel::Built() {
    if (firstAttack) firstAttack->name = "firstAttack";
    if (secondAttack) secondAttack->name = "secondAttack";
}

DEFINE_MODEL(PauseAllOtherAttacksModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, endOnRoundEnd, endOnDefeatScreen);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(PauseEndOfRoundModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(RozuBarrageModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(durationFrames, damageOverTimeModel, targets, mutatorId, mutators, mutatorVersion);
    f.RunTimeOnly({mutatorVersion});
    f.Children({damageOverTimeModel});
}

// Prepares the table that GetMutatorForTower works with, so it has to run before the first call of
// that method.
void RozuBarrageModel::Built() { MutatorTable::Begin(mutators); }

// Looks the mutator up by tower id, and the inner function makes one for that id. Towers that are
// gone all come in as -1 and so ask for the same entry.
Ref<RozuBarrageModel::AddBehaviorToQuorbMutator> RozuBarrageModel::GetMutatorForTower(int tower) {
    return MutatorTable::Get<AddBehaviorToQuorbMutator>(
        mutators, tower, mutatorVersion, damageOverTimeModel.Get(), [&] {
            return MakeMutator<AddBehaviorToQuorbMutator>([&](AddBehaviorToQuorbMutator& m) {
                m.Initialise(mutatorId, true, 1);
                // The behaviour is copied for the given tower, so mutators made for two towers do
                // not share one. The source is dereferenced and must be present.
                m.damageOverTimeModel = CopyForTower(*damageOverTimeModel, tower);
            });
        });
}

DEFINE_MODEL(RozuBarrageModel::AddBehaviorToQuorbMutator,
             "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(damageOverTimeModel);
}

// The model must be a QuorbModel, as the cast is unchecked: this mutator goes on the carriers, not
// on the tower that has the ability. The behaviour is added to those already there, and none is
// replaced.
bool RozuBarrageModel::AddBehaviorToQuorbMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    quorb.Append(quorb.behaviors, damageOverTimeModel);
    return true;
}

}  // namespace models
