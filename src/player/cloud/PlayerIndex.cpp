#include "player/cloud/PlayerIndex.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <ranges>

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
                         FileOptions options, const std::string& sharedHost)
    : storageRootPath_(std::move(storageRootPath)),
      playerDataFileName_(std::move(playerDataFileName)),
      ownCurrent_(sharedHost.empty() ? CURRENT : CURRENT + (" " + sharedHost)),
      indexFile_(FileStorage::Load<Entries>(storageRootPath_ + "/player-index-" + std::string(environment),
                                            PlainAndForgiving(options))) {
    if (indexFile_.Content) index_ = *indexFile_.Content;
    if (!indexFile_.Content || !indexFile_.isFromMainCopy) RegenerateIndexFile(options.analytics);
    Logger.Log(TRACE, "PlayerIndex:: instantiated");
}

// A backup still knows the accounts, but may be too old to know who played last.
void PlayerIndex::RegenerateIndexFile(services::Analytics* analytics) {
    const std::vector<Guid> folders = PlayerFolders();
    if (!folders.empty()) index_[CURRENT] = folders.front();
    const bool isFirstStart = folders.empty() && indexFile_.failedCopies == 0;
    if (analytics && !isFirstStart) analytics->Send(services::IndexFileRegenEvent(!folders.empty()));
    Save();
}

std::vector<Guid> PlayerIndex::PlayerFolders() const {
    std::vector<std::pair<fs::file_time_type, Guid>> folders;
    for (const fs::directory_entry& folder : fs::directory_iterator(storageRootPath_)) {
        const std::string name = folder.path().filename();
        const std::optional<Guid> id = Guid::Parse(name);
        if (!id || id->ToString() != name) continue;
        if (const auto time = LastSaved(folder.path(), playerDataFileName_)) folders.emplace_back(*time, *id);
    }
    std::ranges::sort(folders, std::greater());
    const auto ids = folders | std::views::values;
    return {ids.begin(), ids.end()};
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

Guid PlayerIndex::GetFileIDForLogin(const std::string& account) {
    const bool isShared = ownCurrent_ != CURRENT;  // alone, an account elsewhere is the same player's
    return GetFileID(index_.Contains(account) || (isShared && IsCurrentSomebodys()) ? account : CurrentKey());
}

bool PlayerIndex::IsCurrentSomebodys() const {
    return std::ranges::any_of(GetIndexSlots(),
                               [](const PlayerIndexSlot& slot) { return slot.IsCurrentPlayer && slot.ZelkID; });
}

std::vector<PlayerIndexSlot> PlayerIndex::GetIndexSlots() const {
    std::vector<PlayerIndexSlot> slots;
    for (const auto& [key, fileID] : index_) {
        auto slot = std::ranges::find(slots, fileID, &PlayerIndexSlot::FileID);
        if (slot == slots.end()) slot = slots.insert(slot, {fileID});
        if (key == CurrentKey()) slot->IsCurrentPlayer = true;
        else if (!key.starts_with(CURRENT)) slot->ZelkID = key;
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
    index_[CurrentKey()] = fileID;
    if (const auto& account = player.ZelkAccount) {
        Logger.Log(TRACE, "PlayerIndex:: -> player ({}) has Zelk account - indexing Zelk ID {} to file",
                   account->DisplayName, account->ID);
        index_[account->ID] = fileID;
        index_.Remove(GUEST);
    }
    if (json::Write(index_) != before) Save();
}

void PlayerIndex::LogOut() {
    const Guid* current = index_.Find(CurrentKey());
    if (!current || std::ranges::count(index_, *current, &Entries::Entry::value) < 2) return;
    if (ownCurrent_ == CURRENT) index_.Remove(CURRENT);
    else index_[ownCurrent_] = GetFileID(GuestKey());
    index_.Remove(GuestKey());
    Save();
}

void PlayerIndex::SetCurrent(Guid fileID) {
    // A guest could not find his game again. He gets it back when this player logs out.
    if (ownCurrent_ != CURRENT && !IsCurrentSomebodys()) index_[GuestKey()] = GetFileID(CurrentKey());
    const Guid* elsewhere = index_.Find(CURRENT);
    if (ownCurrent_ != CURRENT && elsewhere && *elsewhere == fileID) index_.Remove(ownCurrent_);
    else index_[ownCurrent_] = fileID;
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
