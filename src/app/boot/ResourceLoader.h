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
    bool RemoteBundles() const { return UseBundles() && !UseBundlesStreaming(); }

    // The step of the start-up that brings in the main set.
    async::Routine MainLoadAssetBundlesTask(services::Context* online, ProgressMessageObject* progressMessage);

    // Where a file of the asset folder lies, for code that reads it later. One in a bundle is there once that is
    // loaded.
    std::string Locate(const std::string& assetPath) const;
    // The bytes of a file, wherever the build keeps it. Of one in a bundle the extension may be left out.
    std::optional<std::string> Load(const std::string& path, std::optional<std::string> extension = {}) const;

    // These find nothing in a build without bundles.
    std::optional<std::string> LoadFromBundle(const std::string& fullPathIncludingExtension,
                                              const std::string& bundleName) const;
    std::vector<std::string> LoadAllAssetsInDirectory(std::string_view path, const std::string& bundleName,
                                                      std::string_view extension) const;
    std::vector<std::string> LoadAllAssetsInBundle(const std::string& bundleName) const;
    void GetAsset(const std::string& path, AssetBundleLoader::AssetCallback callback) const;  // in a later frame

    const bundles::BuildInfo buildInfo;

private:
    std::string GetAssetBundleURL(const services::Context& online) const;  // empty for those of the package
    async::Routine LoadMegabundleSetAsync(services::Context* online);

    std::string assetFolder_;
    bool useBundlesStreaming_;
    bool assetBundlesHaveAlreadyLoaded_ = false;
    bundles::AssetBundleDatabase database_;
    std::unique_ptr<AssetBundleLoader> assetBundleLoader_;
};

}  // namespace app
