/*
 * Holds what lasts beyond a single match: the player service, the account page, the display scene
 * and the gifts, together with the start-up steps that load the model, the player and the
 * interface. Saving is tied together by events: one lets the match in progress go into the
 * profile, and another writes or removes the match file once the profile is saved. A log-out or a
 * needed reload just sets a flag, which the end of the frame acts on by tearing everything down
 * and loading the main scene. LoadPlayer and SetupAchievements use the game data, so LoadGameModel
 * has to be done before them.
 */
#include "app/boot/Game.h"

#include <sys/utsname.h>

#include <filesystem>

#include <fmt/format.h>

#include "app/boot/DataConflictScreen.h"
#include "app/boot/ResourceLoader.h"
#include "app/game/InGame.h"
#include "app/game/UI.h"
#include "app/game/UISceneLoader.h"
#include "app/menus/HeroUpgradeDetails.h"
#include "app/menus/MainMenu.h"
#include "app/progression/AchievementManager.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/Gifting.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "display/baking/Whitelists.h"
#include "display/scene/Scene.h"
#include "engine/Device.h"
#include "engine/assets/AudioClip.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Describe.h"
#include "json/Json.h"
#include "loader/FlatFileCodeGen.h"
#include "loader/GameModelLoad.h"
#include "maps/Surroundings.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"
#include "player/PlayerService.h"
#include "player/events/DailyChallengeModel.h"
#include "player/files/File.h"
#include "player/loot/WinReward.h"
#include "player/settings/SkuSettings.h"
#include "services/Context.h"
#include "services/Hashes.h"
#include "services/accounts/PlatformLogins.h"
#include "services/web/AccountPanel.h"
#include "util/Constants.h"
#include "util/Files.h"
#include "util/GameFiles.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Ratio.h"
#include "widgets/screens/ScreenTransition.h"
#include "widgets/sound/AudioFactory.h"

const char* HashOfRules();  // src/CMakeLists.txt makes it

namespace app {
namespace {

using engine::Stage;
using models::ModeType;

// The parameter is a copy, so the maps' texts can be appended without changing the caller's bytes.
// They are joined in the order of the list, so the same maps in another order would give another
// hash.
std::string HashOfMatch(std::string gameData) {
    const engine::xml::Library& documents = Stage::Current().GetDocuments().Library();
    for (const std::string& map : documents.List("maps")) gameData += util::ReadText(documents.Folder() + '/' + map);
    return services::HashUtilities::HexMD5(gameData + HashOfRules());
}

// Starting and fading share this id and group, which is how a fade refers to the music that was
// started earlier. What is to happen to it is for the caller to add.
AudioTask MenuMusicTask() {
    const Text id = util::Constants::mainMenuMusic;
    return {.unique = true, .uniqueId = id, .groupId = id, .audioType = models::AudioType::MUSIC};
}

// The delay shrinks with a faster game: 0.6 seconds at triple speed become 0.2. The lower bound of
// 1 avoids a division by zero when time stands still, and slow motion does not lengthen the delay.
void PlayMapSound(const maps::SoundRequest& sound) {
    if (!sound.clip) return;
    AudioFactory::instance->ExecuteTask({.assetId = sound.clip->name,
                                         .play = true,
                                         .delay = sound.delay / std::max(async::Loop::Current().TimeScale(), 1.0f),
                                         .groupId = sound.groupId,
                                         .groupLimit = sound.groupLimit});
}

std::string MachineName() {
    // Zeroed first, so that the names are empty strings rather than random bytes if the call
    // fails. A usual result is "linux x86_64".
    utsname system{};
    uname(&system);
    return util::ToLower(fmt::format("{} {}", system.sysname, system.machine));
}

// Which advertisement brought the player, as a phone's store tells it.
struct Attribution {
    bool iadattribution = false;
    std::string iadorgname, iadcampaignname, iadconversiondate, iadclickdate, iadadgroupname, iadkeyword;
    int iadcampaignid = 0, iadadgroupid = 0;

