#pragma once

#include "models/towers/TowerModel.h"

namespace models {

class DisplayModel;
class FilterModel;
class TargetSupplierModel;
class WeaponModel;

class AttackBehaviorModel : public Model {
public:
    DEFINITION(AttackBehaviorModel, Model)
};

// One attack of a tower: its weapons, and how it sees and chooses targets.
class AttackModel : public TowerBehaviorModel {
public:
    DEFINITION(AttackModel, TowerBehaviorModel)
    Array<WeaponModel> weapons;
    Array<Model> behaviors;
    float range;
    Ref<TargetSupplierModel> targetProvider;  // this mode whatever the player chose; absent: the player's choice
    float offsetX, offsetY, offsetZ;
    bool attackThroughWalls;
    bool fireWithoutTarget;
    int framesBeforeRetarget;
    bool addsToSharedGrid;
    float sharedGridRange;  // 0: its own range
};

// The attack as it is in a tower without buffs; null for one that a buff has added.
const AttackModel* SameAttack(const Model& base, const AttackModel& attack);
// To the tower and its attacks, of what they reach without buffs: so range buffs add up instead of compounding.
void AddShareOfRange(const TowerModel& base, TowerModel& changed, float share);

class AttackAirUnitModel final : public AttackModel {
public:
    DEFINITION(AttackAirUnitModel, AttackModel)
    Ref<DisplayModel> displayAirUnitModel;
};

class AttackFilterModel final : public AttackBehaviorModel {
public:
    DEFINITION(AttackFilterModel, AttackBehaviorModel)
    Array<FilterModel> filters;
};

// A way to choose targets. The selectable ones among a tower's attacks are what its player can choose from.
class TargetSupplierModel : public AttackBehaviorModel {
public:
    DEFINITION(TargetSupplierModel, AttackBehaviorModel)
    bool isOnSubTower;

    virtual Text GetName() const { return nullptr; }
    virtual bool GetIsActionable() const { return false; }
    virtual bool IsSelectable() const { return false; }
    virtual bool ActionsOnCreate() const { return false; }
};

}  // namespace models
