/*
 * Turns raw input into calls on the handler components of the object under the pointer or of its
 * ancestors. Hover() finds that object anew at each read of the input and before each button or
 * wheel event, so the presses and wheel turns that follow start from a fresh Under(). A press
 * chooses one receiver for the press and one for a drag, often two different objects, and both
 * stay chosen until the release. Objects are held weakly because a handler may destroy them.
 */
#include "engine/ui/Pointer.h"

#include <algorithm>

#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/objects/Running.h"
#include "engine/ui/Canvas.h"

namespace engine {
namespace {

constexpr float kDragThreshold = 10;  // points of the desktop

template <class Handler>
Object* Receiver(Object* under) {
    for (Object* object = under; object; object = object->Parent()) {
        for (Component* component : object->Components()) {
            if (component->IsRunning() && dynamic_cast<Handler*>(component)) return object;
        }
    }
    return nullptr;
}

template <class Handler, class... Event>
void Tell(const Weak<Object>& object, void (Handler::*method)(const Event&...), const Event&... event) {
    // The object and the number of its components are checked again at each step, since a handler
    // may destroy the one or change the other. An exception is reported and the next handler still
    // gets its turn.
    for (std::size_t i = 0; object && i < object->Components().size(); ++i) {
        Component* component = object->Components()[i];
        auto* handler = dynamic_cast<Handler*>(component);
        if (!handler || !component->IsRunning()) continue;
        const Running running(*component);
        try {
            (handler->*method)(event...);
        } catch (...) { async::ReportException(std::current_exception(), Whereabouts(component->GetObject())); }
    }
}

}  // namespace

Pointer::Pointer(Input& input) {
    Listen(input.onEvent, &Pointer::Handle);
    Listen(input.onRead, &Pointer::Hover);  // things move under a pointer that rests
}

Pointer& Pointer::Current() { return Stage::Current().GetPointer(); }

Object* Pointer::ObjectAt(Vector2 pixel) {
    const std::vector<Weak<Painter>>& painters = Stage::Current().Painters();
    // From the last painter to the first, because the later ones lie on top.
    for (auto painter = painters.rbegin(); painter != painters.rend(); ++painter) {
        const auto* canvas = dynamic_cast<const Canvas*>(painter->Get());
        if (Object* hit = canvas && canvas->IsRunning() ? canvas->ObjectAt(pixel) : nullptr) return hit;
    }
    return nullptr;
}

Object* Pointer::PressReceiver(Object* under) { return Receiver<PressHandler>(under); }

void Pointer::Handle(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    switch (event.kind) {
        case Kind::pointerMove: return Drag(std::exchange(position_, event.position));
        // A drag goes on from the last known position when the pointer leaves the window.
        // Otherwise the negative position makes Hover() find nothing, so that everything hovered
        // gets its exit.
        case Kind::pointerLeave: position_ = isDragging_ ? position_ : Vector2{-1, -1}; return;
        case Kind::pointerDown:
        case Kind::pointerUp:
            position_ = event.position;
            Hover();
            if (event.button != PointerButton::left) return;
            return event.kind == Kind::pointerDown ? Press() : Release();
        case Kind::wheel:
            Hover();
            return Tell(Receiver<WheelHandler>(Under()), &WheelHandler::OnWheel,
                        PointerEvent{position_, position_, event.wheel});
        default: return;
    }
}

void Pointer::Hover() {
    Object* under = position_.x < 0 ? nullptr : ObjectAt(position_);
    under_ = under;
    // All exits come before the first enter. Going backwards lets an entry be erased without
    // shifting those still to be visited, and the copy keeps the object at hand after its entry
    // has gone.
    for (std::size_t i = hovered_.size(); i-- > 0;) {
        const Weak<Object> object = hovered_[i];
        if (object && under && under->IsWithin(*object)) continue;
        hovered_.erase(hovered_.begin() + i);
        Tell(object, &HoverHandler::OnPointerExit);
    }
    for (Weak<Object> object = under_; object; object = object ? object->Parent() : nullptr) {
        if (std::ranges::count(hovered_, object)) continue;
        hovered_.push_back(object);
        Tell(object, &HoverHandler::OnPointerEnter);
    }
}

void Pointer::Press() {
    pressedAt_ = position_;
    pressed_ = PressReceiver(Under());
    dragged_ = Receiver<DragHandler>(Under());
    isDragging_ = false;
    // A copy is passed, as Tell() reads it again after each handler, and a handler could cause
    // pressed_ to change meanwhile.
    Tell(Weak<Object>(pressed_), &PressHandler::OnPointerDown, PointerEvent{position_, pressedAt_});
}

void Pointer::Drag(Vector2 from) {
    if (!dragged_) return;
    if (!isDragging_) {
        if (position_.Distance(pressedAt_) < kDragThreshold * Stage::Current().GetDevice().Density()) return;
        // Who was to be dragged may have been disabled by the press.
        if (Receiver<DragHandler>(dragged_.Get()) != dragged_.Get()) return;
        isDragging_ = true;
        // The beginning reports the whole way since the press, the OnDrag after it only the last
        // move. At density 1, a press at x = 100 and moves to 106 and 112 begin the drag at 112
        // with a delta of 12, followed by an OnDrag of 6.
        const PointerEvent event{position_, pressedAt_, position_ - pressedAt_};
        Tell(dragged_, &DragHandler::OnBeginDrag, event);
        if (pressed_ != dragged_) Tell(std::exchange(pressed_, nullptr), &PressHandler::OnPointerUp, event);
    }
    Tell(dragged_, &DragHandler::OnDrag, PointerEvent{position_, pressedAt_, position_ - from});
}

void Pointer::Release() {
    const PointerEvent event{position_, pressedAt_};
    const Weak<Object> pressed = std::exchange(pressed_, nullptr), dragged = std::exchange(dragged_, nullptr);
    // Settled before any handler runs, since OnPointerUp may hide or move what lies under the
    // pointer.
    const bool isClick = pressed && pressed == PressReceiver(Under());
    Tell(pressed, &PressHandler::OnPointerUp, event);
    if (isClick) Tell(pressed, &PressHandler::OnPointerClick, event);
    if (std::exchange(isDragging_, false)) Tell(dragged, &DragHandler::OnEndDrag, event);
}

}  // namespace engine
