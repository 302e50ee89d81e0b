/*
 * Turns the device's queue of events into the state of keys and pointer for one frame. Each Read
 * forgets the last frame's changes, polls, then applies and announces events in order until one
 * must wait. That one and all behind it stay queued for the next frame.
 */
#include "engine/Input.h"

#include "async/Loop.h"
#include "engine/objects/Stage.h"

namespace engine {

using Kind = InputEvent::Kind;

template <std::size_t N>
void Input::Switches<N>::Set(std::size_t index, bool down) {
    // A repeated state is no change, so it marks neither a press nor a release.
    if (held[index] == down) return;
    held[index] = down;
    (down ? pressed : released)[index] = true;
}

Input& Input::Current() { return Stage::Current().GetInput(); }

Key Input::AnyKeyPressed() const {
    for (int key = 1; key < kKeyCount; ++key) {
        if (keys_.pressed[key]) return static_cast<Key>(key);
    }
    return Key::None;
}

void Input::SetTyping(bool isTyping) {
    isTyping_ = isTyping;
    device_.SetTextInput(isTyping);
}

// In one frame a button changes only once, and the pointer stays where that happened. So code that polls misses no
// quick click.
bool Input::MustWait(const InputEvent& event) const {
    // If a press and its release arrive together, the press counts in this frame and the release
    // in the next.
    const bool isOfPointer =
        event.kind == Kind::pointerMove || event.kind == Kind::pointerDown || event.kind == Kind::pointerUp;
    return isOfPointer && (buttons_.pressed.any() || buttons_.released.any());
}

void Input::Read() {
    keys_.pressed = keys_.released = {};
    buttons_.pressed = buttons_.released = {};
    device_.PollEvents(events_);
    std::size_t done = 0;
    // The count is taken beforehand, so what a listener injects waits for the next frame.
    for (const std::size_t count = events_.size(); done < count && !MustWait(events_[done]); ++done) {
        // Moved out, because a listener's Inject may reallocate the queue.
        const InputEvent event = std::move(events_[done]);
        Apply(event);
        async::Guarded("input", [&] { onEvent.Raise(event); });
    }
    events_.erase(events_.begin(), events_.begin() + done);
    async::Guarded("input", [this] { onRead.Raise(); });
}

void Input::SetButton(PointerButton button, bool down) {
    buttons_.Set(Index(button), down);
    // Right is 1 and gives Mouse1 + 1 - 1, so Mouse1; forward is 4 and gives Mouse4.
    if (button != PointerButton::left) keys_.Set(Index(Key::Mouse1) + Index(button) - 1, down && !isTyping_);
}

void Input::Apply(const InputEvent& event) {
    switch (event.kind) {
        case Kind::pointerDown:
        case Kind::pointerUp: SetButton(event.button, event.kind == Kind::pointerDown); [[fallthrough]];
        case Kind::pointerMove: position_ = event.position; break;
        case Kind::keyDown:
            if (!isTyping_ && !event.isRepeat) keys_.Set(Index(event.key), true);
            break;
        // Obeyed while typing too, or a key held since before would stay held.
        case Kind::keyUp: keys_.Set(Index(event.key), false); break;
        case Kind::focusLost: keys_.held = {}; break;
        case Kind::quit: Stage::Current().Quit(); break;
        default: break;
    }
}

}  // namespace engine
