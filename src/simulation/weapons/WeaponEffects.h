#pragma once

#include "models/weapons/WeaponEffectModels.h"
#include "simulation/weapons/WeaponBehavior.h"

// What is seen and heard of a weapon.
namespace simulation {

// Another animation, if the tower shows a certain one when it comes.
class AnimationStateOverride final : public WeaponBehavior {
public:
    RUNS(AnimationStateOverride, WeaponBehavior, AnimationStateOverrideModel)
};

}  // namespace simulation
