/*
 * Packs an asset folder into bundles, and holds what is needed to find and check them later. Pack
 * sorts the loose files into bundles, joins each into one string, and writes two lists: the size,
 * hash and CRC of each bundle, and which asset is in which. BundleInfoLoader and
 * AssetBundleDatabase read these lists back, and Unpack uses both to turn a bundle into files
 * again. Concatenate and Unpack must agree on the layout, byte for byte.
 */
#include "app/boot/AssetBundles.h"

#include <zlib.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include <fmt/format.h>

#include "engine/assets/Assets.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "json/Json.h"
#include "player/files/Packing.h"
#include "services/Hashes.h"
#include "util/Files.h"
#include "util/GameFiles.h"
#include "util/Log.h"
#include "util/TextFormat.h"

// A bundle is its files one after the other: the length of the path in 4 bytes, the path, the size in 8, the bytes.
namespace app::bundles {
namespace {

namespace fs = std::filesystem;

void Write(const fs::path& path, std::string_view bytes) {
    // Asset paths have folders in them, which a fresh cache or target lacks.
    fs::create_directories(path.parent_path());
    util::ReplaceFile(path, bytes);
}

// The "0" for a missing file lets a folder without build numbers work as build 0.
std::string LoadTextAsset(const fs::path& path) { return fs::exists(path) ? util::ReadText(path) : "0"; }

const std::string* FindFirstContaining(const util::OrderedMap<std::string, std::string>& lookup,
                                       std::string_view fragment) {
    // Goes through the paths in the order of the map and takes the first that has the fragment
    // anywhere in it, so a short fragment may match more than was meant.
    for (const auto& [path, bundle] : lookup) {
        if (path.find(fragment) != path.npos) return &bundle;
    }
    return nullptr;
}

// The pieces of the interface have plain names; the quorbs hop on the loading screen.
std::set<std::string> LaunchTextures(const std::string& assetFolder) {
    const engine::Assets assets(assetFolder);
    std::set<std::string> files;
    for (const std::string_view name : assets.SpriteNames()) {
        if (name.find('/') == name.npos || name.starts_with("Portraits/Quorbs/") || name == "Icons/Window") {
            // Files are kept relative to the asset folder, the form in which SortIntoBundles
            // compares them. A texture shared by several sprites is in the set once, and takes
            // along the sprites on it that were not chosen.
            files.insert(fs::path(assets.FindSprite(name)->texture->File()).lexically_relative(assetFolder));
        }
    }
    return files;
}

// Null for documents and texts, which stay where they are.
const char* BundleFor(const std::string& path, const std::set<std::string>& launchTextures) {
    // Asked first, because a launch texture under "textures/" would otherwise match the last rule
    // and land in the main set.
    if (launchTextures.contains(path)) return kLaunchBundles[0];
    if (path.starts_with("fonts/")) return kLaunchBundles[1];
    if (path == util::kGameDataFile) return kMainSet[0];
    if (path.starts_with("clips/")) return kMainSet[1];
    return path.starts_with("textures/") ? kMainSet[2] : nullptr;
}

std::map<std::string, std::vector<std::string>> SortIntoBundles(const std::string& assetFolder) {
    const std::set<std::string> launchTextures = LaunchTextures(assetFolder);
    std::map<std::string, std::vector<std::string>> contents;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(assetFolder)) {
        const std::string path = entry.path().lexically_relative(assetFolder);
        const char* bundle = BundleFor(path, launchTextures);
        // The walk yields folders as well, and one below "textures/" passes the test of its
        // prefix; only regular files have bytes to pack.
        if (bundle && entry.is_regular_file()) contents[bundle].push_back(path);
    }
    // The walk has no fixed order. Sorted, the same files give the same bundle, and with it the
    // same hash.
    for (auto& [bundle, paths] : contents) std::ranges::sort(paths);
    return contents;
}

std::string Concatenate(const fs::path& root, const std::vector<std::string>& paths) {
    std::string bundle;
    for (const std::string& path : paths) {
        const std::string bytes = util::ReadText(root / path);
        player::AppendInteger(bundle, path.size(), 4);
        // The path is appended while the arguments are worked out, so it lands before the size. A
        // file "clips/a" of 10 bytes takes 4 + 7 + 8 + 10 = 29 bytes.
        player::AppendInteger(bundle += path, bytes.size(), 8);
        bundle += bytes;
    }
    return bundle;
}

BundleInfo RowFor(const std::string& name, const std::string& scaleName, std::string_view bundle) {
    const auto [sizeBytes, hash128, crc] = Fingerprint::Of(bundle);
    // The path is "full/" and the name, or the name alone where the scale is empty;
    // AssetBundleLoader splits it again in the same way.
    return {name, fs::path(scaleName) / name, scaleName, sizeBytes, hash128, std::to_string(crc)};
}

}  // namespace

