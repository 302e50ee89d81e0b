#pragma once

#include "models/core/Object.h"

namespace models {
class GameModel;
}
namespace authoring {

using namespace models;

// Definitions of every class of the program, made from the field lists alone: every stored field holds something else.
// Good for nothing but to show that nothing is lost or mixed up on the way through a file.
Ref<GameModel> BuildSample();

}  // namespace authoring
