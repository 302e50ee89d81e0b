#pragma once

#include <string>
#include <vector>

#include "headless/MatchMap.h"
#include "headless/MatchPlay.h"
#include "models/game/GameModel.h"

namespace headless {

// What the arguments of a program ask for, loaded and ready to play.
struct MatchRequest {
    util::Ref<models::GameModel> game;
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
