#pragma once

#include <memory>
#include <optional>
#include <string>

#include "app/game/EventPopup.h"
#include "app/game/Forward.h"
#include "util/Ref.h"

namespace coop {
class KavuLobby;
class Session;
}  // namespace coop
namespace display {
class SkinManager;
}
namespace maps {
class MapDetails;
class MapLoader;
class MapSet;
}  // namespace maps
namespace models {
class GameModel;
}

namespace app {

// The root of the interface, in the scene "Ui-New". It launches a match from Context().choice, owns it, and gives it
// its ticks. Input blocks and Escape are the Frame's, the shape of the screen is in widgets/screens/Ratio.h.
class UI final : public Component {
public:
    COMPONENT(UI, Component)
    static inline Weak<UI> instance;

    UI();
    ~UI() override;

    // ---- launching (UILaunch.cpp) -----------------------------------------------------------------------------------

    // One at a time, and none while a match runs. A map or saved match that cannot be loaded ends in the main menu,
    // with a popup.
    void LoadGame(bool resetTutorial = true, bool loadSaved = false);
    void LoadGameButton() { LoadGame(); }
    void LoadFirstTutorial();
    void LoadDailyChallenge(std::shared_ptr<player::DailyChallengeModel> dc, bool loadSaved = false);
    void LoadRace(Text raceEventID, std::shared_ptr<player::DailyChallengeModel> dc);
    bool LoadMatchOfEnvironment();  // with --dev, the one that VEZADO_MATCH names (docs/scripts.md)
    void HideLoadingScreen();
    bool IsLaunching() const { return launch_.IsRunning(); }

    // ---- the running match ------------------------------------------------------------------------------------------

    bridge::NetworkedVistaToSimulation* CoopBridge() const;  // null in single player
    // True if a rank-up is shown. The callback comes when that has closed, or at once without one.
    bool DrainXp(Callback onLevelUpComplete);
    bool CheckRankUp(Callback onLevelUpComplete, bool delay);
    bool IsMapCompletionAndRewardsAllowed() const;
    void AttemptToPauseGame();
    void EnteredRace();
    Routine LeaveMatch();  // these two are InGame's, when it quits
    void ClearSimulation();
    void SetLobby(std::shared_ptr<coop::Session> newLobby);  // disposes of the old one
    std::shared_ptr<coop::KavuLobby> RelayLobby() const;     // `lobby`, unless its peers are in this process

    // ---- for screens ------------------------------------------------------------------------------------------------

    Text GetHeroSprite(Text heroId, Text skinName = "") const;
    maps::MapDetails* GetMapDetailsForMapName(Text name) const;
    Text GetDifficultyOfTrackByName(Text trackName) const;
    static const char* GetImageQualityForDevice();
    Vector2 ScreenPosToCanvas(Vector2 pixels) const;
    Vector2 ScreenPosToUI(Vector2 units) const;  // from the map's bottom left corner, to pixels

    void ShowLogin();                       // the account page, or a popup that says why not
    void ShowLoginPopup(EventPopup popup);  // only to a player without an account

    void TriggerOnHeroSwitched() const { OnHeroSwitched.Raise(); }
    void TriggerOnUiLoaded() const { OnUiLoaded.Raise(); }
    void ClearUiListeners();

    util::Event<> OnHeroSwitched, OnUiLoaded;
    util::Event<> BeginLoadingGameEvent;  // the main menu goes
    util::Event<> BeginExitGameEvent;     // the match still stands
    util::Event<> UpdateEvent;            // each frame, before the ticks
    util::Event<> DestroyEvent;

    bool initialised = false;
    bool simulationReady = false;  // there is a bridge, and it may be stepped
    Weak<maps::MapSet> mapSet;
    std::unique_ptr<display::SkinManager> skinManager;

    // Each outlives the next.
    std::shared_ptr<coop::Session> lobby;  // forgotten once it is disposed and no match needs it
    std::unique_ptr<maps::MapLoader> mapLoader;
    std::unique_ptr<bridge::VistaToSimulation> vistaToSimulation;

private:
    void OnWake() override;
    void OnStart() override;
    void Update() override;
    void OnDestroy() override;
    void DropBridge();
    void DropLobby(std::string_view reason);
    void RunLobby();

    Routine Launch(bool resetTutorial, bool loadSaved);
    void CreateBridge(models::GameModel& model);
    void BeginMatch(bool resetTutorial, bool loadSaved);
    void GiveUpLaunch(std::string_view reason, PopupRequest apology);
    Routine StartMapLoadTimeout();
    void ReturnToMenu();

    Weak<Object> sceneMarker;
    float stepTarget = 0;  // ticks that are owed to the match
    RoutineHandle launch_, mapLoadTimeout_;
};

// From the profile; null for none.
std::shared_ptr<player::MapSaveDataModel> FindSavedMatch(Text savedMapsId);
std::shared_ptr<player::MapSaveDataModel> SavedMatchOfChoice();

void SaveAndSync();  // the player

// A part of the menu that hears what the root announces, from the moment when the home screen is there.
class UiListener : public Component {
public:
    COMPONENT(UiListener, Component)
    virtual void OnLoaded() {}
    virtual void OnUnloaded() {}
    virtual void OnEventChanged() {}
};

}  // namespace app
