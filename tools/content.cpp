/*
 * Runs the content tool on the arguments, together with the present time.
 */
#include <chrono>
#include <iostream>

#include "About.h"
#include "designer/ContentTool.h"

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments, designer::ContentUsage());
    using namespace std::chrono;
    // The clock is read once, here, and the tool is handed the result.
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch());
    return designer::RunContent({arguments + 1, arguments + count}, std::cout, std::cerr,
                                util::DateTime::FromUnixMilliseconds(now.count()));
}
