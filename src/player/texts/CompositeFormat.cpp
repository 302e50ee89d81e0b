/*
 * Turns a pattern with numbered braces into finished text. CompositeFormat copies the plain
 * stretches and hands what stands between two braces to Filled, which picks the argument, has
 * Formatted write it and pads the result. For a number with a specifier, StyleOf first reduces the
 * specifier to a NumberStyle, and Styled then writes the digits by it. A fault in any of these
 * steps comes back as nullopt and ends the whole call, so no half-filled text gets out.
 */
#include "player/texts/CompositeFormat.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "util/TextFormat.h"

namespace player {
namespace {

using Result = std::optional<std::string>;

// The digit limit clips a pattern of zeros and hashes, but refuses a letter specifier that asks
// for more.
constexpr int kMostDigits = 15, kWidestField = 200;

struct NumberStyle {
    int wholeDigits = 1, decimals = 0, optionalDecimals = 0;
    bool isGrouped = false;
};

std::optional<NumberStyle> StyleOf(std::string_view specifier) {
    if (specifier.find_first_not_of("0#.,") == std::string_view::npos) {
        const std::string_view whole = specifier.substr(0, specifier.find('.')),
                               fraction = specifier.substr(whole.size());
        const auto count = [](std::string_view part, char c) {
            return std::min<int>(std::ranges::count(part, c), kMostDigits);
        };
        // "#,##0.0#" gives one whole digit, one fixed decimal, one optional decimal and grouping.
        // A '#' before the point counts for nothing.
        return NumberStyle{count(whole, '0'), count(fraction, '0'), count(fraction, '#'), count(whole, ',') > 0};
    }
    // An empty specifier has already returned above, so there is a first character to skip.
    const std::optional<int> digits = util::ParseNumber<int>(specifier.substr(1));
    if (specifier.size() > 1 && (!digits || *digits < 0 || *digits > kMostDigits)) return std::nullopt;
    const std::string letter = util::ToLower(specifier.substr(0, 1));
    if (letter == "n") return NumberStyle{.decimals = digits.value_or(2), .isGrouped = true};
    if (letter == "f") return NumberStyle{.decimals = digits.value_or(2)};
    if (letter == "d") return NumberStyle{.wholeDigits = digits.value_or(1)};
    return std::nullopt;
}

// Halves go away from zero.
std::string Styled(double number, const NumberStyle& style) {
    const int places = style.decimals + style.optionalDecimals;
    double scale = 1;
    for (int i = 0; i < places; ++i) scale *= 10;
    // Rounding the magnitude, not the signed number, treats both signs alike: with one decimal,
    // -0.25 becomes 0.3 here and gets its sign back at the end.
    const double rounded = std::round(std::abs(number) * scale) / scale;
    // Infinity, NaN and a number that overflows when scaled have no digits to cut up below.
    if (!std::isfinite(rounded)) return util::ToGeneral(number);

    const std::string digits = fmt::format("{:.{}f}", rounded, places);
    // With no places this is empty, and so is the point later. Zeros are then dropped down to the
    // fixed decimals: 2.5 under "0.##" goes from "50" to "5".
    std::string fraction = digits.substr(digits.size() - places);
    while (std::ssize(fraction) > style.decimals && fraction.back() == '0') fraction.pop_back();
    const std::string whole = style.isGrouped
                                  ? util::ToGrouped(std::floor(rounded))
                                  : fmt::format("{:0>{}}", digits.substr(0, digits.find('.')), style.wholeDigits);
    // The sign depends on the rounded value too, so -0.4 without decimals reads "0" and not "-0".
    return (number < 0 && rounded > 0 ? "-" : "") + whole + (fraction.empty() ? "" : ".") + fraction;
}

Result Formatted(const FormatArgument& argument, std::string_view specifier) {
    if (!argument.number) return std::string(argument.text);
    if (specifier.empty()) {
        return argument.isSingle ? util::ToGeneral(static_cast<float>(*argument.number))
                                 : util::ToGeneral(*argument.number);
    }
    const std::optional<NumberStyle> style = StyleOf(specifier);
    return style ? Result(Styled(*argument.number, *style)) : std::nullopt;
}

// What stands between the braces: INDEX[,WIDTH][:SPECIFIER].
Result Filled(std::string_view item, std::span<const FormatArgument> arguments) {
    const std::string_view head = item.substr(0, item.find(':'));
    const std::vector<std::string_view> numbers = util::Split(head, ',');
    // An index that is no number becomes -1 and fails the range check below.
    const int index = util::ParseNumber<int>(numbers[0]).value_or(-1);
    const std::optional<int> width = numbers.size() == 1 ? 0 : util::ParseNumber<int>(numbers[1]);
    if (index < 0 || index >= std::ssize(arguments) || !width || *width < -kWidestField || *width > kWidestField) {
        return std::nullopt;
    }
    // Without a colon the head is the whole item, and substr would throw for a start one past its
    // end; the min prevents that.
    const Result text = Formatted(arguments[index], item.substr(std::min(head.size() + 1, item.size())));
    if (!text) return std::nullopt;
    return *width < 0 ? fmt::format("{:<{}}", *text, -*width) : fmt::format("{:>{}}", *text, *width);
}

}  // namespace

Result CompositeFormat(std::string_view pattern, std::span<const FormatArgument> arguments) {
    std::string text;
    for (std::size_t brace; (brace = pattern.find_first_of("{}")) != std::string_view::npos;) {
        text += pattern.substr(0, brace);
        pattern.remove_prefix(brace);
        if (pattern.starts_with("{{") || pattern.starts_with("}}")) {
            text += pattern[0];
            pattern.remove_prefix(2);
            continue;
        }
        // Doubled braces are dealt with above, so an end of 0 is a lone closing brace, and npos is
        // an opening one that is never closed.
        const std::size_t end = pattern.find('}');
        const Result item =
            end == 0 || end == pattern.npos ? std::nullopt : Filled(pattern.substr(1, end - 1), arguments);
        if (!item) return std::nullopt;
        text += *item;
        pattern.remove_prefix(end + 1);
    }
    return text.append(pattern);
}

}  // namespace player
