/*
 * Turns failed system calls into std::system_error and lays the rules for the player's files over
 * util's helpers. What is written goes out as FileKind::Private, and Replace also flushes the
 * folder once the new file stands there. SetAside moves a damaged file to a free name, so that its
 * old name can be used again.
 */
#include "player/files/Disk.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <system_error>

#include "util/Files.h"
#include "util/Log.h"

namespace player::disk {
namespace {

using util::FileKind;

// The default argument is evaluated at each call, so Fail(path) has to come right after the failed
// call, before anything else can change errno.
[[noreturn]] void Fail(const std::string& path, int error = errno) {
    throw std::system_error(error, std::generic_category(), path);
}

}  // namespace

// Looks at the name itself and follows no link, so a dangling link counts as there. When lstat
// fails for another reason, such as a folder that may not be searched, the file counts as absent.
bool Exists(const std::string& path) {
    struct stat info;
    return ::lstat(path.c_str(), &info) == 0;
}

std::string Read(const std::string& path) {
    struct stat info;
    if (::stat(path.c_str(), &info) != 0) Fail(path);
    if (!S_ISREG(info.st_mode)) Fail(path, EINVAL);  // reading a pipe, for instance, would hold up the game
    if (static_cast<std::size_t>(info.st_size) > kLargestFile) Fail(path, EFBIG);
    return util::ReadText(path);
}

void MakeFolder(const std::string& path) {
    if (path.empty() || Exists(path)) return;
    // Climbs until something exists: for a/b with neither there, it makes a and then a/b. A bare
    // name has "." as its parent, and "/" is its own, which the comparison catches.
    if (const std::string parent = FolderOf(path); parent != path) MakeFolder(parent);
    // Another process may have made the folder since Exists looked.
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

void Write(const std::string& path, std::string_view bytes) { util::WriteFile(path, bytes, FileKind::Private); }

void Append(const std::string& path, std::string_view bytes) { util::AppendToFile(path, bytes, FileKind::Private); }

void Replace(const std::string& path, std::string_view bytes) {
    util::ReplaceFile(path, bytes, FileKind::Private);
    FlushFolderOf(path);
}

void Rename(const std::string& from, const std::string& to) {
    if (std::rename(from.c_str(), to.c_str()) != 0) Fail(from);
}

void FlushFolderOf(const std::string& path) { util::FlushFolder(FolderOf(path)); }

void Remove(const std::string& path) {
    if (::unlink(path.c_str()) != 0 && errno != ENOENT) Fail(path);
}

void SetAside(const std::string& path) {
    if (!Exists(path)) return;
    std::string aside = path + ".damaged";
    // A rename would overwrite a file of that name, so taken names are stepped over: with .damaged
    // and .damaged-2 there, this one becomes .damaged-3.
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
