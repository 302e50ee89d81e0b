/*
 * Maps between screen pixels and the world's picture, and paints the world into the camera's
 * rectangle. Picking and painting share View(), so what is picked under a pixel is what was drawn
 * there. Paint raises its events around the world pass, and does nothing at all when the rectangle
 * is empty or a later opaque camera covers it.
 */
#include "engine/world/Camera.h"

#include <algorithm>

#include "engine/Device.h"
#include "engine/draw/DrawList.h"
#include "engine/objects/Describe.h"
#include "engine/world/BoxCollider.h"
#include "engine/world/WorldPass.h"
#include "util/Scope.h"

namespace engine {

DEFINE_COMPONENT(Camera) { FIELDS(view, covers, background, depth); }

Camera::Camera() = default;
// Defined here, where WorldPass is complete, because the unique_ptr must be able to delete it; the
// header only declares that class.
Camera::~Camera() = default;

float Camera::PaintOrder() const {
    constexpr float kBelowCanvases = -1000;
    return kBelowCanvases + depth;
}

Rect Camera::PixelRect() const {
    return pixelRect_.value_or(Rect::FromCorners({0, 0}, Stage::Current().GetDevice().ScreenSize()));
}

Rect Camera::ShownRect() const { return covers ? PixelRect() : PixelRect().Fitted(view); }

float Camera::PixelsPerUnit() const {
    const Rect rect = PixelRect();
    const float across = rect.width / view.x, up = rect.height / view.y;
    // For a rectangle of 600 by 300 and a view of 300 by 100 the ratios are 2 and 3: covering
    // takes 3 and cuts the sides, fitting takes 2 and leaves some height unused.
    return covers ? std::max(across, up) : std::min(across, up);
}

Affine Camera::View() const {
    const float scale = PixelsPerUnit();
    // Read from the right: the camera's place goes to the origin, units become pixels, and the
    // origin moves to the middle of the rectangle.
    return Affine::Shift(PixelRect().Center()) * Affine::Scale({scale, scale}) *
           Affine::Shift(Project(GetObject().WorldMatrix().origin) * -1);
}

Object* Camera::Pick(Vector2 pixel, util::Text layer) const {
    const auto hit = BoxCollider::Nearest(View().Inverse()(pixel), layer);
    return hit ? hit->object : nullptr;
}

Vector3 Camera::PointAt(Vector2 pixel) const {
    const auto hit = BoxCollider::Nearest(View().Inverse()(pixel), {});
    return hit ? hit->point : GroundAt(pixel);
}

bool Camera::IsHidden() const {
    bool isLater = false;
    for (const Weak<Painter>& painter : Stage::Current().Painters()) {
        const auto* other = dynamic_cast<const Camera*>(painter.Get());
        // A union that equals the other's rectangle means that this one lies within it.
        if (isLater && other && other->IsRunning() && other->background.a >= 1 &&
            other->PixelRect().Union(PixelRect()) == other->PixelRect()) {
            return true;
        }
        // Set after the test, so that a camera is not hidden by itself, nor by those listed before
        // it.
        isLater |= other == this;
    }
    return false;
}

void Camera::Paint(DrawList& list) {
    if (PixelRect().IsEmpty() || IsHidden()) return;
    onBeforeRender.Raise();
    list.BeginWorld(PixelRect(), background);
    {
        list.PushClip(ShownRect());
        // Runs at the end of the block, so the clip is popped before EndWorld.
        const util::OnScopeExit unclip([&] { list.PopClip(); });
        if (!pass_) pass_ = std::make_unique<WorldPass>();
        pass_->Draw(list, View());
    }
    list.EndWorld();
    onAfterRender.Raise();
}

}  // namespace engine
