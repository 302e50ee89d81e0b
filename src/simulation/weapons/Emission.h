#pragma once

#include <optional>
#include "models/weapons/WeaponModel.h"
#include "simulation/objects/RootBehavior.h"
#include "simulation/projectiles/Shooter.h"
#include "simulation/projectiles/Target.h"
#include "util/SizedList.h"

namespace simulation {

class AirUnit;
class HitList;
class Projectile;
class Tower;
class Weapon;

// What an emission is asked to make: which shot, from where, at which target.
struct EmitRequest {
    ProjectileModel* def = nullptr;
    Vector3 ejectPoint{0, 0, 0};
    Target target;
    int elapsed = 0;  // the tick
    Shooter owner;
    Weapon* weapon = nullptr;                   // null if it comes from no weapon
    SizedList<Projectile*>* created = nullptr;  // if not null, every new shot is added to it
    bool doubleShot = false;                    // makes up for a tick in which a fast weapon could not fire
    HitList* collidedWith = nullptr;            // what the shot that makes this one has hit

    Tower* OwnerTower() const { return owner.GetTower(); }  // null when there is none, or it is gone
};

// Turns a request into shots. Each subclass has its own pattern, and calls BaseEmit for every shot of it.
class Emission : public RootBehavior {
public:
    RUNS(Emission, RootBehavior, EmissionModel)

    virtual void Emit(const EmitRequest&) {}
    // The way of one shot, with length 1.
    virtual Vector3 GetDirection(const EmitRequest& request);

    Projectile& BaseEmit(EmitRequest request);

    static Vector3 Heading(float degrees) {
        Vector3 direction = Vector3::forward;
        direction.Rotate(degrees);
        return direction;
    }

    // Sends a shot another way. `way` may have any length; with length 0 nothing changes.
    static void Redirect(Projectile& shot, Vector3 way);

    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();

protected:
    // The rotation in degrees that the emission's behaviours ask for, if it has any. The last one decides.
    std::optional<float> WantedRotation(const EmitRequest& request, int projectileCount, int projectileIndex);
    static float RotationOf(Tower* tower);  // 0 without one

    TransformBehavior* FiringBody(Weapon& weapon);  // of the attack, or of the air unit that it fires from

private:
    SizedList<RootBehavior*> createdBehaviors_;
    Handle<AirUnit> airUnit_;
};

// Changes the shots of every emission on its entity.
class EmissionBehavior : public RootBehavior {
public:
    SIMULATED(EmissionBehavior, RootBehavior)

    virtual ProjectileModel& ProjectileModelMod(ProjectileModel& def, const Target&) { return def; }
    virtual void OnEmit(Projectile&, const EmitRequest&) {}  // the shot has its place, direction and target by now
    // Degrees. A class that does not override this answers with the tower's rotation.
    virtual float OnGetDirection(const EmitRequest& request, int projectileCount, int projectileIndex);
};

}  // namespace simulation
