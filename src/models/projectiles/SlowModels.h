#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {

class AssetPathModel;
class EffectModel;
class QuorbBehaviorModel;
class SlowModifierForTagModel;

// Slows the units that its projectile hits.
class SlowModel : public ProjectileBehaviorModel {
public:
    DEFINITION(SlowModel, ProjectileBehaviorModel)

    class SlowMutator final : public BehaviorMutatorWithFilters {
    public:
        DEFINITION(SlowMutator, BehaviorMutatorWithFilters)
        Text mutationId;
        Dictionary<AssetPathModel> overlays;
        int overlayLayer;
        // Those of the projectile that hits. Set them before you attach the mutator. Absent and empty differ.
        Array<SlowModifierForTagModel> slowModifierForTagModels;
        bool dontRefreshDuration;
        bool didMutatorAffectQuorb;  // by the latest Mutate
        float multiplier;
        bool Mutate(const Model& baseModel, Model& model) override;
        float Strength() const override { return -multiplier; }
    };

    Dictionary<AssetPathModel> overlays;  // by the unit's overlayClass
    Ref<EffectModel> effectModel;
    float multiplier;  // of the unit's speed
    float lifespan;    // seconds
    int lifespanFrames;
    int layers;  // of units inside that inherit it
    int overlayLayer;
    int glueLevel;  // shots with a FilterGlueLevelModel go by it
    bool isUnique;
    bool dontRefreshDuration;         // another hit does not make it last longer
    bool cascadeMutators;             // on a unit that has it already, only its layers are counted anew
    bool removeMutatorIfNotMatching;  // takes another slow of the same mutationId off the unit first
    Text mutationId;
    Text mutationFilter;  // without effect
    MutatorSlot<SlowMutator> mutator;

    SlowMutator& Mutator();
    void SetLifespan(float seconds);
    void SetMultiplier(float value);
    void ResetMutator() { mutator.Drop(); }

    void FixedValues() { collisionPass = -1; }
    void BuildMutator();
};

// Only for some units, or for all but them.
class SlowForQuorbModel final : public SlowModel {
public:
    DEFINITION(SlowForQuorbModel, SlowModel)
    Text quorbId;  // separated by commas
    Array<Text> quorbIds;
    Text quorbTag;
    Array<Text> quorbTags;
    bool excluding;

    void Built();
};

// Lasts until so long after the ability of the tower was activated.
class SlowMinusAbilityDurationModel final : public SlowModel {
public:
    DEFINITION(SlowMinusAbilityDurationModel, SlowModel)
    Text abilityId;  // display name
};

// Only if the same hit pops the unit.
class SlowOnPopModel final : public SlowModel {
public:
    DEFINITION(SlowOnPopModel, SlowModel)
};

// Changes every slow of the same projectile for units with a tag.
class SlowModifierForTagModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(SlowModifierForTagModel, ProjectileBehaviorModel)
    Text tag;
    Text slowId;             // part of a slow's mutationId
    float slowMultiplier;    // on top of the slow's own
    bool resetToUnmodified;  // such units keep their speed
    bool preventMutation;    // such units are left alone
    float lifespanOverride;  // seconds; above 0 it replaces the slow's own
};

// Slows carriers and gives them behaviours, each kind for its own time.
class SlowMaimRozuModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(SlowMaimRozuModel, ProjectileBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        float multiplier;
        Text mutationId;
        int overlayLayer;
        Array<QuorbBehaviorModel> behaviors;
        Dictionary<AssetPathModel> overlays;
        bool Mutate(const Model& baseModel, Model& model) override;
        float Strength() const override { return -multiplier; }
    };

    float rozuDuration, rirDuration, viziDuration, zozDuration, badDuration;  // seconds; "bad" is the unit "Dud"
    int rozuDurationFrames, rirDurationFrames, viziDurationFrames, zozDurationFrames, badDurationFrames;
    float multiplier;
    Ref<Mutator> rozuMutator, rirMutator, viziMutator, zozMutator, badMutator;
    Array<QuorbBehaviorModel> behaviors;  // of a maimed unit
    Dictionary<AssetPathModel> overlays;
    int overlayLayer;

    void Built();
};

// Pushes units back for a moment.
class KnockbackModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(KnockbackModel, ProjectileBehaviorModel)

    class KnockbackMutator final : public BehaviorMutator {
    public:
        DEFINITION(KnockbackMutator, BehaviorMutator)
        float lightMultiplier, rozuMultiplier, heavyMultiplier;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    // The part of its speed that a unit loses; above 1 it goes back.
    float rozuMultiplier, heavyMultiplier, lightMultiplier;
    Text mutationId;
    int lifespanFrames;
    float lifespan;
    MutatorSlot<KnockbackMutator> mutator;

    KnockbackMutator& Mutator();
    void SetLifespan(float seconds);
    void CreateMutator() { mutator.Drop(); }  // after a change of what it was made from

    void FixedValues() { collisionPass = -1; }
    void BuildMutator() { Mutator(); }
};

// The same for all kinds alike.
class MoveBackModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(MoveBackModel, ProjectileBehaviorModel)

    class MoveBackMutator final : public BehaviorMutator {
    public:
        DEFINITION(MoveBackMutator, BehaviorMutator)
        const MoveBackModel* moveBackModel;  // the definition that made it
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float multiplier;  // the part of its speed that a unit loses
    float lifespan;
    int lifespanFrames;
    int layers;
    Text mutationId;
    MutatorSlot<MoveBackMutator> mutator;

    MoveBackMutator& Mutator();
};

}  // namespace models
