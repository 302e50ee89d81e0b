/*
 * Shows the running race with its countdown and entry price, and starts it. Open picks event and
 * challenge and fills the sheet; from then on Update drives the countdowns and moves on when the
 * event ends. Play checks what can be checked at once, then StartRace asks for the server's time
 * before anything is spent. A null event means that the screen is closing, and a null race that
 * there is nothing to play.
 */
#include "app/live/RaceEventScreen.h"

#include "app/game/UI.h"
#include "app/live/Events.h"
#include "app/live/RaceLeaderboard.h"
#include "app/menus/Payments.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AnalyticsManager.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "util/Numbers.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"

namespace app {

DEFINE_COMPONENT(RaceEventScreen) {
    FIELDS(view, date, timeRemaining, trophiesTxt, playBtnEntryCostTxt, freeEntryTimeTxt, playBtn, leaderboardBtn);
    FIELDS(sheet, unknownRace, playBtnLockObj, playBtnEntryCostObj, freeEntryObj);
    ACTION(BackClicked);
    ACTION(Play);
    ACTION(GoToLeaderboard);
}

void RaceEventScreen::Open(Challenge odcm) {
    raceEvent = Context().sku.GetActiveEvent(player::ServerEventType::Race);
    race = RaceOf(raceEvent.get());
    // A challenge handed in wins over the race's own. If neither exists the race is dropped too,
    // so a race that is set always has a challenge with it.
    dcm = odcm || !race ? std::move(odcm) : race->challenge;
    if (!dcm) race = nullptr;
    sheet->SetActive(bool(race));
    // An event that runs but yields no playable race gets a message in place of the sheet.
    unknownRace->SetActive(raceEvent && !race);
    if (!raceEvent) return CloseMenu();
    if (!race) return;

    view->Show(*dcm);
    playBtn->SetInteractable(!view->mapLocked);
    playBtnLockObj->SetActive(view->mapLocked);
    date->SetText(DailyDateText());
    trophiesTxt->SetText(util::TruncToInt(Profile().trophies));
    UpdateRaceEntryUI();
}

// With a waiting time of 30 minutes and an entry at 12:00, the wait at 12:10 is 20 minutes and the
// price applies; at 12:30 it is zero and entry is free. An entry into another event doesn't count,
// and a wait above 30 minutes is ignored.
void RaceEventScreen::UpdateRaceEntryUI() {
    const util::TimeSpan longest = util::TimeSpan::FromMinutes(race->waitTime);
    nextFreeTicketTime = Profile().raceEventEntryTime + longest;
    const util::TimeSpan wait = TimeUntil(nextFreeTicketTime);  // longer if the clock was ahead at the last entry
    const bool hasToWait = Profile().raceEventEntryID == raceEvent->id && wait.ticks > 0 && wait <= longest;
    raceEntryCost = hasToWait ? race->price : 0;
    playBtnEntryCostTxt->SetText(raceEntryCost);
    playBtnEntryCostObj->SetActive(raceEntryCost != 0);
    freeEntryObj->SetActive(raceEntryCost != 0);
}

void RaceEventScreen::Update() {
    if (!raceEvent) return;
    const util::TimeSpan remaining = TimeUntil(raceEvent->endDate);
    if (remaining.ticks < 1) {
        // While a screen change or a launch is under way, the end of the event must not open or
        // close anything on top of it.
        const bool isLeaving = UiScreen::IsBusy() || UI::instance->IsLaunching();
        if (!isLeaving) ShowSuccessor();
        return;
    }
    timeRemaining->SetText(CountdownText(remaining));
    if (race && raceEntryCost > 0) ShowWaitForFreeEntry();
}

// If the settings still give the event that has just ended, opening it again would lead straight
// back here, so the screen closes. Otherwise Open shows the next race, or closes when there is
// none.
void RaceEventScreen::ShowSuccessor() {
    const auto running = Context().sku.GetActiveEvent(player::ServerEventType::Race);
    if (running && running->id == raceEvent->id) CloseMenu();
    else Open();
}

void RaceEventScreen::ShowWaitForFreeEntry() {
    const util::TimeSpan wait = TimeUntil(nextFreeTicketTime);
    // Working the entry out again sets the price to zero, which also stops these calls from
    // Update.
    if (wait.ticks <= 0) return UpdateRaceEntryUI();
    freeEntryTimeTxt->SetText(ClockText(wait));
}

void RaceEventScreen::Play() {
    if (!race || view->mapLocked || UiScreen::IsBusy()) return;
    if (CanPay(raceEntryCost)) StartRoutine(StartRace());
}

Routine RaceEventScreen::StartRace() {
    playBtn->SetInteractable(false);
    leaderboardBtn->SetInteractable(false);
    {
        // The braces end the block on input as soon as the answer is in, before a popup may need
        // the player's click.
        const Frame::InputBlock block;
        co_await Context().timer.RefreshServerDateTime();
    }
    playBtn->SetInteractable(true);
    leaderboardBtn->SetInteractable(true);
    if (!Context().timer.online) co_return PopupScreen::instance->ShowInternetPopup();
    if (!race) co_return;                                         // it has ended meanwhile
    if (!raceEvent->IsActive(Context().timer)) co_return Open();  // the server's clock has the last word

    UI::instance->LoadRace(raceEvent->id, dcm);
    CurrentPlayer().SpendVezadoMoney(raceEntryCost, "RaceEntry");
    UI::instance->EnteredRace();
    AnalyticsManager::instance->StartRace(raceEvent->id);
    GetObject().Require<ScreenTransition>().Close();
}

void RaceEventScreen::GoToLeaderboard() {
    if (!UiScreen::IsBusy()) RacesLeaderboardUI::OpenFrom(*this);
}

void RaceEventScreen::BackClicked() {
    if (!UiScreen::IsBusy()) CloseMenu();
}

void RaceEventScreen::CloseMenu() {
    // With the event gone Update does nothing more, and a StartRace that is still waiting stops at
    // its check of the race.
    raceEvent = nullptr;
    race = nullptr;
    CloseAndReturnTo(from, GetObject().Require<UiScreen>());
}

}  // namespace app
