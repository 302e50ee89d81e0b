/*
 * Turns one release of a weapon into projectiles, or into money in the case of SendToBank.
 * Emissions change a copy of the request before BaseEmit gets it, or correct the projectile that
 * BaseEmit returns. The arcs keep the index of the current shot in `count_`, which GetDirection
 * reads to find that shot's angle. InstantDamageEmission works in two calls: Emit remembers shot
 * and target, Process lets them collide. Random numbers come from the match's generator, so the
 * number and order of draws are part of how a match plays out.
 */
#include "simulation/weapons/Emissions.h"

#include "models/projectiles/CollisionModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Presentation.h"
#include "simulation/space/TransformBehavior.h"
#include "simulation/towers/Filters.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Ejection.h"
#include "simulation/weapons/Weapon.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(SingleEmission)
SIMULATION_CLASS(SingleEmissionAtTower)
SIMULATION_CLASS(SingleEmissionDisplayOffset)
SIMULATION_CLASS(SingleEmmisionTowardsTarget)
SIMULATION_CLASS(PointEmission)
SIMULATION_CLASS(InstantDamageEmission)
SIMULATION_CLASS(SendToBank)
SIMULATION_CLASS(RandomRotationEmission)
SIMULATION_CLASS(ArcEmission)
SIMULATION_CLASS(RandomArcEmission)
SIMULATION_CLASS(AlternatingArcEmission)
SIMULATION_CLASS(ParallelEmission)
SIMULATION_CLASS(RandomEmission)

// In [0, 1). Every draw belongs to the match, also where it only moves a picture.
static float Draw(Emission& emission) { return static_cast<float>(emission.Sim().random.NextDouble()); }

// Turning a shot does not change where it flies, so both rotations and the direction are set from
// one angle and agree.
static void PointTo(Projectile& shot, float rotation) {
    shot.SetRotation(rotation);
    shot.EjectRotation = rotation;
    shot.direction = Emission::Heading(rotation);
}

// ---- one shot -------------------------------------------------------------------------------------------------------

void SingleEmissionAtTower::Emit(const EmitRequest& request) {
    EmitRequest atTower = request;
    if (request.owner.WasTower()) atTower.ejectPoint = request.owner.Position();
    BaseEmit(atTower);
}

Vector3 SingleEmmisionTowardsTarget::GetDirection(const EmitRequest& request) {
    // Without a target position the way leads to the zero point. Height is dropped, so only the
    // way along the ground counts.
    Vector2 way = (request.target.Position().value_or(Vector3::zero) - request.ejectPoint).ToVector2();
    // A way of no length cannot be normalised, so a target right at the eject point gets the usual
    // direction.
    if (way.MagnitudeSquared() == 0) return Emission::GetDirection(request);
    way.Rotate(Definition().offset);
    return way.Normalized().ToVector3();
}

void PointEmission::Emit(const EmitRequest& request) {
    EmitRequest ahead = request;
    const float distance = request.target.Position().value_or(Vector3::zero).Distance(request.ejectPoint);
    // The target gives only the distance, the tower the direction: with a target 80 away to the
    // side, the shot is placed 80 straight ahead.
    ahead.ejectPoint += Heading(RotationOf(request.OwnerTower())) * distance;
    const Map& map = *Sim().map;
    if (!map.IsTargetLineClear(request.ejectPoint, ahead.ejectPoint)) {
        Vector2 end{0, 0};
        map.FindBlockerIntersection(request.ejectPoint, ahead.ejectPoint, end);
        // Only x and y move back to the blocker. The height stays.
        ahead.ejectPoint.x = end.x;
        ahead.ejectPoint.y = end.y;
    }
    BaseEmit(ahead);
}

void InstantDamageEmission::Emit(const EmitRequest& request) {
    Projectile& shot = BaseEmit(request);
    shot.SetPosition(request.target.Position().value_or(Vector3::zero));
    if (request.collidedWith) shot.collidedWith.Share(*request.collidedWith);
    proj_ = &shot;
    target_ = request.target.quorb;
}

