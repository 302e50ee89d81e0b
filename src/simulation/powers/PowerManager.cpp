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
    if (!power.tower) {
        for (PowerBehaviorModel* definition : power.behaviors) {
            if (const Ref<Power> behavior = Power::Of(Sim(), *definition)) behavior->Activate(location, inputId);
        }
    }
    OnActivate.Raise(power, location, inputId);
}

}  // namespace simulation
