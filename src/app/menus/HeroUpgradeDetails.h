#pragma once

#include <vector>

#include "app/game/Forward.h"
#include "widgets/screens/HandedScreen.h"

namespace widgets {
class UpgradePopup;
}

namespace app {

class AcornButton;
class HeroAbilityPanel;
class HeroSelectTransition;
class HeroSkinSelectTransition;
class HeroUpgradeButton;

// One hero: his story, his abilities and his twenty levels. In the menus ("HeroDetailsUI") he is chosen or bought here;
// over a match ("HeroDetailInGameUI") it tells how far he has come.
class HeroUpgradeDetails final : public HandedScreen {
public:
    COMPONENT(HeroUpgradeDetails, HandedScreen)
    static inline Weak<HeroUpgradeDetails> instance;

    // False, and nothing changes, while it is locked and for a hero that the game lacks.
    bool SetDetails(Text heroIdToUse, bool inGame = false, TowerHandle selectedHero = nullptr);
    Text GetHeroId() const { return heroId; }
    void Hide();
    void InGameHide();  // back to the match, whose clock goes on
    static bool IsOpen() { return instance && instance->open; }

    // The tutorial's.
    static void Lock() { locked = true; }
    static void UnLock() { locked = false; }
    static bool IsLocked() { return locked; }

    void ShowPopup(std::string_view message, Vector3 position);
    void HidePopup();

private:
    void OnWake() override;
    void OnDisable() override { open = false; }

    void ShowSkin(const models::TowerModel& hero);
    void ShowSelectControls(int price);
    void ShowLevels();
    void UpdateAbilities(const models::TowerModel& towerModel);
    void UpdateUpgradeDisplay(const TowerHandle& tower);
    void DisplayUpgradeText(int level);
    void UpdateXpBar(const TowerHandle& tower);
    void ShowInfo(bool levels);
    void SwapInfoClicked() { ShowInfo(!heroUpgradesPanel->IsActiveSelf()); }
    void SetHero();
    void PurchaseHero();

    static inline bool locked = false;

    Weak<Label> heroName, heroShortDescription, heroDescription, heroCost, swapText;
    Weak<Image> heroPortrait;
    Weak<Animator> heroDetailPanel;
    Weak<Object> heroUpgradesPanel, heroAbilityPanel;
    std::vector<Weak<HeroUpgradeButton>> heroUpgrades;
    std::vector<Weak<HeroAbilityPanel>> abilityPanels;
    Weak<UpgradePopup> upgradePopup;

    // Only in the menus.
    Weak<HeroSelectTransition> heroSelectTransition;
    Weak<HeroSkinSelectTransition> heroSkinSelectTransition;
    Weak<Object> selectedText, selectButton, heroRequirements;
    Weak<AcornButton> buyHeroButton;
    Weak<Label> lockedText;

    // Only over a match.
    Weak<Object> currentUpgrade;
    Weak<Label> levelTitle;
    Weak<Image> heroXpBar;

    Text heroId;
    bool open = false;
};

}  // namespace app
