/*
 * Keeps bytes under a key, either in a file for each key or as text among the preferences. Both
 * ways of loading ask first whether the key is there, so that a missing value gives nullopt and an
 * empty one does not. File names follow from the key alone, so loading, saving and discarding meet
 * at the same path.
 */
#include "player/files/KeyValueStorage.h"

#include <fmt/core.h>

#include "player/files/Disk.h"
#include "player/files/Preferences.h"
#include "services/Encodings.h"
#include "services/Hashes.h"

namespace player {
namespace {

// A dot is escaped only at the start, and "%" itself too, so "../a" becomes "%2E.%2Fa". An empty
// or overlong name gives way to a hash of the key.
std::string FileNameFor(const std::string& key) {
    constexpr std::size_t kLongestName = 200;  // the file system's limit, less what is appended while writing
    std::string name;
    for (const char c : key) {
        const bool isLetterOrDigit = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
        if (isLetterOrDigit || c == '-' || c == '_' || (c == '.' && !name.empty())) name += c;
        else name += fmt::format("%{:02X}", static_cast<unsigned char>(c));
    }
    // No escaped name begins like this.
    return name.empty() || name.size() > kLongestName ? "%-" + services::HashUtilities::HexSha256(key) : name;
}

}  // namespace

FileKeyValueStorage::FileKeyValueStorage(std::string_view subdirectory, std::string rootPath)
    : absolutePath_(fmt::format("{}/kvs/{}", rootPath, subdirectory)) {}

std::string FileKeyValueStorage::PathOf(const std::string& key) const { return absolutePath_ + "/" + FileNameFor(key); }

std::optional<std::string> FileKeyValueStorage::Load(const std::string& key) {
    disk::MakeFolder(absolutePath_);
    if (!disk::Exists(PathOf(key))) return std::nullopt;
    return disk::Read(PathOf(key));
}

void FileKeyValueStorage::Save(const std::string& key, std::string_view bytes) {
    disk::MakeFolder(absolutePath_);
    disk::Replace(PathOf(key), bytes);
}

void FileKeyValueStorage::Discard(const std::string& key) { disk::TrySetAside(PathOf(key)); }

std::optional<std::string> PlayerPrefsKeyValueStorage::Load(const std::string& key) {
    if (!preferences_.HasKey(key)) return std::nullopt;
    return services::FromBase64(preferences_.GetString(key));
}

void PlayerPrefsKeyValueStorage::Save(const std::string& key, std::string_view bytes) {
    // Preferences are written as JSON text, which cannot hold arbitrary bytes, hence Base64.
    preferences_.SetString(key, services::ToBase64(bytes));
    // Writes at once instead of a second later.
    preferences_.Save();
}

void PlayerPrefsKeyValueStorage::Discard(const std::string& key) { preferences_.DeleteKey(key); }

}  // namespace player