void InstantDamageEmission::Process(int) {
    // Both handles are emptied before the hit, so a pair collides once at most, and a release set
    // off by the hit can store a new pair. If shot or target is gone by now, nothing is hit.
    Projectile* shot = std::exchange(proj_, nullptr).Get();
    Quorb* target = std::exchange(target_, nullptr).Get();
    if (shot && target) shot->CollideQuorb(*target);
}

void InstantDamageEmission::State(MatchState& state) {
    state.Add("shot", proj_);
    state.Add("target", target_);
}

void SendToBank::Emit(const EmitRequest& request) {
    const auto* cash = request.def->GetChild<CashModel>();
    Bank* bank = request.OwnerTower() ? request.OwnerTower()->entity->GetBehavior<Bank>() : nullptr;
    if (!cash || !bank) return;
    // The maximum is paid, without a draw. This comes before the check of `created`, which matters
    // only for the text, so a request without that list still pays.
    bank->SetCash(bank->Cash() + cash->maximum);
    if (!request.created) return;
    for (const Projectile* shot : *request.created)
        CreateTextEffect::Show(*shot, "+$" + ToGrouped(static_cast<double>(cash->maximum)));
}

void RandomRotationEmission::Emit(const EmitRequest& request) {
    Projectile& shot = BaseEmit(request);
    shot.SetRotation(Draw(*this) * 360);
}

// ---- arcs -----------------------------------------------------------------------------------------------------------

void ArcEmission::Emit(const EmitRequest& request) {
    // The member itself is the loop counter, since GetDirection has to know which shot is being
    // made. The request is the same for all of them.
    for (count_ = 0; count_ < Definition().Count; ++count_) BaseEmit(request);
}

float ArcEmission::Rotation(float middle) const {
    const ArcEmissionModel& arc = Definition();
    // With middle 90, offsetStart 30, offset 0 and sliceSize 15, five shots leave at 60, 75, 90,
    // 105 and 120.
    return middle - arc.offsetStart + arc.offset + arc.sliceSize * static_cast<float>(count_);
}

Vector3 ArcEmission::GetDirection(const EmitRequest& request) {
    return Heading(
        Rotation(WantedRotation(request, Definition().Count, count_).value_or(RotationOf(request.OwnerTower()))));
}

void RandomArcEmission::Emit(const EmitRequest& request) {
    EmitRequest strayed = request;
    // Drawn once for the release, so all shots of the arc share the strayed point. The first draw
    // gives the way, the second how far along it, up to startOffset.
    const float direction = Draw(*this) * 360;
    strayed.ejectPoint += Heading(direction) * (Definition().startOffset * Draw(*this));
    strayed.doubleShot = false;
    strayed.collidedWith = nullptr;
    ArcEmission::Emit(strayed);
}

Vector3 RandomArcEmission::GetDirection(const EmitRequest& request) {
    float middle = WantedRotation(request, Definition().Count, count_).value_or(RotationOf(request.OwnerTower()));
    // The firing body's rotation, if there is one, goes before both the wanted rotation and the
    // tower's.
    if (request.weapon)
        if (const TransformBehavior* body = FiringBody(*request.weapon)) middle = body->rotation;
    const float strays = Definition().randomAngle;
    // Strays to both sides alike: with randomAngle 20, a draw of 0.75 gives 15 - 10 = 5 degrees.
    // Each call uses up a draw, so an extra call shifts the random numbers after it.
    return Heading(Rotation(middle) + strays * Draw(*this) + strays * -0.5f);
}

// The first that has a rotation decides: the projectile on this entity, then the air unit the
// weapon fires from, then the tower.
float AlternatingArcEmission::Middle(const EmitRequest& request) {
    if (auto* shot = entity->GetBehavior<Projectile>()) return shot->Rotation();
    if (request.weapon) {
        auto* flying = request.weapon->entity->GetBehavior<FireFromAirUnit>();
        if (const std::optional<float> rotation = flying ? flying->EmitRotation() : std::nullopt) return *rotation;
    }
    return RotationOf(request.OwnerTower());
}

