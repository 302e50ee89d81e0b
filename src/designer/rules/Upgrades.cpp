#include "authoring/DeepCompare.h"
#include "designer/rules/Rules.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"

// Whoever pays for an upgrade gets something for it. `balance steps` tells whether it is better.
namespace designer {

void CheckUpgrades(Session& session) {
    for (const TowerModel* from : session.game->towers)
        for (const UpgradePathModel* step : from->upgrades) {
            const TowerModel* to = session.game->GetTowerWithName(step->tower);
            const CascadingItem* upgrade = session.Find("Upgrade", step->upgrade);
            if (to && upgrade && !DifferInPlay(*from, *to))
                session.faults.Refuse(upgrade->place, "this upgrade changes nothing", step->tower);
        }
}

}  // namespace designer
