#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/projectiles/ProjectileModel.h"
#include "util/Vectors.h"

// What a hit leaves on a unit for a while. It lasts for so many `layers` of the unit. `overlays` are the pictures that
// show it, by the unit's overlayClass.
namespace models {

class AssetPathModel;
class DamageTypeImunityModel;
class GrowBlockModel;
class QuorbBehaviorModel;

class AddBehaviorToQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AddBehaviorToQuorbModel, ProjectileBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        Array<QuorbBehaviorModel> behaviors;
        Dictionary<AssetPathModel> overlays;
        int overlayLayer;
        Text mutationId;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text mutationId;
    float lifespan;
    int layers;
    int lifespanFrames;
    Ref<FilterModel> filter;
    Array<FilterModel> filters;  // every one must accept the unit
    Array<QuorbBehaviorModel> behaviors;
    Dictionary<AssetPathModel> overlays;  // with "Regrow" behind the class for units that regrow
    int overlayLayer;
    bool isUnique;
    bool lastAppliesFirst;  // without effect
    bool collideThisFrame;  // comes before the damage of the same hit, else after it
    bool cascadeMutators;   // on a unit that has it already, only its layers are counted anew
    int glueLevel;          // shots with a FilterGlueLevelModel go by it
    bool applyOnlyIfDamaged;
    Ref<MutatorTable> mutators;
    int mutatorVersion;  // for the table

    // For hits by that tower, which gets the credit for what the behaviours do; below 0 for none.
    Ref<Mutator> GetMutatorForTower(int towerId);
    void FixedValues() { collisionPass = collideThisFrame ? -1 : 1; }
    void Built();
};

class AddDamageImmunityToQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AddDamageImmunityToQuorbModel, ProjectileBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        Array<DamageTypeImunityModel> damageTypeImunityModels;
        Text mutationId;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text mutationId;
    float lifespan;
    int layers;
    int lifespanFrames;
    Ref<FilterModel> filter;
    Array<DamageTypeImunityModel> damageTypeImunityModels;  // at least one
    bool isUnique;
    bool lastAppliesFirst;  // without effect
    bool collideThisFrame;  // comes before the damage of the same hit, else after it
    bool cascadeMutators;
    Ref<Mutator> mutator;

    void FixedValues() { collisionPass = collideThisFrame ? -1 : 1; }
    void Built();
};

class AddTagToQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AddTagToQuorbModel, ProjectileBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        float multiplier;
        Text mutationId;
        Text quorbTag;
        Dictionary<AssetPathModel> overlays;
        int overlayLayer;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text quorbTag;
    float lifespan;  // seconds; SetLifespan keeps the ticks in step
    int lifespanFrames;
    int layers;
    Text mutationId;
    bool isUnique;
    MutatorSlot<Mutator> _mutator;
    Dictionary<AssetPathModel> overlays;
    int overlayLayer;  // without effect: always 1

    Mutator& GetMutator();
    void SetLifespan(float seconds);
    void BuildMutator() { GetMutator(); }
    void FixedValues() { collisionPass = -1; }
};

// Knocks units back, as many as the shot has pierce for.
class QuorbSlapModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(QuorbSlapModel, ProjectileBehaviorModel)

    class SlapMutator final : public BehaviorMutator {
    public:
        DEFINITION(SlapMutator, BehaviorMutator)
        float heavySlow;
        float lightSlow;
        Array<Text> tagsHeavy;  // heavy is what has them all
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int valueForNormalQuorbs;  // pierce that one costs
    int valueForCeramicQuorbs;
    int heavyMultiplier;  // share of the speed that is lost
    int lightMultiplier;
    float lifespan;
    int lifespanFrames;
    Text mutationId;
    MutatorSlot<SlapMutator> mutator;

    SlapMutator& Mutator();
};

class FreezeModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FreezeModel, ProjectileBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        float speed;
        Dictionary<AssetPathModel> overlays;
        int overlayLayer;
        Text mutationId;
        Ref<GrowBlockModel> growBlockModel;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float speed;  // of a frozen unit; the largest units keep some
    int layers;
    Dictionary<AssetPathModel> overlays;  // with "Regrow" behind the class for units that regrow
    int overlayLayer;                     // without effect: always 2
    Text mutationId;
    float percentChanceToFreeze;  // 0 to 1, if the next field is set. Copies of the definition always freeze
    bool enablePercentChanceToFreeze;
    float lifespan;  // seconds; SetLifespan keeps the ticks in step
    int lifespanFrames;
    MutatorSlot<Mutator> _mutator;
    bool cascadeMutators;
    Ref<GrowBlockModel> growBlockModel;  // for units that regrow

    Mutator& GetMutator();
    void SetLifespan(float seconds);
    void BuildMutator() { GetMutator(); }
    void StartValues() { percentChanceToFreeze = 1; }
    void FixedValues() { collisionPass = -1; }
};

// Of several, the first one that fits decides how long a freeze lasts.
class FreezeModifierForTagsModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FreezeModifierForTagsModel, ProjectileBehaviorModel)
    Array<Text> tags;  // any of them
    Text freezeId;     // a part of the freeze's mutator id
    float freezeTimeMultiplier;
    bool resetToUnmodified;  // such units freeze for the usual time
    bool preventMutation;    // such units don't freeze
};

// Damage of this hit goes on into what comes out of the unit.
class DistributeToChildrenQuorbModifierModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DistributeToChildrenQuorbModifierModel, ProjectileBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text quorbTag;          // list; absent or empty: every unit
    Array<Text> quorbTags;  // its pieces, all of which the unit has
    MutatorSlot<Mutator> _mutator;

    Mutator& GetMutator();
    void BuildMutator() { GetMutator(); }
    void FixedValues() { collisionPass = -1; }
    void Built();
};

// The same for all later hits, too.
class DistributeToChildrenSetModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DistributeToChildrenSetModel, ProjectileBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int layers;
    MutatorSlot<Mutator> _mutator;

    Mutator& GetMutator();
    void BuildMutator() { GetMutator(); }
    void FixedValues() { collisionPass = -2; }
    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

// The unit disappears, and comes back later from where the shot was fired.
class DelayQuorbChildrenSpawningModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DelayQuorbChildrenSpawningModel, ProjectileBehaviorModel)
    bool createWindEffectOnChildQuorbs;  // without effect, as ejectLocation
    Vector3 ejectLocation;
    int lifespanFrames;
    float lifespan;  // seconds until then; SetLifespan keeps the ticks in step

    void SetLifespan(float seconds);
};

}  // namespace models
