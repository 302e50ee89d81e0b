/*
 * Translates between race results and what the host's leaderboard stores: a time becomes a score,
 * a rank becomes a prize tier, and a player's name, rank and badge counts become one line of
 * comma-separated text. MetadataOf writes that line and Racer::FromMetadata reads it back, so the
 * two must keep the same fields in the same order. Both ways of making a Racer end in BestBadges,
 * which picks the kinds to show.
 */
#include "app/live/RaceScores.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <array>

#include "services/endpoints/Records.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace app::races {
namespace {

using player::RaceBadgeType;

constexpr int kBadgeKinds = 8, kBadgesShown = 3, kPodiumPlaces = 3, kFieldsBeforeBadges = 2;
using BadgeCounts = std::array<int, kBadgeKinds>;
// Indexed by tier. The first three are decided by rank alone, and the rest must rise, because
// TierOfRank takes the first limit that fits.
constexpr std::array<int, kBadgeKinds> kPercentOfTier = {0, 0, 0, 1, 10, 25, 50, 75};

BadgeCounts CountsOf(const MedalData& medals) {
    BadgeCounts counts{};
    for (int kind = 0; kind < kBadgeKinds; ++kind) {
        if (const double* count = medals.Find(kind)) counts[kind] = util::TruncToInt(*count);
    }
    return counts;
}

// The first kind after that one of which there are any; kBadgeKinds when none is left.
int GetNextHighestBadge(const BadgeCounts& counts, int after) {
    // Starting with -1 looks at kind 0 too. Lower kinds are the better ones, so counting up goes
    // from best to worst.
    int kind = after + 1;
    while (kind < kBadgeKinds && counts[kind] == 0) ++kind;
    return kind;
}

// A count below 0 takes up a place without being shown.
std::vector<BadgeCount> BestBadges(const BadgeCounts& counts) {
    std::vector<BadgeCount> best;
    int kind = GetNextHighestBadge(counts, -1);
    for (int place = 0; place < kBadgesShown && kind < kBadgeKinds; ++place) {
        if (counts[kind] > 0) best.push_back({RaceBadgeType(kind), counts[kind]});
        kind = GetNextHighestBadge(counts, kind);
    }
    return best;
}

}  // namespace

std::string LeaderboardId(util::Text raceEventID) { return fmt::format("Race_{}", raceEventID.View()); }

// 90.5 seconds are 90500 milliseconds and give 999909499; a faster time gives a higher score.
int ScoreOfTime(float seconds) { return MAX_SCORE_TO_DEDUCT_FROM - util::TruncToInt(seconds * 1000); }

std::string TimeTextOfScore(int score) {
    // The clamp keeps a score from outside the range from giving a negative time or overflowing
    // the subtraction.
    return util::ToRaceTimeDisplay(MAX_SCORE_TO_DEDUCT_FROM - std::clamp(score, 0, MAX_SCORE_TO_DEDUCT_FROM));
}

bool IsRanked(const services::RankModel& standing) { return standing.rank >= 0 && standing.score >= 1; }

std::optional<RaceBadgeType> PodiumTierOfRank(int rank) {
    if (rank < 0 || rank >= kPodiumPlaces) return std::nullopt;
    return RaceBadgeType(rank);
}

std::optional<RaceBadgeType> TierOfRank(int rank, int total) {
    // Without a total there is no percentage to work out, so just the first three ranks can have a
    // tier then.
    if (rank < kPodiumPlaces || total <= 0) return PodiumTierOfRank(rank);
    const float percent = static_cast<float>(rank) / static_cast<float>(total) * 100;
    for (int tier = kPodiumPlaces; tier < kBadgeKinds; ++tier) {
        // Rank 12 of 200 is 6 percent: above the limit of 1, within that of 10, so tier 4. Rank 80
        // of 100 is above 75 and gets none.
        if (percent <= static_cast<float>(kPercentOfTier[tier])) return RaceBadgeType(tier);
    }
    return std::nullopt;
}

int PercentOfTier(RaceBadgeType tier) { return kPercentOfTier.at(static_cast<int>(tier)); }

Racer Racer::FromMetadata(std::string_view metadata) {
    const std::vector<util::Text> fields = util::CommaSeperatedListToStringArray(metadata);
    Racer racer;
    racer.name = metadata.substr(0, metadata.find(','));  // whose blanks the fields have lost
    // Exactly ten fields are expected. A name with a comma in it makes eleven, and the racer is
    // then shown without badges and with the name up to its first comma.
    if (fields.size() != kFieldsBeforeBadges + kBadgeKinds) return racer;

    BadgeCounts counts{};
    for (int kind = 0; kind < kBadgeKinds; ++kind)
        counts[kind] = util::ParseNumber<int>(fields[kFieldsBeforeBadges + kind].View()).value_or(0);
    // In "Ann,12,0,0,1,0,0,0,0,4" kind 2 counts 1 and kind 7 counts 4, so those two are shown, in
    // that order.
    racer.badges = BestBadges(counts);
    return racer;
}

Racer Racer::FromProfile(std::string name, const MedalData& medals) {
    return {std::move(name), BestBadges(CountsOf(medals))};
}

std::string MetadataOf(std::string_view displayName, int rank, const MedalData& medals) {
    return fmt::format("{},{},{}", displayName, rank, fmt::join(CountsOf(medals), ","));
}

}  // namespace app::races
