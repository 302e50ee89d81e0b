/*
 * Turns loot into panels. LootPanel and LootGridPanel walk a set, ask LootScreen for the theme of
 * their size and have it create a panel for each entry, which then fills itself through the
 * virtual Bind. Pictures come from LootScreen::GetIcon: a portrait for an insta tower, a list in
 * LootAssets for an icon that names an asset, and otherwise a sprite of its own. Themes and these
 * pictures are reached through `LootScreen::instance`, so that screen must have woken before they
 * are asked for.
 */
#include "app/progression/LootPanels.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/loot/LootSet.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/TowerImages.h"

namespace app {

ENUM_NAMES(LootThemeType, Small, Medium)

namespace {

const Sprite* At(const std::vector<const Sprite*>& sprites, int index) {
    // The signed size lets a negative index fail the test instead of turning into a huge one. In a
    // list of three, 2 gives the last sprite, and 3 or -1 gives null.
    return index >= 0 && index < std::ssize(sprites) ? sprites[index] : nullptr;
}

const Sprite* PortraitOf(const player::InstaVezadoLoot& loot) {
    // The portrait belongs to the exact tiers, not just to the base tower. A combination without a
    // model is logged and gives null.
    const models::TowerModel* tower = GameData().GetTower(loot.baseTower, loot.tiers[0], loot.tiers[1], loot.tiers[2]);
    if (!tower) util::LogError("Null Tower Model returned for InstaVezadoRewardPanel");
    return tower ? GetSprite(tower->portrait) : nullptr;
}

// With the entry's title as well.
class BaseLargeLootItemPanel final : public BaseLootItemPanel {
public:
    COMPONENT(BaseLargeLootItemPanel, BaseLootItemPanel)

    void Bind(const player::BaseLoot& loot) override {
        BaseLootItemPanel::Bind(loot);
        title->SetText(loot.GetTitle(Context()));
    }

private:
    Weak<Label> title;
};
DEFINE_COMPONENT(BaseLargeLootItemPanel) { FIELDS(title); }

// An insta tower, on the seed packet of its set.
class InstaTowerLootItemPanel final : public BaseLootItemPanel {
public:
    COMPONENT(InstaTowerLootItemPanel, BaseLootItemPanel)

