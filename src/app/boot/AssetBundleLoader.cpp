#include "app/boot/AssetBundleLoader.h"

#include <algorithm>
#include <filesystem>
#include <future>

#include <fmt/format.h>

#include "json/Json.h"
#include "player/files/Disk.h"
#include "services/Http.h"
#include "util/Files.h"
#include "util/Log.h"

namespace app {
namespace {

namespace fs = std::filesystem;

constexpr double kRetrySeconds = 5;
constexpr double kLongestDownload = 3600;
constexpr std::size_t kRoomForAnErrorPage = 4096;

// Since the last start; the file has this build's id afterwards.
bool HasBundleIdChanged(const std::string& file, const std::string& bundleId) {
    const std::string id = json::Write(bundleId);
    if (player::disk::Exists(file) && player::disk::Read(file) == id) return false;
    player::disk::Replace(file, id);
    return true;
}

}  // namespace

AssetBundleLoader::AssetBundleLoader(const Folders& folders, const bundles::AssetBundleDatabase& database,
                                     const std::string& bundleId)
    : assetFolder_(folders.assets), database_(database) {
    const fs::path cache = fs::path(folders.cache) / "bundles";
    if (HasBundleIdChanged(folders.data + "/" + AssetBundleIDCacheFileName, bundleId)) fs::remove_all(cache);
    for (const bundles::BundleInfo& info : bundles::LoadBundleInfo(assetFolder_)) {
        const fs::path folder = cache / info.hash128;
        entries_.push_back({info, folder, fs::exists(folder) ? BundleLoadStatus::Loaded : BundleLoadStatus::NotLoaded});
    }
}

const AssetBundleLoader::BundleEntry* AssetBundleLoader::GetBundleEntry(std::string_view name) const {
    const auto found =
        std::ranges::find_if(entries_, [&](const BundleEntry& entry) { return entry.info.name == name; });
    return found == entries_.end() ? nullptr : &*found;
}

BundleLoadStatus AssetBundleLoader::GetBundleStatus(std::string_view name) const {
    const BundleEntry* entry = GetBundleEntry(name);
    return entry ? entry->status : BundleLoadStatus::NotLoaded;
}

std::string AssetBundleLoader::FolderOf(std::string_view name) const {
    const BundleEntry* entry = GetBundleEntry(name);
    return entry ? entry->folder : "";
}

void AssetBundleLoader::LoadLaunchBundles() {
    for (BundleEntry& entry : entries_) {
        if (entry.status == BundleLoadStatus::Loaded || !std::ranges::count(bundles::kLaunchBundles, entry.info.name))
            continue;
        Unpack(entry, ReadFromPackage(entry));
        entry.status = BundleLoadStatus::Loaded;
    }
}

std::vector<AssetBundleLoader::BundleEntry*> AssetBundleLoader::BeginSet(std::string_view scaleName) {
    std::vector<BundleEntry*> set;
    totalBytesLoaded_ = totalBytesToLoad_ = 0;
    for (BundleEntry& entry : entries_) {
        if (entry.info.scaleName != scaleName) continue;
        set.push_back(&entry);
        totalBytesToLoad_ += entry.info.sizeBytes;
    }
    currentBundleIndex = 0;
    totalBundleCount = static_cast<int>(set.size());
    return set;
}

void AssetBundleLoader::ShowBytes(double bytesOfCurrent) {
    progress = static_cast<float>(std::clamp((totalBytesLoaded_ + bytesOfCurrent) / totalBytesToLoad_, 0.0, 1.0));
}

async::Routine AssetBundleLoader::LoadRemoteBundles(services::Network* network, std::string urlBase,
                                                    std::string scaleName) {
    for (BundleEntry* entry : BeginSet(scaleName)) {
        while (entry->status != BundleLoadStatus::Loaded) {
            co_await LoadRemoteBundle(network, urlBase + "/" + entry->info.path, entry);
            internetConnectivityError = entry->status == BundleLoadStatus::Failed;
            if (internetConnectivityError) co_await async::RealSeconds(kRetrySeconds);
        }
        totalBytesLoaded_ += entry->info.sizeBytes;
        ShowBytes(0);
        ++currentBundleIndex;
    }
}

async::Routine AssetBundleLoader::LoadRemoteBundle(services::Network* network, std::string url, BundleEntry* entry) {
    entry->status = BundleLoadStatus::Loading;
    try {
        services::HttpResponse response = co_await network->Send(
            {.url = url,
             .timeoutSeconds = kLongestDownload,
             .longestAnswer = static_cast<std::size_t>(entry->info.sizeBytes) + kRoomForAnErrorPage,
             .onProgress = [self = async::Weak(this)](std::size_t bytes) {
                 if (self) self->ShowBytes(static_cast<double>(bytes));
             }});
        if (response.StatusCode != 200) throw std::runtime_error(fmt::format("status {}", response.StatusCode));
        co_await UnpackBeside(entry, [&response] { return std::move(response.Data); });
    } catch (const std::runtime_error& error) {
        entry->status = BundleLoadStatus::Failed;
        util::LogError(
            fmt::format("Failed to download Bundle: {} \nURL: {} \nError: {}", entry->info.path, url, error.what()));
    }
}

async::Routine AssetBundleLoader::LoadStreamingBundles(std::string scaleName) {
    for (BundleEntry* entry : BeginSet(scaleName)) {
        if (entry->status != BundleLoadStatus::Loaded) co_await LoadStreamingBundle(entry);
        progress = static_cast<float>(++currentBundleIndex) / static_cast<float>(totalBundleCount);
    }
}

async::Routine AssetBundleLoader::LoadStreamingBundle(BundleEntry* entry) {
    entry->status = BundleLoadStatus::Loading;
    try {
        co_await UnpackBeside(entry, [this, entry] { return ReadFromPackage(*entry); });
    } catch (const std::runtime_error& error) {
        entry->status = BundleLoadStatus::Failed;
        util::LogError(fmt::format("Bundle Load failed: {}: {}", entry->info.name, error.what()));
    }
}

// On another thread, `read` too: the loading screen keeps moving.
async::Routine AssetBundleLoader::UnpackBeside(BundleEntry* entry, util::Delegate<std::string()> read) {
    std::future<void> unpacking = std::async(std::launch::async, [&] { Unpack(*entry, read()); });
    co_await async::UntilOutside(
        [&] { return unpacking.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    unpacking.get();
    entry->status = BundleLoadStatus::Loaded;
}

void AssetBundleLoader::Unpack(const BundleEntry& entry, std::string_view bytes) const {
    bundles::Unpack(bytes, entry.info, database_.FindAllAssetPathsInDirectory("", entry.info.name), entry.folder);
}

std::string AssetBundleLoader::ReadFromPackage(const BundleEntry& entry) const {
    return util::ReadText(fs::path(assetFolder_) / bundles::kStreamingFolder / entry.info.path);
}

}  // namespace app
