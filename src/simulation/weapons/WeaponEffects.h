#pragma once

#include "models/weapons/WeaponEffectModels.h"
#include "simulation/weapons/WeaponBehavior.h"

// What is seen and heard of a weapon.
namespace simulation {

// Replaces the animation of a throw while the tower shows a certain other one.
class AnimationStateOverride final : public WeaponBehavior {
public:
    RUNS(AnimationStateOverride, WeaponBehavior, AnimationStateOverrideModel)
};

// One effect a release, or one at the start of every shot.
class EjectEffect final : public WeaponBehavior {
public:
    RUNS(EjectEffect, WeaponBehavior, EjectEffectModel)

    static constexpr float kNoScale = -1;  // that of the definition
    float scaleOverride = kNoScale;        // only for those at the shots

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override;
};

}  // namespace simulation
