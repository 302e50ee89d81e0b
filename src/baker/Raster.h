#pragma once

#include <string>

#include "engine/assets/Texture.h"
#include "engine/draw/Rect.h"
#include "util/BuildCache.h"

namespace baker {

struct Drawing;

// A drawing as texels, which lie in the cache until somebody needs them.
struct Raster {
    std::string file;
    engine::Rect box;  // what they cover, in pixels of the drawing, with y down
    int width = 0, height = 0;

    util::Bytes Compressed() const;
    engine::Pixels Expanded() const;
};

// For any thread. Throws std::runtime_error if it cannot be drawn, or shows nothing.
Raster Rasterize(const Drawing& drawing, float density, const util::BuildCache& cache);

}  // namespace baker
