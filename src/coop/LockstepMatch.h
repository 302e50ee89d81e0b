#pragma once

#include <optional>
#include <string>

#include "async/Living.h"

namespace coop {

// A running match, as whoever watches its lag needs it. The bridge is one.
class LockstepMatch : public async::Living {
public:
    virtual std::optional<int> LastKnownStep(int playerNumber) const = 0;
    virtual bool IsWaitingFor(int playerNumber) const = 0;  // he has not signed off the next step
    virtual void Pause(int culpritPlayerNumber) = 0;
    virtual void Resume(int culpritPlayerNumber) = 0;
    virtual void Boot(int playerNumber) = 0;  // another player, on every peer at the same step
    virtual std::string SimSpeedInfoMessage() const = 0;
};

}  // namespace coop
