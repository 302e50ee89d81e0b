#pragma once

#include <vector>

#include "simulation/objects/RootBehavior.h"
#include "util/Event.h"
#include "util/Vectors.h"

namespace models {
class PowerModel;
}

namespace simulation {

class Power;

// Lets players use powers. Whether they have one, and may use it now, is asked before.
class PowerManager final : public RootBehavior {
public:
    SIMULATED(PowerManager, RootBehavior)

    Event<PowerModel&, Vector2, int> OnActivate;  // where, and the player's input id

    bool CheckLocation(Vector2 location, const PowerModel& power) const;
    // A power that is a tower does nothing here: the tower is made by whoever asks.
    void Activate(Vector2 location, PowerModel& power, int inputId);

    // Summer Rain is the only power that outlasts a round. How often the next one has it, and again in a restored
    // match.
    int GetThriving() const;
    void SetThriving(int count);

    void State(MatchState& state);

private:
    std::vector<Ref<Power>> activated_;  // at least those that still last
};

}  // namespace simulation
