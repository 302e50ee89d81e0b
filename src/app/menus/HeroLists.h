#pragma once

#include <vector>

#include "app/Names.h"

namespace models {
class HeroDetailsModel;
}

// The two lists on the screen of heroes.
namespace app {

class HeroButton;

const models::HeroDetailsModel* FindHeroDetails(Text heroId);
// What the texts of a skin begin with.
std::string StemOfSkin(Text skinName);

// The heroes that the player may see: the first, those that ranks bring, then those that are bought.
class HeroSelectTransition final : public Component {
public:
    COMPONENT(HeroSelectTransition, Component)
    void UpdateSelected(Text heroId);

private:
    void OnWake() override;

    Weak<Object> heroButton, groupTransform;
    std::vector<Weak<HeroButton>> heroButtons;
};

// The skins of the hero on show. His plain one is listed once he has another.
class HeroSkinSelectTransition final : public Component {
public:
    COMPONENT(HeroSkinSelectTransition, Component)
    void UpdateSelected(Text heroId);

private:
    Weak<Object> skinButton, groupTransform;
};

}  // namespace app
