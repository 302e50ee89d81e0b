#pragma once

#include "models/core/Object.h"

namespace models {
class GameModel;
}

namespace authoring {

class Project;

// The definitions of all documents as one game, in the order of the documents. Every field of every component is worked
// out on the way, used or not. None when anything has been refused.
util::Ref<models::GameModel> Export(Project& project);

}  // namespace authoring
