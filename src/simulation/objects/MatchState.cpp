#include "simulation/objects/MatchState.h"

#include <fmt/format.h>

#include <bit>

#include "simulation/match/InputAction.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"

namespace simulation {

void MatchState::AddBits(std::string_view name, std::uint64_t bits, std::string_view text) {
    hash_ ^= bits;
    hash_ *= 1099511628211u;
    hash_ ^= hash_ >> 29;
    if (dump_) fmt::format_to(std::back_inserter(*dump_), "  {} = {}\n", name, text);
}

void MatchState::Add(std::string_view name, int value) {
    AddBits(name, static_cast<std::uint32_t>(value), dump_ ? fmt::format("{}", value) : std::string());
}
// To the bit, and shown with enough digits to tell two neighbours apart.
void MatchState::Add(std::string_view name, float value) {
    AddBits(name, std::bit_cast<std::uint32_t>(value), dump_ ? fmt::format("{:.9g}", value) : std::string());
}
void MatchState::Add(std::string_view name, double value) {
    AddBits(name, std::bit_cast<std::uint64_t>(value), dump_ ? fmt::format("{:.17g}", value) : std::string());
}
void MatchState::Add(std::string_view name, Text value) { AddBits(name, value.Hash(), value ? value.View() : "null"); }
void MatchState::Add(std::string_view name, const Vector3& value) {
    Add(name, value.x);
    Add(name, value.y);
    Add(name, value.z);
}

void MatchState::Begin(std::string_view heading) {
    for (const char c : heading) hash_ = (hash_ ^ static_cast<unsigned char>(c)) * 1099511628211u;
    if (dump_) fmt::format_to(std::back_inserter(*dump_), "{}\n", heading);
}

void Simulation::State(MatchState& state) {
    state.Begin("match");
    state.Add("time", time.elapsed);
    state.Add("roundTime", roundTime.elapsed);
    state.Add("idNext", idNext);
    state.Add("lives", health_);
    state.Add("shield", shield_);
    state.Add("immunity", immunity);
    state.Add("started", gameStarted);
    state.Add("won", gameWon);
    state.Add("lost", gameLost);
    state.Add("round ends paused", roundEndPauseCount);
    state.Add("race rounds waiting", raceSendRoundCount_);
    state.Add("next race round", raceSendRoundTimer_);
    for (const auto& action : actions_) state.Add("action due", action->frame);
    for (const auto& [index, account] : cashManagers_) {
        state.Add("player", index);
        state.Add("cash", account.cash);
        state.Add("staged cash", account.stagedCash);
    }
    for (const auto& [index, inventory] : towerInventories_) {
        state.Add("player", index);
        state.Add("towers", inventory->totalTowerCount);
        state.Add("towers allowed", inventory->totalTowerMax);
        for (const auto& [baseId, charges] : inventory->freeTowers) state.Add("free towers", charges);
        for (const TowerDiscount& discount : inventory->towerDiscounts) state.Add("discounts", discount.charges);
    }
    state.Begin("random");  // not the unsynced one: what a player selects may draw from it
    for (const int entry : random.GetState().entries) state.Add("", entry);
    state.Begin("objects");
    for (const Pool* pool : factory.Pools()) {
        for (RootObject* object : pool->Up()) {
            if (object->IsDestroyed()) continue;
            state.Begin(fmt::format("{} {}", pool->Info().Name(), object->Id));
            if (const auto visit = pool->Info().Does().state) visit(*object, state);
        }
    }
    state.Begin("process list");
    for (int i = 0; i < factory.process.Count(); ++i) {
        const RootObject* object = factory.process.At(i);
        if (object && !object->IsDestroyed()) state.Add("", object->Id);
    }
}

}  // namespace simulation
