/*
 * Turns towers, their parts and helicopters by writing an angle into a TransformBehavior or into
 * the tower. The classes that aim read the attack's frameTarget and leave the last angle alone
 * while there is no valid target. RotateToTarget also acts outside Process, when the attack is set
 * up or its animation is ready to fire, and RotateToTargetAirUnit changes only its ApplyRotation.
 * The classes at the end need no target: they copy the tower's angle or set a fixed one once.
 */
#include "simulation/attacks/AttackRotation.h"

#include <algorithm>

#include "models/towers/AirUnitModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/attacks/HeliMovement.h"
#include "simulation/attacks/SpecialSuppliers.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/TransformBehavior.h"
#include "simulation/towers/Tower.h"
#include "util/Numbers.h"

namespace simulation {

SIMULATION_CLASS(RotateToTarget)
SIMULATION_CLASS(RotateToTargetAirUnit)
SIMULATION_CLASS(RotateToMiddleOfTargets)
SIMULATION_CLASS(RotateToPointer)
SIMULATION_CLASS(RotateSideToTarget)
SIMULATION_CLASS(RotateToParent)
SIMULATION_CLASS(RotateToDefaultPosition)
SIMULATION_CLASS(RotateToDefaultPositionTower)

// ---- towards the target ---------------------------------------------------------------------------------------------

void RotateToTarget::Process(int) {
    if (Definition().rotateOnlyOnThrow || (Definition().onlyRotateDuringThrow && !attack->IsInThrow())) return;
    ApplyRotation();
}

void RotateToTarget::ApplyRotation() {
    if (!attack->HasValidTarget()) return;
    float height = 10;
    // The search begins at 0, so an attack without weapons, or with negative heights only, aims
    // from the tower itself.
    if (Definition().useThrowMarkerHeight) {
        height = 0;
        for (const WeaponModel* weapon : attack->Definition().weapons) height = std::max(height, weapon->ejectZ);
    }
    // What is higher stands further up the screen, and that is where the player sees the hand.
    Vector3 hand = attack->tower->Position().ToDisplaySpace(true);
    // The height is added on the screen and then converted back, which moves the origin of the aim
    // on the map.
    hand.y += height;
    const Vector3 way = *attack->frameTarget.Position() - hand.ToSimulationSpace(true);
    const float angle = way.Rotation() + static_cast<float>(Definition().additionalRotation);

    TransformBehavior* own = entity->GetTransformBehavior();
    if (own) own->rotation = angle;
    // A part with a transform but no display gets the angle too, yet the tower must turn or
    // nothing visible would.
    if (!own || !entity->GetDisplayBehavior()) attack->tower->SetRotation(angle);
}

// Taken once, so later changes of the range do not count. Fractions are cut: 40.9 and 40.2 both
// give 40.
void RotateToTargetAirUnit::OnAttatched() { priority_ = TruncToInt(attack->range); }

// Only attacks that applied a rotation when last asked can stand in the way. With ranges 40 and 60
// the second yields while the first turns the helicopter. On a tie the one already turning it
// keeps it.
bool RotateToTargetAirUnit::ComesFirst() const {
    return !attack->tower->entity->ForEachBehaviorInDependants<RotateToTargetAirUnit>(
        [this](RotateToTargetAirUnit& other) {
            return &other != this && other.appliedRotation && other.priority_ <= priority_;
        });
}

void RotateToTargetAirUnit::ApplyRotation() {
    auto* heli = attack->tower->entity->GetBehaviorInDependants<HeliMovement>();
    // Set to false as well, so that an attack which lost its target lets the others take over.
    appliedRotation = heli && attack->HasValidTarget() && ComesFirst();
    if (!appliedRotation) return;
    TransformBehavior& body = *heli->heliTransformBehavior;
    body.rotation = (*attack->frameTarget.Position() - body.Position()).Rotation();
}

void RotateToTargetAirUnit::State(MatchState& state) { state.Add("appliedRotation", appliedRotation); }

void RotateToMiddleOfTargets::Process(int) {
    if (!Definition().onlyRotateDuringThrow || attack->IsInThrow()) ApplyRotation();
}

void RotateToMiddleOfTargets::ApplyRotation() {
    if (!attack->HasValidTarget()) return;
    Tower& tower = *attack->tower;
    Vector2 sum{0, 0};
    const auto add = [&](TargetHand& hand) {
        if (!hand.attack->HasValidTarget()) return;
        const Vector2 way = (*hand.attack->frameTarget.Position() - tower.Position()).ToVector2();
        // Unit vectors make near and far targets count alike: directions of 0 and 90 degrees give
        // 45. A target exactly at the tower has no direction and is left out.
        if (way.MagnitudeSquared() > 0) sum += way.Normalized();
    };
    tower.entity->ForEachBehaviorInDependants<TargetRightHand>(add);
    tower.entity->ForEachBehaviorInDependants<TargetLeftHand>(add);
    tower.SetRotation(sum.Rotation());
}

void RotateToPointer::Process(int) {
    if (!attack->HasValidTarget()) return;
    Tower& tower = *attack->tower;
    TransformBehavior* own = entity->GetTransformBehavior();
    Vector3 current = Vector3::forward;
    current.Rotate(own ? own->rotation : tower.Rotation());
    const Vector3 wanted = *attack->frameTarget.Position() - tower.Position();
    // The limit holds for each call, as the elapsed time is not used.
    const float angle = Vector3::RotateTowards(current, wanted, Definition().rateFrames, 0).Rotation();
    if (own) own->rotation = angle;
    if (Definition().rotateTower) tower.SetRotation(angle);
}

void RotateSideToTarget::Process(int) {
    if (!attack->HasValidTarget() || !attack->IsInThrow()) return;
    // A target at 30 degrees makes the tower look to 120.
    attack->tower->SetRotation((*attack->frameTarget.Position() - attack->tower->Position()).Rotation() + 90);
}

// ---- with the tower -------------------------------------------------------------------------------------------------

void RotateToParent::Process(int) {
    // An entity with a display must have a transform too, since that is used unchecked.
    if (entity->GetDisplayBehavior()) entity->GetTransformBehavior()->rotation = attack->tower->Rotation();
}

// Sets the same angle on each part instead of adding to what it had.
static void TurnAll(Tower& tower, float degrees) {
    tower.entity->ForEachBehaviorInDependants<TransformBehavior>(
        [&](TransformBehavior& part) { part.rotation = degrees; });
}

void RotateToDefaultPosition::OnAttatched() { TurnAll(*attack->tower, Definition().rotation); }

void RotateToDefaultPositionTower::OnInitialise() { TurnAll(*tower, Definition().rotation); }

}  // namespace simulation
