/*
 * Puts one picture on the map as an entity of its own, held through a handle. Show removes the
 * earlier picture before it makes the next, and moving or scaling does nothing while there is
 * none.
 */
#include "simulation/show/Marker.h"

#include "simulation/match/Simulation.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/space/TransformBehavior.h"
#include "util/Scope.h"

namespace simulation {

void Marker::Show(Simulation& sim, Text asset, Vector3 at, float scale) {
    Hide();
    const Nested local(sim.useLocalIds);
    image_ = &sim.factory.Create<Entity>();
    // Has to come before MoveTo and SetScale, which use the transform without checking for it.
    image_->AddBehavior<TransformBehavior>();
    MoveTo(at);
    SetScale(scale);
    auto& shown = image_->AddBehavior<DisplayBehavior>();
    shown.node.layer = 10;
    shown.node.SetObjectId(asset);
}

void Marker::Hide() {
    if (Entity* image = image_.Get()) image->Destroy();
    image_ = nullptr;
}

void Marker::MoveTo(Vector3 at) {
    if (Entity* image = image_.Get()) image->GetTransformBehavior()->SetPosition(at);
}

void Marker::SetScale(float scale) {
    if (Entity* image = image_.Get()) image->GetTransformBehavior()->scale = {scale, scale, scale};
}

}  // namespace simulation
