#pragma once

#include <vector>

#include "widgets/Context.h"

namespace models {
class TowerModel;
}

namespace widgets {

struct TowerSetBgSprites {
    const Sprite *primary = nullptr, *military = nullptr, *magic = nullptr, *support = nullptr, *hero = nullptr;

    const Sprite* GetSprite(std::string_view towerSet) const;  // by one of these names, in any case; else nothing
    void Describe(engine::Fields& f);
};

// What stands behind a tower's picture. There is one, on the root of the interface.
class TowerContainerSpritesAsset final : public Component {
public:
    COMPONENT(TowerContainerSpritesAsset, Component)
    static inline Weak<TowerContainerSpritesAsset> instance;

    TowerSetBgSprites standard, large;  // seed packets, and plain plates

private:
    void OnWake() override { instance = this; }
};

// Beside it: the medals, from Easy upwards.
class DifficultySpritesAsset final : public Component {
public:
    COMPONENT(DifficultySpritesAsset, Component)
    static inline Weak<DifficultySpritesAsset> instance;

    std::vector<const Sprite*> difficultySprites;       // of the three difficulties
    std::vector<const Sprite*> difficultyBadgeSprites;  // of a friend's score, which may be one of Derorevivi too

private:
    void OnWake() override { instance = this; }
};

const Sprite* GetPrimaryHeroIcon();  // in the skin that the player has selected

// A tower's portrait on the packet of its set, grey while the player has not unlocked it.
class TowerImageLoader final : public Component {
public:
    COMPONENT(TowerImageLoader, Component)
    void Load(Text towerID, bool instaTower = false, bool dontShowLockedState = false);

private:
    static const Sprite* GetBg(const models::TowerModel& tower);

    Weak<Image> image, bg;
};

}  // namespace widgets
