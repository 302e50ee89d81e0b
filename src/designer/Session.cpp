#include "designer/Session.h"

#include "authoring/Content.h"
#include "loader/Check.h"
#include "models/game/GameModel.h"
#include "util/Files.h"

namespace designer {

Session::Session(const std::string& folder) : library(folder), pictures(library) {
    pictures.Measure(project);
    game = BuildContent(project, library);
    // What the game would refuse to load has no line in a document, but a path in the game data.
    for (const std::string& fault : game ? loader::CheckGameData(*game) : std::vector<std::string>())
        faults.Refuse({kGameFolder}, fault);
    if (!faults.refused.IsEmpty()) game = nullptr;
}

Session::~Session() = default;

CascadingItem* Session::Find(std::string_view className, std::string_view name) {
    for (const SceneObject* object : project.Named(name))
        if (CascadingItem* item = object->Get(className)) return item;
    return nullptr;
}

std::string ReadText(const std::string& path) {
    const std::vector<std::uint8_t> bytes = ReadFile(path);
    return {bytes.begin(), bytes.end()};
}

}  // namespace designer
