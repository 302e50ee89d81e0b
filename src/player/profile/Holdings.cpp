/*
 * Keeps counts of holdings as whole numbers over a stored double, draws ready-made towers, and
 * turns both into JSON and back. Add reads the truncated count, adds with saturation and hands the
 * result to SetQuantity, which also drops the new mark once nothing is left. GenerateInstaTower
 * puts upgrades on at most two of the three paths.
 */
#include "player/profile/Holdings.h"

#include <algorithm>
#include <optional>

#include "json/Json.h"
#include "player/GameContext.h"
#include "util/Numbers.h"
#include "util/SeededRandom.h"

namespace player {

int Holding::Quantity() const { return util::TruncToInt(quantity); }

void Holding::SetQuantity(int count) {
    quantity = count;
    if (count <= 0) isNew = false;
}

// A fraction in the stored value is lost here: 2.7 and 1 give 3.
void Holding::Add(int count) { SetQuantity(util::SaturatingAdd(Quantity(), count)); }

void PowerData::Describe(json::Fields& f) { FIELDS(quantity, isNew); }

std::string DigitsOf(const Tiers& tiers) {
    std::string digits;
    for (const int tier : tiers) digits += std::to_string(tier);
    return digits;
}

void DescribeTiers(json::Fields& f, Tiers& tiers) {
    const auto setTiers = [&tiers](const std::vector<int>& stored) {
        // Cleared first, so a stored list that does not have three entries leaves 0-0-0 and not
        // the old tiers.
        tiers = {};
        if (stored.size() == tiers.size()) std::ranges::copy(stored, tiers.begin());
    };
    f.Property("tiers", [&tiers] { return std::vector<int>(tiers.begin(), tiers.end()); }, setTiers);
}

InstaTowerModel::Highest InstaTowerModel::GetHighestTier() const {
    Highest highest{0, 0};
    for (int path = 0; path < std::ssize(tiers); ++path) {
        if (tiers[path] > highest.tier) highest = {tiers[path], path};
    }
    return highest;
}

int InstaTowerModel::GetTotalUpgrades() const {
    return util::SaturatingAdd(util::SaturatingAdd(tiers[0], tiers[1]), tiers[2]);
}

// The order of the draws is stored, so to speak: a crate's seed must give the same towers in every version.
InstaTowerModel InstaTowerModel::GenerateInstaTower(GameContext& context, int mainTier, int seed) {
    util::SeededRandom seeded(seed);
    const auto drawBelow = [&](int count) { return seed == -1 ? context.random.Next(count) : seeded.Range(0, count); };

    const int mainPath = drawBelow(3);
    int secondPath = drawBelow(2);
    // Steps over the main path without drawing again: if that is 1, the draws 0 and 1 become paths
    // 0 and 2.
    if (secondPath >= mainPath) ++secondPath;

    InstaTowerModel tower;
    tower.tiers[mainPath] = mainTier;
    // A main tier of 2 allows 0 or 1 here, a higher one up to 2.
    if (mainTier > 1) tower.tiers[secondPath] = drawBelow(mainTier == 2 ? 2 : 3);
    return tower;
}

void InstaTowerModel::Describe(json::Fields& f) {
    DescribeTiers(f, tiers);
    f.Property(
        "quantity", [this] { return std::optional(quantity); },
        [this](std::optional<double> stored) { quantity = stored.value_or(1); });
    FIELDS(isNew);
}

}  // namespace player
