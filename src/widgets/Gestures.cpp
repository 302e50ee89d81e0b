#include "widgets/Gestures.h"

#include <cmath>

#include "async/Loop.h"
#include "engine/Input.h"
#include "widgets/popups/PopupScreen.h"

namespace widgets {

ENUM_NAMES(UIDirection, LEFT, RIGHT, UP, DOWN)

namespace {

using engine::Input;
using engine::PointerButton;

// Acts when the pointer is dragged over it far and fast enough. Of all of them only one does so for each press. LEFT
// and DOWN name where the next page comes from: they count a movement to the right, and up.
class SwipeController final : public Component {
public:
    COMPONENT(SwipeController, Component)

private:
    void OnEnable() override { Release(); }
    void Release() { pointerDown = triggered = false; }

    static Vector2 GetPointerPosition() { return Input::Current().PointerPosition(); }
    static bool GetPointerUp() { return !Input::Current().IsHeld(PointerButton::left); }
    // Also for a press that began elsewhere, but not for one on a popup that lies over it.
    bool GetPointerDown() const {
        const bool isCovered = PopupScreen::instance && PopupScreen::instance->IsPopupActive();
        return !isCovered && !GetPointerUp() && GetObject().ContainsPoint(GetPointerPosition());
    }

    float ClampXY(Vector2 movement) const {
        return direction == UIDirection::LEFT || direction == UIDirection::RIGHT ? movement.x : movement.y;
    }
    bool CheckDirection(float movement) const {
        return direction == UIDirection::LEFT || direction == UIDirection::DOWN ? movement > 0 : movement < 0;
    }
    bool IsBeyond(float movement, float least) const { return CheckDirection(movement) && std::abs(movement) > least; }

    void Update() override {
        const float step = ClampXY(GetPointerPosition() - prevPointerPos);
        prevPointerPos = GetPointerPosition();
        if (GetPointerUp()) return Release();
        if (!pointerDown) {
            pointerDown = GetPointerDown();
            distance = 0;
            return;
        }
        distance += step;
        if (triggered || !function || !IsBeyond(distance, swipeLength) || !IsBeyond(step, swipeSpeed)) return;
        triggered = true;
        function.Invoke(GetObject());
    }

    static inline bool triggered = false;
    UIDirection direction = UIDirection::LEFT;
    float swipeSpeed = 5, swipeLength = 5;  // pixels in one frame, and in all
    engine::Action function;
    Vector2 prevPointerPos{};
    float distance = 0;
    bool pointerDown = false;
};
DEFINE_COMPONENT(SwipeController) { FIELDS(direction, swipeSpeed, swipeLength, function); }

}  // namespace

void TouchGesture::GestureSettings::Describe(engine::Fields& f) { FIELDS(minSwipeDist, maxSwipeTime); }

Routine TouchGesture::CheckHorizontalSwipes(Callback onLeftSwipe, Callback onRightSwipe) const {
    return Watch(*this, std::move(onLeftSwipe), std::move(onRightSwipe));
}

Routine TouchGesture::Watch(TouchGesture gesture, Callback onLeftSwipe, Callback onRightSwipe) {
    const Input& input = Input::Current();
    for (;;) {
        co_await async::Until([&input] { return input.WasPressed(PointerButton::left); });
        gesture.startPos = input.PointerPosition();
        gesture.swipeStartTime = async::RealTime();
        co_await async::Until([&input] { return !input.IsHeld(PointerButton::left); });
        gesture.OnInputEnd(input.PointerPosition(), onLeftSwipe, onRightSwipe);
        co_await async::NextFrame();
    }
}

bool TouchGesture::IsASwipe(Vector2 endPos) const {
    return std::abs(endPos.x - startPos.x) > settings.minSwipeDist &&
           async::RealTime() - swipeStartTime < settings.maxSwipeTime;
}

void TouchGesture::OnInputEnd(Vector2 endPos, const Callback& onLeftSwipe, const Callback& onRightSwipe) const {
    const Callback& callback = endPos.x > startPos.x ? onRightSwipe : onLeftSwipe;
    if (callback && IsASwipe(endPos)) callback();
}

DEFINE_COMPONENT(UIDragHandler) {}
DEFINE_COMPONENT(SceneObjectEvents) {}

}  // namespace widgets
