#pragma once

#include <vector>

#include "engine/objects/Object.h"

namespace engine {

class Input;
struct InputEvent;

// In pixels.
struct PointerEvent {
    Vector2 position;
    Vector2 pressedAt;
    Vector2 delta;  // of a drag since its last event; of the wheel in notches
};

// A component on a canvas derives from these to be told what the player does with the pointer and its primary button.
// When he hovers over an object, that object and all its ancestors are told. When he presses, drags or turns the wheel,
// only one is told: the object or, if none of its components wants to know, the nearest ancestor that has one.
class HoverHandler {
public:
    virtual void OnPointerEnter() {}
    virtual void OnPointerExit() {}

protected:
    ~HoverHandler() = default;
};

// Down, up, click, in this order. A click needs both on the same object, and no ancestor's drag between them.
class PressHandler {
public:
    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {}
    virtual void OnPointerClick(const PointerEvent&) {}

protected:
    ~PressHandler() = default;
};

class DragHandler {
public:
    virtual void OnBeginDrag(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnEndDrag(const PointerEvent&) {}

protected:
    ~DragHandler() = default;
};

class WheelHandler {
public:
    virtual void OnWheel(const PointerEvent&) = 0;

protected:
    ~WheelHandler() = default;
};

// Brings the pointer's events to the objects of the canvases.
class Pointer final : public async::Living {
public:
    explicit Pointer(Input& input);
    static Pointer& Current();

    static Object* ObjectAt(Vector2 pixel);       // the topmost of those that take the pointer
    static Object* PressReceiver(Object* under);  // who is told of a press on that one
    Object* Under() const { return under_.Get(); }

private:
    void Handle(const InputEvent& event);
    void Hover();
    void Press();
    void Drag(Vector2 from);
    void Release();

    Vector2 position_{-1, -1}, pressedAt_{};
    Weak<Object> under_, pressed_, dragged_;
    std::vector<Weak<Object>> hovered_;
    bool isDragging_ = false;
};

}  // namespace engine
