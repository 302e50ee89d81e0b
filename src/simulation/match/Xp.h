#pragma once

#include "util/OrderedMap.h"
#include "util/Text.h"

namespace simulation {

// Experience earned in the match that the profile has not taken over yet.
struct Xp {
    float account = 0;
    util::OrderedMap<util::Text, float> towers;  // by base tower id

    void AddTowerXp(util::Text tower, float xp) { towers[tower] += xp; }
    Xp Drain() { return std::exchange(*this, Xp()); }
};

}  // namespace simulation
