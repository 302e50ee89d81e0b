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

    // How many uses of Summer Rain ("Thrive") are still at work in the next round. No other power outlasts a round, so
    // this is all that a saved match keeps of them.
    int GetThriving() const;
    void SetThriving(int count);

    void State(MatchState& state);

private:
    std::vector<Ref<Power>> activated_;  // at least those that still last
};

}  // namespace simulation
