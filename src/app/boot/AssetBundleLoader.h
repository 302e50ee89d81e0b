#pragma once

#include <list>
#include <optional>
#include <string>
#include <vector>

#include "app/boot/AssetBundles.h"
#include "async/Task.h"

namespace services {
class Network;
}

namespace app {

enum class BundleLoadStatus { NotLoaded, Loading, Loaded, Failed };

// Brings in bundles, from the package or from the asset server: checked, and unpacked into the cache under their hash.
// One that the cache has counts as loaded from the start; one that the build does not list cannot be checked, and
// fails. Bundles are asked for by their path, "full/sprite_atlases", and known by its last part. An asset is the bytes
// of a file.
class AssetBundleLoader final : public async::Living {
public:
    static constexpr const char* AssetBundleIDCacheFileName = "asset_bundle_id.txt";
    using AssetCallback = util::Delegate<void(std::optional<std::string>)>;

    struct Folders {
        std::string assets, data, cache;
    };
    // The cache is emptied when it is another build's.
    AssetBundleLoader(const Folders& folders, const bundles::AssetBundleDatabase& database,
                      const std::string& bundleId);
    ~AssetBundleLoader() override { Die(); }

    void LoadLaunchBundles();  // at once; throws
    // From below that address, or without one from the package. A download that fails is tried again every five
    // seconds, for ever; a bundle of the package is not.
    async::Routine LoadAsync(std::vector<std::string> bundleNames, services::Network* network, std::string urlBase);

    BundleLoadStatus GetBundleStatus(std::string_view name) const;
    std::string FolderOf(std::string_view name) const;  // where its files are once it is loaded; empty if unknown

    // Nothing for an asset that the bundle lacks. Of a bundle that is not loaded: an error in the log, and no callback.
    std::optional<std::string> GetAssetSync(const std::string& assetName, const std::string& bundleName) const;
    std::vector<std::string> LoadAllAssets(const std::string& bundleName) const;
    void GetAssetAsync(std::string assetName, const std::string& bundleName, AssetCallback callback);

    float progress = 0;
    int currentBundleIndex = 0, totalBundleCount = 0;
    bool internetConnectivityError = false;

private:
    struct BundleEntry {
        std::string name, path;
        bundles::Fingerprint listed;
        std::string folder;  // empty if it is not listed
        BundleLoadStatus status = BundleLoadStatus::NotLoaded;
    };

    void ClearCachedBundles() const;
    const BundleEntry* GetBundleEntry(std::string_view name) const;
    BundleEntry& AddBundleEntry(const std::string& path);       // unless it is there
    const BundleEntry* GetBundle(std::string_view name) const;  // a loaded one, else it logs
    static bool IsBundleLoadedOrLoading(const BundleEntry& entry);
    static void ProcessBundleResult(BundleEntry& entry, std::optional<std::string_view> failure);

    async::Routine LoadRemoteBundles(std::vector<std::string> bundleNames, services::Network* network,
                                     std::string urlBase);
    async::Routine LoadStreamingBundles(std::vector<std::string> bundleNames);
    async::Routine LoadRemoteBundle(services::Network* network, std::string url, BundleEntry* entry);
    async::Routine LoadStreamingBundle(BundleEntry* entry);
    async::Routine RunBeside(util::Delegate<void()> work);
    async::Routine ReadBeside(std::string file, AssetCallback callback);
    void Unpack(const BundleEntry& entry, std::string_view bytes) const;
    std::string ReadFromPackage(const BundleEntry& entry) const;
    void ShowBytes(double bytesOfCurrent);

    std::string assetFolder_, cacheFolder_;
    const bundles::AssetBundleDatabase& database_;
    const bundles::BundleInfoLoader bundleInfoLoader_;
    std::list<BundleEntry> bundles_;  // loads under way point into it
    double totalBytesLoaded_ = 0, totalBytesToLoad_ = 0;
};

}  // namespace app
