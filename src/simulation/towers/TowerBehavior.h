#pragma once

#include <variant>
#include <vector>

#include "models/game/CustomInputData.h"
#include "simulation/objects/RootBehavior.h"
#include "util/SizedList.h"

namespace models {
class BehaviorMutator;
struct BehaviorMutatorFilter;
struct TargetType;
}  // namespace models

namespace simulation {

class Projectile;
class Quorb;
class Tower;

// Something that a placed tower does: an attack, an ability, a support... The tower calls the hooks on its behaviours
// in their order, those on entities below its own included.
class TowerBehavior : public RootBehavior {
public:
    SIMULATED(TowerBehavior, RootBehavior)

    Tower* tower = nullptr;  // of this entity, or of the nearest one above

    // ---- the tower's own life ---------------------------------------------------------------------------------------

    virtual void OnPlace() {}     // it is all there and paid for; again when it was moved
    virtual void OnUpgrade() {}   // the old definition is still in force
    virtual void OnUpgraded() {}  // the new one is
    virtual void OnSold(float /*amount*/) {}
    virtual void OnExpire() {}        // it ends without being sold
    virtual void OnRangeChanged() {}  // its definition has changed, perhaps its range; once at the start

    // `type` is the old one before the change, the new one after.
    virtual void OnPreChangeTargetPriority(const TargetType& /*type*/) {}
    virtual void OnChangeTargetPriority(const TargetType& /*type*/) {}

    // ---- the match --------------------------------------------------------------------------------------------------

    virtual void OnRoundStart(int /*round*/) {}
    virtual void OnRoundComplete(int /*round*/) {}
    virtual void OnQuorbCreate(Quorb&) {}
    virtual void OnQuorbEnterTrack(Quorb&) {}
    virtual void OnPreLivesLost(bool /*fromLeak*/) {}  // else an ability costs them
    virtual void OnLivesLost(bool /*fromLeak*/) {}

    // ---- hits -------------------------------------------------------------------------------------------------------

    virtual void OnProjectilesCreated(const SizedList<Projectile*>&) {}
    virtual void OnQuorbDamaged(Quorb&, float /*amount*/) {}

    // ---- what it changes --------------------------------------------------------------------------------------------

    // False refuses the mutator; filters bend its effect or its duration.
    virtual bool FilterMutation(const BehaviorMutator&, std::vector<BehaviorMutatorFilter>&) { return true; }
    virtual float TransformXp(float xp) { return xp; }
    virtual float TransformSalePerc() const { return 0; }  // added to the share of its worth that a sale returns
    virtual float GetTowerCostMultiplier(Text /*towerId*/) const { return 1; }  // on prices in the shop

    virtual CustomUIData GetCustomUIData() const { return {}; }
    virtual void PerformCustomUIAction() {}

    void OnInitialise();
};

// Has a say in what its tower's upgrades cost, and whether they can be bought.
class TowerUpgradeLock : public TowerBehavior {
public:
    SIMULATED(TowerUpgradeLock, TowerBehavior)

    virtual bool IsUpgradeBlocked(int path, int tier) const = 0;
    virtual Text GetUpgradeBlockId() const = 0;  // for the upgrade button to show why
    virtual float GetUpgradeCost(float cost, int path, int tier) const = 0;
};

}  // namespace simulation