void BundleInfo::Describe(json::Fields& f) { FIELDS(name, path, scaleName, sizeBytes, hash128, crc); }

void AssetBundleDatabaseAssetEntry::Describe(json::Fields& f) { FIELDS(bundleName, assetPath); }

Fingerprint Fingerprint::Of(std::string_view bundle) {
    // Of zlib's two functions this one takes a size_t, so the length is not cut to the narrower
    // type that crc32 has.
    const auto crc = crc32_z(0, reinterpret_cast<const Bytef*>(bundle.data()), bundle.size());
    // The first 32 hex digits of the SHA-256, that is 128 of its 256 bits. They also name the
    // bundle's folder in the cache.
    return {std::ssize(bundle), services::HashUtilities::HexSha256(bundle).substr(0, 32),
            static_cast<std::uint32_t>(crc)};
}

BundleInfoLoader::BundleInfoLoader(const std::string& assetFolder) {
    const fs::path file = fs::path(assetFolder) / kBundleInfo;
    // Without the file the list stays empty and nothing is thrown; the lookups then answer with an
    // empty hash, CRC 0 and size -1.
    if (fs::exists(file)) bundleInfo = json::Read<std::vector<BundleInfo>>(util::ReadText(file));
    else util::LogError("Failed to load bundle_info.json");
}

const BundleInfo* BundleInfoLoader::Find(std::string_view name, std::string_view scaleName) const {
    const auto found = std::ranges::find_if(
        bundleInfo, [&](const BundleInfo& row) { return row.name == name && row.scaleName == scaleName; });
    return found == bundleInfo.end() ? nullptr : &*found;
}

std::string BundleInfoLoader::GetHash(std::string_view name, std::string_view scaleName) const {
    const BundleInfo* row = Find(name, scaleName);
    return row ? row->hash128 : "";
}

std::uint32_t BundleInfoLoader::GetCrc(std::string_view name, std::string_view scaleName) const {
    const BundleInfo* row = Find(name, scaleName);
    // The row has the CRC as decimal text. It goes up to 4294967295, too much for a signed 32-bit
    // number, so it is read as 64 bits and then narrowed.
    return row ? static_cast<std::uint32_t>(util::ParseNumber<std::int64_t>(row->crc).value_or(0)) : 0;
}

std::int64_t BundleInfoLoader::GetFileSize(std::string_view name, std::string_view scaleName) const {
    const BundleInfo* row = Find(name, scaleName);
    // No bundle has the size -1, so a fingerprint made for an unlisted one can never match real
    // bytes.
    return row ? row->sizeBytes : -1;
}

std::int64_t BundleInfoLoader::CalculateTotalSize(const std::vector<std::string>& bundlePaths) const {
    if (bundleInfo.empty()) return -1;
    std::int64_t total = 0;
    // Goes by the rows of the list: a path that is not listed adds nothing, and one asked for
    // twice is counted once.
    for (const BundleInfo& row : bundleInfo) total += std::ranges::count(bundlePaths, row.path) ? row.sizeBytes : 0;
    return total;
}

