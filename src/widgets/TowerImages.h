#pragma once

#include "widgets/Context.h"

namespace widgets {

// The seed packet of a tower set: "Primary", "Military", "Magic", "Support" or "Hero", in any case; else nothing.
const Sprite* GetTowerSetSprite(std::string_view towerSet);
const Sprite* GetTowerSetPlate(std::string_view towerSet);  // plain, in the colour of one of the first four

const Sprite* GetPrimaryHeroIcon();  // in the skin that the player has selected

// A tower's portrait on the packet of its set, grey while the player has not unlocked it.
class TowerImageLoader final : public Component {
public:
    COMPONENT(TowerImageLoader, Component)
    void Load(Text towerID, bool instaTower = false, bool dontShowLockedState = false);

private:
    Weak<Image> image, bg;
};

}  // namespace widgets
