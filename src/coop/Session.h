#pragma once

#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "coop/KavuMessage.h"
#include "models/game/PlayerInfo.h"
#include "util/DateTime.h"

namespace coop {

using models::PlayerInfo;

// How long one player's messages take to the relay and back.
struct PlayerLatencyStats {
    int PlayerNumber = 0;
    util::DateTime TimeMeasured;
    util::TimeSpan LongTermMedian;
    util::TimeSpan ShortTermMedian;
    util::TimeSpan Latest;  // below 0 when that check failed

    bool Success() const { return Latest.ticks >= 0; }

    Bytes Encode() const;
    static PlayerLatencyStats Decode(ByteSpan bytes);  // throws WireError
};

// One player's end of a co-op match, as the bridge needs it: over the relay, or among peers in one process (Loopback).
//
// The messages of one sender arrive in the order in which he sent them, all of them, also across a reconnection; one
// may come again. `peerFrom` is who really sent it, and what he sent to all is the same for all.
class Session {
public:
    virtual ~Session() = default;

    // Those with codes from 20, also what came before there was a bridge. The bridge takes them from the front.
    std::deque<KavuMessage> ParsedMessages;

    virtual std::string ID() const { return {}; }  // of the lobby, the same for all in it
    virtual const PlayerInfo& Self() const = 0;
    virtual std::vector<PlayerInfo> Players() const = 0;  // in ascending player number
    // Those with whom the match begins. Unlike the above it is the same on every peer, whoever has left since.
    virtual std::vector<PlayerInfo> MatchPlayers() const { return Players(); }
    virtual bool IsAuthority(int playerNumber) const = 0;
    bool IsAuthority() const { return IsAuthority(Self().playerNumber); }
    virtual bool IsDisposed() const = 0;

    virtual const util::OrderedMap<int, PlayerLatencyStats>& PlayerLatencies() const = 0;  // the own included
    virtual std::optional<util::TimeSpan> OwnLatency() const = 0;  // the short-term median, once there is one

    // To all others, or to the one that `peerTarget` names.
    virtual void Broadcast(KavuMessage message) = 0;
    void Message(int peer, KavuMessage message) {
        message.peerTarget = peer;
        Broadcast(std::move(message));
    }

    // With these the bridge reports who holds up the match.
    virtual void WaitingForPlayer(int playerNumber, int stepsBehind) = 0;
    virtual void PauseForPlayer(int playerNumber, int declarer) = 0;
    virtual void CancelPauseForPlayer(int playerNumber) = 0;
    virtual void PlayerAccused(int) {}                     // somebody has voted against him
    virtual bool HasHadTrouble() const { return false; }   // of late, and so may have kept the others waiting
    virtual void BootSelf(const std::string& reason) = 0;  // the local player is out of the match
    virtual void PlayerLeftMatch(int) {}                   // another one is, although he may still be connected
    virtual void MatchRestarted() {}
};

}  // namespace coop
