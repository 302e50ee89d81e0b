#pragma once

#include "simulation/objects/RootBehavior.h"
#include "simulation/show/DisplayNode.h"

namespace models {
class DisplayModel;
}

namespace simulation {

// What the outside shows of an entity. The live ones, in the order of their pool, are all that there is to draw.
class DisplayBehavior final : public RootBehavior {
public:
    RUNS(DisplayBehavior, RootBehavior, DisplayModel)

    DisplayNode node;

    void Connect();     // shows it at the transform of the entity or of its parent
    void Disconnect();  // shows nothing until it is connected again
    void SetPositionOffset(Vector3 offset) { node.positionOffset = offset; }
    void SetScaleOffset(Vector3 factor) { node.scaleOffset = factor; }

    void OnAttatched() { Connect(); }
    void OnUpdatedModel() { Connect(); }
    void OnDestroy() { node.DropGraphic(); }
};

// A floating text.
class TextDisplayBehavior final : public RootBehavior {
public:
    SIMULATED(TextDisplayBehavior, RootBehavior)

    TextDisplayNode node;

    void OnAttatched();
    void OnDestroy() { node.DropGraphic(); }
};

}  // namespace simulation
