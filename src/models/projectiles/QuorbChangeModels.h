#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {

class AssetPathModel;
class DestroyOnDegradeModel;
class DisplayModel;
class EmissionModel;

// What a hit makes of a unit, for a time or for good.

class ModifyQuorbImmunityModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ModifyQuorbImmunityModel, ProjectileBehaviorModel)

    class ModifyQuorbImmunityMutator final : public BehaviorMutator {
    public:
        DEFINITION(ModifyQuorbImmunityMutator, BehaviorMutator)
        Text damageType;
        float percent;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text damageType;
    float percent;  // of the damage that units immune to it take
    float lifespan;
    Text mutationId;
    int lifespanFrames;
    MutatorSlot<ModifyQuorbImmunityMutator> mutator;

    ModifyQuorbImmunityMutator& Mutator();
    void BuildMutator() { Mutator(); }
};

// Takes immunities away for a while.
class RemoveDamageTypeModifierModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RemoveDamageTypeModifierModel, ProjectileBehaviorModel)

    class RemoveDamageTypeModifierMutator final : public BehaviorMutator {
    public:
        DEFINITION(RemoveDamageTypeModifierMutator, BehaviorMutator)
        Text type;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text type;  // part of a damage type's name
    float lifespan;
    int lifespanFrames;
    int layers;
    Text mutationId;
    MutatorSlot<RemoveDamageTypeModifierMutator> mutator;

    RemoveDamageTypeModifierMutator& Mutator();
    void BuildMutator() { Mutator(); }
};

// Nothing comes out of the unit when it is popped.
class StripChildrenModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(StripChildrenModel, ProjectileBehaviorModel)

    class StripChildrenMutator final : public BehaviorMutator {
    public:
        DEFINITION(StripChildrenMutator, BehaviorMutator)
        const StripChildrenModel* stripChildrenModel;  // the definition that made it
        Ref<DestroyOnDegradeModel> destroyOnDegradeModel;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Dictionary<AssetPathModel> overlays;
    int overlayLayer;
    MutatorSlot<StripChildrenMutator> mutator;
    Ref<DestroyOnDegradeModel> destroyOnDegradeModel;  // one for all stripped units
    Ref<DisplayModel> displayModel;

    StripChildrenMutator& Mutator();
    void Built();
};

// Blows units back along the track.
class WindModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(WindModel, ProjectileBehaviorModel)

    class AddBehaviorToQuorbMutator final : public BehaviorMutator {
    public:
        DEFINITION(AddBehaviorToQuorbMutator, BehaviorMutator)
        float distanceMin, distanceMax;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float distanceMin, distanceMax;  // above 99999: to the start of the track
    float chance;                    // 0 to 1
    bool affectRozu;
    MutatorSlot<AddBehaviorToQuorbMutator> mutator;

    AddBehaviorToQuorbMutator& Mutator();
    void BuildMutator() { Mutator(); }
};

// Gives a unit one more tag, which is the mutator's id. It has no definition that owns it.
class TagMutator final : public BehaviorMutator {
public:
    DEFINITION(TagMutator, BehaviorMutator)
    static Ref<TagMutator> For(Text tag);
    bool Mutate(const Model& baseModel, Model& model) override;
};

// Units lose what makes them special.
class RemoveQuorbModifiersModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RemoveQuorbModifiersModel, ProjectileBehaviorModel)
    bool cleanseRegen, cleanseCamo, cleanseLead, cleanseFortified;  // pops the lead layer
    bool cleanseOnlyIfDamaged;
    Array<Text> quorbTagExcludeList;  // units with any of these tags are left alone
    bool hasBeenModded;               // a modifier of the game mode filled the lists below
    List<Text> whitelistTagModFilter;
    List<Text> blacklistTagModFilter;

    void StartValues();
    void FixedValues() { collisionPass = -1; }
};

// Takes status effects off.
class RemoveMutatorsFromQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RemoveMutatorsFromQuorbModel, ProjectileBehaviorModel)
    Text key;         // part of their ids
    Text mutatorIds;  // separated by commas
    Array<Text> mutatorIdList;

    void Built();
};

// Status effects that the unit has begin anew.
class RefreshMutatorsOnQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RefreshMutatorsOnQuorbModel, ProjectileBehaviorModel)
    Text mutatorId;  // separated by commas, as is mutatorKey
    Array<Text> mutatorIds;
    Text mutatorKey;  // parts of ids
    Array<Text> mutatorKeys;

    void FixedValues() { collisionPass = -1; }
    void Built();
};

// The unit becomes the last that can come out of it.
class MorphQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(MorphQuorbModel, ProjectileBehaviorModel)
    Text quorbId;  // without effect
};

// Without effect.
class GrabQuorbModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(GrabQuorbModel, ProjectileBehaviorModel)
    float grabDuration;
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
};

// Moves units back along the track at once.
class PushBackModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(PushBackModel, ProjectileBehaviorModel)
    float pushAmount;
    Text tag;  // of the units to push; none or empty for all
};

}  // namespace models
