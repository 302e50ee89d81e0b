// From the home screen to a new private lobby: kind, players, map, difficulty, mode.

#include "app/game/UI.h"
#include "app/lobby/LobbySeeker.h"
#include "app/menus/MapSelect.h"
#include "app/menus/ModeSelect.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AnalyticsManager.h"
#include "coop/KavuLobby.h"
#include "coop/lobby/KavuMatchMakingParameters.h"
#include "coop/lobby/QuickMatch.h"
#include "engine/Random.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "widgets/screens/WallAndHeader.h"

namespace app {
namespace {

void LeaveTo(const Component& screen, Text name) { screen.GetObject().Require<UiScreen>().CloseAndTransitionTo(name); }

// Where the lobby goes if its host opens it to strangers; nowhere when no kind of quick match offers such a game.
std::optional<std::string> GetPublicBucketName(const coop::LobbyParameters& lobby) {
    // Several kinds may offer the same game, so one is drawn at random. The check for none has to
    // come first, because the draw needs at least one element to pick from.
    const auto buckets = coop::QuickMatch::GetMatchingBuckets(Context(), lobby);
    if (buckets.empty()) return std::nullopt;
    const auto bucket = buckets[engine::Random::Range(0, std::ssize(buckets))];
    return coop::KavuMatchMakingParameters::GeneratePublicBucketName(Context(), coop::QuickMatch::ToString(bucket));
}

class CoopTypeSelectScreen final : public Component {
public:
    COMPONENT(CoopTypeSelectScreen, Component)

private:
    void BackClicked() {
        // The choice outlives this screen, so co-op has to be switched off here, or the next game
        // picked from the home screen would still count as one.
        Context().choice.SetCoopMode(false);
        LeaveTo(*this, "HomeScreen");
    }
};
DEFINE_COMPONENT(CoopTypeSelectScreen) { ACTION(BackClicked); }

class CoopPlayersSelectScreen final : public Component {
public:
    COMPONENT(CoopPlayersSelectScreen, Component)

private:
    void TwoPlayerSelected() { TransitionToCoopMapSelectScreen(2); }
    void ThreePlayerSelected() { TransitionToCoopMapSelectScreen(3); }
    void FourPlayerSelected() { TransitionToCoopMapSelectScreen(4); }
    // The three buttons meet here. While UiScreen is busy a click changes neither the stored count
    // nor the screen. The count is read again by OnGo: a click on three players ends up as
    // MaxPlayers = 3 of the new lobby.
    void TransitionToCoopMapSelectScreen(int players) {
        if (UiScreen::IsBusy()) return;
        Context().choice.SetCoopPlayerCount(players);
        LeaveTo(*this, "CoopMapSelectUI");
    }
};
DEFINE_COMPONENT(CoopPlayersSelectScreen) {
    ACTION(TwoPlayerSelected);
    ACTION(ThreePlayerSelected);
    ACTION(FourPlayerSelected);
}

// Adds only the neighbours in the chain of co-op screens; the choosing itself is left to the base
// class.
class CoopMapSelectScreen final : public MapSelectScreen {
public:
    COMPONENT(CoopMapSelectScreen, MapSelectScreen)
    void CloseAndTransitionToNext() override { LeaveFor("CoopDifficultySelectUI"); }
    void OnBackClicked() override { LeaveFor("CoopPlayersSelectUI"); }
};
DEFINE_COMPONENT(CoopMapSelectScreen) {}

class CoopDifficultySelectScreen final : public DifficultySelectScreen {
public:
    COMPONENT(CoopDifficultySelectScreen, DifficultySelectScreen)
    void CloseAndTransitionToNext() override { LeaveTo(*this, "CoopModeSelectUI"); }
    void OnBackClicked() override { LeaveTo(*this, "CoopMapSelectUI"); }
};
DEFINE_COMPONENT(CoopDifficultySelectScreen) {}

class CoopModeSelectScreen final : public ModeScreen {
public:
    COMPONENT(CoopModeSelectScreen, ModeScreen)

    void OnModeSelected() override {
        // A second choice during the search cancels it instead of starting another OnGo, so one
        // screen has one search at a time.
        if (seeker_.IsSeeking()) OnCancel();
        else StartRoutine(OnGo());
    }
    void OnBackClicked() override {
        // During a search, back only cancels and the player stays on this screen; a further click
        // leaves it.
        if (seeker_.IsSeeking()) OnCancel();
        else LeaveTo(*this, "CoopDifficultySelectUI");
    }

private:
    void OnCancel() { seeker_.Cancel(); }
    void OnCopyCodeClicked() { CopyLobbyCode(); }
    Routine OnGo();
    void ShowCreatingUi(bool creating);

    Weak<Object> lookingForGame;
    LobbySeeker seeker_;
};
DEFINE_COMPONENT(CoopModeSelectScreen) {
    FIELDS(lookingForGame);
    ACTION(OnCancel);
    ACTION(OnCopyCodeClicked);
}

// Runs from the click to the open lobby. Cancelling needs no branch of its own: Enter then yields
// false, as it does after a failure, and the screen returns to its former state.
Routine CoopModeSelectScreen::OnGo() {
    player::MatchChoice& choice = Context().choice;
    choice.coopGameTypeSelected = kCustomCoopGame;
    // Read from the choice in one place, then used for the matchmaking parameters, the public
    // bucket and the analytics, so that these describe the same game.
    const coop::LobbyParameters wanted{.Difficulty = choice.selectedDifficulty,
                                       .Map = choice.selectedMap,
                                       .Mode = choice.selectedMode,
                                       .TrackType = UI::instance->GetDifficultyOfTrackByName(choice.selectedMap),
                                       .MaxPlayers = choice.selectedCoopPlayerCount,
                                       .TypeWhenCreated = coop::LobbyParameters::PRIVATE};
    const auto parameters = std::make_shared<coop::KavuMatchMakingParameters>(Context());
    // The size is set twice: within the lobby's parameters, and as MaxPlayers of the matchmaking
    // parameters themselves.
    parameters->SetLobbyParameters(wanted).SetPrivateBucket().MaxPlayers = wanted.MaxPlayers;

    ShowCreatingUi(true);
    // The lobby starts private (false), yet the bucket it would go to is already passed along, in
    // case the host opens it later. It is empty when no quick match fits.
    const Task<bool> entering =
        seeker_.Enter(coop::Lobby::Create(LobbySeeker::Zelk(), parameters), false, GetPublicBucketName(wanted));
    // No message is shown here, since Enter has already told the player of a failure, and a
    // cancellation was his own doing.
    if (!co_await entering) co_return ShowCreatingUi(false);
    // UI's lobby is the new one only after Enter has succeeded, so its ID can't be read any
    // earlier.
    AnalyticsManager::instance->CoopCreatedMatch(wanted.MaxPlayers, wanted.Map, wanted.Difficulty, wanted.Mode,
                                                 UI::instance->lobby->ID());
    LeaveTo(*this, "CoopLobbyUI");
}

// Called in pairs by OnGo: true before the wait, false if it comes to nothing. While creating,
// what lies under lookingForGame is made to respond; at the end the whole screen is.
void CoopModeSelectScreen::ShowCreatingUi(bool creating) {
    CommonForegroundScreen::ShowHideBackButton(!creating);
    CommonForegroundScreen::ShowHideHeroButton(!creating);
    if (!creating) ModeButton::SetNestedInteractable(GetObject(), true);
    lookingForGame->SetActive(creating);
    if (creating) ModeButton::SetNestedInteractable(*lookingForGame, true);
}

}  // namespace
}  // namespace app
