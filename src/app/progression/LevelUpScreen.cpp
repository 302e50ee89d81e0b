#include "app/progression/LevelUpScreen.h"

#include <algorithm>

#include "app/game/EventPopup.h"
#include "app/game/InGame.h"
#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/TextFormat.h"
#include "widgets/TowerImages.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/Navigator.h"
#include "widgets/sound/Sounds.h"
#include "app/progression/AnalyticsManager.h"

namespace app {

// The step at which the player picks one tower of a set.
class TowerUnlockScreen final : public ScreenTransition {
public:
    COMPONENT(TowerUnlockScreen, ScreenTransition)

    void SetUpTowers(Text towerSet, const std::vector<Text>& candidates) {
        title->SetText(Context().texts.Format("Level up vezados", GetText(towerSet)));
        for (const Weak<Object>& former : std::exchange(slots, {})) former->DestroyNow();
        towerUnlocked = false;
        unlock->SetInteractable(true);
        for (const Text id : candidates) {
            Object& slot = towerButton->Instantiate(id, *towerButton->Parent());
            slots.push_back(slot);
            slot.Require<TowerImageLoader>().Load(id, false, true);
            Listen(slot.Require<Button>().onClick, [this, id] { SelectTower(id); });
        }
        SelectTower(candidates[(candidates.size() - 1) / 2]);
    }

    Routine OnUnlockTower() {
        if (std::exchange(towerUnlocked, true)) co_return;
        unlock->SetInteractable(false);
        for (const Weak<Object>& slot : slots)
            slot->Require<Animator>().SetTrigger(slot->name == selectedTower ? "Open" : "Close");
        EventSounds::instance->PlayUnlockSound();
        co_await async::RealSeconds(towerUnlockDelay);
        LevelUpScreen::instance->TransitionToNextScreen();
    }

    Text selectedTower;

private:
    void SelectTower(Text id) {
        if (towerUnlocked) return;
        selectedTower = id;
        for (const Weak<Object>& slot : slots) slot->Require<Animator>().SetBool("Selected", slot->name == id);
        towerName->SetKey(id);
        towerInfo->SetKey(id + " Description");
    }

