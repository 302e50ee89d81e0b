#pragma once

#include <cstdint>

#include "simulation/core/CommonBehaviorProxy.h"

namespace models {
class TowerModel;
}

namespace simulation {

class Projectile;
class Quorb;

// A placed tower.
class Tower final : public SelectableObject {
public:
    RUNS(Tower, SelectableObject, TowerModel)

    int owner = -1;   // the player's input id
    float worth = 0;  // cash spent on it
    int pops = 0;
    int createdAt = 0;  // tick
    std::int64_t damageDealt = 0;
    bool shouldShowCashIconInstead = false;

    // Each goes to every behaviour of the tower, in order.
    void OnRoundStart(int /*round*/) {}
    void OnRoundComplete(int /*round*/) {}
    void OnQuorbCreate(Quorb&) {}
    void OnQuorbEnterTrack(Quorb&) {}
    void OnPreLivesLost(bool /*fromLeak*/) {}
    void OnLivesLost(bool /*fromLeak*/) {}
    void OnQuorbDamaged(Quorb&, int /*effectiveDamage*/, Projectile*) {}
    void OnExpire() {}
    float TransformXp(float xp) { return xp; }

    void AddMutatorIncludeSubTowers(BehaviorMutator& mutator, const MutatorTime& time) { AddMutator(mutator, time); }
    void UpdateThrowCache() {}  // what the tower can see has changed

    void AddPoppedCash(float /*cash*/) {}  // paid through the tower's cash behaviours
};

}  // namespace simulation
