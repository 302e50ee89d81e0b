#include "async/Loop.h"
#include "designer/Checks.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Stage.h"
#include "maps/MapCheck.h"

namespace designer {

void CheckMaps(Session& session) {
    // Drawn first, so that faults in the drawings are known to the next line.
    session.pictures.Drawings();
    if (!session.pictures.FaultsSoFar().IsEmpty()) return;  // the ground may be what cannot be drawn
    engine::Assets assets;
    session.pictures.StandIn(assets);
    const async::Loop loop({.virtualClock = true});
    const engine::Stage stage({.documents = session.library.Folder(), .assets = &assets});
    maps::CheckMaps(session.faults.refused);
}

}  // namespace designer
