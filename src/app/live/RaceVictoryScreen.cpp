/*
 * Records the time of a race that was won, gets it to the host's leaderboard, and runs the screen
 * that shows it and offers another go for money. RecordRaceTime comes first: it updates the best
 * times and leaves a note in the preferences, which SendScore deletes once the host has answered
 * with a record. Show then starts the check of the account and the sending, while
 * SendWaitingRaceTime makes up later for a note that is still there. Two flags, one for the score
 * and one for the payment, lock the buttons, and Update applies them together with the price.
 */
#include "app/live/RaceVictoryScreen.h"

#include <fmt/format.h>

#include "app/game/UI.h"
#include "app/live/Events.h"
#include "app/live/RaceLeaderboard.h"
#include "app/live/RaceScores.h"
#include "app/menus/AcornButton.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/LootPanels.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/popups/WhyNoHost.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/Navigator.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

constexpr std::chrono::days kScoreLifetime{7};

// The profile has 0 for no time yet.
bool Beats(float raceTime, double record) { return record <= 0 || raceTime < static_cast<float>(record); }

bool TakesScores(const player::ServerEvent& event) {
    // RaceRewards asks for ended events with the same grace time, so the end of sending and the
    // start of prizes are set by one value.
    return Context().timer.CurrentOnlineTime() < event.endDate + RaceGraceTime();
}

// An event without a matching race has no minimum to test against, and any time passes.
bool IsPlausibleTime(const player::ServerEvent& event, float raceTime) {
    const auto race = RaceOf(&event);
    return !race || raceTime >= race->detectionThreshold.minimumSeconds;
}

// The race whose best time the host is still to get.
std::string WaitingRaceKey() { return "race to send of " + CurrentPlayer().ZelkAccount->ID; }

bool IsFlagged(const player::HakrStatus& status) { return status.genrl || status.ledrbrd; }

Task<> SendScore(Text raceEventID, float bestScore) {
    const auto account = CurrentPlayer().ZelkAccount;
    // Worked out before the wait, so that the note deleted below belongs to the account that sent
    // the score even if another has signed in since.
    const std::string waiting = WaitingRaceKey();
    const std::string metadata =
        races::MetadataOf(account->DisplayName, util::TruncToInt(Profile().rank), CurrentPlayer().GetRaceMedalData());
    const std::optional<services::ScoreModel> record = co_await account->Scores_Set.Call(
        races::LeaderboardId(raceEventID), races::ScoreOfTime(bestScore), metadata, "NO_DECREASE", kScoreLifetime);
    // A missing record counts as a failure like any other: the exception skips the deletion, and
    // the time stays noted for another try.
    if (!record) throw std::runtime_error("the host has no score");
    Context().preferences.DeleteKey(waiting);
}

}  // namespace

void RecordRaceTime() {
    const float raceTime = Bridge().GetRaceTime();
    player::ProfileModel& profile = Profile();
    if (Beats(raceTime, profile.raceEventBestTime)) profile.raceEventBestTime = raceTime;
    if (Beats(raceTime, profile.raceBestTimeForAchievements)) profile.raceBestTimeForAchievements = raceTime;
    // A guest still gets his best times above, but no note, as there is no account to send them
    // for.
    if (!CurrentPlayer().ZelkAccount) return;
    Context().preferences.SetString(WaitingRaceKey(), std::string(Context().choice.raceEventID));
    Context().preferences.Save();
}

Task<> SendWaitingRaceTime() {
    if (!CurrentPlayer().ZelkAccount) co_return;
    const Text raceEventID = Profile().raceEventEntryID;
    // The profile holds one best time for the event it is entered in. A note that names another
    // event must not send that time to the wrong leaderboard.
    if (Context().preferences.GetString(WaitingRaceKey()) != raceEventID.View()) co_return;
    const auto event = Context().sku.GetEvent(raceEventID);
    const auto best = static_cast<float>(Profile().raceEventBestTime);
    if (!event || !TakesScores(*event) || !IsPlausibleTime(*event, best)) co_return;
    try {
        const player::HakrStatus status = co_await CurrentPlayer().CheckHakrStatus();
        // The account is tested again because the player may have signed out during the check. A
        // flagged account sends nothing.
        if (!IsFlagged(status) && CurrentPlayer().ZelkAccount) co_await SendScore(raceEventID, best);
    } catch (const std::exception& error) {
        util::LogWarning(fmt::format("The race's time still waits for its host: {}", error.what()));
    }
}

