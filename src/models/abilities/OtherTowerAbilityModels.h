#pragma once

#include "models/abilities/AbilityModel.h"
#include "models/core/BehaviorMutator.h"

// What abilities do to other towers: those around, or the one that the player picks.
namespace models {

class CreateEffectAfterTimeModel;
class DisplayModel;
class EffectModel;
class EjectEffectModel;
class ProjectileBehaviorModel;
class SoundModel;

// ---- towers around --------------------------------------------------------------------------------------------------

// More damage for the closest towers, and more layers for what freezes or glues.
class ActivateTowerDamageSupportModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ActivateTowerDamageSupportModel, AbilityBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        int damageIncrease;
        bool Mutate(const Model& baseModel, Model& model) override;
        float Strength() const override { return static_cast<float>(damageIncrease); }
    };

    float range;
    int damageIncrease;
    int maxNumTowersModified;  // below 1: no limit
    Text mutatorId;
    bool isUnique;
    float lifespan;
    int lifespanFrames;
    bool affectThisTower;
    MutatorSlot<Mutator> _mutator;

    Mutator& GetMutator();
};

// The same as a zone that stays for a while.
class ActivateTowerDamageSupportZoneModel final : public AbilityBehaviorBuffModel {
public:
    DEFINITION(ActivateTowerDamageSupportZoneModel, AbilityBehaviorBuffModel)
    float range;  // 1e9 and more: everywhere
    float damageIncrease;
    float numTowersModified;  // counted by the match, for all towers that share this definition
    float maxNumTowersModified;
    Text mutatorId;
    bool isUnique;
    bool canEffectThisTower;
    float lifespan;
    float lifespanFrames;
    Ref<DisplayModel> displayModel;  // on every buffed tower

    void FixedValues();
    void Built();
};

// One more behaviour for the shots of the towers in a zone.
class AddProjectileBehaviorToTowersInZoneModel final : public AbilityBehaviorModel {
public:
    DEFINITION(AddProjectileBehaviorToTowersInZoneModel, AbilityBehaviorModel)
    Ref<ProjectileBehaviorModel> behavior;
    float range;
    float numTowersModified;  // counted by the match, for all towers that share this definition
    float maxNumTowersModified;
    Text mutatorId;
    bool isUnique;
    bool canEffectThisTower;
    float lifespan;
    float lifespanFrames;

    void Built();
};

// All artillery has its abilities back at once.
class ArtilleryCommandModel final : public AbilityBehaviorModel {
public:
    DEFINITION(ArtilleryCommandModel, AbilityBehaviorModel)
    bool givesBuff;  // it also does twice the damage, with twice the pierce, for buffFrames ticks
    int buffFrames;
    Ref<EffectModel> otherTowerEffectModel;
};

// More damage for the closest towers, and behaviours that last twice as long as that.
class BiohackModel final : public AbilityBehaviorModel {
public:
    DEFINITION(BiohackModel, AbilityBehaviorModel)

    class BiohackDamageMutator final : public models::BehaviorMutator {
    public:
        DEFINITION(BiohackDamageMutator, models::BehaviorMutator)
        float increase;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    class Mutator final : public models::BehaviorMutator {
    public:
        DEFINITION(Mutator, models::BehaviorMutator)
        Array<TowerBehaviorModel> behaviors;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float lifespan;
    int lifespanFrames;
    float damageIncrease;
    int affectedCount;
    Array<TowerBehaviorModel> behaviors;
    Array<Text> filterTowers;  // base ids that are left out
    Ref<EffectModel> effectModel;
    MutatorSlot<BiohackDamageMutator> damageMutator;
    MutatorSlot<Mutator> behaviorMutator;

    BiohackDamageMutator& GetDamageMutator();
    Mutator& GetBehaviorMutator();
};

// Gathers weaker towers of its own kind, and makes them all shoot alike.
class VezadoFanClubModel final : public AbilityBehaviorModel {
public:
    DEFINITION(VezadoFanClubModel, AbilityBehaviorModel)
    float lifespan;
    int lifespanFrames;
    int maxTier;     // of those who join
    int towerCount;  // at most
    float range;
    float reloadModifier;
    Text damageType;  // these three change nothing when empty
    Text display;     // of the shots
    Text towerDisplay;
    Text originDisplay;       // of the shots of the ability's own tower
    Text towerOriginDisplay;  // of a member of that tower's tier
    Text effectId;            // shown by displayModel, leaderDisplayModel and otherDisplayModel
    Text effectLeaderId;
    Text effectOnOtherId;
    float bonusPierce;
    float projectileRadius;
    int bonusDamage;
    Ref<EffectModel> effectModel;  // at the end
    Ref<EjectEffectModel> handBlurEjectEffectModel;
    float ejectX, ejectY, ejectZ;
    Ref<DisplayModel> otherDisplayModel;
    Ref<DisplayModel> displayModel;
    Ref<DisplayModel> leaderDisplayModel;
    Ref<CreateEffectAfterTimeModel> endDisplayModel;
    Text ignoreWithMutators;  // a comma list: towers with one of these mutators do not join
    Array<Text> ignoreWithMutatorsList;

