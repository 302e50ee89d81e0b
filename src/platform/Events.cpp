/*
 * Turns SDL's events into the engine's own. Translate switches on the event's type and leaves
 * window events, mouse buttons and keys to small helpers; where a helper finds no match, the event
 * is dropped. No state is kept, so the density and the height of the window must come with the
 * call: positions arrive in desktop points from the top and leave in pixels from the bottom. Typed
 * text is an event apart from the keys that made it.
 */
#include "platform/Events.h"

#include <SDL_events.h>

namespace platform {
namespace {

using engine::InputEvent;
using engine::Key;
using Kind = InputEvent::Kind;

// clang-format off
constexpr std::pair<SDL_Keycode, Key> kKeys[] = {
    {SDLK_ESCAPE, Key::Escape}, {SDLK_SPACE, Key::Space}, {SDLK_RETURN, Key::Return}, {SDLK_KP_ENTER, Key::KeypadEnter},
    {SDLK_TAB, Key::Tab}, {SDLK_BACKSPACE, Key::Backspace}, {SDLK_DELETE, Key::Delete}, {SDLK_INSERT, Key::Insert},
    {SDLK_HOME, Key::Home}, {SDLK_END, Key::End}, {SDLK_PAGEUP, Key::PageUp}, {SDLK_PAGEDOWN, Key::PageDown},
    {SDLK_LEFT, Key::LeftArrow}, {SDLK_RIGHT, Key::RightArrow}, {SDLK_UP, Key::UpArrow}, {SDLK_DOWN, Key::DownArrow},
    {SDLK_COMMA, Key::Comma}, {SDLK_PERIOD, Key::Period}, {SDLK_SLASH, Key::Slash}, {SDLK_BACKSLASH, Key::Backslash},
    {SDLK_SEMICOLON, Key::Semicolon}, {SDLK_QUOTE, Key::Quote}, {SDLK_BACKQUOTE, Key::BackQuote},
    {SDLK_MINUS, Key::Minus}, {SDLK_EQUALS, Key::Equals},
    {SDLK_LEFTBRACKET, Key::LeftBracket}, {SDLK_RIGHTBRACKET, Key::RightBracket},
    {SDLK_KP_0, Key::Keypad0}, {SDLK_KP_PLUS, Key::KeypadPlus}, {SDLK_KP_MINUS, Key::KeypadMinus},
    {SDLK_KP_MULTIPLY, Key::KeypadMultiply}, {SDLK_KP_DIVIDE, Key::KeypadDivide}, {SDLK_KP_PERIOD, Key::KeypadPeriod},
    {SDLK_LSHIFT, Key::LeftShift}, {SDLK_RSHIFT, Key::RightShift}, {SDLK_LCTRL, Key::LeftControl},
    {SDLK_RCTRL, Key::RightControl}, {SDLK_LALT, Key::LeftAlt}, {SDLK_RALT, Key::RightAlt},
    {SDLK_KP_EQUALS, Key::KeypadEquals}, {SDLK_LGUI, Key::LeftWindows}, {SDLK_RGUI, Key::RightWindows},
};
// clang-format on

Key After(Key first, int steps) { return static_cast<Key>(static_cast<int>(first) + steps); }

// The first rule that fits wins: digits by place, then Latin letters by sign, then the other
// signs, and at the end letters by place. So on a French keyboard the key that types "a" gives
// Key::A, although an American one has Q there.
Key KeyOf(const SDL_Keysym& symbol) {
    // The row of digits by its place: some layouts have them only with Shift.
    const SDL_Scancode place = symbol.scancode;
    // After only counts on, so Key must list its digits, letters and function keys in SDL's order.
    // The 4 lies three steps behind the 1 and gives Alpha1 + 3. SDL puts the 0 behind the 9, hence
    // its own line.
    if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_9) return After(Key::Alpha1, place - SDL_SCANCODE_1);
    if (place == SDL_SCANCODE_0) return Key::Alpha0;

