/*
 * Tells a match as a story on standard output.
 */
#include <unistd.h>

#include <iostream>

#include "headless/MatchStory.h"

int main(int count, char** arguments) {
    // Colours need a terminal, and NO_COLOR turns them off even when it is set to nothing.
    const bool hasColours = isatty(STDOUT_FILENO) && !std::getenv("NO_COLOR");
    return headless::RunStory({arguments + 1, arguments + count}, std::cout, std::cerr, hasColours);
}
