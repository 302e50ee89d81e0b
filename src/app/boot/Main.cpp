/*
 * Leads from the start to the main menu through two series of tasks: one before the title, for
 * what needs no player, and one after the play button, for the player and what depends on him.
 * LoadingSequence changes the scenes and runs each series through RunShowingStatus, and goes on
 * only if it succeeded. Tasks of the first series write into Main's two message objects, from
 * which ShowStatus makes the line on the screen.
 */
#include <fmt/format.h>

#include "app/boot/Game.h"
#include "app/boot/ResourceLoader.h"
#include "app/boot/Tasks.h"
#include "app/boot/TitleScreen.h"
#include "app/boot/WindowChoice.h"
#include "app/game/UI.h"
#include "app/menus/MainMenu.h"
#include "app/progression/Gifting.h"
#include "engine/Device.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/Context.h"
#include "util/Constants.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"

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
    void OnWake() override;
    Routine LoadingSequence();
    void AddInitialTasks(SeriesTasks& series);
    static void AddPlayerTasks(SeriesTasks& series);
    Routine RunShowingStatus(SeriesTasks* series, Weak<InitialLoadingScreen> screen, bool showsSteps);
    void ShowStatus(const SeriesTasks& series, InitialLoadingScreen& screen) const;

    Weak<Object> backdrop;
    // While this one is valid, ShowStatus prefers it to simpleMessage.
    ProgressMessageObject progressMessage;
    SimpleMessageObject simpleMessage;
};
DEFINE_COMPONENT(Main) { FIELDS(backdrop); }

void CheckResolution() {
    constexpr Vector2 kSmallest{800, 600};
    engine::Device& device = Stage::Current().GetDevice();
    const Vector2 size = device.ScreenSize();
    // One side that is too small is enough, and then both are set: 1920 by 500 asks for 800 by
    // 600.
    if (size.x < kSmallest.x || size.y < kSmallest.y) WindowChoice{kSmallest, false}.Apply(device);
}

Routine LoadGlobalScene() {
    co_await Stage::Current().LoadScene(BootScenes::GLOBAL_SCENE);
    // The task ends a frame after the load, so the tasks that follow do not run in the same frame
    // as it.
    co_await async::NextFrame();
}

void SayIfProfileWasLost() {
    // The exchange clears the flag, so the notice comes once for each loss that is flagged.
    if (!std::exchange(CurrentPlayer().profileWasLost, false)) return;
    PopupScreen::instance->ShowPopup(TitledNotice("ProfileLostTitle", "ProfileLostBody"));
}

void Main::OnWake() {
    services::OutsideServices& outside = Context().online.outside;
    outside.StartCrashReporter();
    if (util::Platform::isSteam) outside.InitializeStoreClient(util::Constants::steamAppId);
    CheckResolution();
    // No player is loaded yet, so the cached language has to do. AddPlayerTasks sets fonts and
    // texts again from the profile.
    Context().fonts.LoadFontsFromCachedLanguage();
    Context().texts.LoadDefaultLanguage();
    ShowLanguage();
    StartRoutine(LoadingSequence());
}

void Main::AddInitialTasks(SeriesTasks& series) {
    series.Add(GetText("Task Download sku settings"), [this] {
        // The message callback holds Main weakly, because it is handed to another object and may
        // be called when Main has gone.
        return Context().sku.Initialise([self = Weak(this)](const std::string& message) {
            if (self) self->simpleMessage.Set(message);
        });
    });
    series.Add(GetText("Task Load Asset Bundles"), [this] {
        // Clears what the settings download said last, which would otherwise stand beside this
        // task's name.
        simpleMessage.Reset();
        return ResourceLoader::instance->MainLoadAssetBundlesTask(&Context().online, &progressMessage);
    });
    // Must stay ahead of the tasks that use Game::instance, since the Game lives in this scene.
    series.Add(GetText("Task Load global scene"), [] { return LoadGlobalScene(); });
    series.Add(GetText("Task Get server time"), [] { return Context().timer.RefreshServerDateTime(); });
    series.Add(GetText("Task Set up rendering"), [] { Game::instance->SetUpRendering(); });
    series.Add(GetText("Task Set up cameras"), [] { Game::SetUpCameras(); });
    series.Add(GetText("Task Load game model"), [] { return Game::instance->LoadGameModel(); });
}

void Main::AddPlayerTasks(SeriesTasks& series) {
    // Comes first because the tasks below read the current player. These names are not translated:
    // this series shows its steps only when one fails.
    series.Add("Load player", [] { return Game::instance->LoadPlayer(); });
    series.Add("Process gifts", [] { Game::instance->gifting->LoadGifts(); });  // one that comes late waits
    series.Add("Check Language Preference", [] { Context().fonts.LoadFontsFromPlayerProfileLanguage(); });
    series.Add("Localise", [] {
        Context().texts.PostPlayerInit();
        ShowLanguage();
    });
    series.Add("Outside analytics", [] { services::BasicAnalyticsAgent::StartSession(Context().online); });
    series.Add("Check map data", [] { Game::instance->CheckMapDataAndSave(); });
    series.Add("Load UI", [] { return Game::instance->LoadUI(); });
    series.Add("Achievements", [] { Game::instance->SetupAchievements(); });
    series.Add("Analytics", [] { Game::instance->SetupAnalytics(); });
    series.Add("Tidy up", [] { Game::instance->TidyUp(); });
}

