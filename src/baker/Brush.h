#pragma once

#include "engine/assets/Texture.h"

namespace baker {

// Turns clean edges into brushed ones: each texel is taken from at most `reach` texels away, in waves of about that
// length. SVG's feDisplacementMap does the same, but librsvg takes seconds over a map.
engine::Pixels Brushed(const engine::Pixels& pixels, float reach, float wavelength);

void LayOver(engine::Pixels& under, const engine::Pixels& over);  // of the same size

}  // namespace baker
