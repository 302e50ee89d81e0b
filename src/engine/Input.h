#pragma once

#include <bitset>
#include <string_view>
#include <vector>

#include "engine/Device.h"
#include "util/Event.h"

namespace engine {

// Keys and pointer as they are in this frame. Controls hear of the pointer by themselves (ui/Pointer.h).
class Input {
public:
    explicit Input(Device& device) : device_(device) {}
    static Input& Current();

    bool IsHeld(Key key) const { return keys_.held[Index(key)]; }
    bool WasPressed(Key key) const { return keys_.pressed[Index(key)]; }
    bool WasReleased(Key key) const { return keys_.released[Index(key)]; }
    Key AnyKeyPressed() const;  // None if there is none
    bool IsShiftHeld() const { return IsHeld(Key::LeftShift) || IsHeld(Key::RightShift); }

    Vector2 PointerPosition() const { return position_; }  // in pixels from the bottom left
    bool IsHeld(PointerButton button) const { return buttons_.held[Index(button)]; }
    bool WasPressed(PointerButton button) const { return buttons_.pressed[Index(button)]; }
    bool WasReleased(PointerButton button) const { return buttons_.released[Index(button)]; }

    // While a text field has the keys, only it hears of them: none counts as pressed or held here.
    void SetTyping(bool isTyping);
    bool IsTyping() const { return isTyping_; }

    // As if it came from the device, in the next frame.
    void Inject(InputEvent event) { events_.push_back(std::move(event)); }
    void Read();

    util::Event<const InputEvent&> onEvent;
    util::Event<> onRead;  // once a frame, after its events
    // Raised when the player asks for what the rules forbid, with words for the log. A script fails, unless it expects
    // this.
    util::Event<std::string_view> onRefused;

private:
    template <std::size_t N>
    struct Switches {
        std::bitset<N> held, pressed, released;
        void Set(std::size_t index, bool down);
    };
    static constexpr std::size_t Index(auto value) { return static_cast<std::size_t>(value); }
    bool MustWait(const InputEvent& event) const;
    void Apply(const InputEvent& event);
    void SetButton(PointerButton button, bool down);

    Device& device_;
    std::vector<InputEvent> events_;
    Switches<kKeyCount> keys_;
    Switches<5> buttons_;
    Vector2 position_{-1, -1};
    bool isTyping_ = false;
};

}  // namespace engine
