#pragma once

#include <string>

#include "engine/draw/TextLayout.h"
#include "engine/objects/Look.h"
#include "engine/world/Renderer.h"

namespace engine {

// A text in the world, around its object's origin. It is as long as it is, and shown as it stands.
class WorldText : public Renderer, public Look {
public:
    COMPONENT(WorldText, Renderer)
    WorldText() { band = Band::text; }

    std::string text;
    const Font* font = nullptr;
    float size = 5;  // units to the em
    Color colour;
    float outline = 0;  // in em
    Color outlineColour = Color::black;

    Color GetColor() const override { return colour; }
    void SetColor(Color color) override { colour = color; }
    void Draw(DrawList& list, const Placement& placement) override;

private:
    TextLayout layout_;
};

}  // namespace engine
