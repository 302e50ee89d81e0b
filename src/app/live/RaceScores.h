#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "player/loot/LootFrom.h"
#include "util/OrderedMap.h"
#include "util/Text.h"

namespace services {
struct RankModel;
}

// How a race stands on the host's leaderboard. Other players' games read what is written here.
namespace app::races {

// The host ranks the highest score first, so a score is this less the time in milliseconds.
inline constexpr int MAX_SCORE_TO_DEDUCT_FROM = 999'999'999;

std::string LeaderboardId(util::Text raceEventID);
int ScoreOfTime(float seconds);
constexpr bool IsValidScore(int score) { return score > 0 && score < MAX_SCORE_TO_DEDUCT_FROM; }
std::string TimeTextOfScore(int score);
bool IsRanked(const services::RankModel& standing);

// The prize tier of a rank that counts from 0. Each tier has its badge, and they are in the same order.
std::optional<player::RaceBadgeType> TierOfRank(int rank, int total);
std::optional<player::RaceBadgeType> PodiumTierOfRank(int rank);  // of the first three places alone
int PercentOfTier(player::RaceBadgeType tier);                    // 0 for the first three places

using MedalData = util::OrderedMap<int, double>;  // counts by RaceBadgeType, as in the profile

struct BadgeCount {
    player::RaceBadgeType kind;
    int count;
    bool operator==(const BadgeCount&) const = default;
};

// What a row of the board tells about a player.
struct Racer {
    std::string name;
    std::vector<BadgeCount> badges;  // his best three kinds

    // Any text gives one: it is another player's.
    static Racer FromMetadata(std::string_view metadata);
    static Racer FromProfile(std::string name, const MedalData& medals);
};

// "Ann,12,0,0,1,0,0,0,0,4": name, rank, and the count of each badge.
std::string MetadataOf(std::string_view displayName, int rank, const MedalData& medals);

}  // namespace app::races
