/*
 * Numbers renderers as they are enabled, and gives a renderer a first material of its own on
 * demand, adding a default one if it has none.
 */
#include "engine/world/Renderer.h"

#include "engine/objects/Describe.h"
#include "engine/world/Mesh.h"

namespace engine {

ENUM_NAMES(Plane, card, ground, upright)
ENUM_NAMES(Band, ground, range, shadow, track, standing, air, text, fullscreen)

DEFINE_COMPONENT(Renderer) { FIELDS(plane, band, order, rank, mirrors, swing, raise, materials); }

DEFINE_COMPONENT(SortingGroup) { FIELDS(band); }

// Being enabled again takes a new number, which puts the renderer behind its equals.
void Renderer::OnEnable() {
    static std::uint32_t lastSerial = 0;
    serial_ = ++lastSerial;
    facesLeft_ = false;
}

Material& Renderer::OwnMaterial() {
    if (materials.empty()) materials.emplace_back();
    return MakeOwn(materials.front());
}

}  // namespace engine
