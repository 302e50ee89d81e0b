#pragma once

#include "engine/objects/Describe.h"
#include "engine/ui/Pointer.h"
#include "widgets/Context.h"

namespace widgets {

enum class UIDirection { LEFT, RIGHT, UP, DOWN };
enum class UIOrientation { Horizontal, Vertical };
ENUM_NAMES(UIOrientation, Horizontal, Vertical)

struct GestureSettings {
    float minSwipeDist = 100;  // pixels
    float maxSwipeTime = 10;   // seconds
    void Describe(engine::Fields& f);
};

// For a screen with pages, which starts it on itself when it is enabled. A swipe is a press and a release far enough
// to its left or right.
Routine CheckHorizontalSwipes(GestureSettings settings, Callback onLeftSwipe, Callback onRightSwipe);

// Tells of the drags that reach its object; beside a ScrollView, of those that scroll it.
class UIDragHandler final : public Component, public engine::DragHandler {
public:
    COMPONENT(UIDragHandler, Component)
    void OnBeginDrag(const engine::PointerEvent&) override { onBeginDrag.Raise(); }
    void OnDrag(const engine::PointerEvent&) override { OnDragEvent.Raise(); }

    util::Event<> onBeginDrag, OnDragEvent;
};

}  // namespace widgets
