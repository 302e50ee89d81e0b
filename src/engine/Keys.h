#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace engine {

// clang-format off
#define ENGINE_KEYS(KEY) \
    KEY(None) \
    KEY(A) KEY(B) KEY(C) KEY(D) KEY(E) KEY(F) KEY(G) KEY(H) KEY(I) KEY(J) KEY(K) KEY(L) KEY(M) KEY(N) KEY(O) KEY(P) \
    KEY(Q) KEY(R) KEY(S) KEY(T) KEY(U) KEY(V) KEY(W) KEY(X) KEY(Y) KEY(Z) \
    KEY(Alpha0) KEY(Alpha1) KEY(Alpha2) KEY(Alpha3) KEY(Alpha4) KEY(Alpha5) KEY(Alpha6) KEY(Alpha7) KEY(Alpha8) \
    KEY(Alpha9) \
    KEY(Keypad0) KEY(Keypad1) KEY(Keypad2) KEY(Keypad3) KEY(Keypad4) KEY(Keypad5) KEY(Keypad6) KEY(Keypad7) \
    KEY(Keypad8) KEY(Keypad9) \
    KEY(F1) KEY(F2) KEY(F3) KEY(F4) KEY(F5) KEY(F6) KEY(F7) KEY(F8) KEY(F9) KEY(F10) KEY(F11) KEY(F12) \
    KEY(Escape) KEY(Space) KEY(Return) KEY(KeypadEnter) KEY(Tab) KEY(Backspace) KEY(Delete) KEY(Insert) KEY(Home) \
    KEY(End) KEY(PageUp) KEY(PageDown) KEY(LeftArrow) KEY(RightArrow) KEY(UpArrow) KEY(DownArrow) \
    KEY(Comma) KEY(Period) KEY(Slash) KEY(Backslash) KEY(Semicolon) KEY(Quote) KEY(BackQuote) KEY(Minus) KEY(Equals) \
    KEY(LeftBracket) KEY(RightBracket) \
    KEY(KeypadPlus) KEY(KeypadMinus) KEY(KeypadMultiply) KEY(KeypadDivide) KEY(KeypadPeriod) KEY(KeypadEquals) \
    KEY(Mouse1) KEY(Mouse2) KEY(Mouse3) KEY(Mouse4) KEY(LeftWindows) KEY(RightWindows) \
    KEY(LeftShift) KEY(RightShift) KEY(LeftControl) KEY(RightControl) KEY(LeftAlt) KEY(RightAlt)
// clang-format on

// By what is printed on it, not by where it lies. The pointer's buttons after the left one count as keys too.
enum class Key : std::uint8_t {
#define ENGINE_KEY(name) name,
    ENGINE_KEYS(ENGINE_KEY)
#undef ENGINE_KEY
};
inline constexpr int kKeyCount = static_cast<int>(Key::RightAlt) + 1;

std::string_view KeyName(Key key);
// Also by what people call them: `1`, `Enter`, `Shift`, `Ctrl`, `Left`. Case is ignored.
std::optional<Key> FindKey(std::string_view name);

}  // namespace engine
