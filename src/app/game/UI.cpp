/*
 * Owns the running match and drives it: each frame Update raises its event, runs the lobby, then
 * turns elapsed time into ticks and simulates them. The simulationReady flag says whether the
 * bridge may be stepped, and it falls before the bridge goes. ClearSimulation takes a match apart
 * in the reverse of the order in which its parts depend on each other. The remaining methods
 * answer screens, about rank-ups, pausing, icons, maps, coordinates and the account.
 */
#include "app/game/UI.h"

#include "app/boot/Game.h"
#include "app/game/InGame.h"
#include "app/game/PauseScreen.h"
#include "app/hud/InstaTowers.h"
#include "app/hud/ShopMenu.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/LevelUpScreen.h"
#include "async/Loop.h"
#include "bridge/FrameTicks.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "coop/KavuLobby.h"
#include "display/scene/Scene.h"
#include "display/skins/SkinManager.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "maps/MapLoader.h"
#include "maps/MapSet.h"
#include "models/game/GameModel.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "simulation/match/Xp.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/ScreenTransition.h"

namespace app {

// Throws when no match stands, so code that can also run outside a match has to ask
// InGame::Simulation() first, as TimeManager does.
bridge::VistaToSimulation& Bridge() {
    if (!InGame::Simulation()) throw async::Gone();
    return *InGame::Simulation();
}

DEFINE_COMPONENT(UI) {
    FIELDS(sceneMarker);
    ACTION(ShowLogin);
}

UI::UI() = default;

UI::~UI() = default;

void UI::OnWake() {
    instance = this;
    skinManager = std::make_unique<display::SkinManager>(Context());
    Listen(skinManager->onHeroSwitched, &UI::TriggerOnHeroSwitched);
    Listen(engine::Input::Current().onEvent, [this](const engine::InputEvent& event) {
        if (event.kind == engine::InputEvent::Kind::focusLost) AttemptToPauseGame();
    });
}

void UI::OnStart() {
    for (ScreenTransition* screen : GetObject().FindAllBelow<ScreenTransition>()) {
        screen->Initialise();
        screen->SetActive(false);
    }
    mapSet = maps::MapSet::FindOrLoad();
    Context().maps.clear();
    for (const maps::MapDetails* map : mapSet->Maps())
        Context().maps.push_back({map->id, map->difficulty, map->isAvailable});
    // UISceneLoader::LoadUI waits for this flag before it loads the main menu, so the map set and
    // the list in Context() have to be complete by now.
    initialised = true;
}

void UI::Update() {
    UpdateEvent.Raise();
    RunLobby();
    const float seconds = async::UnscaledDeltaTime();
    const int ticks = bridge::TakeTicks(stepTarget, async::Loop::Current().TimeScale(), seconds);
    // The bridge gets unscaled seconds once a frame, even when no tick is due.
    if (simulationReady) vistaToSimulation->Update(seconds);
    for (int tick = 0; tick < ticks; ++tick) {
        // Asked anew for each tick: once something has called DropBridge, the ticks left over in
        // this frame are skipped.
        if (simulationReady) vistaToSimulation->Simulate();
    }
}

// The scenes go by themselves.
void UI::OnDestroy() {
    DestroyEvent.Raise();
    DropBridge();
    DropLobby("UI (new lobby)");
}

// The scene only borrows the bridge, so its pointer is cleared before the bridge is destroyed.
// OnDestroy also comes here, and Game may be gone by then.
void UI::DropBridge() {
    simulationReady = false;
    if (Game::instance) Game::instance->scene->vistaToSimulation = nullptr;
    vistaToSimulation = nullptr;
}

void UI::ClearSimulation() {
    // The timeout routine reads the lobby while it waits, so it has to stop before DropLobby.
    mapLoadTimeout_.Stop();
    if (InstaTowerGroupMenu::instance) InstaTowerGroupMenu::instance->DestroyGroups();
    if (ShopMenu::instance) ShopMenu::instance->DeInit();
    // The bridge goes before the map and the lobby, since a co-op bridge was built on a reference
    // to that lobby.
    DropBridge();
    Game::instance->scene->factory.Flush();
    // Null as long as no launch has got as far as making a loader.
    if (mapLoader) mapLoader->ClearMap();
    mapLoader = nullptr;
    DropLobby("UI clear simulation");
    Frame::instance->isMatchRunning = false;
    Game::instance->SetFrameRate(false);
}

void UI::SetLobby(std::shared_ptr<coop::Session> newLobby) {
    DropLobby("UI (new lobby)");
    lobby = std::move(newLobby);
    // A null newLobby ends here too, so SetLobby(nullptr) simply drops the old one.
    if (!RelayLobby()) return;
    Listen(RelayLobby()->NetworkingErrorEvent, [](Text type, std::string_view info, Text url) {
        AnalyticsManager::instance->TXNetworkingError(type, info, url);
    });
}

std::shared_ptr<coop::KavuLobby> UI::RelayLobby() const { return std::dynamic_pointer_cast<coop::KavuLobby>(lobby); }

void UI::DropLobby(std::string_view reason) {
    // Only a relayed lobby is disposed of; one whose peers are in this process is just released.
    if (const auto old = RelayLobby()) old->Dispose(reason);
    lobby = nullptr;
}

// The copy keeps it alive, whatever its events lead to.
void UI::RunLobby() {
    if (const auto running = RelayLobby()) running->Update();
    // While a bridge exists even a disposed lobby is kept, because the co-op bridge still refers
    // to it.
    if (lobby && lobby->IsDisposed() && !vistaToSimulation) lobby = nullptr;
}

bridge::NetworkedVistaToSimulation* UI::CoopBridge() const {
    return dynamic_cast<bridge::NetworkedVistaToSimulation*>(vistaToSimulation.get());
}

bool UI::DrainXp(Callback onLevelUpComplete) {
    if (!simulationReady) return false;
    const simulation::Xp xp = vistaToSimulation->DrainXp();
    // Handed to the player before CheckRankUp, which thus already counts what was just drained.
    CurrentPlayer().DrainXP(xp.account, xp.towers);
    return CheckRankUp(std::move(onLevelUpComplete),
                       !vistaToSimulation->Model().lockedAutoPlay && !Context().choice.IsRace());
}

bool UI::CheckRankUp(Callback onLevelUpComplete, bool delay) {
    if (CurrentPlayer().CanRankUp()) {
        LevelUpScreen::instance->PlayLevelUp(std::move(onLevelUpComplete), delay);
        return true;
    }
    if (onLevelUpComplete) onLevelUpComplete();
    return false;
}

bool UI::IsMapCompletionAndRewardsAllowed() const {
    return Context().choice.IsMapCompletionAndRewardsAllowed(CurrentPlayer(), Bridge().GetMapName());
}

// The tutorial's first rounds wait for the player by themselves.
void UI::AttemptToPauseGame() {
    if (!simulationReady || !vistaToSimulation->HasGameStarted() || InGame::ClockStopped()) return;
    // A current round of 2 still blocks the pause, 3 no longer does.
    if (InGame::IsTutorialRunning() && vistaToSimulation->GetCurrentRound() <= 2) return;
    if (!InGame::instance->IsCovered()) PauseScreen::instance->Open();
}

void UI::EnteredRace() {
    Profile().EnteredRace(Context().choice.raceEventID, Context().timer.CurrentOnlineTime());
    SaveAndSync();
}

void SaveAndSync() {
    CurrentPlayer().Save();
    // The save is done first and does not depend on the sync, whose failure is ignored.
    CurrentPlayer().Sync().IgnoreErrors();
}

// An empty or unknown skin name falls back to the hero's own icon, and an unknown hero gives an
// empty Text.
Text UI::GetHeroSprite(Text heroId, Text skinName) const {
    const display::SkinUiData* skin =
        skinName.IsNullOrEmpty() ? nullptr : skinManager->GetTowerSkinByName(heroId, skinName);
    if (skin) return skin->skinModel->iconPath;
    const models::TowerModel* hero = GameData().GetTowerFromId(heroId);
    return hero ? hero->icon : Text();
}

maps::MapDetails* UI::GetMapDetailsForMapName(Text name) const { return mapSet->Find(name); }

Text UI::GetDifficultyOfTrackByName(Text trackName) const {
    const maps::MapDetails* map = GetMapDetailsForMapName(trackName);
    return map ? map->difficulty : Text("");
}

// Goes by the width of the desktop, not of the window: 1023 gives LOW, 1024 and 2047 give HIGH,
// 2048 gives ULTRA.
const char* UI::GetImageQualityForDevice() {
    const float width = engine::Stage::Current().GetDevice().DesktopSize().x;
    return width < 1024 ? "LOW" : width < 2048 ? "HIGH" : "ULTRA";
}

// At a world scale of 2, pixel (200, 100) becomes (100, 50). The scene marker plays no part here,
// so this does not undo ScreenPosToUI.
Vector2 UI::ScreenPosToCanvas(Vector2 pixels) const { return pixels * (1 / GetObject().WorldScale().x); }

// At a world scale of 2 with the marker at (30, 10), the units (100, 50) become pixel (230, 110).
Vector2 UI::ScreenPosToUI(Vector2 units) const {
    return units * GetObject().WorldScale().x + sceneMarker->WorldPosition().ToVector2();
}

void UI::ShowLogin() {
    Game::instance->OpenAccountPage().Finally(*this, [](const Task<>& page) {
        // A cancelled page is no failure and brings no popup.
        if (!page.IsRejected() || async::IsCancellation(page.Error())) return;
        util::LogWarning("The account page did not open: " + async::MessageOf(page.Error()));
        PopupScreen::instance->ShowInternetPopup();
    });
}

void UI::ShowLoginPopup(EventPopup popup) {
    // The account is asked about first, so TakeTurn is not even called for a player who has one.
    if (CurrentPlayer().ZelkAccount || !popup.TakeTurn()) return;
    if (popup.firstTime) CurrentPlayer().Save();
    PopupRequest request = popup.Request();
    if (!vistaToSimulation) request.placement = Placement::menuCenter;
    PopupScreen::instance->ShowEventPopup(std::move(request), static_cast<int>(popup.image));
}

void UI::ClearUiListeners() {
    OnHeroSwitched.Clear();
    OnUiLoaded.Clear();
}

DEFINE_COMPONENT(UiListener) {}

}  // namespace app