    void Built();
};

// Turns towers into other ones for a while.
class MorphTowerModel final : public AbilityBehaviorModel {
public:
    DEFINITION(MorphTowerModel, AbilityBehaviorModel)

    class MorphMutator final : public BehaviorMutator {
    public:
        DEFINITION(MorphMutator, BehaviorMutator)
        Ref<TowerModel> newTowerModel;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    bool isUnique;
    int priority;
    Text mutatorId;
    bool mutateAll;                       // others too
    bool mutateSelf;                      // its own tower too
    Ref<TowerModel> towerModel;           // of the ability's own tower
    Ref<TowerModel> secondaryTowerModel;  // of all others
    Ref<EffectModel> effectModel;
    Ref<EffectModel> effectOnTransitionBackModel;
    int maxTier;  // of the others
    float maxCost;
    int maxTowers;
    Text affectList;  // a comma list of base ids
    bool resetOnDefeatScreen;
    Text ignoreWithMutators;  // a comma list
    Array<Text> ignoreWithMutatorsList;
    float lifespan;  // seconds; SetLifespan keeps the ticks in step
    int lifespanFrames;
    Ref<MorphMutator> morthTowerSelf;
    Ref<MorphMutator> morthTowerNotSelf;

    void SetLifespan(float seconds);
    void Built();
};

// ---- the tower that the player picks --------------------------------------------------------------------------------

class OverclockModel final : public AbilityBehaviorModel {
public:
    DEFINITION(OverclockModel, AbilityBehaviorModel)

    class OverclockMutator final : public BehaviorMutator {
    public:
        DEFINITION(OverclockMutator, BehaviorMutator)
        const OverclockModel* overclockModel;  // the definition that made it
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int lifespanFrames;
    float rateModifier;          // below 1 fires faster
    float villageRangeModifier;  // for villages, which don't fire
    Text mutatorId;
    int maxStacks;
    Text selectionObjectPath;  // marks the towers to pick from
    Text activateSound;
    Text confirmSound;
    Text buffDisplayPath;
    Ref<EffectModel> initialEffect;
    Ref<DisplayModel> buffDisplayModel;
    Text buffLocsName;
    Text buffIconName;
    int smallDurationReductionCash;  // the time of a tower worth so much is multiplied by this:
    float smallDurationReductionScale;
    int largeDurationReductionCash;  // and that of a tower worth so much by this:
    float largeDurationReductionScale;
    MutatorSlot<OverclockMutator> mutator;

    OverclockMutator& Mutator();
    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

// What each overclocking leaves for good.
class OverclockPermanentModel final : public AbilityBehaviorModel {
public:
    DEFINITION(OverclockPermanentModel, AbilityBehaviorModel)

    class OverclockPermanentMutator final : public BehaviorMutator {
    public:
        DEFINITION(OverclockPermanentMutator, BehaviorMutator)
        float rateModifier;
        float villageRangeModifier;
        int stacks;
        bool Mutate(const Model& baseModel, Model& model) override;
        int StackCount() const override { return stacks; }
    };

    float rateModifier;  // of one stack
    float villageRangeModifier;
    Text mutatorId;
    int maxStacks;
    Text buffLocsName;
    Text buffIconName;
    Ref<MutatorTable> mutatorsByStack;

    Ref<OverclockPermanentMutator> MutatorByStack(int stack);
    BuffIndicatorModel* GetBuffIndicatorModel() const;
    void Built();
};

// Links a tower to a bot, which sets off its abilities.
class TechBotLinkModel final : public AbilityBehaviorModel {
public:
    DEFINITION(TechBotLinkModel, AbilityBehaviorModel)
    Text selectionObjectPath;     // on the linked tower too
    Text isSelectableGameObject;  // without effect
    Text activateSound;
    Text confirmSound;
    Ref<EffectModel> activatedTowerAbilityEffectModel;
    Text lineDisplayPath;  // one dot of the line between them
    float lineDotOffset;   // kept free at both ends
    float lineDotSpacing;
    int activateAnimationState;
    int linkAnimationState;
    int idleAnimationState;
    Ref<EffectModel> travelEffectModel;  // goes along the line
    float travelEffectSpeed;             // a second
};

// The tower's helicopter carries another tower to a new place.
class RedeployModel final : public AbilityBehaviorModel {
public:
    DEFINITION(RedeployModel, AbilityBehaviorModel)
    Text selectionObjectPath;
    Text isSelectableGameObject;  // without effect
    Ref<SoundModel> activateSound;
    Ref<SoundModel> pickupSound;
    Ref<SoundModel> dropOffSound;
};

// Binds a tower to this one, see SoulbindManagerModel.
class SoulbindModel final : public AbilityBehaviorModel {
public:
    DEFINITION(SoulbindModel, AbilityBehaviorModel)
    Text selectionObjectPath;
    Ref<EffectModel> soulbindEffectOnTargetModel;
    Text soulbindEffectOnBoundTargetsId;  // marks those that are bound already
};

}  // namespace models
