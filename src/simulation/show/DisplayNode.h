#pragma once

#include <vector>

#include "util/Text.h"
#include "util/Vectors.h"

namespace simulation {

using namespace util;

// How something in the match looks right now. Whoever shows the match reads it once a frame, places it where the entity's
// transform is, and takes the requests out again.
struct DisplayNode {
    Text objectId;  // the asset; none is shown without one
    float animationSpeed = 1;
    bool isHilighted = false;
    bool isFullscreen = false;
    int layer = -1;  // -1 for the asset's own
    bool flipLayers = false;
    float transparency = 1;
    bool modifyColor = false;
    float colorRed = 1, colorGreen = 1, colorBlue = 1;
    // Above 0, the scale goes from the one factor to the other within so many seconds.
    float scaleTime = 0;
    Vector3 minScale{0, 0, 0}, maxScale{0, 0, 0};

    int animationState = 0;  // asked for in this frame
    std::vector<int> stateTriggers;

    // The highest request of a frame wins; 0 and below always replace it.
    void SetAnimationState(int state) {
        if (state <= 0 || state >= animationState) animationState = state;
    }
    void SetTrigger(int trigger) { stateTriggers.push_back(trigger); }
};

struct TextDisplayNode {
    Text objectId;
    Text text;
    bool notLocalized = false;  // shown as it is, not looked up
};

}  // namespace simulation
