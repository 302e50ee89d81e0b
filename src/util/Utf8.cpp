/*
 * Decodes and encodes UTF-8 one character at a time. NextCharacter does the checking, and the
 * scanning functions call it until the offset reaches the end, so they agree on what is malformed.
 * AppendCharacter goes the other way.
 */
#include "util/Utf8.h"

namespace util {

// `offset` must be below the text's size. After an error it has moved by just one byte, so reading
// resumes at the very next one.
char32_t NextCharacter(std::string_view text, std::size_t& offset) {
    const auto first = static_cast<unsigned char>(text[offset++]);
    if (first < 0x80) return first;
    if (first < 0xC0 || first >= 0xF8) return kReplacementCharacter;
    const std::size_t following = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    if (text.size() - offset < following) return kReplacementCharacter;

    // The mask keeps the payload of the first byte: 0x1F, 0x0F or 0x07 for one, two or three
    // following bytes. C3 A9 gives 3, then 3 << 6 | 0x29 = 0xE9.
    char32_t character = first & (0x3F >> following);
    for (const char byte : text.substr(offset, following)) {
        if ((byte & 0xC0) != 0x80) return kReplacementCharacter;
        character = character << 6 | (byte & 0x3F);
    }
    // Refuses characters written with more bytes than they need, such as C0 80 for 0.
    constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
    const bool isSurrogate = character >= 0xD800 && character < 0xE000;
    if (character < smallest[following] || character > 0x10FFFF || isSurrogate) return kReplacementCharacter;
    offset += following;
    return character;
}

int FirstLineThatIsNoUtf8(std::string_view text) {
    int line = 1;
    for (std::size_t at = 0; at < text.size();) {
        const char32_t character = NextCharacter(text, at);
        if (character == kReplacementCharacter) return line;
        line += character == '\n';
    }
    return 0;
}

// Each byte that fails to decode counts as one character.
std::size_t CountCharacters(std::string_view text) {
    std::size_t count = 0;
    for (std::size_t offset = 0; offset < text.size(); ++count) NextCharacter(text, offset);
    return count;
}

// U+20AC has two following bytes and becomes E2 82 AC. NextCharacter reads the result back only if
// the character is at most 0x10FFFF and no surrogate.
void AppendCharacter(std::string& text, char32_t character) {
    const int following = character >= 0x10000 ? 3 : character >= 0x800 ? 2 : character >= 0x80 ? 1 : 0;
    constexpr char32_t marks[] = {0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(marks[following] | character >> 6 * following);
    for (int i = following - 1; i >= 0; --i) text += static_cast<char>(0x80 | (character >> 6 * i & 0x3F));
}

}  // namespace util
