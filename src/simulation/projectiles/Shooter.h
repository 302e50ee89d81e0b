#pragma once

#include "models/game/PlayerInfo.h"
#include "simulation/objects/RootObject.h"
#include "util/Text.h"
#include "util/Vectors.h"

namespace simulation {

class Tower;

// Who fired a shot: a player, and mostly one of his towers. A shot hands it on to all that comes out of it, and it
// holds beyond the tower's end.
class Shooter {
public:
    Shooter() = default;
    Shooter(Tower* tower);  // nobody for null

    int player = kSinglePlayer;  // input id

    Tower* GetTower() const;  // null when there was none, or it is gone
    bool WasTower() const { return tower_.WasSet(); }
    int TowerId() const { return tower_.WasSet() ? tower_.Id() : -1; }
    Text BaseId() const { return baseId_; }
    Vector3 Position() const;  // of the tower; once that is gone, where it stood when it fired

private:
    Handle<Tower> tower_;
    Text baseId_;
    Vector3 position_{0, 0, 0};
};

}  // namespace simulation
