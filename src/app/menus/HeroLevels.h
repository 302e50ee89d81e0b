#pragma once

#include <algorithm>
#include <string>

#include "app/Names.h"
#include "bridge/handles/TowerToSimulation.h"

// How a hero's levels are told, on his screens and on his panel in a match.
namespace app {

constexpr int kLastHeroLevel = 20;

inline std::string LevelTitle(int level) { return GetText("Level") + " " + std::to_string(level); }

// The first level is no upgrade: it is the hero himself.
inline std::string LevelDescriptionKey(Text heroId, int level) {
    return std::string(heroId) + (level > 1 ? " Level " + std::to_string(level) : "") + " Description";
}

// How much of the way to the next level is done, from 0 to 1. At the last level it is 1.
inline float ShareOfLevel(const bridge::HeroToSimulation& hero) {
    const float needed = hero.relativeXpForNextLevel();
    return needed == 0 ? 1 : std::clamp(hero.relativeXp() / needed, 0.0f, 1.0f);
}

}  // namespace app