    Weak<Object> towerButton;
    Weak<Button> unlock;
    Weak<Label> title, towerName, towerInfo;
    float towerUnlockDelay = 2;
    std::vector<Weak<Object>> slots;
    bool towerUnlocked = false;
};
DEFINE_COMPONENT(TowerUnlockScreen) {
    FIELDS(towerButton, unlock, title, towerName, towerInfo, towerUnlockDelay);
    ACTION(OnUnlockTower);
}

namespace {

constexpr int kKnowledgeImage = 14;

int OwnedTowersOfSet(Text towerSet) {
    return static_cast<int>(std::ranges::count_if(Profile().unlockedTowers, [&](Text id) {
        const models::TowerModel* tower = GameData().GetTowerFromId(id);
        return tower && tower->towerSet == towerSet && id != "DartVezado";  // the one that everybody starts with
    }));
}

}  // namespace

DEFINE_COMPONENT(LevelUpScreen) {
    FIELDS(levelUp, knowledge, towerUnlock, vezadoMoney, prevLevelNumber, nextLevelNumber, vezadoMoneyAmount, backdrop);
    ACTION(TransitionToNextScreen);
}

void LevelUpScreen::PlayLevelUp(Callback onLevelUpComplete, bool delay) {
    if (onLevelUpComplete) callbacks.push_back(std::move(onLevelUpComplete));
    if (!std::exchange(playingLevelUp, true)) StartRoutine(Sequence(delay));
}

Routine LevelUpScreen::Sequence(bool delay) {
    const Frame::EscapeLock escapeLock;
    if (delay) {
        const Frame::InputBlock block;
        co_await async::RealSeconds(0.5);
    }
    InGame::StopClock();
    const int rank = util::TruncToInt(Profile().rank);
    const util::Ref<models::RankInfoModel> entry = &GameData().GetRankInfo(rank);
    Rewards rewards;

    prevLevelNumber->SetText(std::to_string(rank));
    nextLevelNumber->SetText(std::to_string(rank + 1));
    backdrop->SetBool("Shown", true);
    EventSounds::instance->PlayPlayerLevelUpSound();
    co_await ShowStep(levelUp);
    if (entry->HasKnowledge()) {
        rewards.knowledgeCount = 1;
        co_await ShowStep(knowledge);
    }
    if (const std::vector<Text> towers = CurrentPlayer().GetLockedTowersOfSet(entry->GetTower());
        entry->HasTower() && !towers.empty()) {
        towerUnlock->SetUpTowers(entry->GetTower(), towers);
        co_await ShowStep(towerUnlock);
        rewards.selectedTower = towerUnlock->selectedTower;
    }
    if (entry->HasHero()) co_await ShowHero(rewards.unlockedHero = entry->GetHero());
    if (entry->HasMM()) {
        rewards.vezadoMoney = util::ParseNumber<int>(entry->GetMM()).value_or(0);
        vezadoMoneyAmount->SetText(entry->GetMM());
        EventSounds::instance->PlayCollectLootSound();
        co_await ShowStep(vezadoMoney);
    }
    UpdateRewardsAndCloseScreen(rewards);
}

Routine LevelUpScreen::ShowStep(Weak<ScreenTransition> step) {
    if (currentScreenTransition) currentScreenTransition->Close();
    (currentScreenTransition = step)->Open();
    co_await (stepDone = Task<>::Pending());
}

// Without his scene the hero comes unannounced.
Routine LevelUpScreen::ShowHero(Text hero) {
    const Weak<HeroUnlockScreen> step = HeroUnlockScreen::Show(hero, GetObject(), true);
    if (!step) co_return;
    if (hero == "Selvara") AnalyticsManager::instance->TutorialStepComplete(14);
    step->onContinue = [this] { TransitionToNextScreen(); };
    std::exchange(currentScreenTransition, step.Get())->Close();
    co_await (stepDone = Task<>::Pending());
}

void LevelUpScreen::UpdateRewardsAndCloseScreen(const Rewards& rewards) {
    std::exchange(currentScreenTransition, nullptr)->Close();
    backdrop->SetBool("Shown", false);
    player::KavuPlayer& player = CurrentPlayer();
    if (rewards.selectedTower) player.UnlockTower(rewards.selectedTower);
    if (rewards.unlockedHero) player.UnlockHero(rewards.unlockedHero);
    if (rewards.selectedTower || rewards.unlockedHero) Context().events.unlocksChanged.Raise();
    Profile().AddKnowledgePoints(rewards.knowledgeCount);
    Context().events.gainKnowledgePoints.Raise(rewards.knowledgeCount, "LevelUp");
    player.GainVezadoMoney(rewards.vezadoMoney, "LevelUp");
    player.RankUp();
    player.Save();

    InGame::ResumeClock();
    playingLevelUp = false;
    if (rewards.knowledgeCount > 0 && InGame::Simulation())
        InGame::instance->ShowEventPopup({.eventName = "ft_vezadoknowledge", .image = kKnowledgeImage});
    for (const Callback& callback : std::exchange(callbacks, {})) callback();
}

// Return and Escape go on, wherever nothing is to be chosen.
void LevelUpScreen::Update() {
    if (!currentScreenTransition || currentScreenTransition == towerUnlock || ScreenTransition::InTransition()) return;
    const engine::Input& input = engine::Input::Current();
    if (input.WasPressed(engine::Key::Return) || input.WasPressed(engine::Key::Escape)) TransitionToNextScreen();
}

DEFINE_COMPONENT(HeroUnlockScreen) {
    FIELDS(backdrop);
    ACTION(Continue);
}

HeroUnlockScreen* HeroUnlockScreen::Show(Text hero, Object& parent, bool isRankUp) {
    Object* object = LoadScreenObject(hero + "UnlockUI", &parent);
    if (!object) return nullptr;
    auto& screen = object->Require<HeroUnlockScreen>();
    screen.destroysOnClose = true;
    screen.backdrop->SetActive(!isRankUp);
    screen.escapeLock.emplace();
    screen.Open();
    EventSounds::instance->PlayHeroUnlockSound(hero, "", isRankUp);
    return &screen;
}

void HeroUnlockScreen::Continue() {
    if (onContinue) onContinue();
    else Close();
}

void RankRewardHelper::CheckRetrospectiveRewards() {
    if (std::exchange(isChecked, true)) return;
    util::OrderedMap<Text, int> reached;
    for (int rank = 0; rank < Profile().rank && rank < GameData().rankInfo.Length(); ++rank) {
        const models::RankInfoModel& entry = GameData().GetRankInfo(rank);
        if (!entry.HasTower() || ++reached[entry.GetTower()] <= OwnedTowersOfSet(entry.GetTower())) continue;
        const std::vector<Text> locked = CurrentPlayer().GetLockedTowersOfSet(entry.GetTower());
        if (!locked.empty()) CurrentPlayer().UnlockTower(locked.front());
    }
}

}  // namespace app
