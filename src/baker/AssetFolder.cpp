/*
 * Brings a folder up to date in one pass and removes the leftovers. The constructor recognises the
 * folder by its index, Provide and Write note each name they are given, and Finish deletes built
 * files whose names were not noted. Finish must therefore come last, after everything still needed
 * has been named.
 */
#include "baker/AssetFolder.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "engine/assets/AssetIndex.h"
#include "util/Files.h"
#include "util/GameFiles.h"

namespace baker {

namespace fs = std::filesystem;

// Also true for a file that is still being written, whose name is longer.
static bool IsGameData(const fs::directory_entry& entry) {
    const std::string name = entry.path().filename().string();
    return name.starts_with(util::kGameDataFile) || name.starts_with(util::kLootFile);
}

AssetFolder::AssetFolder(std::string path) : path_(std::move(path)) {
    // Comes first, since a new folder's index is written from this line and then checked below.
    List(std::string(engine::kIndexFirstLine));
    fs::create_directories(path_);
    const fs::path index = fs::path(path_) / engine::kIndexFile;
    // Holds for an empty folder too, and for one with nothing but game data.
    const bool isNew = std::all_of(fs::directory_iterator(path_), fs::directory_iterator(), IsGameData);
    if (isNew) util::ReplaceFile(index, index_);
    if (!fs::exists(index) || !util::ReadText(index).starts_with("assets ")) {
        throw std::runtime_error(path_ + " holds other files than built assets");
    }
}

void AssetFolder::Provide(const std::string& name, util::FunctionRef<util::Bytes()> make) {
    if (fs::exists(fs::path(path_) / name)) {
        names_.insert(name);
    } else {
        Write(name, make());
    }
}

void AssetFolder::Write(const std::string& name, const util::Bytes& content) {
    names_.insert(name);
    const fs::path path = fs::path(path_) / name;
    if (fs::exists(path) && util::ReadFile(path) == content) return;
    fs::create_directories(path.parent_path());
    util::ReplaceFile(path, content);
}

void AssetFolder::Finish() {
    // Goes through Write, so that the index is noted and survives the deletion.
    Write(std::string(engine::kIndexFile), util::Bytes(index_.begin(), index_.end()));
    // Gathered first, as removing files during the walk could upset the iterator.
    std::vector<fs::path> stale;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(path_)) {
        if (entry.is_directory() || IsGameData(entry)) continue;
        if (!names_.contains(entry.path().lexically_relative(path_))) stale.push_back(entry);
    }
    for (const fs::path& path : stale) fs::remove(path);
}

}  // namespace baker
