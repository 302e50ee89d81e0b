#pragma once

#include <vector>

#include "engine/objects/Component.h"

namespace maps {

// Moves the tiling texture of the renderer beside it, on game time.
class ScrollTexture : public engine::Component {
public:
    COMPONENT(ScrollTexture, engine::Component)

    float rate = 1;  // tiles a second
    bool flipUVX = false, flipUVY = false;

    float FinalRate() const;
    void AddRateMultiplier(float multiplier) { rateMultiplayers.push_back(multiplier); }
    void RemoveRateMultiplier(float multiplier);  // the first that is equal
    void FlipX(bool on) { flipUVX = on; }
    void FlipY(bool on) { flipUVY = on; }

private:
    void OnStart() override { currentScroll = min; }
    void Update() override;

    float min = 0, max = 1, currentScroll = 0;
    bool horizontal = false;
    std::vector<float> rateMultiplayers;
};

}  // namespace maps
