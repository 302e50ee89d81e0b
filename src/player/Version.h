#pragma once

#include <compare>
#include <optional>
#include <string_view>
#include <vector>

namespace player {

// Two to four numbers with dots between them. Of two that begin alike the shorter is the smaller: 1.2 < 1.2.0.
struct Version {
    std::vector<int> components;

    static std::optional<Version> Parse(std::string_view text);
    friend auto operator<=>(const Version&, const Version&) = default;
};

}  // namespace player
