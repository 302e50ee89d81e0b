#pragma once

#include <vector>

#include "app/Names.h"

namespace widgets {
class ScreenTransition;
}

namespace app {

class TowerUnlockScreen;

// Celebrates one rank, step by step, and grants all that it brings at the end, in one save: whoever leaves before that
// sees it again.
class LevelUpScreen final : public Component {
public:
    COMPONENT(LevelUpScreen, Component)
    static inline Weak<LevelUpScreen> instance;

    void PlayLevelUp(Callback onLevelUpComplete, bool delay);  // while one plays, only the callback is added
    void TransitionToNextScreen() { stepDone.Resolve(); }
    bool playingLevelUp = false;

private:
    struct Rewards {
        Text selectedTower, unlockedHero;
        int knowledgeCount = 0, vezadoMoney = 0;
    };

    void OnWake() override { instance = this; }
    void Update() override;
    Routine Sequence(bool delay);
    Routine ShowStep(Weak<ScreenTransition> step);
    Routine ShowHero(Text hero);
    void UpdateRewardsAndCloseScreen(const Rewards& rewards);

    Weak<ScreenTransition> levelUp, knowledge, vezadoMoney, currentScreenTransition;
    Weak<TowerUnlockScreen> towerUnlock;
    Weak<Label> prevLevelNumber, nextLevelNumber, vezadoMoneyAmount;
    Weak<Animator> backdrop;
    Task<> stepDone;
    std::vector<Callback> callbacks;
};

// Grants the towers of ranks that were reached without their choice being made.
struct RankRewardHelper {
    static void CheckRetrospectiveRewards();  // once, until `isChecked` is cleared
    static inline bool isChecked = false;
};

}  // namespace app