    // A copy, since the sign may be replaced below by what an American keyboard has at this place.
    // The scancodes from MINUS to SLASH follow the order of that string: LEFTBRACKET is two steps
    // on and gives "[".
    SDL_Keycode code = symbol.sym;
    if (code >= SDLK_a && code <= SDLK_z) return After(Key::A, code - SDLK_a);
    // Where "[" takes a second key, as on a German keyboard, so do other signs: there they go by their place as well.
    if (place >= SDL_SCANCODE_MINUS && place <= SDL_SCANCODE_SLASH &&
        SDL_GetScancodeFromKey(SDLK_LEFTBRACKET) == SDL_SCANCODE_UNKNOWN)
        code = R"(-=[]\#;'`,./)"[place - SDL_SCANCODE_MINUS];
    if (code >= SDLK_F1 && code <= SDLK_F12) return After(Key::F1, code - SDLK_F1);
    // The keypad's 0 comes behind its 9 in SDL's count, so it is found in the table instead.
    if (code >= SDLK_KP_1 && code <= SDLK_KP_9) return After(Key::Keypad1, code - SDLK_KP_1);
    for (const auto& [known, key] : kKeys) {
        if (known == code) return key;
    }
    // A layout without Latin letters.
    if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z) return After(Key::A, place - SDL_SCANCODE_A);
    // Translate drops the press and the release of such a key.
    return Key::None;
}

std::optional<engine::PointerButton> ButtonOf(Uint8 button) {
    switch (button) {
        case SDL_BUTTON_LEFT: return engine::PointerButton::left;
        case SDL_BUTTON_RIGHT: return engine::PointerButton::right;
        case SDL_BUTTON_MIDDLE: return engine::PointerButton::middle;
        case SDL_BUTTON_X1: return engine::PointerButton::back;
        case SDL_BUTTON_X2: return engine::PointerButton::forward;
        default: return {};
    }
}

// SIZE_CHANGED also comes when the program itself sets the size, where SDL's RESIZED would not.
// The new size is not in the event.
std::optional<InputEvent> TranslateWindowEvent(const SDL_WindowEvent& event) {
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: return InputEvent{Kind::resize};
        case SDL_WINDOWEVENT_FOCUS_GAINED: return InputEvent{Kind::focusGained};
        case SDL_WINDOWEVENT_FOCUS_LOST: return InputEvent{Kind::focusLost};
        case SDL_WINDOWEVENT_LEAVE: return InputEvent{Kind::pointerLeave};
        default: return {};
    }
}

}  // namespace

// A position is the middle of its point, with the vertical axis turned around. At density 2 and a
// height of 1080 pixels, the point (10, 20) becomes (21, 1080 - 41) = (21, 1039).
std::optional<InputEvent> Translate(const SDL_Event& event, float density, float heightInPixels) {
    const auto at = [&](int x, int y) {
        return engine::Vector2{(x + 0.5f) * density, heightInPixels - (y + 0.5f) * density};
    };
    switch (event.type) {
        case SDL_QUIT: return InputEvent{Kind::quit};
        case SDL_WINDOWEVENT: return TranslateWindowEvent(event.window);
        case SDL_MOUSEMOTION: return InputEvent{Kind::pointerMove, at(event.motion.x, event.motion.y)};
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            const auto button = ButtonOf(event.button.button);
            if (!button) return {};
            const Kind kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::pointerDown : Kind::pointerUp;
            return InputEvent{kind, at(event.button.x, event.button.y), *button};
        }
        case SDL_MOUSEWHEEL:
            // The precise values keep the fractions of a step that a touchpad gives.
            return InputEvent{.kind = Kind::wheel,
                              .position = at(event.wheel.mouseX, event.wheel.mouseY),
                              .wheel = {event.wheel.preciseX, event.wheel.preciseY}};
        case SDL_KEYDOWN:
        case SDL_KEYUP: {
            const Key key = KeyOf(event.key.keysym);
            if (key == Key::None) return {};
            const Kind kind = event.type == SDL_KEYDOWN ? Kind::keyDown : Kind::keyUp;
            // SDL sends KEYDOWN again and again while a key is held; isRepeat tells these from the
            // first press.
            return InputEvent{.kind = kind, .key = key, .isRepeat = event.key.repeat != 0};
        }
        case SDL_TEXTINPUT: return InputEvent{.kind = Kind::text, .text = event.text.text};
        default: return {};
    }
}

}  // namespace platform
