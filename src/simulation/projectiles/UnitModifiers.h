/*
 * Declares projectile behaviors that each name their base and their model through RUNS. All of
 * them except AcidPool act on a unit through an override of Collide, which gets the unit by
 * reference and can therefore change it in place. Most declare no fields of their own, so they
 * keep nothing from one hit to the next here. AcidPool has no Collide and declares Process
 * instead, with its progress held in two fields.
 */
#pragma once

#include "models/projectiles/FlightModels.h"
#include "models/projectiles/ProjectileEffectModels.h"
#include "models/projectiles/QuorbChangeModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/projectiles/WorthModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

// Hits that change what a unit is.
namespace simulation {

class Damage;
// A forward declaration is enough because this header holds Filter by pointer only; code that
// calls into a filter needs the full type.
class Filter;

// ---- for a while ----------------------------------------------------------------------------------------------------

class AddBehaviorToQuorb final : public ProjectileBehavior {
public:
    RUNS(AddBehaviorToQuorb, ProjectileBehavior, AddBehaviorToQuorbModel)
    void Collide(Quorb& unit) override;
    // Unlike Collide, this method and OnUpdatedModel carry no override, so the compiler's override
    // check does not cover a change to their signatures.
    void OnInitialise();
    void OnUpdatedModel();

private:
    // Private, so the filters are built from inside this class and not by whoever reports a hit.
    void CreateFilters();
    Filter* quorbFilter_ = nullptr;  // stays when the definition changes
    // Starts empty and is kept apart from quorbFilter_, which has to survive a change of
    // definition.
    SizedList<Filter*> quorbFilters_;
};

class AddDamageImmunityToQuorb final : public ProjectileBehavior {
public:
    RUNS(AddDamageImmunityToQuorb, ProjectileBehavior, AddDamageImmunityToQuorbModel)
    void Collide(Quorb& unit) override;
    void OnInitialise();

private:
    // Null in a new behavior, so a read must come after it is set or allow for null.
    Filter* quorbFilter_ = nullptr;
};

class AddTagToQuorb final : public ProjectileBehavior {
public:
    RUNS(AddTagToQuorb, ProjectileBehavior, AddTagToQuorbModel)
    void Collide(Quorb& unit) override;
};

class DistributeToChildrenQuorbModifier final : public ProjectileBehavior {
public:
    RUNS(DistributeToChildrenQuorbModifier, ProjectileBehavior, DistributeToChildrenQuorbModifierModel)
    void Collide(Quorb& unit) override;
};

class DistributeToChildrenSet final : public ProjectileBehavior {
public:
    RUNS(DistributeToChildrenSet, ProjectileBehavior, DistributeToChildrenSetModel)
    void Collide(Quorb& unit) override;
};

class IncreaseQuorbWorth final : public ProjectileBehavior {
public:
    RUNS(IncreaseQuorbWorth, ProjectileBehavior, IncreaseQuorbWorthModel)
    void Collide(Quorb& unit) override;
    void OnInitialise();

private:
    // Belongs to one instance, so setting it for one shot leaves the behavior on another shot
    // untouched.
    Filter* quorbFilter_ = nullptr;
};

// Declares no filter and no OnInitialise, unlike IncreaseQuorbWorth, so it has no setup of its own
// to keep in step with Collide.
class IncreaseQuorbWorthWithTier final : public ProjectileBehavior {
public:
    RUNS(IncreaseQuorbWorthWithTier, ProjectileBehavior, IncreaseQuorbWorthWithTierModel)
    void Collide(Quorb& unit) override;
};

class ModifyQuorbImmunity final : public ProjectileBehavior {
public:
    RUNS(ModifyQuorbImmunity, ProjectileBehavior, ModifyQuorbImmunityModel)
    void Collide(Quorb& unit) override;
};

class RemoveDamageTypeModifier final : public ProjectileBehavior {
public:
    RUNS(RemoveDamageTypeModifier, ProjectileBehavior, RemoveDamageTypeModifierModel)
    void Collide(Quorb& unit) override;
};

class StripChildren final : public ProjectileBehavior {
public:
    RUNS(StripChildren, ProjectileBehavior, StripChildrenModel)
    void Collide(Quorb& unit) override;
};

// The unit vanishes, and comes back later from where the shot was fired.
class DelayQuorbChildrenSpawning final : public ProjectileBehavior {
public:
    RUNS(DelayQuorbChildrenSpawning, ProjectileBehavior, DelayQuorbChildrenSpawningModel)
    void Collide(Quorb& unit) override;
};

// ---- at once --------------------------------------------------------------------------------------------------------

class RemoveQuorbModifiers final : public ProjectileBehavior {
public:
    RUNS(RemoveQuorbModifiers, ProjectileBehavior, RemoveQuorbModifiersModel)
    void Collide(Quorb& unit) override;

private:
    // Const keeps the check from changing this behavior, but the unit arrives by non-const
    // reference, so the compiler does not stop it from changing the unit.
    bool IsMeant(Quorb& unit) const;
};

// Wears a unit down to its last layer.
class MorphQuorb final : public ProjectileBehavior {
public:
    RUNS(MorphQuorb, ProjectileBehavior, MorphQuorbModel)
    void Collide(Quorb& unit) override;
};

class RefreshMutatorsOnQuorb final : public ProjectileBehavior {
public:
    RUNS(RefreshMutatorsOnQuorb, ProjectileBehavior, RefreshMutatorsOnQuorbModel)
    void Collide(Quorb& unit) override;
};

class RemoveMutatorsFromQuorb final : public ProjectileBehavior {
public:
    RUNS(RemoveMutatorsFromQuorb, ProjectileBehavior, RemoveMutatorsFromQuorbModel)
    void Collide(Quorb& unit) override;
};

class BigSqueezeFortifiedEffect final : public ProjectileBehavior {
public:
    RUNS(BigSqueezeFortifiedEffect, ProjectileBehavior, BigSqueezeFortifiedEffectModel)
    void Collide(Quorb& unit) override;
    void State(MatchState& state);

private:
    // Starts false in each new instance, so a finished effect on one shot does not mark another as
    // finished.
    bool isDone_ = false;
};

// A shot that hits nothing becomes a pool.
class AcidPool final : public ProjectileBehavior {
public:
    RUNS(AcidPool, ProjectileBehavior, AcidPoolModel)
    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    int lifespanFrames_ = 0;
    // Kept beside the frame count because a count of 0 is also the starting value and could not
    // tell the two situations apart.
    bool createdAcidPool_ = false;
};

}  // namespace simulation
