#pragma once

#include <vector>

#include "app/Names.h"

namespace display {
class SkinManager;
}
namespace models {
class HeroDetailsModel;
class SkinModel;
}  // namespace models

// The two lists on the screen of heroes.
namespace app {

class HeroButton;
class HeroSkinButton;

const models::HeroDetailsModel* FindHeroDetails(Text heroId);
void ChooseHero(Text heroId);  // the one whom the player takes into his matches

display::SkinManager& Skins();
std::string StemOfSkin(Text skinName);                      // what the keys of its texts begin with
Text PortraitOf(const models::SkinModel& skin, int index);  // 0 is the large one; absent if it has none

// All heroes that are shown: the first one, then those that ranks unlock, then those that cost acorns.
class HeroSelectTransition final : public Component {
public:
    COMPONENT(HeroSelectTransition, Component)
    void ShowHeroDetails(Text heroId);
    void UpdateSelected(Text heroId);

private:
    void OnWake() override { UpdateHeroes(); }
    void UpdateHeroes();

    Weak<Object> heroButton, groupTransform;
    std::vector<Weak<HeroButton>> heroButtons;
};

// The costumes of the hero who is shown. His usual look is in the list as soon as he owns another one.
class HeroSkinSelectTransition final : public Component {
public:
    COMPONENT(HeroSkinSelectTransition, Component)
    void UpdateSelected(Text heroId);

private:
    void UpdateHeroSkins(Text heroId);

    Weak<Object> skinButton, groupTransform;
    std::vector<Weak<HeroSkinButton>> heroSkinButtons;
};

}  // namespace app
