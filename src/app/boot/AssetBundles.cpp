#include "app/boot/AssetBundles.h"

#include <zlib.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include <fmt/format.h>

#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "json/Json.h"
#include "player/files/Packing.h"
#include "services/Hashes.h"
#include "util/Files.h"
#include "util/Log.h"

// A bundle is its files one after the other: the length of the path in 4 bytes, the path, the size in 8, the bytes.
namespace app::bundles {
namespace {

namespace fs = std::filesystem;

void Write(const fs::path& path, std::string_view bytes) {
    fs::create_directories(path.parent_path());
    util::ReplaceFile(path, bytes);
}

std::string ReadOrZero(const fs::path& path) { return fs::exists(path) ? util::ReadText(path) : "0"; }

// The pieces of the interface have plain names; the quorbs hop on the loading screen.
std::set<std::string> LaunchTextures(const std::string& assetFolder) {
    const engine::Assets assets(assetFolder);
    std::set<std::string> files;
    for (const std::string_view name : assets.SpriteNames()) {
        if (name.find('/') == name.npos || name.starts_with("Portraits/Quorbs/") || name == "Icons/Window") {
            files.insert(fs::path(assets.FindSprite(name)->texture->File()).lexically_relative(assetFolder));
        }
    }
    return files;
}

// Documents and texts stay where they are.
std::map<std::string, std::vector<std::string>> SortIntoBundles(const std::string& assetFolder) {
    const std::set<std::string> launchTextures = LaunchTextures(assetFolder);
    std::map<std::string, std::vector<std::string>> contents;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(assetFolder)) {
        const std::string path = entry.path().lexically_relative(assetFolder);
        const char* bundle = launchTextures.contains(path)   ? kLaunchBundles[0]
                             : path.starts_with("fonts/")    ? kLaunchBundles[1]
                             : path == engine::kGameDataFile ? kMainSet[0]
                             : path.starts_with("clips/")    ? kMainSet[1]
                             : path.starts_with("textures/") ? kMainSet[2]
                                                             : nullptr;
        if (bundle && entry.is_regular_file()) contents[bundle].push_back(path);
    }
    for (auto& [bundle, paths] : contents) std::ranges::sort(paths);
    return contents;
}

}  // namespace

void BundleInfo::Describe(json::Fields& f) { FIELDS(name, path, scaleName, sizeBytes, hash128, crc); }

void AssetBundleDatabaseAssetEntry::Describe(json::Fields& f) { FIELDS(bundleName, assetPath); }

BundleInfo BundleInfo::Of(std::string name, std::string scaleName, std::string_view bundle) {
    const auto crc = crc32_z(0, reinterpret_cast<const Bytef*>(bundle.data()), bundle.size());
    const std::string path = scaleName.empty() ? name : scaleName + "/" + name;
    return {std::move(name),
            path,
            std::move(scaleName),
            std::ssize(bundle),
            services::HashUtilities::HexSha256(bundle).substr(0, 32),
            std::to_string(crc)};
}

std::vector<BundleInfo> LoadBundleInfo(const std::string& assetFolder) {
    const fs::path file = fs::path(assetFolder) / kBundleInfo;
    if (fs::exists(file)) return json::Read<std::vector<BundleInfo>>(util::ReadText(file));
    util::LogError("Failed to load bundle_info.json");
    return {};
}

void AssetBundleDatabase::Load(const std::string& assetFolder) {
    const fs::path file = fs::path(assetFolder) / kDatabase;
    if (!fs::exists(file))
        return util::LogError("AssetBundleDatabase.LoadDatabase() - Asset Bundle Database not found!");
    for (const auto& entry : json::Read<std::vector<AssetBundleDatabaseAssetEntry>>(util::ReadText(file)))
        assetPathToBundleLookup_[entry.assetPath] = entry.bundleName;
}

const std::string* AssetBundleDatabase::FindBundleForAssetPath(const std::string& assetPath) const {
    return assetPathToBundleLookup_.Find(assetPath);
}

std::vector<std::string> AssetBundleDatabase::FindAllAssetPathsInDirectory(std::string_view path,
                                                                           std::string_view bundleName) const {
    std::vector<std::string> found;
    for (const auto& [assetPath, bundle] : assetPathToBundleLookup_) {
        if (bundle == bundleName && assetPath.starts_with(path)) found.push_back(assetPath);
    }
    return found;
}

BuildInfo::BuildInfo(const std::string& assetFolder)
    : BuildId(ReadOrZero(assetFolder + "/build-number")),
      AssetBundleId(ReadOrZero(assetFolder + "/build-number-asset-bundle")),
      AssetBundleRandomKey(ReadOrZero(assetFolder + "/asset-bundle-randomKey")) {}

std::string BuildInfo::RemotePath() const {
    return fmt::format("/kavu/production/build_{}_{}/unknown_platform", AssetBundleId, AssetBundleRandomKey);
}

void Unpack(std::string_view bundle, const BundleInfo& info, const std::vector<std::string>& assetPaths,
            const std::string& folder) {
    if (BundleInfo::Of(info.name, info.scaleName, bundle) != info)
        throw std::runtime_error("its size, hash or CRC is not the listed one");
    const fs::path beside = folder + ".part";
    fs::remove_all(beside);
    fs::create_directories(beside);
    while (!bundle.empty()) {
        const std::string_view path = player::TakeBytes(bundle, player::TakeInteger(bundle, 4));
        const std::string_view bytes = player::TakeBytes(bundle, player::TakeInteger(bundle, 8));
        if (std::ranges::count(assetPaths, path)) Write(beside / path, bytes);
    }
    fs::rename(beside, folder);
}

void Pack(const std::string& assetFolder, const std::string& servedFolder) {
    const fs::path root = assetFolder;
    if (fs::exists(root / kDatabase)) throw std::runtime_error(assetFolder + " is packed already");
    std::vector<BundleInfo> infos;
    std::vector<AssetBundleDatabaseAssetEntry> database;
    for (const auto& [name, paths] : SortIntoBundles(assetFolder)) {
        std::string bundle;
        for (const std::string& path : paths) {
            const std::string bytes = util::ReadText(root / path);
            player::AppendInteger(bundle, path.size(), 4);
            player::AppendInteger(bundle += path, bytes.size(), 8);
            bundle += bytes;
            database.push_back({name, path});
        }
        const bool isMain = std::ranges::count(kMainSet, name);
        const BundleInfo& info = infos.emplace_back(BundleInfo::Of(name, isMain ? "full" : "", bundle));
        const fs::path place = isMain && !servedFolder.empty()
                                   ? fs::path(servedFolder + BuildInfo(assetFolder).RemotePath())
                                   : root / kStreamingFolder;
        Write(place / info.path, bundle);
    }
    Write(root / kBundleInfo, json::Write(infos));
    Write(root / kDatabase, json::Write(database));
    Write(root / (servedFolder.empty() ? kStreamingMarker : kRemoteMarker), "");
    for (const AssetBundleDatabaseAssetEntry& entry : database) fs::remove(root / entry.assetPath);
}

}  // namespace app::bundles
