/*
 * Draws a sprite as a quad in the frame that the placement brings, in its own colours or as a flat
 * silhouette. Both ways meet in DrawWith, which picks the rectangle and the call.
 */
#include "engine/world/SpriteRenderer.h"

#include "engine/assets/Sprite.h"
#include "engine/objects/Describe.h"
#include "engine/world/Mesh.h"

namespace engine {

DEFINE_COMPONENT(SpriteRenderer) { FIELDS(sprite, colour, additive, grey, size); }

void SpriteRenderer::Draw(DrawList& list, const Placement& placement) {
    DrawWith(list, placement.toPixels, {colour.Faded(placement.alpha), grey ? Shade::grey : Shade::plain, additive});
}

// An additive sprite casts no silhouette, so it adds nothing to an outline.
void SpriteRenderer::DrawSilhouette(DrawList& list, const Placement& placement, Color color) {
    if (!additive) DrawWith(list, placement.toPixels, {color.Faded(colour.a * placement.alpha), Shade::silhouette});
}

void SpriteRenderer::DrawWith(DrawList& list, const Affine& place, const Paint& paint) const {
    if (!sprite) return;
    const Rect rect = size ? Rect::FromCorners(*size * -0.5f, *size * 0.5f) : sprite->bounds;
    if (!materials.empty() && materials.front()) {
        const Material& material = *materials.front();
        // With bounds 2 wide and a size 6 wide this is 3, so the texture runs three times across.
        // Without a size it is 1.
        const Vector2 repeats{rect.width / sprite->bounds.width, rect.height / sprite->bounds.height};
        const Rect uv =
            Rect::FromCorners(sprite->uv.At(material.Moved({0, 0})), sprite->uv.At(material.Moved(repeats)));
        list.AddQuad(sprite->texture, uv, rect, place, paint);
    } else if (size) {
        list.AddImage(*sprite, rect, place, paint);
    } else {
        list.AddSprite(*sprite, place, paint);
    }
}

}  // namespace engine
