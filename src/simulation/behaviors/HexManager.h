#pragma once

#include "simulation/core/RootBehavior.h"
#include "util/Vectors.h"

namespace models {
class HexManagerModel;
}

namespace simulation {

// Puts a hex on large units, one after the other.
class HexManager final : public RootBehavior {
public:
    RUNS(HexManager, RootBehavior, HexManagerModel)

    void JumpHexToNextTarget(int /*ticksLeft*/, Vector3 /*from*/) {}
};

}  // namespace simulation
