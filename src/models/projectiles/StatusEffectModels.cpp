/*
 * Gives units that are hit new behaviours, immunities, tags, speeds or a flag about their
 * children. Mutate does the work on the QuorbModel, while the definitions decide how a mutator is
 * made. AddBehaviorToQuorbModel keeps one per tower in a table, AddDamageImmunityToQuorbModel
 * makes its single one in Built, and the others that have one fill a slot on request. Slot
 * mutators hold copies, so a changed field reaches them only if they are made anew.
 * FreezeModifierForTagsModel and DelayQuorbChildrenSpawningModel have no mutator and only carry
 * data.
 */
#include "models/projectiles/StatusEffectModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/quorbs/StatusOverlay.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace models {

// ---- behaviours, immunities, tags -----------------------------------------------------------------------------------

DEFINE_MODEL(AddBehaviorToQuorbModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(mutationId, lifespan, layers, lifespanFrames, filter, filters, behaviors, overlays, overlayLayer, isUnique,
           lastAppliesFirst, collideThisFrame, cascadeMutators, glueLevel, applyOnlyIfDamaged, mutators,
           mutatorVersion);
    f.RunTimeOnly({mutatorVersion});
    f.Children({overlays, behaviors});
    f.Ticks(lifespanFrames, lifespan);
    f.ComparesNot({filter, lastAppliesFirst, glueLevel});
}

// Sets up the table that GetMutatorForTower looks in, so it has to run before the first request.
void AddBehaviorToQuorbModel::Built() { MutatorTable::Begin(mutators); }

// Looks up the mutator by tower id and passes the builder along for when one has to be made. One
// mutator cannot serve all towers, since each holds behaviours copied for its own tower.
Ref<AddBehaviorToQuorbModel::Mutator> AddBehaviorToQuorbModel::GetMutatorForTower(int towerId) {
    return MutatorTable::Get<Mutator>(mutators, towerId, mutatorVersion, behaviors.Get(), [&] {
        return MakeMutator<Mutator>([&](Mutator& m) {
            m.Initialise(mutationId, isUnique, 1);
            m.behaviors = Array<QuorbBehaviorModel>(behaviors.Length());
            // Copies each behaviour for the tower, so that the definition's own objects are not
            // the ones given to units. Each entry is dereferenced, so the array must not contain
            // null.
            for (int i = 0; i < behaviors.Length(); ++i) m.behaviors.Set(i, CopyForTower(*behaviors[i], towerId).Get());
            m.overlays = overlays;
            m.overlayLayer = overlayLayer;
            m.mutationId = mutationId;
            m.glueLevel = glueLevel;
        });
    });
}

DEFINE_MODEL(AddBehaviorToQuorbModel::Mutator, kProjectileBehaviors) {
    FIELDS(behaviors, overlays, overlayLayer, mutationId);
}

bool AddBehaviorToQuorbModel::Mutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // Appends the copies held by this mutator. Units hit by the same tower therefore receive the
    // same behaviour objects.
    quorb.Append(quorb.behaviors, behaviors);
    // Immunities must also be entered in damageTypeImmunities, since being among the behaviours
    // does not put them there. Every entry is checked, so an immunity may stand anywhere in the
    // array, unlike in SlowMaimRozuModel.
    for (QuorbBehaviorModel* behavior : behaviors) {
        if (auto* immunity = As<DamageTypeImunityModel>(behavior))
            quorb.damageTypeImmunities = AddElementToArray(quorb.damageTypeImmunities, immunity);
    }

    ShowOverlayOnce(quorb, overlays, overlayLayer);
    return true;
}

DEFINE_MODEL(AddDamageImmunityToQuorbModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(mutationId, lifespan, layers, lifespanFrames, filter, damageTypeImunityModels, isUnique, lastAppliesFirst,
           collideThisFrame, cascadeMutators, mutator);
    f.Children({damageTypeImunityModels});
    f.Ticks(lifespanFrames, lifespan);
    f.Computes({mutator});
    f.ComparesNot({filter, lastAppliesFirst});
    // Mutate reads entry 0 without a test, so an empty array must not get that far.
    f.RequiresLength({damageTypeImunityModels}, 1);
}

void AddDamageImmunityToQuorbModel::Built() {
    // Made at once and not on request, with the values that the fields have now. There is no slot
    // to drop, so a later change of the fields does not show in this mutator.
    mutator = MakeMutator<Mutator>([&](Mutator& m) {
        // The fourth argument is left out by the other mutators here; this is the only definition
        // in the group that passes lastAppliesFirst on.
        m.Initialise(mutationId, isUnique, 1, lastAppliesFirst);
        m.damageTypeImunityModels = damageTypeImunityModels;
        m.mutationId = mutationId;
    });
}

DEFINE_MODEL(AddDamageImmunityToQuorbModel::Mutator, kProjectileBehaviors) {
    FIELDS(damageTypeImunityModels, mutationId);
}

