#pragma once

#include <span>

#include "models/core/Object.h"

namespace models {
class GameModel;
}
namespace authoring {

using namespace models;

// Game data that is built in code. `gamedata write NAME FILE` finds it by its name.
struct DataSet {
    const char* name;
    Ref<GameModel> (*build)();
};
std::span<const DataSet> DataSets();

// The first small game, see authoring/demo/.
Ref<GameModel> BuildDemo();

// Definitions of every class of the program, made from the field lists alone: every stored field holds something else.
// Good for nothing but to show that nothing is lost or mixed up on the way through a file.
Ref<GameModel> BuildSample();

}  // namespace authoring
