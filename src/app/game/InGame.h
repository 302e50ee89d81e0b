#pragma once

#include <memory>
#include <string>
#include <vector>

#include "app/game/EventPopup.h"
#include "app/game/Forward.h"

namespace engine {
class Camera;
}

namespace app {

// A panel below InGame that is told when a match is set up, active or not.
class InGameBehavior : public Component {
public:
    COMPONENT(InGameBehavior, Component)
    virtual void OnSetup() {}
};

// Runs the match that UI has launched, and is the root of its interface. Its object is active only during a match, so
// all below it wakes at the first launch, when the bridge is there.
//
// matchWon, matchLost, autoPlay and blockAutoPlay are fields of the bridge.
class InGame final : public Component {
public:
    COMPONENT(InGame, Component)
    static inline Weak<InGame> instance;

    InGame();
    ~InGame() override;

    static bridge::VistaToSimulation* Simulation();  // null outside a match
    static bool IsTutorialRunning();
    static bool IsPlayingTogether();    // so the match waits for no answer
    static bool IsUpgradeScreenOpen();  // a tower's or a hero's
    bool IsCovered() const;             // by any screen, or one is on its way: the keys are not the match's

    void Setup();
    void StartMatch(bool isFromSave);

    static void StopClock();
    static void ResumeClock();
    static bool ClockStopped();
    static void ResetClock();

    // ---- for the menus ----------------------------------------------------------------------------------------------

    void CancelSelection();  // of what is being placed, as the next
    void CancelAction();
    void ConfirmSelection();
    void ToggleAutoPlay(bool on);
    void ToggleFastForward();  // between rounds, starts the next
    void StartRound();
    static bool MaySell(const bridge::TowerToSimulation& tower);  // by the rules of the match
    void SellTower(const TowerHandle& tower);
    void ShowSelectedUpgradeTree();  // of the shop's selected button
    void ShowUpgradeTree(const models::TowerModel& towerModel, bool doubleTapTowerPanel = false);
    void UpgradeScreenOpened();
    void ShowSelectedPowerUpScreen();  // at the powers menu's selected button
    void ShowPurchasePowerUpScreen(models::PowerModel* powerModel);
    void CloseInGamePopups() const { CloseInGamePopupsAction.Raise(); }
    void ShowLogin();
    void CoopSendFreeplayButtonClicked();
    void CoopRecieveFreeplayTriggered();

    // What the player has to choose for the tower's priority or the ability, for PrimeCustomInput; null for nothing.
    static std::shared_ptr<CustomInput> GetCustomInput(const TowerHandle& tower);
    static std::shared_ptr<CustomInput> GetCustomInput(const bridge::AbilityToSimulation& ability);

    // The profile has changed.
    void XpChanged();
    void UnlocksChanged();
    void UpgradesChanged();

    // ---- places -----------------------------------------------------------------------------------------------------

    Vector2 GetWorldFromPointer(Vector2 pixel) const;  // in the match's units, y down
    Vector2 GetWorldFromUI(Vector2 uiPos) const;       // the same from canvas units within the map's rectangle
    Vector3 GetVistaWorldFromCursor() const;           // in display space; the origin outside the map
    Object* GetObjectFromPointer() const;              // on the layer "Props"
    // From the match's units with y UP, to pixels. `clamp` keeps it clear of the map's edges.
    Vector2 GetUIFromWorld(Vector2 worldPos, bool clamp = true) const;
    bool HitScene(bool includeExclusions = false) const;  // the pointer is over the map and no control

    // ---- messages (InGameHints.cpp) ---------------------------------------------------------------------------------

    void ShowEventPopup(EventPopup popup);  // later, and one at a time
    void CheckHintMessage();
    void ShowPopupForCoopDeflation();

    // ---- how it ends (InGameEndings.cpp) ----------------------------------------------------------------------------

    void StartFreePlay();
    void LoseLevel();
    static int GetContinueCost(int round);  // in acorns; the round from 0
    void Continue();
    void Restart();
    void RetryLastRound();
    void TriggerCoopDisconnectDefeat(const std::string& reason);
    void TryQuitToMenu();
    void QuitToMenuFromTutorial();
    void VictoryQuitToMenu();
    void DefeatQuitToMenu();
    // With `returnToMain` the match stands still at once, and goes when the loading screen covers it. Else it goes now.
    void Quit(bool returnToMain = true);
    void TearDown();  // also after a launch that failed half-way; saves nothing

