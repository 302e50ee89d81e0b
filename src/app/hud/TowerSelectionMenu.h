#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "app/game/Forward.h"

namespace models {
class UpgradeModel;
}

namespace app {

class AbilityButton;
class UpgradeObject;

// The panel of the selected tower. It comes in on the half of the map on which the tower does not stand.
class TowerSelectionMenu final : public Component {
public:
    COMPONENT(TowerSelectionMenu, Component)
    static inline Weak<TowerSelectionMenu> instance;

    // Values of the animators' "VisibleState". The hard ones are for 4:3.
    static constexpr int animationStateClosed = 0, animationStateOpenLeft = 1, animationStateOpenRight = 2,
                         animationStateOpenHardRight = 3, animationStateOpenHardLeft = 4;

    void Init();
    void StartMatch(InputManager& inputManager);
    void EndMatch();

    void Show();
    void Close();  // the tower stays selected
    void ExitTowerSelectionMenu();
    const TowerHandle& GetSelectedTower() const { return selectedTower; }

    // For developers: sizes, attacks and abilities, a line each (TowerSelectionMenuDetails.cpp).
    static std::string GetCutDownTowerDetails(models::TowerModel& towerModel);

    // ---- upgrades and a hero's levels (TowerSelectionMenuUpgrades.cpp) ----------------------------------------------

    void TowerXpChanged();
    void UpdateUpgradeVisuals();
    bool IsUpgradePathClosed(int path) const;
    void UpgradeTower(int row);  // for a hero, any row buys the next level
    void UnlockNextHeroLevel();

    // Beside each row is a card that tells of its next upgrade, or of the one it has.
    void OpenInfo(int row);
    void OpenNextInfo(int row);
    void CloseInfo(int row);
    void ToggleCurrentInfo(int row);
    void ToggleNextInfo(int row);
    void ToggleNextInfo();  // all of them; for a hero, his screen

    // ---- what else can be done with a tower (TowerSelectionMenuCommands.cpp) ----------------------------------------

    void NextTargetType() { CycleTargetType(false); }
    void PrevTargetType() { CycleTargetType(true); }
    void ActivateTargetType();
    void VezadoMoneyButton() { ActivateTargetType(); }
    void Sell();
    void CollectFromBank();
    void CollectFromAllBanks();

    std::vector<int> unsellableTowers;  // ids

private:
    // Sent and not yet answered, which in co-op takes some frames.
    struct UpgradeRequest {
        int number;  // never used again, so that an answer from an earlier match finds nothing
        int towerId;
        int path;
        float cost;
    };
    using Operation = void (TowerSelectionMenu::*)();

    void OnWake() override { instance = this; }
    void OnDestroy() override { connections_.clear(); }
    void Update() override;
    bool HasTower() const;  // one that still stands
    bool IsOwnTower() const;
    bool IsHeroSelected() const;
    int VisibleState() const;

    void SelectionChanged();
    void SelectTower(TowerHandle tower);
    void DeselectTower();
    void CashChanged();
    void TowerUpgraded(const TowerHandle& tower);
    void OnTowerXpChanged();
    void UpdateTower();
    void UpdateCoopMarker();
    void UpdatePortrait();
    void UpdateCounts();
    void CheckHotkeys();

    // TowerSelectionMenuUpgrades.cpp
    void InitUpgradeButtons();
    void CheckUpgradeCosts();
    void AskToUpgrade(const models::UpgradeModel& upgrade, int path, float cost);
    void UpgradeTower(const TowerHandle& tower, Text upgrade, int path, float cost);
    void UpgradeAnswered(int requestNumber);
    void ForgetRequests();
    void RequestsChanged();
    void SetInfoState(int row, int state);
    int InfoSide() const;
    void UpdateXpBar();
    void UpdateCurrentLevel();
    void UpdateNextLevel();
    void UpdateUnlockCost();

    // TowerSelectionMenuCommands.cpp
    void UpdateTargetType();
    void CycleTargetType(bool backwards);
    void PrimeTargetInput();
    void ActionableTargetTypeCallback();
    void ActionButtonCallback();
    void VezadoMoneyButtonCallback();
    void UpdateAbilities();
    void UpdateSellButton();
    bool IsUnsellable() const;
    void UpdateBankUI();

    TowerHandle selectedTower;
    Operation actionButtonCallback = nullptr;
    std::vector<UpgradeRequest> requests_;
    int lastRequest_ = 0;
    std::optional<float> shownXp_;
    bool wasCovered_ = false;
    std::vector<util::Connection> connections_;

    Weak<Animator> animator, statsMenuAnimator, roundMenuAnimator;
    std::vector<Weak<Animator>> additionalInfoAnimatiors;
    const engine::AudioClip *returnSound{}, *return2Sound{};

    Weak<Label> nameText, popCountText, cashCountText, xpText;
    Weak<Object> popCountIcon, cashCountIcon;
    Weak<Image> towerProfileImage, towerBackground;
    const Sprite *primarySprite{}, *militarySprite{}, *magicSprite{}, *supportSprite{}, *heroSprite{};
    Weak<Object> coopPlayerIDObj;
    std::vector<Weak<Object>> coopPlayerIDDisp;

    Weak<Object> scalar;  // its foot is raised by `bottomScaleAmount` for a tower without upgrades
    float bottomScaleAmount = 0;
    std::vector<Weak<Object>> removeOnSubTower;

    Weak<Object> towerDetails, heroDetails;
    std::vector<Weak<UpgradeObject>> upgradeButtons;
    Weak<Label> CurrentHeroLevelTitle, CurrentHeroLevel, CurrentHeroLevelDescription;
    Weak<Label> NextHeroLevelTitle, NextHeroLevelDescription, UnlockNextHeroCost;
    Weak<Button> unlockNextHeroLevelBtn;
    Weak<Image> HeroXpBar;

    Weak<Object> targetToggle, previousTargetType, nextTargetType;
    Weak<Button> targetToggleButton, vezadoMoneyButton, sellButton;
    Weak<Label> targetText, vezadoMoneyButtonText, vezadoMoneyButtonCostText, sellText;
    std::vector<Weak<AbilityButton>> abilityButtons;
    Weak<Button> collectObject, collectAllObject;
    Weak<Object> debtObject;
    Weak<Label> cashText, allBankText, debtText;
};

}  // namespace app
