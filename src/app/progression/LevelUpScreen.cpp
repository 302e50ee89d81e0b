/*
 * Celebrates a rank as a coroutine that opens one step, waits on a task until the player goes on,
 * closes it and opens the next. What the rank brings is read into `rewards` before the first step,
 * but reaches the player's data in GrantRank alone, after the last step or on quitting once a
 * tower is chosen. `playingLevelUp` keeps a second celebration from starting, and callbacks
 * gathered meanwhile run when the first ends or is put off. A separate helper makes up for tower
 * choices missed at ranks already reached.
 */
#include "app/progression/LevelUpScreen.h"

#include <algorithm>

#include "app/game/EventPopup.h"
#include "app/game/InGame.h"
#include "app/progression/RewardsScreen.h"
#include "app/progression/UnlockScreens.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/sound/Sounds.h"

namespace app {

// The first step: from one rank to the next.
class LevelUnlockScreen final : public ScreenTransition {
public:
    COMPONENT(LevelUnlockScreen, ScreenTransition)

    void Open() override {
        Base::Open();
        prevLevelNumber->SetText(Profile().Rank());
        // RankUp comes only in GrantRank, so the profile still holds the old rank here: at 7 this
        // shows 7 and 8.
        nextLevelNumber->SetText(Profile().Rank() + 1);
        EventSounds::instance->PlayPlayerLevelUpSound();
    }

private:
    Weak<Label> prevLevelNumber, nextLevelNumber;
};
DEFINE_COMPONENT(LevelUnlockScreen) { FIELDS(prevLevelNumber, nextLevelNumber); }

class VezadoMoneyScreen final : public ScreenTransition {
public:
    COMPONENT(VezadoMoneyScreen, ScreenTransition)

    void Open() override {
        Base::Open();
        vezadoMoney->SetText(util::ToGrouped(amount));
        EventSounds::instance->PlayCollectLootSound();
    }

