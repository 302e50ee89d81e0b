#pragma once

#include <vector>

#include "app/game/Forward.h"
#include "util/OrderedMap.h"
#include "widgets/screens/Ratio.h"

namespace app {

class StackedAbilityButton;

// The bar of the local player's abilities, one button for each kind. The hotkeys follow its order.
class AbilityMenu final : public RatioObject {
public:
    COMPONENT(AbilityMenu, RatioObject)
    static inline Weak<AbilityMenu> instance;

    void Init() override { instance = this; }
    void StartMatch();
    void EndMatch();
    int RebuildAbilities();  // how many are listed, which may be more than there are buttons

    void HideShowExternal(bool hide) { hideExternal = hide; }
    void ToggleAbilities();  // folds the buttons away, or out again

    // The selected tower's panel takes that side, with so many abilities of its own.
    void OpenLeft(int count) { Shift(sideLeft, count + 1); }
    void OpenRight(int count) { Shift(sideRight, count + 1); }
    void ResetPanelPosition() { Shift(sideNone, 0); }

private:
    using Abilities = std::vector<bridge::AbilityToSimulation>;
    static constexpr int animationStateShow = 0, animationStateHide = 1;
    static constexpr const char* SideLabel = "Side";
    static constexpr int sideNone = 0, sideLeft = 1, sideRight = 2;

    void OnDestroy() override { connections_.clear(); }
    void Update() override;
    void AbilitiesChanged() { RebuildAbilities(); }
    void TowerChanged(const TowerHandle&) { RebuildAbilities(); }
    void ShowAbilitiesPanel() { SetPanelState(animationStateShow); }
    void HideAbilitiesPanel() { SetPanelState(animationStateHide); }
    void ShowAbilities() { SetGroupState(animationStateShow); }
    void HideAbilities() { SetGroupState(animationStateHide); }
    void SetPanelState(int state);
    void SetGroupState(int state);
    void Shift(int side, int rowState);
    void Sort(Abilities& abilities);
    void List(const bridge::AbilityToSimulation& ability);
    StackedAbilityButton& TakeButton(Text name);

    std::vector<Weak<StackedAbilityButton>> activeButtons, pooledButtons;
    util::OrderedMap<Text, int> abilityOrderByName;  // the tick at which each kind that is there first came
    bool showing = false, hideExternal = false;
    int abilityCount = 0;
    std::vector<util::Connection> connections_;

    Weak<Animator> panelAnimator, abilityGroupAnimator, buttonAnimator, rowAnimator, abilityShifterAnimator;
    Weak<Object> row, buttonPrefab;
};

}  // namespace app
