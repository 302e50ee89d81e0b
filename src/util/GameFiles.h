#pragma once

#include <string>
#include <string_view>

#include "util/Files.h"

// What `content build` writes among the built assets.
namespace util {

inline constexpr std::string_view kGameDataFile = "model.bytes";
// What loot can name, a line each, as in "Power:RoadSpikes": for the host, which does not read the game data.
inline constexpr std::string_view kLootFile = "loot.txt";

// For a program that uses the game data beside it. If that lies in a build folder, and a document has changed since,
// the log says so. An installed game says nothing.
void WarnOfOldGameData(const std::string& programs = ProgramFolder());

}  // namespace util
