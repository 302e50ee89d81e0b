#pragma once

#include <optional>
#include <string>

#include "async/Living.h"
#include "coop/PlayerSet.h"

namespace coop {

// Who holds a match up. All are empty while it runs.
struct Standstill {
    PlayerSet awaited;    // they have not signed off the next step
    PlayerSet pausers;    // nobody is awaited, but their pause goes on
    PlayerSet undecided;  // they have not voted yet against a player whom the local player wants removed
};

// What LobbyKicker needs to know of the running match. The bridge implements it.
class LockstepMatch : public async::Living {
public:
    virtual std::optional<int> LastKnownStep(int playerNumber) const = 0;
    virtual bool IsWaitingFor(int playerNumber) const = 0;  // to sign off, to vote, or to end a long pause
    virtual Standstill GetStandstill() const = 0;
    virtual void Pause(int culpritPlayerNumber) = 0;
    virtual void Resume(int culpritPlayerNumber) = 0;
    virtual void Boot(int playerNumber) = 0;  // the local vote; he goes when all the others have cast theirs
    virtual std::string SimSpeedInfoMessage() const = 0;
};

}  // namespace coop
