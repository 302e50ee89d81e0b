#pragma once

#include <functional>
#include <ostream>
#include <string>
#include <vector>

#include "headless/MatchMap.h"
#include "headless/MatchPlay.h"
#include "models/game/GameModel.h"

namespace headless {

// What the arguments of a program ask for, loaded and ready to play.
struct MatchRequest {
    models::Ref<GameModel> game;
    std::unique_ptr<MatchMap> map;
    MatchSettings settings;
    MatchScript script;
    int hashEvery = 0;  // ticks; 0 for never
    bool isQuiet = false;

    // Throws PlayError for anything that is missing, unknown or damaged.
    static MatchRequest Read(const std::vector<std::string>& arguments);
};

// The frame of a program that plays one match: its help, its errors in one line, and its exit code, which is 2 when
// anything is wrong with the arguments, the files or the output, and else that of `play`.
int RunProgram(std::string_view purpose, const std::vector<std::string>& arguments, std::ostream& out,
               std::ostream& err, const std::function<int(MatchRequest)>& play);

}  // namespace headless
