#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <string>

#include "host/Call.h"
#include "host/Clock.h"
#include "host/Seats.h"
#include "host/Throttle.h"

namespace host {

struct RelayAddress {
    std::string ip;  // not a name; empty: the address at which the player has reached the host
    int port = 0;
};

// Lobbies, in which players find each other and get a seat in a match. They are kept in memory only. Any thread may
// call.
class Matchmaking {
public:
    static constexpr int kMostParameters = 32;                // of a lobby
    static constexpr int kMostBuckets = 16, kMostRules = 32;  // of a search, with the rules' values

    Matchmaking(const Clock& clock, Seats& seats, Routes& routes);

    // Where the players of a lobby then connect.
    void SetRelayAddress(RelayAddress address);

private:
    struct Lobby {
        std::string id, creatorNetwork;
        int maxPlayers;
        json::Value metadata;
        std::int64_t expiresAt;
        bool isListed = true;  // once it is not, it lives on only for the relay
    };

    struct Wish;  // of a search

    json::Value Create(const Call& call);
    json::Value Find(const Call& call);
    json::Value Get(const Call& call);
    json::Value Join(const Call& call);
    json::Value Leave(const Call& call);
    json::Value Remove(const Call& call);
    json::Value Migrate(const Call& call);

    std::unique_lock<std::mutex> LockAndSweep();
    const Lobby& LobbyOfCode(const Call& call);
    Lobby& OwnLobby(const Call& call);
    const Lobby* BestMatch(const Wish& wish);
    void Offer(const Lobby& lobby, const std::string& bucket);
    void Withdraw(const Lobby& lobby);
    void Close(Lobby& lobby);
    json::Value TakeSeat(const Lobby& lobby, const Call& call);
    json::Value Describe(const Lobby& lobby, const Call& call) const;

    const Clock& clock_;
    Seats& seats_;
    std::mutex mutex_;
    std::map<std::string, Lobby> lobbies_;
    std::multimap<std::string, const Lobby*> offers_;  // by bucket; in each, the one that has waited longest first
    RelayAddress relay_;
    std::int64_t lastSweep_ = 0;
    Throttle wrongCodes_{20, 4 * kSecond};
};

}  // namespace host
