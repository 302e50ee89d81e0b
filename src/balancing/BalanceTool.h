#pragma once

#include <ostream>
#include <string>
#include <vector>

namespace balancing {

// The program `balance`. Exit code 0, 1 with faults, 2 for wrong arguments or files.
int RunBalance(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err);
const char* BalanceUsage();

}  // namespace balancing
