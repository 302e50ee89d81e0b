#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {

class DisplayModel;

// Shots that buff the towers around for a while when they end.

class PierceUpTowersModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(PierceUpTowersModel, ProjectileBehaviorModel)

    class PierceUpMutator final : public BehaviorMutator {
    public:
        DEFINITION(PierceUpMutator, BehaviorMutator)
        const PierceUpTowersModel* pierceUpTowersModel;  // the definition that made it
        float increase;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float increase;
    float lifespan;
    int lifespanFrames;
    bool useClosest;  // buffs only the nearest tower
    Text mutatorId;
    int priority;
    bool useTowerPosition;  // looks around the tower that shot, not around the projectile
    Text displayToAddPath;
    Ref<DisplayModel> displayModel;
    MutatorSlot<PierceUpMutator> mutator;

    PierceUpMutator& Mutator();
    void Built();
};

class RangeUpTowersModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RangeUpTowersModel, ProjectileBehaviorModel)

    class RangeUpMutator final : public BehaviorMutator {
    public:
        DEFINITION(RangeUpMutator, BehaviorMutator)
        float increase;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float increase;  // part of the unbuffed range
    float lifespan;
    bool isUnique;
    bool useClosest;
    int lifespanFrames;
    Text mutatorId;
    int priority;
    MutatorSlot<RangeUpMutator> mutator;

    RangeUpMutator& Mutator();
};

class SpeedUpTowersModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(SpeedUpTowersModel, ProjectileBehaviorModel)

    class SpeedUpMutator final : public BehaviorMutator {
    public:
        DEFINITION(SpeedUpMutator, BehaviorMutator)
        float increase;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float increase;  // part of the reload time that is taken away
    float lifespan;
    bool isUnique;
    int lifespanFrames;
    bool useClosest;
    Text mutatorId;
    int priority;
    MutatorSlot<SpeedUpMutator> mutator;

    SpeedUpMutator& Mutator();
};

// Turns damage types into those that more units are open to.
class HeatItUpDamageBuffModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(HeatItUpDamageBuffModel, ProjectileBehaviorModel)

    class HeatItUpDamageMutator final : public BehaviorMutator {
    public:
        DEFINITION(HeatItUpDamageMutator, BehaviorMutator)
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float lifespan;
    int lifespanFrames;
    Text mutatorId;
    bool useTowerPosition;
    Text buffLocsName;
    Text buffIconName;
    MutatorSlot<HeatItUpDamageMutator> mutator;

    HeatItUpDamageMutator& Mutator();
    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

}  // namespace models
