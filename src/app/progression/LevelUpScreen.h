#pragma once

#include <optional>
#include <vector>

#include "app/Names.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/ScreenTransition.h"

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

// The root of a hero's own scene, in which he steps forward: as a step of a rank-up, or when he is bought.
class HeroUnlockScreen final : public ScreenTransition {
public:
    COMPONENT(HeroUnlockScreen, ScreenTransition)
    static HeroUnlockScreen* Show(Text hero, Object& parent, bool isRankUp);  // null if he has no scene

    Callback onContinue;  // in place of closing

private:
    void Continue();

    Weak<Object> backdrop;
    std::optional<Frame::EscapeLock> escapeLock;
};

// Grants the towers of ranks that were reached without their choice being made.
struct RankRewardHelper {
    static void CheckRetrospectiveRewards();  // once, until `isChecked` is cleared
    static inline bool isChecked = false;
};

}  // namespace app
