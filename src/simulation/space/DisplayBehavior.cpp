/*
 * Ties a draw node to the entity it shows. Connecting hands the node pointers into the transform,
 * so later moves reach it without another call; disconnecting takes them back and blanks the look.
 * A text node follows its own entity's transform, without scale.
 */
#include "simulation/space/DisplayBehavior.h"

#include "models/display/DisplayModels.h"
#include "simulation/space/TransformBehavior.h"

namespace simulation {

SIMULATION_CLASS(DisplayBehavior)
SIMULATION_CLASS(TextDisplayBehavior)

void DisplayBehavior::Connect() {
    TransformBehavior* transform = entity->GetTransformBehaviorInParent();
    if (!transform) return;
    const auto* look = models::As<DisplayModel>(model);  // effects have none and bring their own asset
    node.position = &transform->Position();
    node.scale = &transform->scale;
    node.groupId = entity->Id;
    if (!look || !look->ignoreRotation) node.rotation = &transform->rotation;
    if (!look) return;
    node.layer = look->layer;
    // A model update connects again, so a graphic that is already the right one is not set a
    // second time.
    if (node.ObjectId() != look->display) node.SetObjectId(look->display);
    // A zero offset in the model leaves one set earlier through SetPositionOffset in force.
    if (look->positionOffset != Vector3::zero) SetPositionOffset(look->positionOffset);
}

// Offsets, animation and timed scale stay for the next connection.
void DisplayBehavior::Disconnect() {
    const DisplayNode blank;
    node.position = node.scale = nullptr;
    node.rotation = nullptr;
    node.rotationQuat = blank.rotationQuat;
    node.isFullscreen = node.isHilighted = node.flipLayers = node.modifyColor = false;
    node.layer = node.groupId = 0;
    node.mesh = nullptr;
    node.transparency = node.colorRed = node.colorGreen = node.colorBlue = 1;
    node.SetObjectId("");
}

void TextDisplayBehavior::OnAttatched() {
    if (TransformBehavior* transform = entity->GetTransformBehavior()) {
        node.position = &transform->Position();
        node.rotation = &transform->rotation;
    }
}

}  // namespace simulation
