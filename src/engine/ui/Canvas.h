#pragma once

#include <optional>

#include "engine/draw/Color.h"
#include "engine/objects/Look.h"
#include "engine/objects/Stage.h"

namespace engine {

struct Sprite;

// What an object on a canvas passes on to all objects below it.
struct Shading {
    float alpha = 1;
    bool isGrey = false;
};

// A component that a canvas asks when it draws its object or looks for what is under the pointer.
class Widget : public Component {
public:
    COMPONENT(Widget, Component)
    static Widget* From(Component* component) {
        return component->IsRunning() && component->Class().IsA(componentClass) ? static_cast<Widget*>(component)
                                                                                : nullptr;
    }

    virtual void HandDown(Shading&) const {}  // of its object and all below
    virtual void Draw(DrawList&, Shading) {}
    virtual bool ClipsChildren() const { return false; }
    virtual bool TakesPointer() const { return false; }
    virtual bool ShutsOutPointer() const { return false; }  // from its object and all below
};

// The root of an interface. It sizes its object in canvas units and scales it to the screen. One within another canvas
// only draws its objects in an order of their own, and without the clipping of what is above them.
class Canvas final : public Painter {
public:
    COMPONENT(Canvas, Painter)

    // The size in units becomes the screen's shape at the reference's width (match 0) or height (match 1).
    void SetReference(Vector2 reference, float match);
    float PixelsPerUnit() const { return GetObject().WorldScale().x; }
    bool IsNested() const;
    Rect ShownRect() const { return (boxed_ ? *boxed_ : GetObject()).WorldRect(); }  // between its bars, in pixels

    void Paint(DrawList& list) override;
    float PaintOrder() const override { return order; }
    Object* ObjectAt(Vector2 pixel) const;  // the last drawn that takes the pointer

    float order = 0;
    // When the window changes, it keeps its size in units, scaled to fit and centred, with `bars` around it.
    bool keepsSize = false;
    const Sprite* bars = nullptr;

private:
    void OnWake() override;
    void OnEnable() override;
    void Fit();
    void PaintBars(DrawList& list) const;

    Weak<Object> boxed_;  // if there is one, all outside it is bars
    Vector2 reference_{3840, 2160};
    std::optional<float> match_;  // none: so that all of the reference is on the screen
    Vector2 units_{0, 0};
};

// What can be seen of an object's rectangle within the screen and whatever clips it, in pixels.
Rect VisibleRect(const Object& object);
float AlphaOf(const Object& object);  // with its ancestors' poses and groups

class CanvasGroup final : public Widget {
public:
    COMPONENT(CanvasGroup, Widget)
    void HandDown(Shading& shading) const override;
    bool ShutsOutPointer() const override { return !takesPointer; }

    float alpha = 1;
    bool grey = false;
    bool takesPointer = true;
};

// Hides what of its children lies outside its rectangle.
class Mask : public Widget {
public:
    COMPONENT(Mask, Widget)
    bool ClipsChildren() const override { return true; }
};

// Something to see. Clicks go through it unless it is `solid`; then its whole rectangle takes them.
class Graphic : public Widget, public Look {
public:
    COMPONENT(Graphic, Widget)
    Color GetColor() const override { return colour_; }
    void SetColor(Color color) override { colour_ = color; }
    bool TakesPointer() const override { return solid; }

    bool solid = false;

private:
    Color colour_;
};

}  // namespace engine
