/*
 * Writes down what should be the same for every peer, as named values under headings in a
 * MatchState. The match's own numbers come first, then what belongs to each player, the shared
 * random generator, the objects pool by pool, and the order in which objects are processed.
 * Inventories, input managers and objects add their own part when they are visited. The values go
 * in one after the other, so the order of the calls and of the containers is part of the result.
 */
#include <fmt/format.h>

#include "models/towers/TowerModel.h"
#include "simulation/match/InputAction.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/objects/MatchState.h"

namespace simulation {

void Simulation::State(MatchState& state) {
    state.Begin("match");
    state.Add("time", time.elapsed);
    state.Add("roundTime", roundTime.elapsed);
    state.Add("idNext", idNext);
    state.Add("lives", health_);
    state.Add("shield", shield_);
    state.Add("starting lives", startingHealth);
    state.Add("most lives", maxHealth);
    state.Add("soft cap", maxSoftcapHealth);
    state.Add("kept above the soft cap", softcapHealthPercentModifier);
    state.Add("most shield", maxShield);
    state.Add("chosen lives", lastSetHealth);
    state.Add("lives come back", sandBoxResetHealthTimer_);
    state.Add("no lives lost", noLivesLost);
    state.Add("immunity", immunity);
    state.Add("sandbox", sandbox);
    state.Add("double cash", doubleCash);
    state.Add("instant cooldowns", instantCooldowns);
    state.Add("weapons paused", pauseWeapons);
    state.Add("layers to raise", zurPopped);
    state.Add("race start", raceStartTimeStamp);
    state.Add("race finish", raceFinishTimeStamp);
    // An override without a hero still adds its entry, so the number of overrides shows.
    for (const auto& [baseId, hero] : heroOverride) state.Add("hero", hero ? hero->name : Text());
    state.Add("started", gameStarted);
    state.Add("won", gameWon);
    state.Add("lost", gameLost);
    state.Add("round ends paused", roundEndPauseCount);
    state.Add("race rounds waiting", raceSendRoundCount_);
    state.Add("next race round", raceSendRoundTimer_);
    // Only the tick at which an action is due is noted, not what it will do.
    for (const auto& action : actions_) state.Add("action due", action->frame);
    for (const auto& [index, account] : cashManagers_) {
        state.Add("player", index);
        state.Add("cash", account.cash);
        state.Add("staged cash", account.stagedCash);
    }
    for (const auto& [index, inventory] : towerInventories_) {
        state.Add("player", index);
        inventory->State(state);
    }
    for (const auto& [index, areas] : placementAreaInventories_) {
        state.Add("player", index);
        if (areas) state.Add("placement areas", *areas);
    }
    // They are each peer's own objects, but what they hold of a player's doings is the same for all.
    for (const auto& [index, input] : inputManagers) input->State(state);
    state.Begin("random");  // not the unsynced one: what a player selects may draw from it
    for (const int entry : random.GetState().entries) state.Add("", entry);
    state.Begin("objects");
    for (const Pool* pool : factory.Pools()) {
        for (RootObject* object : pool->Up()) {
            // A destroyed object may still be in its pool; it no longer counts as part of the
            // match.
            if (object->IsDestroyed()) continue;
            state.Begin(fmt::format("{} {}", pool->Info().Name(), object->Id));
            // A class without a state visitor still gets its heading with name and Id, so an
            // object that exists for one peer only would show.
            if (const auto visit = pool->Info().Does().state) visit(*object, state);
        }
    }
    state.Begin("process list");
    for (int i = 0; i < factory.process.Count(); ++i) {
        const RootObject* object = factory.process.At(i);
        // Empty places and objects that have ended are skipped, and the index is not written. What
        // counts is the order of the living, not the gaps between them.
        if (object && object->LivesAs(object->Id)) state.Add("", object->Id);
    }
}

}  // namespace simulation
