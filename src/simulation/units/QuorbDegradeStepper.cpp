#include "simulation/units/QuorbDegradeStepper.h"

#include "models/game/GameModel.h"

namespace simulation {

struct QuorbDegradeStepper::Steps {};
QuorbDegradeStepper::QuorbDegradeStepper(GameModel& model) : model_(model) {}
QuorbDegradeStepper::~QuorbDegradeStepper() = default;
void QuorbDegradeStepper::ForceUpdate(const Array<QuorbModel>&) {}

}  // namespace simulation
