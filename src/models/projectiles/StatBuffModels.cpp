/*
 * Buffs towers for a limited time: more pierce, more range, faster reloading or converted damage
 * types. Each definition fills a slot with a mutator, and Mutate then edits the tower model it is
 * given or the projectiles, weapons and damage models below it. Amounts are copied when the
 * mutator is made, so a slot that is already filled does not see a later change of increase.
 * PierceUpTowersModel and HeatItUpDamageBuffModel also prepare a display or an indicator in Built,
 * which must have run before their mutators are put to use.
 */
#include "models/projectiles/StatBuffModels.h"

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/WeaponModel.h"

namespace models {

DEFINE_MODEL(PierceUpTowersModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(increase, lifespan, lifespanFrames, useClosest, mutatorId, priority, useTowerPosition, displayToAddPath,
           displayModel, mutator);
    f.Ticks(lifespanFrames, lifespan);
    f.Computes({displayModel});
}

void PierceUpTowersModel::Built() {
    displayModel = Make<DisplayModel>(displayToAddPath + "Display", [&](DisplayModel& m) {
        m.display = displayToAddPath;
        m.layer = 17;
    });
}

PierceUpTowersModel::PierceUpMutator& PierceUpTowersModel::Mutator() {
    return mutator.Get(*this, [&](PierceUpMutator& m) {
        m.Initialise(mutatorId + " PierceUp", true, priority);
        // The pointer is needed for the display, which Mutate reads from the definition, so the
        // definition must outlive its mutator. The increase is copied.
        m.pierceUpTowersModel = this;
        m.increase = increase;
    });
}

DEFINE_MODEL(PierceUpTowersModel::PierceUpMutator, kProjectileBehaviors) { FIELDS(pierceUpTowersModel, increase); }

bool PierceUpTowersModel::PierceUpMutator::Mutate(const Model&, Model& model) {
    auto& tower = static_cast<TowerModel&>(model);
    // Adds a flat amount to every projectile found below the tower, not a share: pierce 2 with an
    // increase of 1 becomes 3.
    for (ProjectileModel& projectile : tower.GetDescendants<ProjectileModel>()) projectile.pierce += increase;
    DisplayModel* display = pierceUpTowersModel->displayModel.Get();
    // Each buffed tower gets the one display that Built made, so changes to it would show on all
    // of them.
    tower.Append(tower.behaviors, display);
    return true;
}

DEFINE_MODEL(RangeUpTowersModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(increase, lifespan, isUnique, useClosest, lifespanFrames, mutatorId, priority, mutator);
    f.Ticks(lifespanFrames, lifespan);
}

RangeUpTowersModel::RangeUpMutator& RangeUpTowersModel::Mutator() {
    return mutator.Get(*this, [&](RangeUpMutator& m) {
        m.Initialise(mutatorId + " RangeUp", isUnique, priority);
        m.increase = increase;
    });
}

DEFINE_MODEL(RangeUpTowersModel::RangeUpMutator, kProjectileBehaviors) { FIELDS(increase); }

bool RangeUpTowersModel::RangeUpMutator::Mutate(const Model& baseModel, Model& model) {
    // The base model goes along because the share is taken of the unbuffed range. Several range
    // buffs therefore add up and do not compound.
    AddShareOfRange(static_cast<const TowerModel&>(baseModel), static_cast<TowerModel&>(model), increase);
    return true;
}

DEFINE_MODEL(SpeedUpTowersModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(increase, lifespan, isUnique, lifespanFrames, useClosest, mutatorId, priority, mutator);
    f.Ticks(lifespanFrames, lifespan);
}

SpeedUpTowersModel::SpeedUpMutator& SpeedUpTowersModel::Mutator() {
    return mutator.Get(*this, [&](SpeedUpMutator& m) {
        // The range buff has the same id. So if both have one mutatorId, only one of them acts.
        m.Initialise(mutatorId + " RangeUp", isUnique, priority);
        m.increase = increase;
    });
}

DEFINE_MODEL(SpeedUpTowersModel::SpeedUpMutator, kProjectileBehaviors) { FIELDS(increase); }

bool SpeedUpTowersModel::SpeedUpMutator::Mutate(const Model&, Model& model) {
    // Takes a share of the present rate, unlike the range buff. An increase of 0.25 turns a rate
    // of 1 into 0.75, and a second such buff turns that into 0.5625. An increase of 1 would leave
    // a rate of 0.
    for (WeaponModel& weapon : model.GetDescendants<WeaponModel>())
        weapon.SetRate(weapon.rate - weapon.rate * increase);
    return true;
}

DEFINE_MODEL(HeatItUpDamageBuffModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, mutatorId, useTowerPosition, buffLocsName, buffIconName, mutator);
    f.Ticks(lifespanFrames, lifespan);
}

void HeatItUpDamageBuffModel::Built() {
    // The indicator is kept as a child and not in a field, and GetBuffIndicatorModel finds it
    // there by its type. Mutator() hands it to the mutator, so this has to come first.
    AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, false).Get());
}

BuffIndicatorModel* HeatItUpDamageBuffModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

HeatItUpDamageBuffModel::HeatItUpDamageMutator& HeatItUpDamageBuffModel::Mutator() {
    return mutator.Get(*this, [&](HeatItUpDamageMutator& m) {
        m.Initialise(mutatorId, true, 1, false, Ref<BuffIndicatorModel>(GetBuffIndicatorModel()));
    });
}

DEFINE_MODEL(HeatItUpDamageBuffModel::HeatItUpDamageMutator, kProjectileBehaviors) {}

namespace {

// Types that are already a result map to themselves, so heating twice gives the same as heating
// once. A name that is not listed ends as "Normal".
Text Heated(Text damageType) {
    if (damageType == "Cold") return "Glacier";
    if (damageType == "Energy") return "Plasma";
    for (const char* hot : {"Plasma", "Fire", "Glacier", "Acid", "Explosion"})
        if (damageType == hot) return damageType;
    return "Normal";
}

}  // namespace

bool HeatItUpDamageBuffModel::HeatItUpDamageMutator::Mutate(const Model&, Model& model) {
    for (DamageModel& damage : model.GetDescendants<DamageModel>()) {
        // Only the first type counts, and the result replaces the whole list: {"Cold", "Fire"}
        // becomes {"Glacier"}. An empty list stays empty, and the length test keeps index 0 valid.
        if (damage.damageTypes.Length() > 0) damage.damageTypes = {Heated(damage.damageTypes[0])};
    }
    return true;
}

}  // namespace models