void AssetBundleDatabase::Load(const std::string& assetFolder) {
    const fs::path file = fs::path(assetFolder) / kDatabase;
    // Set before anything can go wrong, so that a missing file, or a list whose reading throws,
    // leaves the status at Failed.
    status_ = LoadStatus::Failed;
    if (!fs::exists(file))
        return util::LogError("AssetBundleDatabase.LoadDatabase() - Asset Bundle Database not found!");
    for (const auto& entry : json::Read<std::vector<AssetBundleDatabaseAssetEntry>>(util::ReadText(file))) Add(entry);
    status_ = LoadStatus::Succeeded;
}

void AssetBundleDatabase::Add(const AssetBundleDatabaseAssetEntry& entry) {
    assetPathToBundleLookup_[entry.assetPath] = entry.bundleName;
    bundleToAssetListLookup_[entry.bundleName].push_back(entry.assetPath);
    const std::size_t dot = entry.assetPath.rfind('.');
    if (dot == std::string::npos) return;
    const std::string resourcePath = entry.assetPath.substr(0, dot), extension = entry.assetPath.substr(dot + 1);
    // Must be looked up before the entry is written below. After "a.png", an "a.json" finds "png"
    // and stores the conflict mark; a third extension differs from the mark and so keeps it. The
    // bundle is simply that of the latest entry.
    const std::string* known = resourcePathToExtension_.Find(resourcePath);
    const bool isInConflict = known && *known != extension;
    resourcePathToExtension_[resourcePath] = isInConflict ? FILE_EXTENSION_CONFLICT : extension;
    resourcePathToBundleLookup_[resourcePath] = entry.bundleName;
}

std::vector<std::string> AssetBundleDatabase::AllBundleNames() const {
    std::vector<std::string> names;
    for (const auto& [name, assetPaths] : bundleToAssetListLookup_) names.push_back(name);
    return names;
}

const std::string* AssetBundleDatabase::FindBundleForAssetPath(const std::string& path) const {
    // From the strictest to the loosest: the full path, then the path without its extension, then
    // any asset path that contains it. Null if even that finds none.
    if (const std::string* bundle = assetPathToBundleLookup_.Find(path)) return bundle;
    if (const std::string* bundle = resourcePathToBundleLookup_.Find(path)) return bundle;
    return FindFirstContaining(assetPathToBundleLookup_, path);
}

const std::string* AssetBundleDatabase::FindBundleForResourcePath(const std::string& path) const {
    const std::string* bundle = resourcePathToBundleLookup_.Find(path);
    return bundle ? bundle : FindFirstContaining(resourcePathToBundleLookup_, path);
}

std::optional<std::string> AssetBundleDatabase::GetExtensionForResourcePath(const std::string& path) const {
    const std::string* extension = resourcePathToExtension_.Find(path);
    // Nothing means an unknown path, while the empty string below means a known one whose
    // extension cannot be decided.
    if (!extension) return std::nullopt;
    if (*extension != FILE_EXTENSION_CONFLICT) return *extension;
    util::LogError(
        fmt::format("The extension lookup has several entries for {}: give one to ResourceLoader.Load()", path));
    return "";
}

std::vector<std::string> AssetBundleDatabase::FindAllAssetPathsInDirectory(std::string_view path,
                                                                           const std::string& bundleName,
                                                                           std::string_view extension) const {
    const std::vector<std::string>* all = bundleToAssetListLookup_.Find(bundleName);
    if (!all) return {};
    // The extension is given without its dot: "png" looks for ".png". An empty one gives an empty
    // ending, which every path has.
    const std::string ending = extension.empty() ? "" : "." + std::string(extension);
    std::vector<std::string> found = *all;
    // The path is a plain prefix and need not end at a folder: "tex" keeps "textures/a.png" too.
    std::erase_if(found, [&](const std::string& one) { return !one.starts_with(path) || !one.ends_with(ending); });
    return found;
}

