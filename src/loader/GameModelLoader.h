#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "models/core/Object.h"

namespace models {
class GameModel;
}
namespace loader {

using namespace models;

// A game-data file that cannot be read, or a graph that cannot be written. The message says what is wrong and where.
class GameDataError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

class IGameModelLoader {
public:
    virtual ~IGameModelLoader() = default;
    virtual Ref<GameModel> Load() = 0;
    virtual void SetBytes(std::vector<std::uint8_t> bytes) = 0;
};

// Reads a game-data file into the graph of definitions below one GameModel. No definition is built on the way: what the
// file does not hold stays zero. Damaged files end in a GameDataError, never in anything worse.
class GameModelLoader final : public IGameModelLoader {
public:
    // The file that comes with the game, read only if no bytes were handed over.
    explicit GameModelLoader(std::string builtIn = "") : builtIn_(std::move(builtIn)) {}

    void SetBytes(std::vector<std::uint8_t> bytes) override;
    // Null for a file without a root. Data that no match could be played on (see Check.h) is a GameDataError too.
    Ref<GameModel> Load() override;

    // For tools that look at a file as it is.
    Ref<GameModel> LoadUnchecked();
    Ref<Object> LoadRoot();  // whatever record that is

    // What the loaded file holds, in the order of the file.
    struct Count {
        std::string name;
        int count;
    };
    const std::vector<Count>& Records() const { return records_; }

private:
    std::string builtIn_;
    std::vector<std::uint8_t> bytes_;
    bool hasBytes_ = false;
    std::vector<Count> records_;
};

}  // namespace loader
