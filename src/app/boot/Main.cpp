#include <fmt/format.h>

#include "app/boot/Game.h"
#include "app/boot/ResourceLoader.h"
#include "app/boot/Tasks.h"
#include "app/boot/TitleScreen.h"
#include "app/game/UI.h"
#include "app/menus/MainMenu.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/accounts/PlatformLogins.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"
#include "app/progression/Gifting.h"

namespace app {
namespace {

using engine::Stage;
using tasks::SeriesTasks;

// The first scene: it leads from the splash over the title to the main menu, and goes. A step that fails ends that
// where it is, with the step's name on the screen.
class Main final : public Component {
public:
    COMPONENT(Main, Component)

private:
    void OnWake() override {
        Context().texts.LoadDefaultLanguage();
        ShowLanguage();
        StartRoutine(LoadingSequence());
    }

    Routine LoadingSequence();
    Routine LoadAssetBundles();
    std::vector<tasks::Task> InitialTasks();
    static std::vector<tasks::Task> PlayerTasks();
    Routine RunShowingStatus(SeriesTasks* series, Weak<InitialLoadingScreen> screen, bool showsSteps);
    void ShowStatus(const SeriesTasks& series, InitialLoadingScreen& screen) const;

    Weak<Object> backdrop;
    std::string simpleMessage;
};
DEFINE_COMPONENT(Main) { FIELDS(backdrop); }

Routine LoadGlobalScene() {
    co_await Stage::Current().LoadScene("Global");
    co_await async::NextFrame();
}

void SayIfProfileWasLost() {
    if (!std::exchange(CurrentPlayer().profileWasLost, false)) return;
    PopupScreen::instance->ShowPopup({.title = GetText("ProfileLostTitle"),
                                      .body = GetText("ProfileLostBody"),
                                      .okString = GetText("OK"),
                                      .background = BackGround::Grey});
}

Routine Main::LoadAssetBundles() {
    simpleMessage.clear();
    co_await ResourceLoader::instance->LoadMegabundleSetAsync(&Context().online,
                                                              display::DeviceScaleCheck().GetDeviceScaleName());
}

std::vector<tasks::Task> Main::InitialTasks() {
    const auto showMessage = [this](const std::string& message) { simpleMessage = message; };
    return {
        {GetText("Task Download sku settings"), [=] { return Context().sku.Initialise(showMessage); }},
        {GetText("Task Load Asset Bundles"), [this] { return LoadAssetBundles(); }},
        {GetText("Task Load global scene"), [] { return LoadGlobalScene(); }},
        {GetText("Task Get server time"), [] { return Context().timer.RefreshServerDateTime(); }},
        {GetText("Task Set up rendering"), [] { Game::instance->SetUpRendering(); }},
        {GetText("Task Set up cameras"), [] { Stage::Current().SortPainters(); }},
        {GetText("Task Load game model"), [] { return Game::instance->LoadGameModel(); }},
    };
}

std::vector<tasks::Task> Main::PlayerTasks() {
    return {
        {"Load player", [] { return Game::instance->LoadPlayer(); }},
        {"Process gifts", [] { return Game::instance->gifting->LoadGifts(); }},
        {"Check Language Preference", [] { Context().texts.PostPlayerInit(); }},
        {"Localise", [] { ShowLanguage(); }},
        {"Outside analytics", [] { services::BasicAnalyticsAgent::StartSession(Context().online); }},
        {"Check map data", [] { Game::instance->CheckMapDataAndSave(); }},
        {"Load UI", [] { return Game::instance->LoadUI(); }},
        {"Achievements", [] { Game::instance->SetupAchievements(); }},
        {"Analytics", [] { Game::instance->SetupAnalytics(); }},
        {"Tidy up", [] { Game::instance->TidyUp(); }},
    };
}

// Each scene is built while the one before it still shows.
Routine Main::LoadingSequence() {
    co_await async::RealSeconds(1);
    AnimatedSceneLoader<GenericAnimatedScene> splash("TarvexSplashUI");
    co_await splash.Activate().WaitForOpenAnimation();

    AnimatedSceneLoader<InitialLoadingScreen> initial("InitialLoadingUI");
    co_await splash->StartCloseAnimation();
    co_await initial.Activate().WaitForOpenAnimation();
    splash.Unload();
    SeriesTasks initialTasks(InitialTasks());
    co_await RunShowingStatus(&initialTasks, *initial, true);
    if (!initialTasks.Succeeded()) co_return;

    AnimatedSceneLoader<TitleScreen> title("TitleScreenUI");
    co_await initial->StartCloseAnimation();
    title.Activate();
    initial.Unload();
    backdrop->SetActive(false);
    co_await title->WaitForOpenAnimation();
    co_await title->WaitForPlayButtonClick();

    AnimatedSceneLoader<InitialLoadingScreen> loading("LoadingUI");
    co_await title->StartCloseAnimation();
    co_await loading.Activate().WaitForOpenAnimation();
    title.Unload();
    SeriesTasks playerTasks(PlayerTasks());
    co_await RunShowingStatus(&playerTasks, *loading, false);
    if (!playerTasks.Succeeded()) co_return;

    if (!UI::instance->LoadMatchOfEnvironment()) co_await MainMenu::instance->EnterTheGame();
    SayIfProfileWasLost();
    co_await loading->StartCloseAnimation();
    loading.Unload();
    GetObject().GetScene().Unload();
}

Routine Main::RunShowingStatus(SeriesTasks* series, Weak<InitialLoadingScreen> screen, bool showsSteps) {
    const RoutineHandle run = series->StartRoutine(series->Run());
    for (;; co_await async::NextFrame()) {
        if (showsSteps || (series->Finished() && !series->Succeeded())) ShowStatus(*series, *screen);
        if (!run.IsRunning()) break;
    }
    if (const tasks::Task* failed = series->Current()) {
        util::LogError(fmt::format("{}: {}", failed->Name, async::MessageOf(failed->outcome.Error())));
    }
}

void Main::ShowStatus(const SeriesTasks& series, InitialLoadingScreen& screen) const {
    const tasks::Task* current = series.Current();
    if (!current) return;
    const int step = static_cast<int>(current - series.Tasks.data()) + 1;
    screen.MainText->SetText(Context().texts.Format("Loading Step", step, static_cast<int>(series.Tasks.size())));
    std::string text = current->Name + (current->Finished() ? " " + GetText("Task failed") : "");
    const ResourceLoader& bundles = *ResourceLoader::instance;
    if (bundles.IsLoadingBundles) {
        const std::string count = fmt::format("{}/{}", bundles.currentBundleIndex + 1, bundles.totalBundleCount);
        text += fmt::format(" {}% - {}", util::RoundHalfToEven(bundles.progress * 100),
                            bundles.internetConnectivityError ? GetText("Waiting for internet connection") : count);
    } else if (!simpleMessage.empty()) {
        text += " - " + simpleMessage;
    }
    screen.SubText->SetText(text);
    screen.SetProgressBarVisible(bundles.IsLoadingBundles);
    screen.SetProgressBar(bundles.progress);
}

}  // namespace
}  // namespace app
