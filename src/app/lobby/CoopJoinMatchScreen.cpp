/*
 * Lets a player type a lobby code and join that lobby. OnGo checks the code and starts Join, which
 * hands the search to the seeker and waits for its answer. On success the navigator moves on to
 * the lobby screen; otherwise the input comes back for another try.
 */
#include "app/lobby/CoopJoinMatchScreen.h"

#include "app/game/UI.h"
#include "app/progression/AnalyticsManager.h"
#include "coop/KavuLobby.h"
#include "coop/lobby/KavuMatchMakingParameters.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/ui/InputField.h"
#include "player/GameContext.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

constexpr std::size_t kShortestCode = 4;

}  // namespace

DEFINE_COMPONENT(CoopJoinMatchScreen) {
    FIELDS(inputField, lookingForGame, btnOk);
    ACTION(OnGo);
    ACTION(OnBackClicked);
    ACTION(OnCancel);
}

void CoopJoinMatchScreen::OnWake() {
    Listen(inputField->onValueChanged, &CoopJoinMatchScreen::OnTextFieldChanged);
    Listen(inputField->onSubmit, &CoopJoinMatchScreen::OnGo);
    Listen(inputField->onCancel, &CoopJoinMatchScreen::OnBackClicked);
}

// Kept in the shared match choice at each change, so the typed code is there even if it is never
// submitted.
void CoopJoinMatchScreen::OnTextFieldChanged() { Context().choice.coopGameCode = inputField->Text(); }

void CoopJoinMatchScreen::OnStart() { inputField->Focus(); }

// The press that closes a popup does not start another join.
void CoopJoinMatchScreen::Update() {
    btnOk->SetInteractable(!PopupScreen::instance->WasPopupActiveLately());
    if (engine::Input::Current().WasPressed(engine::Key::Return) && btnOk->IsInteractable()) OnGo();
}

void CoopJoinMatchScreen::OnGo() {
    // OnGo can be reached by the button, the field's submit event and the Return key in Update, so
    // a join or a screen change under way has to turn further calls away.
    if (seeker_.IsSeeking() || Navigator::IsBusy()) return;
    // Only the length is checked here: three characters are refused, four go on to the search.
    if (inputField->Text().size() < kShortestCode) return ShowCoopMessage(GetText("InvalidCode"));
    StartRoutine(Join(inputField->Text()));
}

Routine CoopJoinMatchScreen::Join(std::string code) {
    player::MatchChoice& choice = Context().choice;
    // The game is the lobby's to name, so earlier choices are emptied;
    // CoopLobbyScreen::ChooseGameOfLobby fills them in.
    choice.selectedMap = choice.selectedDifficulty = choice.selectedMode = Text();
    choice.coopGameTypeSelected = kCustomCoopGame;

    ShowSearchingUi(true);
    const auto parameters = std::make_shared<coop::KavuMatchMakingParameters>(Context());
    const Task<bool> entering = seeker_.Enter(coop::Lobby::Join(LobbySeeker::Zelk(), parameters, std::move(code)));
    if (!co_await entering) co_return ShowSearchingUi(false);
    AnalyticsManager::instance->CoopJoinedMatchWithCode(UI::instance->lobby->ID());
    choice.SetCoopMode(true);
    GetObject().Require<Navigator>().CloseAndTransitionTo("CoopLobbyUI");
}

void CoopJoinMatchScreen::OnBackClicked() {
    // During a search, back gives up the search and stays on this screen; otherwise it leaves.
    if (seeker_.IsSeeking()) OnCancel();
    else screenCameFrom.Leave(GetObject());
}

void CoopJoinMatchScreen::ShowSearchingUi(bool searching) {
    btnOk->SetActive(!searching);
    inputField->SetInteractable(!searching);
    lookingForGame->SetActive(searching);
}

}  // namespace app
