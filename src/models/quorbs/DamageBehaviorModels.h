#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/quorbs/QuorbBehaviorModel.h"

namespace models {

class AssetPathModel;
class QuorbModel;

// ---- what hurts a unit over time ------------------------------------------------------------------------------------

// The setters keep ticks in step with seconds.
class DamageOverTimeModel : public QuorbBehaviorModelWithTowerTracking {
public:
    DEFINITION(DamageOverTimeModel, QuorbBehaviorModelWithTowerTracking)
    int damage;        // of each hit
    int payloadCount;  // without effect
    Array<Text> damageTypes;
    Array<Text> ignoreImmunityForQuorbTypes;
    int intervalFrames;
    float interval;
    Text displayPath;
    float displayLifetime;
    bool triggerImmediate;  // else the first hit comes after the initial delay and one interval
    bool rotateEffectWithQuorb;
    float initialDelay;
    int initialDelayFrames;

    void SetInterval(float seconds);
};

// Another damage for units with one of the tags: additive + multiplier * damage.
class DamageOverTimeCustomModel final : public DamageOverTimeModel {
public:
    DEFINITION(DamageOverTimeCustomModel, DamageOverTimeModel)
    Text quorbTags;  // a comma list
    Array<Text> quorbTagsList;
    float multiplier;
    int additive;

    void Built();
};

// Damage only while the unit bears the tag.
class DamageOverTimeForTagModel final : public QuorbBehaviorModelWithTowerTracking {
public:
    DEFINITION(DamageOverTimeForTagModel, QuorbBehaviorModelWithTowerTracking)
    int damage;
    int payloadCount;  // without effect
    float interval;
    Text damageType;  // a comma list
    Array<Text> damageTypes;
    Text tag;
    int intervalFrames;

    void Built();
};

// Takes a share of a carrier's health again and again.
class HexModel final : public QuorbBehaviorModelWithTowerTracking {
public:
    DEFINITION(HexModel, QuorbBehaviorModelWithTowerTracking)
    float damagePercentOfMax;  // a fraction
    int payloadCount;          // without effect
    float interval;
    int intervalFrames;
    float totalDuration;
    int totalIntervalFrames;
};

// A row of missiles, each followed by an explosion one interval later.
class RozuBarrageQuorbBehaviorModel final : public QuorbBehaviorModelWithTowerTracking {
public:
    DEFINITION(RozuBarrageQuorbBehaviorModel, QuorbBehaviorModelWithTowerTracking)
    int damage;
    Array<Text> damageTypes;
    Array<Text> ignoreImmunityForQuorbTypes;
    int initialDelayFrames;
    float initialDelay;
    int intervalFrames;
    float interval;
    Ref<AssetPathModel> missileDisplayPath;
    float missileDisplayLifespan;
    Ref<AssetPathModel> explosionDisplayPath;
    float explosionDisplayLifespan;
    bool rotateEffectWithQuorb;
    float randomDelayMax;  // seconds that may come on top of the initial delay
    int randomDelayMaxFrames;
    int numOfMissiles;
    Text sound1, sound2, sound3, sound4, sound5;  // each explosion has one of them

    void SetInitialDelay(float seconds);
    void SetInterval(float seconds);
};

// An effect and a sound without damage, timed like DamageOverTimeModel.
class CreateEffectOnQuorbOverTimeModel final : public QuorbBehaviorModelWithTowerTracking {
public:
    DEFINITION(CreateEffectOnQuorbOverTimeModel, QuorbBehaviorModelWithTowerTracking)
    int intervalFrames;
    float interval;
    Text displayPath;
    float displayLifetime;
    bool triggerImmediate;
    bool rotateEffectWithQuorb;
    float initialDelay;
    int initialDelayFrames;
    Text sound1, sound2, sound3, sound4, sound5;

