/*
 * Fits a canvas to the window, paints the object tree under it and finds which object takes the
 * pointer at a pixel. Painting and hit testing walk the same tree, and both leave out a child that
 * runs a canvas of its own, which starts its own walk through Paint or ObjectAt. The two walks
 * have to agree on order, clipping and fading, or the pointer would reach things other than those
 * on view. VisibleRect and AlphaOf answer for a single object by climbing its ancestors instead.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/Input.h"
#include "engine/assets/Sprite.h"
#include "engine/draw/DrawList.h"
#include "engine/objects/Describe.h"

namespace engine {
namespace {

bool HasOwnCanvas(const Object& object) {
    return std::ranges::any_of(object.Components(), [](const Component* component) {
        return &component->Class() == &Canvas::componentClass && component->IsRunning();
    });
}

bool AnyWidget(const Object& object, bool (Widget::*is)() const) {
    return std::ranges::any_of(object.Components(), [&](Component* component) {
        const Widget* widget = Widget::From(component);
        return widget && (widget->*is)();
    });
}

void AddShading(const Object& object, Shading& shading) {
    shading.alpha *= object.GetPose().alpha;
    for (Component* component : object.Components()) {
        if (const Widget* widget = Widget::From(component)) widget->HandDown(shading);
    }
}

// Climbs past canvases too, so a nested canvas, whose painting starts afresh, still fades with
// what it lies in. The object itself is left out, as PaintTree and AlphaOf add it.
Shading ShadingAbove(const Object& object) {
    Shading shading;
    for (const Object* above = object.Parent(); above; above = above->Parent()) AddShading(*above, shading);
    return shading;
}

// Shading comes by value, so what one child adds does not leak into its siblings.
void PaintTree(const Object& object, DrawList& list, Shading shading) {
    AddShading(object, shading);
    if (shading.alpha <= 0) return;
    bool clips = false;
    for (Component* component : object.Components()) {
        Widget* widget = Widget::From(component);
        if (!widget) continue;
        widget->Draw(list, shading);
        clips |= widget->ClipsChildren();
    }
    // Pushed only after the object's own widgets are drawn, so the clip holds for the children
    // alone.
    if (clips) list.PushClip(object.WorldRect());
    for (const Object* child : object.Children()) {
        if (child->IsActiveSelf() && !HasOwnCanvas(*child)) PaintTree(*child, list, shading);
    }
    if (clips) list.PopClip();
}

// What has faded out takes no pointer, however it came to that.
Object* Hit(Object& object, Vector2 pixel) {
    // Fresh for each object: alphas multiply, so a zero further up has already ended the walk
    // there.
    Shading shading;
    AddShading(object, shading);
    if (shading.alpha <= 0 || AnyWidget(object, &Widget::ShutsOutPointer)) return nullptr;
    if (!AnyWidget(object, &Widget::ClipsChildren) || object.ContainsPoint(pixel)) {
        // Backwards, and before the object itself, because what is painted last lies on top.
        for (auto child = object.Children().rbegin(); child != object.Children().rend(); ++child) {
            if (!(*child)->IsActiveSelf() || HasOwnCanvas(**child)) continue;
            if (Object* hit = Hit(**child, pixel)) return hit;
        }
    }
    return AnyWidget(object, &Widget::TakesPointer) && object.ContainsPoint(pixel) ? &object : nullptr;
}

}  // namespace

DEFINE_COMPONENT(Widget) {}
DEFINE_COMPONENT(Mask) {}
DEFINE_COMPONENT(Graphic) { FIELDS(colour_, solid); }
DEFINE_COMPONENT(CanvasGroup) { FIELDS(alpha, grey, takesPointer); }
DEFINE_COMPONENT(Canvas) {
    FIELDS(order, keepsSize, bars, reference_, match_);
    OPTIONAL_FIELDS(boxed_);
}

// Groups add up: 0.5 within 0.5 gives 0.25, and a group inside a grey one cannot undo the grey.
void CanvasGroup::HandDown(Shading& shading) const {
    shading.alpha *= alpha;
    shading.isGrey |= grey;
}

void Canvas::OnWake() {
    Painter::OnWake();
    Listen(Input::Current().onEvent, [this](const InputEvent& event) {
        if (event.kind == InputEvent::Kind::resize) Fit();
    });
}

void Canvas::OnEnable() { Fit(); }

// The search starts at the parent so that it cannot find this canvas itself.
bool Canvas::IsNested() const { return GetObject().Parent() && GetObject().Parent()->FindAbove<Canvas>(); }

void Canvas::SetReference(Vector2 reference, float match) {
    reference_ = reference;
    match_ = match;
    // Zero makes Fit work out the units anew even if the canvas keeps its size.
    units_ = Vector2::zero;
    Fit();
}

void Canvas::Fit() {
    const Vector2 screen = Stage::Current().GetDevice().ScreenSize();
    if (IsNested() || screen.x < 1 || screen.y < 1) return;
    if (!keepsSize || units_ == Vector2::zero) {
        const float across = screen.x / reference_.x, up = screen.y / reference_.y;
        // With a reference of 800x600 and a screen of 1600x900, across is 2 and up is 1.5. Without
        // a match the smaller counts, giving about 1067x600 units, so the whole reference fits; a
        // match of 0 gives 800x450.
        units_ = screen * (1 / (match_ ? std::lerp(across, up, *match_) : std::min(across, up)));
    }
    Object& object = GetObject();
    object.SetAnchors(Vector2::zero, Vector2::zero);
    object.SetSizeDelta(units_);
    // A box that a very wide window has left narrower than the canvas may fill all of the next window.
    const Vector2 shown = boxed_ ? boxed_->LocalRect().Size() : units_;
    // The smaller ratio keeps the shown part whole. If 1067x600 units are kept and the window
    // becomes 1000x900, the scale is about 0.94 and some height is left over.
    object.SetLocalScale(Vector3::one * std::min(screen.x / shown.x, screen.y / shown.y));
    object.SetAnchoredPosition(screen * 0.5f);
}

void Canvas::Paint(DrawList& list) {
    PaintTree(GetObject(), list, ShadingAbove(GetObject()));
    if (keepsSize && !IsNested()) PaintBars(list);
}

// Drawn over the objects, which slide in from behind the bars.
void Canvas::PaintBars(DrawList& list) const {
    const Rect own = ShownRect();
    const Vector2 screen = list.ScreenSize();
    const float scale = PixelsPerUnit();
    for (const Rect& bar : {Rect::FromCorners({0, 0}, {own.x, screen.y}), Rect::FromCorners({own.Right(), 0}, screen),
                            Rect::FromCorners({0, 0}, {screen.x, own.y}), Rect::FromCorners({0, own.Top()}, screen)}) {
        // Skips the sides without a gap, and slivers of less than half a pixel.
        if (bar.width < 0.5f || bar.height < 0.5f) continue;
        // The image is laid out in canvas units and scaled back up, so its scale follows the
        // canvas; the plain bar stays in pixels.
        const Rect units = Rect::FromCorners(bar.Min() * (1 / scale), bar.Max() * (1 / scale));
        if (bars) list.AddImage(*bars, units, Affine::Scale({scale, scale}), engine::Paint{});
        else list.AddRect(bar, {}, Color::black);
    }
}

Object* Canvas::ObjectAt(Vector2 pixel) const {
    // The bars take no pointer, even where an object reaches beneath them.
    if (!IsNested() && !ShownRect().Contains(pixel)) return nullptr;
    return Hit(GetObject(), pixel);
}

Rect VisibleRect(const Object& object) {
    Rect rect = object.WorldRect().Intersection(Rect::FromCorners({0, 0}, Stage::Current().GetDevice().ScreenSize()));
    // Stops at an object with its own canvas, since PaintTree starts there without the clips from
    // above.
    for (const Object* below = &object; below->Parent() && !HasOwnCanvas(*below); below = below->Parent()) {
        if (AnyWidget(*below->Parent(), &Widget::ClipsChildren)) rect = rect.Intersection(below->Parent()->WorldRect());
    }
    return rect;
}

float AlphaOf(const Object& object) {
    Shading shading = ShadingAbove(object);
    AddShading(object, shading);
    return shading.alpha;
}

}  // namespace engine
