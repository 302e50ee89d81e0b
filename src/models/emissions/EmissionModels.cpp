/*
 * Describes how the fields of each emission are to be treated and works out the values that follow
 * from others. The fields named in Computes() are filled by Built() or SetCount(), from an angle
 * or a spacing and a number of shots; the two helpers at the top hold that arithmetic. The
 * necromancer has code of another kind: it hands out mutators, found by pierce, that raise the
 * pierce of a projectile.
 */
#include "models/emissions/EmissionModels.h"

#include <cmath>

#include "models/core/Describe.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {
namespace {

constexpr const char* kEmissions = "Assets.Scripts.Models.Towers.Behaviors.Emissions";

// An open arc has a shot at both ends, so 90 degrees and 4 shots make 3 gaps of 30. A circle
// closes on itself and has as many gaps as shots, so 360 and 4 give 90. Anything within 0.01 of
// 360 counts as a circle, since angles are floats.
float SliceSize(float angle, int count) {
    const bool isFullCircle = std::abs(angle - 360) <= 0.01f;
    // One shot has no gap. Testing for it first also keeps an open arc from dividing by 1 - 1 = 0.
    return count == 1 ? 0 : angle / static_cast<float>(isFullCircle ? count : count - 1);
}

// The first place of a row that is centred on 0: 4 places 10 apart begin at (1 - 4) * 10 * 0.5 =
// -15 and go on to -5, 5 and 15. One place gives 0.
float CentredStart(int count, float spacing) { return static_cast<float>(1 - count) * spacing * 0.5f; }

}  // namespace

DEFINE_MODEL(ThrowMarkerOffsetModel, "Assets.Scripts.Models.Towers.Weapons.Behaviors") {
    f.Runs();
    FIELDS(ejectX, ejectY, ejectZ);
}

DEFINE_MODEL(SingleEmissionModel, kEmissions) {
    f.Runs();
    f.Shares({behaviors});
}
DEFINE_MODEL(SingleEmissionAtTowerModel, kEmissions) {
    f.Runs();
    f.Shares({behaviors});
}
DEFINE_MODEL(SingleEmissionDisplayOffsetModel, kEmissions) {
    f.Runs();
    f.Shares({behaviors});
}
DEFINE_MODEL(SingleEmmisionTowardsTargetModel, kEmissions) {
    f.Runs();
    FIELDS(offset);
    f.Shares({behaviors});
}
DEFINE_MODEL(InstantDamageEmissionModel, kEmissions) { f.Runs(); }
DEFINE_MODEL(LerpEmissionModel, kEmissions) { f.Runs(); }
DEFINE_MODEL(LineProjectileEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(useTargetAsEndPoint);
}
DEFINE_MODEL(PointEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(checkLineOfSight);
    f.Shares({behaviors});
}
DEFINE_MODEL(RandomRotationEmissionModel, kEmissions) { f.Runs(); }
DEFINE_MODEL(RandomTargetSpreadModel, kEmissions) {
    f.Runs();
    FIELDS(spread, throwMarkerOffsets);
}
DEFINE_MODEL(SendToBankModel, kEmissions) {
    f.Runs();
    f.Shares({behaviors});
}

DEFINE_MODEL(ArcEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(angle, offsetStart, offset, sliceSize, ignoreTowerRotation, Count);
    f.Computes({offsetStart, sliceSize});
    f.ComparesNot({ignoreTowerRotation});
    f.Counts({Count});
}

// Sets the count together with both values that depend on it, so that they cannot disagree. With
// an angle of 90, a count of 4 gives a sliceSize of 30 and an offsetStart of 45; a count of 1
// makes both 0, whatever the angle.
void ArcEmissionModel::SetCount(int count) {
    Count = count;
    sliceSize = SliceSize(angle, count);
    offsetStart = count == 1 ? 0 : angle * 0.5f;
}

DEFINE_MODEL(RandomArcEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(randomAngle, startOffset);
    f.Shares({behaviors});
    f.ComparesLikeBase();
}

DEFINE_MODEL(AlternatingArcEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(angle, count, offsetStart, sliceSize, useParentRotation);
    f.Computes({offsetStart, sliceSize});
    f.Counts({count});
}

// The start is negative here, unlike in ArcEmissionModel: 90 degrees and 4 shots give -45, from
// where three slices of 30 lead to 45. A later change of angle or count needs another call.
void AlternatingArcEmissionModel::Built() {
    sliceSize = SliceSize(angle, count);
    offsetStart = count == 1 ? 0 : angle * -0.5f;
}

DEFINE_MODEL(RandomEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(angle, count, startOffset);
    f.Counts({count});
}
DEFINE_MODEL(EmissionOverTimeModel, kEmissions) {
    f.Runs();
    FIELDS(count, timeBetween);
    f.Counts({count});
}

DEFINE_MODEL(EmissionWithOffsetsModel, kEmissions) {
    f.Runs();
    FIELDS(throwMarkerOffsetModels, projectileCount, rotateProjectileWithTower);
    f.Counts({projectileCount});
}

DEFINE_MODEL(ParallelEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(spreadLength, yOffset, count, linear, offsetStart);
    f.Computes({offsetStart});
    f.Counts({count});
}

void ParallelEmissionModel::Built() { offsetStart = CentredStart(count, spreadLength); }

DEFINE_MODEL(MultipleTrackEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(offset, count, offsetStart);
    f.Computes({offsetStart});
    f.Counts({count});
}

void MultipleTrackEmissionModel::Built() { offsetStart = CentredStart(count, offset); }

DEFINE_MODEL(GrappleEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(numGrapples);
}

DEFINE_MODEL(NecromancerEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(minQuorbsSpawnedPerWave, maxQuorbsSpawnedPerWave, maxZurSpawnedPerSecond, maxPathRandomRange,
           maxPiercePerQuorb, maxPathOffset, maxZurStored, pierceMutators);
    f.StoredAsStartValue({pierceMutators});
    f.ComparesNot({minQuorbsSpawnedPerWave});
}

// Pierce is the key in the table as well as the amount that the mutator adds. The lambdas capture
// by reference, so they may only run during this call.
Ref<NecromancerEmissionModel::PierceMutator> NecromancerEmissionModel::GetMutator(int pierce) {
    return MutatorTable::Get<PierceMutator>(pierceMutators, pierce, [&] {
        return MakeMutator<PierceMutator>([&](PierceMutator& m) {
            m.Initialise("NecroPierce", true, 1);
            m.pierce = pierce;
        });
    });
}

DEFINE_MODEL(NecromancerEmissionModel::PierceMutator, kEmissions) { FIELDS(pierce); }

// Adds to the pierce that is there instead of replacing it: 3 on a projectile with 2 gives 5, and
// a second run on the same model would give 8. The cast does not check the type, so this mutator
// belongs on a ProjectileModel only.
bool NecromancerEmissionModel::PierceMutator::Mutate(const Model&, Model& model) {
    static_cast<ProjectileModel&>(model).pierce += static_cast<float>(pierce);
    return true;
}

DEFINE_MODEL(PrinceOfDarknessEmissionModel, kEmissions) {
    f.Runs();
    FIELDS(alternateProjectile, maxPathRandomRange, minPiercePerQuorb, maxPathOffset);
}

}  // namespace models
