#pragma once

#include "models/core/Model.h"

namespace models {

class EmissionBehaviorModel;
class ProjectileModel;

class WeaponBehaviorModel : public Model {
public:
    DEFINITION(WeaponBehaviorModel, Model)
};

class EmissionBehaviorModel : public Model {
public:
    DEFINITION(EmissionBehaviorModel, Model)
};

// How many shots leave a weapon, and in which pattern.
class EmissionModel : public Model {
public:
    DEFINITION(EmissionModel, Model)
    Array<EmissionBehaviorModel> behaviors;  // GetDescendants() does not find them
};

class WeaponModel final : public Model {
public:
    DEFINITION(WeaponModel, Model)
    int animation;          // of the tower, while it throws
    float animationOffset;  // seconds from the start of the animation to the release
    int animationOffsetFrames;
    Ref<EmissionModel> emission;
    float ejectX, ejectY, ejectZ;  // where shots appear, seen from the tower
    Ref<ProjectileModel> projectile;
    int rateFrames;
    bool fireWithoutTarget;  // then the whole attack does
    bool fireBetweenRounds;
    Array<WeaponBehaviorModel> behaviors;
    float rate;  // seconds from shot to shot; SetRate keeps the ticks in step

    void SetRate(float seconds);
    void StartValues();
    void Built();
};

}  // namespace models
