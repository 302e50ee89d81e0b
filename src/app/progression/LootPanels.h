#pragma once

#include <vector>

#include "app/Names.h"

namespace player {
class BaseLoot;
class LootSet;
}  // namespace player

// How loot is shown. The templates are in ui/progression/loot.xml.
namespace app {

enum class LootThemeType { Small = 1, Medium = 2 };

// One entry: its picture and amount, and its title where there is room for one.
class BaseLootItemPanel : public Component {
public:
    COMPONENT(BaseLootItemPanel, Component)
    void Bind(const player::BaseLoot& loot);

private:
    Weak<Label> shortDescription, title;
    Weak<Image> icon;
};

// Holds the pictures of loot and the panels of its entries. There is one, in the frame.
class LootScreen final : public Component {
public:
    COMPONENT(LootScreen, Component)
    static inline Weak<LootScreen> instance;

    const Sprite* GetIcon(const player::BaseLoot& loot) const;  // null for loot without one
    const Sprite* GetModifierSprite(int challengeModifier) const;
    // A bound panel of that size, named after the kind of loot.
    BaseLootItemPanel& CreatePanel(LootThemeType theme, const player::BaseLoot& loot, Object& parent) const;

private:
    struct Asset {
        Text name;
        std::vector<const Sprite*> sprites;
        void Describe(engine::Fields& f);
    };
    void OnWake() override { instance = this; }

    std::vector<Asset> assets;
    std::vector<const Sprite*> modifierSprites;
    Weak<Object> small, medium;
};

// Lists a set in its container, which is a Row, or a Grid for one that wraps.
class LootPanel : public Component {
public:
    COMPONENT(LootPanel, Component)
    void Bind(const player::LootSet& lootSet);

private:
    LootThemeType theme = LootThemeType::Medium;
    Weak<Object> lootContainer;
};

// The face of a button that gives one entry.
class LootButton final : public Component {
public:
    COMPONENT(LootButton, Component)
    void Bind(const player::BaseLoot& loot);

private:
    Weak<Label> quantity, title;
    Weak<Image> icon;
};

}  // namespace app
