#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "util/Text.h"

// Values to text and back. Nothing here looks at the language of the system.
namespace util {

struct Vector2;

// For what is saved, sent or compared: "." before the fraction, no grouping, up to 7 digits that count (15 for a
// double). Whole values have no fraction; very large and very small ones get an exponent: 1E+07. Ints go through
// std::to_string.
std::string ToGeneral(float value);
std::string ToGeneral(double value);

// For the player: rounded to a whole number, halves away from zero, in groups of three.
std::string ToGrouped(double value);
// "," unless the player's language has another one. To be set once at start.
void SetGroupSeparator(std::string_view separator);

// Reads int, std::int64_t, float or double. Blanks around the number are ignored; anything else that is not part of it,
// or a number that does not fit, gives nothing.
template <class T>
std::optional<T> ParseNumber(std::string_view text);
// "x,y", both finite.
std::optional<Vector2> ParsePoint(std::string_view text);

std::string_view Trim(std::string_view text);  // without the white space at its ends
std::string ToLower(std::string_view text);    // of A to Z
bool IsSameIgnoringCase(std::string_view a, std::string_view b);
inline constexpr std::string_view kByteOrderMark = "\xef\xbb\xbf";  // of UTF-8
constexpr std::string_view WithoutByteOrderMark(std::string_view text) {
    return text.substr(text.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0);
}
// What stands before the first separator, or all; it leaves `text` together with that separator.
std::string_view TakeUntil(std::string_view& text, char separator);
// At least one piece; empty ones stay.
std::vector<std::string_view> Split(std::string_view text, char separator);

// The pieces between the commas. Every blank goes, those within a piece too, and so do empty pieces.
std::vector<Text> CommaSeperatedListToStringArray(std::string_view list);
// The pieces as they are, blanks and all; at least one.
std::vector<Text> SplitAtCommas(std::string_view list);

// "true" and, as some definitions have it, "!true". Nothing else, "True" neither.
constexpr bool IsStringTrue(std::string_view text) { return text == "true" || text == "!true"; }

std::string ToRacePosition(int position);  // 1st, 2nd, 3rd, 4th, 11th; below 1 the bare number

// Minutes, seconds and hundredths, with the hours in front if there are any: 01:23.45. Whole days are dropped.
std::string ToRaceTimeDisplay(int milliseconds);
std::string ToRaceTimeDisplay(float seconds);

constexpr float BytesToMegabytes(std::uint32_t bytes) { return static_cast<float>(bytes) / 1000000; }

}  // namespace util
