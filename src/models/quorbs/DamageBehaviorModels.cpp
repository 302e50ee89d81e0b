/*
 * Describes the behaviours that hurt a unit over time, shield it from damage or status effects, or
 * steer its layers and growth. Each DEFINE_MODEL block names the fields of a type and how they are
 * treated when models are compared, copied or computed. Durations come as a pair of seconds and
 * ticks that have to agree, and comma lists are split into arrays in Built. HasDamageType and
 * CheckBlacklist answer questions about an immunity, and IgnoreDmgImmunityMutator adds a behaviour
 * to a unit's model.
 */
#include "models/quorbs/DamageBehaviorModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/QuorbModel.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace models {

// ---- what hurts a unit over time ------------------------------------------------------------------------------------

DEFINE_MODEL(DamageOverTimeModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(damage, payloadCount, damageTypes, ignoreImmunityForQuorbTypes, intervalFrames, interval, displayPath,
           displayLifetime, triggerImmediate, rotateEffectWithQuorb, initialDelay, initialDelayFrames);
    // Pairs a tick field with its seconds, the ticks first. Both initialDelay and interval need
    // such a pair, since they are set independently.
    f.Ticks(intervalFrames, interval);
    f.Ticks(initialDelayFrames, initialDelay);
    f.Forgets({payloadCount});
    f.ComparesNot({payloadCount});
    // By content, two models with separate arrays that hold the same texts count as equal.
    f.ComparesByContent({damageTypes, ignoreImmunityForQuorbTypes});
}

// Writing interval alone would leave intervalFrames at the old length, so both change here. The
// initial delay keeps its own pair of values.
void DamageOverTimeModel::SetInterval(float seconds) {
    interval = seconds;
    intervalFrames = SecondsToTicks(seconds);
}

DEFINE_MODEL(DamageOverTimeCustomModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(quorbTags, quorbTagsList, multiplier, additive);
    f.Computes({quorbTagsList});
    f.ComparesByIdentity({damageTypes});  // stricter than its base
}

// The array is derived from the text. Assigning quorbTags later leaves the old tags in
// quorbTagsList until Built runs again.
void DamageOverTimeCustomModel::Built() { quorbTagsList = Array<Text>(CommaSeperatedListToStringArray(quorbTags)); }

DEFINE_MODEL(DamageOverTimeForTagModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(damage, payloadCount, interval, damageType, damageTypes, tag, intervalFrames);
    f.Ticks(intervalFrames, interval);
    f.Computes({damageTypes});
    f.Forgets({payloadCount});
}

// The singular field is the source and the plural one the result, so a change belongs in
// damageType. In DamageOverTimeModel, damageTypes is itself the setting.
void DamageOverTimeForTagModel::Built() { damageTypes = Array<Text>(CommaSeperatedListToStringArray(damageType)); }

DEFINE_MODEL(HexModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(damagePercentOfMax, payloadCount, interval, intervalFrames, totalDuration, totalIntervalFrames);
    f.Ticks(intervalFrames, interval);
    // Despite its name, totalIntervalFrames is the whole duration in ticks and not a number of
    // hits, so it has the same unit as intervalFrames.
    f.Ticks(totalIntervalFrames, totalDuration);
    f.Forgets({payloadCount});
    // The duration still counts in a comparison through totalIntervalFrames; just the seconds are
    // left out.
    f.ComparesNot({totalDuration});
    f.ComparesByContent({intervalFrames});
}

DEFINE_MODEL(RozuBarrageQuorbBehaviorModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(damage, damageTypes, ignoreImmunityForQuorbTypes, initialDelayFrames, initialDelay, intervalFrames, interval,
           missileDisplayPath, missileDisplayLifespan, explosionDisplayPath, explosionDisplayLifespan,
           rotateEffectWithQuorb, randomDelayMax, randomDelayMaxFrames, numOfMissiles, sound1, sound2, sound3, sound4,
           sound5);
    // The two display paths are models of their own here and so are declared as children. In
    // DamageOverTimeModel the path is plain text and needs no such line.
    f.Children({missileDisplayPath, explosionDisplayPath});
    f.Ticks(initialDelayFrames, initialDelay);
    f.Ticks(intervalFrames, interval);
    // No setter keeps this pair in step, unlike the two above it, so code that changes
    // randomDelayMax has to set randomDelayMaxFrames too.
    f.Ticks(randomDelayMaxFrames, randomDelayMax);
    f.ComparesIfPresentHere({missileDisplayPath, explosionDisplayPath});
    f.Counts({numOfMissiles});
}

void RozuBarrageQuorbBehaviorModel::SetInitialDelay(float seconds) {
    initialDelay = seconds;
    initialDelayFrames = SecondsToTicks(seconds);
}

// The interval is also the gap between a missile and its explosion, so a change here moves the
// explosions as well.
void RozuBarrageQuorbBehaviorModel::SetInterval(float seconds) {
    interval = seconds;
    intervalFrames = SecondsToTicks(seconds);
}

DEFINE_MODEL(CreateEffectOnQuorbOverTimeModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(intervalFrames, interval, displayPath, displayLifetime, triggerImmediate, rotateEffectWithQuorb,
           initialDelay, initialDelayFrames, sound1, sound2, sound3, sound4, sound5);
    f.Ticks(intervalFrames, interval);
    f.Ticks(initialDelayFrames, initialDelay);
}

