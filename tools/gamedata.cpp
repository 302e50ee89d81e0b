/*
 * Runs the game data tool on the arguments and gives it simulation::IsRun to call.
 */
#include <iostream>

#include "About.h"
#include "authoring/GameDataTool.h"
#include "simulation/match/RunnableDefinitions.h"
#include "util/CapturedLog.h"

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments, authoring::GameDataUsage());
    const util::CapturedLog quiet;  // the tool tells its errors itself
    // This has to come before the first output; the help text uses stdio, but then the process
    // ends.
    std::ios::sync_with_stdio(false);
    return authoring::RunGameData({arguments + 1, arguments + count}, std::cout, std::cerr, simulation::IsRun);
}
