#pragma once

#include <vector>

#include "app/game/Forward.h"
#include "util/Ref.h"
#include "widgets/screens/Ratio.h"

namespace models {
class UpgradeModel;
}
namespace simulation {
struct BlockerZone;
}

namespace app {

// Leads a new player through his first match. Each step locks what he does not need yet, says and shows what to do,
// and waits for the event that begins the next. Nothing of it is saved.
class InGameTutorial final : public RatioObject {
public:
    COMPONENT(InGameTutorial, RatioObject)
    static inline Weak<InGameTutorial> instance;
    InGameTutorial();
    ~InGameTutorial() override;

    void Init() override { instance = this; }
    void StartTutorial();
    void ResetTutorial();  // also of one that is not running

    // Also for the reminder to upgrade, in later matches.
    void PointAtTower(const bridge::TowerToSimulation& tower);
    void PointAtUpgradePath(int path) { upgradeArrows.at(path)->SetActive(true); }
    void HideUpgradeArrows();

    bool runningTutorial = false;

private:
    using Step = void (InGameTutorial::*)();

    // The steps, in their order.
    Routine Introduce();
    void AskForFirstTower();
    void FirstTowerPlaced(const TowerHandle& tower);
    void SecondTowerPlaced();
    void FirstRoundEnded();
    void SecondRoundEnded();
    void AskToUnlockUpgrade();
    void UpgradeScreenOpened();
    void UpgradeUnlocked(const models::UpgradeModel& upgrade);
    void CloseUpgradeScreen();
    void UpgradeScreenClosed();
    void PointAtUpgrade();
    void TowerUpgraded();
    void ThirdRoundEnded();
    void ExplainHeroes();
    void AskForHero();
    Routine KeepHeroAffordable();
    void HeroPlaced(const TowerHandle& tower);
    void WatchLastRounds(int round);
    void Finish();
    void RoundLost();

    Callback Then(Step step);  // for a popup, which may be answered after the tutorial has ended
    void Say(const char* key, Step whenRead = nullptr);
    void AwaitRound(Step whenEnded);
    void AwaitRoundStart();
    void EnableSideButtons(bool enable);
    void HidePointers();
    void ShowFirstTowerPointers(bool show);

    Weak<Object> vezadoArrow, heroArrow, placementCircle, placementAnimationStart, placementAnimationEnd;
    Weak<Object> vezadoSelectAnimation, heroSelectAnimation, secondVezadoAnimation, upgradeVezadoAnimation, goAnimation;
    std::vector<Weak<Object>> upgradeArrows;  // by path
    Weak<Button> pauseButton;

    // What it is waiting for. To wait for something else, or for nothing, assign to it.
    struct Waits {
        util::Connection towerCreated, placementBegun, roundStart, roundEnd, lastRounds, loss;
        util::Connection upgradeScreen, pause, selection, towerUpgraded;
    } waits_;
    int pathPurchased = -1;
    TowerHandle firstTower;  // it cannot be sold
    util::Ref<simulation::BlockerZone> blockerZone;
};

}  // namespace app
