#pragma once

#include <optional>
#include <string>
#include <vector>

#include "player/files/File.h"
#include "services/Logger.h"
#include "util/OrderedMap.h"

namespace player {

struct PlayerIndexSlot {
    util::Guid FileID;
    std::optional<std::string> ZelkID;
    bool IsCurrentPlayer = false;
};

// Which folder belongs to the current player, and which to each account that has played on this device. It can always
// be rebuilt from the folders, so neither a damaged one nor one that cannot be written keeps anybody from playing.
class PlayerIndex {
public:
    static constexpr const char* CURRENT = "current";
    static constexpr const char* GUEST = "guest";

    PlayerIndex(std::string_view environment, std::string storageRootPath, std::string playerDataFileName,
                FileOptions options);

    util::Guid GetFileID(const std::string& key);  // a new one for a new key
    std::string FolderOf(util::Guid fileID) const { return storageRootPath_ + "/" + fileID.ToString(); }
    std::vector<PlayerIndexSlot> GetIndexSlots() const;
    // After a sync: this is the current player, and his account's folder.
    void Index(util::Guid fileID, const std::string& accountID);
    // The next load starts a new player, provided that the current one can be found again by his account.
    void LogOut();

    services::Logger Logger;

private:
    using Entries = util::OrderedMap<std::string, util::Guid>;

    void RegenerateIndexFile(services::Analytics* analytics);
    std::optional<util::Guid> NewestPlayerFolder() const;
    void Save();

    std::string storageRootPath_, playerDataFileName_;
    File<Entries> indexFile_;
    Entries index_;
};

}  // namespace player
