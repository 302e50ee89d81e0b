#pragma once

#include "simulation/core/RootBehavior.h"
#include "simulation/show/DisplayNode.h"

namespace models {
class DisplayModel;
}

namespace simulation {

// What the outside shows of an entity.
class DisplayBehavior final : public RootBehavior {
public:
    RUNS(DisplayBehavior, RootBehavior, DisplayModel)

    DisplayNode node;

    void Connect();     // shows it at the entity's transform
    void Disconnect();  // shows nothing

    void OnAttatched() { Connect(); }
    void OnUpdatedModel() { Connect(); }
};

// A floating text.
class TextDisplayBehavior final : public RootBehavior {
public:
    SIMULATED(TextDisplayBehavior, RootBehavior)

    TextDisplayNode node;
};

}  // namespace simulation
