#include "async/Loop.h"
#include "designer/rules/Rules.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Stage.h"
#include "maps/MapCheck.h"

// Roads that lead nowhere or can be built on, and ground without room for a tower.
namespace designer {

void CheckMaps(Session& session) {
    engine::Assets assets;
    session.pictures.StandIn(assets);
    const async::Loop loop({.virtualClock = true});
    const engine::Stage stage({.documents = session.library.Folder(), .assets = &assets});
    maps::CheckMaps(session.faults.refused);
}

}  // namespace designer
