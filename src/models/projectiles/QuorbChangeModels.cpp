/*
 * Defines what a hit changes about a unit. Several of these models don't touch the unit
 * themselves: Mutator() fills a mutator with an id and what it needs from the model, and its
 * Mutate then edits the unit's QuorbModel, casting without a check, so these mutators may be
 * applied to units only. The remaining models hold settings, some of them comma-separated texts
 * that Built splits into arrays.
 */
#include "models/projectiles/QuorbChangeModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/quorbs/StatusOverlay.h"
#include "models/weapons/WeaponModel.h"
#include "util/TextFormat.h"

namespace models {

// ---- immunities -----------------------------------------------------------------------------------------------------

DEFINE_MODEL(ModifyQuorbImmunityModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(damageType, percent, lifespan, mutationId, lifespanFrames, mutator);
    f.Shares({mutator});
    f.Ticks(lifespanFrames, lifespan);
}

ModifyQuorbImmunityModel::ModifyQuorbImmunityMutator& ModifyQuorbImmunityModel::Mutator() {
    // The values are copied into the mutator, so its Mutate needs nothing from this model.
    return mutator.Get(*this, [&](ModifyQuorbImmunityMutator& m) {
        m.Initialise(mutationId, true, 1);
        m.damageType = damageType;
        m.percent = percent;
    });
}

DEFINE_MODEL(ModifyQuorbImmunityModel::ModifyQuorbImmunityMutator, kProjectileBehaviors) {
    FIELDS(damageType, percent);
}

bool ModifyQuorbImmunityModel::ModifyQuorbImmunityMutator::Mutate(const Model&, Model& model) {
    for (DamageTypeImunityModel* immunity : static_cast<QuorbModel&>(model).damageTypeImmunities) {
        // Sets the multiplier rather than scaling it: with percent 0.5 it becomes 0.5, whatever it
        // was before. Immunities that don't list the damage type keep theirs.
        if (immunity->damageTypes.Contains(damageType)) immunity->multiplier = percent;
    }
    // Reports a change even if no immunity matched, unlike RemoveDamageTypeModifierMutator.
    return true;
}

DEFINE_MODEL(RemoveDamageTypeModifierModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(type, lifespan, lifespanFrames, layers, mutationId, mutator);
    f.Shares({mutator});
    f.Ticks(lifespanFrames, lifespan);
}

RemoveDamageTypeModifierModel::RemoveDamageTypeModifierMutator& RemoveDamageTypeModifierModel::Mutator() {
    return mutator.Get(*this, [&](RemoveDamageTypeModifierMutator& m) {
        m.Initialise(mutationId, true, 1);
        m.type = type;
    });
}

DEFINE_MODEL(RemoveDamageTypeModifierModel::RemoveDamageTypeModifierMutator, kProjectileBehaviors) { FIELDS(type); }

// Changes the immunities in place: the copy of a unit's definition has its own.
bool RemoveDamageTypeModifierModel::RemoveDamageTypeModifierMutator::Mutate(const Model&, Model& model) {
    bool changed = false;
    for (DamageTypeImunityModel* immunity : static_cast<QuorbModel&>(model).damageTypeImmunities) {
        for (Text& damageType : immunity->damageTypes) {
            // Looks for type as a part of the name, so one type can match several damage types.
            if (!damageType.Contains(type)) continue;
            // The entry is blanked and not taken out, so the array keeps its length while the loop
            // walks over it.
            damageType = "";
            changed = true;
        }
    }
    // False if no immunity matched and the unit is as it was.
    return changed;
}

// ---- behaviours and tags --------------------------------------------------------------------------------------------

DEFINE_MODEL(StripChildrenModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(overlays, overlayLayer, mutator, destroyOnDegradeModel, displayModel);
    f.Children({overlays});
    // Comes from Built and not from the maker of the model.
    f.Computes({destroyOnDegradeModel});
    f.Forgets({displayModel});
    f.ComparesNot({displayModel});
}

void StripChildrenModel::Built() { destroyOnDegradeModel = Make<DestroyOnDegradeModel>("DestroyQuorb"); }

StripChildrenModel::StripChildrenMutator& StripChildrenModel::Mutator() {
    return mutator.Get(*this, [&](StripChildrenMutator& m) {
        m.Initialise("StripChildren", true, 1);
        // A plain pointer, which doesn't keep the model alive: the model has to outlive the
        // mutator, since Mutate reads the overlays and their layer through it.
        m.stripChildrenModel = this;
        // Built has to have run by now, or the mutator would get an empty reference and have
        // nothing to append.
        m.destroyOnDegradeModel = destroyOnDegradeModel;
    });
}

DEFINE_MODEL(StripChildrenModel::StripChildrenMutator, kProjectileBehaviors) {
    FIELDS(stripChildrenModel, destroyOnDegradeModel);
}

bool StripChildrenModel::StripChildrenMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // The child links go first, while behaviors still lists these models; once the next step has
    // filtered them out, this loop would find none.
    for (Model* behavior : quorb.behaviors)
        if (behavior->Is<SpawnChildrenModel>()) quorb.RemoveChildDependant(behavior);
    quorb.behaviors = quorb.behaviors.Without([](Model* behavior) { return behavior->Is<SpawnChildrenModel>(); });
    // Takes the place of the removed spawning behaviours. It is the same object for each unit that
    // is stripped.
    quorb.Append(quorb.behaviors, destroyOnDegradeModel);
    ShowOverlay(quorb, stripChildrenModel->overlays, quorb.isGrow, "StripDisplay", stripChildrenModel->overlayLayer);
    return true;
}

