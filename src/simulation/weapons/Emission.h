#pragma once

#include <optional>
#include "models/weapons/WeaponModel.h"
#include "simulation/objects/RootBehavior.h"
#include "simulation/projectiles/Target.h"
#include "util/SizedList.h"
#include "simulation/projectiles/Shooter.h"

namespace simulation {

class AirUnit;
class HitList;
class Projectile;
class Tower;
class Weapon;

// One release: which shot, from where, at what.
struct EmitRequest {
    ProjectileModel* def = nullptr;
    Vector3 ejectPoint{0, 0, 0};
    Target target;
    int elapsed = 0;  // the tick
    Shooter owner;
    Weapon* weapon = nullptr;                   // absent when something else shoots
    SizedList<Projectile*>* created = nullptr;  // gets every shot, if given
    bool doubleShot = false;                    // makes up for a tick in which a fast weapon could not fire
    HitList* collidedWith = nullptr;            // of the shot that this one comes out of

    Tower* OwnerTower() const { return owner.GetTower(); }  // null when there is none, or it is gone
};

// Turns one release into shots. A pattern makes each of them with BaseEmit.
class Emission : public RootBehavior {
public:
    RUNS(Emission, RootBehavior, EmissionModel)

    virtual void Emit(const EmitRequest&) {}
    // Of one shot. At length 1.
    virtual Vector3 GetDirection(const EmitRequest& request);

    Projectile& BaseEmit(EmitRequest request);

    static Vector3 Heading(float degrees) {
        Vector3 direction = Vector3::forward;
        direction.Rotate(degrees);
        return direction;
    }

    // Sends a shot another way, which may be longer than 1. Without a length it keeps its own.
    static void Redirect(Projectile& shot, Vector3 way);

    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();

protected:
    // What the emission's behaviours want the direction to start from; the last one decides.
    std::optional<float> WantedRotation(const EmitRequest& request, int projectileCount, int projectileIndex);
    static float RotationOf(Tower* tower);  // 0 without one

    TransformBehavior* FiringBody(Weapon& weapon);  // of the attack, or of the air unit that it fires from

private:
    SizedList<RootBehavior*> createdBehaviors_;
    Handle<AirUnit> airUnit_;
};

// Bends what an emission makes. Acts on every emission of its entity.
class EmissionBehavior : public RootBehavior {
public:
    SIMULATED(EmissionBehavior, RootBehavior)

    virtual ProjectileModel& ProjectileModelMod(ProjectileModel& def, const Target&) { return def; }
    virtual void OnEmit(Projectile&, const EmitRequest&) {}  // it has its place, direction and target
    // Degrees. Every behaviour answers, so the mere presence of one makes shots start from the tower's rotation.
    virtual float OnGetDirection(const EmitRequest& request, int projectileCount, int projectileIndex);
};

}  // namespace simulation
