#pragma once

#include <iosfwd>
#include <string>
#include <vector>

namespace headless {

// The program `match`: plays a match without a window and tells what happens, a line for each event. Returns 0 for a
// match that was played, won or lost; 1 when peers differ at its end or one was thrown out; and 2 with one line to
// `err` for anything that makes no sense.
int RunMatch(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err);
std::string MatchUsage();

}  // namespace headless
