#pragma once

#include <cassert>

#include "bridge/VistaToSimulation.h"
#include "simulation/match/Simulation.h"
#include "util/ExactFloats.h"

namespace bridge {

// Held while the match is changed from outside a tick: numbers round as they do in one, and afterwards nothing is left
// of the lists that the last tick remembered.
class VistaToSimulation::Operation {
public:
    // `name` is the function that begins it.
    explicit Operation(VistaToSimulation& bridge, const char* name = __builtin_FUNCTION()) : bridge_(bridge) {
        assert((bridge.isTicking_ || bridge.MayActDirectly(name)) &&
               "NetworkedVistaToSimulation must override the operation, and make an action of it");
    }
    ~Operation() { bridge_.Sim().factory.ClearCache(); }  // looked up anew: a callback may have restarted the match

private:
    VistaToSimulation& bridge_;
    const ExactFloats exact_;
};

}  // namespace bridge