BuildInfo::BuildInfo(const std::string& assetFolder)
    : BuildId(LoadTextAsset(assetFolder + "/build-number")),
      AssetBundleId(LoadTextAsset(assetFolder + "/build-number-asset-bundle")),
      AssetBundleRandomKey(LoadTextAsset(assetFolder + "/asset-bundle-randomKey")) {}

// Text that is not a number gives 0, as a missing file does.
int BuildInfo::GetBundleVersion() const { return util::ParseNumber<int>(AssetBundleId).value_or(0); }

std::string BuildInfo::GetRemoteURLWithBuildNumber(std::string_view assetServer) const {
    // The server may also be a local folder: Pack passes the one it is to fill, so that the files
    // lie there just as the address will name them.
    return fmt::format("{}/kavu/production/build_{}_{}", assetServer, AssetBundleId, AssetBundleRandomKey);
}

void Unpack(std::string_view bundle, const Fingerprint& listed, const std::vector<std::string>& assetPaths,
            const std::string& folder) {
    // Comes before any file is touched, so a bad bundle leaves the cache as it was. The layout is
    // only read once the bytes are known to match.
    if (Fingerprint::Of(bundle) != listed) throw std::runtime_error("its size, hash or CRC is not the listed one");
    const fs::path beside = folder + ".part";
    // Clears what an interrupted run may have left, or its files would end up in the finished
    // folder.
    fs::remove_all(beside);
    fs::create_directories(beside);
    while (!bundle.empty()) {
        const std::string_view path = player::TakeBytes(bundle, player::TakeInteger(bundle, 4));
        const std::string_view bytes = player::TakeBytes(bundle, player::TakeInteger(bundle, 8));
        // A file that is not among the asset paths is not written, but its bytes have been taken
        // already, so the next one starts in the right place.
        if (std::ranges::count(assetPaths, path)) Write(beside / path, bytes);
    }
    // Last of all: the loader takes a folder of this name as a complete bundle, and until now the
    // files were under ".part".
    fs::rename(beside, folder);
}

void Pack(const std::string& assetFolder, const std::string& servedFolder) {
    const fs::path root = assetFolder;
    // The loose files are removed at the end of a run, so a second one could not make the same
    // bundles again.
    if (fs::exists(root / kDatabase)) throw std::runtime_error(assetFolder + " is packed already");
    const fs::path served =
        fs::path(BuildInfo(assetFolder).GetRemoteURLWithBuildNumber(servedFolder)) / GetPlatformName();
    std::vector<BundleInfo> infos;
    std::vector<AssetBundleDatabaseAssetEntry> database;
    for (const auto& [name, paths] : SortIntoBundles(assetFolder)) {
        const std::string bundle = Concatenate(root, paths);
        const bool isMain = std::ranges::count(kMainSet, name);
        const BundleInfo& info = infos.emplace_back(RowFor(name, isMain ? "full" : "", bundle));
        // Only the main set can go to the served folder. The launch bundles always stay in the
        // package, where LoadLaunchBundles reads them without a network.
        Write((isMain && !servedFolder.empty() ? served : root / kStreamingFolder) / info.path, bundle);
        for (const std::string& path : paths) database.push_back({name, path});
    }
    Write(root / kBundleInfo, json::Write(infos));
    Write(root / kDatabase, json::Write(database));
    // An empty file whose name alone records where the main set went.
    Write(root / (servedFolder.empty() ? kStreamingMarker : kRemoteMarker), "");
    // Done when the bundles, lists and marker are written; an error thrown earlier leaves the
    // sources in place. Only packed files are in the database, so documents and texts remain.
    for (const AssetBundleDatabaseAssetEntry& entry : database) fs::remove(root / entry.assetPath);
}

}  // namespace app::bundles
