/*
 * A folder tree is written with chosen file times, and the warnings about documents newer than the
 * built data are counted.
 */
#include "util/GameFiles.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "util/CapturedLog.h"
#include "util/TemporaryFolder.h"

namespace util {
namespace {

TEST(GameFiles, ADocumentThatIsNewerThanTheGameDataIsToldInABuildFolderOnly) {
    const TemporaryFolder folder;
    const std::string built = folder.Write("build/bin/assets/model.bytes", "");
    const std::string shop = folder.Write("content/game/shop.xml", ""),
                      rough = folder.Write("content/game/shop.xml~", "");
    const auto whenBuilt = std::filesystem::last_write_time(built);
    const auto warnings = [&] {
        // A new log for each call keeps earlier warnings out of the count.
        const CapturedLog log;
        WarnOfOldGameData(folder.PathOf("build/bin"));
        return log.CountOf("content/game/shop.xml is newer than the game data: run ninja -C ");
    };
    std::filesystem::last_write_time(shop, whenBuilt + std::chrono::seconds(1));
    std::filesystem::last_write_time(rough, whenBuilt + std::chrono::seconds(1));
    EXPECT_EQ(warnings(), 0);  // installed
    // The list of sources is what marks a build folder. It names one folder per line, and a
    // missing one must not stop the next from being searched.
    folder.Write("build/bin/game-data-sources.txt", folder.PathOf("nowhere") + "\n" + folder.PathOf("content/game"));
    EXPECT_EQ(warnings(), 1);
    // An equal time doesn't count as newer.
    std::filesystem::last_write_time(shop, whenBuilt);
    EXPECT_EQ(warnings(), 0);
}

}  // namespace
}  // namespace util
