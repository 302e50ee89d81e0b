/*
 * Turns loot entries into what a player sees: a title, an icon and a short description. The
 * methods read the entry's own fields and the game context, which supplies texts, power models and
 * the state of the collection event. An empty title, description or icon is a normal answer for a
 * kind that has nothing to show there. Kinds with one title key and one fixed picture come from a
 * macro, and the rest are written out.
 */
#include <fmt/core.h>

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "player/GameContext.h"
#include "player/loot/Loot.h"
#include "util/TextFormat.h"

// How each kind of loot is shown.
namespace player {

using util::ToGrouped;

std::string BaseLoot::GetMinDescription(const GameContext& context) const {
    // A single item needs no count, so the text stays empty unless the kind insists on one; a
    // quantity of 2 gives the formatted text.
    if (GetQuantity() <= 1 && !AlwaysDisplayQuantity()) return {};
    return context.texts.Format("Loot.Base.Description", ToGrouped(GetQuantity()));
}

std::string AmountLoot::GetMinDescription(const GameContext&) const { return ToGrouped(quantity); }

// The kinds whose title is one text and whose picture is always the same.
#define LOOKS(Kind, titleKey, icon)                                                                          \
    std::string Kind::GetTitle(const GameContext& context) const { return context.texts.GetText(titleKey); } \
    LootIcon Kind::GetIcon(const GameContext&) const { return {icon}; }
LOOKS(VezadoMoneyLoot, "Loot.VezadoMoney.Title", "vezadoMoneyIcon")
LOOKS(KnowledgePointsLoot, "Loot.KnowledgePoints.Title", "knowledgePointsIcon")
LOOKS(PowersPacksLoot, "Loot.PowerPacks.Title\ufeff", "powerPacksIcon")  // the key does end in that character
LOOKS(InstaVezadoPacksLoot, "Power packs", "instaTowerPacksIcon")
LOOKS(BigQuorbsModeLoot, "BigQuorbsMode", "bigQuorbsIcon")
LOOKS(SmallQuorbsModeLoot, "SmallQuorbsMode", "smallQuorbsIcon")
LOOKS(DoubleCashModeLoot, "Loot.DoubleCashMode.Title", "doubleCashModeIcon")
LOOKS(HeroBoosterLoot, "Loot.HeroBooster.Title", nullptr)
LOOKS(InstaVezadoLoot, baseTower, nullptr)  // its panel shows the tower's portrait
#undef LOOKS

std::string KnowledgePointsLoot::GetMinDescription(const GameContext& context) const {
    return context.texts.Format("Loot.BaseAdd.Description", ToGrouped(quantity));
}

std::string InstaVezadoLoot::GetMinDescription(const GameContext& context) const {
    // The count goes on a second line and only from 2 up: tiers 2, 0, 0 with quantity 3 give
    // "2-0-0" and then the count, with quantity 1 just "2-0-0".
    const std::string count = quantity >= 2 ? "\n" + context.texts.Format("Loot.Base.Description", quantity) : "";
    return fmt::format("{}-{}-{}{}", tiers[0], tiers[1], tiers[2], count);
}

// The highest of the tiers: 2, 0, 5 gives 5.
int InstaVezadoLoot::GetMainTier() const { return std::ranges::max(tiers); }

std::string TrophyLoot::GetTitle(const GameContext&) const { return "Trophies"; }
LootIcon TrophyLoot::GetIcon(const GameContext&) const { return {"trophyIcon"}; }

std::string CollectionEventLoot::GetTitle(const GameContext&) const { return {}; }
LootIcon CollectionEventLoot::GetIcon(const GameContext& context) const {
    // Outside an event the theme counts as NOT_SET, which gives an empty icon; otherwise the
    // theme's number goes with the icon name.
    const ThemeType theme = context.collection.IsEventActive() ? context.collection.Theme() : ThemeType::NOT_SET;
    if (theme == ThemeType::NOT_SET) return {};
    return {"collectionEventIcons", static_cast<int>(theme)};
}

std::string FullTowerUnlockLoot::GetTitle(const GameContext& context) const {
    // The tower's id is itself a text key, looked up first and then put into the title.
    return context.texts.Format("Loot.FullTowerUnlock.Title", context.texts.GetText(tower));
}
LootIcon FullTowerUnlockLoot::GetIcon(const GameContext&) const { return {"fullTowerUnlockIcon"}; }

std::string InstaRankLoot::GetTitle(const GameContext& context) const {
    return context.texts.Format("Loot.InstaRankToLevel.Title", rank);
}
std::string InstaRankLoot::GetMinDescription(const GameContext& context) const {
    return context.texts.Format("Loot.InstaRank.Description", ToGrouped(rank));
}
LootIcon InstaRankLoot::GetIcon(const GameContext&) const { return {"instaRankIcon"}; }

std::string PowerLoot::GetTitle(const GameContext& context) const { return context.texts.GetText(power); }
LootIcon PowerLoot::GetIcon(const GameContext& context) const {
    const models::PowerModel* model = context.Model().GetPowerWithName(power);
    // A power that the game model does not know gets an empty sprite instead of a null access.
    return {.sprite = model ? model->icon : Text()};
}

std::string RaceBadgeLoot::GetTitle(const GameContext&) const { return {}; }
// The enum's number goes with the icon name, so reordering RaceBadgeType affects pictures as well
// as names.
LootIcon RaceBadgeLoot::GetIcon(const GameContext&) const { return {"raceBadgeIcons", static_cast<int>(badgeType)}; }

std::string RandomInstaVezadoLoot::GetTitle(const GameContext& context) const {
    return context.texts.Format("Loot.RandomInstaTowerTier.Title", tier);
}
LootIcon RandomInstaVezadoLoot::GetIcon(const GameContext&) const { return {"randomInstaVezadoTierIcons", tier}; }

std::string RandomPowerLoot::GetTitle(const GameContext& context) const {
    if (randomPowerType == RandomPowerType::Attack) return context.texts.GetText("Loot.RandomAttackPower.Title");
    if (randomPowerType == RandomPowerType::Best) return context.texts.GetText("Loot.RandomBestPower.Title");
    // Loot text may give the type as a number, and such a value can be neither Attack nor Best.
    return "?";
}
LootIcon RandomPowerLoot::GetIcon(const GameContext&) const { return {"randomPowerIcon"}; }

std::string TowerXPLoot::GetTitle(const GameContext& context) const {
    return context.texts.Format("Loot.TowerXP.Title", context.texts.GetText(tower));
}
LootIcon TowerXPLoot::GetIcon(const GameContext&) const { return {"towerXPIcon"}; }

}  // namespace player
