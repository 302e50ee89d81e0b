#pragma once

#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "player/loot/Loot.h"

namespace player {

// All that a player is given at once: rewards, gifts, purchases. It is written as loot text,
//
//     VezadoMoney:250#InstaVezado:DartVezado,200,1#RandomPower:Best,2
//
// To give it to the player, call Convert (which draws what is random, opens packs and adds up equal things), and Apply
// on the set that this returns. Copies of a set share its entries, which never change.
class LootSet : public std::vector<std::shared_ptr<const BaseLoot>> {
public:
    Text activeTower;  // the tower that Convert was called with: entries that name no tower are for this one

    // Neither fails: an entry that cannot be read is logged and skipped.
    static LootSet Deserialize(std::string_view data);
    static void Deserialize(std::string_view data, LootSet& appendTo);
    std::string Serialize() const;
    std::string GetDebugContents() const;

    LootSet Convert(GameContext& context, Text tower = "") const;
    void Apply(GameContext& context, LootFrom from) const;  // does not save
    void SortByType();
    void RemoveHiddenLoot();

    // These find entries of exactly class T, not of classes derived from it.
    template <class T>
    std::vector<std::shared_ptr<const T>> FindAllLootByType() const {
        std::vector<std::shared_ptr<const T>> found;
        for (const auto& entry : *this) {
            if (IsExactly<T>(*entry)) found.push_back(std::static_pointer_cast<const T>(entry));
        }
        return found;
    }
    template <class T>
    std::shared_ptr<const T> FindLootByType() const {
        const auto all = FindAllLootByType<T>();
        return all.empty() ? nullptr : all.front();
    }
    template <class T>
    int GetTotalQuantity() const {
        return TotalQuantityOf(typeid(T));
    }
    int GetVezadoMoney() const { return GetTotalQuantity<VezadoMoneyLoot>(); }
    int GetKnowledgePoints() const { return GetTotalQuantity<KnowledgePointsLoot>(); }
    int GetTowerXP() const { return GetTotalQuantity<TowerXPLoot>(); }
    int GetRandomPowersQuantity() const { return GetTotalQuantity<RandomPowerLoot>(); }
    int GetRandomInstaTowerQuantity() const { return GetTotalQuantity<RandomInstaVezadoLoot>(); }
    int GetInstaRankLevel() const;
    bool HasInstaRank() const { return GetTotalQuantity<InstaRankLoot>() > 0; }
    bool ContainsTowerUnlock() const { return GetTotalQuantity<FullTowerUnlockLoot>() > 0; }
    bool ContainsHeroBooser() const { return GetTotalQuantity<HeroBoosterLoot>() > 0; }

    // If the set already has an entry for the same thing, these raise its quantity.
    void AddVezadoMoney(int vezadoMoney);
    void AddKnowledgePoints(int knowledgePoints);
    void AddTrophies(int amount);
    void AddCollectionEventItem(const GameContext& context, int amount);  // only while such an event runs
    void AddPower(Text power, int quantity);
    void AddInstaTower(Text baseTower, const Tiers& tiers, int quantity);
    void AddRaceBadges(RaceBadgeType badgeType, int quantity);
    void AddRandomPower(RandomPowerType powerType, int quantity);

    // These always add an entry of their own.
    void AddTowerXP(Text tower, int towerXP);
    void AddRandomInstaVezado(Text fixedBaseVezado, int tier, int quantity, int seed = -1);
    void AddInstaRank(int rankLevel);
    void AddFullTowerUnlock(const GameContext& context, Text tower);  // does nothing if the game has no such tower
    void AddHeroBooster();
    void AddDoubleCashMode();
    void AddBigQuorbsMode();
    void AddSmallQuorbsMode();
    void AddPowersPacks(int quantity);
    void AddInstaTowersPacks(int quantity);

    // Converts what one of the game's products holds, and adds it to this set. Logs an error if there is no such
    // product.
    void AddProduct(GameContext& context, Text productID);

private:
    template <class T>
    static bool IsExactly(const BaseLoot& entry) {
        return typeid(entry) == typeid(T);
    }
    template <class T, class IsSameThing>
    void Merge(T added, IsSameThing isSameThing);
    int TotalQuantityOf(const std::type_info& kind) const;

    std::vector<Text> productsBeingOpened_;
};

}  // namespace player
