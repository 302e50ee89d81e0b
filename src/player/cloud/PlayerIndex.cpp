/*
 * Maps text keys to game IDs and keeps the map in one file per environment. OpenGame looks for a
 * log-in at the host, then for the game beneath it, then for the game that is open alone. Open and
 * LogOut therefore only change entries and save, and the lookup does the rest. When the file
 * yields no content, the map is rebuilt from the player folders, and the last saved one becomes
 * the game open alone.
 */
#include "player/cloud/PlayerIndex.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <ranges>

#include "player/files/Disk.h"
#include "services/Api.h"
#include "util/Log.h"

namespace player {
namespace {

namespace fs = std::filesystem;
using util::Guid;
using enum services::LogLevel;

// With the shared host abc, host_ is "current abc" and a log-in there stands under "current abc
// logged in".
const std::string kAlone = "current", kLoggedIn = " logged in";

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
        // An empty optional is less than any time, so the first copy sets the maximum. A copy
        // whose time cannot be read yields the earliest time there is: its folder still counts,
        // but sorts last.
        if (isCopy) latest = std::max(latest, std::optional(file.last_write_time(error)));
    }
    return latest;
}

}  // namespace

PlayerIndex::PlayerIndex(std::string_view environment, std::string storageRootPath, std::string playerDataFileName,
                         FileOptions options, const std::string& sharedHost)
    : storageRootPath_(std::move(storageRootPath)),
      playerDataFileName_(std::move(playerDataFileName)),
      host_(sharedHost.empty() ? kAlone : kAlone + " " + sharedHost),
      indexFile_(FileStorage::Load<Entries>(storageRootPath_ + "/player-index-" + std::string(environment),
                                            PlainAndForgiving(options))) {
    if (indexFile_.Content) index_ = *indexFile_.Content;
    else RegenerateIndexFile(options.analytics);
    // An entry for kAlone must exist from here on, because OpenGame(kAlone) falls back on itself
    // and would not end without one.
    index_.Add(kAlone, Guid::New());
    if (host_ != kAlone) TakeOverFormerKeys();
    Save();  // also makes the backup as new as the file
    Logger.Log(TRACE, "PlayerIndex:: instantiated");
}

// Older versions noted the open game under the host's name, and the one that waits for a log-out as the guest's.
void PlayerIndex::TakeOverFormerKeys() {
    // Both IDs are copied before the map changes, as the pointers may not outlast that. If the
    // host's key held A and the guest's G, A becomes the logged-in game and G the one beneath;
    // without a guest, A goes beneath.
    const Guid* noted = index_.Find(host_);
    const Guid open = noted ? *noted : OpenGame();
    const Guid* waiting = index_.Find(host_ + " guest");
    const Guid beneath = waiting ? *waiting : open;
    if (waiting) index_[host_ + kLoggedIn] = open;
    if (waiting || noted) index_[KeyBeneath(host_)] = beneath;
    index_.Remove(host_);
    index_.Remove(host_ + " guest");
}

void PlayerIndex::RegenerateIndexFile(services::Analytics* analytics) {
    const std::vector<Guid> folders = PlayerFolders();
    if (!folders.empty()) index_[kAlone] = folders.front();
    const bool isFirstStart = folders.empty() && indexFile_.failedCopies == 0;
    if (analytics && !isFirstStart) analytics->Send(services::IndexFileRegenEvent(!folders.empty()));
}

std::vector<Guid> PlayerIndex::PlayerFolders() const {
    std::vector<std::pair<fs::file_time_type, Guid>> folders;
    for (const fs::directory_entry& folder : fs::directory_iterator(storageRootPath_)) {
        const std::string name = folder.path().filename();
        const std::optional<Guid> id = Guid::Parse(name);
        // A name that parses but is not spelled as ToString writes it is passed over, since its ID
        // would not lead back to that folder.
        if (!id || id->ToString() != name) continue;
        if (const auto time = LastSaved(folder.path(), playerDataFileName_)) folders.emplace_back(*time, *id);
    }
    std::ranges::sort(folders, std::greater());
    const auto ids = folders | std::views::values;
    return {ids.begin(), ids.end()};
}

// Under this key stands the game that is open while nobody is logged in. A shared host has one for each game whose
// owner has logged out there.
std::string PlayerIndex::KeyBeneath(const std::string& host) const {
    // The key contains the game open alone, so an entry made beneath one such game does not apply
    // while another is open alone.
    return host == kAlone ? kAlone : host + " " + OpenGame(kAlone).ToString();
}

Guid PlayerIndex::OpenGame(const std::string& host) const {
    for (const std::string& key : {host + kLoggedIn, KeyBeneath(host)}) {
        if (const Guid* game = index_.Find(key)) return *game;
    }
    return OpenGame(kAlone);
}

bool PlayerIndex::IsLoggedIn(Guid game) const {
    return std::ranges::any_of(
        index_, [&](const auto& entry) { return entry.key.ends_with(kLoggedIn) && entry.value == game; });
}

void PlayerIndex::Open(Guid game) {
    index_[host_ + kLoggedIn] = game;
    Save();
}

void PlayerIndex::LogOut() {
    const Guid his = OpenGame();
    index_.Remove(host_ + kLoggedIn);
    // If the same game would still be open, for instance because it is also the one open alone, a
    // new ID takes its place at this host.
    if (OpenGame() == his) index_[KeyBeneath(host_)] = Guid::New();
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
