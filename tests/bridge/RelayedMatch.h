/*
 * Runs one networked match per player and checks that they all compute the same game. Begin starts
 * the sessions and loads the matches; from then on each session update calls RunFrame, which turns
 * frame time into ticks, and Tick files a fingerprint at steps divisible by 20. The first match to
 * reach a step sets the value that later ones must equal. Differences are only gathered on the way
 * and fail the test in TearDown, so a test that wants a divergence can clear the list first.
 */
#pragma once

#include <fmt/core.h>
#include <gmock/gmock.h>

#include "TestGame.h"
#include "bridge/FrameTicks.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "coop/Table.h"
#include "player/settings/SkuSettings.h"
#include "util/CapturedLog.h"

namespace bridge {

using Networked = NetworkedVistaToSimulation;

// Real sessions over the real relay, each with its bridge. Their matches must be equal all along.
struct RelayedMatch : testing::Test, coop::Table {
    void TearDown() override {
        EXPECT_THAT(disagreements, testing::IsEmpty());
        EXPECT_GT(comparisons, 10);
        if (areAllHonest) {
            EXPECT_EQ(log.CountOf("is dropped") + log.CountOf("may not send"), 0);
            EXPECT_EQ(log.CountOf("out of sync"), expectedMismatches);
        }
        for (const CapturedLog::Entry& entry : log.Entries()) {
            if (HasFailure() && entry.level < LogLevel::Error && !entry.message.starts_with("hash"))
                fmt::print("{}\n", entry.message);
        }
    }

    void UseShippedSettings(coop::TestPlayer& player) {
        player.context.sku.Use(services::ReadPublishedSettings(host.Settings(), PROGRAM_FOLDER "/www"));
    }

    void Load(int player) {
        const Ref<GameModel> game = TestGame();
        game->cash = 100'000;
        game->startingHealth = game->maxHealth = 1'000'000;
        const auto& variables = P(player).context.sku.Instance()->settings.coop.networkVariables;
        auto& peer = peers[player] =
            std::make_unique<Networked>(*game, Networked::kSeed, TestSetup(), *P(player).session, variables);
        peer->DistributeInventoryForPlayers();
        peer->ApplyExtraNotInSimModelSettings();
        P(player)->SetNvts(*peer);
        // The callback keeps a reference to the slot in the map, which stays valid while more
        // players are loaded, because std::map does not move its elements.
        P(player).afterUpdate.Add([this, &peer] {
            if (peer) RunFrame(*peer);
        });
    }
    void Begin(int count) {
        Start(count);
        for (int player = 1; player <= count; ++player) Load(player);
        loop.RunFor(21);  // the watchdogs have settled
    }

    void RunFrame(Networked& peer) {
        // A player without an entry reads as 0 and is raised to 1, a frame of 1/60 s; an entry of
        // 3 would give 3/60 = 0.05 s.
        const float length = static_cast<float>(Max(frameLengths[peer.Self().id], 1));
        float& due = ticksDue[peer.Self().id];
        const int ticks = TakeTicks(due, peer.speed.TimeScale(), length / 60);
        peer.Update(length / 60);
        for (int i = 0; i < ticks; ++i) Tick(peer);
    }
    void Tick(Networked& peer) {
        const int before = peer.GetTime();
        peer.Simulate();
        // A held match can stand at a multiple of 20 for many frames. Without the first check it
        // would be compared with itself again and again.
        if (peer.GetTime() == before || peer.GetTime() % 20 != 0) return;
        const std::uint64_t own = peer.Fingerprint();
        const auto [first, isNew] = fingerprints.emplace(std::pair(peer.GetGeneration(), peer.GetTime()), own);
        comparisons += !isNew;
        if (first->second != own) disagreements.push_back(peer.GetTime());
    }
    void ExpectToGoOn(const std::vector<int>& players) {
        // The first player with a match sets the goal, 300 steps on from his own, and the others
        // must reach that same step.
        int goal = 0;
        for (const int player : players) {
            if (!peers[player]) continue;  // he has a session, but no match
            if (goal == 0) goal = peers[player]->GetTime() + 300;
            EXPECT_TRUE(loop.RunUntil([&] { return peers[player]->GetTime() >= goal; })) << player;
            EXPECT_EQ(P(player).Roster(), players);
            EXPECT_EQ(peers[player]->Peers().Count(), std::ssize(players));
            EXPECT_TRUE(peers[player]->IsPlayerInGame());
        }
    }

    CapturedLog log;
    std::map<int, std::unique_ptr<Networked>> peers;
    std::map<std::pair<int, int>, std::uint64_t> fingerprints;  // by generation and step
    std::map<int, float> ticksDue;
    std::map<int, int> frameLengths;  // of slow machines, in sixtieths of a second
    std::vector<int> disagreements;
    int comparisons = 0, expectedMismatches = 0;
    bool areAllHonest = true;
};

}  // namespace bridge
