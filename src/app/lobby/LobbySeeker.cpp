/*
 * Takes a pending co-op lobby all the way to a joined one, and tells the player why when that
 * fails. Enter waits for the seat, checks that the player can take part, wraps the seat in a
 * KavuLobby, makes it the UI's lobby and joins. CancelEvent holds what a cancel must undo at each
 * stage. Callers get only a bool, as messages are shown here. The rest are small helpers for the
 * lobby screens.
 */
#include "app/lobby/LobbySeeker.h"

#include "app/game/UI.h"
#include "app/live/ChallengeView.h"
#include "coop/KavuLobby.h"
#include "display/skins/SkinManager.h"
#include "engine/Device.h"
#include "engine/objects/Stage.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "services/Errors.h"
#include "services/Socket.h"
#include "util/Log.h"
#include "util/Numbers.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/popups/WhyNoHost.h"

namespace app {
namespace {

struct NoTowerException : std::runtime_error {
    NoTowerException() : std::runtime_error("the player has no tower for this challenge") {}
};

// A lobby whose settings id matches no challenge is open to the player; only a challenge asks for
// a fitting tower.
bool MayPlay(const coop::Lobby& seat) {
    const auto lobby = coop::LobbyParameters::FromMetadata(seat.ZelkLobby->MetaData());
    const Challenge dcm = Context().sku.GetChallengeByStringId(lobby.GameSettingsId);
    return !dcm || HasTowerFor(*dcm);
}

template <class Kind>
bool Is(const std::exception& failure) {
    // Matches derived types too; a failed cast gives null, which becomes false.
    return dynamic_cast<const Kind*>(&failure);
}

std::string Explain(const std::exception& failure) {
    if (Is<services::NetworkError>(failure) || Is<services::relay::SocketError>(failure))
        return GetText(WhyNoHost("CheckInternet"));
    // Only two refusal types have a text of their own. Any other falls through to the end, where
    // it is logged and its raw message is shown.
    const auto* refusal = dynamic_cast<const services::InvalidRequestError*>(&failure);
    if (refusal && refusal->Type == "ERR_TOO_MANY_TRIES") return GetText("CoopTooManyCodes");
    if (refusal && refusal->Type == services::refusals::kInvalidSession) return GetText("CoopLoggedOut");
    if (Is<coop::Lobby::NotFoundException>(failure)) return GetText("CoopLobbyNotFound");
    if (Is<coop::Lobby::NotFoundPlayerMissingException>(failure)) return GetText("CoopGameUnavailable");
    if (Is<coop::KavuLobby::GameUnavailableException>(failure)) return GetText("CoopGameUnavailable");
    if (Is<coop::Lobby::NotCompatibleException>(failure)) return GetText("CoopLobbyNotCompatible");
    if (Is<coop::Lobby::FullException>(failure)) return GetText("CoopLobbyIsFull");
    if (Is<NoTowerException>(failure)) return GetText("CoopNoTower");
    util::LogError(std::string("No lobby could be entered: ") + failure.what());
    return failure.what();
}

}  // namespace

models::PlayerInfo PlayerInfoExtensions::CreatePlayerInfo(player::KavuPlayer& player, const coop::Lobby& lobby) {
    const player::ProfileModel& profile = player.Profile();
    const player::BestMedal best = player.Maps().GetBestDifficuiltyReached(true);
    // The number comes from the seat, so the lobby must have been entered by now. It also names a
    // player without an account: number 3 becomes "Guest_3".
    const int number = lobby.PlayerNumber();
    return {.playerNumber = number,
            .displayName = player.ZelkAccount ? player.ZelkAccount->DisplayName : "Guest_" + std::to_string(number),
            .rank = util::TruncToInt(profile.rank),
            .hero = profile.primaryHero,
            .requestedMods = profile.knowledgeDisabled ? std::vector<Text>() : profile.acquiredKnowledge,
            .medalIndex = player::MapInfoManager::GetCoopIndexForDifficulty(best.difficulty),
            .medalCount = best.medalsWon,
            .selectedTowerSkins = UI::instance->skinManager->GetSimSkinData()};
}

LobbySeeker::~LobbySeeker() {
    Die();
    Cancel();
}

services::Api& LobbySeeker::Zelk() { return *CurrentPlayer().Zelk; }

Task<bool> LobbySeeker::Enter(coop::PendingLobby pending, std::optional<bool> isPublic,
                              std::optional<std::string> publicBucketName) {
    bool hasEntered = false;
    // Added before the first wait, so that a cancel works from the start. The lambda holds its own
    // copy of pending.
    CancelEvent.Add([pending] { pending.Cancel(); });
    try {
        const std::shared_ptr<coop::Lobby> seat = co_await pending.WaitForLobby;
        if (!MayPlay(*seat)) {
            // The seat is given up before the throw, or the player would go on holding a place in
            // a lobby he cannot play. The handler below turns the exception into its message.
            co_await seat->Leave();
            throw NoTowerException();
        }
        const auto lobby = std::make_shared<coop::KavuLobby>(
            Context(), seat, PlayerInfoExtensions::CreatePlayerInfo(CurrentPlayer(), *seat));
        // Without a value the lobby's own setting is left alone.
        if (isPublic) lobby->SetIsPublic(*isPublic);
        lobby->PublicBucketName = std::move(publicBucketName);
        // Added before Join, so that a cancel while joining disposes of the lobby as well.
        CancelEvent.Add([lobby] { lobby->Dispose("cancel"); });
        UI::instance->SetLobby(lobby);
        co_await lobby->Join();
        hasEntered = true;
    } catch (const async::Cancelled&) {
    } catch (const std::exception& error) { ShowCoopMessage(Explain(error)); }
    // Runs after success as well as failure. If the handlers stayed, a later Cancel, such as the
    // one in the destructor, would dispose of the lobby just joined. A cancelled wait arrives here
    // without a message.
    CancelEvent.Clear();
    co_return hasEntered;
}

void WayBack::Leave(const Object& screen) const {
    screen.Require<Navigator>().CloseAndTransitionTo(screenName, onOpened);
}

void CopyLobbyCode() {
    // Does nothing when there is no lobby.
    if (const auto& lobby = UI::instance->lobby) engine::Stage::Current().GetDevice().SetClipboard(lobby->ID());
}

void ShowCoopMessage(std::string text) { PopupScreen::instance->ShowPopup(Notice(std::move(text), BackGround::Clear)); }

}  // namespace app
