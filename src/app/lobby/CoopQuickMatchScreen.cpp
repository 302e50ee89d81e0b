/*
 * Lets the player choose a kind of public match and enter a lobby for it. On waking it asks
 * QuickMatch what each kind offers, shows or locks the tabs and selects one, which fills the texts
 * and decides whether the go button shows. OnGo turns the selection into matchmaking parameters
 * and hands the pending lobby to seeker_; the result either brings the buttons back or leads on to
 * the lobby screen. Tab index, Bucket value and saved setting are one and the same number.
 */
#include <fmt/format.h>

#include "app/game/UI.h"
#include "app/lobby/LobbySeeker.h"
#include "app/progression/AnalyticsManager.h"
#include "coop/KavuLobby.h"
#include "coop/lobby/KavuMatchMakingParameters.h"
#include "coop/lobby/QuickMatch.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/Log.h"

namespace app {
namespace {

namespace QuickMatch = coop::QuickMatch;
using QuickMatch::Bucket;

// Only the first and last counts are read, so they must be sorted to read as a range: {2, 3, 4}
// gives "2 - 4" and {3} gives "3". The empty case returns first because front() needs an element.
std::string FormatPlayerText(const std::vector<int>& counts) {
    if (counts.empty()) return "";
    return counts.size() == 1 ? std::to_string(counts[0]) : fmt::format("{} - {}", counts.front(), counts.back());
}

std::vector<std::string> convertArrayToLocs(const std::string& prefix, const std::vector<Text>& ids) {
    std::vector<std::string> texts;
    for (const Text id : ids) texts.push_back(GetText(prefix + std::string(id)));
    return texts;
}

std::string ListOfTexts(const std::string& prefix, const std::vector<Text>& ids) {
    return fmt::to_string(fmt::join(convertArrayToLocs(prefix, ids), " / "));
}

// A kind without options counts as closed, and a rank equal to lvlLock is already enough.
bool IsOpen(const std::optional<QuickMatch::Options>& options) { return options && Profile().rank >= options->lvlLock; }

// Finds a public lobby of one of three kinds, or makes one.
class CoopQuickMatchScreen final : public Component {
public:
    COMPONENT(CoopQuickMatchScreen, Component)

private:
    // The objects of one kind, in the order of Bucket.
    struct Tab {
        Weak<Object> tab, selected, lock;
        void Describe(engine::Fields& f) { FIELDS(tab, selected, lock); }
    };

    void OnWake() override;
    void OnClose();
    void OnSwitchButtonClicked(int value);
    void SetUiSearchingState(bool searching);
    Routine OnGo();
    void OnCancel() { seeker_.Cancel(); }
    void OnBackClicked();

