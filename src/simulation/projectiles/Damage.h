#pragma once

#include "models/projectiles/DamageModifierModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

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
    void Expired() override { ApplyDamage(); }
    void ApplyDamage();

private:
    float StrikeTier(SizedList<Quorb*>& units, float budget);  // what is left of the budget
    void Strike(Quorb& unit, float amount, SizedList<Quorb*>& newQuorbs);
};

}  // namespace simulation
