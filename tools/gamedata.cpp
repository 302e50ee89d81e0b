#include <iostream>

#include "About.h"
#include "authoring/GameDataTool.h"
#include "simulation/match/RunnableDefinitions.h"
#include "util/Log.h"

// The tool tells its errors itself.
class Silence final : public util::LogHook {
    void OnLog(util::LogLevel, std::string_view) override {}
};

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments, authoring::GameDataUsage());
    Silence silence;
    util::SetLogHook(&silence);
    std::ios::sync_with_stdio(false);
    const int result =
        authoring::RunGameData({arguments + 1, arguments + count}, std::cout, std::cerr, simulation::IsRun);
    util::SetLogHook(nullptr);
    return result;
}
