#pragma once

#include <vector>

#include "app/Names.h"
#include "widgets/screens/ScreenTransition.h"

namespace app {

class HeroUnlockScreenLoader;
class LevelUnlockScreen;
class TowerUnlockScreen;
class VezadoMoneyScreen;

// Celebrates one rank, step by step, and grants all that it brings at the end, in one save: whoever leaves before that
// sees it again.
class LevelUpScreen final : public Component {
public:
    COMPONENT(LevelUpScreen, Component)
    static inline Weak<LevelUpScreen> instance;

    void PlayLevelUp(Callback onLevelUpComplete, bool delay);  // while one plays, only the callback is added
    void TransitionToNextScreen();
    void TakeChoice();            // of a tower: from then on the rank cannot be put off
    bool HasStepSettled() const;  // until then a click may be the second of a double one
    bool playingLevelUp = false;
    static bool IsDue();  // or plays: other popups of the menu come after it

private:
    struct Rewards {
        Text selectedTower, unlockedHero;
        int knowledgeCount = 0, vezadoMoney = 0;
    };

    void OnWake() override;
    void Update() override;
    Routine StartLevelUp(bool delay);
    Routine ShowStep(Weak<ScreenTransition> step);
    Routine ShowHero(Text hero);
    Routine WaitForPlayer(Weak<ScreenTransition> step);
    void CloseStep();
    void Close();
    void PutOff();  // only in a shared match, which goes on
    void UpdateRewardsAndCloseScreen();
    void GrantRank() const;

    Weak<LevelUnlockScreen> levelUp;
    Weak<ScreenTransition> knowledge;
    Weak<TowerUnlockScreen> towerUnlock;
    Weak<HeroUnlockScreenLoader> heroLoader;
    Weak<VezadoMoneyScreen> vezadoMoney;
    Weak<Animator> backdrop;
    Weak<Object> later;

    RoutineHandle celebration;
    Rewards rewards;  // of the rank that it is about
    Weak<ScreenTransition> currentScreenTransition;
    double stepShownAt = 0;  // real time
    Task<> stepDone;
    std::vector<Callback> callbacks;
};

// Grants the towers of ranks that were reached without their choice being made.
struct RankRewardHelper {
    static void CheckRetrospectiveRewards();  // once, until `isChecked` is cleared
    static inline bool isChecked = false;
};

}  // namespace app
