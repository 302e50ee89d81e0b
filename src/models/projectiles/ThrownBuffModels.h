#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/projectiles/ProjectileModel.h"

// Buffs that a shot brings to other towers. These share the behaviours that they are given, so there must be no
// projectile and no damage among them: a later buff of one tower would change them for all.
namespace models {

class BuffIndicatorModel;
class TowerBehaviorModel;
class WeaponBehaviorModel;

class AddAcidicMixtureToProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AddAcidicMixtureToProjectileModel, ProjectileBehaviorModel)

    class AddAcidicMixtureToProjectileMutator final : public BehaviorMutator {
    public:
        DEFINITION(AddAcidicMixtureToProjectileMutator, BehaviorMutator)
        const AddAcidicMixtureToProjectileModel* acidModel;  // the definition that made it
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text mutationId;
    int cap;  // of the shots that a tower can have in store
    Array<TowerBehaviorModel> towerBehaviors;
    Array<WeaponBehaviorModel> weapBehaviors;
    Array<ProjectileBehaviorModel> projBehaviors;
    Text assetId;     // shown on the tower
    Text ignoreList;  // without effect
    Text buffLocsName;
    Text buffIconName;
    MutatorSlot<AddAcidicMixtureToProjectileMutator> mutator;

    AddAcidicMixtureToProjectileMutator& Mutator();
    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

class AddBerserkerBrewToProjectileModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AddBerserkerBrewToProjectileModel, ProjectileBehaviorModel)
    static constexpr const char* blockerMutationId = "BerserkerBrewBlockerMutation";

    class BeserkerBrewMutator final : public BehaviorMutator {
    public:
        DEFINITION(BeserkerBrewMutator, BehaviorMutator)
        const AddBerserkerBrewToProjectileModel* brewModel;  // the definition that made it
        bool Mutate(const Model& baseModel, Model& model) override;
        float Strength() const override { return brewModel->damageUp; }
    };

    // Changes nothing. While a tower has it, it gets no new brew.
    class BlockerMutator final : public BehaviorMutator {
    public:
        DEFINITION(BlockerMutator, BehaviorMutator)
        bool Mutate(const Model&, Model&) override { return true; }
    };

    int cap;  // without effect, as ignoreList
    Text ignoreList;
    Text mutationId;
    float lifespan;
    int lifespanFrames;
    float damageUp;
    float pierceUp;
    float rateUp;           // share of the time from shot to shot that is saved
    float rangeUp;          // share of the unbuffed range
    float rebuffBlockTime;  // seconds without a new brew
    int rebuffBlockTimeFrames;
    Array<WeaponBehaviorModel> weapBehaviors;
    Array<TowerBehaviorModel> towerBehaviors;
    Array<Text> ignoreMutationsByOrder;  // a tower with any of these mutators gets none
    Text assetId;                        // shown on the tower
    Text buffLocsName;
    Text buffIconName;
    MutatorSlot<BeserkerBrewMutator> mutator;
    MutatorSlot<BlockerMutator> blocker;

    BeserkerBrewMutator& Mutator();
    BlockerMutator& Blocker();
    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

class DamageTypeTowersModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DamageTypeTowersModel, ProjectileBehaviorModel)

    class DamageTypeMutator final : public BehaviorMutator {
    public:
        DEFINITION(DamageTypeMutator, BehaviorMutator)
        Text damageType;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text damageType;  // takes the place of all others
    float lifespan;
    int lifespanFrames;
    Text mutatorId;
    bool useTowerPosition;  // reaches around the tower that shot, not around the projectile
    MutatorSlot<DamageTypeMutator> mutator;

    DamageTypeMutator& Mutator();
};

class DamageUpTowersModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DamageUpTowersModel, ProjectileBehaviorModel)

    class DamageUpMutator final : public BehaviorMutator {
    public:
        DEFINITION(DamageUpMutator, BehaviorMutator)
        int increase;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int increase;
    float lifespan;
    int lifespanFrames;
    bool useClosest;  // buffs only the nearest tower
    Text mutatorId;
    int priority;
    bool useTowerPosition;
    MutatorSlot<DamageUpMutator> mutator;

    DamageUpMutator& Mutator();
};

// The weapons of towers around get these behaviours for a while.
class AddbehaviorToWeaponModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(AddbehaviorToWeaponModel, ProjectileBehaviorModel)
    Text mutationId;
    float lifespan;
    int lifespanFrames;
    Array<WeaponBehaviorModel> behaviors;
};

}  // namespace models
