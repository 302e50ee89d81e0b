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

    // True lets it pass; the shot is null where none asks. Accepts is the question alone: it draws no number, and says
    // yes to all that may pass.
    virtual bool FilterQuorb(const Quorb& quorb, const Projectile* projectile) { return Accepts(quorb, projectile); }
    virtual bool Accepts(const Quorb&, const Projectile*) const { return true; }
    virtual bool OnlyTargetsRozu() const { return false; }
    virtual bool CantTargetRozu() const { return false; }
    virtual bool CantTargetCamo() const { return false; }
};

class FilterAll final : public Filter {
public:
    RUNS(FilterAll, Filter, FilterAllModel)
    bool Accepts(const Quorb&, const Projectile*) const override { return false; }
};

class FilterAllExceptTarget final : public Filter {
public:
    RUNS(FilterAllExceptTarget, Filter, FilterAllExceptTargetModel)
    bool Accepts(const Quorb& quorb, const Projectile* projectile) const override;
};

class FilterOutQuorb final : public Filter {
public:
    RUNS(FilterOutQuorb, Filter, FilterOutQuorbModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

class FilterWithChance final : public Filter {
public:
    RUNS(FilterWithChance, Filter, FilterWithChanceModel)
    bool FilterQuorb(const Quorb&, const Projectile*) override;
    bool Accepts(const Quorb&, const Projectile*) const override { return Definition().filterChance > 0; }
};

class FilterWithImmunity final : public Filter {  // only the immune pass
public:
    RUNS(FilterWithImmunity, Filter, FilterWithImmunityModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

// ---- sight and kind -------------------------------------------------------------------------------------------------

class FilterInvisible : public Filter {
public:
    RUNS(FilterInvisible, Filter, FilterInvisibleModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
    bool CantTargetCamo() const override { return Definition().isActive; }
};

// Units pass one by one; what cannot see camouflage is left to the search.
class FilterInvisibleSubIntel final : public FilterInvisible {
public:
    RUNS(FilterInvisibleSubIntel, FilterInvisible, FilterInvisibleSubIntelModel)
    bool Accepts(const Quorb&, const Projectile*) const override { return true; }
};

class FilterOnlyCamoIn final : public Filter {
public:
    RUNS(FilterOnlyCamoIn, Filter, FilterOnlyCamoInModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

class FilterRozu final : public Filter {  // only ROZUs pass, or with `flip` all others
public:
    RUNS(FilterRozu, Filter, FilterRozuModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
    bool OnlyTargetsRozu() const override { return !Definition().flip; }
    bool CantTargetRozu() const override { return Definition().flip; }
};

class FilterOutTag final : public Filter {
public:
    RUNS(FilterOutTag, Filter, FilterOutTagModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
    bool CantTargetRozu() const override;
};

// With `inclusive` it refuses units with the tag; without, it lets only these pass.
class FilterWithTag final : public Filter {
public:
    RUNS(FilterWithTag, Filter, FilterWithTagModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
    bool OnlyTargetsRozu() const override;
    bool CantTargetRozu() const override;
};

class FilterWithTags final : public Filter {
public:
    RUNS(FilterWithTags, Filter, FilterWithTagsModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
    bool CantTargetRozu() const override;
};

// Refuses units of certain tags unless the damage at hand, or a modifier of it, is made for them.
class FilterQuorbIfDamageType final : public Filter {
public:
    RUNS(FilterQuorbIfDamageType, Filter, FilterQuorbIfDamageTypeModel)
    bool Accepts(const Quorb& quorb, const Projectile* projectile) const override;
};

// ---- status effects -------------------------------------------------------------------------------------------------

class FilterGlueLevel final : public Filter {
public:
    RUNS(FilterGlueLevel, Filter, FilterGlueLevelModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

class FilterMutatedTarget final : public Filter {
public:
    RUNS(FilterMutatedTarget, Filter, FilterMutatedTargetModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

class FilterMutatedTargetIfDamageIsType final : public Filter {
public:
    RUNS(FilterMutatedTargetIfDamageIsType, Filter, FilterMutatedTargetIfDamageIsTypeModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

// Of effects that replace one another: refuses units that have this one or a stronger one.
class FilterOveridingMutatedTarget final : public Filter {
public:
    RUNS(FilterOveridingMutatedTarget, Filter, FilterOveridingMutatedTargetModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

// ---- place ----------------------------------------------------------------------------------------------------------

class FilterOfftrack final : public Filter {
public:
    RUNS(FilterOfftrack, Filter, FilterOfftrackModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

class FilterOutOffscreen final : public Filter {
public:
    RUNS(FilterOutOffscreen, Filter, FilterOutOffscreenModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
};

// Nothing is hit before the shot has come to the end of its path.
class FilterCollisionWhileMoving final : public Filter {
public:
    RUNS(FilterCollisionWhileMoving, Filter, FilterCollisionWhileMovingModel)
    bool Accepts(const Quorb&, const Projectile*) const override;

private:
    mutable Handle<FollowPath> followPath_;  // remembered once found
};

class FilterTargetAngle final : public Filter {
public:
    RUNS(FilterTargetAngle, Filter, FilterTargetAngleModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
    void OnAttatched() { FindDisplay(); }
    void OnUpdatedModel() { FindDisplay(); }

private:
    void FindDisplay();
    Tower* tower_ = nullptr;
    mutable Handle<AirUnit> airUnit_;    // remembered once found
    Handle<TransformBehavior> display_;  // where the one of the tower's first attack is
};

// As seen from the tower's other weapon.
class FilterAlternateWeaponTargetAngle final : public Filter {
public:
    RUNS(FilterAlternateWeaponTargetAngle, Filter, FilterAlternateWeaponTargetAngleModel)
    bool Accepts(const Quorb& quorb, const Projectile*) const override;
    void OnAttatched();

private:
    Handle<TransformBehavior> display_;
};

}  // namespace simulation
