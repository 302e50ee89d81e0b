#include <iostream>

#include "headless/MatchTool.h"

int main(int count, char** arguments) {
    std::ios::sync_with_stdio(false);
    const int result = headless::RunMatch({arguments + 1, arguments + count}, std::cout, std::cerr);
    std::cout.flush();
    return result;
}
