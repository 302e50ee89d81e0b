#pragma once

#include <optional>

#include "models/abilities/OtherTowerAbilityModels.h"
#include "simulation/abilities/Ability.h"
#include "util/Vectors.h"

namespace models {
class FindDeploymentLocationModel;
}

namespace simulation {

class Attack;
class HeliMovement;
struct BlockerZone;

// A helicopter fetches the tower that the player picked and sets it down where he wants it. Until then nothing else is
// built there. A tower that cannot be set down is sold.
class Redeploy final : public AbilityBehavior {
public:
    RUNS(Redeploy, AbilityBehavior, RedeployModel)

    std::optional<int> GetDeployTowerId() const;       // of the tower that is fetched or carried
    std::optional<Vector3> GetDeployPosition() const;  // where it will stand

    bool CanUseAbility() const override;
    bool IsActive() const override { return isMovingToTower_ || isRedeployingTower_; }
    Text GetCustomInputClass() const override { return "RedeployInput"; }
    AbilityInputData GetCustomInputData() const override;
    void ApplyCustomInputData(const CustomInputAnswer& data) override;

    void OnDestroy() { EndRedeploy(); }
    void State(MatchState& state);

private:
    bool IsBanned(const Tower& other) const;
    bool IsCarriedByOther(const Tower& other) const;
    bool MayStandAt(const Tower& target, Vector2 destination) const;

    void Step(int elapsed) override;
    void StartRedeploy(Tower& target, Vector2 destination);
    void PickupTower(Tower& target);
    void DeployTower(Tower& target);
    void EndRedeploy();
    void DisableTower(Tower& target);
    void EnableTower(Tower& target);
    void RemoveBlockerZone();
    HeliMovement* Heli() const;
    void GetPauseableAttacks(SizedList<Attack*>& attacks) const;  // of the helicopter
    void PlayActivateSound();
    void PlayPickUpSound();
    void PlayDropOffSound();

    Handle<Tower> targetTower_;
    Vector2 destinationPos_{0, 0};
    bool isMovingToTower_ = false;
    bool isRedeployingTower_ = false;
    Ref<BlockerZone> blockerZone_;
    PauseHolds heldBack_;  // attacks of the helicopter; attacks and abilities of the tower that it carries
};

// Looks for the nearest free place for a tower around the helicopter, and lets the ability's attacks aim there.
class FindDeploymentLocation final : public AbilityBehavior {
public:
    RUNS(FindDeploymentLocation, AbilityBehavior, FindDeploymentLocationModel)

    void Activate() override;
    bool CanUseAbility() const override { return FindValidLocation().has_value(); }

private:
    std::optional<Vector3> FindValidLocation() const;
};

}  // namespace simulation
