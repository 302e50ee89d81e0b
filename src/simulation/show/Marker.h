#pragma once

#include "simulation/objects/RootObject.h"
#include "util/Vectors.h"

namespace simulation {

// A picture on the map that this peer alone sees. Hide it before its owner goes.
class Marker {
public:
    void Show(Simulation& sim, Text asset, Vector3 at, float scale = 1);  // in place of what it showed
    void Hide();
    void MoveTo(Vector3 at);
    void SetScale(float scale);

private:
    Handle<Entity> image_;
};

}  // namespace simulation
