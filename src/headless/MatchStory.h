#pragma once

#include <iosfwd>
#include <string>
#include <vector>

namespace headless {

// The program `watch`: plays a match like `match` does, and tells it as a story: the town with its towers, a line for
// each round, and who did the work. The same arguments, answers and errors. Colours only where they can be seen.
int RunStory(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err, bool hasColours);

}  // namespace headless
