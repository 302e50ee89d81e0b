/*
 * Turns dotted text into a version, or into nothing if a single piece does not fit: "1.2.3" gives
 * 1, 2, 3, while "7" and "1.x" give nothing.
 */
#include "player/Version.h"

#include "util/TextFormat.h"

namespace player {

std::optional<Version> Version::Parse(std::string_view text) {
    const std::vector<std::string_view> pieces = util::Split(text, '.');
    if (pieces.size() < 2 || pieces.size() > 4) return std::nullopt;
    Version version;
    for (const std::string_view piece : pieces) {
        const std::optional<int> number = util::ParseNumber<int>(piece);
        if (!number || *number < 0) return std::nullopt;
        version.components.push_back(*number);
    }
    return version;
}

}  // namespace player
