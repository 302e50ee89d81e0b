#include "app/boot/ResourceLoader.h"

#include <algorithm>
#include <filesystem>
#include <future>

#include <fmt/format.h>

#include "json/Json.h"
#include "player/files/Disk.h"
#include "services/Context.h"
#include "util/Files.h"
#include "util/Log.h"
#include "util/Scope.h"

namespace app {
namespace {

namespace fs = std::filesystem;

constexpr double kRetrySeconds = 5;
constexpr double kLongestDownload = 3600;

}  // namespace

ResourceLoader::ResourceLoader(std::string assetFolder, const std::string& dataFolder, const std::string& cacheFolder)
    : buildInfo(assetFolder), assetFolder_(std::move(assetFolder)), cacheFolder_(cacheFolder + "/bundles") {
    instance = this;
    isStreaming_ = fs::exists(fs::path(assetFolder_) / bundles::kStreamingMarker);
    if (!isStreaming_ && !fs::exists(fs::path(assetFolder_) / bundles::kRemoteMarker)) return;
    ReadLists();
    ClearCacheOfOtherBuild(dataFolder);
    for (Bundle& bundle : bundles_) {
        if (!fs::exists(bundle.folder) && std::ranges::count(bundles::kLaunchBundles, bundle.info.name)) {
            bundles::Unpack(ReadFromPackage(bundle), bundle.info, bundle.assetPaths, bundle.folder);
        }
        if (fs::exists(bundle.folder)) bundle.status = BundleLoadStatus::Loaded;
    }
}

void ResourceLoader::ReadLists() {
    const auto read = [this](const char* name) { return util::ReadText(fs::path(assetFolder_) / name); };
    for (const auto& info : json::Read<std::vector<bundles::BundleInfo>>(read(bundles::kBundleInfo))) {
        bundles_.push_back({info, {}, fs::path(cacheFolder_) / info.hash128});
    }
    for (const auto& entry :
         json::Read<std::vector<bundles::AssetBundleDatabaseAssetEntry>>(read(bundles::kDatabase))) {
        const auto bundle =
            std::ranges::find_if(bundles_, [&](const Bundle& one) { return one.info.name == entry.bundleName; });
        if (bundle == bundles_.end()) continue;
        bundle->assetPaths.push_back(entry.assetPath);
        bundleOfAsset_[entry.assetPath] = bundle - bundles_.begin();
    }
}

void ResourceLoader::ClearCacheOfOtherBuild(const std::string& dataFolder) const {
    const std::string file = dataFolder + "/asset_bundle_id.txt", id = json::Write(buildInfo.AssetBundleId);
    if (player::disk::Exists(file) && player::disk::Read(file) == id) return;
    fs::remove_all(cacheFolder_);
    player::disk::Replace(file, id);
}

std::string ResourceLoader::Locate(const std::string& assetPath) const {
    const std::size_t* bundle = bundleOfAsset_.Find(assetPath);
    return (bundle ? bundles_[*bundle].folder : assetFolder_) + "/" + assetPath;
}

BundleLoadStatus ResourceLoader::GetBundleStatus(std::string_view name) const {
    const auto bundle = std::ranges::find_if(bundles_, [&](const Bundle& one) { return one.info.name == name; });
    return bundle == bundles_.end() ? BundleLoadStatus::NotLoaded : bundle->status;
}

std::string ResourceLoader::ReadFromPackage(const Bundle& bundle) const {
    return util::ReadText(fs::path(assetFolder_) / bundles::kStreamingFolder / bundle.info.path);
}

async::Routine ResourceLoader::LoadMegabundleSetAsync(services::Context* online, std::string scaleName) {
    const util::ScopedValue loading(IsLoadingBundles, UseBundles());
    std::vector<Bundle*> set;
    double total = 0, loaded = 0;
    for (Bundle& bundle : bundles_) {
        if (bundle.info.scaleName != scaleName) continue;
        set.push_back(&bundle);
        total += bundle.info.sizeBytes;
    }
    totalBundleCount = static_cast<int>(set.size());
    for (currentBundleIndex = 0; currentBundleIndex < totalBundleCount;) {
        Bundle* bundle = set[currentBundleIndex];
        if (bundle->status != BundleLoadStatus::Loaded) co_await Load(online, bundle);
        internetConnectivityError = bundle->status == BundleLoadStatus::Failed && !isStreaming_;
        if (internetConnectivityError) {
            co_await async::RealSeconds(kRetrySeconds);
        } else {
            progress = static_cast<float>((loaded += bundle->info.sizeBytes) / total);
            ++currentBundleIndex;
        }
    }
}

async::Routine ResourceLoader::Load(services::Context* online, Bundle* bundle) {
    bundle->status = BundleLoadStatus::Loading;
    const std::string url = online->settings.assetServerUrl + buildInfo.RemotePath() + "/" + bundle->info.path;
    try {
        std::string downloaded;
        if (!isStreaming_) {
            services::HttpResponse response = co_await online->network.Send(
                {.url = url,
                 .timeoutSeconds = kLongestDownload,
                 .longestAnswer = static_cast<std::size_t>(bundle->info.sizeBytes) + 4096});
            if (response.StatusCode != 200) throw std::runtime_error(fmt::format("status {}", response.StatusCode));
            downloaded = std::move(response.Data);
        }
        std::future<void> unpacking = std::async(std::launch::async, [&] {
            bundles::Unpack(isStreaming_ ? ReadFromPackage(*bundle) : std::move(downloaded), bundle->info,
                            bundle->assetPaths, bundle->folder);
        });
        co_await async::UntilOutside(
            [&] { return unpacking.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
        unpacking.get();
        bundle->status = BundleLoadStatus::Loaded;
    } catch (const std::runtime_error& error) {
        bundle->status = BundleLoadStatus::Failed;
        if (isStreaming_) util::LogError(fmt::format("Bundle Load failed: {}: {}", bundle->info.name, error.what()));
        else
            util::LogError(fmt::format("Failed to download Bundle: {} \nURL: {} \nError: {}", bundle->info.path, url,
                                       error.what()));
    }
}

}  // namespace app
