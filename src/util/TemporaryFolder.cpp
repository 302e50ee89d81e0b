/*
 * Makes a uniquely named folder under the system's temporary path, fills it on request, and
 * removes it when the object goes.
 */
#include "util/TemporaryFolder.h"

#include <stdlib.h>

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <system_error>

namespace util {

TemporaryFolder::TemporaryFolder() : path_(std::filesystem::temp_directory_path() / "vezado-XXXXXX") {
    // mkdtemp replaces the six X in place, so path_ then holds the real name.
    if (!::mkdtemp(path_.data())) throw std::system_error(errno, std::generic_category(), path_);
}

TemporaryFolder::~TemporaryFolder() {
    // With an error code remove_all reports failures without throwing, which a destructor must not
    // do.
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
}

std::string TemporaryFolder::PathOf(std::string_view name) const { return path_ + '/' + std::string(name); }

std::string TemporaryFolder::Write(std::string_view name, std::string_view content) const {
    const std::filesystem::path path = PathOf(name);
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    // Without the flush a full disk might only show when the stream closes, where the error would
    // be lost.
    if (!(file << content << std::flush)) throw std::system_error(errno, std::generic_category(), path);
    return path;
}

}  // namespace util
