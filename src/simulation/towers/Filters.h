#pragma once

#include "models/filters/FilterModels.h"
#include "simulation/objects/RootBehavior.h"

namespace simulation {

class AirUnit;
class DamageModifierForTag;
class FollowPath;
class Projectile;
class Quorb;
class Tower;

// Decides whether a unit may be aimed at or hit. An attack, a shot or a zone asks its filters in their order and stops
// at the first that refuses; a property of one of them is a property of the whole list.
class Filter : public RootBehavior {
public:
    SIMULATED(Filter, RootBehavior)

    virtual bool FilterQuorb(Quorb&, Projectile*) {
        return true;
    }  // true lets it pass; the shot is null where none asks
    virtual bool OnlyTargetsRozu() { return false; }
    virtual bool CantTargetRozu() { return false; }
    virtual bool CantTargetCamo() { return false; }
};

class FilterAll final : public Filter {
public:
    RUNS(FilterAll, Filter, FilterAllModel)
    bool FilterQuorb(Quorb&, Projectile*) override { return false; }
};

class FilterAllExceptTarget final : public Filter {
public:
    RUNS(FilterAllExceptTarget, Filter, FilterAllExceptTargetModel)
    bool FilterQuorb(Quorb& quorb, Projectile* projectile) override;
};

class FilterOutQuorb final : public Filter {
public:
    RUNS(FilterOutQuorb, Filter, FilterOutQuorbModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

class FilterWithChance final : public Filter {
public:
    RUNS(FilterWithChance, Filter, FilterWithChanceModel)
    bool FilterQuorb(Quorb&, Projectile*) override;
};

class FilterWithImmunity final : public Filter {  // only the immune pass
public:
    RUNS(FilterWithImmunity, Filter, FilterWithImmunityModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

// ---- sight and kind -------------------------------------------------------------------------------------------------

class FilterInvisible : public Filter {
public:
    RUNS(FilterInvisible, Filter, FilterInvisibleModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
    bool CantTargetCamo() override { return Definition().isActive; }
};

// Units pass one by one; what cannot see camouflage is left to the search.
class FilterInvisibleSubIntel final : public FilterInvisible {
public:
    RUNS(FilterInvisibleSubIntel, FilterInvisible, FilterInvisibleSubIntelModel)
    bool FilterQuorb(Quorb&, Projectile*) override { return true; }
};

class FilterOnlyCamoIn final : public Filter {
public:
    RUNS(FilterOnlyCamoIn, Filter, FilterOnlyCamoInModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

class FilterRozu final : public Filter {  // only ROZUs pass, or with `flip` all others
public:
    RUNS(FilterRozu, Filter, FilterRozuModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
    bool OnlyTargetsRozu() override { return !Definition().flip; }
    bool CantTargetRozu() override { return Definition().flip; }
};

class FilterOutTag final : public Filter {
public:
    RUNS(FilterOutTag, Filter, FilterOutTagModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
    bool CantTargetRozu() override;
};

// With `inclusive` those that match are refused, without it they alone pass.
class FilterWithTag final : public Filter {
public:
    RUNS(FilterWithTag, Filter, FilterWithTagModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
    bool OnlyTargetsRozu() override;
    bool CantTargetRozu() override;
};

class FilterWithTags final : public Filter {
public:
    RUNS(FilterWithTags, Filter, FilterWithTagsModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
    bool CantTargetRozu() override;
};

// Refuses units of certain tags unless the damage at hand, or a modifier of it, is made for them.
class FilterQuorbIfDamageType final : public Filter {
public:
    RUNS(FilterQuorbIfDamageType, Filter, FilterQuorbIfDamageTypeModel)
    bool FilterQuorb(Quorb& quorb, Projectile* projectile) override;
};

// ---- status effects -------------------------------------------------------------------------------------------------

class FilterGlueLevel final : public Filter {
public:
    RUNS(FilterGlueLevel, Filter, FilterGlueLevelModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

class FilterMutatedTarget final : public Filter {
public:
    RUNS(FilterMutatedTarget, Filter, FilterMutatedTargetModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

class FilterMutatedTargetIfDamageIsType final : public Filter {
public:
    RUNS(FilterMutatedTargetIfDamageIsType, Filter, FilterMutatedTargetIfDamageIsTypeModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

// Of effects that replace one another: refuses units that have this one or a stronger one.
class FilterOveridingMutatedTarget final : public Filter {
public:
    RUNS(FilterOveridingMutatedTarget, Filter, FilterOveridingMutatedTargetModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

// ---- place ----------------------------------------------------------------------------------------------------------

class FilterOfftrack final : public Filter {
public:
    RUNS(FilterOfftrack, Filter, FilterOfftrackModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

class FilterOutOffscreen final : public Filter {
public:
    RUNS(FilterOutOffscreen, Filter, FilterOutOffscreenModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
};

// Nothing is hit before the shot has come to the end of its path.
class FilterCollisionWhileMoving final : public Filter {
public:
    RUNS(FilterCollisionWhileMoving, Filter, FilterCollisionWhileMovingModel)
    bool FilterQuorb(Quorb&, Projectile*) override;

private:
    Handle<FollowPath> followPath_;
};

class FilterTargetAngle final : public Filter {
public:
    RUNS(FilterTargetAngle, Filter, FilterTargetAngleModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
    void OnAttatched() { FindDisplay(); }
    void OnUpdatedModel() { FindDisplay(); }

private:
    void FindDisplay();
    Tower* tower_ = nullptr;
    Handle<AirUnit> airUnit_;
    Handle<TransformBehavior> display_;  // where the one of the tower's first attack is
};

// As seen from the tower's other weapon.
class FilterAlternateWeaponTargetAngle final : public Filter {
public:
    RUNS(FilterAlternateWeaponTargetAngle, Filter, FilterAlternateWeaponTargetAngleModel)
    bool FilterQuorb(Quorb& quorb, Projectile*) override;
    void OnAttatched();

private:
    Handle<TransformBehavior> display_;
};

}  // namespace simulation
