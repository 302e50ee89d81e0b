#pragma once

#include <vector>

#include "simulation/attacks/AirUnit.h"
#include "simulation/show/Marker.h"

namespace simulation {

// Marks its curve with pictures, each of which slides to the place of the next one within a second.
class DrawnPattern : public PathSupplier {
public:
    SIMULATED(DrawnPattern, PathSupplier)
    void Process(int elapsed);

protected:
    void Draw(Text image, int count);
    void StopDraw() override;

    float t_ = 0;  // how far the pictures have slid

private:
    struct Dot {
        Marker image;
        Vector3 at;
    };
    std::vector<Dot> dotImgs_;
};

}  // namespace simulation
