#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "util/DateTime.h"

// The designers' tool, `content`: docs/content.md.
namespace designer {

// Results go to out, faults to err, a line each. Returns 0, 1 after faults, 2 for wrong arguments.
int RunContent(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err, util::DateTime today);
const char* ContentUsage();

}  // namespace designer