    // To be set before Open, which writes it to the label.
    int amount = 0;

private:
    Weak<Label> vezadoMoney;
};
DEFINE_COMPONENT(VezadoMoneyScreen) { FIELDS(vezadoMoney); }

namespace {

constexpr double kSettlingSeconds = 0.3;  // as long as a step takes to open

int OwnedTowersOfSet(Text towerSet) {
    // CheckRetrospectiveRewards holds this against the number of ranks that gave a tower of the
    // set, so counting the starting tower would hide one missed choice. Ids without a model are
    // left out.
    return static_cast<int>(std::ranges::count_if(Profile().unlockedTowers, [&](Text id) {
        const models::TowerModel* tower = GameData().GetTowerFromId(id);
        return tower && tower->towerSet == towerSet && id != "DartVezado";  // the one that everybody starts with
    }));
}

}  // namespace

DEFINE_COMPONENT(LevelUpScreen) {
    FIELDS(levelUp, knowledge, towerUnlock, heroLoader, vezadoMoney, backdrop, later);
    ACTION(TransitionToNextScreen);
    ACTION(PutOff);
}

// Who has chosen his new tower gets it, even if he closes the window before all is shown.
void LevelUpScreen::OnWake() {
    instance = this;
    Listen(engine::Stage::Current().onQuit, [this] {
        // Both tests are needed: `rewards` keeps its tower after the rank is granted, and only the
        // flag tells that the rank is still open.
        if (playingLevelUp && rewards.selectedTower) GrantRank();
    });
}

bool LevelUpScreen::IsDue() { return instance->playingLevelUp || CurrentPlayer().CanRankUp(); }

void LevelUpScreen::PlayLevelUp(Callback onLevelUpComplete, bool delay) {
    // Stored before the check, so that a call during a running celebration still gets its
    // callback.
    if (onLevelUpComplete) callbacks.push_back(std::move(onLevelUpComplete));
    if (std::exchange(playingLevelUp, true)) return;
    // Cleared here because the routine may wait long before it fills them. A tower left from the
    // last rank would make a quit in that time grant a rank.
    rewards = {};
    celebration = StartRoutine(StartLevelUp(delay));
}

Routine LevelUpScreen::StartLevelUp(bool delay) {
    co_await async::Until([] { return !PopupScreen::instance->IsPopupActive() && !RewardsScreen::showingRewards(); });
    const Frame::EscapeLock escapeLock;
    if (delay) {
        // Blocks input for the half second only, whereas the lock on Escape lasts as long as the
        // routine.
        const Frame::InputBlock block;
        co_await async::RealSeconds(0.5);
    }
    InGame::StopClock();
    const util::Ref<models::RankInfoModel> entry = &GameData().GetRankInfo(Profile().Rank());
    // The knowledge count is a bool turned into 1 or 0, and an amount of money that cannot be
    // parsed counts as 0.
    rewards = {.unlockedHero = entry->HasHero() ? entry->GetHero() : Text(),
               .knowledgeCount = entry->HasKnowledge(),
               .vezadoMoney = util::ParseNumber<int>(entry->GetMM()).value_or(0)};

    const bool isShared = InGame::Simulation() && Bridge().IsCoop();  // it goes on, and must not be out of sight
    backdrop->SetInteger("Veil", isShared ? 1 : 2);
    later->SetActive(isShared);
    co_await ShowStep(levelUp);
    if (entry->HasKnowledge()) co_await ShowStep(knowledge);
    // With no tower left to offer, the step is skipped, `selectedTower` stays empty and GrantRank
    // unlocks none.
    if (const std::vector<Text> towers = CurrentPlayer().GetTowerList(entry->GetTower());
        entry->HasTower() && !towers.empty()) {
        towerUnlock->SetUpTowers(entry->GetTower(), towers);
        co_await ShowStep(towerUnlock);
    }
    if (entry->HasHero()) co_await ShowHero(rewards.unlockedHero);
    if (entry->HasMM()) {
        vezadoMoney->amount = rewards.vezadoMoney;
        co_await ShowStep(vezadoMoney);
    }
    UpdateRewardsAndCloseScreen();
}

Routine LevelUpScreen::ShowStep(Weak<ScreenTransition> step) {
    CloseStep();
    step->Open();
    co_await WaitForPlayer(step);
}

// Without his scene the hero comes unannounced.
Routine LevelUpScreen::ShowHero(Text hero) {
    CloseStep();
    // On null there is no step to wait for and the routine goes straight on. The hero is granted
    // all the same, from `rewards`.
    if (HeroUnlockScreen* step = heroLoader->StartLoading(hero)) co_await WaitForPlayer(step);
}

Routine LevelUpScreen::WaitForPlayer(Weak<ScreenTransition> step) {
    currentScreenTransition = step;
    stepShownAt = async::RealTime();
    // Each step waits on a task of its own, which TransitionToNextScreen resolves.
    co_await (stepDone = Task<>::Pending());
}

// Before the next one opens, which keeps the header only if the screen that has it is on top.
void LevelUpScreen::CloseStep() {
    // The field is emptied before the step closes, so a second call does nothing and
    // HasStepSettled is false until the next step is shown.
    if (const Weak<ScreenTransition> former = std::exchange(currentScreenTransition, nullptr)) former->Close();
}

bool LevelUpScreen::HasStepSettled() const {
    // A step shown at 10.0 takes no input before 10.3.
    return currentScreenTransition && async::RealTime() >= stepShownAt + kSettlingSeconds;
}

void LevelUpScreen::TransitionToNextScreen() {
    if (HasStepSettled()) stepDone.Resolve();
}

void LevelUpScreen::TakeChoice() {
    rewards.selectedTower = towerUnlock->SelectedTower();
    // This also shuts off Escape, since Update asks whether the button is active.
    later->SetActive(false);
}

void LevelUpScreen::Close() {
    CloseStep();
    backdrop->SetInteger("Veil", 0);
    later->SetActive(false);
}

// When the team needs him, he must not have to choose a tower first. The rank still waits for him.
void LevelUpScreen::PutOff() {
    if (!HasStepSettled()) return;
    // The routine is stopped first, so that it cannot open another step after Close. Nothing has
    // been granted by then.
    celebration.Stop();
    Close();
    InGame::ResumeClock();
    playingLevelUp = false;
    // The flag is already down, so a callback may start a new celebration. Taking the list out
    // lets it add callbacks without changing the one being walked.
    for (const Callback& callback : std::exchange(callbacks, {})) callback();
}

void LevelUpScreen::GrantRank() const {
    player::KavuPlayer& player = CurrentPlayer();
    if (rewards.selectedTower) player.UnlockTower(rewards.selectedTower);
    if (rewards.unlockedHero) player.UnlockHero(rewards.unlockedHero);
    Profile().AddKnowledgePoints(rewards.knowledgeCount);
    Context().events.gainKnowledgePoints.Raise(rewards.knowledgeCount, "LevelUp");
    player.GainVezadoMoney(rewards.vezadoMoney, "LevelUp");
    player.RankUp();
    // Last, so that this one save holds the unlocks, the points, the money and the new rank
    // together.
    player.Save();
}

// Nobody hears of it before the save: whoever saved in between would keep half of it.
void LevelUpScreen::UpdateRewardsAndCloseScreen() {
    Close();
    GrantRank();
    if (rewards.selectedTower || rewards.unlockedHero) Context().events.unlocksChanged.Raise();

    InGame::ResumeClock();
    playingLevelUp = false;
    if (rewards.knowledgeCount > 0 && InGame::Simulation())
        InGame::instance->ShowEventPopup({.eventName = "ft_vezadoknowledge", .image = EventPicture::knowledge});
    for (const Callback& callback : std::exchange(callbacks, {})) callback();
}

// The keys lead on from every step where nothing is to be chosen.
void LevelUpScreen::Update() {
    if (!HasStepSettled()) return;
    if (currentScreenTransition != towerUnlock) {
        if (WasKeyToGoOnPressed()) TransitionToNextScreen();
    } else if (later->IsActive() && engine::Input::Current().WasPressed(engine::Key::Escape)) {
        PutOff();
    }
}

void RankRewardHelper::CheckRetrospectiveRewards() {
    if (std::exchange(isChecked, true)) return;
    util::OrderedMap<Text, int> reached;
    for (int rank = 0; rank < Profile().rank && rank < GameData().rankInfo.Length(); ++rank) {
        const models::RankInfoModel& entry = GameData().GetRankInfo(rank);
        // `reached` grows only for ranks with a tower, and the owned ones are counted anew each
        // time. With one owned and three such ranks of a set, the first is passed over and the
        // second, 2 against 1, unlocks a tower; that makes two owned, so the third, 3 against 2,
        // unlocks another.
        if (!entry.HasTower() || ++reached[entry.GetTower()] <= OwnedTowersOfSet(entry.GetTower())) continue;
        const std::vector<Text> locked = CurrentPlayer().GetTowerList(entry.GetTower());
        if (!locked.empty()) CurrentPlayer().UnlockTower(locked.front());
    }
}

}  // namespace app
