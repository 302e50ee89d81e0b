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
    bool isNew = false;

    int Quantity() const;
    void SetQuantity(int count);  // what runs out is no longer new
    void Add(int count);
};

struct PowerData : Holding {
    PowerData() = default;
    explicit PowerData(int count) { SetQuantity(count); }
    void Describe(json::Fields& f);
};

using Tiers = std::array<int, 3>;          // reached on each upgrade path
std::string DigitsOf(const Tiers& tiers);  // "200"
void DescribeTiers(json::Fields& f, Tiers& tiers);

// Not the behaviour of a power that has this name in `models`.
struct InstaTowerModel : Holding {
    Tiers tiers{};

    InstaTowerModel() { quantity = 1; }  // what a stored entry without a quantity stands for

    struct Highest {
        int tier, path;
    };
    Highest GetHighestTier() const;  // of equal ones the first
    int GetTotalUpgrades() const;
    static Tiers GetDefaultTiers() { return {}; }
    bool TiersEqual(const Tiers& other) const { return tiers == other; }

    // The same seed always gives the same tower; -1 draws from the game's own generator.
    static InstaTowerModel GenerateInstaTower(GameContext& context, int mainTier, int seed);
    void Describe(json::Fields& f);
};

// Screens keep its entries, none of which is null.
using InstaTowerGroup = std::vector<std::shared_ptr<InstaTowerModel>>;

}  // namespace player
