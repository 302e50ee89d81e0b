#pragma once

#include "models/attacks/AttackBehaviorModels.h"
#include "simulation/attacks/Attack.h"

namespace models {
class RotateToDefaultPositionTowerModel;
}

namespace simulation {

// What turns a tower towards its target, or one of its parts. All angles are in degrees.

// Aims from where shots leave the tower. Turns the attack's own part, or else the tower.
class RotateToTarget : public AttackBehavior {
public:
    RUNS(RotateToTarget, AttackBehavior, RotateToTargetModel)

    void SetUpAttack() override { ApplyRotation(); }
    void OnAnimationReadyForFire() override { ApplyRotation(); }
    void Process(int elapsed);

protected:
    virtual void ApplyRotation();
};

// Turns the tower's helicopter. Of several attacks with a target the one with the shortest range does it.
class RotateToTargetAirUnit final : public RotateToTarget {
public:
    RUNS(RotateToTargetAirUnit, RotateToTarget, RotateToTargetAirUnitModel)

    bool appliedRotation = false;  // when it was last asked
    void OnAttatched();
    void State(MatchState& state);

protected:
    void ApplyRotation() override;

private:
    bool ComesFirst() const;
    int priority_ = 0;
};

// The tower looks between the targets of its two arms.
class RotateToMiddleOfTargets final : public AttackBehavior {
public:
    RUNS(RotateToMiddleOfTargets, AttackBehavior, RotateToMiddleOfTargetsModel)

    void SetUpAttack() override { ApplyRotation(); }
    void Process(int elapsed);

private:
    void ApplyRotation();
};

// Turns at a limited speed.
class RotateToPointer final : public AttackBehavior {
public:
    RUNS(RotateToPointer, AttackBehavior, RotateToPointerModel)
    void Process(int elapsed);
};

// The tower looks past its target while it throws.
class RotateSideToTarget final : public AttackBehavior {
public:
    RUNS(RotateSideToTarget, AttackBehavior, RotateSideToTargetModel)
    void Process(int elapsed);
};

// The attack's own part turns with the tower.
class RotateToParent final : public AttackBehavior {
public:
    RUNS(RotateToParent, AttackBehavior, RotateToParentModel)
    void Process(int elapsed);
};

// The tower and all its parts begin at this rotation.
class RotateToDefaultPosition final : public AttackBehavior {
public:
    RUNS(RotateToDefaultPosition, AttackBehavior, RotateToDefaultPositionModel)
    void OnAttatched();
};

class RotateToDefaultPositionTower final : public TowerBehavior {
public:
    RUNS(RotateToDefaultPositionTower, TowerBehavior, RotateToDefaultPositionTowerModel)
    void OnInitialise();
};

}  // namespace simulation
