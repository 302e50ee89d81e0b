#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "util/OrderedMap.h"

namespace json {
class Fields;
}

// A build may take its pictures, sounds and game data out of its asset folder and ship them in bundles. What is left
// there says so by a marker file, and lists the bundles and what is in which.
namespace app::bundles {

inline constexpr const char* kStreamingMarker = "bundles_streaming";  // they lie in the package
inline constexpr const char* kRemoteMarker = "use_bundles";           // they are downloaded
inline constexpr const char* kBundleInfo = "bundle_info";
inline constexpr const char* kDatabase = "AssetBundle_Database";
inline constexpr const char* kStreamingFolder = "streaming";  // in the asset folder

// What the screens of the start-up need. These are in the package either way.
inline constexpr const char* kLaunchBundles[] = {"initial_loading_ui_assets", "initial_loading_ui"};
inline constexpr const char* kMainSet[] = {"kavu_megabundle", "resource_bundle", "sprite_atlases"};

// Shows that a bundle is whole, and is the one that the build made.
struct Fingerprint {
    std::int64_t sizeBytes;
    std::string hash128;
    std::uint32_t crc;

    static Fingerprint Of(std::string_view bundle);
    friend bool operator==(const Fingerprint&, const Fingerprint&) = default;
};

struct BundleInfo {
    std::string name, path, scaleName;
    std::int64_t sizeBytes = 0;
    std::string hash128, crc;
    void Describe(json::Fields& f);
};

// The rows of `kBundleInfo`. That there is no such file is logged.
class BundleInfoLoader {
public:
    explicit BundleInfoLoader(const std::string& assetFolder);

    // Empty, 0 and -1 for one that is not listed.
    std::string GetHash(std::string_view name, std::string_view scaleName) const;
    std::uint32_t GetCrc(std::string_view name, std::string_view scaleName) const;
    std::int64_t GetFileSize(std::string_view name, std::string_view scaleName) const;
    std::int64_t CalculateTotalSize(const std::vector<std::string>& bundlePaths) const;

    std::vector<BundleInfo> bundleInfo;

private:
    const BundleInfo* Find(std::string_view name, std::string_view scaleName) const;
};

struct AssetBundleDatabaseAssetEntry {
    std::string bundleName, assetPath;
    void Describe(json::Fields& f);
};

// Which bundle has which file. An asset path is the file's from the asset folder, a resource path the same without its
// extension. Without its own file it knows of none, and all are sought in the asset folder.
class AssetBundleDatabase {
public:
    enum class LoadStatus { Unloaded, Succeeded, Failed };

    void Load(const std::string& assetFolder);
    bool AssetBundlesAreLoaded() const { return status_ == LoadStatus::Succeeded; }
    bool Contains(const std::string& assetPath) const { return assetPathToBundleLookup_.Find(assetPath); }
    std::vector<std::string> AllBundleNames() const;

    // If no path is equal to this one, the first that contains it counts. FindBundleForAssetPath takes a resource path
    // too.
    const std::string* FindBundleForAssetPath(const std::string& path) const;
    const std::string* FindBundleForResourcePath(const std::string& path) const;
    // If several files differ only in their extension, it is empty, with an error in the log.
    std::optional<std::string> GetExtensionForResourcePath(const std::string& path) const;
    // Of any extension, if none is given.
    std::vector<std::string> FindAllAssetPathsInDirectory(std::string_view path, const std::string& bundleName,
                                                          std::string_view extension = {}) const;

private:
    using Lookup = util::OrderedMap<std::string, std::string>;
    static constexpr const char* FILE_EXTENSION_CONFLICT = "*";
    void Add(const AssetBundleDatabaseAssetEntry& entry);

    Lookup assetPathToBundleLookup_, resourcePathToBundleLookup_, resourcePathToExtension_;
    util::OrderedMap<std::string, std::vector<std::string>> bundleToAssetListLookup_;
    LoadStatus status_ = LoadStatus::Unloaded;
};

// The text resources that whoever builds a release may put into the asset folder; "0" for one that is not there.
struct BuildInfo {
    explicit BuildInfo(const std::string& assetFolder);
    std::string BuildId, AssetBundleId, AssetBundleRandomKey;

    int GetBundleVersion() const;  // the id as a number, else 0
    // Of this build's bundles; those of a platform lie in a folder below it.
    std::string GetRemoteURLWithBuildNumber(std::string_view assetServer) const;
};

inline const char* GetPlatformName() { return "unknown_platform"; }  // asset servers have no name for Linux

// Checks it, then writes the files that the database names into a new folder, whole or not at all. Throws
// std::runtime_error.
void Unpack(std::string_view bundle, const Fingerprint& listed, const std::vector<std::string>& assetPaths,
            const std::string& folder);

// Turns a built asset folder into one with bundles, in place. With a `servedFolder` the main set goes there, for a
// host.
void Pack(const std::string& assetFolder, const std::string& servedFolder = {});

}  // namespace app::bundles
