/*
 * Plays a scripted first match as a chain of steps. A step sets the locks, shows words and
 * pointers, and connects the following step to a game event or to the answer of a popup, so the
 * script moves on when the player acts. The connections in waits_ are therefore its position:
 * assigning one drops the wait before it. StartTutorial closes the interface and starts the chain,
 * and ResetTutorial drops the waits and opens the interface again. Two waits, for the last rounds
 * and for a loss, run beside the chain from start to end.
 */
#include "app/game/InGameTutorial.h"

#include <algorithm>
#include <cmath>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/PauseScreen.h"
#include "app/hud/MatchButtons.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/menus/HeroUpgradeDetails.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/UpgradeScreen.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/States.h"
#include "engine/ui/Controls.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "simulation/track/Map.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

constexpr int kLastRound = 9;  // from 0
constexpr int kIntroFrames = 12;
constexpr double kStartingCash = 650, kUpgradeCash = 150, kHeroCash = 700, kRetryCash = 200;
constexpr int kReward = 100;
constexpr const char* kPupil = "DartVezado";
constexpr float kFirstTowerCircle = 19, kArrowHeight = 15;  // in the match's units

void StepComplete(int step) { AnalyticsManager::instance->TutorialStepComplete(step); }

// Escape is for the tower that he holds, and leaves him the words that say what to do with it.
PopupRequest Speech(const char* key, Placement placement, BackGround background, Callback whenRead = {}) {
    // Must be worked out before the request below moves whenRead away. Only words that neither
    // cover the match nor have something to run when read get the empty background callback; the
    // others get none.
    const bool saysWhatToDo = background == BackGround::None && !whenRead;
    return {.placement = placement,
            .body = GetText(key),
            .okCallback = std::move(whenRead),
            .background = background,
            .delayTillHideEnabled = kReadingSeconds,
            .backgroundClickCallback = saysWhatToDo ? Callback([] {}) : nullptr};
}

void ClosePopup() { PopupScreen::instance->ClosePopup(); }

void AddCash(double amount) { Bridge().AddCash(amount, simulation::CashSource::Normal); }

// Adds the whole amount, not the shortfall: asked for 150, a purse of 149 ends at 299 and one of
// 150 stays as it is.
void AddCashIfBelow(double amount) {
    if (Bridge().GetCash() < amount) AddCash(amount);
}

void Enable(const Weak<Object>& button, bool enable) { button->Require<Button>().SetInteractable(enable); }

void EnableGo(bool enable) {
    // The shop has two go buttons, and both are switched together, so that neither starts a round
    // that the script holds back.
    for (const Weak<Object>& goButton : {ShopMenu::instance->goButton, ShopMenu::instance->largeGoButton}) {
        auto& goffToggle = goButton->Require<GoFastForwardToggle>();
        if (enable) goffToggle.Unlock();
        else goffToggle.Lock();
    }
}

struct Locks {
    // A lock left out is open: SetLocks({.heroes = true}) also frees towers and upgrades, whatever
    // the step before had set.
    bool towers = false, heroes = false, upgrades = false;
};

void SetLocks(Locks locks) {
    InGame& match = *InGame::instance;
    match.lockTowerPurchases = locks.towers;
    match.lockHeroPurchases = locks.heroes;
    match.UnlocksChanged();
    // The exchange stores the new lock and compares it with the old one, so the upgrade listeners
    // are told only when that lock has really changed.
    if (std::exchange(match.lockTowerUpgrades, locks.upgrades) != locks.upgrades) match.UpgradesChanged();
}

// Keeps its object on something of the match's interface, wherever the screen's shape, a list or a sliding panel has
// put that. With `to`, it travels there again and again.
class TutorialPointer final : public Component {
public:
    COMPONENT(TutorialPointer, Component)

private:
    // Each showing begins the trip at its start, not where the last one was cut off.
    void OnEnable() override { travelled_ = 0; }

