#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "player/Forward.h"

// The powers and ready-made towers that a player holds.
namespace player {

class Holding {
public:
    double quantity = 0;
    bool isNew = false;  // screens mark it until the player has looked at it

    int Quantity() const;
    void SetQuantity(int count);  // with none left, it is no longer new
    void Add(int count);
};

struct PowerData : Holding {
    PowerData() = default;
    explicit PowerData(int count) { SetQuantity(count); }
    void Describe(json::Fields& f);
};

using Tiers = std::array<int, 3>;          // how many upgrades a tower has on each path
std::string DigitsOf(const Tiers& tiers);  // "200"
void DescribeTiers(json::Fields& f, Tiers& tiers);

// A kind of ready-made tower, and how many of them the player holds. (models::InstaTowerModel is something else: what a
// power does that places such a tower.)
struct InstaTowerModel : Holding {
    Tiers tiers{};

    InstaTowerModel() { quantity = 1; }  // what a stored entry without a quantity stands for

    struct Highest {
        int tier, path;
    };
    Highest GetHighestTier() const;  // if two paths are equal, the first
    int GetTotalUpgrades() const;
    static Tiers GetDefaultTiers() { return {}; }
    bool TiersEqual(const Tiers& other) const { return tiers == other; }

    // Draws the upgrades. The same seed always draws the same; -1 draws others each time.
    static InstaTowerModel GenerateInstaTower(GameContext& context, int mainTier, int seed);
    void Describe(json::Fields& f);
};

// All that a player holds of one base tower. No entry is null. Screens keep pointers to the entries.
using InstaTowerGroup = std::vector<std::shared_ptr<InstaTowerModel>>;

}  // namespace player
