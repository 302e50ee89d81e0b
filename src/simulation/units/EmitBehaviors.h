#pragma once

#include "simulation/units/QuorbBehavior.h"

namespace models {
class CarryProjectileModel;
class EmissionModel;
class EmitOnDestroyModel;
class EmitOnPopModel;
class ProjectileModel;
class UnstableConcoctionSplashModel;
}  // namespace models

namespace simulation {

class Emission;
class Projectile;

// Releases shots from the unit. They never hit it, nor what comes out of it.
class EmittingBehavior : public QuorbBehavior {
public:
    SIMULATED(EmittingBehavior, QuorbBehavior)

protected:
    void SetEmission(EmissionModel* definition);  // in place of the one before
    void Emit(ProjectileModel& projectile, int tower, SizedList<Projectile*>& created);

private:
    Handle<Emission> emission_;
};

// Shots for every hit that pops.
class EmitOnPop : public EmittingBehavior {
public:
    RUNS(EmitOnPop, EmittingBehavior, EmitOnPopModel)

    void PreDegrade(DamageResult&, bool createEffect, Tower*) override;

    void OnInitialise();
    void OnUpdatedModel();
    void Process(int) { ignoringSameFrameDegrade_ = false; }
    void State(MatchState& state);

private:
    bool ignoringSameFrameDegrade_ = false;
};

// Their damage depends on the unit.
class UnstableConcoctionSplash final : public EmitOnPop {
public:
    RUNS(UnstableConcoctionSplash, EmitOnPop, UnstableConcoctionSplashModel)

    void PreDegrade(DamageResult&, bool createEffect, Tower*) override;
};

// Shots when the last layer is gone.
class EmitOnDestroy final : public EmittingBehavior {
public:
    RUNS(EmitOnDestroy, EmittingBehavior, EmitOnDestroyModel)

    void LayersExhaused(DamageResult&) override;

    void OnInitialise();
    void OnUpdatedModel();
};

// Shots that go where the unit goes.
class CarryProjectile final : public EmittingBehavior {
public:
    RUNS(CarryProjectile, EmittingBehavior, CarryProjectileModel)

    void LayersExhaused(DamageResult&) override { DropAll(); }

    void OnAttatched();
    void Process(int);
    void OnDestroy() { DropAll(); }
    void State(MatchState& state);

private:
    void DropAll();

    SizedList<Handle<Projectile>> projectilesCreated_;
};

}  // namespace simulation
