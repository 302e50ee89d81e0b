#pragma once

#include <string>
#include <vector>

#include "app/boot/AssetBundles.h"
#include "async/Task.h"
#include "util/OrderedMap.h"

namespace services {
class Context;
}

namespace app {

enum class BundleLoadStatus { NotLoaded, Loading, Loaded, Failed };

// Knows where each asset's file lies, and brings in the bundles of a build that has any (see AssetBundles.h): from the
// package or from the asset server, checked, and unpacked into the cache under their hash. It lasts over a restart.
class ResourceLoader final : public async::Living {
public:
    static inline async::Weak<ResourceLoader> instance;

    // The launch bundles are there when this returns. Throws if the lists of a build with bundles cannot be read.
    ResourceLoader(std::string assetFolder, const std::string& dataFolder, const std::string& cacheFolder);

    bool UseBundles() const { return !bundles_.empty(); }
    bool UseBundlesStreaming() const { return isStreaming_; }
    // Of a file of the asset folder. One in a bundle is there once that is loaded.
    std::string Locate(const std::string& assetPath) const;

    // A download that fails is tried again every five seconds, for ever; a bundle of the package is not.
    async::Routine LoadMegabundleSetAsync(services::Context* online, std::string scaleName);
    BundleLoadStatus GetBundleStatus(std::string_view name) const;

    const bundles::BuildInfo buildInfo;
    // For the loading screen.
    bool IsLoadingBundles = false, internetConnectivityError = false;
    float progress = 0;
    int currentBundleIndex = 0, totalBundleCount = 0;

private:
    struct Bundle {
        bundles::BundleInfo info;
        std::vector<std::string> assetPaths;
        std::string folder;  // in the cache
        BundleLoadStatus status = BundleLoadStatus::NotLoaded;
    };

    void ReadLists();
    void ClearCacheOfOtherBuild(const std::string& dataFolder) const;
    std::string ReadFromPackage(const Bundle& bundle) const;
    async::Routine Load(services::Context* online, Bundle* bundle);

    std::string assetFolder_, cacheFolder_;
    bool isStreaming_ = false;
    std::vector<Bundle> bundles_;
    util::OrderedMap<std::string, std::size_t> bundleOfAsset_;
};

}  // namespace app
