#pragma once

#include <cstdint>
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

struct BundleInfo {
    std::string name, path, scaleName;
    std::int64_t sizeBytes = 0;
    std::string hash128, crc;
    void Describe(json::Fields& f);

    static BundleInfo Of(std::string name, std::string scaleName, std::string_view bundle);
    friend bool operator==(const BundleInfo&, const BundleInfo&) = default;
};

struct AssetBundleDatabaseAssetEntry {
    std::string bundleName, assetPath;  // from the asset folder
    void Describe(json::Fields& f);
};

// The rows of `kBundleInfo`; none, with an error in the log, if there is no such file.
std::vector<BundleInfo> LoadBundleInfo(const std::string& assetFolder);

// Which bundle has which file. Without its own file it knows of none, and all are sought in the asset folder.
class AssetBundleDatabase {
public:
    void Load(const std::string& assetFolder);

    const std::string* FindBundleForAssetPath(const std::string& assetPath) const;
    std::vector<std::string> FindAllAssetPathsInDirectory(std::string_view path, std::string_view bundleName) const;

private:
    util::OrderedMap<std::string, std::string> assetPathToBundleLookup_;
};

// The text resources that whoever builds a release may put into the asset folder; "0" for one that is not there.
struct BuildInfo {
    explicit BuildInfo(const std::string& assetFolder);
    std::string BuildId, AssetBundleId, AssetBundleRandomKey;

    std::string RemotePath() const;  // of this build's bundles, below the asset server
};

// Checks it against its row of the list, then writes the files that the database names into a new folder, whole or not
// at all. Throws std::runtime_error.
void Unpack(std::string_view bundle, const BundleInfo& info, const std::vector<std::string>& assetPaths,
            const std::string& folder);

// Turns a built asset folder into one with bundles, in place. With a `servedFolder` the main set goes there, for a
// host.
void Pack(const std::string& assetFolder, const std::string& servedFolder = {});

}  // namespace app::bundles
