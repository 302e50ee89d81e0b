#pragma once

#include "app/Names.h"
#include "widgets/Gestures.h"

namespace engine {
class Grid;
}

namespace app {

// For a layout that has no scroll view: moves a grid of buttons after the pointer, once that has gone mostly along the
// list.
class PageSwipe : public Component {
public:
    COMPONENT(PageSwipe, Component)
    void Lock() { locked = true; }  // until the pointer is up
    void Unlock() { locked = false; }
    void Reset();

    Callback pageSwipeDelegate;  // when a swipe begins to scroll

protected:
    virtual UIOrientation PointerOrientation() const = 0;
    virtual Vector2 Reach(int buttonCount, Vector2 step) const = 0;  // the grid's shift at the end of the list

private:
    void OnWake() override;
    void Update() override;
    static bool IsPointerDown();
    static Vector2 GetPointerPos(bool convertToPercentile);  // in pixels, or in shares of the screen
    int GetButtonCount() const;
    void CheckPointer();
    void Follow(Vector2 moved);

    Weak<engine::Grid> layoutGroup;
    Weak<Object> rect;  // where a press counts
    float lerpDelta = 0.5f, swipeRatio = 5;

    Vector3 startPos;
    Vector2 target{0, 0};  // the grid's shift, kept from press to press
    // In shares of the screen: where the pointer was, and its way since the press across the list and along it.
    Vector2 prevPointerPos;
    float triggerA = 0, triggerB = 0;
    bool locked = false, wasDown = false, pointerDown = false, startScrolling = false;
};

}  // namespace app
