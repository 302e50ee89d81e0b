/*
 * Takes a match from the player's choice to its start, and back to the menu. The other Load
 * methods fill Context().choice and end in LoadGame, which starts the Launch routine. Launch
 * covers the screen, loads the map, builds the model, and lets CreateBridge and BeginMatch set up
 * the match. What they throw is caught in Launch and ends in GiveUpLaunch. The choice has to be
 * complete before LoadGame, as Launch goes on reading it between its waits; ReturnToMenu resets
 * part of it.
 */
#include <algorithm>
#include <cstdlib>

#include <fmt/ranges.h>

#include "app/boot/Game.h"
#include "app/boot/Program.h"
#include "app/game/InGame.h"
#include "app/game/InGameTutorial.h"
#include "app/game/MatchRecipe.h"
#include "app/game/UI.h"
#include "app/game/UISceneLoader.h"
#include "app/hud/InstaTowers.h"
#include "app/hud/QuorbMenu.h"
#include "app/hud/ShopMenu.h"
#include "app/lobby/UiCoopManager.h"
#include "app/menus/MainMenu.h"
#include "app/menus/MapSelect.h"
#include "app/progression/AnalyticsManager.h"
#include "async/Loop.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/save/SaveCheck.h"
#include "coop/KavuLobby.h"
#include "display/scene/Scene.h"
#include "display/skins/SkinManager.h"
#include "engine/Random.h"
#include "maps/MapLoader.h"
#include "maps/MapSet.h"
#include "models/game/Difficulty.h"
#include "models/maps/MapModels.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"
#include "player/events/DailyChallengeModel.h"
#include "player/settings/SkuSettings.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/ScreenTransition.h"
#include "widgets/sound/AudioFactory.h"

