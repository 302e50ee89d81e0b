#include "app/lobby/CalloutManager.h"

#include <algorithm>

#include "simulation/match/AnalyticsGameSessionInfo.h"

namespace app {

using Record = simulation::AnalyticsGameSessionInfo;
using enum PlayerCalloutTypes;

// An award for the one who is best at something, and for some a consolation for the one who is worst.
struct CalloutType {
    PlayerCalloutTypes callout;
    float weight;
    double (*DataToGet)(const Record&);
    double minThresholdValue;
    double exclusionRange = 0;  // by which the best must lead
    PlayerCalloutTypes calloutLow = NotSet;
    float weightCalloutLow = 0;
    bool isAwardedOnEasy = true;

    bool IsAvailable(std::string_view difficulty) const {
        return difficulty == "Medium" || difficulty == "Hard" || (difficulty == "Easy" && isAwardedOnEasy);
    }
};

namespace {

constexpr int CHANCE_TO_ASSIGN_LOW_CALLOUT = 50;

template <auto Member>
double Figure(const Record& record) {
    return record.*Member;
}
template <auto List>
double Count(const Record& record) {
    return (record.*List).size();
}
double Carriers(const Record& record) { return CountCarriersPopped(record); }
double NetGifts(const Record& record) { return record.coopCashSent - record.coopCashRecieved; }

// Their order decides in which order the players draw.
constexpr CalloutType listCalloutTypes[] = {
    {BuildMaster, 0.85f, Count<&Record::towersPlaced>, 10, 5, LessIsMore, 0.84f},
    {PopMaster, 0.75f, Figure<&Record::quorbsPopped>, 0, 5000, PopPacifist, 0.74f},
    {VezadoFinancier, 0.65f, Figure<&Record::ecoEarned>, 10000, 5000, NoMelons4U, 0.64f, false},
    {BossSkillz, 0.55f, Carriers, 10, 9, WhatROZUs, 0.54f, false},
    {PoweredUp, 0.51f, Count<&Record::powersActivated>, 10},
    {InstaWinner, 0.52f, Figure<&Record::instaVezadosUsed>, 10},
    {MostGenerous, 0.5f, NetGifts, 5000},
    {ZozDestroyer, 0.38f, Figure<&Record::zozsPopped>, 10},
    {ViziZapper, 0.37f, Figure<&Record::vizisPopped>, 10},
    {RirBrawler, 0.36f, Figure<&Record::rirsPopped>, 20},
    {MetalMuncher, 0.35f, Figure<&Record::leadPopped>, 500},
    {FiredUp, 0.34f, Figure<&Record::ceramicsPopped>, 500},
    {Fumigator, 0.33f, Figure<&Record::regrowPopped>, 1000},
    {HeadDetective, 0.32f, Figure<&Record::camosPopped>, 1000},
    {Activator, 0.3f, Count<&Record::abilitiesActivated>, 20, 10},
};

struct PlayerData {
    int playerId;
    double value;
};

}  // namespace

int CountCarriersPopped(const Record& record) {
    return record.badsPopped + record.rozusPopped + record.rirsPopped + record.zozsPopped + record.vizisPopped;
}

CalloutManager::CalloutManager(Records records, std::string_view difficulty, int seed) : seededRandom(seed) {
    for (const CalloutType& type : listCalloutTypes) {
        if (type.IsAvailable(difficulty) && !records.empty()) AssignCalloutToPlayer(type, records);
    }
    for (auto& [number, player] : playerCallouts) {
        if (player.callouts.empty()) continue;
        // The lightest of several is never drawn.
        std::ranges::stable_sort(player.callouts, std::greater(), &CalloutData::weight);
        player.assignedCallout = player.callouts[seededRandom.Next(1, std::ssize(player.callouts)) - 1];
    }
    for (auto& [number, player] : playerCallouts) {
        if (player.callouts.empty()) TryAssignLowCallout(player);
    }
}

void CalloutManager::AssignCalloutToPlayer(const CalloutType& type, Records records) {
    std::vector<PlayerData> sorted;
    for (const Record* record : records) sorted.push_back({record->playerId, type.DataToGet(*record)});
    std::ranges::stable_sort(sorted, std::greater(), &PlayerData::value);
    const auto standsOut = [&](const PlayerData& player) {
        return player.value > 0 && std::ranges::count(sorted, player.value, &PlayerData::value) == 1;
    };

    const PlayerData &best = sorted.front(), &worst = sorted.back();
    if (!standsOut(best) || best.value < type.minThresholdValue) return;
    if (sorted.size() > 1 && best.value - sorted[1].value < type.exclusionRange) return;
    playerCallouts[best.playerId].callouts.push_back({type.callout, best.value, type.weight, type.calloutLow});

    if (type.calloutLow == NotSet || sorted.size() == 1 || !standsOut(worst)) return;
    playerCallouts[worst.playerId].calloutsLow.push_back(
        {type.calloutLow, worst.value, type.weightCalloutLow, type.callout});
}

// Only as the other side of an award that somebody really got.
void CalloutManager::TryAssignLowCallout(CoopCalloutPlayerData& player) {
    for (const auto& [number, other] : playerCallouts) {
        const auto low =
            std::ranges::find(player.calloutsLow, other.assignedCallout.pairedCallout, &CalloutData::callout);
        if (low == player.calloutsLow.end() || seededRandom.Next(100) < CHANCE_TO_ASSIGN_LOW_CALLOUT) continue;
        player.assignedCallout = *low;
        return;
    }
}

CalloutData CalloutManager::GetCalloutForPlayer(int playerNumber) const {
    const CoopCalloutPlayerData* player = playerCallouts.Find(playerNumber);
    return player ? player->assignedCallout : CalloutData();
}

}  // namespace app
