#pragma once

#include <concepts>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace player {

// A number or a text, for as long as the call lasts.
struct FormatArgument {
    FormatArgument(std::integral auto number) : number(static_cast<double>(number)) {}
    FormatArgument(float number) : number(number), isSingle(true) {}
    FormatArgument(double number) : number(number) {}
    FormatArgument(const std::convertible_to<std::string_view> auto& text) : text(text) {}

    std::optional<double> number;
    bool isSingle = false;
    std::string_view text;
};

// Fills in {0}, {1,5} (padded; on the right when negative) and, for numbers, {0:N0} (grouped), {0:F2}, {0:D3}, {0:00}
// and {0:0.##}. Braces are doubled to mean themselves. Nothing for a pattern that is faulty or lacks an argument.
std::optional<std::string> CompositeFormat(std::string_view pattern, std::span<const FormatArgument> arguments);

}  // namespace player
