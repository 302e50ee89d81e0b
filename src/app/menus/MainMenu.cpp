#include "app/menus/MainMenu.h"

#include <fmt/format.h>

#include "app/boot/Game.h"
#include "app/game/InGame.h"
#include "app/game/TimeManager.h"
#include "app/game/UI.h"
#include "app/game/UISceneLoader.h"
#include "app/live/ChallengeEditorPlay.h"
#include "app/live/RaceRewards.h"
#include "app/menus/HomeScreen.h"
#include "app/menus/RatePrompts.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AchievementManager.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/Gifting.h"
#include "app/progression/LevelUpScreen.h"
#include "app/progression/RewardsScreen.h"
#include "async/Loop.h"
#include "display/scene/CameraLookup.h"
#include "engine/Device.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/world/Camera.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/PlayerService.h"
#include "player/files/HttpCache.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/sound/AudioFactory.h"

namespace app {
namespace {

using engine::Stage;

constexpr const char* kWorldScene = "MainMenuWorld";
constexpr float kMusicFadeSeconds = 0.5f;
constexpr float kPopupDelay = 0.5f;

void UnloadWorldScene() {
    while (engine::Scene* world = Stage::Current().FindScene(kWorldScene)) world->Unload();
}

Routine LoadWorldScene() {
    UnloadWorldScene();
    co_await Stage::Current().LoadScene(kWorldScene);
}

// The sync waits for the answer, so one that another popup has replaced counts as given.
Task<> ShowPlaySessionPopup() {
    co_await async::Until([] { return !InGame::IsPlayingTogether(); });
    const TimeManager::Hold matchHold;
    const Task<> answer = Task<>::Pending();
    const Callback keepPlaying = [answer] { Task<>(answer).Resolve(); };
    PopupScreen::instance->ShowPopup({.body = GetText("playing on another device"),
                                      .okString = GetText("keep playing"),
                                      .okCallback = keepPlaying,
                                      .background = BackGround::Grey,
                                      .abandonedCallback = keepPlaying});
    co_await answer;
}

// A standing below 0 would make up for later marks against the account.
Task<> CheckHakrStatus(std::shared_ptr<services::ZelkAccount> account, Weak<services::Api> zelk) {
    const std::string walletName = "TX_ACCDATA", standing = "0x0A";
    try {
        const auto wallets = co_await zelk->Bank_GetBalances.Call(account->ID, {walletName});
        const services::WalletModel* wallet = wallets.Find(walletName);
        const std::int64_t* value = wallet ? wallet->currencies.Find(standing) : nullptr;
        if (!value || *value >= 0) co_return;
        json::Value repaired = json::Value::Object();
        json::Value currencies = json::Value::Object();
        for (const auto& [name, amount] : wallet->currencies) currencies.Set(name, name == standing ? 0 : amount);
        repaired.Set(walletName, std::move(currencies));
        co_await account->Bank_SetBalances.Call(account->ID, repaired);
    } catch (const std::exception& error) {
        util::LogError(fmt::format("Checking users TX_ACCDATA failed: {}", error.what()));
    }
}

RatePrompts CurrentRatePrompts() {
    return {CurrentPlayer(), Context().sku.Instance()->settings.rateMePopupVersion.View()};
}

// There is no store page: ratings go where updates come from.
void OpenRatingPage() { Stage::Current().GetDevice().OpenAddress(Context().sku.Instance()->versions.update_url); }

void OnShowRate() {
    OpenRatingPage();
    CurrentRatePrompts().Accept(RatePrompts::Prompt::first);
}

void OnShowRateAfterUpdate() {
    OpenRatingPage();
    CurrentRatePrompts().Accept(RatePrompts::Prompt::afterUpdate);
}

void OnShowRateAfterUpdateCancel() { CurrentRatePrompts().Disarm(); }

// All that a new player sees of the menu: the way into his first match.
class TutorialScreen final : public Component {
public:
    COMPONENT(TutorialScreen, Component)

    void StopTutorialBGA() { Game::instance->FadeOutMenuMusic(0.1f); }
    void Begin() {
        if (ScreenTransition::InTransition()) return;
        StopTutorialBGA();
        screen->EnableClicks(false);
        StartRoutine(LeaveForTheMatch());
    }

private:
    // The launch takes the main menu away at once, and this screen with it.
    Routine LeaveForTheMatch() {
        co_await CoverWithLoadingScreen();
        UI::instance->LoadFirstTutorial();
    }

