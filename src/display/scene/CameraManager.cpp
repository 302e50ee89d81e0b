/*
 * Measures how long cameras take to draw. At its start the manager puts a tracker on the object of
 * each enabled camera, the tracker times the span between that camera's two render events, and
 * averageRenderTime adds up the averages.
 */
#include "display/scene/CameraManager.h"

#include <cmath>

#include "display/scene/CameraLookup.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/world/Camera.h"

namespace display {

DEFINE_COMPONENT(CameraLookup) { FIELDS(Scene); }
DEFINE_COMPONENT(RenderTimeTracker) {}
DEFINE_COMPONENT(CameraManager) {}

void RenderTimeTracker::OnWake() {
    auto& camera = GetObject().Require<engine::Camera>();
    Listen(camera.onBeforeRender, [this] { renderTime.Start(); });
    Listen(camera.onAfterRender, [this] { renderTime.Stop(); });
}

void CameraManager::OnStart() {
    for (const engine::Camera* camera : engine::VistaHelpers::GetAllComponents<engine::Camera>(Reach::all)) {
        if (camera->IsEnabled()) renderTimeTrackers_.push_back(camera->GetObject().Add<RenderTimeTracker>());
    }
}

float CameraManager::averageRenderTime() const {
    float sum = 0;
    for (const Weak<RenderTimeTracker>& tracker : renderTimeTrackers_) {
        // A NaN average would turn the whole sum into NaN; a tracker that is gone counts as
        // nothing.
        if (tracker && !std::isnan(tracker->renderTime.GetAverage())) sum += tracker->renderTime.GetAverage();
    }
    return sum;
}

}  // namespace display
