#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/weapons/WeaponModel.h"

// What leaves a weapon, from where and in which direction. Angles are in degrees.
namespace models {

// ---- other shots ----------------------------------------------------------------------------------------------------

class AlternateProjectileModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AlternateProjectileModel, WeaponBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emissionModel;  // absent: the weapon's own
    int interval;                      // every so many shots
    int alternateAnimation;            // -1: the weapon's own
};

class BonusProjectileAfterIntervalModel final : public WeaponBehaviorModel {
public:
    DEFINITION(BonusProjectileAfterIntervalModel, WeaponBehaviorModel)
    int interval;  // every so many shots
    Text expInterval;
    Ref<ProjectileModel> projectileModel;
    Ref<EmissionModel> emissionModel;
    bool useTowerPosition;  // else it starts where the shot did
    float cooldown;         // seconds between two bonuses at least
    int cooldownFrames;
};

class CritMultiplierModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CritMultiplierModel, WeaponBehaviorModel)
    float damage;
    int lower, upper;  // how many shots there are from one critical one to the next
    Text display;
    bool distributeToChildren;
};

class CreateTypedTowerCurrentIndexModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CreateTypedTowerCurrentIndexModel, WeaponBehaviorModel)
};

class ClearProjectileHitListModel final : public WeaponBehaviorModel {
public:
    DEFINITION(ClearProjectileHitListModel, WeaponBehaviorModel)
    int rateFrames;
    float rate;  // seconds until its shots may hit the same units again; SetRate keeps the ticks in step

    void SetRate(float seconds);
    void Built() { SetRate(rate); }
};

class SwitchProjectileDisplayModel final : public WeaponBehaviorModel {
public:
    DEFINITION(SwitchProjectileDisplayModel, WeaponBehaviorModel)
    Array<Text> sprites;  // in turn
};

class WobbleMeshDisplayModel final : public WeaponBehaviorModel {
public:
    DEFINITION(WobbleMeshDisplayModel, WeaponBehaviorModel)
    float min, max, time;
};

// ---- from where -----------------------------------------------------------------------------------------------------

class FireFromAirUnitModel final : public WeaponBehaviorModel {
public:
    DEFINITION(FireFromAirUnitModel, WeaponBehaviorModel)
};

class IgnoreThrowMarkerModel final : public WeaponBehaviorModel {
public:
    DEFINITION(IgnoreThrowMarkerModel, WeaponBehaviorModel)
};

class UseParentEjectModel final : public WeaponBehaviorModel {
public:
    DEFINITION(UseParentEjectModel, WeaponBehaviorModel)
};

// ---- in which direction, and how fast -------------------------------------------------------------------------------

class AngleToMapCenterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AngleToMapCenterModel, WeaponBehaviorModel)
    float range;  // of a random turn, half to each side
};

class OffsetModel final : public WeaponBehaviorModel {
public:
    DEFINITION(OffsetModel, WeaponBehaviorModel)
    float range;  // of a random turn, half to each side
    float angleOffset;
};

// Only the difference counts: the turn is centred on the shot's direction.
class RandomAngleOffsetModel final : public WeaponBehaviorModel {
public:
    DEFINITION(RandomAngleOffsetModel, WeaponBehaviorModel)
    int minOffset;
    int maxOffset;
};

class RandomRotationWeaponBehaviorModel final : public WeaponBehaviorModel {
public:
    DEFINITION(RandomRotationWeaponBehaviorModel, WeaponBehaviorModel)
};

class UseAttackRotationModel final : public WeaponBehaviorModel {
public:
    DEFINITION(UseAttackRotationModel, WeaponBehaviorModel)
};

class ZeroRotationModel final : public WeaponBehaviorModel {
public:
    DEFINITION(ZeroRotationModel, WeaponBehaviorModel)
};

class SpinModel final : public WeaponBehaviorModel {
public:
    DEFINITION(SpinModel, WeaponBehaviorModel)
    float rotationPerSecond;
    float rotationPerFrame;

    void Recalculate();
    void Built() { Recalculate(); }
};

class RandomSpeedOffsetModel final : public WeaponBehaviorModel {
public:
    DEFINITION(RandomSpeedOffsetModel, WeaponBehaviorModel)

    class ProjectileSpeedMutator final : public BehaviorMutator {
    public:
        DEFINITION(ProjectileSpeedMutator, BehaviorMutator)
        float offset;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int minOffset;
    int maxOffset;
    List<ProjectileSpeedMutator> mutators;

    const List<ProjectileSpeedMutator>& Mutators();  // one for each whole offset; every shot draws one
};

}  // namespace models