// All of them become behaviours of the unit, but only the first one protects it.
bool AddDamageImmunityToQuorbModel::Mutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    quorb.Append(quorb.behaviors, damageTypeImunityModels);
    quorb.damageTypeImmunities = AddElementToArray(quorb.damageTypeImmunities, damageTypeImunityModels[0]);
    return true;
}

DEFINE_MODEL(AddTagToQuorbModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(quorbTag, lifespan, lifespanFrames, layers, mutationId, isUnique, _mutator, overlays, overlayLayer);
    f.Children({overlays});
    f.Ticks(lifespanFrames, lifespan);
    f.Shares({_mutator});
}

// Keeps ticks in step with seconds: assigning lifespan alone would leave the old tick count. The
// mutator carries no duration, so it stays valid.
void AddTagToQuorbModel::SetLifespan(float seconds) {
    lifespan = seconds;
    lifespanFrames = SecondsToTicks(seconds);
}

// Copies the tag and the overlays into the mutator on the first request. Set quorbTag before that,
// because nothing here drops the slot afterwards.
AddTagToQuorbModel::Mutator& AddTagToQuorbModel::GetMutator() {
    return _mutator.Get(*this, [&](Mutator& m) {
        m.Initialise(mutationId, isUnique, 1);
        m.mutationId = mutationId;
        m.quorbTag = quorbTag;
        m.overlays = overlays;
        m.overlayLayer = overlayLayer;
    });
}

DEFINE_MODEL(AddTagToQuorbModel::Mutator, kProjectileBehaviors) {
    FIELDS(multiplier, mutationId, quorbTag, overlays, overlayLayer);
}

bool AddTagToQuorbModel::Mutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // Assigns the array that AddElementToArray returns; the call's result has to be stored for the
    // tag to count.
    quorb.tags = AddElementToArray(quorb.tags, quorbTag);
    ShowOverlay(quorb, overlays, false, nullptr, 1);
    return true;
}

// ---- speed ----------------------------------------------------------------------------------------------------------

DEFINE_MODEL(QuorbSlapModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(valueForNormalQuorbs, valueForCeramicQuorbs, heavyMultiplier, lightMultiplier, lifespan, lifespanFrames,
           mutationId, mutator);
    f.Ticks(lifespanFrames, lifespan);
}

// Renames on the way: heavyMultiplier becomes heavySlow and lightMultiplier becomes lightSlow.
// Both are shares of speed to take away, not factors to multiply by.
QuorbSlapModel::SlapMutator& QuorbSlapModel::Mutator() {
    return mutator.Get(*this, [&](SlapMutator& m) {
        m.Initialise(mutationId, true, 1);
        m.heavySlow = static_cast<float>(heavyMultiplier);
        m.lightSlow = static_cast<float>(lightMultiplier);
        // These are the tags that KnockbackMutator tests for its heavy case. Keep the two lists
        // alike if both effects should treat the same units as heavy.
        m.tagsHeavy = {"Lead", "Ceramic", "Fortified"};
    });
}

DEFINE_MODEL(QuorbSlapModel::SlapMutator, kProjectileBehaviors) { FIELDS(heavySlow, lightSlow, tagsHeavy); }

bool QuorbSlapModel::SlapMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // A share of 0.25 takes a unit from speed 8 to 6. A share of 1 stops it, and a larger one
    // gives a negative speed. Unlike a knockback, there is no separate share for "Rozus".
    quorb.SetSpeed(quorb.speed - quorb.speed * (quorb.HasTags(tagsHeavy) ? heavySlow : lightSlow));
    return true;
}

DEFINE_MODEL(FreezeModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(speed, layers, overlays, overlayLayer, mutationId, percentChanceToFreeze, enablePercentChanceToFreeze,
           lifespan, lifespanFrames, _mutator, cascadeMutators, growBlockModel);
    f.Children({overlays});
    f.Ticks(lifespanFrames, lifespan);
    f.Shares({_mutator, growBlockModel});
    f.Forgets({percentChanceToFreeze, enablePercentChanceToFreeze});
    f.ComparesNot({percentChanceToFreeze, enablePercentChanceToFreeze, growBlockModel});
}

// Sets both forms of the duration. A mutator that was already handed out need not be replaced,
// since the time is not part of it.
void FreezeModel::SetLifespan(float seconds) {
    lifespan = seconds;
    lifespanFrames = SecondsToTicks(seconds);
}

FreezeModel::Mutator& FreezeModel::GetMutator() {
    return _mutator.Get(*this, [&](Mutator& m) {
        // The third argument is the priority. It is 5 here, while the other mutators in this group
        // use 1.
        m.Initialise(mutationId, true, 5);
        m.speed = speed;
        m.overlays = overlays;
        m.overlayLayer = overlayLayer;
        m.mutationId = mutationId;
        m.growBlockModel = growBlockModel;
    });
}

