#pragma once

#include <array>
#include <vector>

#include "app/game/Forward.h"
#include "engine/draw/Color.h"
#include "engine/ui/Pointer.h"
#include "util/Ref.h"

namespace models {
class UpgradeModel;
}

// One path of the selected tower: what it has, how far it has come, and what it can have next.
namespace app {

class TowerSelectionMenu;

// A tower takes two paths at most, and only one of them beyond the second tier.
bool IsPathClosed(std::array<int, 3> tiers, int path);

enum class UpgradeStatus {
    None,
    DoesNotOwn,
    Locked,
    Upgradable,
    NotEnoughXp,
    Purchasable,
    SpecialLocked,
    CanNotAfford
};

// A place in the row that shows an upgrade. When the pointer rests on it, the row's card tells of that.
class UpgradeSlot : public Component, public engine::HoverHandler {
public:
    COMPONENT(UpgradeSlot, Component)
    UpgradeSlot();
    ~UpgradeSlot() override;

    const models::UpgradeModel* GetUpgrade() const;
    void SetUpgrade(models::UpgradeModel* value);
    void UpdateInfoText();
    void KeepTip();  // the row's other slot has written on the card that they share
    void WobbleUpgrade();

    void OnPointerEnter() override;
    void OnPointerExit() override;

protected:
    virtual void OpenTip() = 0;
    bool IsInteractable() const;

    util::Ref<models::UpgradeModel> upgrade;
    int row = 0;
    Weak<Image> icon;
    Weak<Label> infoTitle, infoDescription;
    Weak<Animator> wobbleAnimation;

private:
    void Update() override;
    void OnDisable() override { hovering = showingTip = false; }

    bool hovering = false, showingTip = false;
    float hoverPopupDelay = 0.2f;
    double startedHoveringAt = -1;
};

class CurrentUpgrade final : public UpgradeSlot {
public:
    COMPONENT(CurrentUpgrade, UpgradeSlot)
    void UpdateVisuals();

private:
    void OnWake() override;
    void OnCursorDown();
    void OpenTip() override;

    Weak<Object> notUpgraded;
    Weak<Label> label, cost;
};

class UpgradeButton final : public UpgradeSlot {
public:
    COMPONENT(UpgradeButton, UpgradeSlot)
    static inline float upgradeCashOffset = 0;  // less than 0 by the prices of the requests that are still open

    UpgradeStatus GetUpgradeStatus() const;
    bool HasUnlockedUpgrade() const;
    Text IsUpgradeBlocked() const;  // the lock's id, or null
    float GetUpgradeCost() const { return upgradeCost; }

    void UpdateVisuals();
    void CheckCash() { ShowChange(UpgradeStatus::Purchasable, UpgradeStatus::CanNotAfford); }
    void CheckXP() { ShowChange(UpgradeStatus::Upgradable, UpgradeStatus::NotEnoughXp); }
    void ShowRefusal();

    TowerHandle tts;

private:
    void OpenTip() override;
    void UpdateCost();
    void UpdateCostVisuals();
    void UpdateSpecialLockUI();
    void SetSpecialLocksActive(Text lockId);
    void SetSpecialLocksNotActive();
    void ShowOffer();
    void ShowLook();
    void ShowChange(UpgradeStatus one, UpgradeStatus other);  // if it was drawn as either

    float upgradeCost = 0;
    UpgradeStatus upgradeStatus = UpgradeStatus::None;

    Weak<Label> label, cost, lockedText;
    Weak<Image> upgradableIcon;
    Weak<Object> lockedIcon, backgroundActive, backgroundInactive;
    Weak<Object> vezadoVillageRequirement;  // named after the lock that it explains
    engine::Color costActiveColor, costInactiveColor, upgradeAvailableColor, upgradeUnavailableColor;
    engine::Color purchasableColor, nonPurchasableColor;
};

class TierObject final : public Component {
public:
    COMPONENT(TierObject, Component)
    void TurnOn() { Show(true); }
    void TurnOff() { Show(false); }

private:
    void Show(bool isOn);

    Weak<Image> onImage, offImage;
};

class UpgradeObject final : public Component {
public:
    COMPONENT(UpgradeObject, Component)

    // `tiersAhead` are asked for, but the tower does not have them yet. Draws nothing: rows depend on each other.
    void InitForTower(int path, TowerHandle tower, int tiersAhead);
    void DeInit();
    int GetTier() const { return tier; }

    void UpdateVisuals();
    void CheckCash();
    void CheckXP();
    void WobbleUpgrade();
    void OnUpgrade();

    Weak<UpgradeButton> upgradeButton;

private:
    void LoadUpgrades();
    void CheckLocked();
    void SetTier(int shownTier);
    models::UpgradeModel* GetUpgrade(int fromTier) const;

    TowerHandle tts;
    int path = 0, tier = 0;

    int buttonID = 0;
    Weak<CurrentUpgrade> currentUpgrade;
    std::vector<Weak<TierObject>> tiers;
    Weak<Object> locked;
};

}  // namespace app
