#include "async/Loop.h"
#include "designer/Session.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Stage.h"

namespace designer {

// Makes every scene and every display as the game would: so a wrong word in one is told here, and not by a button that
// does nothing or a tower that stays invisible.
void CheckDocuments(Session& session) {
    engine::Assets assets;
    session.pictures.StandIn(assets);
    const async::Loop loop({.virtualClock = true});
    const engine::Stage stage({.documents = session.library.Folder(), .assets = &assets});
    stage.GetDocuments().CheckAll(session.faults.refused);
}

}  // namespace designer
