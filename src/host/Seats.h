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

// The seats of all matches, kept in memory only: when the relay stops, its matches are over. Any thread may call. One
// of them is the relay's, for which all players of all matches wait, so every method here must be quick.
class Seats {
public:
    explicit Seats(const Clock& clock) : clock_(clock) {}

    // For the relay. False for a seat that matchmaking has not given out. It does not matter whether the lobby still
    // exists. A player whose connection has dropped keeps his seat for a minute.
    bool ConnectSeat(const std::string& matchID, int number, const std::string& globalID);
    void DisconnectSeat(const std::string& matchID, const std::string& globalID);

    // For matchmaking. The first seat that is taken begins a match here, and the last that is left ends it.
    struct Taken {
        int number;
        std::string globalID;  // secret: whoever knows it can connect to the seat
    };
    // Gives the caller the free seat with the lowest number. Nothing if the match is full.
    std::optional<Taken> Take(const std::string& matchID, int mostPlayers, const Call& taker);
    // Frees a seat. With an empty `globalID`, it is the caller's newest that has not reached the relay yet. False if
    // there is no such seat.
    bool Leave(const std::string& matchID, const std::string& globalID, const Call& call);
    // Call it when the lobby is closed: from then on nobody can take a seat, and all seats are kept until the last
    // player has left.
    void Begin(const std::string& matchID);
    int Count(const std::string& matchID);
    // True for the match's creator, and for everybody who is connected to it.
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
