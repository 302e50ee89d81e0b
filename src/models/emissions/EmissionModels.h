#pragma once

#include "models/core/BehaviorMutator.h"
#include "models/weapons/WeaponModel.h"

// An emission makes the shots of one release: how many, from where, in which pattern. Angles are in degrees.
namespace models {

// Another place that shots leave from, seen from the weapon's own. Of several, each shot takes the next.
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

// The shot begins in the middle of the tower.
class SingleEmissionAtTowerModel final : public EmissionModel {
public:
    DEFINITION(SingleEmissionAtTowerModel, EmissionModel)
};

// Does the same as SingleEmissionModel.
class SingleEmissionDisplayOffsetModel final : public EmissionModel {
public:
    DEFINITION(SingleEmissionDisplayOffsetModel, EmissionModel)
};

// Leaves towards the target, wherever the tower points.
class SingleEmmisionTowardsTargetModel final : public EmissionModel {
public:
    DEFINITION(SingleEmmisionTowardsTargetModel, EmissionModel)
    float offset;  // degrees to the side
};

// The shot appears at the target and hits it at once.
class InstantDamageEmissionModel final : public EmissionModel {
public:
    DEFINITION(InstantDamageEmissionModel, EmissionModel)
};

// The shot appears straight ahead of the tower, as far away as the target is.
class LerpEmissionModel final : public EmissionModel {
public:
    DEFINITION(LerpEmissionModel, EmissionModel)
};

// A beam, which hits all that is on its way at once. Obstacles end it.
class LineProjectileEmissionModel final : public EmissionModel {
public:
    DEFINITION(LineProjectileEmissionModel, EmissionModel)
    bool useTargetAsEndPoint;  // else it crosses the whole map
};

// The same as LerpEmissionModel, but obstacles stop the shot.
class PointEmissionModel final : public EmissionModel {
public:
    DEFINITION(PointEmissionModel, EmissionModel)
    bool checkLineOfSight;  // without effect: they always do
};

// Only the picture of the shot is turned at random.
class RandomRotationEmissionModel final : public EmissionModel {
public:
    DEFINITION(RandomRotationEmissionModel, EmissionModel)
};

// Aims at a random point around the target.
class RandomTargetSpreadModel final : public EmissionModel {
public:
    DEFINITION(RandomTargetSpreadModel, EmissionModel)
    float spread;  // how far from the target that point may be
    Array<ThrowMarkerOffsetModel> throwMarkerOffsets;
};

// Pays the shot's cash into the tower's bank instead of releasing it.
class SendToBankModel final : public EmissionModel {
public:
    DEFINITION(SendToBankModel, EmissionModel)
};

// ---- several shots --------------------------------------------------------------------------------------------------

// Several shots, spread evenly over an angle.
class ArcEmissionModel : public EmissionModel {
public:
    DEFINITION(ArcEmissionModel, EmissionModel)
    float angle;               // of the whole arc; in a full circle the last shot does not fall on the first
    float offsetStart;         // from the first shot to the middle
    float offset;              // turns the whole arc
    float sliceSize;           // from shot to shot
    bool ignoreTowerRotation;  // without effect
    int Count;                 // write SetCount(), which works out the slices anew; call it after a change of angle too

    void SetCount(int count);
    void Built() { SetCount(Count); }
};

// An arc whose shots stray.
class RandomArcEmissionModel final : public ArcEmissionModel {
public:
    DEFINITION(RandomArcEmissionModel, ArcEmissionModel)
    float randomAngle;  // by up to half of this to each side
    float startOffset;  // how far from the eject point a shot may begin

    void FixedValues() { ignoreTowerRotation = false; }
};

// One shot at a time, stepping through the directions of an arc.
class AlternatingArcEmissionModel final : public EmissionModel {
public:
    DEFINITION(AlternatingArcEmissionModel, EmissionModel)
    float angle;
    int count;
    float offsetStart;  // worked out, but nothing reads it
    float sliceSize;
    bool useParentRotation;  // without effect

    void Built();
};

// Several shots in random directions.
class RandomEmissionModel final : public EmissionModel {
public:
    DEFINITION(RandomEmissionModel, EmissionModel)
    float angle;  // within which they leave
    int count;
    float startOffset;  // how far from the eject point they may begin
};

// One shot after the other. The next release replaces what is left of this one.
class EmissionOverTimeModel final : public EmissionModel {
public:
    DEFINITION(EmissionOverTimeModel, EmissionModel)
    int count;
    float timeBetween;  // seconds
};

// Several shots that all fly the same way, each from the next marker.
class EmissionWithOffsetsModel final : public EmissionModel {
public:
    DEFINITION(EmissionWithOffsetsModel, EmissionModel)
    Array<ThrowMarkerOffsetModel> throwMarkerOffsetModels;
    int projectileCount;
    bool rotateProjectileWithTower;  // where the tower points; else towards the target
};

// A row of shots, side by side.
class ParallelEmissionModel final : public EmissionModel {
public:
    DEFINITION(ParallelEmissionModel, EmissionModel)
    float spreadLength;  // of the whole row
    float yOffset;       // moves the row back by twice this, and a single shot by this
    int count;
    bool linear;        // one behind the other instead of side by side
    float offsetStart;  // worked out, but nothing reads it

    void Built();
};

// Several shots at places in a row on the track, around the one that the attack aims at.
class MultipleTrackEmissionModel final : public EmissionModel {
public:
    DEFINITION(MultipleTrackEmissionModel, EmissionModel)
    float offset;  // along the track, from shot to shot
    int count;
    float offsetStart;

    void Built();
};

// A hook for each carrier that the attack has found.
class GrappleEmissionModel final : public EmissionModel {
public:
    DEFINITION(GrappleEmissionModel, EmissionModel)
    float numGrapples;  // hooks at once; a "Vizi" takes two of them
};

// ---- undead ---------------------------------------------------------------------------------------------------------

// Sends popped units back along the track as shots. All necromancers share one store of popped layers.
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
    int maxZurSpawnedPerSecond;  // layers that one release may use, whatever the name says
    int maxPathRandomRange;      // they begin between half and one and a half of this behind the place that is aimed at
    int maxPiercePerQuorb;
    int maxPathOffset;                 // how far beside the track they may walk
    int maxZurStored;                  // layers that the store holds
    Ref<MutatorTable> pierceMutators;  // by pierce

    Ref<PierceMutator> GetMutator(int pierce);
};

// One such shot at a time, as long as the store is not empty. It takes nothing out.
class PrinceOfDarknessEmissionModel final : public EmissionModel {
public:
    DEFINITION(PrinceOfDarknessEmissionModel, EmissionModel)
    Ref<ProjectileModel> alternateProjectile;  // instead, while the store is nearly full
    int maxPathRandomRange;
    int minPiercePerQuorb;  // without effect
    int maxPathOffset;
};

}  // namespace models
