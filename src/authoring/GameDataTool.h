#pragma once

#include <ostream>
#include <string>
#include <vector>

namespace models {
class ClassInfo;
}
namespace authoring {

// The maintainers' tool for game-data files. Results go to out, errors to err in one line. Returns 0 when it is done, 1
// when the answer is no, 2 for wrong arguments and for files that are missing or damaged. If the caller says which
// definitions a match can run, `check` lists the classes of the file that it cannot.
int RunGameData(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err,
                bool (*isRun)(const models::ClassInfo&) = nullptr);
const char* GameDataUsage();

}  // namespace authoring