    // ---- for the sandbox (InGameSandbox.cpp) ------------------------------------------------------------------------

    void CheatSetHealth();
    void CheatSetCash();
    void CheatSetRound();
    void OnSetSandboxHealth(int value);
    void OnSetCash(int value);
    void OnSetRound(int value);  // from 1
    void DeleteAllTowers();
    void DeleteAllQuorbs();

    util::Event<> OnGameStart;
    util::Event<> OnLoseLevel;            // whoever listens takes the place of the defeat screen
    util::Event<int> OnTutorialRoundEnd;  // whoever listens takes the place of the victory
    util::Event<> OnShowVictory;
    util::Event<> CloseInGamePopupsAction;

    const std::unique_ptr<InputManager> im;
    const std::unique_ptr<Hotkeys> hotkeys;
    Weak<Object> scene;    // the map's rectangle
    Weak<Object> blocker;  // at 4:3, where nothing is placed yet
    Weak<Label> debugText;
    std::vector<Weak<Object>> sceneSelectionExclusionList;  // the cursor counts as on the map over these

    bool initialised = false;
    bool matchStarted = false;  // from StartMatch to Quit
    bool confirmQuit = false;
    bool lockTowerPurchases = false, lockHeroPurchases = false, lockTowerUpgrades = false;
    bool fpsCounter = false, showTowerDetails = false;

private:
    void OnWake() override;
    void Update() override;
    void LateUpdate() override;
    void MakePlacementBlocker();
    void ListenToBridge();
    void CheckForDefeat();
    void CheckShortcutKeys();
    void PauseOrDeselect();
    void TowerCreated(const TowerHandle& tower);
    void TowerUpgraded(const TowerHandle& tower);
    void TowerDestroyed(const TowerHandle& tower);
    void CashChanged();
    void MatchRebuilt();
    bool IsHeldByScreen() const;  // one that stops the clock
    static void LockIdleAnimations(bool isLocked);
    // For a screen or popup to call back; nothing happens once the match has been left.
    template <class Operation>
    Callback Later(Operation operation) {
        return [self = Weak(this), operation] {
            if (!self || !self->matchStarted) return;
            if constexpr (std::is_member_pointer_v<Operation>) (*self.*operation)();
            else operation(*self);
        };
    }

    // InGameRounds.cpp
    void RoundStart(int roundArrayIndex);
    void RoundEnd(int completedRound, int highestCompletedRound);
    bool TakeXpAndGift(bool giftInsta);  // of a round; true if a rank-up covers the match
    static void CheckAutoStartNextRound(bool justGotVictory, bool autoPlayBlockingScreenShown);
    static void CheckCustomAchievements(int highestCompletedRound);
    static bool IsMatchSaved();
    static void BeginAccount();  // of what the profile spends on the match
    static std::shared_ptr<player::MapSaveDataModel> StateToSave(int roundUpToo);  // null if it is never saved
    static void SaveProfileAndMatch(std::shared_ptr<player::MapSaveDataModel> state);
    static void ForgetSavedMatch();  // and saves the profile
    void OnVictory(bool giftInsta);
    static Callback AfterLevelUpChecks(bool giftInsta, Callback last);
    void ShowVictoryScreen(const player::LootSet& victoryLoot);

    // InGameEndings.cpp
    void Loose();
    void UncoverSharedMatch();

    // InGameHints.cpp
    Routine RunEventPopup(EventPopup popup);
    void CheckFirstTimeQuorbs();
    void CheckFirstTimeTriggers(int round);
    void CheckGameType();
    void CheckAutostartPopup();
    void UpdateHint();
    void NPUHCheckSelectedTower();
    void NPUHOnSelectedTower(const SelectableHandle& selected);
    void NPUHOnUpgradedTower(const TowerHandle&) { EndUpgradeReminder(); }
    void EndUpgradeReminder();

    Weak<engine::Camera> sceneCamera;
    std::vector<util::Connection> bridgeConnections_, reminderConnections_;
    bool wasCovered_ = false;
    bool popupShowing = false;
    std::string dueHint_;  // its key
    bool attemptToShowAutostartPopup = true;
    int lastSetHealth = 999999, lastSetCash = 999999, lastSetRound = 1;
};

}  // namespace app
