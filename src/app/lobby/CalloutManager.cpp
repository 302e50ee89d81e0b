/*
 * Gives players of a match an award for what they did best, or a consolation for a low figure. The
 * constructor does all the work in three passes: each type of award available at the difficulty
 * looks for one clear leader and perhaps a clear last, then each player draws one of the awards
 * collected, and finally those left without may get a consolation. The order matters, because the
 * last pass looks at what the others drew. All draws come from one seeded generator, so changing
 * the order of the types or players changes the results for a given seed.
 */
#include "app/lobby/CalloutManager.h"

#include <algorithm>

#include "simulation/match/AnalyticsGameSessionInfo.h"

namespace app {

using Record = simulation::AnalyticsGameSessionInfo;
using enum PlayerCalloutTypes;

static constexpr std::string_view kEveryDifficulty[] = {"Easy", "Medium", "Hard"}, kAboveEasy[] = {"Medium", "Hard"};

// An award for the one who is best at something, and for some a consolation for the one who is worst.
struct CalloutType {
    PlayerCalloutTypes callout;
    // Ranks a player's own awards against each other before the draw; it does not affect who earns
    // them.
    float weight;
    double (*DataToGet)(const Record&);
    // The least the best player needs. Even at 0 the figure must still be above zero, as Ranking
    // demands that separately.
    double minThresholdValue;
    double exclusionRange = 0;  // by which the best must lead
    PlayerCalloutTypes calloutLow = NotSet;
    float weightCalloutLow = 0;
    std::span<const std::string_view> difficultiesAwardedIn = kEveryDifficulty;

    bool IsAvailable(std::string_view difficulty) const {
        // The name must match exactly, so a difficulty that is not in the list gets no award of
        // this type.
        return std::ranges::count(difficultiesAwardedIn, difficulty) > 0;
    }
    bool TestCheckMinThreshold(double value) const { return value >= minThresholdValue; }
};

namespace {

constexpr int CHANCE_TO_ASSIGN_LOW_CALLOUT = 50;

// Makes a plain function out of a member of the record, so that the table below can be built at
// compile time with one signature for every figure.
template <auto Member>
double Figure(const Record& record) {
    return record.*Member;
}
template <auto List>
double Count(const Record& record) {
    return (record.*List).size();
}
double Carriers(const Record& record) { return CountCarriersPopped(record); }
// Below zero for a player who received more than he sent. 6000 sent and 500 received make 5500,
// which is over the 5000 the award asks for.
double NetGifts(const Record& record) { return record.coopCashSent - record.coopCashRecieved; }

// Read the first as: at least 10 towers and 5 more than the second. With 14, 11 and 8 towers
// nobody gets it; with 16, 11 and 8 the first gets BuildMaster and the last may get LessIsMore.
constexpr CalloutType CalloutTowersPlaced{BuildMaster, 0.85f, Count<&Record::towersPlaced>, 10, 5, LessIsMore, 0.84f},
    CalloutPopCount{PopMaster, 0.75f, Figure<&Record::quorbsPopped>, 0, 5000, PopPacifist, 0.74f},
    CalloutEcoEarned{VezadoFinancier, 0.65f, Figure<&Record::ecoEarned>, 10000, 5000, NoMelons4U, 0.64f, kAboveEasy},
    CalloutRozusKilled{BossSkillz, 0.55f, Carriers, 10, 9, WhatROZUs, 0.54f, kAboveEasy},
    CalloutPoweredUp{PoweredUp, 0.51f, Count<&Record::powersActivated>, 10},
    CalloutInstaWinner{InstaWinner, 0.52f, Figure<&Record::instaVezadosUsed>, 10},
    CalloutMostGenerous{MostGenerous, 0.5f, NetGifts, 5000},
    CalloutZozDestroyer{ZozDestroyer, 0.38f, Figure<&Record::zozsPopped>, 10},
    CalloutViziZapper{ViziZapper, 0.37f, Figure<&Record::vizisPopped>, 10},
    CalloutRirBrawler{RirBrawler, 0.36f, Figure<&Record::rirsPopped>, 20},
    CalloutMetalMuncher{MetalMuncher, 0.35f, Figure<&Record::leadPopped>, 500},
    CalloutFiredUp{FiredUp, 0.34f, Figure<&Record::ceramicsPopped>, 500},
    CalloutFumigator{Fumigator, 0.33f, Figure<&Record::regrowPopped>, 1000},
    CalloutHeadDetective{HeadDetective, 0.32f, Figure<&Record::camosPopped>, 1000},
    CalloutActivator{Activator, 0.3f, Count<&Record::abilitiesActivated>, 20, 10};

// Their order decides in which order the players draw.
constexpr CalloutType listCalloutTypes[] = {
    CalloutTowersPlaced, CalloutPopCount,     CalloutEcoEarned,    CalloutRozusKilled,   CalloutPoweredUp,
    CalloutInstaWinner,  CalloutMostGenerous, CalloutZozDestroyer, CalloutViziZapper,    CalloutRirBrawler,
    CalloutMetalMuncher, CalloutFiredUp,      CalloutFumigator,    CalloutHeadDetective, CalloutActivator,
};

struct PlayerData {
    int playerId;
    double value;
};

// The players by one figure, the best first.
class Ranking {
public:
    // There must be at least one record, or the first and last that are read later do not exist;
    // the constructor tests this.
    Ranking(const CalloutType& type, CalloutManager::Records records) {
        for (const Record* record : records) playersSortedData.push_back({record->playerId, type.DataToGet(*record)});
        std::ranges::stable_sort(playersSortedData, std::greater(), &PlayerData::value);
    }