    void OnWake() override {
        Game::instance->PlayMenuMusic(*tutorialBGA);
        AnalyticsManager::instance->TutorialStepComplete(1);
    }
    void Update() override {
        const bool isInFront = ScreenTransition::TopScreen() == screen && !UiScreen::IsBusy();
        if (isInFront && Frame::TryEscapeButtonDown())
            MainMenu::instance->HomeUiScreen().GetObject().Require<HomeScreen>().ShowQuit();
    }

    Weak<ScreenTransition> screen;
    const engine::AudioClip* tutorialBGA = nullptr;
};
DEFINE_COMPONENT(TutorialScreen) {
    FIELDS(screen, tutorialBGA);
    ACTION(StopTutorialBGA);
    ACTION(Begin);
}

}  // namespace

DEFINE_COMPONENT(MainMenu) { FIELDS(titleMusic, objHomeScreen); }

void MainMenu::OnWake() {
    instance = this;
    objHomeScreen->SetActive(false);
}

// What the home screen wants to tell waits until the player is there, with nothing over it or about to be.
bool MainMenu::IsHomeInFront() const {
    const ScreenTransition* top = ScreenTransition::TopScreen();
    return top && &top->GetObject() == objHomeScreen && !LevelUpScreen::IsDue() && !RewardsScreen::showingRewards() &&
           !PopupScreen::instance->IsPopupActive();
}

void MainMenu::Update() {
    if (showLoginPopupDelay <= 0 || !IsHomeInFront() || (showLoginPopupDelay -= async::DeltaTime()) > 0) return;
    UI::instance->ShowLoginPopup({.eventName = "ft_loginprompt",
                                  .image = EventPicture::login,
                                  .okString = "Go",
                                  .okCallback = [] { UI::instance->ShowLogin(); },
                                  .cancelString = "notnow",
                                  .firstTime = false});
}

Routine MainMenu::EnterTheGame() {
    Game::instance->playerService->NeedToReloadAfterNewData = true;
    CurrentPlayer().PlaySessionConflictEvent.emplace_back(&ShowPlaySessionPopup);
    if (Profile().HasCompletedTutorial()) co_await EnterTheHomeScreen();
    else ShowTutorialScreen();
}

void MainMenu::ShowTutorialScreen() {
    SetActive(true);
    Context().texts.SetAndLoadLanguage(player::LocalizationManager::GetSystemLanguageCode().View());
    ShowLanguage();
    ShowScreen("TutorialScreen");
}

Routine MainMenu::EnterTheHomeScreen(float audioDelay, Text returnToSpecificMenu) {
    SetActive(true);
    co_await LoadWorldScene();
    ShowScreen("HomeScreen");
    PlayTitleMusic(audioDelay);
    GetObject().Require<RaceRewards>().CheckForCompletedRaceRewards();
    if (auto* coop = GetObject().FindBelow<CoopButtonChecker>()) coop->CheckFirstSeenUnlockEvent();
    AchievementManager::instance->UpdateWithPlayerData(true);
    CurrentRatePrompts().ArmIfVersionChanged();
    ShowWelcomePopup();

    player::KavuPlayer& player = CurrentPlayer();
    if (player.ZelkAccount) CheckHakrStatus(player.ZelkAccount, player.Zelk);
    player.CheckAndCorrectLevelBasedOnPlayerXp();
    OpenWhatWaits(returnToSpecificMenu);

    const auto found = VistaHelpers::GetAllComponents<UiListener>();
    for (const Weak<UiListener>& listener : std::vector<Weak<UiListener>>(found.begin(), found.end())) {
        if (listener) listener->OnLoaded();
    }
    UI::instance->TriggerOnHeroSwitched();
    UI::instance->TriggerOnUiLoaded();
}

// One screen at most: crates that wait come up at the next visit.
void MainMenu::OpenWhatWaits(Text returnToSpecificMenu) {
    Context().collection.Initialise();
    if (returnToSpecificMenu == "ChallengeEditorCreate" || returnToSpecificMenu == "ChallengeEditorPlay") {
        ChallengeEditorPlay::OpenFrom(HomeUiScreen(), returnToSpecificMenu == "ChallengeEditorCreate");
    } else if (Context().collection.HasPendingRewards() || Context().collection.BindEndedEventWithCrate()) {
        HomeUiScreen().CloseAndTransistionToCollectionEventScreen();
    }
}

void MainMenu::HideMainMenu() {
    UI::instance->ClearUiListeners();
    UnloadWorldScene();
    SetActive(false);
}

UiScreen& MainMenu::HomeUiScreen() const { return objHomeScreen->Require<UiScreen>(); }

player::TaskCache& MainMenu::MemoryCache() {
    if (!memoryCache) memoryCache = std::make_shared<player::TaskCache>();
    return *memoryCache;
}

void MainMenu::ShowScreen(std::string_view screen) {
    CloseCurrent();
    GetObject().FindChild(fmt::format("SafeArea/{}", screen))->Require<ScreenTransition>().Open();
}

void MainMenu::CloseCurrent() {
    for (ScreenTransition* screen : GetObject().FindAllBelow<ScreenTransition>()) {
        screen->Close();
        screen->SetActive(false);
    }
}

void MainMenu::SetMenuCameraOn(bool isMenuCameraOn) {
    display::CameraLookup::instance->Scene->SetActive(!isMenuCameraOn);
}

void MainMenu::PlayTitleMusic(float delay) const {
    if (Game::instance && titleMusic) Game::instance->PlayMenuMusic(*titleMusic, delay);
}

void MainMenu::FadeOutTitleMusic() { Game::instance->FadeOutMenuMusic(kMusicFadeSeconds); }

void MainMenu::FadeoutInGameMusic() {
    AudioTask task{.unique = true, .uniqueId = "MapMusic", .audioType = models::AudioType::MUSIC};
    task.fadeTime = kMusicFadeSeconds;
    AudioFactory::instance->ExecuteTask(task);
}

Routine MainMenu::ShowPopup(MenuPopup popup) {
    if (CurrentPlayer().HasSeenEvent(popup.eventChecker)) {
        if (popup.okCallbackOnSeen) popup.okCallback();
        co_return;
    }
    co_await async::Seconds(kPopupDelay);
    while (!IsHomeInFront()) co_await async::NextFrame();
    if (CurrentPlayer().HasSeenEvent(popup.eventChecker)) co_return;
    if (!popup.onlySaveSeenEventOnOk) {
        CurrentPlayer().SeenEvent(popup.eventChecker);
        CurrentPlayer().Save();
    }

    const std::string key(popup.eventName.View());
    PopupRequest request{.okString = GetText("OK"),
                         .okCallback = popup.okCallback,
                         .cancelString = GetText("Cancel"),
                         .cancelCallback = popup.cancelCallback,
                         .background = BackGround::Clear};
    if (popup.welcomePopup) {
        request.title = GetText(key);
        request.body = GetText("Home Welcome");
        PopupScreen::instance->ShowWelcomePopup(std::move(request));
    } else {
        request.title = GetText(key + "Title");
        request.body = GetText(key + "Body");
        PopupScreen::instance->ShowPopup(std::move(request));
    }
}

void MainMenu::ShowWelcomePopup() {
    const Callback confirm = WhileAlive(this, &Self::HomeConfirm);
    StartRoutine(ShowPopup({.eventName = "Home Description",
                            .eventChecker = "WelcomeHomeTrigger",
                            .okCallback = confirm,
                            .cancelCallback = confirm,
                            .okCallbackOnSeen = true,
                            .welcomePopup = true}));
}

void MainMenu::HomeConfirm() {
    if (!Context().player) return;
    Game::instance->gifting->ProcessLoot({});
    if (Context().sku.Instance()->versions.update_url.empty()) return;  // there is nowhere to rate it
    const RatePrompts::Prompt prompt = CurrentRatePrompts().Due();
    if (prompt == RatePrompts::Prompt::first) {
        CurrentRatePrompts().Disarm();
        StartRoutine(
            ShowPopup({.eventName = "RateGame", .eventChecker = RatePrompts::kFirstEvent, .okCallback = &OnShowRate}));
    } else if (prompt == RatePrompts::Prompt::afterUpdate) {
        StartRoutine(ShowPopup({.eventName = "RateGame",
                                .eventChecker = RatePrompts::kAfterUpdateEvent,
                                .okCallback = &OnShowRateAfterUpdate,
                                .cancelCallback = &OnShowRateAfterUpdateCancel,
                                .onlySaveSeenEventOnOk = true}));
    }
}

}  // namespace app
