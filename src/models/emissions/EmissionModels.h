#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/weapons/WeaponModel.h"

// How the shots of one release leave. Angles are in degrees.
namespace models {

// A place to shoot from, seen from the weapon's own; a list of them is taken in turn.
class ThrowMarkerOffsetModel final : public WeaponBehaviorModel {
public:
    DEFINITION(ThrowMarkerOffsetModel, WeaponBehaviorModel)
    float ejectX, ejectY, ejectZ;
};

// ---- one shot -------------------------------------------------------------------------------------------------------

class SingleEmissionModel final : public EmissionModel {
public:
    DEFINITION(SingleEmissionModel, EmissionModel)
};

class SingleEmissionAtTowerModel final : public EmissionModel {
public:
    DEFINITION(SingleEmissionAtTowerModel, EmissionModel)
};

class SingleEmissionDisplayOffsetModel final : public EmissionModel {
public:
    DEFINITION(SingleEmissionDisplayOffsetModel, EmissionModel)
};

class SingleEmmisionTowardsTargetModel final : public EmissionModel {
public:
    DEFINITION(SingleEmmisionTowardsTargetModel, EmissionModel)
    float offset;  // angle
};

class InstantDamageEmissionModel final : public EmissionModel {  // right at the target
public:
    DEFINITION(InstantDamageEmissionModel, EmissionModel)
};

class LerpEmissionModel final : public EmissionModel {
public:
    DEFINITION(LerpEmissionModel, EmissionModel)
};

class LineProjectileEmissionModel final : public EmissionModel {
public:
    DEFINITION(LineProjectileEmissionModel, EmissionModel)
    bool useTargetAsEndPoint;  // else it crosses the whole map
};

class PointEmissionModel final : public EmissionModel {
public:
    DEFINITION(PointEmissionModel, EmissionModel)
    bool checkLineOfSight;
};

class RandomRotationEmissionModel final : public EmissionModel {
public:
    DEFINITION(RandomRotationEmissionModel, EmissionModel)
};

class RandomTargetSpreadModel final : public EmissionModel {
public:
    DEFINITION(RandomTargetSpreadModel, EmissionModel)
    float spread;  // how far from the target a shot may be aimed
    Array<ThrowMarkerOffsetModel> throwMarkerOffsets;
};

// Pays the shot's cash into the tower's bank instead of releasing it.
class SendToBankModel final : public EmissionModel {
public:
    DEFINITION(SendToBankModel, EmissionModel)
};

// ---- several shots --------------------------------------------------------------------------------------------------

// Spread evenly over an angle; a full circle has no doubled end.
class ArcEmissionModel : public EmissionModel {
public:
    DEFINITION(ArcEmissionModel, EmissionModel)
    float angle;
    float offsetStart;
    float offset;
    float sliceSize;  // from shot to shot
    bool ignoreTowerRotation;
    int Count;  // SetCount keeps the slices in step, and is what to call after a change of angle

    void SetCount(int count);
    void Built() { SetCount(Count); }
};

class RandomArcEmissionModel final : public ArcEmissionModel {
public:
    DEFINITION(RandomArcEmissionModel, ArcEmissionModel)
    float randomAngle;
    float startOffset;  // how far from the eject point a shot may begin

    void FixedValues() { ignoreTowerRotation = false; }
};

// One shot at a time, stepping through the directions of an arc.
class AlternatingArcEmissionModel final : public EmissionModel {
public:
    DEFINITION(AlternatingArcEmissionModel, EmissionModel)
    float angle;
    int count;
    float offsetStart;  // below zero, where the arc's is above
    float sliceSize;
    bool useParentRotation;

    void Built();
};

class RandomEmissionModel final : public EmissionModel {
public:
    DEFINITION(RandomEmissionModel, EmissionModel)
    float angle;
    int count;
    float startOffset;
};

class EmissionOverTimeModel final : public EmissionModel {
public:
    DEFINITION(EmissionOverTimeModel, EmissionModel)
    int count;
    float timeBetween;  // seconds
};

class EmissionWithOffsetsModel final : public EmissionModel {
public:
    DEFINITION(EmissionWithOffsetsModel, EmissionModel)
    Array<ThrowMarkerOffsetModel> throwMarkerOffsetModels;
    int projectileCount;
    bool rotateProjectileWithTower;  // else each flies at the target
};

class ParallelEmissionModel final : public EmissionModel {
public:
    DEFINITION(ParallelEmissionModel, EmissionModel)
    float spreadLength;
    float yOffset;
    int count;
    bool linear;  // one behind the other instead of side by side
    float offsetStart;

    void Built();
};

class MultipleTrackEmissionModel final : public EmissionModel {
public:
    DEFINITION(MultipleTrackEmissionModel, EmissionModel)
    float offset;  // along the track, from shot to shot
    int count;
    float offsetStart;

    void Built();
};

class GrappleEmissionModel final : public EmissionModel {
public:
    DEFINITION(GrappleEmissionModel, EmissionModel)
    float numGrapples;  // a "Vizi" takes two of them
};

// ---- undead ---------------------------------------------------------------------------------------------------------

// Raises what was popped, out of one pool for all such towers.
class NecromancerEmissionModel final : public EmissionModel {
public:
    DEFINITION(NecromancerEmissionModel, EmissionModel)

    class PierceMutator final : public BehaviorMutator {
    public:
        DEFINITION(PierceMutator, BehaviorMutator)
        int pierce;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    int minQuorbsSpawnedPerWave;
    int maxQuorbsSpawnedPerWave;
    int maxZurSpawnedPerSecond;
    int maxPathRandomRange;
    int maxPiercePerQuorb;
    int maxPathOffset;
    int maxZurStored;
    Ref<MutatorTable> pierceMutators;  // by pierce

    Ref<PierceMutator> GetMutator(int pierce);
};

class PrinceOfDarknessEmissionModel final : public EmissionModel {
public:
    DEFINITION(PrinceOfDarknessEmissionModel, EmissionModel)
    Ref<ProjectileModel> alternateProjectile;  // while the pool is nearly full
    int maxPathRandomRange;
    int minPiercePerQuorb;
    int maxPathOffset;
};

}  // namespace models