// Each scene is built while the one before it still shows.
Routine Main::LoadingSequence() {
    // While a wall fades, what is behind it is drawn too. That is slow without a graphics card: there it goes at once.
    const bool wallsFade = !Stage::Current().GetDevice().DrawsInSoftware();
    co_await async::RealSeconds(1);
    const auto splash = AnimatedSceneLoader<TarvexSplashScreen>::LoadAndActivate(BootScenes::SPLASH_SCENE);
    co_await splash->WaitForOpenAnimation();

    AnimatedSceneLoader<InitialLoadingScreen> initial(BootScenes::INITIAL_LOAD_SCENE);
    co_await splash->StartCloseAnimation();
    co_await initial.Activate().WaitForOpenAnimation();
    // The old scene goes only when the new one has finished opening, so there is no gap between
    // them. The later changes of scene keep the same order.
    splash.Unload();
    // Lives in this routine's frame. RunShowingStatus gets a plain pointer to it, which holds
    // because it is awaited here.
    SeriesTasks initialTasks;
    AddInitialTasks(initialTasks);
    co_await RunShowingStatus(&initialTasks, *initial, true);
    if (!initialTasks.Succeeded()) co_return;

    AnimatedSceneLoader<TitleScreen> title(BootScenes::TITLE_SCENE);
    if (wallsFade) co_await initial->StartCloseAnimation();
    title.Activate();
    initial.Unload();
    backdrop->SetActive(false);
    co_await title->WaitForOpenAnimation();
    co_await title->WaitForPlayButtonClick();

    AnimatedSceneLoader<InitialLoadingScreen> loading(BootScenes::SUN_AVATAR_SCENE);
    co_await title->StartCloseAnimation();
    co_await loading.Activate().WaitForOpenAnimation();
    title.Unload();
    SeriesTasks playerTasks;
    AddPlayerTasks(playerTasks);
    co_await RunShowingStatus(&playerTasks, *loading, false);
    if (!playerTasks.Succeeded()) co_return;

    // If a match is loaded here, the main menu is not entered.
    if (!UI::instance->LoadMatchOfEnvironment()) co_await MainMenu::instance->EnterTheGame();
    SayIfProfileWasLost();
    if (wallsFade) co_await loading->StartCloseAnimation();
    loading.Unload();
    // Must stay last: Main is in this scene and goes with it.
    GetObject().GetScene().Unload();
}

// The first task that has not succeeded, and its place from 1.
struct Step {
    const tasks::ITask* task = nullptr;
    int number = 0;
};

// Relies on tasks succeeding in order. If two of seven have succeeded, it gives the third and the
// number 3; if all have, the task is null and the number is 7.
Step CurrentStep(const SeriesTasks& series) {
    Step step;
    series.ForEachTask([&step](const tasks::ITask& task) {
        if (step.task) return;
        ++step.number;
        if (!task.Succeeded()) step.task = &task;
    });
    return step;
}

Routine Main::RunShowingStatus(SeriesTasks* series, Weak<InitialLoadingScreen> screen, bool showsSteps) {
    // At once: what a step throws ends the game with this frame.
    series->outcome.Finally(*this, [=, this](const Task<>& settled) {
        if (settled.IsRejected() && screen) ShowStatus(*series, *screen);  // it has gone when the game ends meanwhile
    });
    for (const RoutineHandle run = series->Start(); run.IsRunning(); co_await async::NextFrame()) {
        if (showsSteps) ShowStatus(*series, *screen);
    }
    if (!series->outcome.IsRejected()) co_return;
    // A rejected series has a task that did not succeed, so CurrentStep finds one to name.
    util::LogError(fmt::format("{}: {}", CurrentStep(*series).task->Name, async::MessageOf(series->outcome.Error())));
}

void Main::ShowStatus(const SeriesTasks& series, InitialLoadingScreen& screen) const {
    const auto [task, number] = CurrentStep(series);
    // With every task done there is nothing to name, and the last text stays.
    if (!task) return;
    screen.MainText->SetText(Context().texts.Format("Loading Step", number, series.TotalTaskCount()));
    std::string text = task->Name + (task->Finished() ? " " + GetText("Task failed") : "");
    if (progressMessage.isValid) {
        // Halves go to the even neighbour: a Progress of 0.125 shows as 12%, one of 0.375 as 38%.
        const auto percent = util::RoundHalfToEven(progressMessage.Progress * 100);
        text += fmt::format(" {}% - {}", percent, progressMessage.SubMessage);
    } else if (simpleMessage.isValid) {
        text += " - " + simpleMessage.Message;
    }
    screen.SubText->SetText(text);
    screen.SetProgressBarVisible(progressMessage.isValid);
    screen.SetProgressBar(progressMessage.Progress);
}

}  // namespace
}  // namespace app
