/*
 * Connects a launched match to its interface. Setup prepares the camera, panels and hotkeys, and
 * must come before StartMatch, which resets the match's flags, subscribes to the bridge and lets
 * Update run. From then on, each Update checks for defeat, steps the input and passes on keys
 * unless a screen covers the match, while bridge events flow the other way, to the shop and
 * popups. The pause state lives in TimeManager, where screens and match share it. The last part
 * converts between pointer, canvas and match positions.
 */
#include "app/game/InGame.h"

#include <algorithm>

#include "app/boot/Game.h"
#include "app/game/CustomInput.h"
#include "app/game/GameOverScreen.h"
#include "app/game/Hotkeys.h"
#include "app/game/InGameTutorial.h"
#include "app/game/InputManager.h"
#include "app/game/PauseScreen.h"
#include "app/game/TimeManager.h"
#include "app/game/UI.h"
#include "app/hud/AbilityMenu.h"
#include "app/hud/InstaTowers.h"
#include "app/hud/MatchButtons.h"
#include "app/hud/PowersMenu.h"
#include "app/hud/QuorbMenu.h"
#include "app/hud/RaceUI.h"
#include "app/hud/RemovableHandler.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/TowerPurchaseButton.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/lobby/CoopPlayerSliderPanel.h"
#include "app/lobby/UiCoopManager.h"
#include "app/menus/HeroUpgradeDetails.h"
#include "app/menus/MainMenu.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/LevelUpScreen.h"
#include "app/progression/UpgradeScreen.h"
#include "async/Loop.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "coop/KavuLobby.h"
#include "coop/ObjectSerialiser.h"
#include "display/props/StateBehaviours.h"
#include "display/scene/CameraLookup.h"
#include "display/scene/Scene.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Label.h"
#include "engine/ui/Pointer.h"
#include "engine/world/Camera.h"
#include "maps/MapLoader.h"
#include "maps/Surroundings.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerLifeModels.h"
#include "player/GameContext.h"
#include "util/Constants.h"
#include "widgets/DebugValueScreen.h"
#include "widgets/screens/Ratio.h"
#include "widgets/screens/ScreenTransition.h"

