#include "host/Matchmaking.h"

#include <algorithm>
#include <limits>

#include "host/Clock.h"
#include "services/Hashes.h"
#include "services/endpoints/Endpoints.h"
#include "util/TextFormat.h"

namespace host {
namespace {

using json::Value;

constexpr std::size_t kMostLobbies = 2000, kLongestMetadata = 8192, kLongestList = 64, kCodeLength = 6;
constexpr int kMostLobbiesOfAddress = 32, kMostPlayers = 4;
constexpr std::int64_t kTimeToReachRelay = 2 * kMinute, kTimeToComeBack = kMinute;
constexpr std::int64_t kLongestSearch = 250, kSweepPeriod = 250;  // milliseconds

std::int64_t Duration(const Call& call, std::string_view key) {
    return std::min(call.Number(key, 0, std::numeric_limits<std::int64_t>::max()), kDay);
}

bool Contains(std::span<const Value> list, const Value& value) { return std::ranges::find(list, value) != list.end(); }

bool MeetsRule(const Value& metadata, const Value& rule) {
    const Value& value = metadata[rule["parameter"].AsString()];
    const std::span<const Value> allowed = rule["allowedValues"].Items();
    return !Contains(rule["excludedValues"].Items(), value) && (allowed.empty() || Contains(allowed, value));
}

void CheckRules(std::span<const Value> rules) {
    std::size_t size = rules.size();
    for (const Value& rule : rules)
        size += rule["allowedValues"].Items().size() + rule["excludedValues"].Items().size();
    if (size > 4 * kLongestList) RefuseParameter("metadataFilter", "is too long");
}

[[noreturn]] void RefuseUnknownMatch() { throw Refusal(refusals::kNoMatch, "match doesn't exist"); }

}  // namespace

Matchmaking::Matchmaking(const Clock& clock, Routes& routes) : clock_(clock) {
    using namespace services::endpoints;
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
    const std::lock_guard lock(mutex_);
    relay_ = std::move(address);
}

bool Matchmaking::ConnectSeat(const std::string& matchID, int number, const std::string& globalID) {
    const auto lock = LockAndSweep();
    Seat* seat = FindSeat(matchID, globalID);
    if (!seat || seat->number != number) return false;
    seat->hasReachedRelay = seat->isConnected = true;
    return true;
}

void Matchmaking::DisconnectSeat(const std::string& matchID, const std::string& globalID) {
    const auto lock = LockAndSweep();
    if (Seat* seat = FindSeat(matchID, globalID)) {
        seat->isConnected = false;
        seat->freedAt = clock_.Now() + kTimeToComeBack;
    }
}

Value Matchmaking::Create(const Call& call) {
    Lobby lobby{.bucket = call.Text("bucket", Call::kLongestName),
                .creatorAddress = call.peerAddress,
                .maxPlayers = static_cast<int>(call.Number("maxPlayers", 1, kMostPlayers)),
                .metadata = call.Object("metadata", kLongestMetadata),
                .createdAt = call.now,
                .expiresAt = call.now + Duration(call, "expiresIn")};
    for (const auto& [key, value] : lobby.metadata.Members()) {
        // Or a creator could send those who join him to any address.
        const bool namesRelay = util::ToLower(key).starts_with("relay");
        if (namesRelay || !(value.IsString() || value.IsNull())) RefuseParameter("metadata", "has a forbidden entry");
    }

    const auto lock = LockAndSweep();
    const auto ofCaller = std::ranges::count_if(
        lobbies_, [&](const auto& entry) { return entry.second.creatorAddress == call.peerAddress; });
    if (lobbies_.size() >= kMostLobbies || (ofCaller >= kMostLobbiesOfAddress && !call.IsFromThisMachine()))
        throw Refusal(refusals::kLimitReached, "there are too many lobbies");
    do lobby.id = RandomCode(kCodeLength);
    while (lobbies_.contains(lobby.id));
    lobbyOpened_.notify_all();
    return TakeSeat(lobbies_[lobby.id] = lobby, call, kTimeToReachRelay);
}

// Finding nothing is no error: the game then widens its search.
Value Matchmaking::Find(const Call& call) {
    CheckRules(call.arguments["metadataFilter"].Items());
    const std::int64_t patience =
        std::min(call.Number("maxRetries", 0, 1000) * Duration(call, "retryDelay"), kLongestSearch);
    auto lock = LockAndSweep();
    const Lobby* found = nullptr;
    lobbyOpened_.wait_for(lock, std::chrono::milliseconds(patience), [&] { return found = BestMatch(call); });
    return Value::Object({{"foundMatch", found != nullptr}, {"matchID", found ? Value(found->id) : Value()}});
}

Value Matchmaking::Get(const Call& call) {
    const auto lock = LockAndSweep();
    return Value::Object({{"match", Describe(ListedLobby(call), call)}});
}

// The size is the creator's: who joins by code sends 4 whatever the lobby is.
Value Matchmaking::Join(const Call& call) {
    const std::int64_t keptFor = std::min(Duration(call, "leaveMatchIn"), 5 * kTimeToReachRelay);
    const auto lock = LockAndSweep();
    Lobby& lobby = ListedLobby(call);
    if (lobby.IsFull()) throw Refusal(refusals::kMatchIsFull, "match is full");
    return TakeSeat(lobby, call, keptFor);
}

// The id of a seat is known only to its player. One who gave up while joining has none, and frees his newest.
Value Matchmaking::Leave(const Call& call) {
    const std::string& globalID = call.Text("playerGlobalID", Call::kLongestName);
    const auto lock = LockAndSweep();
    const auto lobby = lobbies_.find(call.Name("matchID"));
    if (lobby == lobbies_.end()) RefuseUnknownMatch();
    std::vector<Seat>& seats = lobby->second.seats;
    const auto seat = std::find_if(seats.rbegin(), seats.rend(), [&](const Seat& seat) {
        if (globalID.empty()) return seat.IsOf(call) && !seat.hasReachedRelay;
        return services::SecretsAreEqual(seat.globalID, globalID);
    });
    if (seat == seats.rend()) throw Refusal(refusals::kNotYours, "you have no such seat");
    seats.erase(std::prev(seat.base()));
    if (seats.empty()) lobbies_.erase(lobby);
    return Value::Object({{"leftMatch", true}});
}

Value Matchmaking::Remove(const Call& call) {
    const auto lock = LockAndSweep();
    OwnLobby(call).isListed = false;
    return Value::Object({{"removed_match", true}});
}

Value Matchmaking::Migrate(const Call& call) {
    const auto lock = LockAndSweep();
    OwnLobby(call).bucket = call.Name("newBucket");
    lobbyOpened_.notify_all();
    return Value::Object({{"success", true}});
}

std::unique_lock<std::mutex> Matchmaking::LockAndSweep() {
    std::unique_lock lock(mutex_);
    const std::int64_t now = clock_.Now();
    if (std::abs(now - lastSweep_) < kSweepPeriod) return lock;
    lastSweep_ = now;
    const auto isFree = [&](const Seat& seat) { return !seat.isConnected && now >= seat.freedAt; };
    for (auto& [id, lobby] : lobbies_) {
        lobby.isListed &= now < lobby.expiresAt;
        // Nobody can take a seat of a match that has begun, so all are kept as long as any is.
        if (lobby.isListed || std::ranges::all_of(lobby.seats, isFree)) std::erase_if(lobby.seats, isFree);
    }
    std::erase_if(lobbies_, [](const auto& entry) { return entry.second.seats.empty(); });
    return lock;
}

Matchmaking::Lobby& Matchmaking::ListedLobby(const Call& call) {
    const auto lobby = lobbies_.find(call.Name("matchID"));
    if (lobby == lobbies_.end() || !lobby->second.isListed) RefuseUnknownMatch();
    return lobby->second;
}

// Any of its players may have become the one who starts the match.
Matchmaking::Lobby& Matchmaking::OwnLobby(const Call& call) {
    Lobby& lobby = ListedLobby(call);
    if (std::ranges::none_of(lobby.seats, [&](const Seat& seat) { return seat.IsOf(call); }))
        throw Refusal(refusals::kNotYours, "you have no seat in that match");
    return lobby;
}

// Of the first bucket that has any, the lobby that has waited longest. Its size does not matter.
const Matchmaking::Lobby* Matchmaking::BestMatch(const Call& call) const {
    const std::vector<std::string> excluded = call.Names("excludeMatches", kLongestList);
    const std::span<const Value> rules = call.arguments["metadataFilter"].Items();
    for (const std::string& bucket : call.Names("buckets", kLongestList)) {
        const Lobby* best = nullptr;
        for (const auto& [id, lobby] : lobbies_) {
            if (!lobby.isListed || lobby.bucket != bucket || lobby.IsFull() || std::ranges::count(excluded, id))
                continue;
            if (best && best->createdAt <= lobby.createdAt) continue;
            if (std::ranges::all_of(rules, [&](const Value& rule) { return MeetsRule(lobby.metadata, rule); }))
                best = &lobby;
        }
        if (best) return best;
    }
    return nullptr;
}

Matchmaking::Seat* Matchmaking::FindSeat(const std::string& matchID, const std::string& globalID) {
    const auto lobby = lobbies_.find(matchID);
    if (lobby == lobbies_.end()) return nullptr;
    for (Seat& seat : lobby->second.seats) {
        if (services::SecretsAreEqual(seat.globalID, globalID)) return &seat;
    }
    return nullptr;
}

// The lowest that is free, so the creator's is 1.
Value Matchmaking::TakeSeat(Lobby& lobby, const Call& call, std::int64_t keptFor) {
    int number = 1;
    while (std::ranges::count(lobby.seats, number, &Seat::number)) ++number;
    lobby.seats.push_back({number, RandomHex(16), call.account, call.peerAddress, call.now + keptFor});
    Value answer = Describe(lobby, call);
    answer.Set("playerGlobalID", lobby.seats.back().globalID);
    answer.Set("playerLocalID", number);
    return answer;
}

Value Matchmaking::Describe(const Lobby& lobby, const Call& call) const {
    Value metadata = lobby.metadata;
    metadata.Set("relay_server_ip", relay_.ip.empty() ? call.localAddress : relay_.ip);
    metadata.Set("relay_server_port", relay_.port);
    metadata.Set("relay_server_protocol", "tcp");
    return Value::Object({{"matchID", lobby.id},
                          {"matchName", lobby.id},
                          {"playerCount", lobby.seats.size()},
                          {"maxPlayers", lobby.maxPlayers},
                          {"metadata", metadata}});
}

}  // namespace host
