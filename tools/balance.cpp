#include <iostream>

#include "balancing/BalanceTool.h"

int main(int count, char** arguments) {
    return balancing::RunBalance({arguments + 1, arguments + count}, std::cout, std::cerr);
}
