#include "designer/Session.h"

#include "authoring/Content.h"
#include "models/game/GameModel.h"

namespace designer {

Session::Session(const std::string& folder) : library(folder), pictures(library) {
    pictures.Measure(project);
    game = BuildContent(project, library);
}

Session::~Session() = default;

CascadingItem* Session::Find(std::string_view className, std::string_view name) {
    for (const SceneObject* object : project.Named(name))
        if (CascadingItem* item = object->Get(className)) return item;
    return nullptr;
}

}  // namespace designer
