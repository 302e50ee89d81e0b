/*
 * Converts numbers, points, lists and race times to text and back. The parsers build on each
 * other: ParsePoint cuts at the comma and hands both halves to ParseNumber, which trims them
 * first. Functions that return a string_view point into the caller's text, which must outlive the
 * result. The group separator is the one piece of shared state, and it has no lock.
 */
#include "util/TextFormat.h"

#include <fmt/core.h>

#include <charconv>
#include <cmath>

#include "util/Numbers.h"
#include "util/Vectors.h"

namespace util {
namespace {

template <class T>
std::string General(T value, int digits) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    if (value == 0) return "0";  // -0 too
    return fmt::format("{:.{}G}", value, digits);
}

std::string& GroupSeparator() {
    static std::string separator = ",";
    return separator;
}

}  // namespace

std::string ToGeneral(float value) { return General(value, 7); }
std::string ToGeneral(double value) { return General(value, 15); }

void SetGroupSeparator(std::string_view separator) { GroupSeparator() = separator; }

std::string ToGrouped(double value) {
    const double whole = std::round(value);
    // A value such as -0.4 rounds to -0 and must come out as "0", without a sign.
    if (!std::isfinite(whole) || whole == 0) return ToGeneral(whole);
    const std::string digits = fmt::format("{:.0f}", std::abs(whole));
    std::string result = whole < 0 ? "-" : "";
    for (std::size_t i = 0; i < digits.size(); ++i) {
        // A separator goes wherever a multiple of three digits remains. 1234567 has seven digits,
        // so it comes before indexes 1 and 4: 1,234,567.
        if (i > 0 && (digits.size() - i) % 3 == 0) result += GroupSeparator();
        result += digits[i];
    }
    return result;
}

template <class T>
std::optional<T> ParseNumber(std::string_view text) {
    text = Trim(text);
    // from_chars takes no leading plus, so one is removed. "+-5" keeps its plus and therefore
    // fails.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    // Reading must reach the end, so "12px" fails, and so does "1.5" as an int.
    if (error != std::errc() || stop != end) return {};
    return value;
}
// The template's body is visible only here, so another type needs its own line.
template std::optional<std::int32_t> ParseNumber(std::string_view);
template std::optional<std::int64_t> ParseNumber(std::string_view);
template std::optional<float> ParseNumber(std::string_view);
template std::optional<double> ParseNumber(std::string_view);

// "1, 2" works since blanks are trimmed. "1,2,3" fails because the second half, "2,3", is no
// number.
std::optional<Vector2> ParsePoint(std::string_view text) {
    const std::size_t comma = text.find(',');
    if (comma == text.npos) return {};
    const auto x = ParseNumber<float>(text.substr(0, comma)), y = ParseNumber<float>(text.substr(comma + 1));
    if (!x || !y || !std::isfinite(*x) || !std::isfinite(*y)) return {};
    return Vector2(*x, *y);
}

std::string_view Trim(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    const std::size_t first = text.find_first_not_of(kBlanks);
    return first == std::string_view::npos ? "" : text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}

std::string_view TakeUntil(std::string_view& text, char separator) {
    const std::string_view taken = text.substr(0, text.find(separator));
    // The comparison adds one for the separator only if there was one. "a," and "a" both leave an
    // empty text.
    text.remove_prefix(taken.size() + (taken.size() < text.size()));
    return taken;
}

bool IsSameIgnoringCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() && ToLower(a) == ToLower(b);
}

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) {
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    }
    return lower;
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (std::size_t at; (at = text.find(separator)) != std::string_view::npos; text.remove_prefix(at + 1)) {
        pieces.push_back(text.substr(0, at));
    }
    pieces.push_back(text);
    return pieces;
}

// "a b, ,c" gives "ab" and "c".
std::vector<Text> CommaSeperatedListToStringArray(std::string_view list) {
    std::vector<Text> result;
    std::string piece;
    const auto finish = [&] {
        if (!piece.empty()) result.emplace_back(piece);
        piece.clear();
    };
    for (char c : list) {
        if (c == ',') {
            finish();
        } else if (c != ' ') {
            piece += c;
        }
    }
    // No comma follows the last piece, so it is finished here.
    finish();
    return result;
}

std::vector<Text> SplitAtCommas(std::string_view list) {
    const std::vector<std::string_view> pieces = Split(list, ',');
    return {pieces.begin(), pieces.end()};
}

std::string ToRacePosition(int position) {
    if (position < 1) return std::to_string(position);
    const int last = position % 10;
    // The tens digit decides first: 112 % 100 / 10 is 1, hence 112th, while 21 gives 21st.
    const bool teen = position % 100 / 10 == 1;
    const char* suffix = teen ? "th" : last == 1 ? "st" : last == 2 ? "nd" : last == 3 ? "rd" : "th";
    return std::to_string(position) + suffix;
}

// Each unit is cut off, not rounded: 83459 gives 1 minute, 23 seconds and 45 hundredths, shown as
// 01:23.45.
std::string ToRaceTimeDisplay(int milliseconds) {
    const int hours = milliseconds / 3600000 % 24;
    const int minutes = milliseconds / 60000 % 60;
    const int seconds = milliseconds / 1000 % 60;
    const int hundredths = milliseconds % 1000 / 10;
    if (hours < 1) return fmt::format("{:02}:{:02}.{:02}", minutes, seconds, hundredths);
    return fmt::format("{:02}:{:02}:{:02}.{:02}", hours, minutes, seconds, hundredths);
}

std::string ToRaceTimeDisplay(float seconds) { return ToRaceTimeDisplay(TruncToInt(seconds * 1000)); }

}  // namespace util