    void Describe(json::Fields& f) {
        FIELDS(iadattribution, iadorgname, iadcampaignid, iadcampaignname, iadconversiondate, iadclickdate,
               iadadgroupid, iadadgroupname, iadkeyword);
    }
};

// The offset picks the day: nothing for today, minus 24 hours for yesterday. A day without a
// challenge counts as not completed.
bool HasCompletedDailyChallenge(util::TimeSpan offset) {
    const auto challenge = Context().sku.GetDailyChallenge(player::ChallengeType::Regular, offset);
    return challenge && Profile().HasCompletedDailyChallenge(challenge->uniqueDCId);
}

PopupRequest SaveFailedNotice() { return TitledNotice("SaveFailedTitle", "SaveFailedBody"); }

// Once, and not over a match that runs.
Routine SayThatSavingFailed(Task<> failure) {
    co_await failure;
    // The menu is tested first, so the popup screen is not touched during the start-up, when it
    // may not exist yet.
    co_await async::Until([] { return MainMenu::instance && !PopupScreen::instance->IsPopupActive(); });
    PopupScreen::instance->ShowPopup(SaveFailedNotice());
}

// The next start may load another player, for instance at another host. He must not find this one's match. Older
// versions had one file for all.
std::string MatchFileOf(const player::KavuPlayer& player) {
    const std::string former = Context().paths.folders.data + "/MapSaveData";
    const std::string path = former + "-" + player.Profile().guid.ToString();
    // The first player whose path is asked for inherits the common file and its backup. Later
    // calls find nothing to move, and the error code keeps the rename from throwing over that.
    for (const char* copy : {"", ".bak"}) {
        std::error_code isMissing;
        std::filesystem::rename(former + copy, path + copy, isMissing);
    }
    return path;
}

}  // namespace

DEFINE_COMPONENT(Game) {
    FIELDS(WebviewBackground);
    ACTION(CloseAccountPage);
}

Game::Game() = default;

Game::~Game() = default;

void Game::OnWake() {
    instance = this;
    playerService = std::make_unique<player::PlayerService>(Context());
    playerService->GetDataConflictResolver = [] {
        // The sync fails, and the one after the match asks, with what the cloud has by then.
        if (InGame::IsPlayingTogether()) throw std::runtime_error("which game to keep is asked after the shared match");
        return Task<std::shared_ptr<player::DataConflictResolver>>::Resolved(
            DataConflictScreen::LoadDataConflictScene());
    };
    // Just a flag, because a restart from within the event would destroy the player service while
    // it is still running its own code.
    Listen(playerService->ReloadNeededEvent, [this] { QueueRestartWholeGameFromScratch = true; });
    Listen(Context().events.gathering, [](player::KavuPlayer& player) { CheckMapDataAndSave(player); });
    Listen(Context().events.written, WriteMatch);
    // Until the restart nothing that still shows the former profile may change this one.
    Listen(Context().events.replaced, [this] {
        // Replaced data does not always call for a reload; without one the match goes on
        // undisturbed.
        if (!playerService->NeedToReloadAfterNewData) return;
        UI::instance->simulationReady = false;
        StartRoutine(CoverWithLoadingScreen());
    });

    webViewUtil = std::make_unique<services::WebViewUtil>();
    Listen(webViewUtil->background.onShownChanged, [this](bool isShown) { WebviewBackground->SetActive(isShown); });
    Listen(webViewUtil->LogOutEvent, [this] { LogOut(); });

    scene = std::make_unique<display::Scene>();
    StartRoutine(ShowMatch());
    maps::Surroundings::Get().hasGame = true;
    Listen(maps::Surroundings::Get().onSound, PlayMapSound);

    gifting = std::make_unique<Gifting>();
    StartRoutine(Context().timer.UpdateSavedTimes());
    // The teardown waits for the end of the frame, so whoever set the flag can finish its own work
    // first.
    Listen(Stage::Current().onFrameEnd, [this] {
        if (QueueRestartWholeGameFromScratch) ReloadTheWholeGameFromScratch();
    });
}

void Game::OnDestroy() {
    maps::Surroundings::Get().hasGame = false;
    if (playerService) playerService->Clear();  // making it fails where its folder cannot be read
}

// As a routine it comes after every Update, and so after the frame's ticks, but before the animators.
Routine Game::ShowMatch() {
    for (;;) {
        co_await async::NextFrame();
        scene->Update();
    }
}

void Game::TotalAnnihilation() {
    for (const engine::Scene* loaded : Stage::Current().Scenes())
        util::LogInformation(fmt::format("Teardown scene: '{}'", loaded->Name().View()));
    Stage::Current().DestroyEverything();
}

void Game::AggressiveTeardownScene(std::string_view sceneName) {
    const engine::Scene* loaded = Stage::Current().FindScene(sceneName);
    if (!loaded) return;
    // Works on a copy, since destroying a root changes the scene's own list. The references are
    // weak because the end of one root may take another with it, which is then skipped.
    for (const Weak<Object>& root : std::vector<Weak<Object>>(loaded->Roots().begin(), loaded->Roots().end())) {
        if (root) root->DestroyNow();
    }
}

void Game::DestroyNamedObject(std::string_view name) {
    Object* named = Stage::Current().Search(engine::Reach::active, [name](Object& one) { return one.name == name; });
    if (named) named->DestroyNow();
}

void Game::ReloadTheWholeGameFromScratch() {
    // This component may be gone after this call, so what follows must not use its members. The
    // choice, the tutorial's lock and the time scale are not part of a scene, so they would carry
    // over into the new game if they were not reset here.
    TotalAnnihilation();
    ResetRatio();
    Context().choice = {};
    HeroUpgradeDetails::UnLock();  // the tutorial may have been running
    async::Loop::Current().SetTimeScale(1);
    Stage::Current().LoadScene(BootScenes::MAIN_SCENE);
}

// The order counts: the extra settings must be in the check before it selects a quality, and
// SetFrameRate reads the selected quality.
void Game::SetUpRendering() {
    display::DeviceQualityCheck check({.drawsInSoftware = Stage::Current().GetDevice().DrawsInSoftware()});
    check.AddExtraAndroidSettings(Context().sku.Instance()->settings.quality.renderQuality);
    renderQuality = check.SelectRenderQualityForDevice();
    maps::Surroundings::Get().isLowQuality = renderQuality == display::RenderQuality::Low;
    Context().deviceSpec = renderQuality == display::RenderQuality::Low ? "low" : "high";
    display::Scene::SetShaderColor(engine::Color::white);
    SetFrameRate(false);
}

void Game::SetFrameRate(bool isForMatch) {
    // Low quality halves the rate outside a match, so 60 frames would become 30. A match gets the
    // full rate at either quality.
    const bool isSlow = renderQuality == display::RenderQuality::Low && !isForMatch;
    Stage::Current().targetFrameRate = util::Constants::framesPerSecond / (isSlow ? 2 : 1);
}

void Game::SetUpCameras() { Stage::Current().SortPainters(); }

Routine Game::LoadGameModel() {
    co_await async::NextFrame();
    const std::optional<std::string> bytes = ResourceLoader::instance->Load("model", "bytes");
    if (!bytes) throw std::runtime_error(fmt::format("the game data, {}, is missing", util::kGameDataFile));
    // The loader receives its own copy of the bytes, so this thread can hash the original while
    // the other one parses. The load object lives in this routine and must stay until it is done;
    // its result is taken after that.
    loader::GameModelLoad load(loader::FlatFileCodeGen::CreateGameModelLoader({bytes->begin(), bytes->end()}));
    Context().gameDataHash = HashOfMatch(*bytes);  // while the other thread works
    co_await async::UntilOutside([&load] { return load.IsDone(); });
    Context().SetModel(load.Take());
    // Reads the model through the context, so it must come after SetModel.
    display::PlayablesAnimationWhitelist::Init(Context().Model());
}

Task<Weak<player::KavuPlayer>> Game::LoadPreviousPlayer() {
    // If a player exists already, this waits for that one's loading instead of starting a second.
    return playerService->Player() ? playerService->WaitUntilLoaded() : playerService->Load();
}

// Whoever has not finished the tutorial begins it anew.
Task<> Game::LoadPlayer() {
    const Weak<player::KavuPlayer> player = co_await LoadPreviousPlayer();
    if (!player->Data || !player->Data->HasCompletedTutorial()) player->Data = player::ProfileModel::ForNewPlayer();
    // Comes after the possible replacement, so that a fresh profile is validated too.
    player->Data->Validate(GameData());
    // The listener and the routine hold copies of one task, so resolving it in the event wakes the
    // routine.
    const Task<> failure = Task<>::Pending();
    Listen(player->SaveFailedEvent, [failure] { failure.Resolve(); });
    StartRoutine(SayThatSavingFailed(failure));
    services::PlatformLogins::AttachAuthProviders(*player->ZelkAccountController);
    util::LogInformation(fmt::format("loaded player \"{}\"", player->DisplayName().value_or("")));
    Context().online.outside.crashReporter->SetUserMetadata("ZelkID", player->AccountOrGuestId());
}

Task<> Game::OpenAccountPage() {
    services::ZelkAccountController& controller = *CurrentPlayer().ZelkAccountController;
    services::PlatformLogins::AttachAuthProviders(controller);
    return webViewUtil->TryAndOpenZelkAccountInfo(controller, std::string(Context().texts.language));
}

void Game::CloseAccountPage() { webViewUtil->background.TriggerBackButtonEvent(); }

// The game begins anew with a new player. The present one can get back what he has only from the cloud, so he is not
// logged out unless all of it is there. The loading screen keeps him from beginning something meanwhile; the title has
// none.
Task<> Game::LogOut() {
    // A second request while the first still waits returns at once. A failure clears the flag so
    // that the player can try again; after a success it stays set until the restart.
    if (std::exchange(isLoggingOut_, true)) co_return;
    if (LoadingScreen::instance) co_await CoverWithLoadingScreen();
    try {
        if (CurrentPlayer().Data) {  // else he has only made his account, at the title
            // The match goes into the profile first, the profile then goes to the cloud, and the
            // match file is removed last. If the upload throws, the file and the session are still
            // there.
            CheckMapDataAndSave();
            co_await CurrentPlayer().BackUp();
            OpenMatchFile(CurrentPlayer()).Remove();  // on a full disk it still holds the match
        }
    } catch (const std::exception& error) {
        util::LogWarning(fmt::format("Nobody was logged out: {}", error.what()));
        isLoggingOut_ = false;
        if (LoadingScreen::instance) UI::instance->HideLoadingScreen();
        if (!PopupScreen::instance) co_return;
        // A system error comes from the disk or the files and gets the notice about saving; other
        // failures are put down to the connection.
        if (dynamic_cast<const std::system_error*>(&error)) PopupScreen::instance->ShowPopup(SaveFailedNotice());
        else PopupScreen::instance->ShowInternetPopup();
        co_return;
    }
    playerService->LogOut();
    CurrentPlayer().LogOut();  // his session does not stay on a computer that others use
    QueueRestartWholeGameFromScratch = true;
}

player::File<player::MapSaveDataModel> Game::OpenMatchFile(const player::KavuPlayer& player) {
    auto file = player::FileStorage::Load<player::MapSaveDataModel>(
        MatchFileOf(player), {.saveStrategy = player::SaveStrategy::TempAndBackup, .ignoreIfNotReadable = true});
    file.SetCorruptCopiesAside();
    return file;
}

std::shared_ptr<player::MapSaveDataModel> Game::GetMapSaveData(const player::KavuPlayer& player) {
    // There are three states. Unset means that the file is up to date, a match means that it is
    // newer than the file, and a set but null pointer means that the match is over and the file
    // has yet to go.
    return player.unwrittenMatch ? *player.unwrittenMatch : OpenMatchFile(player).Content;
}

// Called after every save of the profile. That is saved first: from it the game can tell what an older match does not
// hold, but not the other way round. If this fails, the file still holds the last match that could be written.
void Game::WriteMatch(player::KavuPlayer& player) {
    if (!player.unwrittenMatch) return;
    try {
        player::File<player::MapSaveDataModel> file = OpenMatchFile(player);
        if (*player.unwrittenMatch) file.SetContentAndSave(*player.unwrittenMatch);
        else file.Remove();
        // Reset after the file has been changed, not before: if writing throws, the match stays
        // pending and the next save tries again.
        player.unwrittenMatch.reset();
    } catch (const std::exception& error) {
        util::LogError(fmt::format("The match could not be saved: {}", error.what()));
    }
}

void Game::CheckMapDataAndSave(player::KavuPlayer& player) {
    try {
        const std::shared_ptr<player::MapSaveDataModel> match = GetMapSaveData(player);
        // Expenses can be left on the account even without a match, and they still have to be
        // settled below.
        if (!match && player.Profile().matchAccount.expenses.empty()) return;
        player.LeaveMatch(match);
        // Must be set before Save, whose written event leads to WriteMatch: the null pointer makes
        // it remove the file once the profile holds the outcome. If LeaveMatch throws, this is not
        // reached and the file remains.
        if (match) player.unwrittenMatch = nullptr;
        player.Save();
    } catch (const std::exception& error) {
        util::LogError(fmt::format("The match in progress stays in its file: {}", error.what()));
    }
}

Routine Game::LoadUI() {
    uiSceneLoader = std::make_unique<UISceneLoader>();
    co_await uiSceneLoader->LoadUI();
}

void Game::SetupAchievements() {
    // A missed yesterday breaks the streak. With a stored count of 5 it becomes 1 if today's
    // challenge is done, otherwise 0. If yesterday's was completed, the stored count stands.
    if (!HasCompletedDailyChallenge(util::TimeSpan::FromHours(-24))) {
        Profile().consecutiveDailyChallengesCompleted = HasCompletedDailyChallenge({}) ? 1 : 0;
    }
    AchievementManager::instance->Initialise(GameData());
    AchievementManager::instance->LoadPlayerData();
}

void Game::SetupAnalytics() {
    AnalyticsManager::instance->Initialise();
    AnalyticsManager::instance->StartSession();
    AnalyticsManager::instance->DeviceModel(MachineName());
}

void Game::RecieveAttribution(std::string_view jsonString) {
    if (Profile().sentAttribution) return;
    // "Limited" is a plain word and not JSON, so it is not parsed or reported. It still counts as
    // an answer, and the saved flag keeps later calls from handling another.
    if (jsonString != "Limited") {
        const auto answer = json::Read<Attribution>(jsonString);
        util::LogInformation(jsonString);
        AnalyticsManager::instance->ReportAttribution(answer.iadconversiondate, answer.iadclickdate,
                                                      answer.iadcampaignname, answer.iadadgroupname, answer.iadkeyword,
                                                      answer.iadadgroupid, answer.iadcampaignid, answer.iadattribution);
    }
    Profile().sentAttribution = true;
    CurrentPlayer().Save();
}

void Game::TidyUp() { scene->factory.SetPrototypesInactive(); }

void Game::PlayMenuMusic(const engine::AudioClip& clip, float delay) {
    AudioTask task = MenuMusicTask();
    task.assetId = clip.name;
    task.play = task.loop = true;
    task.delay = delay;
    // Clearing has to come before the new task, or a delayed start of this very music would be
    // thrown away with the rest.
    AudioFactory::instance->ClearDelayedAndPendingTasks();
    AudioFactory::instance->ExecuteTask(task);
}

void Game::FadeOutMenuMusic(float seconds) {
    AudioTask task = MenuMusicTask();
    task.fadeTime = seconds;
    AudioFactory::instance->ExecuteTask(task);
}

std::vector<Text> Game::towers() {
    std::vector<Text> ids;
    // Towers come first and heroes after them, each in the order of its set.
    for (const auto* shop : {&GameData().towerSet, &GameData().heroSet})
        for (const models::TowerDetailsModel* entry : *shop) ids.push_back(entry->towerId);
    return ids;
}

std::string Game::GetVersionString() {
    // The build id is "0" where the asset folder has none, so the text then ends in ".0".
    return fmt::format("v{}.{}", Context().GameVersion(), ResourceLoader::instance->buildInfo.BuildId);
}

int Game::GetVezadoMoneyReward(Text map, Text difficulty, Text trackDifficulty, Text mode,
                               const models::GameModel& useModel, bool outsideGame, bool coopMode) {
    // A shared match never counts as a first win. The answer changes once the completion is
    // recorded, so the reward has to be asked for before that.
    const bool isFirst = !coopMode && !CurrentPlayer().HasCompletedMode(map, difficulty, mode, false);
    float reward = player::WinReward(useModel.GetVezadoMoneyReward(difficulty, trackDifficulty), isFirst);
    // The factor applies just to these two modes and outside a match. Cutting to a whole number
    // comes last: 75 becomes 112.5 and then 112.
    if (outsideGame && (mode == ModeType::Derorevivi || mode == ModeType::ZEDADA)) reward *= 1.5f;
    return util::TruncToInt(reward);
}

// Uses the model of the running match and passes false for outsideGame, so the factor of 1.5 is
// not applied here.
int Game::GetVezadoMoneyRewardOfMatch() {
    const player::MatchChoice& choice = Context().choice;
    return GetVezadoMoneyReward(choice.selectedMap, choice.selectedDifficulty,
                                UI::instance->GetDifficultyOfTrackByName(choice.selectedMap), choice.selectedMode,
                                Bridge().Model(), false, choice.selectedCoopMode);
}

// Exactly one of these three holds at a time. With dropAndLock off it is this one; with it on, a
// standalone platform gets ClickAndDrop and the others get DropAndLock.
bool Game::DragAndDrop() { return !Profile().inGameSettings.dropAndLock; }

bool Game::ClickAndDrop() { return !DragAndDrop() && util::Platform::isStandalone; }

bool Game::DropAndLock() { return !DragAndDrop() && !util::Platform::isStandalone; }

}  // namespace app