    void LateUpdate() override {
        // A list may be rebuilt or a panel closed under the pointer, so a lost or inactive target
        // is looked up again each frame. Until one is found, the pointer stays where it was.
        if (!target_ || !target_->IsActive()) target_ = FindTarget();
        if (!target_) return;
        if (takesSize) GetObject().SetSizeDelta(target_->Size());
        Vector2 place = target_->WorldRect().Center();
        if (to) {
            // It rests at both ends, for the press and the release.
            travelled_ = std::fmod(travelled_ + async::UnscaledDeltaTime() / seconds, 1.0f);
            // Before easing, a quarter of the cycle rests at the start, half travels and a quarter
            // rests at the end: travelled_ 0.25 gives 0, 0.5 gives 0.5, and 0.75 or more gives 1.
            const float share = engine::Eased(engine::Ease::smooth, std::clamp(travelled_ * 2 - 0.5f, 0.0f, 1.0f));
            place = place + (to->WorldRect().Center() - place) * share;
        }
        GetObject().SetWorldPosition({place.x, place.y, 0});
    }

    Object* FindTarget() const {
        // Narrows the search name by name: "Shop/Icon" takes the first active Shop below the match
        // and then the first active Icon below that. A name that is not found makes the result
        // null, and the names after it are skipped.
        Object* found = &InGame::instance->GetObject();
        for (const std::string_view name : util::Split(target, '/')) {
            if (found) found = found->Search(engine::Reach::active, [&](Object& below) { return below.name == name; });
        }
        return found;
    }

    std::string target;  // names of active objects, each anywhere below the one before
    Weak<Object> to;
    // One whole cycle with both rests; at 2 the trip itself takes one second. It divides the frame
    // time, so it must be above zero.
    float seconds = 1;
    bool takesSize = false;
    // Kept between frames to spare the search, and weak, so that a destroyed target reads as null.
    Weak<Object> target_;
    // Share of the cycle that has passed, from 0 up to but not including 1.
    float travelled_ = 0;
};

DEFINE_COMPONENT(TutorialPointer) {
    FIELDS(target, seconds, takesSize);
    OPTIONAL_FIELDS(to);
}

}  // namespace

DEFINE_COMPONENT(InGameTutorial) {
    FIELDS(vezadoArrow, heroArrow, upgradeArrows, placementCircle, placementAnimationStart, placementAnimationEnd,
           vezadoSelectAnimation, heroSelectAnimation, secondVezadoAnimation, upgradeVezadoAnimation, goAnimation,
           pauseButton);
}

InGameTutorial::InGameTutorial() = default;
InGameTutorial::~InGameTutorial() = default;

void InGameTutorial::StartTutorial() {
    runningTutorial = true;
    HidePointers();
    EnableSideButtons(false);
    SetLocks({.towers = true, .heroes = true});
    // These two are connected once and outlast the steps, which replace only the other waits.
    waits_.lastRounds = InGame::instance->OnTutorialRoundEnd.Connect<&Self::WatchLastRounds>(this);
    waits_.loss = InGame::instance->OnLoseLevel.Connect<&Self::RoundLost>(this);
    UpgradeScreen::instance->Lock();
    HeroUpgradeDetails::Lock();
    ShopMenu::instance->LockToTowerIndex(0);
    // Counted from 0, so the match ends with its tenth round, the one after which WatchLastRounds
    // shows the victory.
    Bridge().SetEndRound(kLastRound);
    StartRoutine(Introduce());
}

void InGameTutorial::ResetTutorial() {
    // The waits go first, so that nothing reset below can set off another step.
    waits_ = {};
    StopAllRoutines();
    // A popup may still be open; with this flag down, the callback that Then made for it does
    // nothing.
    runningTutorial = false;
    pathPurchased = -1;
    firstTower = nullptr;
    blockerZone = nullptr;
    HidePointers();
    EnableSideButtons(true);
    SetLocks({});
    ShopMenu::instance->UnlockTowerIndex();
    if (TowerSelectionMenu::instance) TowerSelectionMenu::instance->unsellableTowers.clear();
    UpgradeScreen::instance->availableTower = "";
    UpgradeScreen::instance->UnLock();
    HeroUpgradeDetails::UnLock();
}

Routine InGameTutorial::Introduce() {
    co_await async::NextFrame();  // by which the player has joined the match, and has a purse
    AddCash(kStartingCash);
    // The frame waited for above is one of the twelve, so eleven are left.
    co_await async::Frames(kIntroFrames - 1);
    Say("Quorb Entry", &Self::AskForFirstTower);
}

