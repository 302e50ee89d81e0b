#pragma once

#include <optional>

#include "models/weapons/WeaponModel.h"
#include "simulation/objects/RootBehavior.h"
#include "util/SizedList.h"
#include "util/Vectors.h"

namespace simulation {

class Emission;
class Projectile;
class Quorb;
class Weapon;

// Changes how a weapon fires. The weapon calls these functions on each of its behaviours, in their order.
class WeaponBehavior : public RootBehavior {
public:
    SIMULATED(WeaponBehavior, RootBehavior)

    Weapon* weapon = nullptr;

    // ---- whether it fires -------------------------------------------------------------------------------------------

    virtual bool CanFire() { return true; }         // every tick; false also holds back a throw that has begun
    virtual bool FilterEmission() { return true; }  // asked when it has reloaded; false only delays the next throw
    virtual void EmissionStarted() {}               // a shot is about to leave

    // ---- each gets what the one before it has returned; to change nothing, return that or {} ------------------------

    virtual float GetRate(float rate) { return rate; }  // seconds from shot to shot
    virtual std::optional<int> GetAnimation(int /*currentAnimation*/) { return {}; }
    virtual std::optional<float> EmitRotation() { return {}; }  // degrees
    virtual std::optional<Vector3> EmitPosition() { return {}; }
    // doubleShot: the weapon makes up for a tick in which it could not fire.
    virtual ProjectileModel* GetProjectile(ProjectileModel* current, bool /*doubleShot*/) { return current; }
    virtual Emission* GetEmission(Emission* current, bool /*doubleShot*/) { return current; }

    // ---- what came of it --------------------------------------------------------------------------------------------

    virtual void ProjectilesCreated(const SizedList<Projectile*>&) {}
    virtual void OnQuorbDamaged(Quorb&, float /*amount*/) {}  // by a shot of this weapon

    void OnInitialise();
};

}  // namespace simulation