    void SetInterval(float seconds);
};

// ---- damage states and immunities -----------------------------------------------------------------------------------

class DamageStateModel final : public QuorbBehaviorModel {
public:
    DEFINITION(DamageStateModel, QuorbBehaviorModel)
    Text displayPath;
    float healthPercent;  // fraction of the full health at which, and below which, the unit looks like this
};

// Against these types the unit is immune, or weaker: a hit does (damage + addition) * multiplier.
class DamageTypeImunityModel final : public QuorbBehaviorModel {
public:
    DEFINITION(DamageTypeImunityModel, QuorbBehaviorModel)
    Array<Text> damageTypes;  // "ALL": every hit that has a type
    Array<Text> blacklist;    // the types that get through all the same
    bool destroyProjectile;
    float multiplier;
    float addition;

    // An entry matches every type that its text contains.
    bool HasDamageType(const Array<Text>& damageTypesToFind) const;
    bool CheckBlacklist(const Array<Text>& damageTypesToFind) const;
};

// Damage of this type has a chance to get through an immunity.
class IgnoreDmgImmunityModel final : public QuorbBehaviorModel {
public:
    DEFINITION(IgnoreDmgImmunityModel, QuorbBehaviorModel)
    Text damageType;
    float chance;
    Array<Text> quorbTags;  // of the units concerned; "{empty}", "{Empty}" and "#" mean any
};

// Adds that behaviour to a unit, but without quorbTags, so it means no unit yet.
class IgnoreDmgImmunityMutator final : public BehaviorMutator {
public:
    DEFINITION(IgnoreDmgImmunityMutator, BehaviorMutator)
    Text damageType;
    float chance;

    static Ref<IgnoreDmgImmunityMutator> Create(Text damageType, float chance);
    bool Mutate(const Model& baseModel, Model& model) override;
};

// The unit shrugs off most status effects, as the "Dud" does.
class BadImmunityModel final : public QuorbBehaviorModel {
public:
    DEFINITION(BadImmunityModel, QuorbBehaviorModel)
};

// Weakens, shortens or prevents status effects.
class MutationImunityDef final : public QuorbBehaviorModel {
public:
    DEFINITION(MutationImunityDef, QuorbBehaviorModel)
    Array<Text> mutationIds;  // how their ids begin
    float effectScale;
    float durationScale;
    bool modifyEffectScale;
    bool modifyDurationScale;
    bool preventMutation;
};

// ---- layers and growth ----------------------------------------------------------------------------------------------

// When a unit is popped by this type of damage, its children don't inherit these status effects.
class RemoveMutatorsOnDegradeModel final : public QuorbBehaviorModel {
public:
    DEFINITION(RemoveMutatorsOnDegradeModel, QuorbBehaviorModel)
    Text mutatorIds;  // a comma list
    Array<Text> mutatorIdList;
    Text damageType;
    Text quorbTag;

    void Built();
};

// Nothing comes out of the unit when it is popped.
class DestroyOnDegradeModel final : public QuorbBehaviorModel {
public:
    DEFINITION(DestroyOnDegradeModel, QuorbBehaviorModel)
};

class GrowModel final : public QuorbBehaviorModel {
public:
    DEFINITION(GrowModel, QuorbBehaviorModel)
    float rate;  // seconds from step to step
    Text growToId;
};

// The unit does not grow.
class GrowBlockModel final : public QuorbBehaviorModel {
public:
    DEFINITION(GrowBlockModel, QuorbBehaviorModel)
};

// Without effect.
class ChangeGrowTypeModel final : public QuorbBehaviorModel {
public:
    DEFINITION(ChangeGrowTypeModel, QuorbBehaviorModel)
    Ref<QuorbModel> quorb;
    Ref<QuorbModel> regenTo;
};

// Units named after quorbBaseId grow into the same variant of growToBaseId.
class SetGrowToOnChildrenModel final : public QuorbBehaviorModel {
public:
    DEFINITION(SetGrowToOnChildrenModel, QuorbBehaviorModel)
    Text quorbBaseId;
    Text growToBaseId;
};

}  // namespace models
