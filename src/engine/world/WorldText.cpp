/*
 * Hands the text to the layout at each draw, so changed fields show at once, and flips a mirrored
 * frame back about its own X before drawing.
 */
#include "engine/world/WorldText.h"

#include "engine/objects/Describe.h"

namespace engine {

DEFINE_COMPONENT(WorldText) { FIELDS(text, font, size, colour, outline, outlineColour); }

void WorldText::Draw(DrawList& list, const Placement& placement) {
    layout_.Set(text, {.font = font, .size = size, .wrap = false, .rich = false}, {0, 0});
    // Never in mirror writing.
    const Affine place = placement.toPixels * Affine::Scale({placement.toPixels.Determinant() < 0 ? -1.f : 1.f, 1});
    layout_.Draw(list, place, {colour.Faded(placement.alpha), outline, outlineColour});
}

}  // namespace engine
