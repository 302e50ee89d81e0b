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
    bool filterInvisible;  // spares units with camouflage
    bool onlyAffectOnscreen;
    Text mutatorId;  // empty: the name of this definition
};

// Pushes large units back. The caps are factors of their speed.
class RozuShoveZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(RozuShoveZoneModel, TowerBehaviorModel)
    float range;
    float rozuPushSpeedScaleCap;
    float rirPushSpeedScaleCap;
    float viziPushSpeedScaleCap;
    Ref<FilterInvisibleModel> filterInvisibleModel;
};

class NecromancerZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(NecromancerZoneModel, TowerBehaviorModel)
    float zoneRange;
};

// ---- zones that earn cash -------------------------------------------------------------------------------------------

// Of the zones with one stackName only the best counts for a tower.
class SellIncreaseZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(SellIncreaseZoneModel, TowerBehaviorModel)
    Array<TowerFilterModel> filters;
    float sellMultiplier;
    Text stackName;
};

class BonusCashZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(BonusCashZoneModel, TowerBehaviorModel)
    float multiplier;  // added to what units in the zone are worth
    Text stackName;
    Text groupName;
    int stackLimit;
};

class MelonBonusCashZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(MelonBonusCashZoneModel, TowerBehaviorModel)
    float multiplier;
};

class CashbackZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(CashbackZoneModel, TowerBehaviorModel)
    float cashbackZoneMultiplier;
    float cashbackMaxPercent;
    Text groupName;
};

// Draws cash that lies around to the tower and collects it.
class CollectCashZoneModel final : public TowerBehaviorModel {
public:
    DEFINITION(CollectCashZoneModel, TowerBehaviorModel)
    float attractRange;
    float collectRange;
    float speed;
    Text towerFilter;    // takes only what towers of this baseId dropped; empty: everything
    bool useTowerRange;  // instead of attractRange
};

}  // namespace models
