/*
 * Keeps a text file of modification times by display path, and compares them with the sources on
 * disk. Load fills the table that CheckDirty reads, and GenerateLookupDataFile updates some
 * entries and writes the whole table back. Load must therefore come before it, or the entries of
 * an earlier run are lost from the file.
 */
#include "display/baking/FileModifiedLookup.h"

#include <filesystem>
#include <sstream>

#include "player/files/Disk.h"

namespace display {

FileModifiedLookup::FileModifiedLookup(std::string folder, SourceOf displayPathToFileSystemPath)
    : folder_(std::move(folder)), displayPathToFileSystemPath_(std::move(displayPathToFileSystemPath)) {}

void FileModifiedLookup::Load() {
    lookup_ = {};
    if (!player::disk::Exists(GetFileModifiedLookupPath())) return;
    std::istringstream lines(player::disk::Read(GetFileModifiedLookupPath()));
    // A path without a time line after it is dropped.
    for (std::string path, time; std::getline(lines, path) && std::getline(lines, time);) lookup_[Text(path)] = time;
}

void FileModifiedLookup::Purge() {
    lookup_ = {};
    GenerateLookupDataFile({});
}

bool FileModifiedLookup::CheckDirty(Text displayPath) const {
    // A display without a stored time counts as changed, and so does one whose source can no
    // longer be read, since its time is then empty.
    const std::string stored = LookupTimestamp(displayPath);
    return stored.empty() || stored != GetAssetModifiedTime(displayPathToFileSystemPath_(displayPath));
}

void FileModifiedLookup::GenerateLookupDataFile(const std::vector<Text>& displayPaths) {
    for (const Text path : displayPaths) lookup_[path] = GetAssetModifiedTime(displayPathToFileSystemPath_(path));
    std::string text;
    for (const auto& [path, time] : lookup_) text += std::string(path.View()) + "\n" + time + "\n";
    player::disk::MakeFolder(player::disk::FolderOf(GetFileModifiedLookupPath()));
    player::disk::Replace(GetFileModifiedLookupPath(), text);
}

std::string FileModifiedLookup::LookupTimestamp(Text displayPath) const {
    const std::string* time = lookup_.Find(displayPath);
    return time ? *time : "";
}

std::string FileModifiedLookup::GetAssetModifiedTime(const std::string& path) {
    std::error_code error;
    const auto time = std::filesystem::last_write_time(path, error);
    // The count is only compared for equality, so an older source counts as changed too.
    return error ? "" : std::to_string(time.time_since_epoch().count());
}

}  // namespace display
