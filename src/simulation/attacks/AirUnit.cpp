#include "simulation/attacks/AirUnit.h"

namespace simulation {

SIMULATION_CLASS(AirUnit)
SIMULATION_CLASS(AttackAirUnit)

}  // namespace simulation
