/*
 * Changes the speed of units hit by a projectile, by way of mutators that the definitions here
 * make. A definition holds the values, its mutator carries them, and Mutate turns them into a
 * SetSpeed call on a QuorbModel. SlowModel, KnockbackModel and MoveBackModel keep their mutator in
 * a slot that Mutator() fills, so a changed value that was copied into it takes effect only once
 * the slot has been dropped. SlowMaimRozuModel instead makes five mutators in Built. The classes
 * derived from SlowModel reuse its mutator and add only conditions as data.
 */
#include "models/projectiles/SlowModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/quorbs/StatusOverlay.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace models {

DEFINE_MODEL(SlowModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(overlays, effectModel, multiplier, lifespan, lifespanFrames, layers, overlayLayer, glueLevel, isUnique,
           dontRefreshDuration, cascadeMutators, removeMutatorIfNotMatching, mutationId, mutationFilter, mutator);
    f.Children({overlays});
    f.Shares({effectModel, mutator});
    f.Ticks(lifespanFrames, lifespan);
    f.ComparesNot({effectModel, glueLevel});
}

// Builds the mutator before the definition is copied, so that the copies share it. Derived classes do not.
void SlowModel::BuildMutator() {
    // Derived classes inherit this method but have their own class info, so the comparison fails
    // for them and their slot stays empty until something calls Mutator().
    if (&Class() == &info) Mutator();
}

// Fills the slot with copies of the fields below. A field written later does not reach a mutator
// that exists already; call ResetMutator() after such a change, as SetMultiplier does. The
// mutator's slowModifierForTagModels are not set here, because they belong to the projectile and
// not to this definition.
SlowModel::SlowMutator& SlowModel::Mutator() {
    return mutator.Get(*this, [&](SlowMutator& m) {
        m.Initialise(mutationId, isUnique, 1);
        m.mutationId = mutationId;
        m.overlays = overlays;
        m.overlayLayer = overlayLayer;
        m.multiplier = multiplier;
        m.glueLevel = glueLevel;
        m.dontRefreshDuration = dontRefreshDuration;
        m.isExclusiveInMutationList = dontRefreshDuration;
    });
}

// Writes seconds and ticks together so that they cannot drift apart. The mutator holds neither, so
// the slot need not be dropped.
void SlowModel::SetLifespan(float seconds) {
    lifespan = seconds;
    lifespanFrames = SecondsToTicks(seconds);
}

void SlowModel::SetMultiplier(float value) {
    multiplier = value;
    // The mutator has its own copy of the multiplier. Without this, a slot that is already filled
    // would go on slowing by the old value.
    ResetMutator();
}

DEFINE_MODEL(SlowModel::SlowMutator, kProjectileBehaviors) {
    FIELDS(mutationId, overlays, overlayLayer, slowModifierForTagModels, dontRefreshDuration, didMutatorAffectQuorb,
           multiplier);
}

// Works out one factor from the multiplier, the filters and the tag modifiers, then applies it to
// the present speed. Returning false means that the unit was left alone.
bool SlowModel::SlowMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    float factor = multiplier;
    // A filter's scale replaces the multiplier and does not scale it, and the last one that has
    // modifyEffectScale wins: multiplier 0.5 with scales 0.7 and 0.8 gives 0.8.
    if (filters) {
        for (const BehaviorMutatorFilter& filter : *filters)
            if (filter.modifyEffectScale) factor = filter.effectScale;
    }
    // Modifiers act in array order on the factor so far. A factor of 0.5 and a matching
    // slowMultiplier of 0.5 give 0.25, which takes a unit from speed 100 to 25.
    for (const SlowModifierForTagModel* modifier : slowModifierForTagModels) {
        if (!mutationId.Contains(modifier->slowId) || !quorb.HasTag(modifier->tag)) continue;
        // Leaves before the overlay and the speed are touched, so the unit shows no sign of the
        // slow.
        if (modifier->preventMutation) return false;
        // Throws away what filters and earlier modifiers contributed. The break also skips later
        // modifiers, even one with preventMutation, so their order in the array matters.
        if (modifier->resetToUnmodified) {
            factor = 1;
            break;
        }
        factor *= modifier->slowMultiplier;
    }
    ShowOverlay(quorb, overlays, quorb.isGrow, "SlowDisplay");
    // With an absent array the speed is set whatever the factor is. With an array present, even an
    // empty one, only a factor below 1 counts, so 1 leaves the speed as it was although the
    // overlay is shown.
    didMutatorAffectQuorb = factor < 1 || !slowModifierForTagModels;
    if (didMutatorAffectQuorb) quorb.SetSpeed(factor * quorb.speed);
    return true;
}

DEFINE_MODEL(SlowForQuorbModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(quorbId, quorbIds, quorbTag, quorbTags, excluding);
    f.Forgets({glueLevel, mutator});
    f.Computes({quorbIds, quorbTags});
    f.ComparesLikeBase();
}

// Splits the comma lists once, so "A,B" becomes two entries. A later change of quorbId or quorbTag
// does not alter the arrays until this runs again.
void SlowForQuorbModel::Built() {
    quorbIds = Array<Text>(CommaSeperatedListToStringArray(quorbId));
    quorbTags = Array<Text>(CommaSeperatedListToStringArray(quorbTag));
}

DEFINE_MODEL(SlowMinusAbilityDurationModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(abilityId);
    f.Forgets({glueLevel, mutator});
}

DEFINE_MODEL(SlowOnPopModel, kProjectileBehaviors) {
    f.Runs();
    f.Forgets({glueLevel, mutator});
}

DEFINE_MODEL(SlowModifierForTagModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(tag, slowId, slowMultiplier, resetToUnmodified, preventMutation, lifespanOverride);
}