    std::vector<Tab> tabs;
    Weak<Object> objLock, objGo, lookingForGame;
    Weak<Label> txtLock, playersTxt, trackTxt, dificultyTxt, modeTxt;
    Bucket QuickMatchSelection = Bucket::Quick;
    // Goes down with the screen, and its destructor cancels a search that is still under way.
    LobbySeeker seeker_;
};

DEFINE_COMPONENT(CoopQuickMatchScreen) {
    FIELDS(tabs, objLock, objGo, lookingForGame, txtLock, playersTxt, trackTxt, dificultyTxt, modeTxt);
    ACTION(OnSwitchButtonClicked);
    ACTION(OnGo);
    ACTION(OnCancel);
    ACTION(OnBackClicked);
}

void CoopQuickMatchScreen::OnWake() {
    Listen(GetObject().Require<ScreenTransition>().OnClosedCallback, &CoopQuickMatchScreen::OnClose);
    int shown = -1;
    for (int kind = 0; kind < std::ssize(tabs); ++kind) {
        const auto options = QuickMatch::GetOptions(Context(), Bucket(kind));
        tabs[kind].tab->SetActive(bool(options));
        tabs[kind].lock->SetActive(!IsOpen(options));
        // The first kind on offer is the fallback and the saved one replaces it. With kinds 0 and
        // 2 on offer, a saved 2 moves shown from 0 to 2, while a saved 1 leaves it at 0.
        if (options && (shown < 0 || kind == Profile().coopQuickMatchSetting)) shown = kind;
    }
    // Needed for the case where shown is still -1: the call below then returns before it touches
    // the button.
    objGo->SetActive(false);
    OnSwitchButtonClicked(shown);
}

void CoopQuickMatchScreen::OnClose() {
    Profile().coopQuickMatchSetting = static_cast<int>(QuickMatchSelection);
    CurrentPlayer().Save();
}

void CoopQuickMatchScreen::OnSwitchButtonClicked(int value) {
    const auto options = value < 0 ? std::nullopt : QuickMatch::GetOptions(Context(), Bucket(value));
    // Switching is refused during a search, so that the selection stays the kind being searched
    // for.
    if (!options || lookingForGame->IsActiveSelf()) return;
    QuickMatchSelection = Bucket(value);
    Context().choice.coopGameTypeSelected = value;
    for (int kind = 0; kind < std::ssize(tabs); ++kind) tabs[kind].selected->SetActive(kind == value);

    playersTxt->SetText(FormatPlayerText(options->players.GetArray()));
    trackTxt->SetText(ListOfTexts("MD ", options->trackTypes.GetArray()));
    dificultyTxt->SetText(ListOfTexts("", options->difficulties.GetArray()));
    modeTxt->SetText(ListOfTexts("Mode ", options->modes.GetArray()));
    txtLock->SetText(Context().texts.Format("Unlock at level", options->lvlLock));
    // Must come before SetUiSearchingState, which reads this object's state to decide on the go
    // button.
    objLock->SetActive(!IsOpen(options));
    SetUiSearchingState(false);
}

void CoopQuickMatchScreen::SetUiSearchingState(bool searching) {
    objGo->SetActive(!searching && !objLock->IsActiveSelf());
    lookingForGame->SetActive(searching);
}

Routine CoopQuickMatchScreen::OnGo() {
    if (seeker_.IsSeeking() || Navigator::IsBusy()) co_return;
    const Text kind = QuickMatch::ToString(QuickMatchSelection);
    const auto parameters = std::make_shared<coop::KavuMatchMakingParameters>(Context());
    // A failure here ends the routine before the searching state is set, so there is nothing to
    // undo.
    try {
        const coop::LobbyParameters wanted = QuickMatch::GetRandomLobby(Context(), QuickMatchSelection);
        parameters->SetLobbyParameters(wanted).SetPublicBucket(kind).MaxPlayers = wanted.MaxPlayers;
    } catch (const std::out_of_range& error) {
        util::LogError(fmt::format("The quick match {} offers no game: {}", kind.View(), error.what()));
        co_return ShowCoopMessage(GetText("CoopGameUnavailable"));
    }
    AnalyticsManager::instance->CoopStartQuickMatch(kind);

    SetUiSearchingState(true);
    const Task<bool> entering = seeker_.Enter(coop::Lobby::FindOrCreate(LobbySeeker::Zelk(), parameters), true);
    // False covers both a cancel and a failure. Enter has already told the player of a failure, so
    // only the buttons need restoring.
    if (!co_await entering) co_return SetUiSearchingState(false);
    AnalyticsManager::instance->CoopJoinedQuickMatch(kind, UI::instance->lobby->ID());
    GetObject().Require<Navigator>().CloseAndTransitionTo("CoopLobbyUI");
}

// During a search, back only cancels it and the screen stays; leaving takes another press once the
// seeker is idle.
void CoopQuickMatchScreen::OnBackClicked() {
    if (seeker_.IsSeeking()) OnCancel();
    else WayBack().Leave(GetObject());
}

}  // namespace
}  // namespace app
