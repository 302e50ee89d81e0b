#include "simulation/units/QuorbBehavior.h"

#include "simulation/units/Quorb.h"

namespace simulation {

SIMULATION_CLASS(QuorbBehavior)

void QuorbBehavior::OnInitialise() { quorb = entity->GetBehavior<Quorb>(); }

}  // namespace simulation
