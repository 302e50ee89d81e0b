// What InGame tells the player along the way.

#include <algorithm>

#include "app/game/InGame.h"
#include "app/game/InGameTutorial.h"
#include "app/game/InputManager.h"
#include "app/game/PauseScreen.h"
#include "app/hud/AbilityButton.h"
#include "app/lobby/UiCoopManager.h"
#include "app/progression/LevelUpScreen.h"
#include "bridge/VistaToSimulation.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/Constants.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

using models::ModeType;

// One row ties a cause, either a tag or a mode, to the popup event and picture that announce it.
// Causes are compared as text, so they must match the tag or mode exactly.
struct Occasion {
    const char *cause, *eventName;
    EventPicture image;
};

// Tags without a row here bring no popup. Each cause stands in one row, so a tag starts at most
// one popup.
constexpr Occasion kNewUnits[] = {
    {"Camo", "ft_camoquorbs", EventPicture::camo},
    {"Black", "ft_blackquorbs", EventPicture::black},
    {"Grow", "ft_regrowquorbs", EventPicture::regrow},
    {"White", "ft_whitequorbs", EventPicture::white},
    {"Vizi", "ft_vizi", EventPicture::vizi},
    {"Rozu", "ft_rozuclassquorbs", EventPicture::rozu},
    {"Lead", "ft_leadquorbs", EventPicture::lead},
    {"Ceramic", "ft_ceramicquorbs", EventPicture::ceramic},
    {"Purple", "ft_purplequorbs", EventPicture::purple},
    {"Fortified", "ft_fortifiedquorbs", EventPicture::fortified},
    {"Dud", "ft_bad", EventPicture::dud},
};

// Deflation is not listed, because its text holds numbers from the running match; CheckGameType
// handles it separately.
constexpr Occasion kAnnouncedModes[] = {
    {ModeType::ZEDADA, "et_clicks", EventPicture::clicks},
    {ModeType::Apopalypse, "et_apopalypse", EventPicture::apopalypse},
    {ModeType::HalfCash, "et_halfcash", EventPicture::halfCash},
    {ModeType::Derorevivi, "et_derorevivi", EventPicture::derorevivi},
};

// Both are compared with the round's array index, which starts at 0, so they stand for rounds 16
// and 35 as the player counts them.
constexpr int kUpgradeReminderRound = 15, kCamoReminderRound = 34;

// For the round that comes next. While the end of one is being told, the bridge's current round is still that one.
// What happens to the ground of this map goes before advice about the quorbs.
std::string GetRoundHint() {
    const player::MatchChoice& choice = Context().choice;
    // The spawned round counts from 0, so one step leads to the player's number and another to the
    // next round: index 4 is round 5, and the key ends in 6.
    const std::string round = std::to_string(Bridge().GetSpawnedRound() + 2);
    std::string ofMap = std::string(choice.selectedMap.View()) + " Hint " + round;
    if (Context().texts.ContainsKey(ofMap)) return ofMap;
    // This key may have no text. It is returned all the same, and CheckHintMessage tests it before
    // use.
    const std::string hint =
        (choice.selectedMode == ModeType::AlternateQuorbsRounds ? "Alternate Hint " : "Hint ") + round;
    const std::string alone = "Alone " + hint;  // not true in co-op
    return !Bridge().IsCoop() && Context().texts.ContainsKey(alone) ? alone : hint;
}

// Heroes do not count, whatever their tier, so a player with just a levelled hero still gets the
// reminder.
bool IsUpgraded(const TowerHandle& tower) { return !tower->Def()->IsHero() && tower->Def()->tier > 0; }

// The player has unlocked the next one on that path.
bool HasUpgrade(const bridge::TowerToSimulation& tower, int path) {
    // The definition lists the upgrades that can come next, so a path with nothing left has no
    // entry and gives false.
    for (const auto& next : tower.Def()->upgrades) {
        if (GameData().GetUpgrade(next->upgrade).path == path && CurrentPlayer().HasUpgrade(next->upgrade)) return true;
    }
    return false;
}

}  // namespace

void InGame::ShowEventPopup(EventPopup popup) {
    // The popup is moved into the routine because it must outlive this call: the routine may wait
    // many frames.
    if (GetObject().IsActive()) StartRoutine(RunEventPopup(std::move(popup)));
}

