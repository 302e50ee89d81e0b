#pragma once

#include <string>
#include <vector>

#include "player/files/File.h"
#include "services/Logger.h"
#include "util/OrderedMap.h"

namespace player {

// Which of the folders here is the open game. It can always be rebuilt from them, so neither a damaged one nor one that
// cannot be written keeps anybody from playing.
//
// The game that is open alone is also open at every shared host, unless somebody has logged in there, or the game's
// owner has logged out there.
class PlayerIndex {
public:
    PlayerIndex(std::string_view environment, std::string storageRootPath, std::string playerDataFileName,
                FileOptions options, const std::string& sharedHost);

    util::Guid OpenGame() const { return OpenGame(host_); }
    bool IsLoggedIn(util::Guid game) const;         // at any host
    void Open(util::Guid game);                     // until the log-out
    void LogOut();                                  // opens the game that was open before, or a new one
    std::vector<util::Guid> PlayerFolders() const;  // all that hold a profile, the last saved one first

    services::Logger Logger;

private:
    using Entries = util::OrderedMap<std::string, util::Guid>;

    util::Guid OpenGame(const std::string& host) const;
    std::string KeyBeneath(const std::string& host) const;
    void TakeOverFormerKeys();
    void RegenerateIndexFile(services::Analytics* analytics);
    void Save();

    std::string storageRootPath_, playerDataFileName_;
    std::string host_;
    File<Entries> indexFile_;
    Entries index_;
};

}  // namespace player
