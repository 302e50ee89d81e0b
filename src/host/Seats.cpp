/*
 * Hands out numbered seats in matches and drops them once their time is up. There is no timer:
 * methods that look at one match go through Find, which first removes seats that have run out and
 * then the match itself if it is empty. Public methods take mutex_ and hold it to the end; the
 * private helpers expect it to be held already.
 */
#include "host/Seats.h"

#include <algorithm>

#include "host/Call.h"
#include "host/Clock.h"
#include "services/Hashes.h"

namespace host {
namespace {

constexpr std::int64_t kTimeToReachRelay = 30 * kSecond, kTimeToComeBack = kMinute;
constexpr int kMostUnusedOfNetwork = 8;  // or one guest could keep everybody out of the public lobbies

}  // namespace

// A guest's seat has no account and is matched by address. A seat taken with an account is matched
// by the account alone, so its owner may change address.
bool Seats::Seat::IsOf(const Call& call) const {
    return account.empty() ? address == call.peerAddress : account == call.account;
}

bool Seats::ConnectSeat(const std::string& matchID, int number, const std::string& globalID) {
    const std::lock_guard lock(mutex_);
    Seat* seat = FindSeat(Find(matchID), globalID);
    if (!seat || seat->number != number) return false;
    seat->hasReachedRelay = seat->isConnected = true;
    return true;
}

void Seats::DisconnectSeat(const std::string& matchID, const std::string& globalID) {
    const std::lock_guard lock(mutex_);
    if (Seat* seat = FindSeat(Find(matchID), globalID)) {
        seat->isConnected = false;
        // The deadline counts only while the seat is not connected, so ConnectSeat need not clear
        // it.
        seat->freedAt = clock_.Now() + kTimeToComeBack;
    }
}

std::optional<Seats::Taken> Seats::Take(const std::string& matchID, int mostPlayers, const Call& taker) {
    const std::lock_guard lock(mutex_);
    if (!taker.IsFromThisMachine() && CountUnusedOf(taker.Network()) >= kMostUnusedOfNetwork)
        throw Refusal(refusals::kLimitReached, "you have taken too many seats without using them");
    // Find has to run before the map is indexed below: it may erase a match whose seats have all
    // run out, and the taker then counts as the first of a new one.
    const Match* match = Find(matchID);
    if (match && std::ssize(match->seats) >= mostPlayers) return std::nullopt;

    std::vector<Seat>& seats = matches_[matchID].seats;
    const bool isFirst = seats.empty();
    // Seats need not be in order of number: with 1 and 3 taken, this stops at 2.
    int number = 1;
    while (std::ranges::count(seats, number, &Seat::number)) ++number;
    const std::int64_t freedAt = clock_.Now() + kTimeToReachRelay;
    seats.push_back({number, RandomHex(16), taker.account, taker.peerAddress, freedAt, isFirst});
    return Taken{number, seats.back().globalID};
}

bool Seats::Leave(const std::string& matchID, const std::string& globalID, const Call& call) {
    const std::lock_guard lock(mutex_);
    Match* match = Find(matchID);
    if (!match) return false;
    // Searched from the back because the newest seat is last.
    const auto seat = std::find_if(match->seats.rbegin(), match->seats.rend(), [&](const Seat& seat) {
        if (globalID.empty()) return seat.IsOf(call) && !seat.hasReachedRelay;
        return services::SecretsAreEqual(seat.globalID, globalID);
    });
    if (seat == match->seats.rend()) return false;
    // base() of a reverse iterator points one past its element, hence the step back.
    match->seats.erase(std::prev(seat.base()));
    // Called only for its side effect, which is to erase the match if that was its last seat.
    Find(matchID);
    return true;
}

void Seats::Begin(const std::string& matchID) {
    const std::lock_guard lock(mutex_);
    if (Match* match = Find(matchID)) match->hasBegun = true;
}

int Seats::Count(const std::string& matchID) {
    const std::lock_guard lock(mutex_);
    const Match* match = Find(matchID);
    return match ? static_cast<int>(match->seats.size()) : 0;
}

bool Seats::MayChange(const std::string& matchID, const Call& call) {
    const std::lock_guard lock(mutex_);
    const Match* match = Find(matchID);
    return match && std::ranges::any_of(match->seats, [&](const Seat& seat) {
               return seat.IsOf(call) && (seat.isCreators || seat.isConnected);
           });
}

// Without the seats whose time is up, and null when none is left.
Seats::Match* Seats::Find(const std::string& matchID) {
    const auto found = matches_.find(matchID);
    if (found == matches_.end()) return nullptr;
    auto& [seats, hasBegun] = found->second;
    const auto isFree = [now = clock_.Now()](const Seat& seat) { return !seat.isConnected && now >= seat.freedAt; };
    // Before the match begins, seats run out one by one. Afterwards they go only together: a
    // player away for two minutes keeps his seat while another is still connected.
    if (!hasBegun || std::ranges::all_of(seats, isFree)) std::erase_if(seats, isFree);
    if (!seats.empty()) return &found->second;
    matches_.erase(found);
    return nullptr;
}

// Accepts null, so that the result of Find can be passed straight in. The pointer holds only until
// the match's seats change.
Seats::Seat* Seats::FindSeat(Match* match, const std::string& globalID) {
    if (!match) return nullptr;
    for (Seat& seat : match->seats) {
        if (services::SecretsAreEqual(seat.globalID, globalID)) return &seat;
    }
    return nullptr;
}

// Walks all matches without Find, so seats that have run out may still be there and are skipped by
// their time.
int Seats::CountUnusedOf(const std::string& network) const {
    const std::int64_t now = clock_.Now();
    int count = 0;
    for (const auto& [matchID, match] : matches_) {
        for (const Seat& seat : match.seats)
            count += !seat.hasReachedRelay && now < seat.freedAt && NetworkOf(seat.address) == network;
    }
    return count;
}

}  // namespace host
