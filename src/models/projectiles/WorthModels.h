#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {

class AssetPathModel;
class EmissionModel;
class FilterModel;
class IncreaseWorthTextEffectModel;

// These make the units that they hit pay more.

class IncreaseQuorbWorthModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(IncreaseQuorbWorthModel, ProjectileBehaviorModel)

    class QuorbWorthMutator final : public BehaviorMutator {
    public:
        DEFINITION(QuorbWorthMutator, BehaviorMutator)
        float multiplier;
        float additive;
        Dictionary<AssetPathModel> overlays;
        int overlayLayer;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text mutatorId;
    float cash;            // on top
    float cashMultiplier;  // of what it pays; two of 1.5 make 2
    Ref<FilterModel> filter;
    int charges;  // for so many layers
    Dictionary<AssetPathModel> overlays;
    int overlayLayer;
    MutatorSlot<QuorbWorthMutator> mutator;

    QuorbWorthMutator& Mutator();
    void ResetMutator() { mutator.Drop(); }  // after a change of what it was made from
    void FixedValues() { collisionPass = -1; }
    void BuildMutator() { Mutator(); }
};

class IncreaseQuorbWorthWithTierModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(IncreaseQuorbWorthWithTierModel, ProjectileBehaviorModel)

    class QuorbWorthMutator final : public BehaviorMutator {
    public:
        DEFINITION(QuorbWorthMutator, BehaviorMutator)
        float cashPerTier;
        Dictionary<AssetPathModel> overlays;
        int overlayLayer;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text mutatorId;
    float cashPerTier;  // for every layer of the unit
    Dictionary<AssetPathModel> overlays;
    int overlayLayer;
    MutatorSlot<QuorbWorthMutator> mutator;

    QuorbWorthMutator& Mutator();
    void ResetMutator() { mutator.Drop(); }
    void FixedValues() { collisionPass = -1; }
    void BuildMutator() { Mutator(); }
};

// A harpoon: pops a carrier with all that is inside, and drags it to the tower.
class RozuTakedownModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RozuTakedownModel, ProjectileBehaviorModel)

    // The unit hands its damage down to what is inside.
    class RecieveDamageMutator final : public BehaviorMutator {
    public:
        DEFINITION(RecieveDamageMutator, BehaviorMutator)
        bool Mutate(const Model& baseModel, Model& model) override;
    };
    class QuorbWorthMutator final : public BehaviorMutator {
    public:
        DEFINITION(QuorbWorthMutator, BehaviorMutator)
        float multiplier;
        float additive;
        bool Mutate(const Model& baseModel, Model& model) override;
    };
    class IncreaseWorthTextEffectMutator final : public BehaviorMutator {
    public:
        DEFINITION(IncreaseWorthTextEffectMutator, BehaviorMutator)
        Ref<IncreaseWorthTextEffectModel> behavior;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float speed;
    float speedFrames;
    bool increaseRozuQuorbWorth;  // it pays by the next two
    float multiplier;
    float additive;
    Ref<IncreaseWorthTextEffectModel> increaseWorthTextEffectModel;
    Ref<RecieveDamageMutator> recieveDamageMutator;
    Ref<QuorbWorthMutator> quorbWorthMutator;
    Ref<IncreaseWorthTextEffectMutator> increaseWorthTextEffectMutator;

    void CreateMutators();  // after a change of what they are made from
    void Built();
};

// Swallows units until it is full, and then pays out.
class WallOfTreesModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(WallOfTreesModel, ProjectileBehaviorModel)

    class QuorbWorthMutator final : public BehaviorMutator {
    public:
        DEFINITION(QuorbWorthMutator, BehaviorMutator)
        float multiplier;
        float additive;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float zurCapacity;        // health of the units that it can take, with all that is inside them
    float zurCashMultiplier;  // of what they pay
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    int animationStateSpawnIn;
    bool onlyDamageLastQuorb;  // without effect
    MutatorSlot<QuorbWorthMutator> mutator;

    QuorbWorthMutator& Mutator();
};

}  // namespace models