    void Bind(const player::BaseLoot& loot) override {
        // The base Bind is not called, since the loader supplies the picture here and not `icon`.
        // The cast below throws for any other loot, which holds as long as this panel is used only
        // as the insta tower prefab.
        shortDescription->SetText(loot.GetMinDescription(Context()));
        towerImageLoader->Load(dynamic_cast<const player::InstaVezadoLoot&>(loot).baseTower, true);
    }

private:
    Weak<TowerImageLoader> towerImageLoader;
};
DEFINE_COMPONENT(InstaTowerLootItemPanel) { FIELDS(towerImageLoader); }

}  // namespace

DEFINE_COMPONENT(BaseLootItemPanel) { FIELDS(shortDescription, icon); }

void BaseLootItemPanel::Bind(const player::BaseLoot& loot) {
    shortDescription->SetText(loot.GetMinDescription(Context()));
    icon->SetSprite(LootScreen::instance->GetIcon(loot));
}

DEFINE_COMPONENT(LootTheme) { FIELDS(generalLootPrefab, instaTowerLootPrefab); }

const BaseLootItemPanel& LootTheme::GetPrefab(const player::BaseLoot& loot) const {
    // Chosen by the type of the object, not by its kind name, so a class derived from
    // InstaVezadoLoot gets the insta panel too.
    return dynamic_cast<const player::InstaVezadoLoot*>(&loot) ? *instaTowerLootPrefab : *generalLootPrefab;
}

BaseLootItemPanel& LootTheme::CreatePanel(const player::BaseLoot& loot, Object& parent) const {
    // Asking for the base class finds whichever panel the prefab carries, and the virtual Bind
    // then fills it in its own way.
    auto& panel = GetPrefab(loot).GetObject().Instantiate(loot.KindName(), parent).Require<BaseLootItemPanel>();
    panel.Bind(loot);
    return panel;
}

void LootAssets::Entry::Describe(engine::Fields& f) { FIELDS(name, sprites); }

DEFINE_COMPONENT(LootAssets) { FIELDS(icons); }

const Sprite* LootAssets::Find(const player::LootIcon& icon) const {
    const auto entry = std::ranges::find(icons, icon.asset, &Entry::name);
    // A negative index stands for the first sprite. One past the end gives null without a note, as
    // only an unknown name is noted as a defect.
    if (entry != icons.end()) return At(entry->sprites, std::max(icon.index, 0));
    engine::Stage::Current().NoteDefect(fmt::format("LootScreen.xml has no icons '{}'", icon.asset.View()));
    return nullptr;
}

void LootScreen::LootThemeItem::Describe(engine::Fields& f) { FIELDS(type, theme); }

DEFINE_COMPONENT(LootScreen) { FIELDS(assets, lootThemes); }

const Sprite* LootScreen::GetIcon(const player::BaseLoot& loot) const {
    // Insta towers come first because their picture depends on the tiers, which the general icon
    // lookup would not take into account here.
    if (const auto* tower = dynamic_cast<const player::InstaVezadoLoot*>(&loot)) return PortraitOf(*tower);
    const player::LootIcon icon = loot.GetIcon(Context());
    return icon.asset ? assets->Find(icon) : GetSprite(icon.sprite);
}

const LootTheme& LootScreen::GetTheme(LootThemeType themeType) const {
    const auto item = std::ranges::find(lootThemes, themeType, &LootThemeItem::type);
    if (item == lootThemes.end()) throw std::logic_error("the loot screen lacks a theme");
    return *item->theme;
}

DEFINE_COMPONENT(ModIconTheme) { FIELDS(modifierSprites); }

const Sprite* ModIconTheme::SpriteOf(int challengeModifier) const { return At(modifierSprites, challengeModifier); }

DEFINE_COMPONENT(LootPanel) { FIELDS(theme, lootContainer); }

void LootPanel::Bind(const player::LootSet& lootSet) {
    // Clears what an earlier Bind left, so the panel can be bound again and again without entries
    // piling up.
    lootContainer->DestroyChildrenNow();
    for (const auto& loot : lootSet) {
        // Only collection event loot can be held back, and only while no event is active.
        // LootGridPanel has no such filter.
        const bool isOutOfSeason =
            loot->KindName() == player::CollectionEventLoot::kName && !Context().collection.IsEventActive();
        if (!isOutOfSeason) LootScreen::instance->GetTheme(theme).CreatePanel(*loot, *lootContainer);
    }
}

DEFINE_COMPONENT(LootGridPanel) { FIELDS(theme, lootVContainer, lootHContainerPrefab, columns); }

void LootGridPanel::Bind(const player::LootSet& lootSet) {
    lootVContainer->DestroyChildrenNow();
    Object* row = nullptr;
    for (const auto& loot : lootSet) {
        // A row is begun only when an entry needs it, so an empty set leaves no empty row. With 5
        // columns, 12 entries make rows of 5, 5 and 2.
        if (!row || std::ssize(row->Children()) >= columns)
            row = &lootHContainerPrefab->Instantiate("Row", *lootVContainer);
        LootScreen::instance->GetTheme(theme).CreatePanel(*loot, *row);
    }
}

DEFINE_COMPONENT(BasicLootInfo) { FIELDS(description, icon); }

void BasicLootInfo::Bind(const player::BaseLoot& loot) {
    description->SetText(loot.GetMinDescription(Context()));
    icon->SetSprite(LootScreen::instance->GetIcon(loot));
}

DEFINE_COMPONENT(LootButton) {
    FIELDS(quantity, icon);
    // A button without a title is valid, hence the null test in Bind.
    OPTIONAL_FIELDS(title);
}

void LootButton::Bind(const player::BaseLoot& loot) {
    if (title) title->SetText(loot.GetTitle(Context()));
    // A single item shows no number unless its kind insists: 1 gives an empty text, or "x1" if it
    // does, and 3 gives "x3".
    const bool showsQuantity = loot.GetQuantity() > 1 || loot.AlwaysDisplayQuantity();
    quantity->SetText(showsQuantity ? "x" + util::ToGrouped(loot.GetQuantity()) : "");
    icon->SetSprite(LootScreen::instance->GetIcon(loot));
}

}  // namespace app
