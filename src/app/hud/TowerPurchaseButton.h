#pragma once

#include <array>

#include "app/hud/ShelfButton.h"
#include "util/Ref.h"

namespace models {
class TowerModel;
class UpgradeModel;
}  // namespace models

namespace app {

class ShopMenu;

enum class TowerPurchaseLockState {
    HasntBeenAquired,
    PurchasesLocked,
    TowerBeingDraggedAlready,
    TowerInventoryLocked,
    NotEnoughCash,
    Available
};

// One tower of the shop. Events only set its flags; it works out what they name once a frame. How that looks is up to
// its subclass.
class TowerPurchaseButton : public ShelfButton {
public:
    COMPONENT(TowerPurchaseButton, ShelfButton)
    TowerPurchaseButton();
    ~TowerPurchaseButton() override;

    void SetTower(ShopMenu& shop, util::Ref<models::TowerModel> towerModel, bool showsCount, bool isHero, int index);
    void Clear();
    models::TowerModel* GetBaseTowerModel() const;
    TowerPurchaseLockState GetLockedState() const;

    bool ButtonActivated() override;
    virtual void StartDragging();
    virtual void StopDragging();
    virtual void Highlight() = 0;
    virtual void StopHighlight() = 0;

    bool cashChanged = false, costChanged = false, xpChanged = false, upgradesChanged = false;
    bool unlocksChanged = false, towerCountsChanged = false;

protected:
    virtual void UpdateTowerDisplay() = 0;
    virtual void UpdateIcon() = 0;
    virtual void UpdateTowerCounts() = 0;
    virtual void UpdateTowerCost() = 0;
    virtual void CheckUpgrades() = 0;
    virtual void SetAvailable() = 0;
    virtual void SetLocked() = 0;
    virtual void SetUnavailable() = 0;
    virtual void SetNotEnoughCash() = 0;
    virtual void CheckUnlockAnimation() = 0;
    bool HasUpgradeToBuy() const;  // for experience, and not yet looked at

    Weak<ShopMenu> shopMenu;
    util::Ref<models::TowerModel> baseTowerModel;
    util::Ref<models::TowerModel> skinnedTowerModel;  // whose icon is shown instead, if any
    float cost = 0;
    int buttonIndex = 0;
    bool hero = false, showTowerCount = false;

private:
    void Update() override;
    void Select() override;
    void ShowDetails(bool byDoubleClick) override;
    util::Ref<models::TowerModel> FindSkinnedModel() const;
    void FindUpgrades();
    void ShowLockState();

    std::array<std::vector<util::Ref<models::UpgradeModel>>, 3> pathUpgrades;  // by tier
    bool towerBeingDragged = false;
};

}  // namespace app
