#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "util/MatchRandom.h"
#include "util/OrderedMap.h"

namespace simulation {
struct AnalyticsGameSessionInfo;
}

namespace app {

enum class PlayerCalloutTypes {
    BuildMaster,
    LessIsMore,
    PopMaster,
    PopPacifist,
    VezadoFinancier,
    NoMelons4U,
    BossSkillz,
    WhatROZUs,
    HeadDetective,
    MetalMuncher,
    Fumigator,
    FiredUp,
    RirBrawler,
    ViziZapper,
    ZozDestroyer,
    MostGenerous,
    Activator,
    PoweredUp,
    InstaWinner,
    ParticipantAward,
    NotSet,
};

struct CalloutData {
    PlayerCalloutTypes callout = PlayerCalloutTypes::ParticipantAward;
    double data = 0;  // the player's figure
    float weight = 1;
    bool isHighPairedCallout = true;                                // also where there is no pair
    PlayerCalloutTypes pairedCallout = PlayerCalloutTypes::NotSet;  // the other side of a pair
};

struct CalloutType;

int CountCarriersPopped(const simulation::AnalyticsGameSessionInfo& record);

// One award for each player of a won match. Every peer works them out by himself, from the same records and seed.
class CalloutManager {
public:
    using Records = std::span<const simulation::AnalyticsGameSessionInfo* const>;

    // Of the players who are still there, by ascending number.
    CalloutManager(Records records, std::string_view difficulty, int seed);
    CalloutData GetCalloutForPlayer(int playerNumber) const;

private:
    struct CoopCalloutPlayerData {
        std::vector<CalloutData> callouts, calloutsLow;  // candidates
        std::optional<CalloutData> assignedCallout, assignedLowCallout;
    };

    void AssignCalloutToPlayer(const CalloutType& type, Records records);
    void AddPlayerCalloutData(const CalloutData& data, int playerId);
    void TryAssignLowCallouts();

    util::OrderedMap<int, CoopCalloutPlayerData> playerCallouts;  // in the order of their first candidates
    util::MatchRandom seededRandom;
};

}  // namespace app
