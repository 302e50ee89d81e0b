#include "simulation/core/CommonBehaviorProxy.h"

#include "simulation/core/DisplayBehavior.h"

namespace simulation {

SIMULATION_CLASS(CommonBehaviorProxy)
SIMULATION_CLASS(SelectableObject)

void CommonBehaviorProxy::OnAttatched() {
    transform = entity->GetTransformBehaviorInParent();
    display = entity->GetDisplayBehavior();
}

void SelectableObject::OnDestroy() {
    UnSelected();
    UnHighlight();
}

}  // namespace simulation
