#pragma once

#include "models/abilities/AbilityModel.h"
#include "models/core/BehaviorMutator.h"
#include "util/Numbers.h"

// What an ability makes of its own tower for a while. Where there is a SetLifespan, it keeps ticks in step with
// seconds.
namespace models {

class AssetPathModel;
class AttackModel;
class EffectModel;
class ProjectileBehaviorModel;
class ProjectileModel;
class QuorbBehaviorModel;
class TowerMutatorModel;

// ---- stronger shots -------------------------------------------------------------------------------------------------

class TurboModel final : public AbilityBehaviorModel {
public:
    DEFINITION(TurboModel, AbilityBehaviorModel)
    int lifespanFrames;
    float multiplier;  // of the weapons' rates: below 1 fires faster
    Ref<AssetPathModel> projectileDisplay;
    float lifespan;
    int extraDamage;

    void SetLifespan(float seconds) {
        lifespan = seconds;
        lifespanFrames = SecondsToTicks(seconds);
    }
};

class DamageUpModel final : public AbilityBehaviorModel {
public:
    DEFINITION(DamageUpModel, AbilityBehaviorModel)

    class DamageUpMutator final : public BehaviorMutator {
    public:
        DEFINITION(DamageUpMutator, BehaviorMutator)
        Text projectileDisplay;
        int additionalDamage;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int lifespanFrames;
    int additionalDamage;
    Text projectileDisplay;  // absent: the shots are invisible
    MutatorSlot<DamageUpMutator> mutator;

    DamageUpMutator& Mutator();
};

class IncreaseRangeModel final : public AbilityBehaviorModel {
public:
    DEFINITION(IncreaseRangeModel, AbilityBehaviorModel)

    class RangeMutator final : public BehaviorMutator {
    public:
        DEFINITION(RangeMutator, BehaviorMutator)
        float rangeMultiplier;
        float addative;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int lifespanFrames;
    float multiplier;  // of the range, then addative is added
    float addative;
    bool endOnDefeatScreen;
    MutatorSlot<RangeMutator> mutator;

    RangeMutator& Mutator();
};

// Faster fire and more pierce for the other towers.
class CallToArmsModel final : public AbilityBehaviorModel {
public:
    DEFINITION(CallToArmsModel, AbilityBehaviorModel)

    class CallToArmsMutator final : public BehaviorMutator {
    public:
        DEFINITION(CallToArmsMutator, BehaviorMutator)
        float multiplier;
        bool Mutate(const Model& baseModel, Model& model) override;
        float Strength() const override { return multiplier; }
    };

    float multiplier;
    bool useRadius;  // only for those in range
    Text buffLocsName;
    Text buffIconName;
    int lifespanFrames;
    float lifespan;
    MutatorSlot<CallToArmsMutator> _mutator;

    CallToArmsMutator& Mutator();
    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void SetLifespan(float seconds) {
        lifespan = seconds;
        lifespanFrames = SecondsToTicks(seconds);
    }

    void Built();
    void BuildMutator() { Mutator(); }
};

class ChangeDamageTypeModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ChangeDamageTypeModel, AbilityBehaviorModel)
    int lifespanFrames;
    Text damageType;
};

// Another look for the shots that bear the name and the display of projectileModel.
class ChangeProjectileDisplayModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ChangeProjectileDisplayModel, AbilityBehaviorModel)

    class ChangeProjectileDisplayMutator final : public BehaviorMutator {
    public:
        DEFINITION(ChangeProjectileDisplayMutator, BehaviorMutator)
        const ChangeProjectileDisplayModel* changeDamageTypeModel;  // the definition that made it
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float lifespan;
    int lifespanFrames;
    Ref<ProjectileModel> projectileModel;
    Ref<AssetPathModel> displayPath;
    MutatorSlot<ChangeProjectileDisplayMutator> mutator;

    ChangeProjectileDisplayMutator& Mutator();
};

class MutateDamageOnAbilityModel final : public AbilityBehaviorModel {
public:
    DEFINITION(MutateDamageOnAbilityModel, AbilityBehaviorModel)

    class DamageMutator final : public BehaviorMutator {
    public:
        DEFINITION(DamageMutator, BehaviorMutator)
        int damageIncrease;
        Text targetDamageId;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int lifespanFrames;
    int damageIncrease;
    Text targetDamageId;  // how the names of the damages concerned end
    MutatorSlot<DamageMutator> mutator;

    DamageMutator& Mutator();
};

// One more behaviour for the shots that bear the name of projectileModel.
class MutateProjectileOnAbilityModel final : public AbilityBehaviorModel {
public:
    DEFINITION(MutateProjectileOnAbilityModel, AbilityBehaviorModel)

    class ProjectileMutator final : public BehaviorMutator {
    public:
        DEFINITION(ProjectileMutator, BehaviorMutator)
        const MutateProjectileOnAbilityModel* mutateProjectileOnAbilityModel;  // the definition that made it
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int lifespanFrames;
    Ref<ProjectileBehaviorModel> projectileBehaviorModel;
    Text mutatorId;
    Ref<ProjectileModel> projectileModel;
    MutatorSlot<ProjectileMutator> mutator;

