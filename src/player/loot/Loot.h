#pragma once

#include <string>

#include "player/loot/LootFrom.h"
#include "player/profile/Holdings.h"

// The kinds of loot: whatever a player can be given. LootText.cpp reads and writes their texts, LootRules.cpp says what
// the player gets, and LootLooks.cpp which title and picture a screen shows.
namespace player {

// Which picture stands for the loot. The screen that shows it loads the picture.
struct LootIcon {
    Text asset;      // a member of the loot screen's assets, such as "trophyIcon"; absent for none
    int index = -1;  // which one, if that member is a list; it may lie beyond the list's end
    Text sprite;     // the asset id of a sprite, in place of `asset`
};

class BaseLoot {
public:
    static constexpr char serializeSeparator = ',';

    virtual ~BaseLoot() = default;

    virtual int GetSortOrder() const { return 0; }
    virtual std::string GetTitle(const GameContext& context) const = 0;
    virtual std::string GetMinDescription(const GameContext& context) const;
    virtual LootIcon GetIcon(const GameContext& context) const = 0;
    virtual bool Display() const { return true; }                 // false: no screen shows it, the player just gets it
    virtual bool AlwaysDisplayQuantity() const { return false; }  // false: the screen leaves out a quantity of 1
    virtual int GetQuantity() const { return 1; }

    // First step: adds to the set what the current player will get. Random kinds are drawn here, and packs opened.
    virtual void Convert(GameContext& context, LootSet& newLootSet) const = 0;
    // Second step: gives it to the player. Random kinds and packs give nothing here, so convert them first.
    virtual void Apply(GameContext& context, LootFrom from) const = 0;

    virtual std::string_view KindName() const = 0;
    virtual std::string Serialize() const { return {}; }  // what follows "Kind:" in loot text
    std::string ToString() const;

protected:
    virtual std::string DebugFields() const { return {}; }
};

class BaseQuantityLoot : public BaseLoot {
public:
    explicit BaseQuantityLoot(int quantity) : quantity(quantity) {}
    int GetQuantity() const override { return quantity; }
    std::string Serialize() const override { return std::to_string(quantity); }

    int quantity;
};

// What every kind has to define. `Name` is the word for it in loot text.
#define LOOT_KIND(Name)                                                     \
    static constexpr std::string_view kName = #Name;                        \
    std::string_view KindName() const override { return kName; }            \
    std::string GetTitle(const GameContext& context) const override;        \
    LootIcon GetIcon(const GameContext& context) const override;            \
    void Convert(GameContext& context, LootSet& newLootSet) const override; \
    void Apply(GameContext& context, LootFrom from) const override

// Currencies. The player reads the amount as the description.
class AmountLoot : public BaseQuantityLoot {
public:
    using BaseQuantityLoot::BaseQuantityLoot;
    bool AlwaysDisplayQuantity() const override { return true; }
    std::string GetMinDescription(const GameContext& context) const override;
};

struct VezadoMoneyLoot final : AmountLoot {
    using AmountLoot::AmountLoot;
    LOOT_KIND(VezadoMoney);
};

struct TrophyLoot final : AmountLoot {
    using AmountLoot::AmountLoot;
    LOOT_KIND(Trophy);
};

struct CollectionEventLoot final : AmountLoot {
    using AmountLoot::AmountLoot;
    LOOT_KIND(CollectionEvent);
};

struct KnowledgePointsLoot final : AmountLoot {
    using AmountLoot::AmountLoot;
    LOOT_KIND(KnowledgePoints);
    std::string GetMinDescription(const GameContext& context) const override;
};

// These two give what the game's product of that kind holds: once, even if the quantity is higher.
struct PowersPacksLoot final : BaseQuantityLoot {
    using BaseQuantityLoot::BaseQuantityLoot;
    LOOT_KIND(PowersPacks);
};

struct InstaVezadoPacksLoot final : BaseQuantityLoot {
    using BaseQuantityLoot::BaseQuantityLoot;
    LOOT_KIND(InstaVezadoPacks);
};

struct BigQuorbsModeLoot final : BaseLoot {
    LOOT_KIND(BigQuorbsMode);
};

struct SmallQuorbsModeLoot final : BaseLoot {
    LOOT_KIND(SmallQuorbsMode);
};

struct DoubleCashModeLoot final : BaseLoot {
    LOOT_KIND(DoubleCashMode);
};

// Gives nothing.
struct HeroBoosterLoot final : BaseLoot {
    LOOT_KIND(HeroBooster);
    bool Display() const override { return false; }
    std::string DebugFields() const override { return " hero:"; }
};

// The player gets every upgrade of one tower.
struct FullTowerUnlockLoot final : BaseLoot {
    explicit FullTowerUnlockLoot(Text tower) : tower(tower) {}
    LOOT_KIND(FullTowerUnlock);
    bool Display() const override { return false; }
    std::string Serialize() const override;
    std::string DebugFields() const override;

