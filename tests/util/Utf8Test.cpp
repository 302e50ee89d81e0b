/*
 * Checks that UTF-8 text is written and read back character by character, and that malformed bytes
 * become U+FFFD without taking valid characters along.
 */
#include "util/Utf8.h"

#include <gtest/gtest.h>

namespace util {
namespace {

std::u32string Decoded(std::string_view text) {
    std::u32string characters;
    // NextCharacter has to move the offset forward even on malformed input, or this loop would not
    // end.
    for (std::size_t offset = 0; offset < text.size();) characters += NextCharacter(text, offset);
    return characters;
}

TEST(Utf8, CharactersOfEveryLengthGoThereAndBack) {
    std::string text;
    // These take one, two, three and four bytes in turn.
    for (const char32_t character : std::u32string_view(U"aé€🍉")) AppendCharacter(text, character);
    EXPECT_EQ(text, "aé€🍉");
    EXPECT_EQ(Decoded(text), U"aé€🍉");
}

TEST(Utf8, WhatIsMalformedNeverSwallowsItsNeighbours) {
    EXPECT_EQ(Decoded("a\xC3"), U"a\uFFFD");
    // 0xE2 announces two more bytes, but '<' cannot be one of them and must survive.
    EXPECT_EQ(Decoded("\xE2<b"), U"\uFFFD<b");
    EXPECT_EQ(Decoded("\xC0\xBC"), U"\uFFFD\uFFFD");  // a '<' in disguise
    // These bytes would encode a surrogate, U+D800, which UTF-8 does not allow.
    EXPECT_EQ(Decoded("\xED\xA0\x80"), U"\uFFFD\uFFFD\uFFFD");
}

}  // namespace
}  // namespace util
