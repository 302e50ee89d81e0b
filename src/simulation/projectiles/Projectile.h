#pragma once

#include "simulation/core/Collidable.h"

namespace models {
class ProjectileModel;
}

namespace simulation {

class Tower;

// A shot.
class Projectile final : public Collidable {
public:
    RUNS(Projectile, Collidable, ProjectileModel)

    int owner = -1;             // the player's input id
    Handle<Tower> EmittedBy;
    float pierce = 0;
    int createdAt = 0;  // tick
    Vector3 emittedFrom{0, 0, 0};
    SizedList<int> collidedWith;  // layer ids: units that have one of them in their lineage are not hit

    void Expire() { Destroy(); }   // its time is over
    void Deplete() { Destroy(); }  // used up, if it can be
};

}  // namespace simulation