    Text tower;
};

// Lifts the player to a rank, with all that the ranks on the way give.
struct InstaRankLoot final : BaseLoot {
    explicit InstaRankLoot(int rank) : rank(rank) {}
    LOOT_KIND(InstaRank);
    std::string GetMinDescription(const GameContext& context) const override;
    std::string Serialize() const override { return std::to_string(rank); }

    int rank;
};

// A ready-made tower, with these upgrades.
struct InstaVezadoLoot final : BaseQuantityLoot {
    InstaVezadoLoot(Text baseTower, Tiers tiers, int quantity)
        : BaseQuantityLoot(quantity), baseTower(baseTower), tiers(tiers) {}
    LOOT_KIND(InstaVezado);
    std::string GetMinDescription(const GameContext& context) const override;
    std::string Serialize() const override;
    std::string DebugFields() const override;
    int GetMainTier() const;
    bool TiersEqual(const Tiers& other) const { return tiers == other; }

    Text baseTower;
    Tiers tiers;
};

struct PowerLoot final : BaseQuantityLoot {
    PowerLoot(Text power, int quantity) : BaseQuantityLoot(quantity), power(power) {}
    LOOT_KIND(Power);
    std::string Serialize() const override;
    std::string DebugFields() const override;

    Text power;
};

struct RaceBadgeLoot final : BaseQuantityLoot {
    RaceBadgeLoot(RaceBadgeType badgeType, int quantity) : BaseQuantityLoot(quantity), badgeType(badgeType) {}
    LOOT_KIND(RaceBadge);
    std::string Serialize() const override;

    RaceBadgeType badgeType;
};

// A ready-made tower whose upgrades are drawn, and the tower too unless it is fixed.
struct RandomInstaVezadoLoot final : BaseQuantityLoot {
    RandomInstaVezadoLoot(Text fixedBaseTower, int tier, int quantity, int seed)
        : BaseQuantityLoot(quantity), tier(tier), fixedBaseTower(fixedBaseTower), seed(seed) {}
    LOOT_KIND(RandomInstaVezado);
    bool AlwaysDisplayQuantity() const override { return true; }
    std::string Serialize() const override;
    std::string DebugFields() const override;

    int tier;             // how many upgrades it has on its main path
    Text fixedBaseTower;  // empty: any tower of the game
    int seed;             // the same seed draws the same towers; -1 draws others each time
};

struct RandomPowerLoot final : BaseQuantityLoot {
    RandomPowerLoot(RandomPowerType type, int quantity) : BaseQuantityLoot(quantity), randomPowerType(type) {}
    LOOT_KIND(RandomPower);
    std::string Serialize() const override;
    std::string DebugFields() const override;

    RandomPowerType randomPowerType;
};

struct TowerXPLoot final : BaseQuantityLoot {
    TowerXPLoot(Text tower, int quantity) : BaseQuantityLoot(quantity), tower(tower) {}
    LOOT_KIND(TowerXP);
    bool Display() const override { return false; }
    bool AlwaysDisplayQuantity() const override { return true; }
    std::string Serialize() const override;
    std::string DebugFields() const override;

    Text tower;
};

#undef LOOT_KIND

}  // namespace player