Routine InGame::RunEventPopup(EventPopup popup) {
    while (popupShowing) co_await async::NextFrame();
    // The turn is taken only after the wait, so what earlier popups changed is already known. On a
    // refusal popupShowing is still false, and the next one in the queue can go on.
    if (!popup.TakeTurn()) co_return;
    popupShowing = true;
    // The delay is turned into a number of frames: a delay of 1 with a step of 0.25 would need 4.
    // Frames under the upgrade screen do not count unless showOverUpgrades is set, and a delay of
    // 0 passes at once.
    for (int counter = 0; counter < popup.delay / util::kFixedUpdateTime; co_await async::NextFrame()) {
        counter += popup.showOverUpgrades || !IsUpgradeScreenOpen();
    }

    // Waits for other popups, and for a new rank: it comes at the end of a round, as a hero's first ability does, and
    // is celebrated first.
    while (PopupScreen::instance->IsPopupActive() || LevelUpScreen::instance->playingLevelUp)
        co_await async::NextFrame();

    // If the clock already stands still, someone else has stopped it, and this popup must not
    // start it again when it closes.
    const bool stopsClock = popup.pauseGame && !ClockStopped();
    if (stopsClock) StopClock();
    im->CancelSelection();

    // A screen that has come since then keeps the clock stopped.
    const auto answer = [this, stopsClock](Callback callback) {
        // All three ways out of the popup go through this wrapper. A way that left popupShowing
        // set would block every later popup of the match.
        return Later([=](InGame& self) {
            // The popup's own callback runs first, while the clock is still stopped and no other
            // popup can come up. It may be empty, as it is for an abandoned popup.
            if (callback) callback();
            if (stopsClock && !self.IsHeldByScreen()) ResumeClock();
            self.popupShowing = false;
        });
    };
    PopupRequest request = popup.Request();
    request.okCallback = answer(popup.okCallback);
    request.cancelCallback = answer(popup.cancelCallback);
    request.abandonedCallback = answer(nullptr);
    PopupScreen::instance->ShowEventPopup(std::move(request), static_cast<int>(popup.image));
}

void InGame::CheckHintMessage() {
    const player::MatchChoice& choice = Context().choice;
    if (choice.selectedMode == ModeType::Apopalypse || choice.IsRace() || choice.tutorial || IsTutorialRunning())
        return;
    // Only the key is stored; UpdateHint shows the text when the map is free. A newer hint
    // replaces one that is still waiting, while a round without a hint leaves it in place.
    if (Profile().inGameSettings.gameHints && Context().texts.ContainsKey(GetRoundHint())) dueHint_ = GetRoundHint();
}

// A hint lies over nothing else: it waits until the map is free, and goes when something opens.
void InGame::UpdateHint() {
    if (IsCovered() || PopupScreen::instance->IsPopupActive() || AbilityButton::IsAnyTipShown())
        return PopupScreen::instance->HideHint();
    // dueHint_ is kept here, so the hint follows once the popup has been answered.
    if (popupShowing) return;  // or still to come: it would close the hint
    // Taking the key out of dueHint_ makes sure that the hint is shown once and not again on the
    // next update.
    if (const std::string key = std::exchange(dueHint_, ""); !key.empty())
        PopupScreen::instance->ShowHint(GetText(key));
}

void InGame::CheckFirstTimeQuorbs() {
    for (const Text tag : Bridge().GetIncomingTags()) {
        for (const Occasion& unit : kNewUnits) {
            // Several new tags in one round may each start a popup. They do not overlap, since
            // RunEventPopup lets one through at a time.
            if (tag == unit.cause) ShowEventPopup({.eventName = unit.eventName, .image = unit.image});
        }
    }
}

void InGame::CheckFirstTimeTriggers(int round) {
    if (round == kCamoReminderRound) ShowEventPopup({.eventName = "ft_camoreminder", .image = EventPicture::camo});
    if (round != kUpgradeReminderRound) return;
    // The arrows start whether the player accepts or cancels the reminder.
    const Callback remind = Later(&InGame::NPUHCheckSelectedTower);
    const EventPopup reminder{.eventName = "ft_upgradesreminder",
                              .image = EventPicture::upgrades,
                              .okCallback = remind,
                              .cancelCallback = remind};
    // A player who has upgraded a tower needs no reminder. Its turn is taken without showing it,
    // and the arrows do not start.
    if (std::ranges::any_of(Bridge().GetAllTowers(), IsUpgraded)) reminder.TakeTurn();
    else ShowEventPopup(reminder);
}

