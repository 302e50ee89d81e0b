#pragma once

#include "bridge/VistaToSimulation.h"
#include "simulation/match/Simulation.h"
#include "util/ExactFloats.h"

namespace bridge {

// Held while the match is changed from outside a tick: numbers round as they do in one, and afterwards nothing is left
// of the lists that the last tick remembered.
class VistaToSimulation::Operation {
public:
    explicit Operation(VistaToSimulation& bridge) : bridge_(bridge) {}
    ~Operation() { bridge_.Sim().factory.ClearCache(); }  // looked up anew: a callback may have restarted the match

private:
    VistaToSimulation& bridge_;
    const ExactFloats exact_;
};

}  // namespace bridge
