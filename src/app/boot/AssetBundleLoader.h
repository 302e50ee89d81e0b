#pragma once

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
// A bundle that the cache has counts as loaded from the start.
class AssetBundleLoader final : public async::Living {
public:
    static constexpr const char* AssetBundleIDCacheFileName = "asset_bundle_id.txt";

    struct Folders {
        std::string assets, data, cache;
    };
    // The cache is emptied when it is another build's.
    AssetBundleLoader(const Folders& folders, const bundles::AssetBundleDatabase& database,
                      const std::string& bundleId);
    ~AssetBundleLoader() override { Die(); }

    void LoadLaunchBundles();  // at once; throws
    // Those of one scale. A download that fails is tried again every five seconds, for ever; a bundle of the package is
    // not.
    async::Routine LoadRemoteBundles(services::Network* network, std::string urlBase, std::string scaleName);
    async::Routine LoadStreamingBundles(std::string scaleName);

    BundleLoadStatus GetBundleStatus(std::string_view name) const;
    std::string FolderOf(std::string_view name) const;  // where its files are once it is loaded; empty for a stranger

    float progress = 0;
    int currentBundleIndex = 0, totalBundleCount = 0;
    bool internetConnectivityError = false;

private:
    struct BundleEntry {
        bundles::BundleInfo info;
        std::string folder;
        BundleLoadStatus status = BundleLoadStatus::NotLoaded;
    };

    const BundleEntry* GetBundleEntry(std::string_view name) const;
    std::vector<BundleEntry*> BeginSet(std::string_view scaleName);
    async::Routine LoadRemoteBundle(services::Network* network, std::string url, BundleEntry* entry);
    async::Routine LoadStreamingBundle(BundleEntry* entry);
    async::Routine UnpackBeside(BundleEntry* entry, util::Delegate<std::string()> read);
    void Unpack(const BundleEntry& entry, std::string_view bytes) const;
    std::string ReadFromPackage(const BundleEntry& entry) const;
    void ShowBytes(double bytesOfCurrent);

    std::string assetFolder_;
    const bundles::AssetBundleDatabase& database_;
    std::vector<BundleEntry> entries_;
    double totalBytesLoaded_ = 0, totalBytesToLoad_ = 0;
};

}  // namespace app
