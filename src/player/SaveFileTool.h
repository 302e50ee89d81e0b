#pragma once

#include <iosfwd>
#include <string>
#include <vector>

namespace services {
struct ServicesSettings;
}

namespace player {

// The program `savefile`, given its arguments. Returns the exit status: 0, or 2 after what is wrong on `errors`.
int RunSaveFileTool(const std::vector<std::string>& arguments, const services::ServicesSettings& settings,
                    std::ostream& out, std::ostream& errors);
const char* SaveFileUsage();

}  // namespace player
