#include "player/files/Folders.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <system_error>
#include <thread>

#include "player/files/Disk.h"

namespace player {
namespace {

constexpr std::chrono::seconds kLongestEnd(10);  // of a game: 3 for its sync, 5 for its private host

// A relative path in one of the variables counts as none.
std::string XdgFolder(const char* variable, const char* belowHome) {
    const char* named = std::getenv(variable);
    if (named && named[0] == '/') return std::string(named) + "/vezado-defence";
    const char* home = std::getenv("HOME");
    if (!home || !home[0]) throw std::runtime_error("HOME is not set: name a folder with --home");
    return std::string(home) + belowHome + "/vezado-defence";
}

// A game holds the folder alone while it is played, and shares it while it only ends its work: then it is waited for.
bool IsPlayed(int folder) {
    if (::flock(folder, LOCK_SH | LOCK_NB) != 0) return true;
    ::flock(folder, LOCK_UN);
    return false;
}

// Where the file system has no locks, the game runs without.
bool TryLock(int folder) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point latest = Clock::now() + kLongestEnd;
    while (::flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        if (IsPlayed(folder) || Clock::now() >= latest) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return true;
}

}  // namespace

Folders Folders::OfUser() {
    return {XdgFolder("XDG_DATA_HOME", "/.local/share"), XdgFolder("XDG_CACHE_HOME", "/.cache"),
            XdgFolder("XDG_STATE_HOME", "/.local/state")};
}

Folders Folders::Under(const std::string& home) { return {home, home + "/cache", home + "/log"}; }

// The lock is on the folder itself, so there is no file to go stale.
FolderLock::FolderLock(const Folders& folders) {
    disk::MakeFolder(folders.data);
    descriptor_ = ::open(folders.data.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor_ < 0) throw std::system_error(errno, std::generic_category(), folders.data);
    try {
        if (!TryLock(descriptor_)) throw FolderInUse(folders.data);
        disk::MakeFolder(folders.cache);
        disk::MakeFolder(folders.log);
    } catch (...) {
        ::close(descriptor_);
        throw;
    }
}

FolderLock::~FolderLock() { ::close(descriptor_); }

// Linux changes the kind of a lock in one step: nobody gets in between.
void FolderLock::EndSoon() const { ::flock(descriptor_, LOCK_SH | LOCK_NB); }

}  // namespace player