void InGameTutorial::AskForFirstTower() {
    StepComplete(2);
    // The circle is laid out on the interface and the zone lies on the map. Converting the
    // circle's centre at this moment makes the two agree wherever the screen's shape has put the
    // circle.
    const Vector2 centre = InGame::instance->GetWorldFromPointer(placementCircle->WorldRect().Center());
    blockerZone = Bridge().AddBlockerZone(centre.x, centre.y, kFirstTowerCircle);
    Say("Place First Tower");
    SetLocks({.heroes = true});
    ShopMenu::instance->SelectFamily(kPupil);
    ShowFirstTowerPointers(true);
    waits_.towerCreated = Bridge().OnTowerCreated.Connect<&Self::FirstTowerPlaced>(this);
}

void InGameTutorial::FirstTowerPlaced(const TowerHandle& tower) {
    StepComplete(3);
    firstTower = tower;
    // PointAtUpgrade dereferences firstTower several steps later, so the tower has to stay on the
    // map until then.
    TowerSelectionMenu::instance->unsellableTowers.push_back(tower->id());
    ClosePopup();
    ShowFirstTowerPointers(false);
    Bridge().RemoveBlockerZone(std::exchange(blockerZone, nullptr));

    Say("Place Second Tower");
    secondVezadoAnimation->SetActive(true);
    // Clears itself at the first try, so later placements find no hint of this step to close.
    waits_.placementBegun = InGame::instance->im->OnEnterTowerPlacementMode.Connect([this] {
        waits_.placementBegun = {};
        ClosePopup();
    });
    // Replaces the wait that led here; otherwise the second tower would run FirstTowerPlaced
    // again.
    waits_.towerCreated = Bridge().OnTowerCreated.Connect([this](auto&) { SecondTowerPlaced(); });
}

void InGameTutorial::SecondTowerPlaced() {
    StepComplete(4);
    waits_.towerCreated = {};
    waits_.placementBegun = {};
    secondVezadoAnimation->SetActive(false);
    ClosePopup();
    ShopMenu::instance->UnlockTowerIndex();
    goAnimation->SetActive(true);
    AwaitRound(&Self::FirstRoundEnded);
}

void InGameTutorial::FirstRoundEnded() {
    StepComplete(5);
    // Stays on until HeroPlaced, so that the rounds between wait for the player's own press.
    Bridge().blockAutoPlay = true;
    Say("Finished Round One");
    goAnimation->SetActive(true);
    AwaitRound(&Self::SecondRoundEnded);
}

void InGameTutorial::SecondRoundEnded() {
    StepComplete(6);
    UpgradeScreen& screen = *UpgradeScreen::instance;
    screen.UnLock();
    screen.availableTower = kPupil;
    // This one connection serves in turn for the screen's opening, the purchase, the hiding and
    // any later opening; each stage drops the one before by assigning over it.
    waits_.upgradeScreen = screen.onShowUpgrades.Connect<&Self::UpgradeScreenOpened>(this);
    ShopMenu::instance->LockToTowerIndex(0);
    // Stays locked until an upgrade is bought on the map, when TowerUpgraded calls AwaitRound and
    // so unlocks it.
    EnableGo(false);
    Say("Earning Experience", &Self::AskToUnlockUpgrade);
}

void InGameTutorial::AskToUnlockUpgrade() {
    // The sign leads to the selected tower's upgrades, and those of all others are shut.
    ShopMenu::instance->SelectFamily(kPupil);
    // It has been disabled since StartTutorial.
    Enable(ShopMenu::instance->upgradesButton, true);
    upgradeVezadoAnimation->SetActive(true);
    Say("Unlocking Upgrades");
}

void InGameTutorial::UpgradeScreenOpened() {
    StepComplete(7);
    UpgradeScreen::instance->LockTower();
    waits_.upgradeScreen = UpgradeScreen::instance->onPurchasedUpgrade.Connect<&Self::UpgradeUnlocked>(this);
    Enable(ShopMenu::instance->upgradesButton, true);
    ClosePopup();
    PopupScreen::instance->ShowLargeTutorialPopup(Speech("Upgrade Details", Placement::menuBottom, BackGround::None));
}

void InGameTutorial::UpgradeUnlocked(const models::UpgradeModel& upgrade) {
    StepComplete(8);
    // Kept for PointAtUpgrade, which uses it as an index into upgradeArrows once the screen has
    // closed.
    pathPurchased = upgrade.path;
    pauseButton->SetInteractable(true);
    upgradeVezadoAnimation->SetActive(false);
    PopupScreen::instance->ShowLargeTutorialPopup(
        Speech("Upgrade Complete", Placement::menuBottom, BackGround::Clear, Then(&Self::CloseUpgradeScreen)));
    // Waits for the hiding itself, so it makes no difference whether the popup's button or the
    // player closes the screen.
    waits_.upgradeScreen = UpgradeScreen::instance->onHideUpgrades.Connect<&Self::UpgradeScreenClosed>(this);
}

