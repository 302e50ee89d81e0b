/*
 * Sets a collidable's radius and tells places_ too, if that is not null.
 */
#include "simulation/space/Collidable.h"

#include "simulation/space/Places.h"

namespace simulation {

SIMULATION_CLASS(Collidable)

void Collidable::SetRadius(float radius) {
    radius_ = radius;
    if (places_) places_->Resize(*this, radius);
}

}  // namespace simulation
