/*
 * Turns the text of a saved key into numbers and back, with the same bounds both ways. Read is
 * strict and gives nothing at the first number that breaks the format, whereas Write pulls a
 * number to the nearest bound.
 */
#include "bridge/save/NumberFormat.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace bridge {

std::optional<std::vector<double>> NumberFormat::Read(std::string_view text) const {
    std::vector<double> numbers;
    while (!text.empty()) {
        const std::optional<double> number = util::ParseNumber<double>(util::TakeUntil(text, ','));
        // Put as a negated test so that NaN, which fails both comparisons, is refused too.
        if (!number || !(*number >= lowest && *number <= highest)) return {};
        if (isWhole && *number != std::floor(*number)) return {};
        // With `most` at 1, "12,13" fails here at its second number.
        if (std::ssize(numbers) == most) return {};
        numbers.push_back(*number);
    }
    if (std::ssize(numbers) < fewest) return {};
    return numbers;
}

std::optional<std::string> NumberFormat::Write(std::span<const double> numbers) const {
    std::string text;
    // Numbers past `most` are dropped, since Read would refuse the text.
    for (const double number : numbers.first(std::min<std::size_t>(numbers.size(), most))) {
        // std::clamp would let NaN through.
        if (std::isnan(number)) return {};
        const double within = std::clamp(number, lowest, highest);
        if (!text.empty()) text += ',';
        text += isWhole ? std::to_string(util::TruncToInt(within)) : util::ToGeneral(static_cast<float>(within));
    }
    return text;
}

std::string NumberFormat::Describe() const {
    const std::string count = fewest == most ? std::to_string(most) : fmt::format("{} to {}", fewest, most);
    return fmt::format("{} {}number{} from {} to {}", count, isWhole ? "whole " : "", most == 1 ? "" : "s",
                       util::ToGeneral(lowest), util::ToGeneral(highest));
}

}  // namespace bridge