void InGameTutorial::CloseUpgradeScreen() { UpgradeScreen::instance->Hide(); }

void InGameTutorial::UpgradeScreenClosed() {
    InputManager& input = *InGame::instance->im;
    UpgradeScreen::instance->availableTower = "";
    // From here on, opening the upgrades or pausing just takes the hint away. Both waits last
    // until ResetTutorial.
    waits_.upgradeScreen = UpgradeScreen::instance->onShowUpgrades.Connect([] { ClosePopup(); });
    waits_.pause = PauseScreen::instance->onPause.Connect([] { ClosePopup(); });
    waits_.selection = input.OnSelectionChanged.Connect([this](auto&) { PointAtUpgrade(); });
    waits_.towerUpgraded = Bridge().OnTowerUpgraded.Connect([this](auto&) { TowerUpgraded(); });
    ShopMenu::instance->UnlockTowerIndex();
    if (!input.SelectedTower()) {
        StepComplete(9);
        Say("Select Vezado");
    }
    // The selection event reports later changes only, so the arrow for the present selection is
    // set here.
    PointAtUpgrade();
}

// Or, while no tower is selected, at the first.
void InGameTutorial::PointAtUpgrade() {
    // The selection may change back and forth, and the arrow of the former case must not stay
    // beside the new one.
    HideUpgradeArrows();
    if (InGame::instance->im->SelectedTower()) {
        ClosePopup();
        PointAtUpgradePath(pathPurchased);
        AddCashIfBelow(kUpgradeCash);
    } else {
        PointAtTower(*firstTower);
    }
}

void InGameTutorial::TowerUpgraded() {
    // Both waits go before the arrows are hidden, so that a later selection cannot bring them back
    // and a second upgrade cannot run this step again.
    waits_.selection = {};
    waits_.towerUpgraded = {};
    HideUpgradeArrows();
    ClosePopup();
    AwaitRound(&Self::ThirdRoundEnded);
}

void InGameTutorial::ThirdRoundEnded() {
    PopupScreen::instance->ShowFerrinTutorialPopup(
        Speech("Ferrin Intro", Placement::inGameBottom, BackGround::Clear, Then(&Self::ExplainHeroes)));
    // No round can be started until HeroPlaced unlocks the button.
    EnableGo(false);
}

void InGameTutorial::ExplainHeroes() {
    StepComplete(10);
    Say("Hero Info", &Self::AskForHero);
}

void InGameTutorial::AskForHero() {
    AddCashIfBelow(kHeroCash);
    heroSelectAnimation->SetActive(true);
    heroArrow->SetActive(true);
    // Towers and upgrades are both shut, so that the cash goes to the hero.
    SetLocks({.towers = true, .upgrades = true});
    ShopMenu::instance->SelectFamily(Profile().primaryHero);
    ShopMenu::instance->LockToTowerIndex(0);
    HeroUpgradeDetails::UnLock();
    StartRoutine(KeepHeroAffordable());
    waits_.towerCreated = Bridge().OnTowerCreated.Connect<&Self::HeroPlaced>(this);
}

Routine InGameTutorial::KeepHeroAffordable() {
    while (true) {
        co_await async::NextFrame();
        // Here only the shortfall is added: 640 becomes 700. The loop has no end of its own;
        // HeroPlaced or ResetTutorial stops it with StopAllRoutines.
        if (Bridge().GetCash() < kHeroCash) AddCash(kHeroCash - Bridge().GetCash());
    }
}

void InGameTutorial::HeroPlaced(const TowerHandle& tower) {
    // Anything but a hero leaves the wait connected, and the step goes on.
    if (!tower || !tower->Def()->GetChild<models::HeroModel>()) return;
    waits_.towerCreated = {};
    // Ends KeepHeroAffordable, which would otherwise refill the purse after each purchase for the
    // rest of the match.
    StopAllRoutines();
    ShopMenu::instance->UnlockTowerIndex();
    EnableGo(true);
    HidePointers();
    SetLocks({});
    Bridge().blockAutoPlay = false;
}

