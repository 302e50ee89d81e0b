#pragma once

#include "app/hud/ShelfButton.h"
#include "widgets/Gestures.h"
#include "widgets/screens/Ratio.h"

namespace engine {
class ScrollView;
}

namespace app {

class TowerPurchaseButton;

// The towers that the local player may place, and the buttons on the counter below them.
class ShopMenu final : public RatioObject {
public:
    COMPONENT(ShopMenu, RatioObject)
    static inline Weak<ShopMenu> instance;
    static constexpr int ConsiderInfinite = 1000;  // a count from here up is never shown

    void Init() override { instance = this; }
    void InitTowerMenu();  // when a match has been made, and then TowerSetChanged
    void DeInit();
    void TowerSetChanged();
    void ClearButtons();

    std::vector<TowerPurchaseButton*> Buttons() const;
    TowerPurchaseButton* GetSelected() const;
    void Select(TowerPurchaseButton* button);
    void SelectFamily(Text baseId);  // if it is sold here

    void LockToTowerIndex(int towerIndex);  // scrolls there, and holds the list still
    void UnlockTowerIndex() { lockToTower = false; }
    void PresentTower(int towerIndex);  // both, a second apart

    // These only set the buttons' flags.
    void TowerCreated();
    void TowerDestroyed();
    void RoundEnd();
    void GameRestarted();
    void XpChanged();
    void UpgradesChanged();
    void UnlocksChanged();
    void CashChanged();
    void SceneLoaded();

    Weak<Object> powersButton, quorbsButton, goButton, largeGoButton, upgradesButton;

private:
    void OnWake() override;
    void Update() override;
    void MenuScrolled();
    Routine UnlockSoon();
    void ShowSideButtons();
    void RebuildTowerSet();
    void FollowSelection();
    void Mark(bool TowerPurchaseButton::* flag);

    ButtonPool pool_;
    std::vector<Weak<TowerPurchaseButton>> buttons_;
    Weak<TowerPurchaseButton> selectedButton;
    Weak<engine::ScrollView> scrollRect;
    UIOrientation shopOrientation = UIOrientation::Vertical;
    bool resetButtonPositions = false, lockToTower = false, rebuildTowerSet = false;
    util::Connection onInventoryChanged_, onSelectionChanged_;
};

// Brings the powers out over the shop, and puts them away.
class RightMenu final : public Component {
public:
    COMPONENT(RightMenu, Component)
    static inline Weak<RightMenu> instance;

    void Setup();
    void ShowPowersMenu();
    void HidePowersMenu();
    void TogglePowersMenu();
    void ToggleAbilityMenu() { TogglePowersMenu(); }
    void OpenAbilityMenu();

private:
    void OnWake() override { instance = this; }
    bool IsPanelOut() const;
    void SetVisibleState(int state);

    Weak<Animator> panelAnimator;  // none on a very wide screen, where the powers are always out
};

}  // namespace app
