/*
 * Copies layer and display id from the definition into the node; without a model the node stays as
 * it was. Disconnecting resets it to a default node.
 */
#include "simulation/core/DisplayBehavior.h"

#include "models/display/DisplayModels.h"

namespace simulation {

SIMULATION_CLASS(DisplayBehavior)
SIMULATION_CLASS(TextDisplayBehavior)

void DisplayBehavior::Connect() {
    if (!model) return;
    node.layer = Definition().layer;
    node.objectId = Definition().display;
}

void DisplayBehavior::Disconnect() { node = DisplayNode(); }

}  // namespace simulation
