#pragma once

#include <string>
#include <vector>

namespace baker {

// A temporary folder in which other programs are run. It is deleted with all that they leave.
class Workshop {
public:
    Workshop();
    ~Workshop();
    Workshop(const Workshop&) = delete;
    Workshop& operator=(const Workshop&) = delete;

    std::string PathOf(const std::string& name) const { return folder_ + '/' + name; }

    // Without a shell. Returns what the program printed; if it fails, throws that as std::runtime_error.
    std::string Run(const std::vector<std::string>& command) const;

private:
    std::string folder_;
};

}  // namespace baker
