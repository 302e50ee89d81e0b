#pragma once

#include "models/projectiles/DamageModifierModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

namespace models {
class QuorbModel;
}

// What hits take from units.
namespace simulation {

class Damage : public ProjectileBehavior {
public:
    RUNS(Damage, ProjectileBehavior, DamageModel)
    void Collide(Quorb& unit) override;

private:
    float Amount(Quorb& unit);
};

// Spares the middle.
class DamageInRingRadius final : public Damage {
public:
    RUNS(DamageInRingRadius, Damage, DamageInRingRadiusModel)
    void Collide(Quorb& unit) override;
};

// At the end of its time a shot spends one budget on the units around it, the most dangerous first.
class DamageStrongestEvenly final : public ProjectileBehavior {
public:
    RUNS(DamageStrongestEvenly, ProjectileBehavior, DamageStrongestEvenlyModel)
    void Expired() override;
};

// ---- what some units take beyond that ---------------------------------------------------------------------------------------------

class DamageModifier : public ProjectileBehavior {
public:
    SIMULATED(DamageModifier, ProjectileBehavior)
    virtual float GetDamageAdditive(const QuorbModel&) { return 0; }
    virtual bool GetMaxDamageOverride() { return false; }  // added whatever the most damage is
};

class DamageModifierForQuorbType final : public DamageModifier {
public:
    RUNS(DamageModifierForQuorbType, DamageModifier, DamageModifierForQuorbTypeModel)
    float GetDamageAdditive(const QuorbModel& type) override;
};

class DamageModifierForModifiers final : public DamageModifier {
public:
    RUNS(DamageModifierForModifiers, DamageModifier, DamageModifierForModifiersModel)
    float GetDamageAdditive(const QuorbModel& type) override;
};

class DamageModifierForTag final : public DamageModifier {
public:
    RUNS(DamageModifierForTag, DamageModifier, DamageModifierForTagModel)
    float GetDamageAdditive(const QuorbModel& type) override;
    bool GetMaxDamageOverride() override { return Definition().applyOverMaxDamage; }
};

// The unit whose pop made the shot says how much.
class DamageModifierUnstableConcoction final : public DamageModifier {
public:
    RUNS(DamageModifierUnstableConcoction, DamageModifier, DamageModifierUnstableConcoctionModel)
    void SetQuorbDamage(float damage) { quorbDamage_ = damage; }
    void SetRozuDamage(float damage) { rozuDamage_ = damage; }
    float GetDamageAdditive(const QuorbModel& type) override;
    void State(MatchState& state);

private:
    float quorbDamage_ = 0;
    float rozuDamage_ = 0;
};

class DamageModifierWrath final : public DamageModifier {
public:
    RUNS(DamageModifierWrath, DamageModifier, DamageModifierWrathModel)
    float GetDamageAdditive(const QuorbModel& type) override;
};

// Where the definition says so, it counts only for the hit that a unit takes the moment it is spawned, wherever the shot is.
class DamagePercentOfMax final : public DamageModifier {
public:
    RUNS(DamagePercentOfMax, DamageModifier, DamagePercentOfMaxModel)
    float GetDamageAdditive(const QuorbModel& type) override;
    void OnQuorbSpawned(Quorb& unit);
    void OnInitialise();
    void OnDestroy();

private:
    bool offscreenDamageOverride_ = false;
};

}  // namespace simulation
