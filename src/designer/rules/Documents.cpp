#include <fmt/core.h>

#include "async/Loop.h"
#include "baker/Bake.h"
#include "designer/rules/Rules.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Component.h"
#include "engine/objects/Stage.h"

namespace designer {
namespace {

// The game finds a display by its resource, which the templates bring. A misspelt one brings none.
void CheckResources(Session& session) {
    for (const Document& document : session.Documents("display"))
        for (const Node& root : document.root.children)
            if (!root.Find("resource") && root.name != "states")
                session.faults.Refuse(root.place, {FaultKind::unknownElement, root.name,
                                                   fmt::format("nothing can show '{}'", root.name.View())});
}

}  // namespace

// Reads every document, and makes every scene and every display as the game would: so a wrong word in one is told here,
// and not by a button that does nothing or a tower that stays invisible.
void CheckDocuments(Session& session) {
    engine::xml::Faults& faults = session.faults.refused;
    for (const char* folder : {"scenes", "display", "maps"}) session.Documents(folder);
    const baker::Art& art = session.pictures.Art();
    session.pictures.Sounds();
    faults.Add(session.pictures.FaultsSoFar());
    if (!session.pictures.FaultsSoFar().IsEmpty()) return;  // much else would be missing for it
    baker::TryAssets({session.library.Folder()}, art, faults);
    CheckResources(session);
    engine::Assets assets;
    session.pictures.StandIn(assets);
    const async::Loop loop({.virtualClock = true});
    const engine::Stage stage({.documents = session.library.Folder(), .assets = &assets});
    stage.GetDocuments().CheckAll(faults);
}

}  // namespace designer
