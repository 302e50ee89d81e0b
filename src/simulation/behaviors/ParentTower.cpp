/*
 * Keeps the tie between a tower and its parent as an id, and lets other behaviors act on it. Two
 * of them listen to the tower manager and destroy their tower when its parent is destroyed or
 * upgraded; the third passes pops and damage up. Both listeners start in OnInitialise and stop at
 * the tower's own upgrade or at its end.
 */
#include "simulation/behaviors/ParentTower.h"

#include "models/towers/TowerLifeModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/units/Quorb.h"

// What ties a tower to the one that made it.
namespace simulation {

SIMULATION_CLASS(ParentTower)

Tower* ParentTower::Parent() const { return HasParent() ? Sim().towerManager->GetTowerById(parentTowerId) : nullptr; }
// The id is enough, since Parent looks the tower up anew each time and keeps no pointer.
void ParentTower::State(MatchState& state) { state.Add("parentTowerId", parentTowerId); }

// The towers of a tower leave with it, and theirs with them. One that has an upgrade of its own stays.
static void FollowParent(Tower& tower, Tower& parent) {
    bool isChild = false;
    // The events tell of any tower in the match, so the id has to be compared: a tie to 7 reacts
    // to tower 7 alone, and a tower without a tie is left alone.
    tower.entity->ForEachBehavior<ParentTower>(
        [&](ParentTower& tie) { return isChild = tie.parentTowerId == parent.Id; });
    if (isChild) tower.Sim().DestroyTower(tower, parent.owner);
}

class TowerExpireOnParentDestroyed final : public TowerBehavior {
public:
    RUNS(TowerExpireOnParentDestroyed, TowerBehavior, TowerExpireOnParentDestroyedModel)

    void OnUpgraded() override { StopFollowing(); }
    void OnInitialise() {
        Sim().towerManager->OnTowerDestroyed.Add<&TowerExpireOnParentDestroyed::TowerDestroyed>(this);
    }
    // After an upgrade this takes off a handler that is gone already.
    void OnDestroy() { StopFollowing(); }

private:
    void StopFollowing() {
        Sim().towerManager->OnTowerDestroyed.Remove<&TowerExpireOnParentDestroyed::TowerDestroyed>(this);
    }
    void TowerDestroyed(Tower& parent) {
        // The handler may still be called in the round of calls in which this tower was destroyed
        // itself.
        if (!IsDestroyed()) FollowParent(*tower, parent);
    }
};
SIMULATION_CLASS(TowerExpireOnParentDestroyed)

class TowerExpireOnParentUpgraded final : public TowerBehavior {
public:
    RUNS(TowerExpireOnParentUpgraded, TowerBehavior, TowerExpireOnParentUpgradedModel)

    void OnUpgraded() override { StopFollowing(); }
    void OnInitialise() { Sim().towerManager->OnTowerUpgraded.Add<&TowerExpireOnParentUpgraded::TowerUpgraded>(this); }
    void OnDestroy() { StopFollowing(); }

private:
    void StopFollowing() {
        Sim().towerManager->OnTowerUpgraded.Remove<&TowerExpireOnParentUpgraded::TowerUpgraded>(this);
    }
    void TowerUpgraded(Tower& parent, TowerModel&, float, int) {
        // It is the upgrade of the parent that counts here; the tower's own goes to OnUpgraded.
        if (!IsDestroyed()) FollowParent(*tower, parent);
    }
};
SIMULATION_CLASS(TowerExpireOnParentUpgraded)

// On top of what the tower counts for itself.
class CreditPopsToParentTower final : public TowerBehavior {
public:
    RUNS(CreditPopsToParentTower, TowerBehavior, CreditPopsToParentTowerModel)

    void OnQuorbDamaged(Quorb& quorb, float) override {
        const auto* tie = tower->entity->GetBehavior<ParentTower>();
        Tower* parent = tie ? tie->Parent() : nullptr;
        if (!parent) return;
        // The parent's counters are changed directly, without its OnQuorbDamaged. A parent that
        // has a parent itself therefore passes none of this on.
        parent->pops = SaturatingAdd(parent->pops, quorb.damageResult.numOfDegrades);
        parent->damageDealt += quorb.damageResult.effectiveDamage;
    }
};
SIMULATION_CLASS(CreditPopsToParentTower)

}  // namespace simulation
