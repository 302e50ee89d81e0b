/*
 * Turns the authoring documents into one game model in a fixed order: read, export, check the
 * project, then check the exported model if nothing has been refused by then. Faults gather in the
 * project, and a single refusal makes the result null.
 */
#include "authoring/Content.h"

#include "authoring/cascade/CascadingItem.h"
#include "authoring/checks/AfterExport.h"
#include "authoring/expander/Reader.h"
#include "authoring/export/Exporter.h"
#include "loader/Check.h"
#include "models/game/GameModel.h"

namespace authoring {

Ref<GameModel> BuildContent(Project& project, engine::xml::Library& content) {
    ReadDocuments(project, content, kGameFolder);
    // A project that is not whole gives null here, even with nothing refused.
    if (!project.isWhole) return nullptr;
    const Ref<GameModel> game = Export(project);
    CheckStructure(project);
    CheckNeeds(project);
    CheckUnitsAndDamageTypes(project);
    if (game && project.faults.refused.IsEmpty()) {
        // These have no line in a document, but a path in the game data.
        for (const std::string& fault : loader::CheckGameData(*game)) project.faults.Refuse({kGameFolder}, fault);
    }
    if (!game || !project.faults.refused.IsEmpty()) return nullptr;
    game->savedShots.TakeOver(project.savedShots);
    return game;
}

}  // namespace authoring
