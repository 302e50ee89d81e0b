#pragma once

#include <map>

#include "coop/PlayerSet.h"
#include "coop/Session.h"
#include "coop/relay/Latency.h"
#include "player/Forward.h"
#include "util/Event.h"

namespace coop {

// Who is in a session, who speaks for it, and whether its match has begun. The receivers throw WireError for what no
// honest peer sends.
//
// The authority is the player with the smallest number. He publishes the list of players, the chain of command; the one
// that he sends right before the start is the roster of the match.
class PlayerLobby {
public:
    // `disconnectWaitTime`: the seconds for which a running match keeps a player whose connection has dropped.
    PlayerLobby(Session& session, const player::GameContext& context, PlayerInfo self, int maxPlayers,
                double disconnectWaitTime);

    const PlayerInfo& Self() const { return self_; }
    std::vector<PlayerInfo> Players() const;
    const std::vector<PlayerInfo>& MatchPlayers() const { return matchPlayers_; }
    bool Contains(int playerNumber) const { return players_.contains(playerNumber); }
    bool IsAuthority(int playerNumber) const {
        return playerNumber == expectedAuthorityPlayerNumber_ && Contains(playerNumber);
    }
    // In limbo: his connection has dropped, and he may still come back.
    bool IsInLimbo(int playerNumber) const { return playersInReconnectLimbo_.contains(playerNumber); }
    double TimeLeftInLimbo() const;  // of the one who has the most
    bool HasJoined() const { return hasJoined_; }
    bool IsStarted() const { return !matchPlayers_.empty(); }
    bool IsRefused() const { return isRefused_; }  // the match has begun without the local player

    void Join(bool hasCreatedLobby);
    void Rejoin();  // after a break of the own connection
    bool Start();   // false when it is not up to the local player
    void Quit();
    void Update();
    void RemovePlayer(int playerNumber);

    void NewPlayerConnected(int playerNumber);
    void PlayerDisconnected(int playerNumber);
    void HeardFrom(int playerNumber);
    void PlayerAccused(int playerNumber);
    void OwnLatencyUpdated(const LatencyStats& stats);

    void ReceivePlayerInfoMessage(const KavuMessage& message);
    void ReceiveChainOfCommandMessage(const KavuMessage& message);
    void ReceiveStartMessage(const KavuMessage& message);
    void ReceivePeerLatencyMessage(const KavuMessage& message);
    void ReceiveQuitMessage(const KavuMessage& message);

    util::OrderedMap<int, PlayerLatencyStats> PlayerLatencies;
    util::Event<int> PlayerDisconnectedEvent;
    util::Event<const std::vector<PlayerInfo>&> PlayersChangedEvent;

private:
    struct Introduction {
        Bytes content;
        bool isForSelf = false;
    };

    bool IsOwnAuthority() const { return hasJoined_ && IsAuthority(self_.playerNumber); }
    bool IsInChain(int playerNumber) const;
    void Introduce(int onlyTo);
    void ReadIntroductions(bool allAtOnce = false);
    void Read(int sender, const Introduction& introduction);
    void AddPlayer(const PlayerInfo& newPlayer);
    bool MayCommand(int playerNumber) const;
    void CompleteJoin();
    void PromoteNewAuthority();
    void PublishChain();
    void AnnounceStart(int onlyTo);
    void BeginMatchOnceAllAreKnown();

    Session& session_;
    const player::GameContext& context_;
    const PlayerInfo self_;
    const int maxPlayers_;
    const double disconnectWaitTime_;

    std::map<int, PlayerInfo> players_;
    std::map<int, PlayerInfo> introduced_;           // with those who have left: the last chain may still name them
    std::map<int, double> playersInReconnectLimbo_;  // until when
    std::map<int, double> nextIntroductionTime_, nextAnnouncementTime_;  // by who is answered
    std::map<int, Introduction> unread_;                                 // by sender, as the next
    std::map<int, double> nextReadingTime_;
    PlayerSet unheardSinceRejoin_;
    std::vector<PlayerInfo> matchPlayers_;

    int expectedAuthorityPlayerNumber_ = 1;
    std::vector<int> chainOfCommand_;
    int chainSender_ = 0;
    bool hasJoined_ = false, isRefused_ = false;
    std::optional<double> asksAgainAt_, startHeardAt_;
};

}  // namespace coop
