/*
 * Creates a shot from a request, gives it place, owner, direction and target, and lets behaviours
 * adjust it. Subclasses reach this through BaseEmit, once per shot. The direction comes from the
 * emission's behaviours if there are any, otherwise from the body that fires, otherwise from the
 * place of firing. The behaviours named in the definition are created, updated and destroyed
 * together with the emission.
 */
#include "simulation/weapons/Emission.h"

#include "simulation/attacks/AirUnit.h"
#include "simulation/projectiles/ProjectileBehavior.h"
#include "simulation/space/TransformBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(Emission)
SIMULATION_CLASS(EmissionBehavior)

void Emission::OnInitialise() { entity->AddBehaviorFromModels(AsModels(Definition().behaviors), &createdBehaviors_); }

void Emission::OnUpdatedModel() {
    entity->AddBehaviorsOrUpdateModels(createdBehaviors_, AsModels(Definition().behaviors));
    // Dropped so that the next FiringBody looks the air unit up again.
    airUnit_ = nullptr;
}

// The entity may get another emission, and these behaviours would act on that as well.
void Emission::OnDestroy() {
    for (RootBehavior* behavior : createdBehaviors_) behavior->Destroy();
}

// The order is what behaviours of the emission and of the shot rely on.
Projectile& Emission::BaseEmit(EmitRequest request) {
    // Each behaviour receives the definition that the one before it returned. The request is a
    // copy, so the caller's definition pointer stays as it was.
    entity->ForEachBehavior<EmissionBehavior>(
        [&](EmissionBehavior& behavior) { request.def = &behavior.ProjectileModelMod(*request.def, request.target); });

    auto& projectile = static_cast<Projectile&>(*Factory().Create<Entity>().AddBehaviorFromModel(*request.def, true));
    const Vector3 direction = GetDirection(request);
    const float rotation = direction.Rotation();
    projectile.weapon = request.weapon;
    projectile.SetPosition(request.ejectPoint);
    projectile.SetStartPosition(request.ejectPoint);
    projectile.createdAt = request.elapsed;
    projectile.shooter = request.owner;
    projectile.emittedFrom = request.ejectPoint;
    projectile.direction = direction;
    projectile.SetRotation(rotation);
    projectile.EjectRotation = rotation;
    projectile.SetTarget(request.target);

    // Emission behaviours may still turn the shot here. The shot's own behaviours run after them
    // and see the final direction, and the caller's list gets the shot last.
    entity->ForEachBehavior<EmissionBehavior>(
        [&](EmissionBehavior& behavior) { behavior.OnEmit(projectile, request); });
    projectile.entity->ForEachBehavior<ProjectileBehaviorOnEmit>(
        [](ProjectileBehaviorOnEmit& behavior) { behavior.OnEmit(); });
    if (request.created) request.created->Add(&projectile);
    return projectile;
}

void Emission::Redirect(Projectile& shot, Vector3 way) {
    if (way.MagnitudeSquared() == 0) return;
    // The direction keeps the length of `way`; both rotations take just its angle.
    shot.direction = way;
    shot.SetRotation(way.Rotation());
    shot.EjectRotation = way.Rotation();
}

Vector3 Emission::GetDirection(const EmitRequest& request) {
    // Asked as for a lone shot, the first of one. A single behaviour on the entity is enough to
    // settle the direction here.
    if (const std::optional<float> wanted = WantedRotation(request, 1, 0)) return Heading(*wanted);
    if (request.weapon) {
        if (const TransformBehavior* body = FiringBody(*request.weapon)) return Heading(body->rotation);
        // Only an attack of an air unit that has no body goes on to the last line; others without
        // a transform fire straight forward.
        if (!request.weapon->attack->Is<AttackAirUnit>()) return Vector3::forward;
    }
    return Heading(request.ejectPoint.Rotation());  // away from the middle of the map
}

std::optional<float> Emission::WantedRotation(const EmitRequest& request, int projectileCount, int projectileIndex) {
    std::optional<float> rotation;
    // Every behaviour overwrites the answer of the one before. One that does not override
    // OnGetDirection still answers with the tower's rotation, or 0, and so can displace a more
    // specific angle.
    entity->ForEachBehavior<EmissionBehavior>([&](EmissionBehavior& behavior) {
        rotation = behavior.OnGetDirection(request, projectileCount, projectileIndex);
    });
    return rotation;
}

float Emission::RotationOf(Tower* tower) { return tower ? tower->Rotation() : 0; }

TransformBehavior* Emission::FiringBody(Weapon& weapon) {
    Attack& attack = *weapon.attack;
    if (!attack.Is<AttackAirUnit>()) return attack.entity->GetTransformBehavior();
    if (!airUnit_) airUnit_ = attack.tower->entity->GetBehaviorInDependants<AirUnit>();
    return airUnit_ ? airUnit_->transform : nullptr;
}

float EmissionBehavior::OnGetDirection(const EmitRequest& request, int, int) {
    return request.OwnerTower() ? request.OwnerTower()->Rotation() : 0;
}

}  // namespace simulation