DEFINE_MODEL(SlowMaimRozuModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(rozuDuration, rirDuration, viziDuration, zozDuration, badDuration, rozuDurationFrames, rirDurationFrames,
           viziDurationFrames, zozDurationFrames, badDurationFrames, multiplier, rozuMutator, rirMutator, viziMutator,
           zozMutator, badMutator, behaviors, overlays, overlayLayer);
    f.Children({overlays});
    f.Ticks(rozuDurationFrames, rozuDuration);
    f.Ticks(rirDurationFrames, rirDuration);
    f.Ticks(viziDurationFrames, viziDuration);
    f.Ticks(zozDurationFrames, zozDuration);
    f.Ticks(badDurationFrames, badDuration);
    f.Computes({rozuMutator, rirMutator, viziMutator, zozMutator, badMutator});
}

void SlowMaimRozuModel::Built() {
    // Each mutator gets its own id and takes the other values as they stand when Built runs. There
    // is no slot to drop here, so values changed afterwards do not reach these mutators.
    const auto mutatorOf = [&](Text id, float speedMultiplier) {
        return MakeMutator<Mutator>([&](Mutator& m) {
            m.Initialise(id, true, 1);
            m.mutationId = id;
            m.multiplier = speedMultiplier;
            m.overlayLayer = overlayLayer;
            m.behaviors = behaviors;
            m.overlays = overlays;
        });
    };
    rozuMutator = mutatorOf("SlowMaimRozu", multiplier);
    rirMutator = mutatorOf("SlowMaimRir", multiplier);
    viziMutator = mutatorOf("SlowMaimVizi", multiplier);
    zozMutator = mutatorOf("SlowMaimZoz", multiplier);
    // The multiplier of 1 keeps the speed as it is, so this mutator serves only to hand on the
    // behaviours.
    badMutator = mutatorOf("MaimBad", 1);
}

DEFINE_MODEL(SlowMaimRozuModel::Mutator, kProjectileBehaviors) {
    FIELDS(multiplier, mutationId, overlayLayer, behaviors, overlays);
}

bool SlowMaimRozuModel::Mutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // Units with this baseId keep their speed whichever of the five mutators reaches them, but
    // still get the behaviours below.
    if (quorb.baseId != "Dud") quorb.SetSpeed(quorb.speed * multiplier);
    // The first entry decides for the whole array: if it is null, nothing is appended. It is also
    // the only entry that is looked at for an immunity, so an immunity has to stand first to be
    // entered in damageTypeImmunities.
    if (behaviors.Length() > 0 && behaviors[0]) {
        quorb.Append(quorb.behaviors, behaviors);
        if (auto* immunity = As<DamageTypeImunityModel>(behaviors[0]))
            quorb.damageTypeImmunities = AddElementToArray(quorb.damageTypeImmunities, immunity);
    }
    if (quorb.HasTag("Rozus")) ShowOverlay(quorb, overlays, quorb.isGrow, "SlowMaimRozuDisplay");
    return true;
}

DEFINE_MODEL(KnockbackModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(rozuMultiplier, heavyMultiplier, lightMultiplier, mutationId, lifespanFrames, lifespan, mutator);
    f.Shares({mutator});
    f.Ticks(lifespanFrames, lifespan);
}

void KnockbackModel::SetLifespan(float seconds) {
    lifespan = seconds;
    lifespanFrames = SecondsToTicks(seconds);
}

KnockbackModel::KnockbackMutator& KnockbackModel::Mutator() {
    return mutator.Get(*this, [&](KnockbackMutator& m) {
        // The prefix keeps these ids apart from a slow that uses the same mutationId.
        m.Initialise(Text("Knockback") + mutationId, true, 1);
        m.lightMultiplier = lightMultiplier;
        m.rozuMultiplier = rozuMultiplier;
        m.heavyMultiplier = heavyMultiplier;
    });
}

DEFINE_MODEL(KnockbackModel::KnockbackMutator, kProjectileBehaviors) {
    FIELDS(lightMultiplier, rozuMultiplier, heavyMultiplier);
}

bool KnockbackModel::KnockbackMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    const bool isHeavy = quorb.HasTag("Lead") || quorb.HasTag("Ceramic") || quorb.HasTag("Fortified");
    // The "Rozus" tag is tested first, so a unit that is also "Fortified" loses by rozuMultiplier
    // and not by heavyMultiplier.
    const float lost = quorb.HasTag("Rozus") ? rozuMultiplier : isHeavy ? heavyMultiplier : lightMultiplier;
    // At speed 10 a share of 0.5 leaves 5, while 1.5 gives -5, which sends the unit backwards.
    quorb.SetSpeed(quorb.speed - quorb.speed * lost);
    return true;
}

DEFINE_MODEL(MoveBackModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(multiplier, lifespan, lifespanFrames, layers, mutationId, mutator);
    f.Ticks(lifespanFrames, lifespan);
}

MoveBackModel::MoveBackMutator& MoveBackModel::Mutator() {
    return mutator.Get(*this, [&](MoveBackMutator& m) {
        m.Initialise(mutationId, true, 1);
        // Keeps a pointer and not a copy of the multiplier, so no drop is needed after a change,
        // but this definition must outlive the mutator.
        m.moveBackModel = this;
    });
}

DEFINE_MODEL(MoveBackModel::MoveBackMutator, kProjectileBehaviors) { FIELDS(moveBackModel); }

// The definition's present value: a change of it reaches the units that are hit from then on.
bool MoveBackModel::MoveBackMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    quorb.SetSpeed(quorb.speed - quorb.speed * moveBackModel->multiplier);
    return true;
}

}  // namespace models
