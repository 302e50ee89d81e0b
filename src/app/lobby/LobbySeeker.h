#pragma once

#include <memory>
#include <optional>
#include <string>

#include "app/Names.h"
#include "coop/lobby/Lobby.h"
#include "models/game/PlayerInfo.h"
#include "widgets/screens/Navigator.h"

namespace app {

// Of MatchChoice::coopGameTypeSelected, after the kinds of quick match.
inline constexpr int kCustomCoopGame = 3;

namespace PlayerInfoExtensions {
models::PlayerInfo CreatePlayerInfo(player::KavuPlayer& player, const coop::Lobby& lobby);
}

// The way from a screen into a lobby, one at a time:
//
//     if (co_await seeker.Enter(coop::Lobby::Join(LobbySeeker::Zelk(), parameters, code))) ... open "CoopLobbyUI"
class LobbySeeker final : public async::Living {
public:
    ~LobbySeeker() override;
    static services::Api& Zelk();

    // True when the player is on the roster of UI's new lobby. A failure has told him why; a cancellation has not.
    Task<bool> Enter(coop::PendingLobby pending, std::optional<bool> isPublic = {},
                     std::optional<std::string> publicBucketName = {});
    bool IsSeeking() const { return !CancelEvent.IsEmpty(); }
    void Cancel() const { CancelEvent.Raise(); }

private:
    util::Event<> CancelEvent;
};

// Where a screen's back button leads.
struct WayBack {
    Text screenName = "CoopTypeSelectUI";
    Navigator::ScreenTransitionDelegate onOpened;  // hands that screen what it needs

    void Leave(const Object& screen) const;
};

void ShowCoopMessage(std::string text);  // with OK alone
void CopyLobbyCode();                    // that of UI's lobby, to the clipboard

}  // namespace app
