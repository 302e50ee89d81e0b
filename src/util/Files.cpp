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

class OpenFile {
public:
    explicit OpenFile(std::string path, int flags = O_RDONLY, mode_t permissions = 0)
        : path_(std::move(path)), number_(::open(path_.c_str(), flags | O_CLOEXEC, permissions)) {
        if (number_ < 0) Fail(path_);
    }
    ~OpenFile() {
        if (number_ >= 0) ::close(number_);
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    template <class Bytes>
    Bytes ReadAll() {
        struct stat info;
        if (::fstat(number_, &info) != 0) Fail(path_);
        Bytes content(static_cast<std::size_t>(info.st_size) + 1, 0);  // room to see that it ends there
        for (std::size_t size = 0;;) {
            if (size == content.size()) content.resize(size + 4096);  // pipes and the like don't tell their size
            const ssize_t count = ::read(number_, content.data() + size, content.size() - size);
            if (count < 0 && errno != EINTR) Fail(path_);
            if (count == 0) {
                content.resize(size);
                return content;
            }
            if (count > 0) size += static_cast<std::size_t>(count);
        }
    }

    void WriteAll(std::string_view bytes) {
        while (!bytes.empty()) {
            const ssize_t count = ::write(number_, bytes.data(), bytes.size());
            if (count >= 0) bytes.remove_prefix(static_cast<std::size_t>(count));
            else if (errno != EINTR) Fail(path_);
        }
    }

    // Some file systems cannot flush a folder, and say so with EINVAL.
    void FlushAndClose() {
        if (::fsync(number_) != 0 && errno != EINVAL) Fail(path_);
        if (::close(std::exchange(number_, -1)) != 0) Fail(path_);
    }

private:
    std::string path_;
    int number_;
};

// Not blocking: something that is no file, a pipe for instance, must not hold up the game.
OpenFile OpenToWrite(const std::string& path, int flags, FileKind kind) {
    return OpenFile(path, O_WRONLY | O_CREAT | O_NONBLOCK | flags, kind == FileKind::Private ? 0600 : 0666);
}

}  // namespace

std::vector<std::uint8_t> ReadFile(const std::string& path) {
    return OpenFile(path).ReadAll<std::vector<std::uint8_t>>();
}

std::string ReadText(const std::string& path) { return OpenFile(path).ReadAll<std::string>(); }

void ReplaceFile(const std::string& path, std::span<const std::uint8_t> content, FileKind kind) {
    ReplaceFile(path, std::string_view(reinterpret_cast<const char*>(content.data()), content.size()), kind);
}

void ReplaceFile(const std::string& path, std::string_view content, FileKind kind) {
    if (std::filesystem::is_other(path)) return AppendToFile(path, content, kind);  // a device must stay one
    const std::string beside = path + ".new";
    WriteFile(beside, content, kind);
    if (std::rename(beside.c_str(), path.c_str()) == 0) return;
    const int error = errno;
    ::unlink(beside.c_str());
    throw std::system_error(error, std::generic_category(), path);
}

void WriteFile(const std::string& path, std::string_view content, FileKind kind) {
    OpenFile file = OpenToWrite(path, O_TRUNC, kind);
    try {
        file.WriteAll(content);
        file.FlushAndClose();
    } catch (...) {
        ::unlink(path.c_str());
        throw;
    }
}

void AppendToFile(const std::string& path, std::string_view content, FileKind kind) {
    OpenFile file = OpenToWrite(path, O_APPEND, kind);
    file.WriteAll(content);
    file.FlushAndClose();
}

void FlushFolder(const std::string& path) { OpenFile(path, O_RDONLY | O_DIRECTORY).FlushAndClose(); }

std::string ProgramFolder() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }

}  // namespace util
