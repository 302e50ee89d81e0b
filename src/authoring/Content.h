#pragma once

#include "authoring/cascade/Project.h"
#include "models/core/Object.h"

namespace engine::xml {
class Library;
}
namespace models {
class GameModel;
}

namespace authoring {

inline constexpr const char* kGameFolder = "game";  // of the authoring documents, below the content folder

// From the documents to the game data: reads, expands, exports and checks them. None when anything is refused; the
// project has the faults, and the components for further checks.
util::Ref<models::GameModel> BuildContent(Project& project, engine::xml::Library& content);

}  // namespace authoring
