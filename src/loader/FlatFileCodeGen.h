#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "loader/GameModelLoader.h"

namespace loader {

// Writes the game-data file for a graph of definitions held in memory. A graph whose classes all stand in the fixed
// sequence gives exactly the fixed format; others are added at the ends, and listed in a trailer for the reader.
class FlatFileCodeGen {
public:
    // Replaces the file, or throws and leaves it as it is: GameDataError when the graph cannot be written or the result
    // not be read, std::system_error when the file cannot.
    static void Generate(const GameModel& root, const std::string& file);

    // The content alone, for any record as the root. A GameDataError names the place of what the file cannot hold.
    static std::vector<std::uint8_t> Write(const Object& root);

    static std::unique_ptr<IGameModelLoader> CreateGameModelLoader(std::vector<std::uint8_t> bytes);
};

}  // namespace loader
