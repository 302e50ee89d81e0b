/*
 * Moves units by other means than their normal run along the track. The off-track behaviours raise
 * offTrackCount, which makes Quorb::Process leave the position alone, then steer the unit back
 * with MoveBack and remove the mutator that brought them. MoveQuorbTowardsTower switches
 * followPath off instead and ends with a hit that is meant to kill.
 */
#include "simulation/units/MovementBehaviors.h"

#include <limits>

#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"

namespace simulation {

SIMULATION_CLASS(OffTrackBehavior)
SIMULATION_CLASS(MoveWithWind)
SIMULATION_CLASS(TamGrubsBigSqueezeWind)
SIMULATION_CLASS(MoveQuorbTowardsTower)
SIMULATION_CLASS(FollowCursor)
SIMULATION_CLASS(GrappleSlot)

// ---- off the track and back -----------------------------------------------------------------------------------------

void OffTrackBehavior::OnAttatched() { ++quorb->offTrackCount; }
// A count and not a flag: with two such effects at once, the unit goes back to its track when the
// second one ends.
void OffTrackBehavior::OnDestroy() { --quorb->offTrackCount; }

// Needs a path. The last stretch is not walked: once the effect is over, Quorb::Process puts the
// unit on its exact spot.
bool OffTrackBehavior::MoveBack(float speed, float nearEnough) {
    const Vector3 way =
        quorb->path->DistanceToPointInfoQuorb(quorb->distanceTraveled, *quorb->quorbModel).point - quorb->Position();
    if (way.MagnitudeSquared() <= nearEnough * nearEnough) return true;
    // Steps have a fixed length, so nearEnough has to leave room for overshooting. Callers pass
    // three steps: at speed 2 a unit 7 away moves to 5, and the next call returns true.
    quorb->SetPosition(quorb->Position() + way.Normalized() * speed);
    return false;
}

// The unit stays where it is; only its place on the track moves.
void MoveWithWind::OnAttatched() {
    if (!quorb->path) return;  // born with it: there is no way back yet
    const float near = Definition().distanceMin;
    const float far = Definition().distanceMax > 99999 ? quorb->distanceTraveled : Definition().distanceMax;
    // With distances of 100 to 300 and a random 0.5 the place on the track moves back by 200. A
    // maximum above 99999 stands for the whole way travelled.
    quorb->Move(-(near + (far - near) * static_cast<float>(Sim().random.NextDouble())));
}

void MoveWithWind::Process(int) {
    const float speed = quorb->SpeedFrames();
    if (MoveBack(speed, 3 * speed)) quorb->RemoveMutatorsById(Definition().name);
}

void TamGrubsBigSqueezeWind::OnInitialise() {
    framesAtStart_ = Sim().time.elapsed;
    const Vector3 start = Definition().startLocation;
    // Only x and y are taken from the definition; the unit keeps its z.
    quorb->SetPosition({start.x, start.y, quorb->Position().z});
}

void TamGrubsBigSqueezeWind::Process(int elapsed) {
    // Begun at tick 1000 with 60 to wait, the way back starts at 1060.
    if (elapsed - framesAtStart_ < Definition().framesToWait) return;
    static constexpr float kWindSpeed = 3.5f;  // a tick
    if (MoveBack(kWindSpeed, 3 * kWindSpeed)) quorb->RemoveMutatorsById(Definition().mutatorId);
}

void TamGrubsBigSqueezeWind::State(MatchState& state) { state.Add("framesAtStart", framesAtStart_); }

// ---- into a tower ---------------------------------------------------------------------------------------------------

void MoveQuorbTowardsTower::OnAttatched() { quorb->followPath = false; }

void MoveQuorbTowardsTower::Process(int) {
    if (quorb->IsDestroyed()) return;
    // Held because the hit below can end the unit and this behaviour with it.
    const Ref<MoveQuorbTowardsTowerModel> pull = &Definition();
    const Vector3 way = pull->towerPosition - quorb->Position();
    // A unit exactly on the tower has no direction to normalise.
    if (way.MagnitudeSquared() > 0) quorb->SetPosition(quorb->Position() + way.Normalized() * pull->speedFrames);
    if (quorb->Position().Distance(pull->towerPosition) >= 5) return;
    // No tower is named; ExecuteDamageTask takes it from the projectile if there is one.
    quorb->Damage({.totalAmount = std::numeric_limits<float>::max(),
                   .types = Quorb::DamageListNormal(),
                   .projectile = Live<Projectile>(pull->projectile)});
}

// With a slotCount of 2 the second grapple fills the unit.
bool GrappleSlot::IsExhausted() const { return slotsUsed >= Definition().slotCount; }

void GrappleSlot::State(MatchState& state) { state.Add("slotsUsed", slotsUsed); }

}  // namespace simulation
