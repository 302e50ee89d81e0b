#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The values of a saved tower's or shot's keys: numbers with commas between them.
namespace bridge {

// What a match never reaches, and what cannot overflow when the match goes on from there.
inline constexpr double kMostSavedAmount = 1e15;
inline constexpr double kMostSavedCount = 2'000'000'000;  // ticks and ids too
inline constexpr double kFarthestSavedPlace = 100'000;

struct NumberFormat {
    static constexpr int kAnyCount = 10'000;

    double lowest, highest;
    bool isWhole = false;
    int fewest = 1, most = 1;

    // Nothing when the text is not of this format. A comma at the end is allowed.
    std::optional<std::vector<double>> Read(std::string_view text) const;
    // What is out of bounds is written as the bound. Nothing when one is no number at all.
    std::optional<std::string> Write(std::span<const double> numbers) const;
    std::string Describe() const;  // for errors
};

}  // namespace bridge
