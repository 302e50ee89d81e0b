#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/towers/TowerModel.h"

namespace models {

class AssetPathModel;
class DamageOverTimeModel;
class FilterInvisibleModel;
class FilterModel;
class QuorbBehaviorModel;
class TowerFilterModel;

// ---- zones that act on units ----------------------------------------------------------------------------------------

class SlowQuorbsZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(SlowQuorbsZoneModel, TowerBehaviorModel)

    class Mutator final : public BehaviorMutator {
    public:
        DEFINITION(Mutator, BehaviorMutator)
        float speedScale;
        float speedChange;
        bool Mutate(const Model& baseModel, Model& model) override;
        float Strength() const override { return -speedScale; }
    };

    float zoneRadius;
    Text mutationId;
    bool isUnique;
    Array<FilterModel> filters;  // every one must accept a unit
    float speedScale;
    float speedChange;            // added to the scaled speed
    bool bindRadiusToTowerRange;  // then the radius is the tower's range + radiusOffset
    float radiusOffset;
    MutatorSlot<Mutator> _mutator;

    Mutator& GetMutator();
    void BuildMutator() { GetMutator(); }
};

// Units have these behaviours while they are in the zone.
class AddBehaviorToQuorbInZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(AddBehaviorToQuorbInZoneModel, TowerBehaviorModel)

    class AddBehaviorToQuorbMutator final : public BehaviorMutator {
    public:
        DEFINITION(AddBehaviorToQuorbMutator, BehaviorMutator)
        Dictionary<AssetPathModel> overlays;
        Array<QuorbBehaviorModel> behaviors;
        Text mutationId;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    float zoneRadius;
    Text mutationId;
    bool isUnique;
    Array<QuorbBehaviorModel> behaviors;
    Array<FilterModel> filters;
    Dictionary<AssetPathModel> overlays;
    int overlayLayer;  // without effect: the overlay always lies on layer 1
    MutatorSlot<AddBehaviorToQuorbMutator> _mutator;

    AddBehaviorToQuorbMutator& GetMutator();
    void BuildMutator() { GetMutator(); }
};

class DamageOverTimeZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(DamageOverTimeZoneModel, TowerBehaviorModel)
    Ref<DamageOverTimeModel> behaviorModel;
    float range;
    bool isGlobal;
    bool filterInvisible;     // spares units with camouflage
    bool onlyAffectOnscreen;  // without effect
    Text mutatorId;           // empty: the name of this definition
};

// The tower's helicopter holds up the first carrier that comes towards it.
class RozuShoveZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(RozuShoveZoneModel, TowerBehaviorModel)
    float range;
    float rozuPushSpeedScaleCap;  // factors of its speed
    float rirPushSpeedScaleCap;
    float viziPushSpeedScaleCap;
    Ref<FilterInvisibleModel> filterInvisibleModel;
};

// Layers that units lose here go into the store of the necromancers.
class NecromancerZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(NecromancerZoneModel, TowerBehaviorModel)
    float zoneRange;
};

// ---- zones that earn cash -------------------------------------------------------------------------------------------

// Towers around sell for more. Of several zones the best counts.
class SellIncreaseZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(SellIncreaseZoneModel, TowerBehaviorModel)
    Array<TowerFilterModel> filters;
    float sellMultiplier;  // the share that is added
    Text stackName;        // without effect
};

// Units pay more here.
class BonusCashZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(BonusCashZoneModel, TowerBehaviorModel)
    float multiplier;  // of what they pay; two zones of 1.5 make 2
    Text stackName;    // without effect, as the next two
    Text groupName;
    int stackLimit;
};

// Without effect.
class MelonBonusCashZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(MelonBonusCashZoneModel, TowerBehaviorModel)
    float multiplier;
};

// Towers around sell for more. Several zones add up.
class CashbackZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(CashbackZoneModel, TowerBehaviorModel)
    float cashbackZoneMultiplier;  // the share that is added
    float cashbackMaxPercent;      // no tower sells for a higher share than this
    Text groupName;                // of the zones of a group the lowest cashbackMaxPercent counts
};

// Draws cash that lies around to the tower and collects it.
class CollectCashZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(CollectCashZoneModel, TowerBehaviorModel)
    float attractRange;
    float collectRange;
    float speed;         // without effect
    Text towerFilter;    // leaves what towers of this baseId dropped; empty: takes everything
    bool useTowerRange;  // instead of attractRange
};

}  // namespace models
