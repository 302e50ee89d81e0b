#include "app/menus/RankProgress.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "models/game/GameModel.h"
#include "player/profile/ProfileModel.h"

namespace app {

// Not below none: an older version may have asked less for that rank.
RankProgress RankProgress::Of(const player::ProfileModel& profile) {
    const int rank = std::max(profile.Rank(), 0);
    if (rank >= GameData().rankInfo.Length()) return {GetText("Max Level"), 1};
    const player::RankSpan way = player::RankSpan::Of(rank, GameData());
    const double earned = std::max(std::trunc(profile.xp - way.begin), 0.0), needed = way.end - way.begin;
    return {fmt::format("{:.0f}/{:.0f}", earned, needed),
            needed > 0 ? static_cast<float>(std::min(earned / needed, 1.0)) : 1};
}

}  // namespace app
