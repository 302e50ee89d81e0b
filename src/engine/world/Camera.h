#pragma once

#include <memory>
#include <optional>

#include "engine/draw/Color.h"
#include "engine/objects/Stage.h"
#include "engine/world/Projection.h"

namespace engine {

class WorldPass;

// Draws the renderers of all scenes into its rectangle, below the canvases. Its object stands at the point that it
// looks at, and is not turned: the tilt is the same for all (Projection.h).
class Camera : public Painter {
public:
    COMPONENT(Camera, Painter)
    Camera();
    ~Camera() override;

    Vector2 view{300, 232 * kTiltSine};  // the size of the picture, in units
    bool covers = false;  // the picture fills the rectangle and is cut; else all of it shows, and no more
    Color background = Color::black;
    float depth = 0;  // of several, the highest is drawn last; one that is quite hidden by another draws nothing

    Rect PixelRect() const;  // the whole screen, until it is set
    void SetPixelRect(std::optional<Rect> pixels) { pixelRect_ = pixels; }
    Rect ShownRect() const;  // the part of that which the picture takes
    float PixelsPerUnit() const;

    Vector2 WorldToPixel(Vector3 point) const { return View()(Project(point)); }
    Vector3 GroundAt(Vector2 pixel) const { return OnGround(View().Inverse()(pixel)); }
    // The nearest object with a BoxCollider there, on that layer or on any.
    Object* Pick(Vector2 pixel, util::Text layer = {}) const;
    Vector3 PointAt(Vector2 pixel) const;  // on the nearest collider, else on the ground

    util::Event<> onBeforeRender, onAfterRender;

    void Paint(DrawList& list) override;
    float PaintOrder() const override;

private:
    Affine View() const;
    bool IsHidden() const;

    std::optional<Rect> pixelRect_;
    std::unique_ptr<WorldPass> pass_;
};

}  // namespace engine