namespace app {
namespace {

using models::ModeType;

constexpr int kFreeplayMessageCode = static_cast<int>(coop::KavuLobby::Codes::freeplay);

bool IsGoButtonLocked() { return ShopMenu::instance->goButton->Require<GoFastForwardToggle>().IsLocked(); }

}  // namespace

DEFINE_COMPONENT(InGameBehavior) {}

DEFINE_COMPONENT(InGame) {
    FIELDS(scene, debugText);
    OPTIONAL_FIELDS(sceneSelectionExclusionList);
    ACTION(CancelSelection);
    ACTION(CancelAction);
    ACTION(ConfirmSelection);
    ACTION(ToggleAutoPlay);
    ACTION(ToggleFastForward);
    ACTION(StartRound);
    ACTION(ShowSelectedUpgradeTree);
    ACTION(ShowSelectedPowerUpScreen);
    ACTION(TryQuitToMenu);
    ACTION(CheatSetHealth);
    ACTION(CheatSetCash);
    ACTION(CheatSetRound);
    ACTION(DeleteAllTowers);
    ACTION(DeleteAllQuorbs);
}

InGame::InGame() : im(std::make_unique<InputManager>(*this)), hotkeys(std::make_unique<Hotkeys>()) {}

// Defined here because the unique_ptrs can delete InputManager and Hotkeys only where both types
// are complete.
InGame::~InGame() = default;

// These listeners last longer than a single match, so they check that one is running before they
// touch its panels or bridge.
void InGame::OnWake() {
    instance = this;
    SetActive(false);
    im->Init();
    TimeManager::ResetNow();
    Listen(Context().events.towerXpGranted, [this] {
        if (matchStarted) XpChanged();
    });
    Listen(Context().events.unlocksChanged, [this] {
        if (matchStarted) UnlocksChanged();
    });
    Listen(Context().events.upgradesChanged, [this] {
        if (matchStarted) UpgradesChanged();
    });
    Listen(Context().events.doubleCashGranted, [] {
        if (Simulation() && Context().choice.IsDoubleCashAllowed()) Bridge().SetDoublePopCash(true);
    });
    Listen(engine::Stage::Current().onQuit, [this] {
        PauseScreen::instance->Close();  // which keeps its settings
        Quit(false);
    });
    // The surroundings can call this after the component has gone, hence the weak pointer. While
    // the clock is stopped no prop is reported.
    maps::Surroundings::Get().propAtPointer = [self = Weak(this)] {
        return self && !ClockStopped() ? self->GetObjectFromPointer() : nullptr;
    };
}

bridge::VistaToSimulation* InGame::Simulation() {
    return UI::instance ? UI::instance->vistaToSimulation.get() : nullptr;
}

bool InGame::IsTutorialRunning() { return InGameTutorial::instance && InGameTutorial::instance->runningTutorial; }

// matchStarted is tested before Bridge(), since outside a match there is no bridge to ask.
bool InGame::IsPlayingTogether() { return instance && instance->matchStarted && Bridge().IsCoop(); }

bool InGame::IsUpgradeScreenOpen() {
    return (UpgradeScreen::instance && UpgradeScreen::instance->IsOpen()) || HeroUpgradeDetails::IsOpen();
}

bool InGame::IsHeldByScreen() const {
    return GameOverScreen::instance->IsAnyScreenShowing() || IsUpgradeScreenOpen() || PauseScreen::instance->IsOpen();
}

// A rank-up lets a moment pass before it covers the match. A screen opened then would lose its header.
bool InGame::IsCovered() const {
    return IsHeldByScreen() || ScreenTransition::TopScreen() || ScreenTransition::InTransition() ||
           LevelUpScreen::instance->playingLevelUp || DebugValueScreen::instance->IsOpen() || TimeManager::IsHeld();
}

// A tower that is dragged out of the shop appears only well above it.
void InGame::MakePlacementBlocker() {
    Object* shop = GetRatio() == ScreenRatio::Ratio4_3 ? VistaHelpers::FindObject(GetObject(), "ShopMenu4:3") : nullptr;
    // Setup runs for every match, but one blocker is enough and is kept. At other ratios, or if
    // the shop is not found, there is none.
    if (blocker || !shop) return;
    blocker = Object::Create("4:3PlacementBlocker", shop);
    blocker->SetOffsets({0, 0}, {0, 100});
}

void InGame::Setup() {
    confirmQuit = false;
    sceneCamera = display::CameraLookup::instance->Scene;
    MakePlacementBlocker();
    if (Context().choice.tutorial && !Bridge().IsCoop()) InGameTutorial::instance->StartTutorial();

    initialised = true;
    TowerSelectionMenu::instance->Init();
    UiCoopManager::instance->Initialise();
    for (InGameBehavior* panel : GetObject().FindAllBelow<InGameBehavior>(engine::Reach::all)) panel->OnSetup();
    // Binds keys to the buttons that the shop and the powers menu have at this moment. Buttons
    // that come later get no key until this runs again.
    hotkeys->Setup();
    DebugValueScreen::instance->Hide();
    QuorbMenu::instance->Init();
}

// Needs the scene camera that Setup has looked up. The bridge is listened to before OnGameStart is
// raised, so whatever the listeners set off in the match is already heard here.
void InGame::StartMatch(bool isFromSave) {
    matchStarted = true;
    // A saved match may have been won before and gone on in freeplay, so its flag is left as it
    // is.
    if (!isFromSave) Bridge().matchWon = false;
    // Without this reset a match after a defeat could not be lost again, as CheckForDefeat stops
    // at matchLost.
    Bridge().matchLost = Bridge().blockAutoPlay = false;
    confirmQuit = Context().choice.IsRace() || Bridge().IsCoop();  // neither can be gone on with
    BeginAccount();
    LockIdleAnimations(false);
    ResetClock();
    CheckHintMessage();
    ListenToBridge();

    RemovableHandler::instance->Init();
    TowerSelectionMenu::instance->StartMatch(*im);
    AbilityMenu::instance->StartMatch();

    OnGameStart.Raise();
    CheckGameType();
    sceneCamera->SetPixelRect(scene->WorldRect());
    MainMenu::SetMenuCameraOn(false);
}

// The connections are only added here. A second call on the same bridge, with the first ones still
// held, would run each handler twice.
void InGame::ListenToBridge() {
    bridge::VistaToSimulation& match = Bridge();
    const auto keep = [this](util::Connection connection) { bridgeConnections_.push_back(std::move(connection)); };
    keep(match.OnRoundSave.Connect<&InGame::RoundEnd>(this));
    keep(match.OnRoundStart.Connect<&InGame::RoundStart>(this));
    keep(match.OnTowerCreated.Connect<&InGame::TowerCreated>(this));
    keep(match.OnTowerDestroyed.Connect<&InGame::TowerDestroyed>(this));
    keep(match.OnTowerUpgraded.Connect<&InGame::TowerUpgraded>(this));
    keep(match.OnCashChanged.Connect<&InGame::CashChanged>(this));
    keep(match.OnXpChanged.Connect<&InGame::XpChanged>(this));
    keep(match.OnLoose.Connect<&InGame::Loose>(this));
    keep(match.OnVictory.Connect<&InGame::OnVictory>(this));

    // Whatever is selected or being placed belongs to the simulation that is about to be cleared,
    // so it is let go first.
    keep(match.OnClearingSimulation.Connect([this] { im->LetGo(); }));
    keep(match.OnSimulationDeleted.Connect([] {
        UI::instance->mapLoader->ResetMap();
        Game::instance->scene->factory.Flush();
    }));
    keep(match.OnGameRestarted.Connect<&InGame::MatchRebuilt>(this));
    // Only a co-op match has this second bridge. A resync replaces the state of the match just as
    // a restart does, so both end in MatchRebuilt.
    if (auto* shared = UI::instance->CoopBridge()) keep(shared->OnResynced.Connect<&InGame::MatchRebuilt>(this));
}

void InGame::LockIdleAnimations(bool isLocked) { display::AnimatorRandomIdleSelector::LockToDefaultIdle = isLocked; }

void InGame::Update() {
    if (!initialised || !matchStarted) return;
    // The key that closed a screen is not for the match.
    const bool wasCovered = std::exchange(wasCovered_, IsCovered());
    // wasCovered holds the answer of the previous update and is stored before the returns below.
    // If a screen was open then and has closed since, this frame still ignores the keys and the
    // next one takes them.
    UpdateHint();
    // Alone, the match stands still behind the upgrade screen, so nothing below is needed. In
    // co-op the others play on, and defeat, team and input still have to be followed.
    if (IsUpgradeScreenOpen() && !Bridge().IsCoop()) return;

    TimeManager::inBetweenRounds = !Bridge().AreRoundsActive();
    CheckForDefeat();
    UiCoopManager::instance->Step();
    im->Update();
    // Coverage is asked a second time, because the defeat check or the input step above may have
    // opened a screen in this very frame.
    if (!wasCovered && !IsCovered()) CheckShortcutKeys();
    CheckAutostartPopup();
}

void InGame::LateUpdate() {
    if (sceneCamera) sceneCamera->SetPixelRect(scene->WorldRect());
}

// Health stays at 0 in the frames that follow, so matchLost is set first and lets the defeat be
// told only once. The sandbox cannot be lost this way.
void InGame::CheckForDefeat() {
    if (Bridge().matchLost || Context().choice.sandbox || Bridge().GetHealth() > 0) return;
    Bridge().matchLost = true;
    Bridge().Loose();
}

// In a race the key for the next round is looked at before the one for fast forward, and only one
// of them acts in a frame. A pause or deselect press ends the method, so no button key acts after
// it.
void InGame::CheckShortcutKeys() {
    if (RaceUI::IsShown() && hotkeys->IsHotkeyPressed(hotkeys->sendNextRound)) RaceUI::instance->SendRoundClicked();
    else if (hotkeys->IsHotkeyPressed(hotkeys->playFastForward)) ToggleFastForward();
    if (hotkeys->IsHotkeyPressed(hotkeys->pauseDeselect)) return PauseOrDeselect();
    hotkeys->PressButtons(im->IsTowerPrimed(), Bridge().IsSandboxMode());
    hotkeys->RefuseIdleKeys(bool(im->Selected()));
}

// A list that has been opened over the map closes first.
void InGame::PauseOrDeselect() {
    // Each press undoes one thing, in this order. With a tower selected and the team list open,
    // the first press lets go of the tower, the second closes the list and a third opens the pause
    // screen.
    CoopPlayerSliderPanel& team = *UiCoopManager::instance->coopPlayerSliderPanel;
    if (!im->NotInAnyMode() || im->Selected()) im->LetGo();
    else if (InstaTowersMenu::instaTowersInstance->showing) InstaTowerGroupMenu::instance->ClearSelection();
    else if (team.isVisible) team.CloseMenu();
    else PauseScreen::instance->Open();
}

// This is a flag and not a count: however many screens have stopped the clock, a single
// ResumeClock starts it again.
void InGame::StopClock() { TimeManager::gamePaused = true; }

void InGame::ResumeClock() { TimeManager::gamePaused = false; }

bool InGame::ClockStopped() { return TimeManager::gamePaused; }

void InGame::ResetClock() { TimeManager::ResetNow(); }

// ---- for the menus --------------------------------------------------------------------------------------------------

void InGame::CancelSelection() { im->CancelClicked(); }

void InGame::CancelAction() { im->CancelAllPlacementActions(); }

void InGame::ConfirmSelection() { im->ConfirmPlacementClicked(); }

void InGame::ToggleAutoPlay(bool on) { Bridge().autoPlay = on; }

// One button with two meanings: it switches the speed while rounds run and starts the next round
// between them. Anything being placed is cancelled first, but not if the press is refused.
void InGame::ToggleFastForward() {
    if (LevelUpScreen::instance->playingLevelUp || IsGoButtonLocked())
        return engine::Input::Current().onRefused.Raise("no round can be started just now");
    im->CancelAllPlacementActions();
    // Once this mode has begun there is no next round to start by hand, so the button keeps
    // switching the speed even at a moment when no round counts as active.
    const bool neverRests = Context().choice.selectedMode == ModeType::Apopalypse && Bridge().HasGameStarted();
    if (Bridge().AreRoundsActive() || neverRests) Bridge().SetFastForward(!TimeManager::FastForwardActive());
    else StartRound();
}

void InGame::StartRound() { Bridge().StartRound(); }

// Where the match forbids selling, a tower can still be sold in this one mode if its model carries
// the exception.
bool InGame::MaySell(const bridge::TowerToSimulation& tower) {
    return Bridge().Model().towerSellEnabled ||
           (Context().choice.selectedMode == ModeType::ZEDADA && tower.Def()->GetChild<models::CanSellInZedadaModel>());
}

// A handle may be null or outlive its tower, so both are checked. The report is made before the
// sale, while the tower's price can still be read; the cash in it is therefore the sum without the
// proceeds.
void InGame::SellTower(const TowerHandle& tower) {
    if (!tower || tower->IsDestroyed() || !MaySell(*tower)) return;
    const models::Array<int> tiers = tower->Def()->tiers;
    AnalyticsManager::instance->SellVezado(tower->Def()->baseId, Bridge().GetCurrentRound(),
                                           {tiers[0], tiers[1], tiers[2]}, util::TruncToInt(tower->sellFor()),
                                           util::TruncToInt(Bridge().GetCash()));
    Bridge().SellTower(tower->id());
}

void InGame::ShowSelectedUpgradeTree() {
    const TowerPurchaseButton* button = ShopMenu::instance->GetSelected();
    if (button && button->GetBaseTowerModel()) ShowUpgradeTree(*button->GetBaseTowerModel());
}

// The tower selected on the map takes precedence over the given model, so that its own state is
// shown. A double tap on the shop's panel asks for the model itself. Subtowers and power towers
// are passed over, and the given model is shown instead.
void InGame::ShowUpgradeTree(const models::TowerModel& towerModel, bool doubleTapTowerPanel) {
    if (LevelUpScreen::instance->playingLevelUp) return;  // a long press has run into it
    TowerHandle tower = doubleTapTowerPanel ? nullptr : im->SelectedTower();
    if (tower && (tower->Def()->isSubTower || tower->Def()->isPowerTower)) tower = nullptr;
    const models::TowerModel& shown = tower ? *tower->Def() : towerModel;
    // Heroes have a screen of their own and return here, so UpgradeScreenOpened is not called for
    // them by this method.
    if (shown.IsHero()) {
        UiScreen::ShowIngameHeroSelect(shown.baseId, tower);
        return;
    }
    if (UpgradeScreen::instance->Show(shown.baseId)) UpgradeScreenOpened();
}

// The clock is stopped before the tutorial check, so the match also waits during the tutorial;
// only the popup is left out. The popup does not pause the game, as it already stands still.
void InGame::UpgradeScreenOpened() {
    StopClock();
    if (IsTutorialRunning()) return;
    ShowEventPopup({.eventName = "Upgrade info",
                    .image = EventPicture::upgrades,
                    .showOverUpgrades = true,
                    .title = "Upgrade info",
                    .body = "Tap and hold",
                    .pauseGame = false});
}

void InGame::ShowSelectedPowerUpScreen() {
    const PowerButton* button = PowersMenu::instance->SelectedButton();
    ShowPurchasePowerUpScreen(button ? button->GetPower() : nullptr);
}

// Placement is cancelled before the transition, so that nothing stays on the cursor behind the new
// screen. With powers disabled neither happens. A null model is passed on when no button is
// selected.
void InGame::ShowPurchasePowerUpScreen(models::PowerModel* powerModel) {
    if (!Bridge().Model().powersEnabled) return;
    im->CancelAllPlacementActions();
    UiScreen::TransitionToPowersSelect(powerModel);
}

void InGame::ShowLogin() { UI::instance->ShowLogin(); }

// The others are told by message, and this player then takes the same step directly. Without a
// lobby only the local step remains.
void InGame::CoopSendFreeplayButtonClicked() {
    if (const auto& lobby = UI::instance->lobby) {
        lobby->Broadcast({.code = kFreeplayMessageCode, .content = coop::Serialise(Bridge().GetInputId())});
    }
    CoopRecieveFreeplayTriggered();
}

void InGame::CoopRecieveFreeplayTriggered() { GameOverScreen::instance->CoopRecieveFreeplayTriggered(); }

std::shared_ptr<CustomInput> InGame::GetCustomInput(const TowerHandle& tower) { return CustomInput::For(tower); }

std::shared_ptr<CustomInput> InGame::GetCustomInput(const bridge::AbilityToSimulation& ability) {
    return CustomInput::For(ability);
}

// ---- what the match tells -------------------------------------------------------------------------------------------

void InGame::TowerCreated(const TowerHandle& tower) {
    // The shop is told first. The selection below is left out in co-op.
    ShopMenu::instance->TowerCreated();
    // Its panel asks for the target at once.
    if (!Bridge().IsCoop() && tower->TargetType().actionOnCreate) im->SetSelected(tower);
    if (tower->Def()->baseId == "MelonFarm")
        ShowEventPopup({.eventName = "ft_melonfarm", .image = EventPicture::melonFarm});
}

// Tier 5 on an ordinary tower brings up the popup; a hero at the same tier does not.
void InGame::TowerUpgraded(const TowerHandle& tower) {
    if (tower->Def()->tier == 5 && !tower->Def()->IsHero()) {
        ShowEventPopup({.eventName = "ft_ultimatepower", .image = EventPicture::ultimatePower});
    }
}

void InGame::TowerDestroyed(const TowerHandle&) { ShopMenu::instance->TowerDestroyed(); }

void InGame::CashChanged() { ShopMenu::instance->CashChanged(); }

// Runs after a restart and after a co-op resync. The upgrade reminder is ended because the tower
// it watched belongs to the state that has been replaced.
void InGame::MatchRebuilt() {
    LockIdleAnimations(false);
    EndUpgradeReminder();
    ShopMenu::instance->GameRestarted();
    QuorbMenu::instance->SetRoundText(1);
}

// This and the two methods below can also be called directly, without the matchStarted check of
// the listeners, so they look whether the menus exist.
void InGame::XpChanged() {
    if (ShopMenu::instance) ShopMenu::instance->XpChanged();
}

void InGame::UnlocksChanged() {
    if (ShopMenu::instance) ShopMenu::instance->UnlocksChanged();
}

void InGame::UpgradesChanged() {
    if (ShopMenu::instance) ShopMenu::instance->UpgradesChanged();
    if (TowerSelectionMenu::instance) TowerSelectionMenu::instance->UpdateUpgradeVisuals();
}

// ---- places ---------------------------------------------------------------------------------------------------------

Vector2 InGame::GetWorldFromPointer(Vector2 pixel) const {
    return sceneCamera->GroundAt(pixel).ToSimulationSpace(true).ToVector2();
}

// Despite its name, ScreenPosToUI is used here to turn canvas units into the pixels that
// GetWorldFromPointer takes.
Vector2 InGame::GetWorldFromUI(Vector2 uiPos) const { return GetWorldFromPointer(UI::instance->ScreenPosToUI(uiPos)); }

Vector3 InGame::GetVistaWorldFromCursor() const {
    const Vector2 pixel = InputManager::GetCursorPosition();
    return scene->ContainsPoint(pixel) ? sceneCamera->GroundAt(pixel) : Vector3{0, 0, 0};
}

// matchStarted comes first because this can be called through the surroundings before Setup has
// found the camera.
Object* InGame::GetObjectFromPointer() const {
    return matchStarted && HitScene() ? sceneCamera->Pick(InputManager::GetCursorPosition(), "Props") : nullptr;
}

Vector2 InGame::GetUIFromWorld(Vector2 worldPos, bool clamp) const {
    using util::Constants;
    // The world's origin is the middle of the map, so 0 becomes 0.5. At a quarter of the width to
    // the right, the share is 0.25 + 0.5 = 0.75.
    const float across = worldPos.x / (Constants::worldXMax - Constants::worldXMin) + 0.5f;
    const float up = worldPos.y / (Constants::worldZMax - Constants::worldZMin) + 0.5f;
    // With clamp, a point at the right edge has the share 1.0 and is pulled back to 0.8, and one
    // at the top to 0.9. Without it, points beyond the map end up on its border.
    const Vector2 share = clamp ? Vector2{std::clamp(across, 0.2f, 0.8f), std::clamp(up, 0.2f, 0.9f)}
                                : Vector2{std::clamp(across, 0.0f, 1.0f), std::clamp(up, 0.0f, 1.0f)};
    // The share times the size of the map's rectangle is in canvas units, which are then turned
    // into pixels.
    return UI::instance->ScreenPosToUI(share * scene->Size());
}

// True at once if the map's rectangle is what lies under the pointer, and false if nothing does.
// Any other control blocks the map, unless exclusions are asked for, the control lies within a
// listed object that still exists, and the cursor is inside the map's rectangle. The last test
// matters where a listed object reaches beyond the map.
bool InGame::HitScene(bool includeExclusions) const {
    const Object* under = engine::Pointer::Current().Under();
    if (!under || scene == under) return under;
    const auto holdsIt = [under](const Weak<Object>& excluded) { return excluded && under->IsWithin(*excluded); };
    return includeExclusions && std::ranges::any_of(sceneSelectionExclusionList, holdsIt) &&
           scene->ContainsPoint(InputManager::GetCursorPosition());
}

}  // namespace app