namespace app {
namespace {

using models::GameType;
using models::ModeType;
using player::LoadMapType;

void ChooseChallenge(GameType type, std::shared_ptr<player::DailyChallengeModel> dc, bool loadSaved) {
    player::MatchChoice& choice = Context().choice;
    choice.gameType = type;
    choice.SetMap(dc->map);
    choice.SetMode(dc->mode);
    choice.SetDifficulty(dc->difficulty);
    choice.SetLoadMapType(loadSaved ? LoadMapType::ResumeGame : LoadMapType::NoSave);
    // Moved last, because the lines above still read from dc, which must not be null.
    choice.dcModel = std::move(dc);
}

std::vector<std::string> ActiveSkins() {
    std::vector<std::string> skins;
    for (const Text skin : Context().sku.GetActiveSkins()) skins.emplace_back(skin);
    return skins;
}

// A challenge's own seed comes before all else, even in co-op. Otherwise a lobby's seed follows
// from its id, so peers with the same id arrive at the same seed without sending it, and a match
// without a lobby draws one at random.
int ChooseFreeplaySeed(const coop::Session* lobby) {
    if (const auto& dc = Context().choice.dcModel) return dc->seed;
    return lobby ? FreeplaySeedOfLobby(lobby->ID()) : engine::Random::Range(1, 999'999'999);
}

// Reads the choice as it stands, so it has to run after Launch has settled sandbox and loadedGame
// and before ReturnToMenu resets anything. The challenge model is touched only for a daily
// challenge, since other matches may have none.
bridge::MatchSetup SetupOfChoice(const display::SkinManager& skins) {
    const player::MatchChoice& choice = Context().choice;
    return {.difficulty = choice.selectedDifficulty,
            .mode = choice.selectedMode,
            .gameType = choice.gameType,
            .raceRoundSendDelay = choice.raceRoundSendDelay,
            .doubleCash = choice.IsDoubleCashAllowed() && Profile().inGameSettings.doubleCash,
            .canEarnXP = choice.CanEarnPlayerAndTowerXP(),
            .isDevelopment = IsDevelopment(),
            .hero = Profile().primaryHero,
            .selectedTowerSkins = skins.GetSimSkinData(),
            .savedMapsId = choice.MapDataSaveId(),
            .gameVersion = Context().GameVersion(),
            .dailyChallengeEventID = choice.IsPlayingDailyChallenge() ? choice.dcModel->eventID : Text(""),
            .formatText = [](Text key, const std::string& value) { return Context().texts.Format(key, value); },
            .logFolder = Context().paths.folders.log};
}

// It goes only if the player says so: another version of the game may be able to read it.
PopupRequest SavedMatchFailed(Text savedMapsId) {
    // The id is captured by value: when the player answers, ReturnToMenu has already changed the
    // choice that it came from.
    const Callback discard = [savedMapsId] {
        Profile().savedMaps.Remove(savedMapsId);
        CurrentPlayer().Save();
    };
    PopupRequest question = Question("SavedMatchFailedTitle", "SavedMatchFailedBody", "SavedMatchDiscard", discard);
    question.cancelString = GetText("SavedMatchKeep");
    return question;
}

// As "TownCentre Easy Standard unlocked". With a misspelt word it would be another match than was asked for.
void TellUnknownWords(const std::vector<std::string_view>& words, const maps::MapSet& set) {
    constexpr const char* kFurther[] = {"unlocked", "resume"};
    const auto tell = [&](std::size_t index, const auto& known) {
        // An unknown word is only logged, and an empty one is passed over. Whether the launch goes
        // on is up to LoadMatchOfEnvironment.
        if (!words[index].empty() && std::ranges::count(known, words[index]) == 0)
            util::LogError(fmt::format("VEZADO_MATCH: '{}' is none of {}", words[index], fmt::join(known, ", ")));
    };
    std::vector<std::string_view> maps;
    for (const maps::MapDetails* map : set.Maps()) maps.push_back(map->id.View());
    tell(0, maps);
    if (words.size() > 1) tell(1, models::DifficultyType::allDifficulties);
    if (words.size() > 2) tell(2, models::ModeType::allModes);
    for (std::size_t i = 3; i < words.size(); ++i) tell(i, kFurther);
}

void LoadMenus() {
    if (Context().choice.sandbox) QuorbMenu::instance->Enable();
    else QuorbMenu::instance->Disable();
    ShopMenu::instance->InitTowerMenu();
    ShopMenu::instance->TowerSetChanged();
    PowersMenu::instance->LoadPowers();
    // The two insta menus may be absent; the menus above have to exist by now.
    if (InstaTowerGroupMenu::instance) InstaTowerGroupMenu::instance->LoadInstaTowerGroups();
    if (InstaTowersMenu::instaTowersInstance) InstaTowersMenu::instaTowersInstance->LoadPowers();
}

}  // namespace

void UI::LoadGame(bool resetTutorial, bool loadSaved) {
    // The routine covers the waits during which there is no bridge yet, and the bridge covers the
    // match after the routine has ended.
    if (IsLaunching() || vistaToSimulation) return;
    launch_ = StartRoutine(Launch(resetTutorial, loadSaved));
}

void UI::LoadFirstTutorial() {
    player::MatchChoice& choice = Context().choice;
    choice.gameType = GameType::Standard;
    choice.SetMap("TownCentre");
    choice.SetMode("TutorialMode");
    choice.SetDifficulty(player::MatchChoice::tutorialDifficulty);
    choice.tutorial = true;
    // Without the reset BeginMatch leaves InGameTutorial as it is; the other ways into a match
    // reset it.
    LoadGame(false, false);
}

void UI::LoadDailyChallenge(std::shared_ptr<player::DailyChallengeModel> dc, bool loadSaved) {
    ChooseChallenge(GameType::DailyChallenge, std::move(dc), loadSaved);
    LoadGame(true, loadSaved);
}

void UI::LoadRace(Text raceEventID, std::shared_ptr<player::DailyChallengeModel> dc) {
    ChooseChallenge(GameType::Race, std::move(dc), false);
    Context().choice.raceEventID = raceEventID;
    // The product is cut to a whole number: a setting of 0.51 gives 30.6 and so 30. It has to be
    // stored before LoadGame, since SetupOfChoice copies it into the bridge's setup.
    Context().choice.raceRoundSendDelay =
        util::TruncToInt(Context().sku.Instance()->gameEvents.races.settings.roundSendDelay * 60);
    LoadGame(true, false);
}

// True means that a launch was asked for. False, for an unset or empty variable, a run without
// --dev or an unknown map, leaves the choice and the start of the game to the caller.
bool UI::LoadMatchOfEnvironment() {
    const char* request = std::getenv("VEZADO_MATCH");
    if (!request || !*request) return false;
    if (!IsDevelopment()) {
        util::LogWarning("VEZADO_MATCH does nothing without --dev");
        return false;
    }
    // The first three words go by position: map, difficulty, mode. The flags are looked for
    // anywhere, but a flag in one of those places is also taken for what belongs there: in
    // "TownCentre resume" the difficulty would be "resume".
    const auto words = util::Split(request, ' ');
    const auto says = [&](std::string_view word) { return std::ranges::find(words, word) != words.end(); };
    // Comes before the tutorial's early return, so "tutorial unlocked" does both.
    if (says("unlocked"))
        CurrentPlayer().debugUnlockAllTowers = CurrentPlayer().debugUnlockAllUpgrades =
            CurrentPlayer().debugSeenAllRounds = true;
    if (says("tutorial")) {
        LoadFirstTutorial();
        return true;
    }

    TellUnknownWords(words, *mapSet);
    // Checked before the profile is touched, so a misspelt map changes and saves nothing there.
    if (!GetMapDetailsForMapName(words[0])) return false;
    Profile().SetHasCompletedTutorial(true);  // or the next start would forget this profile
    CurrentPlayer().Save();
    Context().choice.SetMap(words[0]);
    // Words that are left out have defaults: "TownCentre" alone is played as "TownCentre Easy
    // Standard".
    Context().choice.SetDifficulty(words.size() > 1 ? Text(words[1]) : Text("Easy"));
    Context().choice.SetMode(words.size() > 2 ? Text(words[2]) : Text(ModeType::Standard));
    // The saved match is looked up by the choice, so this has to follow the three setters. If
    // there is none, "resume" starts a new match.
    LoadGame(true, says("resume") && SavedMatchOfChoice());
    return true;
}

std::shared_ptr<player::MapSaveDataModel> FindSavedMatch(Text savedMapsId) {
    const auto* saved = Profile().savedMaps.Find(savedMapsId);
    return saved ? *saved : nullptr;
}

std::shared_ptr<player::MapSaveDataModel> SavedMatchOfChoice() {
    return FindSavedMatch(Context().choice.MapDataSaveId());
}

Routine UI::Launch(bool resetTutorial, bool loadSaved) {
    player::MatchChoice& choice = Context().choice;
    // Derived here from the mode for each launch; LoadMenus goes by it later.
    choice.sandbox = choice.selectedMode == ModeType::Sandbox;
    choice.loadedGame = loadSaved;
    MapSelectTransition::StaticClearState();
    // UISceneLoader listens to this and takes the main menu away.
    BeginLoadingGameEvent.Raise();
    maps::MapLoader::ExpectGround(choice.selectedMap);
    co_await CoverWithLoadingScreen();

    try {
        // The lobby may have been disposed of while the screen was being covered, and RunLobby
        // then forgets it.
        if (choice.selectedCoopMode && !lobby) throw std::runtime_error("the co-op lobby is gone");
        const coop::Session* session = choice.selectedCoopMode ? lobby.get() : nullptr;
        const MatchRecipe recipe(Context(), session ? session->MatchPlayers() : std::vector<models::PlayerInfo>());
        // The session is a plain pointer into the lobby, which can go during the wait for the map.
        // Whatever needs it is therefore worked out before that wait, and CreateBridge looks at
        // the lobby afresh.
        const int freeplaySeed = ChooseFreeplaySeed(session);

        mapLoader = std::make_unique<maps::MapLoader>(*mapSet, ActiveSkins());
        const Text division = choice.dcModel ? choice.dcModel->coopDivisionType : Text(maps::MapLoader::kOwnDivision);
        const util::Ref<models::MapModel> map = co_await mapLoader->Load(choice.selectedMap, division);

        const util::Ref<models::GameModel> model = recipe.CreateModel(Context(), *map);
        // Has to be set before CreateBridge hands the model to the simulation.
        model->freeplayRoundSeed = freeplaySeed;
        CreateBridge(*model);
        BeginMatch(resetTutorial, loadSaved);
    } catch (const bridge::SaveError& error) {
        // The id is read before GiveUpLaunch begins, while the choice still describes the match
        // that failed.
        GiveUpLaunch(error.what(), SavedMatchFailed(choice.MapDataSaveId()));
    } catch (const std::exception& error) {
        GiveUpLaunch(error.what(), TitledNotice("MapFailedTitle", "MapFailedBody"));
    }
}

void UI::CreateBridge(models::GameModel& model) {
    if (Context().choice.selectedCoopMode) {
        // Asked a second time, because loading the map was another wait in which the lobby could
        // go.
        if (!lobby) throw std::runtime_error("the co-op lobby is gone");
        // A random seed would differ from peer to peer, so co-op takes the constant one and only
        // single player draws its own.
        vistaToSimulation = std::make_unique<bridge::NetworkedVistaToSimulation>(
            model, bridge::NetworkedVistaToSimulation::kSeed, SetupOfChoice(*skinManager), *lobby,
            Context().sku.Instance()->settings.coop.networkVariables);
        if (const auto relayed = RelayLobby()) relayed->SetNvts(*CoopBridge());
    } else {
        vistaToSimulation = std::make_unique<bridge::VistaToSimulation>(model, engine::Random::Range(0, INT32_MAX),
                                                                        SetupOfChoice(*skinManager));
    }
    vistaToSimulation->musicModifier = AudioFactory::MusicModifier();
    vistaToSimulation->heroVoiceActive = AudioFactory::HeroVoiceActive();
    vistaToSimulation->autoPlay = Profile().inGameSettings.autoPlay;
    vistaToSimulation->DistributeInventoryForPlayers();
    Game::instance->scene->vistaToSimulation = vistaToSimulation.get();
    // From here on UI::Update may step the match. Neither the rest of this method nor BeginMatch
    // waits, so in a launch no frame's ticks come between this line and the end of the setup.
    simulationReady = true;
    vistaToSimulation->ApplyExtraNotInSimModelSettings();
    AnalyticsManager::instance->ReportStartOfMatch();
}

// What a saved match holds comes before StartMatch, which begins to listen: its towers and abilities are no news.
void UI::BeginMatch(bool resetTutorial, bool loadSaved) {
    // ClearSimulation takes back this flag and the frame rate.
    Frame::instance->isMatchRunning = true;
    Game::instance->SetFrameRate(true);
    InGame::instance->SetActive(true);
    LoadMenus();
    MainMenu::FadeOutTitleMusic();

    InGame::instance->Setup();
    if (!CoopBridge()) vistaToSimulation->PlayerJoin();
    if (resetTutorial) InGameTutorial::instance->ResetTutorial();
    if (loadSaved) {
        vistaToSimulation->LoadSaveModel(SavedMatchOfChoice().get());
        AnalyticsManager::instance->SkipRecordedChanges();
    }
    InGame::instance->StartMatch(loadSaved);
    vistaToSimulation->InitGuideArrows();

    // In co-op the loading screen stays until the routine finds the simulation ready or gives up;
    // in single player nothing is left to wait for.
    if (CoopBridge()) mapLoadTimeout_ = StartRoutine(StartMapLoadTimeout());
    else HideLoadingScreen();
    Game::instance->TidyUp();
}

// A launch can fail before there is a loader, a bridge or a set-up InGame, so TearDown has to cope
// with a match that is only partly built. The map's name is logged first, while the choice is
// untouched.
void UI::GiveUpLaunch(std::string_view reason, PopupRequest apology) {
    util::LogError(fmt::format("{} cannot be played: {}", Context().choice.selectedMap.View(), reason));
    InGame::instance->TearDown();
    ReturnToMenu();
    PopupScreen::instance->ShowPopup(std::move(apology));
}

Routine UI::LeaveMatch() {
    // The match is taken down only once the loading screen hides it.
    co_await CoverWithLoadingScreen();
    InGame::instance->TearDown();
    ReturnToMenu();
}

void UI::ReturnToMenu() {
    player::MatchChoice& choice = Context().choice;
    Text menu;
    // The menu to return to is settled before the choice is reset below. If neither mode applies
    // the name stays empty, and the way ends at the home screen.
    if (choice.IsCreationMode()) menu = "ChallengeEditorCreate";
    if (choice.IsUserPlayMode()) menu = "ChallengeEditorPlay";
    choice.selectedCoopMode = false;
    choice.ClearDCData();
    choice.gameType = GameType::Standard;
    Game::instance->uiSceneLoader->OnLeaveGamePlay(menu);
}

void UI::HideLoadingScreen() { LoadingScreen::instance->transition->CloseAfterDelay(false, 0.1f); }

Routine UI::StartMapLoadTimeout() {
    // Counted in real time, so the game's time scale does not stretch it: a timeout of 30 begun at
    // 100 ends at 130.
    const double deadline = async::RealTime() + Context().sku.Instance()->settings.coop.timerSettings.mapLoadTimeout;
    const auto isReady = [] { return UiCoopManager::instance->simulationInitailised; };
    // The lobby can be read throughout the wait: RunLobby keeps it while there is a bridge, and
    // ClearSimulation stops this routine before it drops either.
    co_await async::Until([=, this] { return isReady() || lobby->IsDisposed() || async::RealTime() >= deadline; });
    HideLoadingScreen();
    // Readiness is asked once more, so a simulation that gets ready in the very frame of the
    // deadline still counts. Otherwise a disposed lobby and a missed deadline end alike, in
    // defeat.
    if (!isReady()) InGame::instance->TriggerCoopDisconnectDefeat("mapLoadTimeout");
}

}  // namespace app
