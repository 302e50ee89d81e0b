/*
 * Looks up an object's transform and display when it is attached, and ends its row in the position
 * table when it is destroyed.
 */
#include "simulation/space/CommonBehaviorProxy.h"

#include "simulation/space/DisplayBehavior.h"
#include "simulation/space/Places.h"

namespace simulation {

SIMULATION_CLASS(CommonBehaviorProxy)
SIMULATION_CLASS(SelectableObject)

void CommonBehaviorProxy::OnAttatched() {
    transform = entity->GetTransformBehaviorInParent();
    display = entity->GetDisplayBehavior();
}

void CommonBehaviorProxy::OnDestroy() {
    if (places_) places_->Leave(*this);
}

void SelectableObject::OnDestroy() {
    UnSelected();
    UnHighlight();
}

}  // namespace simulation
