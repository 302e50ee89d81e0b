/*
 * Runs the match tool on the arguments, with C++ streams freed from stdio for speed.
 */
#include <iostream>

#include "About.h"
#include "headless/MatchTool.h"

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments, headless::MatchUsage());
    std::ios::sync_with_stdio(false);
    return headless::RunMatch({arguments + 1, arguments + count}, std::cout, std::cerr);
}
