/*
 * Turns a power's list of behaviors into running objects and keeps them in activated_ while they
 * last. CheckLocation asks the behaviors in turn until one refuses; Activate makes and starts
 * them, then tells the listeners. GetThriving and SetThriving reduce the long-running ones to a
 * plain count and build them up again from it.
 */
#include "simulation/powers/PowerManager.h"

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/powers/Power.h"

namespace simulation {

SIMULATION_CLASS(PowerManager)

bool PowerManager::CheckLocation(Vector2 location, const PowerModel& power) const {
    for (PowerBehaviorModel* definition : power.behaviors) {
        if (!Power::CheckLocation(Sim(), *definition, location)) return false;
    }
    return true;
}

void PowerManager::Activate(Vector2 location, PowerModel& power, int inputId) {
    // Finished ones are dropped only here, so between activations the list can hold some that are
    // over; State asks IsLasting again for that reason.
    std::erase_if(activated_, [](const Ref<Power>& earlier) { return !earlier->IsLasting(); });
    if (!power.tower) {
        for (PowerBehaviorModel* definition : power.behaviors) {
            const Ref<Power> behavior = Power::GetInstance(Sim(), *definition);
            if (!behavior) continue;
            behavior->Activate(location, inputId);
            activated_.push_back(behavior);
        }
    }
    OnActivate.Raise(power, location, inputId);
}

int PowerManager::GetThriving() const {
    return static_cast<int>(std::ranges::count_if(activated_, &Power::IsForNextRound));
}

void PowerManager::SetThriving(int count) {
    const PowerModel* power = Sim().model->GetPowerWithName("Thrive");
    ThriveModel* definition = power ? power->GetDescendant<ThriveModel>() : nullptr;
    // Activating again buffs only the towers that stand at this moment, so they must be there
    // first.
    for (int i = 0; definition && i < count; ++i) {
        activated_.push_back(Power::GetInstance(Sim(), *definition));
        activated_.back()->Activate({0, 0}, 0);
    }
}

void PowerManager::State(MatchState& state) {
    for (const Ref<Power>& power : activated_)
        if (power->IsLasting()) power->State(state);
}

}  // namespace simulation
