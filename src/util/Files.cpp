#include "util/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <system_error>
#include <utility>

namespace util {
namespace {

[[noreturn]] void Fail(const std::string& path) { throw std::system_error(errno, std::generic_category(), path); }

// Closed on every way out.
struct Descriptor {
    int number;
    ~Descriptor() {
        if (number >= 0) ::close(number);
    }
};

}  // namespace

std::vector<std::uint8_t> ReadFile(const std::string& path) {
    const Descriptor file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    struct stat info;
    if (file.number < 0 || ::fstat(file.number, &info) != 0) Fail(path);
    std::vector<std::uint8_t> content(static_cast<std::size_t>(info.st_size));
    std::size_t size = 0;
    for (;;) {
        if (size == content.size()) content.resize(size + 4096);  // pipes and the like don't tell their size
        const ssize_t count = ::read(file.number, content.data() + size, content.size() - size);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail(path);
        if (count == 0) break;
        size += static_cast<std::size_t>(count);
    }
    content.resize(size);
    return content;
}

void ReplaceFile(const std::string& path, std::span<const std::uint8_t> content) {
    const std::string beside = path + ".new";
    try {
        Descriptor file{::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666)};
        if (file.number < 0) Fail(beside);
        while (!content.empty()) {
            const ssize_t count = ::write(file.number, content.data(), content.size());
            if (count < 0 && errno == EINTR) continue;
            if (count < 0) Fail(beside);
            content = content.subspan(static_cast<std::size_t>(count));
        }
        if (::fsync(file.number) != 0) Fail(beside);
        if (::close(std::exchange(file.number, -1)) != 0) Fail(beside);
        if (std::rename(beside.c_str(), path.c_str()) != 0) Fail(path);
    } catch (...) {
        ::unlink(beside.c_str());
        throw;
    }
}

std::string ReadText(const std::string& path) {
    const std::vector<std::uint8_t> bytes = ReadFile(path);
    return {bytes.begin(), bytes.end()};
}

void ReplaceFile(const std::string& path, std::string_view content) {
    ReplaceFile(path, std::span(reinterpret_cast<const std::uint8_t*>(content.data()), content.size()));
}

std::string ProgramFolder() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }

}  // namespace util