void InGame::CheckGameType() {
    const player::MatchChoice& choice = Context().choice;
    // A race has its own title and body, and returns before the sandbox and mode popups are looked
    // at.
    if (choice.IsRace()) {
        return ShowEventPopup({.eventName = "et_race",
                               .image = EventPicture::race,
                               .firstTime = false,
                               .title = "RaceEvent",
                               .body = "RaceEventTrigger"});
    }
    if (choice.sandbox)
        return ShowEventPopup({.eventName = "ft_sandboxmode", .image = EventPicture::sandbox, .pauseGame = false});
    if (choice.selectedMode == ModeType::Deflation) {
        if (!Bridge().IsCoop()) ShowPopupForCoopDeflation();
        else UiCoopManager::instance->RunOnCoopInitialised.Add(Later(&InGame::ShowPopupForCoopDeflation));
    }
    for (const Occasion& mode : kAnnouncedModes) {
        if (choice.selectedMode != mode.cause) continue;
        ShowEventPopup({.eventName = mode.eventName, .image = mode.image, .firstTime = false, .pauseGame = false});
    }
}

void InGame::ShowPopupForCoopDeflation() {
    // The round counts from 0 and is shown from 1: 30 becomes 31. The cash loses its fraction, so
    // 650.9 is shown as 650.
    const std::string body = Context().texts.Format("et_deflationdescription", Bridge().GetCurrentRound() + 1,
                                                    util::TruncToInt(Bridge().GetCash()));
    ShowEventPopup({.eventName = "et_deflation",
                    .image = EventPicture::deflation,
                    .firstTime = false,
                    .bodyText = body,
                    .pauseGame = false});
}

void InGame::CheckAutostartPopup() {
    // The flag stays set while autoplay is off or the pause screen is open, so a later call can
    // still show the popup.
    if (!attemptToShowAutostartPopup || !Bridge().autoPlay || PauseScreen::instance->IsOpen()) return;
    attemptToShowAutostartPopup = false;
    ShowEventPopup({.eventName = "ft_autostart", .image = EventPicture::fastForward});
}

// ---- the reminder to upgrade ----------------------------------------------------------------------------------------

// The tutorial's arrows point at a tower, then at its upgrades, until one is bought.
void InGame::NPUHCheckSelectedTower() {
    // These connections are kept apart from those of the match, so that EndUpgradeReminder can end
    // the reminder alone while the match goes on.
    reminderConnections_.push_back(Bridge().OnTowerUpgraded.Connect<&InGame::NPUHOnUpgradedTower>(this));
    reminderConnections_.push_back(im->OnSelectionChanged.Connect<&InGame::NPUHOnSelectedTower>(this));
    // When a tower is sold, its selection ends before it is gone.
    reminderConnections_.push_back(
        Bridge().OnPostTowerDestroyed.Connect([this](auto&&...) { NPUHOnSelectedTower(im->Selected()); }));
    // What is selected already will raise no event, so the first arrows are set by a direct call.
    NPUHOnSelectedTower(im->Selected());
}

void InGame::NPUHOnSelectedTower(const SelectableHandle& selected) {
    InGameTutorial& arrows = *InGameTutorial::instance;
    // The old arrows go first, or those of the last selection would stay beside the new ones.
    arrows.HideUpgradeArrows();
    // The cast gives null both for no selection and for something that is not a tower. In either
    // case the arrow goes to a tower instead.
    if (const auto tower = std::dynamic_pointer_cast<bridge::TowerToSimulation>(selected)) {
        for (int path = 0; path < util::Constants::pathCount; ++path) {
            if (HasUpgrade(*tower, path)) arrows.PointAtUpgradePath(path);
        }
        return;
    }
    const std::vector<TowerHandle> towers = Bridge().GetAllTowers();
    // The last tower in the list is pointed at. Without towers no arrow appears until the next
    // event.
    if (!towers.empty()) arrows.PointAtTower(*towers.back());
}

void InGame::EndUpgradeReminder() {
    reminderConnections_.clear();
    // TearDown calls this at the end of every match, even when the tutorial object does not exist.
    if (InGameTutorial::instance) InGameTutorial::instance->HideUpgradeArrows();
}

}  // namespace app
