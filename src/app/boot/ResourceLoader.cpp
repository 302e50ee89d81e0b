/*
 * Finds and reads asset files, out of bundles where the build has them and else out of the asset
 * folder. The constructor settles which by looking for marker files. After that the database tells
 * which bundle a path is in, and the bundle loader gets the bytes. The launch bundles come in
 * during construction, the main set in a routine that reports its progress frame by frame. Without
 * bundles the database is not loaded and the loader stays null, so a query has to ask one of them
 * before it uses the loader.
 */
#include "app/boot/ResourceLoader.h"

#include <algorithm>
#include <filesystem>

#include <fmt/format.h>

#include "display/Quality.h"
#include "player/GameContext.h"
#include "player/settings/SkuSettings.h"
#include "services/Context.h"
#include "util/Files.h"
#include "util/Log.h"
#include "widgets/Context.h"

namespace app {

namespace fs = std::filesystem;

// Members are set in the order the class declares them: `buildInfo` reads the parameter before it
// is moved from, and the marker check reads the member after. Changing the order of the
// declarations would make one of them read an empty path.
ResourceLoader::ResourceLoader(std::string assetFolder, const std::string& dataFolder, const std::string& cacheFolder)
    : buildInfo(assetFolder),
      assetFolder_(std::move(assetFolder)),
      useBundlesStreaming_(fs::exists(fs::path(assetFolder_) / bundles::kStreamingMarker)) {
    instance = this;
    // With neither marker the loader stays null, which is what makes UseBundles() false from then
    // on.
    if (!useBundlesStreaming_ && !fs::exists(fs::path(assetFolder_) / bundles::kRemoteMarker)) return;
    database_.Load(assetFolder_);
    assetBundleLoader_ = std::make_unique<AssetBundleLoader>(
        AssetBundleLoader::Folders{assetFolder_, dataFolder, cacheFolder}, database_, buildInfo.AssetBundleId);
    assetBundleLoader_->LoadLaunchBundles();
}

std::string ResourceLoader::Locate(const std::string& assetPath) const {
    // Contains() guards both dereferences: the bundle name, which is null for an unknown path, and
    // the loader, which is null in a build without bundles.
    const std::string folder =
        database_.Contains(assetPath) ? assetBundleLoader_->FolderOf(*database_.FindBundleForAssetPath(assetPath)) : "";
    // A bundle folder of "/cache" and the path "ui/a.png" give "/cache/ui/a.png". An empty folder
    // means the asset folder. Whether the file exists is not checked.
    return (folder.empty() ? assetFolder_ : folder) + "/" + assetPath;
}

// A bundle is used only for the exact path of a file in it. A path that is just a part of that one may be a file of the
// asset folder.
std::optional<std::string> ResourceLoader::Load(const std::string& path, std::optional<std::string> extension) const {
    // "ui/a" with the extension "png" becomes "ui/a.png". If neither the caller nor the database
    // has an extension, the path is used as it stands.
    if (!extension) extension = database_.GetExtensionForResourcePath(path);
    const std::string assetPath = extension ? path + "." + *extension : path;
    if (database_.Contains(assetPath))
        return assetBundleLoader_->GetAssetSync(assetPath, *database_.FindBundleForAssetPath(assetPath));
    const fs::path file = fs::path(assetFolder_) / assetPath;
    // A missing file or a directory gives nothing, which a caller can tell from a file that is
    // there but empty.
    return fs::is_regular_file(file) ? std::optional(util::ReadText(file)) : std::nullopt;
}

// The caller names the bundle, so the database is not asked.
std::optional<std::string> ResourceLoader::LoadFromBundle(const std::string& fullPathIncludingExtension,
                                                          const std::string& bundleName) const {
    util::LogInformation(fmt::format("Running ResourceLoader.LoadFromBundle() for path: {}\nFrom bundle name: {}",
                                     fullPathIncludingExtension, bundleName));
    return UseBundles() ? assetBundleLoader_->GetAssetSync(fullPathIncludingExtension, bundleName) : std::nullopt;
}

// Files that give nothing are left out, so the result can be shorter than the list of paths, and
// an index in one need not fit the other.
std::vector<std::string> ResourceLoader::LoadAllAssetsInDirectory(std::string_view path, const std::string& bundleName,
                                                                  std::string_view extension) const {
    util::LogInformation(fmt::format("Executing: LoadAllAssetsInDirectory({}, {}, {})", path, bundleName, extension));
    std::vector<std::string> assets;
    if (!database_.AssetBundlesAreLoaded()) {
        util::LogInformation("ResourceLoader.database is null");
        return assets;
    }
    const std::vector<std::string> pathList = database_.FindAllAssetPathsInDirectory(path, bundleName, extension);
    util::LogInformation(fmt::format("{} in pathList", pathList.size()));
    // The try is around the whole loop: if the third of five files throws, the first two are
    // returned and the last two are not tried.
    try {
        for (const std::string& assetPath : pathList) {
            util::LogInformation("assetPath in pathList: " + assetPath);
            if (std::optional<std::string> asset = assetBundleLoader_->GetAssetSync(assetPath, bundleName))
                assets.push_back(std::move(*asset));
        }
    } catch (const std::exception& error) {
        util::LogError(fmt::format("An exception was caught: \n{}\n", error.what()));
    }
    return assets;
}

std::vector<std::string> ResourceLoader::LoadAllAssetsInBundle(const std::string& bundleName) const {
    return UseBundles() ? assetBundleLoader_->LoadAllAssets(bundleName) : std::vector<std::string>();
}

// For a path that no bundle has, the error is logged and the callback is not called.
void ResourceLoader::GetAsset(const std::string& path, AssetBundleLoader::AssetCallback callback) const {
    const std::string* bundleName = database_.FindBundleForAssetPath(path);
    if (!bundleName) return util::LogError("No bundle has " + path);
    util::LogInformation(
        fmt::format("Running ResourceLoader.GetAsset() for asset: {}\nFrom bundle name: {}", path, *bundleName));
    assetBundleLoader_->GetAssetAsync(path, *bundleName, std::move(callback));
}

// The load runs as a routine of its own, while this one looks at the loader's public counters once
// a frame and passes them on. `online` is kept as a pointer over many frames and must outlive the
// load.
async::Routine ResourceLoader::MainLoadAssetBundlesTask(services::Context* online,
                                                        ProgressMessageObject* progressMessage) {
    if (!UseBundles()) co_return;
    // The loader outlasts a restart of the game, so a second start-up comes here with the bundles
    // in place.
    if (assetBundlesHaveAlreadyLoaded_)
        co_return util::LogInformation("**** Asset bundles have already loaded. Skipping second load ****");

    const std::string internetConnectivityMessage = widgets::GetText("Waiting for internet connection");
    const AssetBundleLoader& loader = *assetBundleLoader_;
    for (const async::RoutineHandle load = StartRoutine(LoadMegabundleSetAsync(online)); load.IsRunning();) {
        // The index counts from 0 and the player from 1: index 2 of 5 shows "3/5". The minimum
        // keeps an index of 5 from showing "6/5".
        const int shownIndex = std::min(loader.currentBundleIndex + 1, loader.totalBundleCount);
        const std::string count = fmt::format("{}/{}", shownIndex, loader.totalBundleCount);
        progressMessage->Set(loader.progress, loader.internetConnectivityError ? internetConnectivityMessage : count);
        co_await async::NextFrame();
    }
    progressMessage->Reset();
    // Set only after the loop, so a start-up that is cut off while loading leaves it false and the
    // next one loads again.
    assetBundlesHaveAlreadyLoaded_ = true;
}

std::string ResourceLoader::GetAssetBundleURL(const services::Context& online) const {
    return RemoteBundles() ? buildInfo.GetRemoteURLWithBuildNumber(online.settings.assetServerUrl) : "";
}

async::Routine ResourceLoader::LoadMegabundleSetAsync(services::Context* online) {
    display::DeviceScaleCheck check;
    check.AddExtraAndroidSettings(widgets::Context().sku.Instance()->settings.quality.resolution);
    std::vector<std::string> bundleNames;
    // The set exists once for each device scale, with the scale as the folder: "x2" and "menu"
    // would give "x2/menu". The resolution setting has to be added before the name is asked for.
    for (const char* name : bundles::kMainSet)
        bundleNames.push_back(fmt::format("{}/{}", check.GetDeviceScaleName(), name));
    co_await assetBundleLoader_->LoadAsync(bundleNames, &online->network, GetAssetBundleURL(*online));
}

}  // namespace app
