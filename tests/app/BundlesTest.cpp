/*
 * Checks how assets are found in packed bundles and how missing bundles are downloaded, on a tiny
 * build written below the test device's home. The fixture packs each bundle, puts the launch
 * bundles on disk and keeps the scaled ones back for a scripted host. Two tests look paths up
 * through ResourceLoader and AssetBundleDatabase. The other two run AssetBundleLoader's routine on
 * a loop with a virtual clock and follow its progress, statuses and error flag. A scaled bundle
 * can be fetched only after Serve() has been called for it.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "app/boot/ResourceLoader.h"
#include "engine/KeepScreenAwake.h"
#include "json/Json.h"
#include "player/TestDevice.h"
#include "player/files/Packing.h"
#include "services/ScriptedHost.h"
#include "util/CapturedLog.h"

namespace app {
namespace {

using namespace bundles;
using testing::ElementsAre;
using Files = std::vector<std::pair<std::string, std::string>>;

// A build of a few small files. scripts/boot/bundles.sh packs and plays the real one.
struct Bundles : testing::Test {
    // The calls to Add() come first because they fill the list and the rows that are then written
    // as the two index files.
    Bundles() {
        Add(kLaunchBundles[0], "",
            {{"art/a.png", "A"}, {"art/a.txt", "about A"}, {"art/big.png", "B"}, {"c.png", "C"}});
        Add(kLaunchBundles[1], "", {});
        // This and the next bundle weigh about one to three, which the progress checks below rely
        // on.
        Add("small", "full", {{"tune.ogg", std::string(100'000, 's')}});
        Add("large", "full", {{"wall.png", std::string(300'000, 'l')}});
        Write(kBundleInfo, json::Write(list));
        Write(kDatabase, json::Write(rows));
        Write(kRemoteMarker, "");
        Write("art/bi", "loose");
    }
    void Write(const std::string& path, std::string_view bytes) { device.home.Write("assets/" + path, bytes); }
    void Add(const std::string& name, const std::string& scale, const Files& files) {
        std::string bundle;
        for (const auto& [path, bytes] : files) {
            // A file is packed as the length of its path in 4 bytes, the path, the length of its
            // content in 8 bytes, and the content. "c.png" with "C" takes 4 + 5 + 8 + 1 = 18
            // bytes.
            player::AppendInteger(bundle, path.size(), 4);
            player::AppendInteger(bundle += path, bytes.size(), 8);
            bundle += bytes;
            rows.push_back({name, path});
        }
        // Taken once the bundle is complete, as the loader judges a download by these values.
        const auto [size, hash, crc] = Fingerprint::Of(bundle);
        list.push_back({name, std::filesystem::path(scale) / name, scale, size, hash, std::to_string(crc)});
        // A bundle without a scale ships with the build; one with a scale exists only in memory
        // until a test serves it.
        if (scale.empty()) Write("streaming/" + name, bundle);
        else served[name] = bundle;
    }
    // Answers with the bytes as they are at this call, so a test that wants a damaged bundle
    // changes it before.
    void Serve(const std::string& name) { server.Respond({200, served[name]}, "/unknown_platform/full/" + name); }
    AssetBundleLoader::Folders Folders() const { return {assets, device.home.Path(), device.home.PathOf("cache")}; }

    // With a virtual clock, the seconds between retries cost no real time.
    async::Loop loop{{.virtualClock = true}};
    player::TestDevice device;
    services::ScriptedHost server;
    const std::string assets = device.home.PathOf("assets");
    std::vector<BundleInfo> list;
    std::vector<AssetBundleDatabaseAssetEntry> rows;
    std::map<std::string, std::string> served;
    util::CapturedLog log;
};

TEST_F(Bundles, AnAssetIsFoundByItsResourcePathInABundleOrBesideThem) {
    const ResourceLoader resources(assets, Folders().data, Folders().cache);
    EXPECT_EQ(resources.Load("art/big"), "B");
    EXPECT_EQ(resources.Load("art/bi"), "loose");  // though it is a part of the last one's path
    EXPECT_EQ(resources.Load("art/a", "txt"), "about A");
    EXPECT_EQ(log.Count(util::LogLevel::Error), 0);
    // Without an extension both art/a.png and art/a.txt fit, so nothing is chosen and the clash is
    // logged.
    EXPECT_EQ(resources.Load("art/a"), std::nullopt);
    EXPECT_EQ(log.CountOf("several entries for art/a"), 1);
    // The database knows which bundle holds this one, but that bundle has not been downloaded.
    EXPECT_EQ(resources.Load("tune"), std::nullopt);
    EXPECT_EQ(log.CountOf("No bundle loaded with name: small"), 1);

    EXPECT_EQ(resources.LoadFromBundle("c.png", kLaunchBundles[0]), "C");
    EXPECT_THAT(resources.LoadAllAssetsInDirectory("art/", kLaunchBundles[0], "png"), ElementsAre("A", "B"));
    EXPECT_EQ(log.CountOf("Executing: LoadAllAssetsInDirectory(art/, initial_loading_ui_assets, png)"), 1);
    EXPECT_EQ(log.CountOf("assetPath in pathList: art/"), 2);
    EXPECT_EQ(resources.LoadAllAssetsInBundle(kLaunchBundles[0]).size(), 4u);
    std::optional<std::string> fetched;
    resources.GetAsset("art/big.png", [&](std::optional<std::string> asset) { fetched = asset; });
    // The callback gets its answer while the loop runs.
    loop.RunFor(0.1);
    EXPECT_EQ(fetched, "B");
}

TEST_F(Bundles, TheDatabaseTakesAFragmentForTheFirstPathThatHasIt) {
    AssetBundleDatabase database;
    database.Load(assets);
    // The second launch bundle is missing because it holds no files and so has no row in the
    // database.
    EXPECT_THAT(database.AllBundleNames(), ElementsAre(kLaunchBundles[0], "small", "large"));
    // Matches inside "wall.png". As a resource path the same fragment finds nothing, because there
    // the extension is not part of what is searched.
    EXPECT_THAT(database.FindBundleForAssetPath("all.p"), testing::Pointee(std::string("large")));
    EXPECT_THAT(database.FindBundleForResourcePath("une"), testing::Pointee(std::string("small")));
    EXPECT_EQ(database.FindBundleForResourcePath("all.p"), nullptr);

    AssetBundleDatabase missing;
    missing.Load(device.home.Path());
    EXPECT_FALSE(missing.AssetBundlesAreLoaded());
    EXPECT_EQ(BuildInfo(assets).GetBundleVersion(), 0);
    // A new BuildInfo reads the file; without it the version is 0.
    Write("build-number-asset-bundle", "17");
    EXPECT_EQ(BuildInfo(assets).GetBundleVersion(), 17);
}

TEST_F(Bundles, ADownloadCountsBytesGoesOnWhereItFailedAndIsKeptForItsBuild) {
    AssetBundleDatabase database;
    database.Load(assets);
    AssetBundleLoader loader(Folders(), database, "1");
    services::Network network;
    // The answer for whatever is not served by name, which at first includes the large bundle.
    server.Respond({503});
    Serve("small");
    const async::RoutineHandle load =
        loader.StartRoutine(loader.LoadAsync({"full/small", "full/unlisted", "full/large"}, &network, server.Url()));
    loop.RunFor(7);
    EXPECT_TRUE(loader.internetConnectivityError);
    EXPECT_TRUE(engine::KeepScreenAwake::IsWanted());
    // Roughly 100'020 of 400'040 bytes; the unlisted bundle has no size to add.
    EXPECT_NEAR(loader.progress, 0.25f, 0.001f);  // a quarter of the bytes, though a third of the bundles
    EXPECT_EQ(loader.GetBundleStatus("unlisted"), BundleLoadStatus::Failed);
    EXPECT_EQ(server.TakeRequests().size(), 3u);  // the large one at once, and after five seconds

    Serve("large");
    // The routine is still retrying, so it picks up the large bundle by itself once the host
    // serves it.
    ASSERT_TRUE(loop.RunUntil([&] { return !load.IsRunning(); }));
    EXPECT_EQ(loader.progress, 1);
    EXPECT_FALSE(loader.internetConnectivityError);
    EXPECT_FALSE(engine::KeepScreenAwake::IsWanted());
    // A fresh loader knows only what the cache holds, and the cache counts only for the build
    // number that filled it.
    EXPECT_EQ(AssetBundleLoader(Folders(), database, "1").GetBundleStatus("large"), BundleLoadStatus::Loaded);
    EXPECT_EQ(AssetBundleLoader(Folders(), database, "2").GetBundleStatus("large"), BundleLoadStatus::NotLoaded);
}

TEST_F(Bundles, TheBarMovesWithTheBytesOfABundleThatIsNotWholeYet) {
    AssetBundleDatabase database;
    database.Load(assets);
    AssetBundleLoader loader(Folders(), database, "1");
    services::Network network;
    // Cut to half before it is served: the bytes still move the bar to 0.5, but the bundle does
    // not match its listed size and fails.
    served["large"].resize(150'000);
    Serve("large");
    loader.StartRoutine(loader.LoadAsync({"full/large"}, &network, server.Url()));
    loop.RunFor(1);
    EXPECT_NEAR(loader.progress, 0.5f, 0.001f);
    EXPECT_EQ(loader.GetBundleStatus("large"), BundleLoadStatus::Failed);
}

}  // namespace
}  // namespace app
