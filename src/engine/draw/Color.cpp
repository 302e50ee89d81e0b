/*
 * Reads a color from hexadecimal digits, and gives nothing for text of another form.
 */
#include "engine/draw/Color.h"

#include <charconv>

namespace engine {

std::optional<Color> Color::FromHex(std::string_view text) {
    if (!text.starts_with('#')) return {};
    text.remove_prefix(1);
    if (text.size() != 3 && text.size() != 4 && text.size() != 6 && text.size() != 8) return {};

    const std::size_t digits = text.size() > 4 ? 2 : 1;
    // Alpha stays 1 if not given.
    float parts[4] = {1, 1, 1, 1};
    for (std::size_t i = 0; i * digits < text.size(); ++i) {
        const char* begin = text.data() + i * digits;
        unsigned value = 0;
        // Stops early at a wrong character, so "#12g" is refused.
        if (std::from_chars(begin, begin + digits, value, 16).ptr != begin + digits) return {};
        // Thus "f" and "ff" both become 1.
        parts[i] = static_cast<float>(value) / (digits == 2 ? 255 : 15);
    }
    return Color{parts[0], parts[1], parts[2], parts[3]};
}

}  // namespace engine
