/*
 * Describes the candy event and adds it to a match. The mod holds one manager for each skin;
 * MutateGame() picks one by skin and puts it among the game's behaviors.
 */
#include "models/game/CandyEventModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {

DEFINE_MODEL(CandyEventManagerModel, "Assets.Scripts.Models.SimulationBehaviors") {
    f.Runs();
    FIELDS(roundCandy, candyNeededToActivate, candyModel, candyFallRadius, ghostModel, numberGhosts, timeBetweenGhosts,
           ghostSpawnOffset, ghostTrackOffset, collectedCandySound, activatedCandySound);
    f.Shares({collectedCandySound, activatedCandySound});
    f.ComparesByContent({roundCandy});
    f.ComparesByIdentity({collectedCandySound, activatedCandySound});
    f.Counts({numberGhosts});
}

// The skin belongs to the running match, not to the data, so it is neither stored nor compared.
DEFINE_MODEL(CandyEventModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(managerModelHalloween, managerModelChristmas, managerModelEaster, skin);
    f.NotStored({skin});
    f.ComparesNot({skin});
}

// Without a skin the game stays as it is. Any skin other than "christmas" or "easter" gets the
// Halloween manager, so a new skin needs a branch of its own.
void CandyEventModModel::MutateGame(GameModel& game, const GameModel&) {
    if (!skin) return;
    const Ref<CandyEventManagerModel>& manager = skin == "christmas" ? managerModelChristmas
                                                 : skin == "easter"  ? managerModelEaster
                                                                     : managerModelHalloween;
    game.behaviors = AddElementToArray(game.behaviors, manager);
}

}  // namespace models
