#pragma once

#include "models/projectiles/DamageModifierModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

namespace models {
class QuorbModel;
}

// What some units take beyond the plain damage of a hit.
namespace simulation {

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
    void SetRozuDamage(float damage) { rozuDamage_ = damage; }  // on units of the large class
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

// Where the definition says so, it counts only for the hit that a unit takes the moment it is spawned, wherever the
// shot is.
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
