#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "app/Names.h"

namespace models {
class UpgradeModel;
}
namespace widgets {
class ScreenTransition;
class UpgradePopup;
}  // namespace widgets

namespace app {

class SelectedUpgrade;
class UpgradeDetails;

// A tower's three paths of upgrades, which its experience unlocks for good, tier by tier. It lives in the frame, for
// both the menus and a match.
class UpgradeScreen final : public Component {
public:
    COMPONENT(UpgradeScreen, Component)
    static inline Weak<UpgradeScreen> instance;

    // False, and nothing happens, for a hero, for a tower that the game lacks, and when the tutorial forbids it.
    // Without an `upgradeID` the most likely one is selected. In a match the caller stops the clock, and Hide resumes
    // it.
    bool Show(Text towerId, Text upgradeID = "");
    void Hide();
    bool IsOpen() const { return open; }
    bool AllTiersUnlocked() const;

    // For its cards.
    void SelectUpgrade(UpgradeDetails* details);
    void ShowPopup(std::string_view message, Vector3 position);
    void HidePopup();

    // The tutorial's.
    void Lock() { locked = true; }
    void UnLock() { locked = false; }
    void LockTower();  // no arrows and no way back
    Text availableTower;

    int vezadoSet = -1;  // the tab of the tower select screen to go back to, if that has opened it
    util::Event<const models::UpgradeModel&> onPurchasedUpgrade;
    util::Event<> onShowUpgrades, onHideUpgrades;  // the latter only in a match

private:
    void OnWake() override;
    void BuildButtons();
    void AquireUpgrade();
    void UnlockAll();
    void ConfirmUpgradeAll();
    void NextTower() { Step(1); }
    void PrevTower() { Step(-1); }
    void Step(int direction);

    void ResetScreen(bool selectNext);
    UpgradeDetails* FillPaths(Text upgradeID);  // the card to select; null for a tower without upgrades
    std::span<const Weak<UpgradeDetails>> ButtonsOf(int path) const;
    void FillPath(int path);
    UpgradeDetails* ResetUpgradeUnlocks(int path, UpgradeDetails* upgradeToSelect, Text upgradeID);
    bool NoteIfNew(Text upgrade);
    void UpdateUpgrade();
    void ResetTowerXpToSpend();
    float GetUpgradeAllCost() const;

    Weak<ScreenTransition> transition;
    Weak<SelectedUpgrade> selectedUpgrade;
    Weak<Label> xpToSpend, towerDescription;
    Weak<Object> prevArrow, nextArrow, upgradeTemplate;
    std::vector<Weak<Object>> pathContainer;
    Weak<Object> unlockAllButton;
    Weak<UpgradePopup> upgradePopup;

    std::vector<Weak<UpgradeDetails>> buttons;  // path by path
    Weak<UpgradeDetails> selectedDetails;
    std::vector<Text> seenUpgrades;
    Text tower;
    bool open = false, locked = false, hasTower = false;
};

}  // namespace app
