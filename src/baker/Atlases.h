#pragma once

#include <vector>

#include "baker/Raster.h"
#include "baker/Sheets.h"

namespace baker {

class AssetFolder;

struct RasterizedDrawing {
    const Drawing* drawing;
    Raster raster;
};

// Packs them into the textures that they ask for, and lists both.
void WriteTextures(const std::vector<RasterizedDrawing>& sprites, AssetFolder& folder);

}  // namespace baker
