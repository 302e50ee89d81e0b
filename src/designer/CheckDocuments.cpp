#include <fmt/core.h>

#include "async/Loop.h"
#include "designer/Session.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/xml/FaultKinds.h"

namespace designer {

namespace {

// The game finds a display by its resource, which the templates bring. A misspelt one brings none.
void CheckResources(Session& session) {
    for (const Document& document : session.Documents("display")) {
        for (const engine::xml::Node& root : document.root.children) {
            if (root.Find("resource") || root.name == "states") continue;
            const bool isKnown = root.name == "Object" || engine::ComponentClass::Find(ClassIn(root.name));
            if (isKnown)
                session.faults.Refuse(root.place,
                                      fmt::format("nothing can show this {}: it has no resource", root.name.View()));
            else
                session.faults.Refuse(root.place,
                                      {FaultKind::unknownElement, root.name,
                                       fmt::format("there is no class or template '{}'", root.name.View())});
        }
    }
}

}  // namespace

// Makes every scene and every display as the game would: so a wrong word in one is told here, and not by a button that
// does nothing or a tower that stays invisible.
void CheckDocuments(Session& session) {
    CheckResources(session);
    engine::Assets assets;
    session.pictures.StandIn(assets);
    const async::Loop loop({.virtualClock = true});
    const engine::Stage stage({.documents = session.library.Folder(), .assets = &assets});
    stage.GetDocuments().CheckAll(session.faults.refused);
}

}  // namespace designer
