#pragma once

#include <string>
#include <vector>

#include "util/FunctionRef.h"

namespace balancing {

// What `work` returns for 0 to count - 1, a line each. A match belongs to one thread with all that it is made of, so
// with more than one job each is a process of its own. An exception there ends the whole with std::runtime_error.
std::vector<std::string> RunSideBySide(int count, int jobs, util::FunctionRef<std::string(int)> work);

}  // namespace balancing
