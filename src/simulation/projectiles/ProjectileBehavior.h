#pragma once

#include "models/game/SaveData.h"
#include "simulation/objects/RootBehavior.h"
#include "simulation/projectiles/Projectile.h"

namespace simulation {

// Something that a shot does. The shot calls the hooks on its behaviours in their order, Collide in the order of
// passes.
class ProjectileBehavior : public RootBehavior {
public:
    SIMULATED(ProjectileBehavior, RootBehavior)

    Projectile* projectile = nullptr;

    virtual void Collide(Quorb&) {}  // one hit; the unit may have died of the behaviours before
    // False: the unit is not hit. Also asked by those who look for a target.
    virtual bool FilterCollision(Quorb&) { return true; }
    virtual bool FilterMapCollision(MapBlocker&) { return false; }  // true: it flies past
    virtual void CollideMap(MapBlocker&) {}                         // it is about to end at a blocker

    virtual void Expired() {}                      // its time is over; Exhausted comes next
    virtual void Exhausted() {}                    // about to be destroyed, at its last place
    virtual bool CanBeDepleted() { return true; }  // whether an immunity may use it up

    // Asked once, at the start.
    virtual bool OnlyHitRozu() { return false; }
    virtual bool CantHitRozu() { return false; }
    virtual bool CantHitCamo() { return false; }

    virtual void SetStartPosition(Vector3) {}
    virtual void SetTarget(const Target&) {}  // the shot has it already
    virtual void PostAttached() {}            // all behaviours are attached; the shot is not placed yet
    virtual float Pickup() { return 0; }      // what it is worth to the one who collects it

    virtual void SetDataToSave(MetaData&) {}
    virtual void SetInfoFromData(const MetaData&) {}

    void OnInitialise();
};

class ProjectileBehaviorOnEmit : public ProjectileBehavior {
public:
    SIMULATED(ProjectileBehaviorOnEmit, ProjectileBehavior)

    virtual void OnEmit() {}  // the last step before the new shot is handed out
};

}  // namespace simulation