void InGameTutorial::WatchLastRounds(int round) {
    // Rounds count from 0: the end of 8 announces the last round, and the end of 9 the victory.
    // Earlier ends pass through without effect.
    if (round == kLastRound - 1) {
        Say("Last Round");
        AwaitRoundStart();
    }
    if (round != kLastRound) return;
    StepComplete(11);
    Bridge().blockAutoPlay = true;
    ClosePopup();
    PopupScreen::instance->ShowVictoryTutorialPopup({.title = GetText("Town Centre Title"),
                                                     .body = GetText("Town Centre Victory Description"),
                                                     .okString = GetText("Continue"),
                                                     .okCallback = Then(&Self::Finish),
                                                     .background = BackGround::Grey},
                                                    kReward);
}

void InGameTutorial::Finish() {
    // The flag is set and saved before quitting; it is the one thing this code stores in the
    // player's profile.
    Profile().SetHasCompletedTutorial(true);
    CurrentPlayer().Save();
    InGame::instance->Quit(true);
}

void InGameTutorial::RoundLost() {
    // A loss does not end the tutorial. The round is set back with fresh health and perhaps some
    // cash, and the script's waits are left alone, so the same step goes on when the repeated
    // round ends.
    Bridge().matchLost = false;
    Bridge().ResetRound();
    Bridge().ResetHealth();
    AddCashIfBelow(kRetryCash);
    PopupScreen::instance->ShowSmallTutorialPopup(
        Speech("Lose Tutorial Description", Placement::inGameCenter, BackGround::Clear));
}

Callback InGameTutorial::Then(Step step) {
    return [self = Weak<InGameTutorial>(this), step] {
        // The weak reference covers a tutorial that has been destroyed, and the flag one that was
        // reset while the popup was open.
        if (self && self->runningTutorial) ((*self).*step)();
    };
}

// What has to be read holds the game up; a hint stands beside it.
void InGameTutorial::Say(const char* key, Step whenRead) {
    PopupScreen::instance->ShowSmallTutorialPopup(
        whenRead ? Speech(key, Placement::inGameBottom, BackGround::Clear, Then(whenRead))
                 : Speech(key, Placement::inGameBottom, BackGround::None));
}

void InGameTutorial::AwaitRound(Step whenEnded) {
    EnableGo(true);
    AwaitRoundStart();
    waits_.roundEnd = InGame::instance->OnTutorialRoundEnd.Connect([this, whenEnded](int) {
        // Dropped before the step runs, for the step may call AwaitRound itself, and clearing
        // afterwards would undo its new wait.
        waits_.roundEnd = {};
        (this->*whenEnded)();
    });
}

void InGameTutorial::AwaitRoundStart() {
    // Works once: the start of the round hides the go pointer and closes whatever hint is open. A
    // second call replaces the first, so the two never pile up.
    waits_.roundStart = Bridge().OnRoundStart.Connect([this](int) {
        waits_.roundStart = {};
        goAnimation->SetActive(false);
        ClosePopup();
    });
}

void InGameTutorial::EnableSideButtons(bool enable) {
    EnableGo(enable);
    Enable(ShopMenu::instance->upgradesButton, enable);
    Enable(ShopMenu::instance->powersButton, enable);
    pauseButton->SetInteractable(enable);
}

void InGameTutorial::HidePointers() {
    ShowFirstTowerPointers(false);
    // This hides vezadoArrow too, which is why the list below leaves it out.
    HideUpgradeArrows();
    for (const auto& pointer :
         {heroArrow, heroSelectAnimation, secondVezadoAnimation, upgradeVezadoAnimation, goAnimation})
        pointer->SetActive(false);
}

void InGameTutorial::PointAtTower(const bridge::TowerToSimulation& tower) {
    const Vector3 foot = tower.position();
    // The arrow's height is added in map units before the conversion to pixels, so its distance
    // from the tower keeps its proportion to the map on any screen.
    const Vector2 pixel = InGame::instance->GetUIFromWorld({foot.x, foot.z + kArrowHeight}, false);
    vezadoArrow->SetWorldPosition({pixel.x, pixel.y, 0});
    vezadoArrow->SetActive(true);
}

void InGameTutorial::HideUpgradeArrows() {
    vezadoArrow->SetActive(false);
    for (const auto& arrow : upgradeArrows) arrow->SetActive(false);
}

void InGameTutorial::ShowFirstTowerPointers(bool show) {
    for (const auto& pointer : {placementCircle, placementAnimationStart, placementAnimationEnd, vezadoSelectAnimation})
        pointer->SetActive(show);
}

}  // namespace app