std::optional<int> PriceOfAnotherRace() {
    const auto event = Context().choice.IsRace() ? Context().sku.GetEvent(Context().choice.raceEventID) : nullptr;
    if (!event || !event->IsActive(Context().timer)) return std::nullopt;
    const auto race = RaceOf(event.get());
    return race ? std::optional(race->price) : std::nullopt;
}

void RaceAgain(int price, Callback restart) {
    // Asked again at the moment of paying: if the event ended while the question was open, no
    // money is taken and no race starts.
    if (!PriceOfAnotherRace()) return;
    CurrentPlayer().SpendVezadoMoney(price, "RestartRace");
    UI::instance->EnteredRace();
    // Reported after the spending, so the amount of money given here is what is left.
    AnalyticsManager::instance->RestartRace(Context().choice.raceEventID, price,
                                            util::TruncToInt(Profile().vezadoMoney));
    GoBackIntoPlay(std::move(restart));
}

DEFINE_COMPONENT(RaceVictoryScreen) {
    FIELDS(wholeMenuObj, raceTimeTxt, bestTimeTxt, bestTimeColor, worseTimeColor);
    FIELDS(raceTimeObj, bestTimeObj, worseTimeObj, rewardsObj, lootPanel, retryForMMBtn, homeBtn);
    ACTION(HomeClicked);
    ACTION(RetryForMMClicked);
    ACTION(LeaderboardClicked);
}

void RaceVictoryScreen::Show(const player::LootSet& loot, WaysOn ways) {
    SetActive(true);
    wholeMenuObj->SetActive(true);
    ways_ = std::move(ways);
    // The screen can be shown again after another race, so the locks and the passed check of the
    // last one are reset.
    interactableSubmit = interactableRestart = true;
    hasPassedCheck = false;

    const float best = ShowTimes();
    rewardsObj->SetActive(!loot.empty());
    raceTimeObj->SetActive(loot.empty());
    lootPanel->Bind(loot);
    StopMatch();
    EventSounds::instance->PlayVictorySound();

    raceEvent = Context().sku.GetEvent(Context().choice.raceEventID);
    // A guest, or an event whose grace time is over, skips the sending, and the buttons stay open.
    if (raceEvent && TakesScores(*raceEvent) && CurrentPlayer().ZelkAccount) StartRoutine(CheckAndSubmit(best));
    // Called directly, so that the price and the buttons are right before the next regular update.
    Update();
}

// Gives the best time of this event.
float RaceVictoryScreen::ShowTimes() {
    const float raceTime = Bridge().GetRaceTime();
    const auto best = static_cast<float>(Profile().raceEventBestTime);
    // Exact equality works because RecordRaceTime has already stored this very time if it was the
    // best; a float kept as a double comes back unchanged. It must have run before Show.
    const bool isBest = raceTime == best;
    raceTimeTxt->SetText(util::ToRaceTimeDisplay(raceTime));
    bestTimeTxt->SetText(util::ToRaceTimeDisplay(best));
    bestTimeTxt->SetColor(isBest ? bestTimeColor : worseTimeColor);
    bestTimeObj->SetActive(isBest);
    worseTimeObj->SetActive(!isBest);
    return best;
}

void RaceVictoryScreen::Update() {
    const std::optional<int> price = PriceOfAnotherRace();
    retryForMMBtn->SetActive(bool(price));
    // While the payment is being asked for, the price is frozen. Should the event end meanwhile,
    // the button is hidden, but the cost does not drop to 0 under the open question.
    if (interactableRestart) retryMMCost = price.value_or(0);  // he pays what he was asked for
    retryForMMBtn->GetObject().Require<AcornButton>().SetPrice(retryMMCost);
    // Leaving is locked along with the restart, so the player cannot walk off while the score is
    // on its way or a payment is pending.
    homeBtn->SetInteractable(interactableSubmit && interactableRestart);
    retryForMMBtn->SetInteractable(interactableSubmit && interactableRestart);
}

// ---- the score ------------------------------------------------------------------------------------------------------

