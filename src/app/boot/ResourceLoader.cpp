#include "app/boot/ResourceLoader.h"

#include <algorithm>
#include <filesystem>

#include <fmt/format.h>

#include "display/Quality.h"
#include "player/GameContext.h"
#include "player/settings/SkuSettings.h"
#include "services/Context.h"
#include "util/Log.h"
#include "widgets/Context.h"

namespace app {

namespace fs = std::filesystem;

ResourceLoader::ResourceLoader(std::string assetFolder, const std::string& dataFolder, const std::string& cacheFolder)
    : buildInfo(assetFolder),
      assetFolder_(std::move(assetFolder)),
      useBundlesStreaming_(fs::exists(fs::path(assetFolder_) / bundles::kStreamingMarker)) {
    instance = this;
    if (!useBundlesStreaming_ && !fs::exists(fs::path(assetFolder_) / bundles::kRemoteMarker)) return;
    database_.Load(assetFolder_);
    assetBundleLoader_ = std::make_unique<AssetBundleLoader>(
        AssetBundleLoader::Folders{assetFolder_, dataFolder, cacheFolder}, database_, buildInfo.AssetBundleId);
    assetBundleLoader_->LoadLaunchBundles();
}

std::string ResourceLoader::Locate(const std::string& assetPath) const {
    const std::string* bundle = database_.FindBundleForAssetPath(assetPath);
    const std::string folder = bundle ? assetBundleLoader_->FolderOf(*bundle) : "";
    return (folder.empty() ? assetFolder_ : folder) + "/" + assetPath;
}

async::Routine ResourceLoader::MainLoadAssetBundlesTask(services::Context* online,
                                                        ProgressMessageObject* progressMessage) {
    if (!UseBundles()) co_return;
    if (assetBundlesHaveAlreadyLoaded_)
        co_return util::LogInformation("**** Asset bundles have already loaded. Skipping second load ****");

    const AssetBundleLoader& loader = *assetBundleLoader_;
    for (const async::RoutineHandle load = StartRoutine(LoadMegabundleSetAsync(online)); load.IsRunning();) {
        const int shownIndex = std::min(loader.currentBundleIndex + 1, loader.totalBundleCount);
        progressMessage->Set(loader.progress, loader.internetConnectivityError
                                                  ? widgets::GetText("Waiting for internet connection")
                                                  : fmt::format("{}/{}", shownIndex, loader.totalBundleCount));
        co_await async::NextFrame();
    }
    progressMessage->Reset();
    assetBundlesHaveAlreadyLoaded_ = true;
}

async::Routine ResourceLoader::LoadMegabundleSetAsync(services::Context* online) {
    display::DeviceScaleCheck check;
    check.AddExtraAndroidSettings(widgets::Context().sku.Instance()->settings.quality.resolution);
    const std::string scaleName(check.GetDeviceScaleName());
    if (useBundlesStreaming_) co_return co_await assetBundleLoader_->LoadStreamingBundles(scaleName);
    co_await assetBundleLoader_->LoadRemoteBundles(&online->network,
                                                   online->settings.assetServerUrl + buildInfo.RemotePath(), scaleName);
}

}  // namespace app
