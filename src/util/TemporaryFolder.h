#pragma once

#include <string>
#include <string_view>

namespace util {

// A new, empty folder that only this user can open. It is removed with all that is in it. Failures come as
// std::system_error.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::string& Path() const { return path_; }
    std::string PathOf(std::string_view name) const;

    // Makes the folders that the name goes through. Returns the file's path.
    std::string Write(std::string_view name, std::string_view content) const;

private:
    std::string path_;
};

}  // namespace util
