/*
 * Holds a color as four floats, with the arithmetic to blend, fade and tint it; nothing here
 * clamps the results.
 */
#pragma once

#include <optional>
#include <string_view>

namespace engine {

// Straight, not premultiplied; each part from 0 to 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    // Defined below, since the struct is still incomplete here.
    static const Color white;
    static const Color black;
    static const Color clear;

    // `#rgb`, `#rgba`, `#rrggbb` or `#rrggbbaa`. Names are the palette's: see Assets::FindColor.
    static std::optional<Color> FromHex(std::string_view text);
    // Goes beyond `to` if t is above 1: from 0 to 1 with t = 1.5 gives 1.5.
    static constexpr Color Lerp(Color from, Color to, float t) {
        return {from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t,
                from.a + (to.a - from.a) * t};
    }

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Color Faded(float factor) const { return {r, g, b, a * factor}; }

    // Tints part by part; white changes nothing.
    friend constexpr Color operator*(Color x, Color y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
    friend constexpr bool operator==(const Color&, const Color&) = default;
};

inline constexpr Color Color::white{1, 1, 1, 1};
inline constexpr Color Color::black{0, 0, 0, 1};
inline constexpr Color Color::clear{0, 0, 0, 0};

}  // namespace engine
