/*
 * Passes the arguments after the program's name to the balancing tool and ends with its result.
 */
#include <iostream>

#include "About.h"
#include "balancing/BalanceTool.h"

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments, balancing::BalanceUsage());
    return balancing::RunBalance({arguments + 1, arguments + count}, std::cout, std::cerr);
}
