/*
 * Draws a sprite, a texture or a plain colour into the object's rectangle. Draw leaves out what
 * cannot be seen, then picks the way to draw by `fill` first and by `fit` only if the picture is
 * whole. GetSprite prefers the sprite that SetTexture made, so SetSprite has to drop that one to
 * be seen.
 */
#include "engine/ui/Image.h"

#include <algorithm>

#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "engine/draw/DrawList.h"
#include "engine/objects/Describe.h"

namespace engine {

ENUM_NAMES(FillMethod, fromLeft, fromRight, fromBottom, fromTop, clockwise, anticlockwise)
ENUM_NAMES(Image::Fit, contain, cover, stretch)

namespace {

// The middle of the sprite, in the shape of the rectangle.
Rect Cropped(const Sprite& sprite, const Rect& rect) {
    // A sprite of 200 by 100 in a square keeps 100 by 100, which is a share of 0.5 and 1, so it
    // shows from a quarter to three quarters of its width.
    const Rect kept = sprite.bounds.Fitted(rect.Size());
    const Vector2 share{kept.width / sprite.bounds.width, kept.height / sprite.bounds.height};
    return Rect::FromCorners(sprite.uv.At((Vector2{1, 1} - share) * 0.5f),
                             sprite.uv.At((Vector2{1, 1} + share) * 0.5f));
}

}  // namespace

DEFINE_COMPONENT(Image) { FIELDS(sprite_, fill, fillMethod, fit, grey, silhouette, additive, plain); }

void Image::SetSprite(const Sprite* sprite) {
    sprite_ = sprite;
    ownSprite_.reset();
}

void Image::SetTexture(std::shared_ptr<Texture> texture) {
    SetSprite(nullptr);
    if (!texture) return;
    const auto picture = std::make_shared<std::pair<Sprite, std::shared_ptr<Texture>>>(Sprite::Of(*texture), texture);
    // Points to the sprite but owns the pair, so the texture lives as long as anyone holds the
    // sprite.
    ownSprite_ = {picture, &picture->first};
}

void Image::Draw(DrawList& list, Shading shading) {
    const Rect rect = GetObject().LocalRect();
    const Affine place = GetObject().WorldMatrix().Flat();
    const Color color = GetColor().Faded(shading.alpha);
    const Sprite* sprite = GetSprite();
    if (fill <= 0 || color.a <= 0 || rect.IsEmpty()) return;
    // Without the overhang a sprite would vanish while its edge still reaches into the clip.
    if (!place.Around(rect.Grown(sprite ? sprite->overhang : 0)).Overlaps(list.Clip())) return;
    if (!sprite) {
        if (plain) list.AddRect(rect, place, color);
        return;
    }
    const Shade shade = silhouette ? Shade::silhouette : grey || shading.isGrey ? Shade::grey : Shade::plain;
    const Paint paint{color, shade, additive};
    if (fill < 1) list.AddFilled(*sprite, rect, place, paint, fillMethod, fill);
    else if (fit == Fit::contain) list.AddImage(*sprite, rect, place, paint);
    else list.AddQuad(sprite->texture, fit == Fit::cover ? Cropped(*sprite, rect) : sprite->uv, rect, place, paint);
}

}  // namespace engine
