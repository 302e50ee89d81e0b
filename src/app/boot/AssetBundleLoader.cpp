/*
 * Keeps one entry for each bundle it has met, and moves its status from NotLoaded through Loading
 * to Loaded or Failed. LoadAsync takes the bundles in turn, from the server or from the package;
 * both ways end in Unpack, which checks the bytes and writes the files into a cache folder named
 * by their hash. The asset getters then read plain files from that folder. Reading and unpacking
 * for LoadAsync happen on a second thread, while statuses and progress are changed by the routines
 * themselves.
 */
#include "app/boot/AssetBundleLoader.h"

#include <algorithm>
#include <filesystem>
#include <future>

#include <fmt/format.h>

#include "engine/KeepScreenAwake.h"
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
// Added to the listed size as the limit of an answer: a bundle of 1000 bytes may bring 5096, so
// that the text of an error fits even where the bundle is tiny.
constexpr std::size_t kRoomForAnErrorPage = 4096;

// Since the last start; the file has this build's id afterwards.
bool HasBundleIdChanged(const std::string& file, const std::string& bundleId) {
    // Compared in its JSON form, quotes included, since that is how it is stored. A missing file
    // counts as a change.
    const std::string id = json::Write(bundleId);
    if (player::disk::Exists(file) && player::disk::Read(file) == id) return false;
    player::disk::Replace(file, id);
    return true;
}

std::optional<std::string> ReadIfThere(const fs::path& file) {
    // A folder of that name is no asset, hence the test for a regular file.
    return fs::is_regular_file(file) ? std::optional(util::ReadText(file)) : std::nullopt;
}

}  // namespace

AssetBundleLoader::AssetBundleLoader(const Folders& folders, const bundles::AssetBundleDatabase& database,
                                     const std::string& bundleId)
    : assetFolder_(folders.assets),
      cacheFolder_(folders.cache + "/bundles"),
      database_(database),
      bundleInfoLoader_(folders.assets) {
    // Must come before the entries are added: they take an existing cache folder as a loaded
    // bundle, and would keep that status after the folder is gone.
    if (HasBundleIdChanged(folders.data + "/" + AssetBundleIDCacheFileName, bundleId)) ClearCachedBundles();
    for (const bundles::BundleInfo& row : bundleInfoLoader_.bundleInfo) AddBundleEntry(row.path);
}

void AssetBundleLoader::ClearCachedBundles() const { fs::remove_all(cacheFolder_); }

const AssetBundleLoader::BundleEntry* AssetBundleLoader::GetBundleEntry(std::string_view name) const {
    // Only the last part counts, so "full/sprite_atlases" and "sprite_atlases" find the same
    // entry. Of two entries with one name, the one added first is found.
    const auto found = std::ranges::find(bundles_, fs::path(name).stem().string(), &BundleEntry::name);
    return found == bundles_.end() ? nullptr : &*found;
}

AssetBundleLoader::BundleEntry& AssetBundleLoader::AddBundleEntry(const std::string& path) {
    if (const auto known = std::ranges::find(bundles_, path, &BundleEntry::path); known != bundles_.end())
        return *known;
    // "full/sprite_atlases" gives the name "sprite_atlases" and the scale "full"; a path without a
    // folder gives an empty scale. The list is searched by both.
    const std::string name = fs::path(path).stem(), scale = fs::path(path).parent_path();
    const bundles::BundleInfoLoader& list = bundleInfoLoader_;
    BundleEntry& entry = bundles_.emplace_back(
        name, path,
        bundles::Fingerprint{list.GetFileSize(name, scale), list.GetHash(name, scale), list.GetCrc(name, scale)});
    // No hash means no row in the list. The folder stays empty, by which LoadRemoteBundles knows
    // that the bundle cannot be had.
    if (entry.listed.hash128.empty()) return entry;
    entry.folder = cacheFolder_ + "/" + entry.listed.hash128;
    // The folder's existence is proof enough, because Unpack gives it this name only when all its
    // files are written.
    if (fs::exists(entry.folder)) entry.status = BundleLoadStatus::Loaded;
    return entry;
}

BundleLoadStatus AssetBundleLoader::GetBundleStatus(std::string_view name) const {
    const BundleEntry* entry = GetBundleEntry(name);
    return entry ? entry->status : BundleLoadStatus::NotLoaded;
}

std::string AssetBundleLoader::FolderOf(std::string_view name) const {
    const BundleEntry* entry = GetBundleEntry(name);
    return entry ? entry->folder : "";
}

bool AssetBundleLoader::IsBundleLoadedOrLoading(const BundleEntry& entry) {
    return entry.status == BundleLoadStatus::Loaded || entry.status == BundleLoadStatus::Loading;
}

