#pragma once

#include <string>
#include <vector>

#include "headless/LoadedGame.h"
#include "headless/MatchMap.h"
#include "headless/MatchPlay.h"

namespace headless {

// What the arguments of a program ask for, loaded and ready to play.
struct MatchRequest {
    std::unique_ptr<LoadedGame> game;
    std::unique_ptr<MatchMap> map;
    MatchSettings settings;
    MatchScript script;
    int hashEvery = 0;  // ticks; 0 for never
    bool isQuiet = false;

    static const char* const kOptions;  // for the help

    // Throws PlayError for anything that is missing, unknown or damaged.
    static MatchRequest Read(const std::vector<std::string>& arguments);
};

}  // namespace headless
