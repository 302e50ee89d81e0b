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
    Ref<TargetSupplierModel> targetProvider;  // it always aims like this; absent: as the player chose
    float offsetX, offsetY, offsetZ;          // from the tower, and turning with it
    bool attackThroughWalls;                  // obstacles hide nothing from it
    bool fireWithoutTarget;
    int framesBeforeRetarget;  // ticks that it keeps a target at least
    bool addsToSharedGrid;     // what it sees, towers with the "SharedRange" modes see too
    float sharedGridRange;     // how far it sees for them; 0: as far as for itself
};

// The attack as it is in a tower without buffs; null for one that a buff has added.
const AttackModel* SameAttack(const Model& base, const AttackModel& attack);
// Adds this share of the range that the tower and its attacks have without buffs: so several such buffs add up, and do
// not multiply.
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
    bool isOnSubTower;  // offered only by towers that another one has made

    virtual Text GetName() const { return nullptr; }
    virtual bool GetIsActionable() const { return false; }  // asks for a point or the like
    virtual bool IsSelectable() const { return false; }
    virtual bool ActionsOnCreate() const { return false; }  // and does so as soon as the tower stands
};

}  // namespace models
