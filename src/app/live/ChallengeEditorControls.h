#pragma once

#include <vector>

#include "app/live/ChallengeView.h"

namespace engine {
class Slider;
}
namespace player {
struct CEMod;
}

// The larger controls of the challenge editor.
namespace app {

// A factor, shown in percent, with a notch where it changes nothing.
class FactorSlider final : public Component {
public:
    COMPONENT(FactorSlider, Component)
    void SetBounds(const player::CEMod& bounds);  // they always take in 100%
    void SetFactor(float factor);
    float Factor() const;

private:
    void Step(int points);
    void Reset() { SetFactor(1); }
    void ShowValue();

    Weak<engine::Slider> slider;
    Weak<Label> percent;
    Weak<Object> notch;
};

// All maps in a row; a tab scrolls to the first of its group.
class ChallengeMapPicker final : public Component {
public:
    COMPONENT(ChallengeMapPicker, Component)
    void Show(Text chosenMap);

    util::Event<Text> onChosen;  // it has closed by then

private:
    void AddTile(const maps::MapDetails& map, bool isChosen);
    void ScrollToGroup(Text group);
    Routine ScrollTo(Weak<Object> targetMap);

    Weak<engine::ScrollView> view;
    Weak<Object> mapTile;
    float mapScrollSpeedAdjuster = 1;
    RoutineHandle scrolling;
};

// The towers that a challenge allows and those that it does not. A click moves one across.
class ChallengeTowerPicker final : public Component {
public:
    COMPONENT(ChallengeTowerPicker, Component)
    void Show(Challenge edited);  // whose list of towers must keep its entries while this is open

private:
    void AddRemoveTower(player::TowerData& entry);
    void SortTowersInOrder();

    Challenge dcm;
    std::vector<Weak<DCModTowerDisplay>> allTowerDisplays;  // in the challenge's order
    Weak<Object> includedTowers, excludedTowers, pickerTile;
};

}  // namespace app