    ProjectileMutator& Mutator();
};

class MutateCreateProjectileOnExhaustPierceOnAbilityModel final : public AbilityBehaviorModel {
public:
    DEFINITION(MutateCreateProjectileOnExhaustPierceOnAbilityModel, AbilityBehaviorModel)
    int lifespanFrames;
    int countIncrease;
    Text targetCPOEPId;  // how the names of the definitions concerned end
};

// More damage for weapons that release their shots over time.
class GroundZeroBombBuffModel final : public AbilityBehaviorModel {
public:
    DEFINITION(GroundZeroBombBuffModel, AbilityBehaviorModel)

    class GroundZeroBuffMutator final : public BehaviorMutator {
    public:
        DEFINITION(GroundZeroBuffMutator, BehaviorMutator)
        int increase;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Ref<TowerMutatorModel> towerMutatorModel;  // without effect
    int damageIncrease;
    float lifespan;
    int lifespanFrames;
    MutatorSlot<GroundZeroBuffMutator> _mutator;

    GroundZeroBuffMutator& Mutator();
    void BuildMutator() { Mutator(); }
};

// Without effect.
class ActivateMutatorModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ActivateMutatorModel, AbilityBehaviorModel)
    Ref<TowerMutatorModel> towerMutatorModel;
};

// ---- looks and protection -------------------------------------------------------------------------------------------

class SwitchDisplayModel final : public AbilityBehaviorModel {
public:
    DEFINITION(SwitchDisplayModel, AbilityBehaviorModel)
    float lifespan;
    int lifespanFrames;
    Text display;
    bool excludeSubTowers;  // not for towers that this one has made
    Ref<EffectModel> createEffectOnSwitchBackModel;
    bool resetOnDefeatScreen;

    void SetLifespan(float seconds) {
        lifespan = seconds;
        lifespanFrames = SecondsToTicks(seconds);
    }
};

// The player loses no lives.
class ImmunityModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ImmunityModel, AbilityBehaviorModel)
    float lifespan;
    int lifespanFrames;
    Ref<EffectModel> effectModel;
};

// ---- other attacks --------------------------------------------------------------------------------------------------

// The tower has no attacks for a while.
class MutateRemoveAllAttacksOnAbilityActivateModel final : public AbilityBehaviorModel {
public:
    DEFINITION(MutateRemoveAllAttacksOnAbilityActivateModel, AbilityBehaviorModel)
    float lifespan;
    int lifespanFrames;

    void SetLifespan(float seconds) {
        lifespan = seconds;
        lifespanFrames = SecondsToTicks(seconds);
    }
};

// Attacks that only the ability has.
class ActivateAttackModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ActivateAttackModel, AbilityBehaviorModel)
    float lifespan;
    int lifespanFrames;
    Array<AttackModel> attacks;
    bool processOnActivate;  // every weapon fires at once
    bool cancelIfNoTargets;  // then the ability cannot be used
    bool turnOffExisting;    // the tower's others rest meanwhile
    bool endOnRoundEnd;
    bool endOnDefeatScreen;

    void SetLifespan(float seconds) {
        lifespan = seconds;
        lifespanFrames = SecondsToTicks(seconds);
    }
};

// One attack at the first activation, the other at the next, in turn. They are found by their names, so the build
// renames both.
class ActivateAttackSwitchModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ActivateAttackSwitchModel, AbilityBehaviorModel)
    int lifespanFrames;
    Ref<AttackModel> firstAttack;
    Ref<AttackModel> secondAttack;
    bool processOnActivate;

    void Built();
};

// While the attack of the ability goes on, the tower's others rest.
class PauseAllOtherAttacksModel final : public AbilityBehaviorModel {
public:
    DEFINITION(PauseAllOtherAttacksModel, AbilityBehaviorModel)
    float lifespan;
    int lifespanFrames;
    bool endOnRoundEnd;
    bool endOnDefeatScreen;

    void SetLifespan(float seconds) {
        lifespan = seconds;
        lifespanFrames = SecondsToTicks(seconds);
    }
};

// The round does not end meanwhile.
class PauseEndOfRoundModel final : public AbilityBehaviorModel {
public:
    DEFINITION(PauseEndOfRoundModel, AbilityBehaviorModel)
    float lifespan;
    int lifespanFrames;

    void SetLifespan(float seconds) {
        lifespan = seconds;
        lifespanFrames = SecondsToTicks(seconds);
    }
};

// Puts a behaviour on the strongest carriers, wherever they are.
class RozuBarrageModel final : public AbilityBehaviorModel {
public:
    DEFINITION(RozuBarrageModel, AbilityBehaviorModel)

    class AddBehaviorToQuorbMutator final : public BehaviorMutator {
    public:
        DEFINITION(AddBehaviorToQuorbMutator, BehaviorMutator)
        Ref<QuorbBehaviorModel> damageOverTimeModel;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int durationFrames;
    Ref<QuorbBehaviorModel> damageOverTimeModel;
    int targets;
    Text mutatorId;
    Ref<MutatorTable> mutators;  // by tower
    int mutatorVersion;          // for the table

    // The tower's object id, -1 when it is gone.
    Ref<AddBehaviorToQuorbMutator> GetMutatorForTower(int tower);
    void Built();
};

}  // namespace models
