#pragma once

#include "simulation/SmallMatch.h"

namespace simulation {

// A track, 1,800 long, up and down the field, a point every 10.
inline Ref<PathModel> Winding(Text name, float shift) {
    std::vector<Vector3> points;
    for (int i = 0; i <= 180; ++i) {
        const float up = static_cast<float>(i % 18) * 10 - 90;
        points.push_back({static_cast<float>(i / 18) * 25 - 120 + shift, i / 18 % 2 ? -up : up, 0});
    }
    return Track(name, points);
}

}  // namespace simulation
