#pragma once

#include <stdexcept>
#include <string>

namespace player {

// Where the game writes. Naming them creates nothing.
struct Folders {
    std::string data, cache, log;

    static Folders OfUser();                        // by the XDG variables; throws std::runtime_error without a home
    static Folders Under(const std::string& home);  // HOME, HOME/cache and HOME/log
};

class FolderInUse : public std::runtime_error {
public:
    explicit FolderInUse(const std::string& folder) : runtime_error("the game is already running on " + folder) {}
};

// Held by the one game that uses the folders, from before it reads or writes anything in them. The system lets go of it
// however the game ends.
class FolderLock {
public:
    // Creates the folders. Waits for a game that was closed and still has something to do. Throws FolderInUse, having
    // touched nothing, if one is played, or std::system_error.
    explicit FolderLock(const Folders& folders);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

    void EndSoon() const;  // whoever starts the game from now on waits for the folders

private:
    int descriptor_;
};

}  // namespace player
