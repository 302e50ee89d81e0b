#pragma once

#include <string>

#include "app/Names.h"

namespace app {

// How far a profile is on the way to its next rank.
struct RankProgress {
    std::string text;  // "120/500"
    float share;       // of a bar

    static RankProgress Of(const player::ProfileModel& profile);
};

}  // namespace app
