#pragma once

#include <vector>

#include "simulation/show/Requests.h"
#include "util/Quaternion.h"
#include "util/Text.h"
#include "util/Vectors.h"

namespace simulation {

using namespace util;

struct Mesh;

// The picture on the screen that belongs to a node. Whoever shows the match makes it; the match only ever sends it
// away.
class NodeGraphic {
public:
    virtual void Destroy() = 0;

protected:
    ~NodeGraphic() = default;
};

// What all that is shown has in common. Whoever shows the match goes through the live display behaviours once a frame,
// reads their nodes and takes the requests out of them. A node shares the place of a transform, so nothing is copied
// when it moves.
class ShownNode {
public:
    const Vector3* position = nullptr;  // in the match; nothing is shown without one
    float* rotation = nullptr;  // degrees, the transform's own: who turns the node turns both. Absent: not turned
    int layer = -1;             // -1 for the asset's own order
    bool isHilighted = false;
    NodeGraphic* graphic = nullptr;

    Text ObjectId() const { return objectId_; }  // the asset; nothing is shown without one
    void SetObjectId(Text id) {
        objectId_ = id;
        DropGraphic();
    }
    void DropGraphic() {
        if (NodeGraphic* old = std::exchange(graphic, nullptr)) old->Destroy();
    }
    bool IsShown() const { return position && !objectId_.IsNullOrEmpty(); }

private:
    Text objectId_;
};

class DisplayNode : public ShownNode {
public:
    const Vector3* scale = nullptr;
    Vector3 positionOffset{0, 0, 0};
    Vector3 scaleOffset{1, 1, 1};                    // a factor for each direction
    Quaternion rotationQuat = Quaternion::identity;  // a turn in space; identity for none
    bool isFullscreen = false;
    float animationSpeed = 1;
    Mesh* mesh = nullptr;  // drawn with the picture
    int groupId = 0;       // sorts within a layer
    bool flipLayers = false;
    float transparency = 1;
    bool modifyColor = false;
    float colorRed = 1, colorGreen = 1, colorBlue = 1;
    // Above 0: the scale goes from the one factor to the other within so many seconds.
    float scaleTime = 0;
    Vector3 minScale{0, 0, 0}, maxScale{0, 0, 0};
    std::vector<int> stateTriggers;  // of the animation, asked for since the last frame

    Vector3 Position() const { return *position + positionOffset; }
    float Rotation() const { return rotation ? *rotation : 0; }
    Vector3 Scale() const { return {scale->x * scaleOffset.x, scale->y * scaleOffset.y, scale->z * scaleOffset.z}; }

    // The highest request of a frame wins; 0 and below always replace it.
    int AnimationState() const { return animationState_; }
    void SetAnimationState(int state) {
        if (state <= 0 || state >= animationState_) animationState_ = state;
    }
    void SetTrigger(int trigger) { AddRequest(stateTriggers, trigger, 64); }
    void ClearTriggers() { stateTriggers.clear(); }

private:
    int animationState_ = 0;
};

class TextDisplayNode : public ShownNode {
public:
    Text text;
    bool notLocalized = false;  // shown as it is, not looked up

    TextDisplayNode() { layer = 0; }
};

}  // namespace simulation
