#include "authoring/Content.h"

#include "authoring/checks/Checks.h"
#include "authoring/expander/Reader.h"
#include "authoring/export/Exporter.h"
#include "models/game/GameModel.h"

namespace authoring {

Ref<GameModel> BuildContent(Project& project, engine::xml::Library& content) {
    ReadDocuments(project, content, kGameFolder);
    const Ref<GameModel> game = Export(project);
    CheckStructure(project);
    CheckUnitsAndDamageTypes(project);
    return project.faults.refused.IsEmpty() ? game : nullptr;
}

}  // namespace authoring
