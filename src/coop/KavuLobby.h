#pragma once

#include <memory>
#include <set>

#include "coop/Session.h"
#include "coop/lobby/Lobby.h"
#include "coop/lobby/LobbyParameters.h"
#include "coop/session/Codes.h"
#include "coop/session/LobbyKicker.h"
#include "coop/session/MessageStream.h"
#include "coop/session/PlayerLobby.h"

namespace coop {

// One player's co-op session over the relay, from the lobby to the end of the match.
//
//     const auto session = std::make_shared<KavuLobby>(context, lobby, self);
//     ... from now on session->Update() in every frame, before the bridge's ...
//     co_await session->Join();
//     co_await session->WaitForStarted();      // the authority calls Start()
//     session->SetNvts(bridge);                // a bridge over this session, for its MatchPlayers()
//     session->Dispose("why");
//
// Waits end with async::Cancelled when the session is disposed before their time.
class KavuLobby final : public Session, public async::Living, public std::enable_shared_from_this<KavuLobby> {
public:
    using Codes = coop::Codes;

    static constexpr char kSeatUnknown[] = "seatUnknown";  // the relay was started anew, and the match is lost

    // Of `Join`: the match has begun without this player. The session is disposed.
    struct GameUnavailableException : std::runtime_error {
        GameUnavailableException() : std::runtime_error("CoopGameUnavailable") {}
    };

    KavuLobby(const player::GameContext& context, std::shared_ptr<coop::Lobby> lobby, PlayerInfo self);
    ~KavuLobby() override;

    async::Task<> Join();  // introduces the player; ends when he is in the authority's list
    void Start();          // only the authority's counts
    void Update();
    async::Task<> Dispose(std::string_view reason = {});  // ends when the seat is given back

    async::Task<> WaitForStarted();
    async::Task<> WaitForSimulationReady();
    async::Task<> WaitTillDisposed();
    void SetNvts(LockstepMatch& bridge);
    bool IsStarted() const { return roster_.IsStarted(); }
    bool IsRefused() const { return roster_.IsRefused(); }  // the match has begun without the local player

    bool IsPublic() const;
    void SetIsPublic(bool isPublic) { isDefinitelyPublic_ = isPublic; }
    // Public only once it has succeeded. Fails with std::invalid_argument without a PublicBucketName, or with a
    // services::HttpError.
    async::Task<> SwitchToPublic();

    // The roster at the start, the same on every peer. Empty until then.
    const std::vector<PlayerInfo>& AllPlayersEver() const { return roster_.MatchPlayers(); }
    const std::string& StatBarText();  // at most a second old
    bool HasChosenFreeplay(int otherPlayer) const { return playingOn_.contains(otherPlayer); }
    bool HasLowConnectivity(int playerNumber) const;  // by his last report, or he has dropped

    using Session::IsAuthority;
    bool IsAuthority(const PlayerInfo& player) const { return IsAuthority(player.playerNumber); }

    std::string ID() const override { return Lobby->ZelkLobby->ID(); }
    const PlayerInfo& Self() const override { return roster_.Self(); }
    std::vector<PlayerInfo> Players() const override { return roster_.Players(); }
    std::vector<PlayerInfo> MatchPlayers() const override { return AllPlayersEver(); }
    bool IsAuthority(int playerNumber) const override { return roster_.IsAuthority(playerNumber); }
    bool IsDisposed() const override { return isDisposed_; }
    const util::OrderedMap<int, PlayerLatencyStats>& PlayerLatencies() const override;
    std::optional<util::TimeSpan> OwnLatency() const override;
    void Broadcast(KavuMessage message) override;
    void WaitingForPlayer(int playerNumber, int stepsBehind) override;
    void PauseForPlayer(int playerNumber, int declarer) override;
    void CancelPauseForPlayer(int playerNumber) override;
    void PlayerAccused(int playerNumber) override;
    bool HasHadTrouble() const override { return kicker_.HasHadTrouble(); }
    void BootSelf(const std::string& reason) override;
    void PlayerLeftMatch(int playerNumber) override;
    void MatchRestarted() override { playingOn_.clear(); }  // its next victory asks everybody anew

    const std::shared_ptr<coop::Lobby> Lobby;
    const LobbyParameters Parameters;
    std::optional<std::string> PublicBucketName;

private:
    const player::Coop settings_;
    MessageStream stream_;
    PlayerLobby roster_;
    LobbyKicker kicker_;

public:
    util::Event<const std::vector<PlayerInfo>&>& PlayersChangedEvent = roster_.PlayersChangedEvent;
    util::Event<int>& PlayerDisconnectedEvent = roster_.PlayerDisconnectedEvent;
    util::Event<const LatencyStats&>& LatencyUpdateEvent = Lobby->TxGI.LatencyUpdateEvent;
    util::Event<> FreeplayEvent;  // another player chose to go on after the victory

    util::Event<>& StrikeEvent = kicker_.StrikeEvent;
    util::Event<>& StruckOutEvent = kicker_.StruckOutEvent;
    util::Event<int, util::TimeSpan>& ShortPauseEvent = kicker_.ShortPauseEvent;
    util::Event<int, util::TimeSpan>& LongPauseEvent = kicker_.LongPauseEvent;
    util::Event<>& ResumeEvent = kicker_.ResumeEvent;

    util::Event<util::TimeSpan> ReconnectingEvent;  // before each attempt, with the time that the others still wait
    util::Event<> ReconnectedEvent;
    util::Event<int> OtherPlayerReconnectedEvent;
    // "reconnectFailed", or kSeatUnknown; the session is disposed right after.
    util::Event<util::Text> DisconnectedEvent;

    // For the analytics: type, info, url.
    util::Event<util::Text, std::string_view, util::Text> NetworkingErrorEvent;

private:
    void Receive(KavuMessage& message);
    void ReceiveFreeplayMessage(const KavuMessage& message);
    bool PlaysInMatch(int playerNumber) const;
    void Queue(KavuMessage message);
    void OwnLatencyUpdated(const LatencyStats& stats);
    async::Task<> ReConnect();
    async::Task<bool> TryToReConnect(double timeout);
    void Reconnected();
    void GiveUp(util::Text reason = "reconnectFailed");

    std::optional<bool> isDefinitelyPublic_;
    bool isDisposed_ = false;
    std::optional<Canceller> reconnectionInProgress_;
    int latencyTimeoutCounter_ = 0;
    std::map<int, std::size_t> bytesForBridge_;  // by sender: what came before there was one
    std::set<int> playingOn_;
    async::Task<> disposeTask_;
};

}  // namespace coop
