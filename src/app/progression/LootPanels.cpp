#include "app/progression/LootPanels.h"

#include <algorithm>

#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/loot/LootSet.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace app {

ENUM_NAMES(LootThemeType, Small, Medium)

namespace {

const Sprite* At(const std::vector<const Sprite*>& sprites, int index) {
    return index >= 0 && index < std::ssize(sprites) ? sprites[index] : nullptr;
}

const Sprite* PortraitOf(const player::InstaVezadoLoot& loot) {
    const models::TowerModel* tower = GameData().GetTower(loot.baseTower, loot.tiers[0], loot.tiers[1], loot.tiers[2]);
    if (!tower) util::LogError("Null Tower Model returned for InstaVezadoRewardPanel");
    return tower ? GetSprite(tower->portrait) : nullptr;
}

}  // namespace

DEFINE_COMPONENT(BaseLootItemPanel) {
    FIELDS(shortDescription, icon);
    OPTIONAL_FIELDS(title);
}

void BaseLootItemPanel::Bind(const player::BaseLoot& loot) {
    shortDescription->SetText(loot.GetMinDescription(Context()));
    icon->SetSprite(LootScreen::instance->GetIcon(loot));
    if (title) title->SetText(loot.GetTitle(Context()));
}

void LootScreen::Asset::Describe(engine::Fields& f) { FIELDS(name, sprites); }

DEFINE_COMPONENT(LootScreen) { FIELDS(assets, modifierSprites, small, medium); }

const Sprite* LootScreen::GetIcon(const player::BaseLoot& loot) const {
    if (const auto* tower = dynamic_cast<const player::InstaVezadoLoot*>(&loot)) return PortraitOf(*tower);
    const player::LootIcon icon = loot.GetIcon(Context());
    const auto asset = std::ranges::find(assets, icon.asset, &Asset::name);
    return asset == assets.end() ? GetSprite(icon.sprite) : At(asset->sprites, std::max(icon.index, 0));
}

const Sprite* LootScreen::GetModifierSprite(int challengeModifier) const {
    return At(modifierSprites, challengeModifier);
}

BaseLootItemPanel& LootScreen::CreatePanel(LootThemeType theme, const player::BaseLoot& loot, Object& parent) const {
    auto& panel = (theme == LootThemeType::Small ? small : medium)
                      ->Instantiate(loot.KindName(), parent)
                      .Require<BaseLootItemPanel>();
    panel.Bind(loot);
    return panel;
}

DEFINE_COMPONENT(LootPanel) { FIELDS(theme, lootContainer); }

void LootPanel::Bind(const player::LootSet& lootSet) {
    for (Object* former : std::vector(lootContainer->Children())) former->DestroyNow();
    for (const auto& loot : lootSet) {
        const bool isOutOfSeason =
            loot->KindName() == player::CollectionEventLoot::kName && !Context().collection.IsEventActive();
        if (!isOutOfSeason) LootScreen::instance->CreatePanel(theme, *loot, *lootContainer);
    }
}

DEFINE_COMPONENT(LootButton) {
    FIELDS(quantity, icon);
    OPTIONAL_FIELDS(title);
}

void LootButton::Bind(const player::BaseLoot& loot) {
    if (title) title->SetText(loot.GetTitle(Context()));
    quantity->SetText(loot.GetQuantity() > 1 || loot.AlwaysDisplayQuantity() ? "x" + util::ToGrouped(loot.GetQuantity())
                                                                             : "");
    icon->SetSprite(LootScreen::instance->GetIcon(loot));
}

}  // namespace app
