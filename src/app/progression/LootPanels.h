#pragma once

#include <vector>

#include "app/Names.h"

namespace player {
class BaseLoot;
class LootSet;
struct LootIcon;
}  // namespace player

// How loot is shown. The panels of entries are in ui/progression/LootScreen.xml, the rows in loot.xml beside it.
namespace app {

enum class LootThemeType { Small = 1, Medium = 2 };

// One entry: its picture and amount.
class BaseLootItemPanel : public Component {
public:
    COMPONENT(BaseLootItemPanel, Component)
    virtual void Bind(const player::BaseLoot& loot);

protected:
    Weak<Label> shortDescription;
    Weak<Image> icon;
};

// The panels of one size.
class LootTheme final : public Component {
public:
    COMPONENT(LootTheme, Component)
    const BaseLootItemPanel& GetPrefab(const player::BaseLoot& loot) const;
    // Bound, and named after the kind of loot.
    BaseLootItemPanel& CreatePanel(const player::BaseLoot& loot, Object& parent) const;

private:
    Weak<BaseLootItemPanel> generalLootPrefab, instaTowerLootPrefab;
};

// The pictures of loot, under the names by which its kinds ask for them.
class LootAssets final : public Component {
public:
    COMPONENT(LootAssets, Component)
    const Sprite* Find(const player::LootIcon& icon) const;  // null for one that is not among them

private:
    struct Entry {
        Text name;
        std::vector<const Sprite*> sprites;  // one, or one for each tier, badge or theme
        void Describe(engine::Fields& f);
    };
    std::vector<Entry> icons;
};

// Holds the pictures of loot and the panels of its entries. There is one, in the frame.
class LootScreen final : public Component {
public:
    COMPONENT(LootScreen, Component)
    static inline Weak<LootScreen> instance;

    const Sprite* GetIcon(const player::BaseLoot& loot) const;  // null for loot without one
    const LootTheme& GetTheme(LootThemeType themeType) const;   // throws for one that the document lacks

private:
    struct LootThemeItem {
        LootThemeType type = LootThemeType::Small;
        Weak<LootTheme> theme;
        void Describe(engine::Fields& f);
    };
    void OnWake() override { instance = this; }

    Weak<LootAssets> assets;
    std::vector<LootThemeItem> lootThemes;
};

// The icons of a challenge's special rules.
class ModIconTheme final : public Component {
public:
    COMPONENT(ModIconTheme, Component)
    const Sprite* SpriteOf(int challengeModifier) const;  // null beyond the list

private:
    std::vector<const Sprite*> modifierSprites;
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

// Lists a set in rows, all of it.
class LootGridPanel final : public Component {
public:
    COMPONENT(LootGridPanel, Component)
    void Bind(const player::LootSet& lootSet);

private:
    LootThemeType theme = LootThemeType::Medium;
    Weak<Object> lootVContainer, lootHContainerPrefab;  // the second lies outside the first
    int columns = 5;
};

// One entry in a few words.
class BasicLootInfo final : public Component {
public:
    COMPONENT(BasicLootInfo, Component)
    void Bind(const player::BaseLoot& loot);

private:
    Weak<Label> description;
    Weak<Image> icon;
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
