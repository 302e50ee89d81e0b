#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace util {

// All zero until it is given a value. The bytes stand in the order of the text.
struct Guid {
    std::array<std::uint8_t, 16> bytes{};

    static Guid New();  // version 4, from the system's source of randomness

    // 32 digits in either case, with or without the four hyphens.
    static std::optional<Guid> Parse(std::string_view text);
    std::string ToString() const;  // 36 characters, lower case

    bool IsEmpty() const { return *this == Guid(); }
    std::uint32_t Hash() const;

    friend auto operator<=>(const Guid&, const Guid&) = default;
};

}  // namespace util
