/*
 * Describes the buffs that a shot hands to other towers, and carries them out on a tower's model.
 * A definition's Mutator method sets up a mutator with its id, priority and values, and the Mutate
 * of that mutator then changes the model it is given. The acid and brew mutators point back to
 * their definition and read from it in Mutate, so the definition must outlive them; the damage
 * mutators hold a copy of the one value they need. For acid and brew, Built must come before
 * Mutator, because it adds the indicator that Mutator looks up.
 */
#include "models/projectiles/ThrownBuffModels.h"

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/MoreDamage.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/WeaponModel.h"
#include "util/Numbers.h"

namespace models {
namespace {

// Makes a new display for each call, unlike the behaviour arrays of the definitions, which are
// appended as they are and shared between towers.
void ShowOnTower(TowerModel& tower, Text name, Text assetId) {
    const Ref<DisplayModel> display = Make<DisplayModel>(name, [&](DisplayModel& m) {
        m.display = assetId;
        m.layer = 2;
    });
    tower.Append(tower.behaviors, display);
}

}  // namespace

// ---- acidic mixture -------------------------------------------------------------------------------------------------

DEFINE_MODEL(AddAcidicMixtureToProjectileModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(mutationId, cap, towerBehaviors, weapBehaviors, projBehaviors, assetId, ignoreList, buffLocsName,
           buffIconName, mutator);
    // How the buff is labelled does not count when two definitions are compared.
    f.ComparesNot({buffLocsName, buffIconName});
}

void AddAcidicMixtureToProjectileModel::Built() {
    // Without a buffLocsName there is no indicator; the brew below adds one in every case.
    if (buffLocsName) AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, false).Get());
}

BuffIndicatorModel* AddAcidicMixtureToProjectileModel::GetBuffIndicatorModel() const {
    return GetChild<BuffIndicatorModel>();
}

AddAcidicMixtureToProjectileModel::AddAcidicMixtureToProjectileMutator& AddAcidicMixtureToProjectileModel::Mutator() {
    return mutator.Get(*this, [&](AddAcidicMixtureToProjectileMutator& m) {
        m.Initialise(mutationId, true, 1, false, Ref<BuffIndicatorModel>(GetBuffIndicatorModel()));
        // A plain pointer that keeps nothing alive. Mutate reads the behaviours through it, so
        // they are not copied into the mutator.
        m.acidModel = this;
    });
}

DEFINE_MODEL(AddAcidicMixtureToProjectileModel::AddAcidicMixtureToProjectileMutator, kProjectileBehaviors) {
    FIELDS(acidModel);
}

bool AddAcidicMixtureToProjectileModel::AddAcidicMixtureToProjectileMutator::Mutate(const Model&, Model& model) {
    auto& tower = static_cast<TowerModel&>(model);
    // The model must be a tower's. The loops below run after this append, so they would also reach
    // a projectile or damage inside the shared behaviours and change it for every tower that has
    // them.
    tower.Append(tower.behaviors, acidModel->towerBehaviors);
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>())
        weapon.Append(weapon.behaviors, acidModel->weapBehaviors);
    for (ProjectileModel& projectile : tower.GetDescendants<ProjectileModel>()) {
        // With nothing to add, the projectile keeps its hasDamageModifiers and its list of passes
        // as they were.
        if (acidModel->projBehaviors.Length() == 0) continue;
        projectile.Append(projectile.behaviors, acidModel->projBehaviors);
        projectile.hasDamageModifiers = true;
        projectile.UpdateCollisionPassList();  // they may act in passes that the shot didn't have
    }
    // Does not depend on projBehaviors: even a mixture that adds no behaviours lets the tower's
    // damage through these two immunities, on top of those it ignored before.
    for (DamageModel& damage : tower.GetDescendants<DamageModel>()) {
        damage.ignoreImmunityForQuorbTypes = CombineArrays(damage.ignoreImmunityForQuorbTypes, {"Lead", "Zoz"});
    }
    ShowOnTower(tower, "AcidicMixtureEffect", acidModel->assetId);
    return true;
}

// ---- berserker brew -------------------------------------------------------------------------------------------------

DEFINE_MODEL(AddBerserkerBrewToProjectileModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(cap, ignoreList, mutationId, lifespan, lifespanFrames, damageUp, pierceUp, rateUp, rangeUp, rebuffBlockTime,
           rebuffBlockTimeFrames, weapBehaviors, towerBehaviors, ignoreMutationsByOrder, assetId, buffLocsName,
           buffIconName, mutator, blocker);
    f.Ticks(lifespanFrames, lifespan);
    f.Ticks(rebuffBlockTimeFrames, rebuffBlockTime);
    // Each copy of the definition gets its own list, and two lists count as equal when their
    // entries are.
    f.CopiesDeep({ignoreMutationsByOrder});
    f.ComparesByContent({ignoreMutationsByOrder});
}

void AddBerserkerBrewToProjectileModel::Built() {
    AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, false).Get());
}

BuffIndicatorModel* AddBerserkerBrewToProjectileModel::GetBuffIndicatorModel() const {
    return GetChild<BuffIndicatorModel>();
}

