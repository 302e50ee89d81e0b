#include "simulation/projectiles/Target.h"

#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"

namespace simulation {

Target::Target(Quorb* unit, Vector3 offset) : quorb(unit), quorbTargetOffset(offset) {
    if (unit) lastQuorbPosition = unit->Position();
}

Target::Target(Tower& aim) : tower(&aim) {}

bool Target::IsValid() const {
    if (quorb.WasSet()) return quorb && !quorb->Invulnerable();
    if (pathSegment) return true;
    return tower.WasSet() ? bool(tower) : position.has_value();
}

float QuorbTargetProxy::Distance() const { return quorb->distanceTraveled; }

}  // namespace simulation
