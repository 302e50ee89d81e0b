#include "widgets/Gestures.h"

#include <cmath>

#include "async/Loop.h"
#include "engine/Input.h"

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
    void OnEnable() override { pointerDown = triggered = false; }
    void Update() override {
        const Input& input = Input::Current();
        const Vector2 position = input.PointerPosition(), moved = position - std::exchange(prevPointerPos, position);
        if (!input.IsHeld(PointerButton::left)) return OnEnable();
        if (!pointerDown) {
            pointerDown = GetObject().ContainsPoint(position);
            distance = 0;
            return;
        }
        const bool isHorizontal = direction == UIDirection::LEFT || direction == UIDirection::RIGHT;
        const float sign = direction == UIDirection::LEFT || direction == UIDirection::DOWN ? 1 : -1;
        const float step = sign * (isHorizontal ? moved.x : moved.y);
        distance += step;
        if (distance > swipeLength && step > swipeSpeed && function && !std::exchange(triggered, true))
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

void GestureSettings::Describe(engine::Fields& f) { FIELDS(minSwipeDist, maxSwipeTime); }

Routine CheckHorizontalSwipes(GestureSettings settings, Callback onLeftSwipe, Callback onRightSwipe) {
    const Input& input = Input::Current();
    for (;;) {
        co_await async::Until([&input] { return input.WasPressed(PointerButton::left); });
        const float start = input.PointerPosition().x;
        const double startTime = async::RealTime();
        co_await async::Until([&input] { return !input.IsHeld(PointerButton::left); });
        const float way = input.PointerPosition().x - start;
        const Callback& callback = way > 0 ? onRightSwipe : onLeftSwipe;
        if (callback && std::abs(way) > settings.minSwipeDist && async::RealTime() - startTime < settings.maxSwipeTime)
            callback();
        co_await async::NextFrame();
    }
}

DEFINE_COMPONENT(UIDragHandler) {}

}  // namespace widgets
