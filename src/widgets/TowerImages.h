#pragma once

#include "widgets/Context.h"

namespace widgets {

// The seed packet of a tower set: "Primary", "Military", "Magic", "Support" or "Hero", in any case; else nothing.
const Sprite* GetTowerSetSprite(std::string_view towerSet);

// A tower's portrait on the packet of its set, grey while the player has not unlocked it.
class TowerImageLoader final : public Component {
public:
    COMPONENT(TowerImageLoader, Component)
    void Load(Text towerID, bool instaTower = false, bool dontShowLockedState = false);

private:
    Weak<Image> image, bg;
};

}  // namespace widgets