AddBerserkerBrewToProjectileModel::BeserkerBrewMutator& AddBerserkerBrewToProjectileModel::Mutator() {
    return mutator.Get(*this, [&](BeserkerBrewMutator& m) {
        m.Initialise(mutationId, true, 0, false, Ref<BuffIndicatorModel>(GetBuffIndicatorModel()));
        m.brewModel = this;
    });
}

AddBerserkerBrewToProjectileModel::BlockerMutator& AddBerserkerBrewToProjectileModel::Blocker() {
    // The id is a constant and not this definition's mutationId, so a blocker left by one brew
    // also holds off a brew from another definition.
    return blocker.Get(*this, [](BlockerMutator& m) { m.Initialise(blockerMutationId, true, 0); });
}

DEFINE_MODEL(AddBerserkerBrewToProjectileModel::BeserkerBrewMutator, kProjectileBehaviors) { FIELDS(brewModel); }
DEFINE_MODEL(AddBerserkerBrewToProjectileModel::BlockerMutator, kProjectileBehaviors) {}

bool AddBerserkerBrewToProjectileModel::BeserkerBrewMutator::Mutate(const Model& baseModel, Model& model) {
    const AddBerserkerBrewToProjectileModel& brew = *brewModel;
    auto& tower = static_cast<TowerModel&>(model);
    tower.Append(tower.behaviors, brew.towerBehaviors);
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) weapon.Append(weapon.behaviors, brew.weapBehaviors);

    AddDamage(tower, brew.damageUp);
    for (ProjectileModel& projectile : tower.GetDescendants<ProjectileModel>()) projectile.pierce += brew.pierceUp;

    // The share is taken from baseModel, so range from other buffs is not multiplied again. The
    // cap has to come after it, to catch what the sum has become.
    AddShareOfRange(static_cast<const TowerModel&>(baseModel), tower, brew.rangeUp);
    constexpr float kMaxRange = 99999;
    tower.range = Min(tower.range, kMaxRange);
    for (AttackModel& attack : tower.GetDescendants<AttackModel>()) {
        // Only attacks that SameAttack accepts for the base model are capped; the others keep
        // their range.
        if (SameAttack(baseModel, attack)) attack.range = Min(attack.range, kMaxRange);
    }
    // rate is the time between shots, so less is faster: with rateUp 0.1 a rate of 1 becomes 0.9.
    // It starts from the current rate, not the one in baseModel, so on a weapon already brought
    // down to 0.5 it gives 0.45. A rateUp of 1 would leave no time at all.
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>())
        weapon.SetRate(weapon.rate - weapon.rate * brew.rateUp);
    ShowOnTower(tower, "BerserkerBrewEffect", brew.assetId);
    return true;
}

// ---- damage ---------------------------------------------------------------------------------------------------------

DEFINE_MODEL(DamageTypeTowersModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(damageType, lifespan, lifespanFrames, mutatorId, useTowerPosition, mutator);
    f.Ticks(lifespanFrames, lifespan);
}

DamageTypeTowersModel::DamageTypeMutator& DamageTypeTowersModel::Mutator() {
    return mutator.Get(*this, [&](DamageTypeMutator& m) {
        // The ending keeps this id apart from that of a DamageUpTowersModel with the same
        // mutatorId, so a tower can tell the two buffs from each other.
        m.Initialise(mutatorId + " DamageType", true, 1);
        m.damageType = damageType;
    });
}

DEFINE_MODEL(DamageTypeTowersModel::DamageTypeMutator, kProjectileBehaviors) { FIELDS(damageType); }

bool DamageTypeTowersModel::DamageTypeMutator::Mutate(const Model&, Model& model) {
    // Assigns a list of one, so types that were there before are lost, including those from
    // mutators that ran earlier.
    for (DamageModel& damage : model.GetDescendants<DamageModel>()) damage.damageTypes = {damageType};
    return true;
}

DEFINE_MODEL(DamageUpTowersModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(increase, lifespan, lifespanFrames, useClosest, mutatorId, priority, useTowerPosition, mutator);
    f.Ticks(lifespanFrames, lifespan);
}

DamageUpTowersModel::DamageUpMutator& DamageUpTowersModel::Mutator() {
    return mutator.Get(*this, [&](DamageUpMutator& m) {
        // The priority comes from the data here, whereas the other mutators in these definitions
        // have a fixed 0 or 1.
        m.Initialise(mutatorId + " DamageUp", true, priority);
        m.increase = increase;
    });
}

DEFINE_MODEL(DamageUpTowersModel::DamageUpMutator, kProjectileBehaviors) { FIELDS(increase); }

bool DamageUpTowersModel::DamageUpMutator::Mutate(const Model&, Model& model) {
    // Adds the full increase to each damage model below the given one: a tower with two of them,
    // at 1 and 3, has 3 and 5 after an increase of 2.
    for (DamageModel& damage : model.GetDescendants<DamageModel>()) damage.damage += static_cast<float>(increase);
    return true;
}

// Holds data only. It has no mutator of its own, so whoever applies it must build one from these
// fields.
DEFINE_MODEL(AddbehaviorToWeaponModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(mutationId, lifespan, lifespanFrames, behaviors);
    f.Ticks(lifespanFrames, lifespan);
}

}  // namespace models