void CreateEffectOnQuorbOverTimeModel::SetInterval(float seconds) {
    interval = seconds;
    intervalFrames = SecondsToTicks(seconds);
}

// ---- damage states and immunities -----------------------------------------------------------------------------------

DEFINE_MODEL(DamageStateModel, "Assets.Scripts.Models.Quorbs.Behaviors") { FIELDS(displayPath, healthPercent); }

DEFINE_MODEL(DamageTypeImunityModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    FIELDS(damageTypes, blacklist, destroyProjectile, multiplier, addition);
    // With arrays of its own, a copied unit can have its immunities edited without changing the
    // model it came from.
    f.CopiesDeep({damageTypes, blacklist});
    f.ComparesByContent({damageTypes, blacklist});
}

// Stops at the first pair that matches. The test goes one way: an entry "Cold,Sharp" matches the
// type "Cold", but an entry "Cold" does not match a type "Cold,Sharp". With no types to find the
// inner loop never runs, so the result is false even for an "ALL" entry.
bool DamageTypeImunityModel::HasDamageType(const Array<Text>& damageTypesToFind) const {
    for (Text entry : damageTypes) {
        for (Text type : damageTypesToFind)
            if (entry.Contains(type) || entry == "ALL") return true;
    }
    return false;
}

// Uses the same one-way text match, but "ALL" has no special meaning here. It does not look at
// damageTypes, so a caller needs HasDamageType as well to know whether the unit is immune.
bool DamageTypeImunityModel::CheckBlacklist(const Array<Text>& damageTypesToFind) const {
    for (Text entry : blacklist) {
        for (Text type : damageTypesToFind)
            if (entry.Contains(type)) return true;
    }
    return false;
}

DEFINE_MODEL(IgnoreDmgImmunityModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(damageType, chance, quorbTags);
    // Two models that differ in their tags alone count as equal.
    f.ComparesNot({quorbTags});
}

DEFINE_MODEL(IgnoreDmgImmunityMutator, "Assets.Scripts.Models.Quorbs.Behaviors") { FIELDS(damageType, chance); }

Ref<IgnoreDmgImmunityMutator> IgnoreDmgImmunityMutator::Create(Text damageType, float chance) {
    return MakeMutator<IgnoreDmgImmunityMutator>([&](IgnoreDmgImmunityMutator& m) {
        // The id is the same for each damage type and chance, so it cannot tell two of these
        // mutators apart.
        m.Initialise("COBDBBM", true, 1);
        m.damageType = damageType;
        m.chance = chance;
    });
}

bool IgnoreDmgImmunityMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // A new behaviour is made on each call, and the extended array has to be assigned back for the
    // unit to have it.
    quorb.behaviors =
        AddElementToArray(quorb.behaviors, Make<IgnoreDmgImmunityModel>("COBDBBM", [&](IgnoreDmgImmunityModel& m) {
                              m.damageType = damageType;
                              m.chance = chance;
                              // The array has no elements, so it holds none of the marks that
                              // stand for any unit.
                              m.quorbTags = Array<Text>(0);
                          }));
    return true;
}

// There are no fields to list: that the unit has this behaviour is all it says.
// DestroyOnDegradeModel and GrowBlockModel work the same way.
DEFINE_MODEL(BadImmunityModel, "Assets.Scripts.Models.Quorbs.Behaviors") { f.Runs(); }

DEFINE_MODEL(MutationImunityDef, "Assets.Scripts.Models.Quorbs.Behaviors") {
    // The name is given outright because it differs from that of the class, which ends in Def.
    f.RunsAs("MutationImunity");
    FIELDS(mutationIds, effectScale, durationScale, modifyEffectScale, modifyDurationScale, preventMutation);
}

// ---- layers and growth ----------------------------------------------------------------------------------------------

DEFINE_MODEL(RemoveMutatorsOnDegradeModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(mutatorIds, mutatorIdList, damageType, quorbTag);
    f.Computes({mutatorIdList});
}

// Splits the ids once, so that later code can go through them one by one. A change of mutatorIds
// needs Built again.
void RemoveMutatorsOnDegradeModel::Built() { mutatorIdList = Array<Text>(CommaSeperatedListToStringArray(mutatorIds)); }

DEFINE_MODEL(DestroyOnDegradeModel, "Assets.Scripts.Models.Quorbs.Behaviors") { f.Runs(); }

DEFINE_MODEL(GrowModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    // The rate stays in seconds with no tick field beside it. ShowWorthOverlay also looks for this
    // type among a unit's children, so adding or removing it affects the overlay call.
    FIELDS(rate, growToId);
}

DEFINE_MODEL(GrowBlockModel, "Assets.Scripts.Models.Quorbs.Behaviors") { f.Runs(); }

DEFINE_MODEL(ChangeGrowTypeModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(quorb, regenTo);
}

DEFINE_MODEL(SetGrowToOnChildrenModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    // Both ids are plain text, where ChangeGrowTypeModel holds references to the units themselves.
    FIELDS(quorbBaseId, growToBaseId);
}

}  // namespace models