void AssetBundleLoader::ProcessBundleResult(BundleEntry& entry, std::optional<std::string_view> failure) {
    entry.status = failure ? BundleLoadStatus::Failed : BundleLoadStatus::Loaded;
    if (failure) util::LogError(fmt::format("Bundle Load failed: {}: {}", entry.name, *failure));
}

// ---- loading --------------------------------------------------------------------------------------------------------

void AssetBundleLoader::LoadLaunchBundles() {
    for (const char* name : bundles::kLaunchBundles) {
        BundleEntry& entry = AddBundleEntry(name);
        if (IsBundleLoadedOrLoading(entry)) continue;
        // Runs on the calling thread. If reading or checking throws, the status is not touched and
        // the launch bundles after this one are not tried.
        Unpack(entry, ReadFromPackage(entry));
        entry.status = BundleLoadStatus::Loaded;
    }
}

void AssetBundleLoader::ShowBytes(double bytesOfCurrent) {
    // The total is -1 without a list and 0 if nothing asked for is listed; the progress then stays
    // as it was. Otherwise, with 100 of 400 bytes done and 50 of the current bundle in, it becomes
    // 0.375.
    if (totalBytesToLoad_ <= 0) return;
    progress = static_cast<float>(std::clamp((totalBytesLoaded_ + bytesOfCurrent) / totalBytesToLoad_, 0.0, 1.0));
}

async::Routine AssetBundleLoader::LoadAsync(std::vector<std::string> bundleNames, services::Network* network,
                                            std::string urlBase) {
    // Lives in the routine's frame, and so lasts until the whole load has ended, waits between
    // attempts included.
    const engine::KeepScreenAwake awake;
    // Both loops below run up to this count, so it has to be set before either starts.
    totalBundleCount = std::ssize(bundleNames);
    if (urlBase.empty()) co_await LoadStreamingBundles(bundleNames);
    else co_await LoadRemoteBundles(bundleNames, network, urlBase);
}

async::Routine AssetBundleLoader::LoadRemoteBundles(std::vector<std::string> bundleNames, services::Network* network,
                                                    std::string urlBase) {
    totalBytesLoaded_ = 0;
    totalBytesToLoad_ = bundleInfoLoader_.CalculateTotalSize(bundleNames);
    for (currentBundleIndex = 0; currentBundleIndex < totalBundleCount; ++currentBundleIndex) {
        BundleEntry& entry = AddBundleEntry(bundleNames[currentBundleIndex]);
        // Trying again would never help here, so the bundle fails once and the loop goes on. Its
        // size is not in the total either.
        if (entry.folder.empty()) {
            ProcessBundleResult(entry, "the build does not list it");
            continue;
        }
        // Passes over a bundle that the cache has or that another load is bringing in. Otherwise
        // it ends only with success, as a failed attempt leaves the status at Failed.
        while (!IsBundleLoadedOrLoading(entry)) {
            co_await LoadRemoteBundle(network, fmt::format("{}/{}/{}", urlBase, bundles::GetPlatformName(), entry.path),
                                      &entry);
            // Stays true during the pause and into the next attempt, until the first bytes of that
            // one arrive and onProgress clears it.
            internetConnectivityError = entry.status == BundleLoadStatus::Failed;
            if (internetConnectivityError) co_await async::RealSeconds(kRetrySeconds);
        }
        // Bundles from the cache are added too, since the total was reckoned with them; the bar
        // jumps ahead by their size.
        totalBytesLoaded_ += entry.listed.sizeBytes;
        ShowBytes(0);
    }
}

async::Routine AssetBundleLoader::LoadRemoteBundle(services::Network* network, std::string url, BundleEntry* entry) {
    entry->status = BundleLoadStatus::Loading;
    // Holds the loader weakly, so that a report arriving after its end does nothing.
    const auto onProgress = [self = async::Weak(this)](std::size_t bytes) {
        if (!self || bytes == 0) return;
        self->internetConnectivityError = false;
        self->ShowBytes(static_cast<double>(bytes));
    };
    try {
        const services::HttpResponse response = co_await network->Send(
            {.url = url,
             .timeoutSeconds = kLongestDownload,
             .longestAnswer = static_cast<std::size_t>(entry->listed.sizeBytes) + kRoomForAnErrorPage,
             .onProgress = onProgress});
        // Thrown so that a wrong status takes the same way as a broken connection or bytes that
        // fail the check: it is logged, marked Failed, and tried again by the caller.
        if (response.StatusCode != 200) throw std::runtime_error(fmt::format("status {}", response.StatusCode));
        // The response stays in this routine's frame while the other thread reads from it, so the
        // bytes need no copy.
        co_await RunBeside([&] { Unpack(*entry, response.Data); });
        ProcessBundleResult(*entry, std::nullopt);
    } catch (const std::runtime_error& error) {
        util::LogError(
            fmt::format("Failed to download Bundle: {} \nURL: {} \nError: {}", entry->path, url, error.what()));
        ProcessBundleResult(*entry, "it will be tried again");
    }
}