DEFINE_MODEL(FreezeModel::Mutator, kProjectileBehaviors) {
    FIELDS(speed, overlays, overlayLayer, mutationId, growBlockModel);
}

// Sets an absolute speed, where the slows scale the present one. The speed that the unit had
// before does not enter into the result.
bool FreezeModel::Mutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    float least = speed;
    // Some kinds cannot be frozen below a floor. With speed 0, a "Rozu" still moves at 5 and a
    // "Vizi" at 2.25, while a unit with none of these tags stops. The first branch wins if a unit
    // has tags from both.
    if (quorb.HasTag("Rozu") || quorb.HasTag("Rir") || quorb.HasTag("Zoz")) least = 5;
    else if (quorb.HasTag("Vizi") || quorb.HasTag("Dud")) least = 2.25f;
    // The floor only ever raises the value: speed 6 stays 6 for a "Rozu". For units without a
    // floor, least equals speed and Max changes nothing.
    quorb.SetSpeed(Max(speed, least));
    // Only units with isGrow receive growBlockModel, so the definition must have one if it is to
    // freeze such units.
    if (quorb.isGrow) quorb.behaviors = AddElementToArray(quorb.behaviors, growBlockModel);
    ShowOverlay(quorb, overlays, quorb.isGrow, "FreezeDisplay", 2);
    return true;
}

DEFINE_MODEL(FreezeModifierForTagsModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(tags, freezeId, freezeTimeMultiplier, resetToUnmodified, preventMutation);
    f.ComparesByContent({tags});
}

// ---- children -------------------------------------------------------------------------------------------------------

DEFINE_MODEL(DistributeToChildrenQuorbModifierModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(quorbTag, quorbTags, _mutator);
    f.Computes({quorbTags});
    f.Shares({_mutator});
}

// Derives the array from the comma list, so "A,B" gives two tags. The mutator does not read them;
// whoever applies it has to do the matching.
void DistributeToChildrenQuorbModifierModel::Built() {
    quorbTags = Array<Text>(CommaSeperatedListToStringArray(quorbTag));
}

DistributeToChildrenQuorbModifierModel::Mutator& DistributeToChildrenQuorbModifierModel::GetMutator() {
    // The lambda captures nothing: the mutator depends on no field, so it never goes stale when
    // the tags change.
    return _mutator.Get(*this, [](Mutator& m) { m.Initialise("DistributeDamageToChildren", true, 1); });
}

DEFINE_MODEL(DistributeToChildrenQuorbModifierModel::Mutator, kProjectileBehaviors) {}

bool DistributeToChildrenQuorbModifierModel::Mutator::Mutate(const Model&, Model& model) {
    static_cast<QuorbModel&>(model).distributeDamageToChildren = true;
    return true;
}

DEFINE_MODEL(DistributeToChildrenSetModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(layers, _mutator);
    f.Shares({_mutator});
}

// Only copies of one another are equal: they share the mutator.
bool DistributeToChildrenSetModel::IsEqualAfterReferenceCheck(const Model& to) const {
    // The base comparison comes first because the cast below is valid only for an object of this
    // class. An empty slot makes the result false, so two definitions whose mutator has not been
    // made yet do not count as equal, even with the same layers.
    return ProjectileBehaviorModel::IsEqualAfterReferenceCheck(to) && _mutator &&
           _mutator.IsSameAs(static_cast<const DistributeToChildrenSetModel&>(to)._mutator);
}

DistributeToChildrenSetModel::Mutator& DistributeToChildrenSetModel::GetMutator() {
    // The id differs from that of DistributeToChildrenQuorbModifierModel although both mutators
    // set the same flag, so the two can be told apart by id.
    return _mutator.Get(*this, [](Mutator& m) { m.Initialise("DistributeToChildrenSet", true, 1); });
}

DEFINE_MODEL(DistributeToChildrenSetModel::Mutator, kProjectileBehaviors) {}

bool DistributeToChildrenSetModel::Mutator::Mutate(const Model&, Model& model) {
    // Sets the flag without looking at its old value, so applying it twice changes nothing more.
    // The layers stay in the definition and play no part here.
    static_cast<QuorbModel&>(model).distributeDamageToChildren = true;
    return true;
}

DEFINE_MODEL(DelayQuorbChildrenSpawningModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(createWindEffectOnChildQuorbs, ejectLocation, lifespanFrames, lifespan);
    f.Ticks(lifespanFrames, lifespan);
    f.Forgets({ejectLocation});
    f.ComparesNot({ejectLocation});
}

// Both fields describe one delay, so change it through here and not by assigning one of them.
// There is no mutator to renew.
void DelayQuorbChildrenSpawningModel::SetLifespan(float seconds) {
    lifespan = seconds;
    lifespanFrames = SecondsToTicks(seconds);
}

}  // namespace models
