#pragma once

#include <ostream>
#include <string>
#include <string_view>
#include <vector>

namespace balancing {

// The program `balance`. Exit code 0, 1 with faults, 2 for wrong arguments or files.
int RunBalance(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err);
std::string BalanceUsage();
std::vector<std::string_view> CheckNames();  // that a reason may be for

}  // namespace balancing
