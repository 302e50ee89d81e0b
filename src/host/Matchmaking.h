#pragma once

#include <condition_variable>
#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "host/Call.h"

namespace host {

class Clock;

struct RelayAddress {
    std::string ip;  // a literal; empty for the one that the request came in on
    int port = 0;
};

// Lobbies and their seats. They are in memory only: no match outlasts its relay. Any thread may call.
class Matchmaking {
public:
    Matchmaking(const Clock& clock, Routes& routes);

    // What lobbies name as their relay.
    void SetRelayAddress(RelayAddress address);

    // For the relay. A peer may connect only to a seat that was given out, also after the lobby was removed. A seat
    // whose connection has dropped is kept for a minute.
    bool ConnectSeat(const std::string& matchID, int number, const std::string& globalID);
    void DisconnectSeat(const std::string& matchID, const std::string& globalID);

private:
    struct Seat {
        int number;
        std::string globalID;
        std::string account, address;  // of whoever took it
        std::int64_t freedAt;
        bool hasReachedRelay = false, isConnected = false;

        bool IsOf(const Call& call) const {
            return account.empty() ? address == call.peerAddress : account == call.account;
        }
    };
    struct Lobby {
        std::string id, bucket, creatorAddress;
        int maxPlayers;
        json::Value metadata;
        std::int64_t createdAt, expiresAt;
        bool isListed = true;     // once it is not, it lives on only for the relay
        std::vector<Seat> seats;  // the newest last

        bool IsFull() const { return std::ssize(seats) >= maxPlayers; }
    };

    json::Value Create(const Call& call);
    json::Value Find(const Call& call);
    json::Value Get(const Call& call);
    json::Value Join(const Call& call);
    json::Value Leave(const Call& call);
    json::Value Remove(const Call& call);
    json::Value Migrate(const Call& call);

    std::unique_lock<std::mutex> LockAndSweep();
    Lobby& ListedLobby(const Call& call);
    Lobby& OwnLobby(const Call& call);
    const Lobby* BestMatch(const Call& call) const;
    Seat* FindSeat(const std::string& matchID, const std::string& globalID);
    json::Value TakeSeat(Lobby& lobby, const Call& call, std::int64_t keptFor);
    json::Value Describe(const Lobby& lobby, const Call& call) const;

    const Clock& clock_;
    std::mutex mutex_;
    std::condition_variable lobbyOpened_;
    std::map<std::string, Lobby> lobbies_;
    RelayAddress relay_;
    std::int64_t lastSweep_ = 0;
};

}  // namespace host