Routine RaceVictoryScreen::CheckAndSubmit(float bestScore) {
    // The buttons have not been locked yet at this point, so the player can go on; the time is
    // reported and not sent.
    if (!IsPlausibleTime(*raceEvent, bestScore))
        co_return AnalyticsManager::instance->HackerDetected("Race", "RaceTime", fmt::to_string(bestScore), true);

    // Stays false through the check, the sending and any question about trying again, until the
    // score is taken or given up.
    interactableSubmit = false;
    player::HakrStatus status;
    try {
        status = co_await CurrentPlayer().CheckHakrStatus();
    } catch (const std::exception& error) {
        util::LogError(fmt::format("The check of the race's result failed: {}", error.what()));
        co_return OfferToTryAgain(bestScore);
    }
    if (IsFlagged(status)) {
        AnalyticsManager::instance->HackerDetected("Race", "AccountFlag", status.genrl ? "genrl" : "ledrbrd", true);
        co_return CancelSubmitScores();
    }
    // From here a retry goes straight to SubmitScores and does not repeat the check.
    hasPassedCheck = true;
    co_await SubmitScores(bestScore);
}

Routine RaceVictoryScreen::SubmitScores(float bestScore) {
    // The account may have gone since the check, or while the question to try again was open. Then
    // the buttons are released and nothing is sent.
    if (!CurrentPlayer().ZelkAccount) co_return CancelSubmitScores();
    try {
        co_await SendScore(raceEvent->id, bestScore);
        interactableSubmit = true;
    } catch (const std::exception& error) {
        util::LogError(fmt::format("PopulateLeaderboardResults Error: {}", error.what()));
        OfferToTryAgain(bestScore);
    }
}

void RaceVictoryScreen::RetrySubmitScores(float bestScore) {
    PopupScreen::instance->HardHidePopup();
    // SubmitScores does not lock the buttons itself; they are still locked from the first
    // CheckAndSubmit.
    StartRoutine(hasPassedCheck ? SubmitScores(bestScore) : CheckAndSubmit(bestScore));
}

void RaceVictoryScreen::OfferToTryAgain(float bestScore) {
    // The popup can outlive this screen, so the callback holds it weakly and does nothing once it
    // is gone.
    const Callback retry = [self = Weak(this), bestScore] {
        if (self) self->RetrySubmitScores(bestScore);
    };
    PopupRequest question =
        MatchQuestion("RaceSubmissionFail", WhyNoHost("Requires internet connection"), "Try Again", retry);
    // Giving up only unlocks the buttons. The note in the preferences remains, and
    // SendWaitingRaceTime can still send the time later.
    question.cancelCallback = question.abandonedCallback = WhileAlive(this, &Self::CancelSubmitScores);
    question.backgroundClickCallback = [] {};  // a slip of the hand must not put the time off
    PopupScreen::instance->ShowPopup(std::move(question));
}

// ---- the buttons ----------------------------------------------------------------------------------------------------

void RaceVictoryScreen::HomeClicked() { GoHome(ways_.onHomeClick); }

void RaceVictoryScreen::RetryForMMClicked() {
    PopupRequest question =
        MatchQuestion("RaceAgainQuestion", "RaceAgainDescription", "Ok", WhileShown(this, &Self::StartNewGame));
    question.cancelCallback = question.abandonedCallback = WhileAlive(this, &Self::CancelStartNewGame);
    // With 30 in hand and a cost of 50 this stays true, because no question opens whose answer
    // could unlock it again. With 50 or more it turns false until the player answers.
    interactableRestart = Profile().vezadoMoney < retryMMCost;  // then there is no question
    AskForPayment(retryMMCost, std::move(question));
}

Routine RaceVictoryScreen::CheckOnlineThenStartNewGame() {
    {
        // Released at the end of this scope, before the race restarts or the popup about the
        // connection needs input.
        const Frame::InputBlock block;  // or the match could restart behind the leaderboard
        co_await Context().timer.RefreshServerDateTime();
    }
    // Unlocked whether or not the refresh found a connection, so the player can try again. Nothing
    // waits between here and RaceAgain, so Update cannot change the agreed price.
    interactableRestart = true;
    if (Context().timer.online) RaceAgain(retryMMCost, ways_.onRestartClick);
    else PopupScreen::instance->ShowInternetPopup();
}

void RaceVictoryScreen::LeaderboardClicked() {
    // A second press during a transition is dropped, so the leaderboard is not opened twice.
    if (Navigator::IsBusy()) return;
    Navigator::TransitionTo("EventLeaderboardUI", [self = Weak(this)](ScreenTransition& screen) {
        if (self) self->wholeMenuObj->SetActive(false);
        screen.GetObject().Require<RacesLeaderboardUI>().Initialise(self);
    });
}

}  // namespace app
