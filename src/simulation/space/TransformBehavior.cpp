/*
 * Starts, carries and resets an entity's position, rotation and scale. Positions are written
 * through SetPosition, so the mirrored row in Places follows. SetParent registers the process that
 * keeps a carried transform at its parent.
 */
#include "simulation/space/TransformBehavior.h"

#include "models/display/DisplayModels.h"
#include "simulation/objects/MatchState.h"

namespace simulation {

SIMULATION_CLASS(TransformBehavior)

void TransformBehavior::OnInitialise() {
    if (const auto* start = models::As<TransformModel>(model)) {
        SetPosition(start->position);
        rotation = start->rotation;
    }
}

void TransformBehavior::SetParent(TransformBehavior* parent) {
    // The process for an earlier parent goes first, or the update would be registered twice.
    if (parentTransform_.WasSet()) RemoveProcess(Bind<&TransformBehavior::UpdatePositionFromParent>(this));
    parentTransform_ = parent;
    if (parent) AddProcess(Bind<&TransformBehavior::UpdatePositionFromParent>(this));
}

void TransformBehavior::Set(const TransformBehavior& other) {
    SetPosition(other.position_);
    rotation = other.rotation;
    scale = other.scale;
}

void TransformBehavior::UpdatePositionFromParent(int) {
    const TransformBehavior* parent = parentTransform_.Get();
    // A parent that no longer resolves leaves the position where it last was.
    if (!parent) return;
    // Rotate changes the vector itself, so a copy is turned and parentOffset stays valid for the
    // next step.
    Vector3 offset = parentOffset;
    offset.Rotate(parent->rotation);
    SetPosition(parent->position_ + offset);
}

// What still looks at a destroyed thing finds it at the centre of the map; whoever needs its last place notes it
// before.
void TransformBehavior::OnDestroy() {
    SetPosition({0, 0, 0});
    rotation = 0;
    scale = {1, 1, 1};
    parentTransform_ = nullptr;
}

void TransformBehavior::State(MatchState& state) {
    state.Add("position", position_);
    state.Add("rotation", rotation);
}

}  // namespace simulation