// The arc lies where the tower's field of view does.
void AlternatingArcEmission::Emit(const EmitRequest& request) {
    const AlternatingArcEmissionModel& arc = Definition();
    // The index starts at 0 but returns to 1: with count 3 it runs 0, 1, 2, 3, 1, 2, 3.
    if (currentEmissionCount_ > arc.count) currentEmissionCount_ = 1;
    float middle = Middle(request), viewOffset = 0;
    if (entity->Parent) {
        entity->Parent->ForEachBehaviorInDependants<FilterTargetAngle>(
            [&](FilterTargetAngle& view) { viewOffset = view.Definition().baseTowerRotationOffset; });
    }
    // With count 3 and sliceSize 30 the start is 30 degrees below the middle, and index 1 is the
    // middle itself.
    const float start = middle + viewOffset + arc.sliceSize * static_cast<float>(arc.count - 1) * -0.5f;
    const float rotation = start + arc.sliceSize * static_cast<float>(currentEmissionCount_);
    ++currentEmissionCount_;
    PointTo(BaseEmit(request), rotation);
}

void AlternatingArcEmission::State(MatchState& state) { state.Add("currentEmissionCount", currentEmissionCount_); }

// ---- side by side, at random ----------------------------------------------------------------------------------------

// `yOffset` is added twice for a row, and once for a single shot. The game data allows for that.
void ParallelEmission::Emit(const EmitRequest& request) {
    const ParallelEmissionModel& row = Definition();
    // A quarter turn on the ground: (0, 1) becomes (1, 0). Height is kept.
    const auto right = [](Vector3 v) { return Vector3{v.y, -v.x, v.z}; };
    const Vector3 direction = GetDirection(request);
    const Vector3 along = row.linear ? direction : right(direction);
    const Vector3 side = right(along) * row.yOffset;
    // A lone shot has no gaps, and count - 1 would then divide by zero.
    const float step = row.count > 1 ? row.spreadLength / static_cast<float>(row.count - 1) : 0;
    const Vector3 start = row.count > 1 ? along * row.spreadLength * 0.5f + side : Vector3::zero;
    for (int i = 0, count = row.count; i < count; ++i) {
        EmitRequest one = request;
        // With spreadLength 30 and count 4 the step is 10, and the shots lie at 15, 5, -5 and -15
        // along the row, before yOffset.
        one.ejectPoint += start + (along * -step * static_cast<float>(i) + side);
        BaseEmit(one);
    }
}

void RandomEmission::Emit(const EmitRequest& request) {
    float heading = RotationOf(request.OwnerTower());
    bool isFlying = false;
    if (request.OwnerTower()) {
        request.OwnerTower()->entity->ForEachBehaviorInDependants<FireFromAirUnit>([&](FireFromAirUnit& flying) {
            const std::optional<float> rotation = flying.EmitRotation();
            if (!rotation) return;
            heading = *rotation;
            isFlying = true;
        });
    }
    const Ref<RandomEmissionModel> spread = &Definition();
    for (int i = 0; i < spread->count; ++i) {
        EmitRequest one = request;
        // Drawn anew for each shot, unlike in RandomArcEmission, so the shots begin at different
        // points.
        const float direction = Draw(*this) * 360;
        one.ejectPoint += Heading(direction) * (spread->startOffset * Draw(*this));
        Projectile& shot = BaseEmit(one);
        if (request.weapon && !isFlying) {
            // The body's rotation replaces the tower's, but an air unit keeps the heading found
            // above.
            if (const TransformBehavior* body = request.weapon->attack->entity->GetTransformBehavior())
                heading = body->rotation;
        }
        // With angle 40, a draw of 0.25 gives 10 - 20 = -10 degrees off the heading.
        PointTo(shot, heading + spread->angle * Draw(*this) + spread->angle * -0.5f);
    }
}

}  // namespace simulation
