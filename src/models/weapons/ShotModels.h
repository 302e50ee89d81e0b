#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/weapons/WeaponModel.h"

// What leaves a weapon, from where and in which direction. Angles are in degrees.
namespace models {

// ---- other shots ----------------------------------------------------------------------------------------------------

// Every so many shots the weapon fires another one instead.
class AlternateProjectileModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AlternateProjectileModel, WeaponBehaviorModel)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emissionModel;  // absent: the weapon's own
    int interval;
    int alternateAnimation;  // -1: the weapon's own
};

// Every so many shots there is another one on top.
class BonusProjectileAfterIntervalModel final : public WeaponBehaviorModel {
public:
    DEFINITION(BonusProjectileAfterIntervalModel, WeaponBehaviorModel)
    int interval;
    Text expInterval;  // without effect
    Ref<ProjectileModel> projectileModel;
    Ref<EmissionModel> emissionModel;
    bool useTowerPosition;  // else it starts where the shot did
    float cooldown;         // seconds between two bonuses at least
    int cooldownFrames;
};

// Now and then a shot does more damage.
class CritMultiplierModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CritMultiplierModel, WeaponBehaviorModel)
    float damage;               // of such a shot, in place of its own
    int lower, upper;           // how many shots there are from one critical one to the next
    Text display;               // of such a shot
    bool distributeToChildren;  // without effect
};

// For shots with a CreateTypedTowerModel: they take turns in what they become.
class CreateTypedTowerCurrentIndexModel final : public WeaponBehaviorModel {
public:
    DEFINITION(CreateTypedTowerCurrentIndexModel, WeaponBehaviorModel)
};

// A unit that one shot of the weapon has hit is spared by all its shots for a while.
class ClearProjectileHitListModel final : public WeaponBehaviorModel {
public:
    DEFINITION(ClearProjectileHitListModel, WeaponBehaviorModel)
    int rateFrames;
    float rate;  // seconds until its shots may hit the same units again; SetRate keeps the ticks in step

    void SetRate(float seconds);
    void Built() { SetRate(rate); }
};

// Each release has the next picture.
class SwitchProjectileDisplayModel final : public WeaponBehaviorModel {
public:
    DEFINITION(SwitchProjectileDisplayModel, WeaponBehaviorModel)
    Array<Text> sprites;
};

// A beam looks wider by a random amount between min and max. The time does nothing.
class WobbleMeshDisplayModel final : public WeaponBehaviorModel {
public:
    DEFINITION(WobbleMeshDisplayModel, WeaponBehaviorModel)
    float min, max, time;
};

// ---- from where -----------------------------------------------------------------------------------------------------

// Shots leave from the tower's air unit.
class FireFromAirUnitModel final : public WeaponBehaviorModel {
public:
    DEFINITION(FireFromAirUnitModel, WeaponBehaviorModel)
};

// Without effect in a match. The component of this name keeps the build from giving the weapon the place of a marker.
class IgnoreThrowMarkerModel final : public WeaponBehaviorModel {
public:
    DEFINITION(IgnoreThrowMarkerModel, WeaponBehaviorModel)
};

// Shots leave where those of the tower's first weapon do.
class UseParentEjectModel final : public WeaponBehaviorModel {
public:
    DEFINITION(UseParentEjectModel, WeaponBehaviorModel)
};

// ---- in which direction, and how fast -------------------------------------------------------------------------------

// Turns shots to the middle of the map. The emission has to let them leave at 0 degrees.
class AngleToMapCenterModel final : public WeaponBehaviorModel {
public:
    DEFINITION(AngleToMapCenterModel, WeaponBehaviorModel)
    float range;  // of a random turn, half to each side
};

// Turns every shot.
class OffsetModel final : public WeaponBehaviorModel {
public:
    DEFINITION(OffsetModel, WeaponBehaviorModel)
    float range;        // of a random turn, half to each side
    float angleOffset;  // of every shot
};

// Turns every shot at random, by up to half of maxOffset - minOffset to each side.
class RandomAngleOffsetModel final : public WeaponBehaviorModel {
public:
    DEFINITION(RandomAngleOffsetModel, WeaponBehaviorModel)
    int minOffset;
    int maxOffset;
};

// Only the picture of the shot is turned at random.
class RandomRotationWeaponBehaviorModel final : public WeaponBehaviorModel {
public:
    DEFINITION(RandomRotationWeaponBehaviorModel, WeaponBehaviorModel)
};

// The place where shots leave turns with the attack, and not with the tower.
class UseAttackRotationModel final : public WeaponBehaviorModel {
public:
    DEFINITION(UseAttackRotationModel, WeaponBehaviorModel)
};

// The picture of the shot is not turned.
class ZeroRotationModel final : public WeaponBehaviorModel {
public:
    DEFINITION(ZeroRotationModel, WeaponBehaviorModel)
};

// Shots leave in a direction that goes round all the time.
class SpinModel final : public WeaponBehaviorModel {
public:
    DEFINITION(SpinModel, WeaponBehaviorModel)
    float rotationPerSecond;
    float rotationPerFrame;

    void Recalculate();
    void Built() { Recalculate(); }
};

// Every shot flies faster or slower by a random amount, in map units a second.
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
