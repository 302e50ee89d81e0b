/*
 * Compares the time of the built game data with that of the documents it came from, and logs a
 * warning at the first document that is newer. A text file beside the program lists the folders to
 * search; without it nothing is compared.
 */
#include "util/GameFiles.h"

#include <fmt/core.h>

#include <filesystem>

#include "util/Log.h"
#include "util/TextFormat.h"

namespace util {

namespace fs = std::filesystem;

void WarnOfOldGameData(const std::string& programs) {
    const std::string sources = programs + "/game-data-sources.txt";
    std::error_code failure;
    if (!fs::exists(sources, failure)) return;  // installed
    const fs::file_time_type built = fs::last_write_time(fs::path(programs) / "assets" / kGameDataFile, failure);
    if (failure) return;
    const std::string folders = ReadText(sources);
    for (const std::string_view folder : Split(folders, '\n')) {
        // A folder that can't be opened gives an empty walk, and the next one follows.
        for (const fs::directory_entry& file : fs::recursive_directory_iterator(folder, failure)) {
            const fs::path ending = file.path().extension();
            // Where the time can't be read, the call gives the smallest time there is, so that
            // document counts as old.
            if ((ending != ".xml" && ending != ".svg") || file.last_write_time(failure) <= built) continue;
            return LogWarning(fmt::format("{} is newer than the game data: run ninja -C {} game-data",
                                          fs::proximate(file.path(), failure).string(),
                                          fs::proximate(fs::path(programs).parent_path(), failure).string()));
        }
    }
}

}  // namespace util