async::Routine AssetBundleLoader::LoadStreamingBundles(std::vector<std::string> bundleNames) {
    for (currentBundleIndex = 0; currentBundleIndex < totalBundleCount; ++currentBundleIndex) {
        BundleEntry& entry = AddBundleEntry(bundleNames[currentBundleIndex]);
        if (!IsBundleLoadedOrLoading(entry)) co_await LoadStreamingBundle(&entry);
        // Counted in bundles, not bytes: after the second of four it is 0.5. Failed ones count as
        // well, so the bar reaches its end regardless.
        progress = static_cast<float>(currentBundleIndex + 1) / static_cast<float>(totalBundleCount);
    }
}

async::Routine AssetBundleLoader::LoadStreamingBundle(BundleEntry* entry) {
    entry->status = BundleLoadStatus::Loading;
    try {
        co_await RunBeside([&] { Unpack(*entry, ReadFromPackage(*entry)); });
        // Errors of the file system are runtime errors too, so a missing file ends in the catch
        // below like a wrong hash.
        ProcessBundleResult(*entry, std::nullopt);
    } catch (const std::runtime_error& error) { ProcessBundleResult(*entry, error.what()); }
}

// On another thread: the loading screen keeps moving.
async::Routine AssetBundleLoader::RunBeside(util::Delegate<void()> work) {
    // The work is held by reference, which is sound because this frame outlives it: a future from
    // std::async waits in its destructor for the thread to finish, even if the routine is dropped
    // halfway.
    std::future<void> done = std::async(std::launch::async, [&work] { work(); });
    co_await async::UntilOutside([&] { return done.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    // Throws here whatever the work threw there, which is how the callers' catch blocks get to see
    // it.
    done.get();
}

void AssetBundleLoader::Unpack(const BundleEntry& entry, std::string_view bytes) const {
    // The empty prefix matches every path, so this is the whole of what the database lists for the
    // bundle.
    bundles::Unpack(bytes, entry.listed, database_.FindAllAssetPathsInDirectory("", entry.name), entry.folder);
}

std::string AssetBundleLoader::ReadFromPackage(const BundleEntry& entry) const {
    return util::ReadText(fs::path(assetFolder_) / bundles::kStreamingFolder / entry.path);
}

// ---- what is in them ------------------------------------------------------------------------------------------------

const AssetBundleLoader::BundleEntry* AssetBundleLoader::GetBundle(std::string_view name) const {
    if (GetBundleStatus(name) == BundleLoadStatus::Loaded) return GetBundleEntry(name);
    util::LogError(fmt::format("No bundle loaded with name: {}", name));
    return nullptr;
}

std::optional<std::string> AssetBundleLoader::GetAssetSync(const std::string& assetName,
                                                           const std::string& bundleName) const {
    const BundleEntry* bundle = GetBundle(bundleName);
    return bundle ? ReadIfThere(bundle->folder + "/" + assetName) : std::nullopt;
}

std::vector<std::string> AssetBundleLoader::LoadAllAssets(const std::string& bundleName) const {
    std::vector<std::string> assets;
    // Asked once beforehand, so that a bundle that is not loaded gives one error in the log and
    // not one for each asset.
    if (!GetBundle(bundleName)) return assets;
    for (const std::string& path : database_.FindAllAssetPathsInDirectory("", bundleName)) {
        if (std::optional<std::string> asset = GetAssetSync(path, bundleName)) assets.push_back(std::move(*asset));
    }
    return assets;
}

void AssetBundleLoader::GetAssetAsync(std::string assetName, const std::string& bundleName, AssetCallback callback) {
    // The file's path is put together now, so the routine needs neither the entry nor the bundle's
    // name later.
    if (const BundleEntry* bundle = GetBundle(bundleName))
        StartRoutine(ReadBeside(bundle->folder + "/" + assetName, std::move(callback)));
}

async::Routine AssetBundleLoader::ReadBeside(std::string file, AssetCallback callback) {
    std::optional<std::string> asset;
    co_await RunBeside([&] { asset = ReadIfThere(file); });
    // Called from the routine once the wait is over, not from the reading thread. An asset that is
    // not there arrives as nothing.
    callback(std::move(asset));
}

}  // namespace app
