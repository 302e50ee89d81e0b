/*
 * Looks up the entity's transform and display once, at attaching, and on destruction gives back
 * the row in Places if the object ever joined one. A selectable object drops its selection and
 * highlight when it dies.
 */
#include "simulation/core/CommonBehaviorProxy.h"

#include "simulation/core/DisplayBehavior.h"
#include "simulation/core/Places.h"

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
