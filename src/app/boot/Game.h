#pragma once

#include <memory>
#include <string>
#include <vector>

#include "app/Names.h"
#include "display/Quality.h"

namespace display {
class Scene;
}
namespace player {
template <class T>
class File;
class PlayerService;
}  // namespace player
namespace services {
class WebViewUtil;
}

namespace app {

class UISceneLoader;
class Gifting;

// The root of the application, in the scene "Global". It owns the services that last until the game starts anew, and
// does the work of the start-up's steps. The game data, the texts and the player are reached through widgets/Context.h.
class Game final : public Component {
public:
    COMPONENT(Game, Component)
    static inline Weak<Game> instance;

    // The ids of all towers, then of all heroes, in the order of the shop. Screens step through them so.
    static std::vector<Text> towers();

    Game();
    ~Game() override;

    // The steps of the start-up.
    void SetUpRendering();
    static void SetUpCameras();
    Routine LoadGameModel();
    Task<> LoadPlayer();
    static void CheckMapDataAndSave() { CheckMapDataAndSave(CurrentPlayer()); }
    Routine LoadUI();
    void SetupAchievements();
    void SetupAnalytics();
    void TidyUp();

    // At once: every object of every scene goes, the caller too.
    static void ReloadTheWholeGameFromScratch();
    bool QueueRestartWholeGameFromScratch = false;  // the same at the end of the frame

    // All three at once; a name that is not there means nothing.
    static void TotalAnnihilation();
    static void AggressiveTeardownScene(std::string_view sceneName);  // it stays loaded, and empty
    static void DestroyNamedObject(std::string_view name);            // the first active one

    Task<Weak<player::KavuPlayer>> LoadPreviousPlayer();  // unless one is loaded
    Task<> OpenAccountPage();                             // of the loaded player; settles when it shows

    void PlayMenuMusic(const engine::AudioClip& clip, float delay = 0);
    void FadeOutMenuMusic(float seconds);

    // The player's match in progress, which is written after every round. One that cannot be read is set aside.
    static player::File<player::MapSaveDataModel> OpenMatchFile(const player::KavuPlayer& player);
    static std::shared_ptr<player::MapSaveDataModel> GetMapSaveData(const player::KavuPlayer& player = CurrentPlayer());

    // For a port whose store says where the player came from; reported once in a profile's life.
    static void RecieveAttribution(std::string_view jsonString);

    static std::string GetVersionString();
    static int GetVezadoMoneyReward(Text map, Text difficulty, Text trackDifficulty, Text mode,
                                    const models::GameModel& useModel, bool outsideGame, bool coopMode);
    static int GetVezadoMoneyRewardOfMatch();  // the running one, if it is won now
    // How a tower gets from the shop to the map. The player has one switch: on a desktop it asks for a second click, on
    // a touch screen for a button that confirms.
    static bool DragAndDrop();
    static bool ClickAndDrop();
    static bool DropAndLock();

    std::unique_ptr<player::PlayerService> playerService;
    std::unique_ptr<Gifting> gifting;
    std::unique_ptr<display::Scene> scene;
    display::RenderQuality renderQuality = display::RenderQuality::High;
    void SetFrameRate(bool isForMatch);  // menus need fewer where drawing is slow
    std::unique_ptr<services::WebViewUtil> webViewUtil;
    std::unique_ptr<UISceneLoader> uiSceneLoader;

private:
    static void CheckMapDataAndSave(player::KavuPlayer& player);
    static void WriteMatch(player::KavuPlayer& player);
    void OnWake() override;
    void OnDestroy() override;
    Routine ShowMatch();
    void CloseAccountPage();
    Task<> LogOut();

    Weak<Object> WebviewBackground;
    bool isLoggingOut_ = false;
};

}  // namespace app
