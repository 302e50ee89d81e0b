#pragma once

#include <optional>
#include <string>
#include <vector>

#include "player/files/File.h"
#include "services/Logger.h"
#include "util/OrderedMap.h"

namespace player {

class Player;

struct PlayerIndexSlot {
    util::Guid FileID;
    std::optional<std::string> ZelkID;
    bool IsCurrentPlayer = false;
};

// Which folder belongs to the current player, and which to each account that has played on this device. It can always
// be rebuilt from the folders, so neither a damaged one nor one that cannot be written keeps anybody from playing.
//
// Once somebody has logged out at a shared host, that host has a current player of its own: elsewhere, and alone, the
// game goes on as it was.
class PlayerIndex : public async::Living {
public:
    static constexpr const char* CURRENT = "current";
    static constexpr const char* GUEST = "guest";

    PlayerIndex(std::string_view environment, std::string storageRootPath, std::string playerDataFileName,
                FileOptions options, const std::string& sharedHost);

    std::string CurrentKey() const { return index_.Contains(ownCurrent_) ? ownCurrent_ : CURRENT; }
    util::Guid GetFileID(const std::string& key);  // a new one for a new key
    // Of whoever logs in. One who is new here goes on with the current game, unless that is another account's.
    util::Guid GetFileIDForLogin(const std::string& account);
    std::vector<PlayerIndexSlot> GetIndexSlots() const;
    // A handler that the player keeps and calls after each sync. It notes that he is the current one, and that this is
    // his account's folder.
    util::Delegate<void()> GetIndexingAction(const Player& player, util::Guid fileID);
    // The next load starts a new player, or the guest in whose place this one has logged in, provided that the current
    // one can be found again by his account.
    void LogOut();
    void SetCurrent(util::Guid fileID);
    std::vector<util::Guid> PlayerFolders() const;  // all that hold a profile, the last saved one first

    services::Logger Logger;

private:
    using Entries = util::OrderedMap<std::string, util::Guid>;

    void Index(const Player& player, util::Guid fileID);
    bool IsCurrentSomebodys() const;
    std::string GuestKey() const { return ownCurrent_ + " guest"; }
    void RegenerateIndexFile(services::Analytics* analytics);
    void Save();

    std::string storageRootPath_, playerDataFileName_;
    std::string ownCurrent_;  // of this host; CURRENT of a private one
    File<Entries> indexFile_;
    Entries index_;
};

}  // namespace player
