/*
 * Reads, writes and clears files below the data folder, with each path passed through Checked
 * before it is used. Saving, appending, loading and ClearSandboxedDirectory start from the
 * sandbox, GetSandboxPath from the data folder. ClearDirectory takes a full path instead, so it
 * also compares resolved folders before it deletes anything.
 */
#include "player/files/FileIOUtil.h"

#include <algorithm>
#include <filesystem>

#include "player/files/Disk.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace player {
namespace {

namespace fs = std::filesystem;

// Empty steps and "." name nothing, so "", "/" and "./." are refused, while "a..b" passes because
// only a whole step ".." counts. A zero byte is refused since the system would end the path there.
// A leading slash does no harm to the callers that put a root in front: "/x" still lands below it.
std::string Checked(std::string_view path) {
    const std::vector<std::string_view> steps = util::Split(path, '/');
    const bool namesSomething =
        std::ranges::any_of(steps, [](std::string_view step) { return step != "" && step != "."; });
    if (!namesSomething || std::ranges::count(steps, "..") > 0 || path.find('\0') != std::string_view::npos) {
        throw std::invalid_argument("'" + std::string(path) + "' is no path inside the game's folder");
    }
    return std::string(path);
}

}  // namespace

void FileIOUtil::SetSandbox(std::string_view sandbox) {
    // Built from the data folder each time, so a second sandbox replaces the first and is not
    // nested in it.
    sandboxRoot_ = sandbox.empty() ? dataFolder_ : dataFolder_ + Checked(sandbox) + "/";
}

std::string FileIOUtil::GetSandboxPath(std::string_view path) const {
    return path.empty() ? dataFolder_ : dataFolder_ + Checked(path);
}

void FileIOUtil::SaveFile(std::string_view sandboxedFilePath, std::string_view data) const {
    const std::string path = sandboxRoot_ + Checked(sandboxedFilePath);
    disk::MakeFolder(disk::FolderOf(path));
    disk::Replace(path, data);
}

void FileIOUtil::AppendFile(std::string_view sandboxedFilePath, std::string_view data) const {
    const std::string path = sandboxRoot_ + Checked(sandboxedFilePath);
    disk::MakeFolder(disk::FolderOf(path));
    disk::Append(path, data);
}

std::optional<std::string> FileIOUtil::LoadFile(std::string_view sandboxedFilePath) const {
    const std::string path = sandboxRoot_ + Checked(sandboxedFilePath);
    if (!disk::Exists(path)) return std::nullopt;
    return std::string(util::WithoutByteOrderMark(disk::Read(path)));
}

void FileIOUtil::ClearSandboxedDirectory(std::string_view sandboxedDirectoryPath) const {
    ClearDirectory(sandboxRoot_ + Checked(sandboxedDirectoryPath));
}

void FileIOUtil::ClearDirectory(const std::string& fullDirectoryPath) const {
    if (!fs::is_directory(Checked(fullDirectoryPath))) {
        return util::LogInformation("Told to delete directory at " + fullDirectoryPath +
                                    ", couldnt do it, because nothing was there.");
    }
    // Links are resolved first, so that a link to the data folder is recognised as that folder.
    const std::string folder = fs::canonical(fullDirectoryPath).string() + "/";
    // With the data folder at /home/u/game, clearing /home/u is refused, since "/home/u/game/"
    // starts with "/home/u/". Clearing /home/u/game/logs is allowed. The closing slash keeps
    // /home/u/ga from matching. The data folder need not exist yet, hence weakly_canonical.
    if ((fs::weakly_canonical(dataFolder_).string() + "/").starts_with(folder)) {
        throw std::invalid_argument("'" + fullDirectoryPath + "' holds the player's saves");
    }
    // An entry that is a link is removed itself; what it points to stays.
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) fs::remove_all(entry.path());
}

}  // namespace player
