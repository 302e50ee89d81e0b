// Many matches on one relay, on the loopback. Run it in the project's folder.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <algorithm>

#include "host/RawPeer.h"
#include "host/Siege.h"
#include "host/TestHost.h"

namespace {

using Clock = std::chrono::steady_clock;
using namespace services::relay;

constexpr int kMatches = 250, kPeers = 4, kMessagesPerSecond = 11, kSeconds = 5;  // sign-offs, cursors and actions

enum Trouble { kNone, kDeafPeers, kSiege };

// Guests search on 16 connections, as dearly as they may, and connect to the relay and drop all the time.
void Besiege(host::Siege& siege, const services::Authority& guest, int relayPort) {
    namespace dear = host::dear_search;
    using host::Matchmaking;
    host::RawCaller creator(guest);
    json::Value seat;
    for (int i = 0; i < dear::kLobbies; ++i)
        seat = json::Parse(creator.Call("/matchmaking/anon/create", dear::Lobby(Matchmaking::kMostParameters)));
    const std::string search = dear::Search(Matchmaking::kMostBuckets, Matchmaking::kMostRules / 2);
    siege.Begin(16, guest,
                [search](host::RawCaller& caller) { return !caller.Call("/matchmaking/find", search).empty(); });
    siege.Begin(2, guest, [seat, relayPort](host::RawCaller&) {
        host::RawPeer peer(relayPort);
        peer.Send(JoinMessage{1, seat["matchID"].AsString(), seat["playerGlobalID"].AsString()});
        peer.Close();
        return true;
    });
}

// With deaf peers the last of every match reads nothing, and that of the first has megabytes waiting in the relay.
void RelayOfManyMatches(benchmark::State& state) {
    RaiseDescriptorLimit();
    const bool hasDeafPeers = state.range(0) == kDeafPeers;

    async::Loop loop({.virtualClock = true});
    host::TestHost host({.relayLimits{.burstOfSeat = 64 << 20}});  // for the megabytes
    services::Context device(host.Settings());
    services::Api api(device);
    std::vector<services::LobbyModel> seats;
    for (int i = 0; i < kMatches * kPeers; ++i) {
        seats.push_back(loop.Await(i % kPeers == 0
                                       ? api.Matchmaking.Create.Call("private", kPeers, std::chrono::hours(1))
                                       : api.Matchmaking.Join.Call(seats.back().ID, kPeers)));
    }
    std::vector<host::RawPeer> peers;
    for (const services::LobbyModel& seat : seats) {
        peers.emplace_back(host->relay.Port()).Send(JoinMessage{seat.PlayerLocalID, seat.ID, seat.PlayerGlobalID});
        peers.back().Sync();
    }
    for (host::RawPeer& peer : peers) peer.Sync();
    const auto isDeaf = [&](int peer) { return hasDeafPeers && peer % kPeers == kPeers - 1; };
    if (hasDeafPeers) {
        constexpr int kBacklog = 7 << 20, kPiece = 32'000;
        for (int sent = 0; sent < kBacklog; sent += kPiece)
            peers[0].Send(PeerTargetedMessage{kPeers, {KAVU_MESSAGE_CODE, std::string(kPiece, 1)}});
        peers[0].Sync();
    }

    host::Siege siege;
    if (state.range(0) == kSiege) Besiege(siege, api.MasterAuthority(), host->relay.Port());

    // From sending until the last of the three others has read it. One message is on its way at a time.
    std::vector<double> milliseconds;
    for (auto _ : state) {
        const Clock::time_point start = Clock::now();
        constexpr int kRate = kMatches * kPeers * kMessagesPerSecond;
        for (int i = 0; i < kRate * kSeconds; ++i) {
            std::this_thread::sleep_until(start + std::chrono::microseconds(1'000'000LL * i / kRate));
            const int sender = i % std::ssize(peers), first = sender - sender % kPeers;
            const Clock::time_point sent = Clock::now();
            peers[sender].Send({KAVU_MESSAGE_CODE, std::string(40, static_cast<char>(seats[sender].PlayerLocalID))});
            for (int other = first; other < first + kPeers; ++other) {
                if (other != sender && !isDeaf(other)) peers[other].Next();
            }
            milliseconds.push_back(std::chrono::duration<double, std::milli>(Clock::now() - sent).count());
        }
    }
    std::ranges::sort(milliseconds);
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    state.counters["median ms"] = milliseconds[milliseconds.size() / 2];
    state.counters["slowest ms"] = milliseconds.back();
    state.counters["99% ms"] = milliseconds[milliseconds.size() * 99 / 100];
    state.counters["attacks"] = siege.attempts.load();
    state.counters["MB with peers"] = static_cast<double>(usage.ru_maxrss) / 1024;
}
BENCHMARK(RelayOfManyMatches)->ArgName("trouble")->DenseRange(kNone, kSiege)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
