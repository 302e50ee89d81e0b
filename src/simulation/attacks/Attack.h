#pragma once

#include <optional>

#include "models/attacks/AttackModels.h"
#include "simulation/projectiles/Target.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

class Attack;

// Something that belongs to an attack: its weapons, its ways to choose targets, what turns it. The attack calls the hooks on its
// behaviours in their order.
class AttackBehavior : public RootBehavior {
public:
    SIMULATED(AttackBehavior, RootBehavior)

    Attack* attack = nullptr;  // of this entity or the one above

    virtual bool FilterTarget(Quorb&) { return true; }
    virtual bool OnlyTargetsRozu() { return false; }
    virtual bool CantTargetRozu() { return false; }
    virtual bool CantTargetCamo() { return false; }
    virtual void SetUpAttack() {}
    virtual void OnAnimationReadyForFire() {}
    virtual void OnProjectilesCreated(const SizedList<Projectile*>&) {}
    virtual std::optional<float> GetRange() { return {}; }
    virtual void ThrowCacheUpdated(bool /*towerMovedOrMapBlockersChanged*/) {}

    void OnInitialise();
};

// Turns an attack definition into weapons that aim at something.
class Attack : public TowerBehavior {
public:
    RUNS(Attack, TowerBehavior, AttackModel)

    Target frameTarget;  // what the weapons aim at until they reload
    SizedList<RootBehavior*> createdBehaviors;
    SizedList<AttackBehavior*> attackBehaviors;

    void ClearTarget() {}
    void FindTarget() {}
    bool HasValidTarget() const { return frameTarget.IsValid(); }
    void SetUpAttack() {}
    void OnAnimationReadyForFire() {}
    void UpdateThrowCache(bool /*towerMovedOrMapBlockersChanged*/) {}
};

}  // namespace simulation