DEFINE_MODEL(WindModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(distanceMin, distanceMax, chance, affectRozu, mutator);
    f.Shares({mutator});
}

WindModel::AddBehaviorToQuorbMutator& WindModel::Mutator() {
    return mutator.Get(*this, [&](AddBehaviorToQuorbMutator& m) {
        // Only the distances go along; chance and affectRozu stay with the model and play no part
        // in Mutate.
        m.Initialise("Wind", true, 1);
        m.distanceMin = distanceMin;
        m.distanceMax = distanceMax;
    });
}

DEFINE_MODEL(WindModel::AddBehaviorToQuorbMutator, kProjectileBehaviors) { FIELDS(distanceMin, distanceMax); }

bool WindModel::AddBehaviorToQuorbMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // Made anew on each call and named after the mutator's id, here "Wind", unlike the shared
    // model that StripChildrenMutator appends.
    const Ref<MoveWithWindModel> drift = Make<MoveWithWindModel>(id, [&](MoveWithWindModel& m) {
        m.distanceMin = distanceMin;
        m.distanceMax = distanceMax;
    });
    quorb.Append(quorb.behaviors, drift);
    return true;
}

DEFINE_MODEL(TagMutator, "Assets.Scripts.Models.Towers.Projectiles.Behaviors.Mutators") {}

Ref<TagMutator> TagMutator::For(Text tag) {
    // The tag serves as the id, so mutators for different tags have different ids, and Mutate
    // needs no field of its own.
    return MakeMutator<TagMutator>([&](TagMutator& m) { m.Initialise(tag, true, 1); });
}

bool TagMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // The id is the tag itself; a prefix added to the id in For would end up in the unit's tags.
    quorb.tags = AddElementToArray(quorb.tags, id);
    return true;
}

// ---- other units, other effects -------------------------------------------------------------------------------------

DEFINE_MODEL(RemoveQuorbModifiersModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(cleanseRegen, cleanseCamo, cleanseLead, cleanseFortified, cleanseOnlyIfDamaged, quorbTagExcludeList,
           hasBeenModded, whitelistTagModFilter, blacklistTagModFilter);
    // What a game mode put in is left out here and in comparisons, so it doesn't make two models
    // differ.
    f.Forgets({hasBeenModded, whitelistTagModFilter, blacklistTagModFilter});
    f.ComparesNot({hasBeenModded, whitelistTagModFilter, blacklistTagModFilter});
}

void RemoveQuorbModifiersModel::StartValues() {
    // Both lists exist from the start, and each model has its own.
    whitelistTagModFilter = List<Text>::Make();
    blacklistTagModFilter = List<Text>::Make();
}

DEFINE_MODEL(RemoveMutatorsFromQuorbModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(key, mutatorIds, mutatorIdList);
    f.Computes({mutatorIdList});
    // The base class forgets the pass and leaves it out of comparisons. This line and the next set
    // other rules for this class, so two models with different passes differ.
    f.Shares({collisionPass});  // here it is the maker's choice
    f.ComparesByContent({collisionPass});
}

// The array is derived: "a,b" gives the two entries a and b. After a later change of mutatorIds it
// is out of step until Built runs again.
void RemoveMutatorsFromQuorbModel::Built() { mutatorIdList = Array<Text>(CommaSeperatedListToStringArray(mutatorIds)); }

DEFINE_MODEL(RefreshMutatorsOnQuorbModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(mutatorId, mutatorIds, mutatorKey, mutatorKeys);
    f.Computes({mutatorIds, mutatorKeys});
}

void RefreshMutatorsOnQuorbModel::Built() {
    // Ids and keys are split separately, so the two arrays may differ in length.
    mutatorIds = Array<Text>(CommaSeperatedListToStringArray(mutatorId));
    mutatorKeys = Array<Text>(CommaSeperatedListToStringArray(mutatorKey));
}

DEFINE_MODEL(MorphQuorbModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(quorbId);
}

DEFINE_MODEL(GrabQuorbModel, kProjectileBehaviors) {
    f.Runs();
    // The projectile and the emission are fields only and are not named as children.
    FIELDS(grabDuration, projectile, emission);
}

DEFINE_MODEL(PushBackModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(pushAmount, tag);
}

}  // namespace models
