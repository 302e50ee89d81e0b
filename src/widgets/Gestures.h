#pragma once

#include "engine/objects/Describe.h"
#include "engine/ui/Pointer.h"
#include "widgets/Context.h"

namespace widgets {

enum class UIDirection { LEFT, RIGHT, UP, DOWN };
enum class UIOrientation { Horizontal, Vertical };
ENUM_NAMES(UIOrientation, Horizontal, Vertical)

// For a screen with pages. A swipe is a press and a release far enough to its left or right.
class TouchGesture {
public:
    struct GestureSettings {
        float minSwipeDist = 100;  // pixels
        float maxSwipeTime = 10;   // seconds
        void Describe(engine::Fields& f);
    };

    TouchGesture() = default;
    explicit TouchGesture(GestureSettings settings) : settings(settings) {}

    // The screen starts this routine when it is enabled. Later changes of this object do not reach it.
    Routine CheckHorizontalSwipes(Callback onLeftSwipe, Callback onRightSwipe) const;

private:
    static Routine Watch(TouchGesture gesture, Callback onLeftSwipe, Callback onRightSwipe);
    bool IsASwipe(Vector2 endPos) const;
    void OnInputEnd(Vector2 endPos, const Callback& onLeftSwipe, const Callback& onRightSwipe) const;

    GestureSettings settings;
    Vector2 startPos{};
    double swipeStartTime = 0;
};

// These two raise events when the player drags their object. Beside a ScrollView, that is when he scrolls it.
class UIDragHandler final : public Component, public engine::DragHandler {
public:
    COMPONENT(UIDragHandler, Component)
    void OnBeginDrag(const engine::PointerEvent&) override { onBeginDrag.Raise(); }

    util::Event<> onBeginDrag;
};

class SceneObjectEvents final : public Component, public engine::DragHandler {
public:
    COMPONENT(SceneObjectEvents, Component)
    void OnDrag(const engine::PointerEvent&) override { OnDragEvent.Raise(); }

    util::Event<> OnDragEvent;  // each step
};

}  // namespace widgets
