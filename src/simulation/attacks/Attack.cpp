#include "simulation/attacks/Attack.h"

namespace simulation {

SIMULATION_CLASS(AttackBehavior)
SIMULATION_CLASS(Attack)

void AttackBehavior::OnInitialise() { attack = entity->GetBehaviorInParent<Attack>(); }

}  // namespace simulation
