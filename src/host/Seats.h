#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace host {

struct Call;
class Clock;

// The seats of all matches, in memory only: no match outlasts its relay. Any thread may call. The relay's does, and
// carries every match: so nothing here takes longer than it takes to look at a few seats.
class Seats {
public:
    explicit Seats(const Clock& clock) : clock_(clock) {}

    // For the relay. A peer may connect only to a seat that was given out, also after the lobby was removed. A seat
    // whose connection has dropped is kept for a minute.
    bool ConnectSeat(const std::string& matchID, int number, const std::string& globalID);
    void DisconnectSeat(const std::string& matchID, const std::string& globalID);

    // For matchmaking. The first seat makes the match, and it ends with the last.
    struct Taken {
        int number;
        std::string globalID;  // known to its player alone
    };
    // The lowest that is free; nothing when the match has as many players as it may.
    std::optional<Taken> Take(const std::string& matchID, int mostPlayers, const Call& taker);
    // Without its id, the caller's newest that has not reached the relay. False when he has no such seat.
    bool Leave(const std::string& matchID, const std::string& globalID, const Call& call);
    // From now on nobody can take a seat, so all are kept as long as any is.
    void Begin(const std::string& matchID);
    int Count(const std::string& matchID);
    // Its creator, and whoever is connected to it.
    bool MayChange(const std::string& matchID, const Call& call);

private:
    struct Seat {
        int number;
        std::string globalID;
        std::string account, address;  // of whoever took it
        std::int64_t freedAt;
        bool isCreators, hasReachedRelay = false, isConnected = false;

        bool IsOf(const Call& call) const;
    };
    struct Match {
        std::vector<Seat> seats;  // the newest last
        bool hasBegun = false;
    };

    Match* Find(const std::string& matchID);
    static Seat* FindSeat(Match* match, const std::string& globalID);
    int CountUnusedOf(const std::string& network) const;

    const Clock& clock_;
    std::mutex mutex_;
    std::map<std::string, Match> matches_;
};

}  // namespace host
