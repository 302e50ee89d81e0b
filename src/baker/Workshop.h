#pragma once

#include <string>
#include <vector>

#include "util/TemporaryFolder.h"

namespace baker {

// A temporary folder in which other programs are run. It is deleted with all that they leave.
class Workshop {
public:
    std::string PathOf(const std::string& name) const { return folder_.PathOf(name); }

    // Without a shell. Returns what the program printed; if it fails, throws that as std::runtime_error.
    std::string Run(const std::vector<std::string>& command) const;

private:
    util::TemporaryFolder folder_;
};

}  // namespace baker
