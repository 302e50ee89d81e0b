#pragma once

#include "models/projectiles/StatBuffModels.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

// Buffs that shots bring to towers: to those around the place where the shot ends, or to the one that it was thrown at.
namespace simulation {

struct BuffReach {
    bool useClosest = false;        // only the nearest tower, and none if that is the thrower
    bool useTowerPosition = false;  // around the thrower
    bool skipsSubTower = false;     // of a single one
};

class BuffsTowers : public ProjectileBehavior {
public:
    SIMULATED(BuffsTowers, ProjectileBehavior)

protected:
    // All share the mutator, for so many ticks of rounds.
    void Give(BehaviorMutator& mutator, int time, const BuffReach& reach = {});
    Tower* Target() const;  // the tower that the shot was thrown at, while it stands
};

// ---- only when the shot's time is over ------------------------------------------------------------------------------

class DamageTypeTowers final : public BuffsTowers {
public:
    RUNS(DamageTypeTowers, BuffsTowers, DamageTypeTowersModel)
    void Expired() override;
};

class DamageUpTowers final : public BuffsTowers {
public:
    RUNS(DamageUpTowers, BuffsTowers, DamageUpTowersModel)
    void Expired() override;
};

class PierceUpTowers final : public BuffsTowers {
public:
    RUNS(PierceUpTowers, BuffsTowers, PierceUpTowersModel)
    void Expired() override;
};

class HeatItUpDamageBuff final : public BuffsTowers {
public:
    RUNS(HeatItUpDamageBuff, BuffsTowers, HeatItUpDamageBuffModel)
    void Expired() override;
};

// ---- whenever it ends -----------------------------------------------------------------------------------------------

class RangeUpTowers final : public BuffsTowers {
public:
    RUNS(RangeUpTowers, BuffsTowers, RangeUpTowersModel)
    void Exhausted() override;
};

class SpeedUpTowers final : public BuffsTowers {
public:
    RUNS(SpeedUpTowers, BuffsTowers, SpeedUpTowersModel)
    void Exhausted() override;
};

class AddbehaviorToWeapon final : public BuffsTowers {
public:
    RUNS(AddbehaviorToWeapon, BuffsTowers, AddbehaviorToWeaponModel)
    void Exhausted() override;
};

class AddAcidicMixtureToProjectile final : public BuffsTowers {
public:
    RUNS(AddAcidicMixtureToProjectile, BuffsTowers, AddAcidicMixtureToProjectileModel)
    void Exhausted() override;
};

class AddBerserkerBrewToProjectile final : public BuffsTowers {
public:
    RUNS(AddBerserkerBrewToProjectile, BuffsTowers, AddBerserkerBrewToProjectileModel)
    void Exhausted() override;
};

}  // namespace simulation
