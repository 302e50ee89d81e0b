#include "app/live/RaceEventScreen.h"

#include "app/game/UI.h"
#include "app/live/ChallengeView.h"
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
    FIELDS(challenge, date, timeRemaining, trophiesTxt, playBtnEntryCostTxt, freeEntryTimeTxt, playBtn, leaderboardBtn);
    FIELDS(sheet, unknownRace, playBtnLockObj, playBtnEntryCostObj, freeEntryObj);
    ACTION(BackClicked);
    ACTION(Play);
    ACTION(GoToLeaderboard);
}

void RaceEventScreen::Open() {
    raceEvent = Context().sku.GetActiveEvent(player::ServerEventType::Race);
    race = RaceOf(raceEvent.get());
    if (race && !race->challenge) race = nullptr;
    sheet->SetActive(bool(race));
    unknownRace->SetActive(raceEvent && !race);
    if (!raceEvent) return CloseMenu();
    if (!race) return;

    challenge->Show(*race->challenge);
    playBtn->SetInteractable(!challenge->mapLocked);
    playBtnLockObj->SetActive(challenge->mapLocked);
    date->SetText(DailyDateText());
    trophiesTxt->SetText(std::to_string(util::TruncToInt(Profile().trophies)));
    UpdateRaceEntryUI();
}

void RaceEventScreen::UpdateRaceEntryUI() {
    nextFreeTicketTime = Profile().raceEventEntryTime + util::TimeSpan::FromMinutes(race->waitTime);
    const bool hasToWait = Profile().raceEventEntryID == raceEvent->id && TimeUntil(nextFreeTicketTime).ticks > 0;
    raceEntryCost = hasToWait ? race->price : 0;
    playBtnEntryCostTxt->SetText(std::to_string(raceEntryCost));
    playBtnEntryCostObj->SetActive(raceEntryCost != 0);
    freeEntryObj->SetActive(raceEntryCost != 0);
}

void RaceEventScreen::Update() {
    if (!raceEvent) return;
    const util::TimeSpan remaining = TimeUntil(raceEvent->endDate);
    if (remaining.ticks < 0) {
        const bool isLeaving = UiScreen::IsBusy() || UI::instance->IsLaunching();
        if (!isLeaving) Open();  // the next race, or the way back
        return;
    }
    timeRemaining->SetText(CountdownText(remaining));
    if (race && raceEntryCost > 0) ShowWaitForFreeEntry();
}

void RaceEventScreen::ShowWaitForFreeEntry() {
    const util::TimeSpan wait = TimeUntil(nextFreeTicketTime);
    if (wait.ticks <= 0) return UpdateRaceEntryUI();
    freeEntryTimeTxt->SetText(ClockText(wait));
}

void RaceEventScreen::Play() {
    if (!race || challenge->mapLocked || UiScreen::IsBusy()) return;
    if (CanPay(raceEntryCost)) StartRoutine(StartRace());
}

Routine RaceEventScreen::StartRace() {
    playBtn->SetInteractable(false);
    leaderboardBtn->SetInteractable(false);
    {
        const Frame::InputBlock block;
        co_await Context().timer.RefreshServerDateTime();
    }
    playBtn->SetInteractable(true);
    leaderboardBtn->SetInteractable(true);
    if (!Context().timer.online) co_return PopupScreen::instance->ShowInternetPopup();
    if (!race) co_return;                                         // it has ended meanwhile
    if (!raceEvent->IsActive(Context().timer)) co_return Open();  // the server's clock has the last word

    UI::instance->LoadRace(raceEvent->id, race->challenge);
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
    raceEvent = nullptr;
    race = nullptr;
    GetObject().Require<UiScreen>().CloseAndTransitionTo(from == "GameEventsScreen" ? "GameEventsUI" : "HomeScreen");
}

}  // namespace app