    const PlayerData& HighScoreData() const { return playersSortedData.front(); }
    const PlayerData& LowScoreData() const { return playersSortedData.back(); }
    // Also used for the worst player, so a consolation too needs a figure above zero that nobody
    // shares. A tie at the top leaves the award ungiven.
    bool IsHighScoreValid(const PlayerData& player) const { return player.value > 0 && IsScoreUnique(player); }
    bool TestExclusionRange(double range) const {
        // A player alone has nobody to lead and passes.
        return playersSortedData.size() == 1 || HighScoreData().value - playersSortedData[1].value >= range;
    }
    // With a single player the best is also the worst, and he must not get both sides.
    bool TestCanAssignLowCallout() const { return playersSortedData.size() > 1 && IsHighScoreValid(LowScoreData()); }

private:
    bool IsScoreUnique(const PlayerData& player) const {
        return std::ranges::count(playersSortedData, player.value, &PlayerData::value) == 1;
    }

    std::vector<PlayerData> playersSortedData;
};

}  // namespace

int CountCarriersPopped(const Record& record) {
    return record.badsPopped + record.rozusPopped + record.rirsPopped + record.zozsPopped + record.vizisPopped;
}

CalloutManager::CalloutManager(Records records, std::string_view difficulty, int seed) : seededRandom(seed) {
    for (const CalloutType& type : listCalloutTypes) {
        // Awards the difficulty does not have are skipped before any ranking is made.
        if (type.IsAvailable(difficulty) && !records.empty()) AssignCalloutToPlayer(type, records);
    }
    for (auto& [number, player] : playerCallouts) {
        if (player.callouts.empty()) continue;
        // The lightest of several is never drawn.
        std::ranges::stable_sort(player.callouts, std::greater(), &CalloutData::weight);
        // With weights 0.85, 0.75 and 0.34 the draw falls on one of the first two. A single award
        // is always taken, as index 0.
        player.assignedCallout = player.callouts[seededRandom.Next(1, std::ssize(player.callouts)) - 1];
    }
    // Has to wait until everybody has drawn, since a consolation depends on the award another
    // player ended up with.
    TryAssignLowCallouts();
}

void CalloutManager::AssignCalloutToPlayer(const CalloutType& type, Records records) {
    const Ranking ranking(type, records);
    const PlayerData &best = ranking.HighScoreData(), &worst = ranking.LowScoreData();
    if (!ranking.IsHighScoreValid(best) || !type.TestCheckMinThreshold(best.value)) return;
    if (!ranking.TestExclusionRange(type.exclusionRange)) return;
    // The two sides name each other as their pair, which is how TryAssignLowCallouts later finds
    // the consolation that belongs to an award.
    AddPlayerCalloutData({type.callout, best.value, type.weight, true, type.calloutLow}, best.playerId);
    // Reached only when the best player has earned the award, so the consolation is never
    // collected on its own.
    if (type.calloutLow != NotSet && ranking.TestCanAssignLowCallout())
        AddPlayerCalloutData({type.calloutLow, worst.value, type.weightCalloutLow, false, type.callout},
                             worst.playerId);
}

void CalloutManager::AddPlayerCalloutData(const CalloutData& data, int playerId) {
    // The first award of either kind creates the player's entry. Whoever earns none has no entry
    // and takes no part in the draws.
    CoopCalloutPlayerData& player = playerCallouts[playerId];
    (data.isHighPairedCallout ? player.callouts : player.calloutsLow).push_back(data);
}

// For those who have no other award, and only as the other side of one that somebody really got.
void CalloutManager::TryAssignLowCallouts() {
    for (auto& [number, player] : playerCallouts) {
        for (const auto& [otherNumber, other] : playerCallouts) {
            // Also skips the player himself: if he has an award he is out already, and if not, he
            // is no partner.
            if (player.assignedCallout || player.assignedLowCallout || !other.assignedCallout) continue;
            const auto low =
                std::ranges::find(player.calloutsLow, other.assignedCallout->pairedCallout, &CalloutData::callout);
            // The number is drawn only after a match is found, so pairs that do not match leave
            // the generator untouched. Each match is a separate try at one in two, so a player
            // with two of them ends up with a consolation three times in four.
            if (low != player.calloutsLow.end() && seededRandom.Next(100) >= CHANCE_TO_ASSIGN_LOW_CALLOUT)
                player.assignedLowCallout = *low;
        }
    }
}

CalloutData CalloutManager::GetCalloutForPlayer(int playerNumber) const {
    const CoopCalloutPlayerData* player = playerCallouts.Find(playerNumber);
    if (!player) return {};
    // The two are never both set, because a consolation goes only to a player without an award.
    // With neither, the result is an empty CalloutData, as for an unknown player.
    return player->assignedLowCallout.value_or(player->assignedCallout.value_or(CalloutData()));
}

}  // namespace app
