#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/towers/TowerModel.h"

namespace models {

class TargetSupplierModel;
class TowerFilterModel;

// Buffs the towers in a circle around its own, or all of them.
class SupportModel : public TowerBehaviorModel {
public:
    DEFINITION(SupportModel, TowerBehaviorModel)
    Array<TowerFilterModel> filters;  // every one must accept a tower
    bool isGlobal;
    bool isCustomRadius;  // wins over isGlobal
    float customRadius;
    bool appliesToOwningTower;
    bool showBuffIcon;
    Text buffLocsName;
    Text buffIconName;
    int maxStackSize;
    bool onlyShowBuffIfMutated;

    BuffIndicatorModel* GetBuffIndicatorModel() const;

    void StartValues();
    void Built();
};

class PierceSupportModel final : public SupportModel {
public:
    DEFINITION(PierceSupportModel, SupportModel)
    float pierce;  // added to every shot of a buffed tower
    Text mutatorId;
    bool isUnique;
};

// Gives every attack of a buffed tower one more way to choose targets.
class TargetSupplierSupportModel final : public SupportModel {
public:
    DEFINITION(TargetSupplierSupportModel, SupportModel)

    class MutatorTower final : public BehaviorMutator {
    public:
        DEFINITION(MutatorTower, BehaviorMutator)
        const TargetSupplierSupportModel* supportModel;  // the definition that made it
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text mutatorId;
    Ref<TargetSupplierModel> targetSupplier;
    MutatorSlot<MutatorTower> mutator;

    MutatorTower& Mutator();
    void FixedValues() { isGlobal = true; }
    void BuildMutator() { Mutator(); }
};

}  // namespace models
