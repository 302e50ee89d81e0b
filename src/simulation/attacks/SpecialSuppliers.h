#pragma once

#include "models/attacks/AttackBehaviorModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "simulation/attacks/TargetSupplier.h"

namespace simulation {

// The two arms of a tower share what is best by the chosen mode and by the opposite one. The best one is for the arm on
// whose side it is.
class TargetHand : public TargetSupplier {
public:
    SIMULATED(TargetHand, TargetSupplier)

    bool CanHaveTarget() const override;
    void GetTargets(TargetCallback callback) override;

protected:
    virtual bool IsOnThisSide(float side) const = 0;  // above 0 on the right

private:
    // Every supplier of the tower for the chosen mode (true) or the opposite one.
    void ForEachSource(FunctionRef<void(TargetSupplier&, bool isChosen)> callback) const;
};

class TargetLeftHand final : public TargetHand {
public:
    RUNS(TargetLeftHand, TargetHand, TargetLeftHandModel)

protected:
    bool IsOnThisSide(float side) const override { return side < 0; }
};

class TargetRightHand final : public TargetHand {
public:
    RUNS(TargetRightHand, TargetHand, TargetRightHandModel)

protected:
    bool IsOnThisSide(float side) const override { return side > 0; }
};

// Large units that have room for one more hook.
class TargetGrapplable final : public TargetSupplier {
public:
    RUNS(TargetGrapplable, TargetSupplier, TargetGrapplableModel)

    SizedList<Handle<Quorb>> quorbTargets;  // of the last search
    bool CanHaveTarget() const override;
    void GetTargets(TargetCallback callback) override;
    void State(MatchState& state);

private:
    TargetQuery Query(QuorbFilter filter) const;
};

// Aims where it was told to.
class UsePresetTarget final : public TargetSupplier {
public:
    RUNS(UsePresetTarget, TargetSupplier, UsePresetTargetModel)

    void SetTarget(const Target& target) { target_ = target; }
    bool CanHaveTarget() const override { return target_ && target_->IsValid(); }
    void GetTargets(TargetCallback callback) override {
        if (target_) callback(*target_);
    }
    void State(MatchState& state);

private:
    std::optional<Target> target_;
};

// The attack reaches as far as its tower's definition says.
class UseTowerRange final : public AttackBehavior {
public:
    RUNS(UseTowerRange, AttackBehavior, UseTowerRangeModel)
    std::optional<float> GetRange() override;
};

}  // namespace simulation
