/*
 * Keeps lobbies in memory and answers the requests to open, find, join, move and close them.
 * lobbies_ owns them by code, offers_ maps a bucket to pointers to those that Find may return, and
 * the count of players comes from Seats. One mutex guards both maps: the methods that use them
 * begin with LockAndSweep and hold its lock while they work with a Lobby. A lobby is seated,
 * stored and offered by Create, is later closed, which takes it out of offers_, and is erased once
 * nobody has a seat in it.
 */
#include "host/Matchmaking.h"

#include <algorithm>
#include <limits>
#include <thread>

#include "host/Clock.h"
#include "services/endpoints/Endpoints.h"
#include "util/TextFormat.h"

namespace host {
namespace {

using json::Value;

constexpr char kPrivateBucket[] = "private";  // the game's name for it: its lobbies are reached by their codes alone
constexpr std::size_t kMostLobbies = 2000, kLongestMetadata = 8192, kCodeLength = 6, kMostExcluded = 64;
constexpr int kMostLobbiesOfNetwork = 32, kMostPlayers = 4;
constexpr std::int64_t kShortestDelay = 25, kLongestSearch = 250, kSweepPeriod = 250;  // milliseconds

// More than a day is cut to a day. This also keeps now + expiresIn, and up to 1000 retries times
// the delay, far from overflow.
std::int64_t Duration(const Call& call, std::string_view key) {
    return std::min(call.Number(key, 0, std::numeric_limits<std::int64_t>::max()), kDay);
}

bool Contains(std::span<const Value> list, const Value& value) { return std::ranges::find(list, value) != list.end(); }

// Exclusion wins over permission, and an empty list of allowed values permits whatever is not
// excluded. With a and b allowed and b excluded, only a passes.
bool MeetsRule(const Value& metadata, const Value& rule) {
    const Value& value = metadata[rule["parameter"].AsString()];
    const std::span<const Value> allowed = rule["allowedValues"].Items();
    return !Contains(rule["excludedValues"].Items(), value) && (allowed.empty() || Contains(allowed, value));
}

std::span<const Value> RulesOf(const Call& call) {
    const std::span<const Value> rules = call.arguments["metadataFilter"].Items();
    // Each rule counts as one and each of its values as one more, so a rule with three allowed
    // values and one excluded counts 5. This bounds the work per lobby in BestMatch.
    std::size_t size = rules.size();
    for (const Value& rule : rules)
        size += rule["allowedValues"].Items().size() + rule["excludedValues"].Items().size();
    if (size > Matchmaking::kMostRules) RefuseParameter("metadataFilter", "is too long");
    return rules;
}

[[noreturn]] void RefuseUnknownMatch() { throw Refusal(refusals::kNoMatch, "match doesn't exist"); }

}  // namespace

struct Matchmaking::Wish {
    std::vector<std::string> buckets, excluded;
    // Points into the arguments of the call, so a Wish must not outlive it.
    std::span<const Value> rules;
};

Matchmaking::Matchmaking(const Clock& clock, Seats& seats, Routes& routes) : clock_(clock), seats_(seats) {
    using namespace services::endpoints;
    // The path is a copy: first it is registered as it stands, then with "/anon" before its last
    // part, so "/a/b" gives "/a/anon/b". The handlers hold `this`, so this object has to outlive
    // their use.
    const auto forBoth = [&](std::string path, auto method) {
        routes.ForAccounts(path, std::bind_front(method, this));
        routes.ForAnyone(path.insert(path.rfind('/'), "/anon"), std::bind_front(method, this));
    };
    forBoth(Matchmaking_Create::kPath, &Matchmaking::Create);
    forBoth(Matchmaking_Join::kPath, &Matchmaking::Join);
    forBoth(Matchmaking_Leave::kPath, &Matchmaking::Leave);
    routes.ForAnyone(Matchmaking_Find::kPath, std::bind_front(&Matchmaking::Find, this));
    routes.ForAnyone(Matchmaking_GetInfo::kPath, std::bind_front(&Matchmaking::Get, this));
    routes.ForAnyone(Matchmaking_Delete::kPath, std::bind_front(&Matchmaking::Remove, this));
    routes.ForAnyone(Matchmaking_Migrate::kPath, std::bind_front(&Matchmaking::Migrate, this));
}

void Matchmaking::SetRelayAddress(RelayAddress address) {
    // Describe reads the address under the same lock while it answers requests.
    const std::lock_guard lock(mutex_);
    relay_ = std::move(address);
}

Value Matchmaking::Create(const Call& call) {
    const std::string& bucket = call.Text("bucket", Call::kLongestName);
    // Built and checked before the lock is taken, so a bad request does not hold up others.
    Lobby lobby{.creatorNetwork = call.Network(),
                .maxPlayers = static_cast<int>(call.Number("maxPlayers", 1, kMostPlayers)),
                .metadata = call.Object("metadata", kLongestMetadata),
                .expiresAt = call.now + Duration(call, "expiresIn")};
    if (std::ssize(lobby.metadata.Members()) > kMostParameters) RefuseParameter("metadata", "has too many entries");
    for (const auto& [key, value] : lobby.metadata.Members()) {
        // Or a creator could send those who join him to any address.
        const bool namesRelay = util::ToLower(key).starts_with("relay");
        if (namesRelay || !(value.IsString() || value.IsNull())) RefuseParameter("metadata", "has a forbidden entry");
    }

    const auto lock = LockAndSweep();
    // Counts closed lobbies too, as long as they are in the map. Callers on this machine are
    // spared the limit of 32 but not that of 2000.
    const auto ofCaller = std::ranges::count_if(
        lobbies_, [&](const auto& entry) { return entry.second.creatorNetwork == lobby.creatorNetwork; });
    if (lobbies_.size() >= kMostLobbies || (ofCaller >= kMostLobbiesOfNetwork && !call.IsFromThisMachine()))
        throw Refusal(refusals::kLimitReached, "there are too many lobbies");
    // Closed lobbies with players left are still in the map, so their codes are not given out
    // again.
    do lobby.id = RandomCode(kCodeLength);
    while (lobbies_.contains(lobby.id));
    // The seat comes before the lobby is stored: a sweep erases lobbies without players, and if
    // this throws there is nothing to take back.
    const Value answer = TakeSeat(lobby, call);
    // std::move is only a cast, so lobby.id is still whole when it serves as the key. The
    // assignment yields the stored lobby, whose address Offer keeps; that of the local one would
    // dangle.
    Offer(lobbies_[lobby.id] = std::move(lobby), bucket);
    return answer;
}

// Finding nothing is no error: the game then widens its search.
Value Matchmaking::Find(const Call& call) {
    const Wish wish{call.Names("buckets", kMostBuckets), call.Names("excludeMatches", kMostExcluded), RulesOf(call)};
    const std::int64_t retries = call.Number("maxRetries", 0, 1000);
    const std::int64_t delay = std::max(Duration(call, "retryDelay"), kShortestDelay);
    // With 10 retries and a delay of 100, left is min(1000, 250) = 250, then 150, then 50, which
    // is less than the delay: three looks and two sleeps. Without retries there is one look.
    std::int64_t left = std::min(retries * delay, kLongestSearch);
    for (;; left -= delay) {
        {
            // The inner block frees the lock before the sleep, or all other requests would wait as
            // well. The found lobby is used only within it.
            const auto lock = LockAndSweep();
            if (const Lobby* found = BestMatch(wish))
                return Value::Object({{"foundMatch", true}, {"matchID", found->id}});
        }
        if (left < delay) return Value::Object({{"foundMatch", false}, {"matchID", nullptr}});
        std::this_thread::sleep_for(std::chrono::milliseconds(delay));
    }
}

Value Matchmaking::Get(const Call& call) {
    const auto lock = LockAndSweep();
    return Value::Object({{"match", Describe(LobbyOfCode(call), call)}});
}

// The size is the creator's: who joins by code sends 4 whatever the lobby is.
Value Matchmaking::Join(const Call& call) {
    // Held until the seat is taken, so the lobby cannot be closed or erased between the look and
    // the seat.
    const auto lock = LockAndSweep();
    return TakeSeat(LobbyOfCode(call), call);
}

Value Matchmaking::Leave(const Call& call) {
    const std::string& globalID = call.Text("playerGlobalID", Call::kLongestName);
    // Needs no lock here, as it touches neither map. If this was the last player, a later sweep
    // removes the lobby.
    if (!seats_.Leave(call.Name("matchID"), globalID, call))
        throw Refusal(refusals::kNotYours, "you have no such seat");
    return Value::Object({{"leftMatch", true}});
}

Value Matchmaking::Remove(const Call& call) {
    const auto lock = LockAndSweep();
    // The entry stays until its players have gone; it just cannot be found or joined any more.
    Close(OwnLobby(call));
    return Value::Object({{"removed_match", true}});
}

Value Matchmaking::Migrate(const Call& call) {
    const std::string& bucket = call.Name("newBucket");
    const auto lock = LockAndSweep();
    const Lobby& lobby = OwnLobby(call);
    // Both steps happen under one lock, so Find does not see the lobby in two buckets or in none.
    // Moved to the private bucket, it is offered nowhere but can still be joined by its code.
    Withdraw(lobby);
    Offer(lobby, bucket);
    return Value::Object({{"success", true}});
}

// The caller has to keep the result in a variable: the mutex is free again as soon as it is
// destroyed.
std::unique_lock<std::mutex> Matchmaking::LockAndSweep() {
    std::unique_lock lock(mutex_);
    const std::int64_t now = clock_.Now();
    // abs lets a sweep happen after the clock was set back, instead of none until it has caught
    // up. Between sweeps deserted lobbies remain, so lookups ask for the count themselves.
    if (std::abs(now - lastSweep_) < kSweepPeriod) return lock;
    lastSweep_ = now;
    for (auto next = lobbies_.begin(); next != lobbies_.end();) {
        // Moves on before the erase, which makes the iterator of this entry invalid.
        const auto entry = next++;
        Lobby& lobby = entry->second;
        const bool isDeserted = seats_.Count(lobby.id) == 0;
        // Close goes before the erase because offers_ points to the lobby. One that has expired
        // but still has players is closed and kept.
        if (lobby.isListed && (isDeserted || now >= lobby.expiresAt)) Close(lobby);
        if (isDeserted) lobbies_.erase(entry);
    }
    return lock;
}

// A code lets its holder in, so nobody may try one after the other.
const Matchmaking::Lobby& Matchmaking::LobbyOfCode(const Call& call) {
    // Asked before the lookup, so it does not depend on whether this code is right. Only wrong
    // codes are counted below; closed and deserted lobbies count as wrong too.
    wrongCodes_.Check(call.Network(), call.now);
    const auto lobby = lobbies_.find(call.Name("matchID"));
    if (lobby == lobbies_.end() || !lobby->second.isListed || seats_.Count(lobby->first) == 0) {
        wrongCodes_.Count(call.Network(), call.now);
        RefuseUnknownMatch();
    }
    return lobby->second;
}

// Any connected player may have become the one who starts the match. The refusal is the same whether there is no such
// lobby or it is not the caller's, so it gives nothing away.
Matchmaking::Lobby& Matchmaking::OwnLobby(const Call& call) {
    // The caller must hold the lock, and may use the reference only as long as it does.
    const auto lobby = lobbies_.find(call.Name("matchID"));
    if (lobby == lobbies_.end() || !lobby->second.isListed || !seats_.MayChange(lobby->first, call))
        throw Refusal(refusals::kNotYours, "you are not in that match");
    return lobby->second;
}

// Of the first bucket that has any. Its size does not matter.
const Matchmaking::Lobby* Matchmaking::BestMatch(const Wish& wish) {
    for (auto bucket = wish.buckets.begin(); bucket != wish.buckets.end(); ++bucket) {
        // Skips a name that came earlier in the list: of a, b, a the last is not searched again.
        if (std::find(wish.buckets.begin(), bucket, *bucket) != bucket) continue;
        for (auto [offer, end] = offers_.equal_range(*bucket); offer != end; ++offer) {
            const Lobby& lobby = *offer->second;
            const int players = seats_.Count(lobby.id);
            // Full lobbies stay in offers_ and are passed over here, so one is found again as soon
            // as a player leaves. Zero players means deserted but not yet swept.
            const bool isOpen = players > 0 && players < lobby.maxPlayers;
            if (!isOpen || std::ranges::count(wish.excluded, lobby.id)) continue;
            if (std::ranges::all_of(wish.rules, [&](const Value& rule) { return MeetsRule(lobby.metadata, rule); }))
                return &lobby;
        }
    }
    return nullptr;
}

void Matchmaking::Offer(const Lobby& lobby, const std::string& bucket) {
    if (bucket != kPrivateBucket) offers_.emplace(bucket, &lobby);
}

void Matchmaking::Withdraw(const Lobby& lobby) {
    // Searches by address, since the bucket is not noted in the lobby. It does no harm if there is
    // no offer, as for a private one.
    std::erase_if(offers_, [&](const auto& offer) { return offer.second == &lobby; });
}

void Matchmaking::Close(Lobby& lobby) {
    Withdraw(lobby);
    // From here on LobbyOfCode and OwnLobby treat it as if it did not exist.
    lobby.isListed = false;
    seats_.Begin(lobby.id);
}

Value Matchmaking::TakeSeat(const Lobby& lobby, const Call& call) {
    const std::optional<Seats::Taken> seat = seats_.Take(lobby.id, lobby.maxPlayers, call);
    if (!seat) throw Refusal(refusals::kMatchIsFull, "match is full");
    // Described after the seat is taken, so playerCount includes the newcomer.
    Value answer = Describe(lobby, call);
    answer.Set("playerGlobalID", seat->globalID);
    answer.Set("playerLocalID", seat->number);
    return answer;
}

Value Matchmaking::Describe(const Lobby& lobby, const Call& call) const {
    // A copy, so the relay's entries go into the answer and not into the lobby. If no relay
    // address is set, the caller gets the one at which he reached this server.
    Value metadata = lobby.metadata;
    metadata.Set("relay_server_ip", relay_.ip.empty() ? call.localAddress : relay_.ip);
    metadata.Set("relay_server_port", relay_.port);
    metadata.Set("relay_server_protocol", "tcp");
    return Value::Object({{"matchID", lobby.id},
                          {"matchName", lobby.id},
                          {"playerCount", seats_.Count(lobby.id)},
                          {"maxPlayers", lobby.maxPlayers},
                          {"metadata", metadata}});
}

}  // namespace host
