#pragma once

#include <memory>
#include <string>

#include "app/boot/AssetBundleLoader.h"
#include "app/boot/StatusMessages.h"

namespace services {
class Context;
}

namespace app {

// Knows where each asset's file lies: in the asset folder, or in a bundle of a build that has any (see AssetBundles.h).
// It lasts over a restart of the game.
class ResourceLoader final : public async::Living {
public:
    static inline async::Weak<ResourceLoader> instance;

    // The launch bundles are there when this returns.
    ResourceLoader(std::string assetFolder, const std::string& dataFolder, const std::string& cacheFolder);
    ~ResourceLoader() override { Die(); }

    bool UseBundles() const { return bool(assetBundleLoader_); }
    bool UseBundlesStreaming() const { return useBundlesStreaming_; }
    // Of a file of the asset folder. One in a bundle is there once that is loaded.
    std::string Locate(const std::string& assetPath) const;

    // The step of the start-up that brings in the main set.
    async::Routine MainLoadAssetBundlesTask(services::Context* online, ProgressMessageObject* progressMessage);

    const bundles::BuildInfo buildInfo;

private:
    async::Routine LoadMegabundleSetAsync(services::Context* online);

    std::string assetFolder_;
    bool useBundlesStreaming_;
    bool assetBundlesHaveAlreadyLoaded_ = false;
    bundles::AssetBundleDatabase database_;
    std::unique_ptr<AssetBundleLoader> assetBundleLoader_;
};

}  // namespace app
