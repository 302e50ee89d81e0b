#pragma once

#include "engine/draw/DrawList.h"
#include "engine/objects/Look.h"
#include "engine/world/Renderer.h"

namespace engine {

// A drawing in the world, with its pivot at the object's origin. Of a material it heeds the scroll and the flips,
// which are for a sprite that tiles.
class SpriteRenderer : public Renderer, public Look {
public:
    COMPONENT(SpriteRenderer, Renderer)

    const Sprite* sprite = nullptr;
    Color colour;
    bool additive = false;
    bool grey = false;
    std::optional<Vector2> size;  // it takes a rectangle of this size around the origin, as its drawing's `fit` says

    Color GetColor() const override { return colour; }
    void SetColor(Color color) override { colour = color; }
    void SetSprite(const Sprite* shown) override { sprite = shown; }

    void Draw(DrawList& list, const Placement& placement) override;
    void DrawSilhouette(DrawList& list, const Placement& placement, Color color) override;

private:
    void DrawWith(DrawList& list, const Affine& place, const Paint& paint) const;
};

}  // namespace engine
