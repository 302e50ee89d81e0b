#include "simulation/powers/PowerManager.h"

#include "models/powers/PowerModels.h"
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

void PowerManager::State(MatchState& state) {
    for (const Ref<Power>& power : activated_)
        if (power->IsLasting()) power->State(state);
}

}  // namespace simulation
