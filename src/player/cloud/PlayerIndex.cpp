#include "player/cloud/PlayerIndex.h"

#include <algorithm>
#include <filesystem>

#include "player/cloud/Player.h"
#include "player/files/Disk.h"
#include "services/Api.h"
#include "util/Log.h"

namespace player {
namespace {

namespace fs = std::filesystem;
using util::Guid;
using enum services::LogLevel;

FileOptions PlainAndForgiving(FileOptions options) {
    options.passwordGenerator = nullptr;
    options.ignoreIfNotReadable = true;
    return options;
}

// When a profile or one of its copies was last written there.
std::optional<fs::file_time_type> LastSaved(const fs::path& folder, const std::string& playerDataFileName) {
    std::optional<fs::file_time_type> latest;
    std::error_code error;
    for (const fs::directory_entry& file : fs::directory_iterator(folder, error)) {
        const std::string name = file.path().filename();
        const bool isCopy = name == playerDataFileName || name.starts_with(playerDataFileName + ".rev_") ||
                            name == disk::WithExtension(playerDataFileName, ".bak") ||
                            name == disk::WithExtension(playerDataFileName, ".tmp");
        if (isCopy) latest = std::max(latest, std::optional(file.last_write_time(error)));
    }
    return latest;
}

}  // namespace

PlayerIndex::PlayerIndex(std::string_view environment, std::string storageRootPath, std::string playerDataFileName,
                         FileOptions options)
    : storageRootPath_(std::move(storageRootPath)),
      playerDataFileName_(std::move(playerDataFileName)),
      indexFile_(FileStorage::Load<Entries>(storageRootPath_ + "/player-index-" + std::string(environment),
                                            PlainAndForgiving(options))) {
    if (indexFile_.Content) index_ = *indexFile_.Content;
    if (!indexFile_.Content || !indexFile_.isFromMainCopy) RegenerateIndexFile(options.analytics);
    Logger.Log(TRACE, "PlayerIndex:: instantiated");
}

// A backup still knows the accounts, but may be too old to know who played last.
void PlayerIndex::RegenerateIndexFile(services::Analytics* analytics) {
    const std::optional<Guid> newest = NewestPlayerFolder();
    if (newest) index_[CURRENT] = *newest;
    const bool isFirstStart = !newest && indexFile_.failedCopies == 0;
    if (analytics && !isFirstStart) analytics->Send(services::IndexFileRegenEvent(newest.has_value()));
    Save();
}

std::optional<Guid> PlayerIndex::NewestPlayerFolder() const {
    std::optional<Guid> newest;
    std::optional<fs::file_time_type> newestTime;
    for (const fs::directory_entry& folder : fs::directory_iterator(storageRootPath_)) {
        const std::string name = folder.path().filename();
        const std::optional<Guid> id = Guid::Parse(name);
        if (!id || id->ToString() != name) continue;
        if (const auto time = LastSaved(folder.path(), playerDataFileName_); time > newestTime) {
            newest = id;
            newestTime = time;
        }
    }
    return newest;
}

Guid PlayerIndex::GetFileID(const std::string& key) {
    Logger.Log(TRACE, R"(PlayerIndex:: getting ID for key "{}")", key);
    if (const Guid* known = index_.Find(key)) {
        Logger.Log(TRACE, "PlayerIndex:: -> found {}", known->ToString());
        return *known;
    }
    const Guid created = index_[key] = Guid::New();
    Save();
    Logger.Log(TRACE, "PlayerIndex:: -> created {}", created.ToString());
    return created;
}

std::vector<PlayerIndexSlot> PlayerIndex::GetIndexSlots() const {
    std::vector<PlayerIndexSlot> slots;
    for (const auto& [key, fileID] : index_) {
        auto slot = std::ranges::find(slots, fileID, &PlayerIndexSlot::FileID);
        if (slot == slots.end()) slot = slots.insert(slot, {fileID});
        if (key == CURRENT) slot->IsCurrentPlayer = true;
        else slot->ZelkID = key;
    }
    return slots;
}

util::Delegate<void()> PlayerIndex::GetIndexingAction(const Player& player, Guid fileID) {
    return [self = async::Weak(*this), &player, fileID] {
        if (self) self->Index(player, fileID);
    };
}

void PlayerIndex::Index(const Player& player, Guid fileID) {
    Logger.Log(TRACE, "PlayerIndex:: indexing player to file ID {}...", fileID.ToString());
    const std::string before = json::Write(index_);
    index_[CURRENT] = fileID;
    if (const auto& account = player.ZelkAccount) {
        Logger.Log(TRACE, "PlayerIndex:: -> player ({}) has Zelk account - indexing Zelk ID {} to file",
                   account->DisplayName, account->ID);
        index_[account->ID] = fileID;
        index_.Remove(GUEST);
    }
    if (json::Write(index_) != before) Save();
}

void PlayerIndex::LogOut() {
    const Guid* current = index_.Find(CURRENT);
    if (!current || std::ranges::count(index_, *current, &Entries::Entry::value) < 2) return;
    index_.Remove(CURRENT);
    Save();
}

void PlayerIndex::Save() {
    try {
        indexFile_.SetContentAndSave(std::make_shared<Entries>(index_));
    } catch (const std::system_error& error) {
        util::LogWarning(std::string("The list of players cannot be written: ") + error.what());
    }
}

}  // namespace player
