#pragma once

#include "simulation/attacks/Attack.h"

namespace models {
class CheckTargetsWithoutOffsetsModel;
class CreateEffectWhileAttackingModel;
class EffectModel;
class PrioritiseRotationModel;
}  // namespace models

namespace simulation {

class Filter;

// Which units the attack may aim at: those that all filters accept.
class AttackFilter final : public AttackBehavior {
public:
    RUNS(AttackFilter, AttackBehavior, AttackFilterModel)

    bool FilterTarget(Quorb& quorb) override;
    bool AcceptsTarget(const Quorb& quorb) const override;
    bool OnlyTargetsRozu() const override;
    bool CantTargetRozu() const override;
    bool CantTargetCamo() const override;

    void OnInitialise();
    void OnUpdatedModel();

private:
    SizedList<RootBehavior*> filters_;
};

// The attack looks for this definition: it then checks the way to a target from its middle, not from where shots
// appear.
class CheckTargetsWithoutOffsets final : public AttackBehavior {
public:
    RUNS(CheckTargetsWithoutOffsets, AttackBehavior, CheckTargetsWithoutOffsetsModel)
};

// Marks an attack, and does nothing.
class PrioritiseRotation final : public AttackBehavior {
public:
    RUNS(PrioritiseRotation, AttackBehavior, PrioritiseRotationModel)
};

// Shows an effect at the tower for as long as there is a target, and another one when there is none any more.
class CreateEffectWhileAttacking final : public AttackBehavior {
public:
    RUNS(CreateEffectWhileAttacking, AttackBehavior, CreateEffectWhileAttackingModel)

    static constexpr float kNoScale = -1;  // that of the definition
    float scaleOverride = kNoScale;
    float exitScaleOverride = kNoScale;

    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

private:
    Entity* Spawn(const EffectModel& effect, float scale);
    Handle<Entity> activeEffect_;
};

}  // namespace simulation
