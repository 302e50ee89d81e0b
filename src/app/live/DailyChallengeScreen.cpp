/*
 * Shows one daily challenge and starts it, alone or through a co-op lobby. Bind fills the screen
 * from a challenge and must come first, since the other methods read the challenge it stores. From
 * then on Update counts down and, once the time is up, binds the challenge that follows or closes
 * the screen. Play and ContinueClicked both end in Start, which hands the challenge to the game.
 * The co-op buttons run OnGo, which waits for the seeker to enter a lobby before it leaves for the
 * next screen.
 */
#include "app/live/DailyChallengeScreen.h"

#include <algorithm>

#include "app/game/UI.h"
#include "app/live/Events.h"
#include "app/menus/UiScreen.h"
#include "app/progression/LootPanels.h"
#include "coop/lobby/KavuMatchMakingParameters.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/MapSaveDataModel.h"
#include "player/loot/LootSet.h"
#include "player/profile/ProfileModel.h"
#include "player/settings/SkuSettings.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/WallAndHeader.h"

namespace app {
namespace {

using player::ChallengeType;

constexpr char kPublicBucket[] = "COOPDC";

// The lobby is created as PRIVATE in either case; it is the bucket that makes it open to strangers
// or not. The player limit is set both in the lobby's own parameters and in those of the
// matchmaking.
std::shared_ptr<coop::KavuMatchMakingParameters> LobbyFor(const player::DailyChallengeModel& dcm, bool isPublic) {
    auto parameters = std::make_shared<coop::KavuMatchMakingParameters>(Context());
    parameters->SetLobbyParameters({.Difficulty = dcm.difficulty,
                                    .Map = dcm.map,
                                    .Mode = dcm.mode,
                                    .TrackType = UI::instance->GetDifficultyOfTrackByName(dcm.map),
                                    .MaxPlayers = dcm.numberOfPlayers,
                                    .TypeWhenCreated = coop::LobbyParameters::PRIVATE,
                                    .GameType = 1,
                                    .GameSettingsId = dcm.eventID});
    parameters->MaxPlayers = dcm.numberOfPlayers;
    if (isPublic) parameters->SetPublicBucket(kPublicBucket);
    else parameters->SetPrivateBucket();
    return parameters;
}

// Each type of challenge has one place for a saved match.
std::shared_ptr<player::MapSaveDataModel> SavedAttempt(const player::DailyChallengeModel& dcm) {
    return FindSavedMatch(dcm.GetMapSaveId());
}

// A win is noted under the challenge's day. After a restart of the game a challenge of an earlier day has none, until
// the settings are asked for that day's challenge.
void StampWithLatestDay(const Challenge& challenge) {
    // Walks back from today through the longer of the two rotations and stops at the first day
    // whose challenge is this one. With rotations of 5 and 7 entries it asks for days 0 to -6. The
    // calls are made for what they note in the settings, so the loop matters although it returns
    // nothing.
    const auto sku = Context().sku.Instance();
    const player::DailyChallenges& lists = sku->gameEvents.dailyChallenges;
    const auto period = std::max(std::ssize(lists.rotation), std::ssize(lists.rotationAdvanced));
    for (int daysAgo = 0; daysAgo < period; ++daysAgo) {
        if (Context().sku.GetDailyChallenge(challenge->chalType, util::TimeSpan::FromDays(-daysAgo)) == challenge)
            return;
    }
}

}  // namespace

DEFINE_COMPONENT(DailyChallengeScreen) {
    FIELDS(view, title, date, timeRemaining, titleBannerImg, titleBanners, lootPanel, claimedPanel);
    FIELDS(playBtn, continueBtn, continueTxt, regularButtons, coopButtons, lookingForGame);
    FIELDS(coopCreateMatchBtn, coopQuickMatchBtn);
    ACTION(Play);
    ACTION(ContinueClicked);
    ACTION(CloseMenu);
    ACTION(CoopQuickMatchClicked);
    ACTION(CoopCreateMatchClicked);
    ACTION(CoopJoinMatchClicked);
    ACTION(CancelSearch);
}

// Also called again by ShowSuccessor, so whatever depends on the challenge has to be set here in
// both directions, on and off. The challenge is stored first because GetVictoryLoot and
// SavedChallenge read it.
void DailyChallengeScreen::Bind(Challenge dcmToShow) {
    dcm = std::move(dcmToShow);
    regularButtons->SetActive(dcm->chalType != ChallengeType::Coop);
    coopButtons->SetActive(dcm->chalType == ChallengeType::Coop);

    date->SetText(DailyDateText());
    title->SetKey(ChallengeTitleKey(dcm->chalType));
    // A type beyond the list of banners leaves the picture as it was.
    if (const auto type = static_cast<std::size_t>(dcm->chalType); type < titleBanners.size())
        titleBannerImg->SetSprite(titleBanners[type]);
    lootPanel->Bind(GetVictoryLoot());
    claimedPanel->SetActive(Profile().HasCompletedDailyChallenge(dcm->uniqueDCId));

    view->Show(*dcm);
    // The lock covers the buttons that begin a new match. Continuing a saved one stays possible,
    // as ContinueClicked does not look at it.
    locked = view->BarIfLocked();
    for (Button* start : {playBtn.Get(), coopCreateMatchBtn.Get(), coopQuickMatchBtn.Get()})
        start->SetInteractable(!locked);

    const Challenge saved = SavedChallenge();
    continueBtn->SetActive(saved != nullptr);
    // The save may belong to an earlier challenge of the same type; the label then says that it is
    // the previous one that goes on.
    if (saved) continueTxt->SetKey(saved->eventID == dcm->eventID ? "Continue" : "ContinuePrevious");
}

// Empty once the challenge has been completed, and also when it has no loot of its own.
player::LootSet DailyChallengeScreen::GetVictoryLoot() const {
    if (Profile().HasCompletedDailyChallenge(dcm->uniqueDCId)) return {};
    return dcm->GetLootSet().value_or(player::LootSet());
}

// Looks up the challenge by the event id in the save, not by the one on show, so the two can
// differ. Callers must test for null, which is what they get when nothing is saved.
Challenge DailyChallengeScreen::SavedChallenge() const {
    const auto saved = SavedAttempt(*dcm);
    if (!saved) return nullptr;
    return Context().sku.Instance()->gameEvents.dailyChallenges.GetDailyChallengeModel(saved->dailyChallengeEventID);
}

void DailyChallengeScreen::Update() {
    if (!dcm) return;
    const util::TimeSpan left = TimeLeftOf(*dcm);
    timeRemaining->SetText(CountdownText(left));
    // The change waits until no search, transition or launch is running. OnGo reads the challenge
    // again after its wait, so a new one bound during a search would give it the wrong way back.
    if (left.ticks < 1 && !seeker.IsSeeking() && !UiScreen::IsBusy() && !UI::instance->IsLaunching()) ShowSuccessor();
}

void DailyChallengeScreen::ShowSuccessor() {
    const player::RemoteSettings& sku = Context().sku;
    Challenge next =
        dcm->chalType == ChallengeType::Coop ? sku.GetCoopChallenge() : sku.GetDailyChallenge(dcm->chalType);
    // If the settings still give the same challenge, binding it again would only repeat in the
    // next frame, so the screen closes instead.
    if (!next || next == dcm) CloseMenu();
    else Bind(std::move(next));
}

void DailyChallengeScreen::CloseMenu() { GetObject().Require<UiScreen>().CloseAndTransitionTo("GameEventsUI"); }

void DailyChallengeScreen::Play() {
    if (!dcm || locked || UiScreen::IsBusy()) return;
    // A save that was won can be replaced without asking. An unfinished one needs the player's
    // consent, even if it comes from an earlier challenge.
    const auto saved = SavedAttempt(*dcm);
    if (!saved || saved->matchWon) return Start(dcm, false);
    // The popup can outlive the screen, hence the weak reference. The challenge is captured as
    // well, so that what starts is the one the player was asked about.
    const Callback overwrite = [self = Weak(this), asked = dcm] {
        if (self) self->Start(asked, false);
    };
    PopupScreen::instance->ShowPopup(Question("Overwrite save heading", "Overwrite save details", "OK", overwrite));
}

void DailyChallengeScreen::ContinueClicked() {
    if (UiScreen::IsBusy()) return;
    Challenge saved = SavedChallenge();
    if (!saved) return;
    // Must come before Start, so that the day is known by the time a win is noted.
    StampWithLatestDay(saved);
    Start(std::move(saved), true);
}

void DailyChallengeScreen::Start(Challenge challenge, bool loadSaved) {
    // OnGo sets this mode after entering a lobby; a match played alone has to clear it.
    Context().choice.SetCoopMode(false);
    UI::instance->LoadDailyChallenge(std::move(challenge), loadSaved);
    GetObject().Require<ScreenTransition>().Close();
}

WayBack DailyChallengeScreen::WayHere() const {
    return {"DailyChallengeUI", WhenOpen(&DailyChallengeScreen::Bind, dcm)};
}

void DailyChallengeScreen::CoopJoinMatchClicked() {
    if (UiScreen::IsBusy()) return;
    GetObject().Require<UiScreen>().CloseAndTransistionToJoinCoopMatchScreen(WayHere());
}

Routine DailyChallengeScreen::OnGo(bool quickMatch) {
    if (UiScreen::IsBusy() || seeker.IsSeeking()) co_return;
    Context().choice.coopGameTypeSelected = kCustomCoopGame;
    const auto parameters = LobbyFor(*dcm, quickMatch);
    // Stays so until the wait ends. Only a failed or cancelled search brings the buttons back,
    // since success closes the screen.
    EnableButtons(false);
    // A quick match takes a lobby that fits or creates one, while the other path always creates.
    // The bucket name is built from the same constant that LobbyFor puts into the parameters; the
    // two must agree for players to find each other.
    const Task<bool> entering =
        seeker.Enter(quickMatch ? coop::Lobby::FindOrCreate(LobbySeeker::Zelk(), parameters)
                                : coop::Lobby::Create(LobbySeeker::Zelk(), parameters),
                     quickMatch, coop::KavuMatchMakingParameters::GeneratePublicBucketName(Context(), kPublicBucket));
    if (!co_await entering) co_return EnableButtons(true);
    Context().choice.SetCoopMode(true);
    GetObject().Require<UiScreen>().CloseAndTransistionToCreateCoopMatchScreen(WayHere());
}

// The back button and the co-op buttons go together, and the search notice is shown exactly when
// they are hidden.
void DailyChallengeScreen::EnableButtons(bool enable) {
    CommonForegroundScreen::ShowHideBackButton(enable);
    coopButtons->SetActive(enable);
    lookingForGame->SetActive(!enable);
}

}  // namespace app
