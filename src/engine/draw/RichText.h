#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Color.h"

namespace engine {

struct TextStyle;

struct StyledCharacter {
    char32_t character;
    std::uint32_t offset;  // in the text, in bytes
    float scale;           // of the style's size
    float cell;            // in em: the width that it takes, whatever its own; 0 for its own
    std::optional<Color> color;
};

// Appends what a text shows: its tags carried out, if the style is rich, and its case changed.
void ReadRichText(std::string_view text, const TextStyle& style, std::vector<StyledCharacter>& characters);

// Makes a piece of a rich text show as it stands: for what players and peers wrote.
std::string EscapeRichText(std::string_view text);
// What a rich text shows, without its tags.
std::string PlainText(std::string_view rich);

}  // namespace engine
