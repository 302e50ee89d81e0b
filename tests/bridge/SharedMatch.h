/*
 * Runs several networked matches side by side in one process over a loopback network, so that
 * tests can see whether the peers stay in step. Load builds one peer and wires the events that
 * keep its match going; each Frame first advances the network, then every loaded peer that has
 * neither left nor been frozen. RunFrame turns frame time into simulation ticks, and at every 20th
 * step compares the peer's fingerprint with the first one recorded for that generation and step,
 * so disagreements fill up while frames run.
 */
#pragma once

#include <map>

#include "TestGame.h"
#include "bridge/FrameTicks.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "coop/Loopback.h"
#include "simulation/match/Simulation.h"

namespace bridge {

// Peers in one process, each run as the game runs it: frames, automatic rounds, defeat and continuing.
class SharedMatch {
public:
    using Peer = NetworkedVistaToSimulation;
    static constexpr float kFrame = 1.0f / 60;

    // A player for each lag, in milliseconds. Nobody has loaded the match yet.
    explicit SharedMatch(const std::vector<int>& lags) : network(Members(lags)) {}

    Peer& Load(int player, const player::NetworkVariables& variables = {}, MatchSetup setup = TestSetup()) {
        const Ref<GameModel> game = TestGame();
        // Read at loading, so a test that wants another sum must set cash before Load or Begin.
        game->cash = cash;
        Seat& seat = seats_[player];
        seat.peer = std::make_unique<Peer>(*game, Peer::kSeed, std::move(setup), network.Of(player), variables);
        Peer& peer = *seat.peer;
        peer.DistributeInventoryForPlayers();
        peer.ApplyExtraNotInSimModelSettings();
        network.Of(player).PlayerDisconnectedEvent.Add<&Peer::Boot>(&peer);
        peer.OnRoundSave.Add([&peer](int, int) { peer.AutoStartRound(); });
        peer.OnLoose.Add([&peer] {
            peer.matchLost = true;
            peer.OnDefeat();
        });
        peer.OnContinue.Add([&peer](int) {
            peer.matchLost = false;
            peer.ResetRound();
            peer.ResetAbilityCooldowns(true);
            peer.ResetHealth();
            peer.DestroyAllProjectiles(false);
        });
        return peer;
    }
    // All of them, and on until each has joined.
    void Begin(const player::NetworkVariables& variables = {}) {
        for (const PlayerInfo& player : network.Of(1).Players()) Load(player.playerNumber, variables);
        Run(3);
    }

    Peer& operator[](int player) { return *seats_.at(player).peer; }
    // False for a player who was never loaded as well as for one whose connection has been
    // disposed.
    bool IsPlaying(int player) { return seats_.contains(player) && !network.Of(player).IsDisposed(); }
    void Freeze(int player, bool isFrozen) { seats_.at(player).isFrozen = isFrozen; }
    void LimitTicks(int player, float perFrame) { seats_.at(player).mostTicks = perFrame; }

    // On every peer at the same step of this generation, also on one who comes to it much later.
    void TakeAllLivesSoon() {
        const Peer& first =
            *std::ranges::find_if(seats_, [&](auto& seat) { return IsPlaying(seat.first); })->second.peer;
        // A peer acts only when its own time equals this step, so the 100 steps of lead must
        // exceed what any other peer is ahead.
        lastLifeGoesAt = first.GetTime() + 100;
        generationOfDefeat_ = first.GetGeneration();
    }
    int lastLifeGoesAt = -1;

    void Frame() {
        network.Advance(kFrame);
        for (auto& [player, seat] : seats_)
            if (IsPlaying(player) && !seat.isFrozen) RunFrame(seat);
    }
    void Run(float seconds) {
        for (int frames = SecondsTimes60(seconds); frames > 0; --frames) Frame();
    }

    // Where two peers had different fingerprints: generation and step. Looked at in every 20th step.
    using Moment = std::pair<int, int>;
    // Holds one entry for each peer that differs from the first to arrive: if that first one is
    // the odd one out of three, the moment appears twice.
    std::vector<Moment> disagreements;
    int comparisons = 0;
    bool compares = true;

    // Declared before seats_, so the peers, which were built with its players, are destroyed
    // first.
    coop::Loopback network;
    float cash = 100'000;

private:
    struct Seat {
        std::unique_ptr<Peer> peer;
        float ticksDue = 0;
        float mostTicks = 3;
        bool isFrozen = false;
    };

    static std::vector<coop::Loopback::Member> Members(const std::vector<int>& lags) {
        std::vector<coop::Loopback::Member> members;
        for (const int lag : lags)
            members.push_back({{.playerNumber = static_cast<int>(members.size()) + 1, .hero = "Ferrin"},
                               TimeSpan::FromMilliseconds(lag)});
        return members;
    }

    void RunFrame(Seat& seat) {
        Peer& peer = *seat.peer;
        peer.speed.timeScaleWithoutNetwork = peer.speed.fastForward && peer.AreRoundsActive() ? 3 : 1;
        // The fraction left over stays in ticksDue, so a cap of 0.5 gives a tick in about every
        // second frame.
        int ticks = TakeTicks(seat.ticksDue, Min(peer.speed.TimeScale(), seat.mostTicks), kFrame);
        peer.Update(kFrame);
        for (; ticks > 0; --ticks) {
            // Simulate can return without advancing the step. Such a tick must not be compared, or
            // a waiting peer would be checked against its own fingerprint.
            const int before = peer.GetTime();
            peer.Simulate();
            if (peer.GetTime() == before) continue;
            if (peer.GetTime() == lastLifeGoesAt && peer.GetGeneration() == generationOfDefeat_)
                Inside(peer).SetHealth(0);
            if (compares && peer.GetTime() % 20 == 0) Compare(peer);
        }
        if (peer.GetHealth() <= 0) peer.Loose();
    }

    void Compare(const Peer& peer) {
        const Moment now{peer.GetGeneration(), peer.GetTime()};
        const std::uint64_t own = peer.Fingerprint();
        // emplace keeps an existing entry, so the first peer at a moment sets the reference and
        // only later ones count as comparisons.
        const auto [first, isNew] = fingerprints_.emplace(now, own);
        comparisons += !isNew;
        if (first->second != own) disagreements.push_back(now);
    }

    std::map<int, Seat> seats_;
    int generationOfDefeat_ = 0;
    std::map<Moment, std::uint64_t> fingerprints_;
};

}  // namespace bridge
