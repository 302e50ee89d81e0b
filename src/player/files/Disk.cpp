#include "player/files/Disk.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <system_error>
#include <utility>

#include "util/Log.h"

namespace player::disk {
namespace {

[[noreturn]] void Fail(const std::string& path, int error = errno) {
    throw std::system_error(error, std::generic_category(), path);
}

class OpenFile {
public:
    // Not blocking: something that is no file, a pipe for instance, must not hold up the game.
    OpenFile(std::string path, int flags)
        : path_(std::move(path)), number_(::open(path_.c_str(), flags | O_CLOEXEC | O_NONBLOCK, 0600)) {
        if (number_ < 0) Fail(path_);
    }
    ~OpenFile() {
        if (number_ >= 0) ::close(number_);
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    std::string ReadAll() {
        struct stat info;
        if (::fstat(number_, &info) != 0) Fail(path_);
        if (static_cast<std::size_t>(info.st_size) > kLargestFile) Fail(path_, EFBIG);
        std::string content(static_cast<std::size_t>(info.st_size), '\0');
        std::size_t size = 0;
        while (size < content.size()) {
            const ssize_t count = ::read(number_, content.data() + size, content.size() - size);
            if (count == 0) break;
            if (count > 0) size += static_cast<std::size_t>(count);
            else if (errno != EINTR) Fail(path_);
        }
        content.resize(size);
        return content;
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

}  // namespace

bool Exists(const std::string& path) {
    struct stat info;
    return ::lstat(path.c_str(), &info) == 0;
}

std::string Read(const std::string& path) { return OpenFile(path, O_RDONLY).ReadAll(); }

void MakeFolder(const std::string& path) {
    if (path.empty() || Exists(path)) return;
    if (const std::string parent = FolderOf(path); parent != path) MakeFolder(parent);
    if (::mkdir(path.c_str(), 0700) != 0 && errno != EEXIST) Fail(path);
}

std::string FolderOf(const std::string& path) {
    const std::string parent = std::filesystem::path(path).parent_path();
    return parent.empty() ? "." : parent;
}

std::string NameOf(const std::string& path) { return std::filesystem::path(path).filename(); }

std::string WithExtension(const std::string& path, std::string_view extension) {
    return std::filesystem::path(path).replace_extension(extension);
}

void Write(const std::string& path, std::string_view bytes) {
    OpenFile file(path, O_WRONLY | O_CREAT | O_TRUNC);
    try {
        file.WriteAll(bytes);
        file.FlushAndClose();
    } catch (...) {
        ::unlink(path.c_str());
        throw;
    }
}

void Append(const std::string& path, std::string_view bytes) {
    OpenFile file(path, O_WRONLY | O_CREAT | O_APPEND);
    file.WriteAll(bytes);
    file.FlushAndClose();
}

void Replace(const std::string& path, std::string_view bytes) {
    const std::string beside = path + "~";
    Write(beside, bytes);
    Rename(beside, path);
    FlushFolderOf(path);
}

void Rename(const std::string& from, const std::string& to) {
    if (std::rename(from.c_str(), to.c_str()) != 0) Fail(from);
}

void FlushFolderOf(const std::string& path) { OpenFile(FolderOf(path), O_RDONLY | O_DIRECTORY).FlushAndClose(); }

void Remove(const std::string& path) {
    if (::unlink(path.c_str()) != 0 && errno != ENOENT) Fail(path);
}

void SetAside(const std::string& path) {
    if (!Exists(path)) return;
    std::string aside = path + ".damaged";
    for (int number = 2; Exists(aside); ++number) aside = path + ".damaged-" + std::to_string(number);
    Rename(path, aside);
    util::LogWarning("A damaged file is kept as " + aside);
}

void TrySetAside(const std::string& path) {
    try {
        SetAside(path);
    } catch (const std::system_error& error) { util::LogWarning(error.what()); }
}

}  // namespace player::disk
