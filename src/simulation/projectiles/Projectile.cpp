/*
 * Keeps the state of one shot and passes the events of its life on to its behaviours. The
 * definition is read at the start and again after an update, which rebuilds two lists: the
 * behaviours in their own order, and those with a listed pass, sorted for hits. CollideQuorb
 * filters a unit, tells the sorted list of the hit and then takes one pierce. A used up pierce, an
 * elapsed life, a blocker and an immunity all lead to Exhausted, which tells the behaviours before
 * it destroys the shot.
 */
#include "simulation/projectiles/Projectile.h"

#include <algorithm>

#include "models/towers/TowerModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Lifetime.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(Projectile)
SIMULATION_CLASS(ProjectileBehavior)
SIMULATION_CLASS(ProjectileBehaviorOnEmit)

void ProjectileBehavior::OnInitialise() { projectile = entity->GetBehavior<Projectile>(); }

// ---- life -----------------------------------------------------------------------------------------------------------

void Projectile::OnInitialise() {
    if (!entity->GetTransformBehavior()) entity->AddBehavior<TransformBehavior>();
    const ProjectileModel& definition = Definition();
    SetScale({definition.scale, definition.scale, definition.scale});
    SetRadius(definition.radius);
    vsBlockerRadius = definition.vsBlockerRadius;
    pierce = definition.CappedPierce();
    // The order matters: this fills createdBehaviors, TakeDefinition picks the shot's behaviours
    // out of it, and the three Calc methods ask that list. Asked earlier, they would find it empty
    // and answer false.
    entity->AddBehaviorFromModels(definition.behaviors, &createdBehaviors);
    TakeDefinition();
    ageBehavior = entity->GetBehavior<Age>();
    onlyHitRozu = CalcOnlyTargetsRozu();
    cantHitRozu = CalcCantTargetRozu();
    cantHitCamo = CalcCantTargetCamo();
}

bool Projectile::CalcOnlyTargetsRozu() {
    return AnyOf(projectileBehaviors, [](ProjectileBehavior& behavior) { return behavior.OnlyHitRozu(); });
}

bool Projectile::CalcCantTargetRozu() {
    return AnyOf(projectileBehaviors, [](ProjectileBehavior& behavior) { return behavior.CantHitRozu(); });
}

bool Projectile::CalcCantTargetCamo() {
    return AnyOf(projectileBehaviors, [](ProjectileBehavior& behavior) { return behavior.CantHitCamo(); });
}

void Projectile::OnAttatched() {
    if (display) display->node.SetObjectId(Definition().display);
    ForEach(projectileBehaviors, [](ProjectileBehavior& behavior) { behavior.PostAttached(); });
}

// A buff refills the pierce. Size and what it can hit at all stay as they were when it was fired.
void Projectile::OnUpdatedModel() {
    // A full refill, not a share: with 2 of 5 left and a new cap of 10, the shot goes on with 10.
    pierce = Definition().CappedPierce();
    // This may change createdBehaviors, so TakeDefinition has to follow and rebuild the lists that
    // are drawn from it.
    entity->AddBehaviorsOrUpdateModels(createdBehaviors, Definition().behaviors);
    TakeDefinition();
    // The update can end the age behaviour. Without the pointer GetAge answers 0.
    if (ageBehavior && ageBehavior->IsDestroyed()) ageBehavior = nullptr;
    display = entity->GetDisplayBehavior();
}

void Projectile::TakeDefinition() {
    const ProjectileModel& definition = Definition();
    // Cleared first because this runs again after each update; otherwise behaviours would be
    // listed, and told, twice. Those of other kinds stay in createdBehaviors alone.
    projectileBehaviors.Clear();
    for (RootBehavior* created : createdBehaviors) {
        if (auto* behavior = As<ProjectileBehavior>(created)) projectileBehaviors.Add(behavior);
    }
    SetCollisionPasses();
    canCollideWithQuorbs = definition.canCollideWithQuorbs;
    dontUseCollisionChecker = definition.dontUseCollisionChecker;
    ignoreBlockers = definition.ignoreBlockers;
    checkCollisionFrames = definition.checkCollisionFrames;
}

// A behaviour whose pass the definition does not list is never told of a hit.
void Projectile::SetCollisionPasses() {
    // The outer loop makes the order of the passes win over that of the behaviours. With passes 1,
    // 0 and behaviours A (0), B (1), C (0), the result is B, A, C.
    projectileBehaviorsOrderedByPass.Clear();
    for (int pass : Definition().collisionPasses) {
        for (ProjectileBehavior* behavior : projectileBehaviors) {
            const auto* own = models::As<ProjectileBehaviorModel>(behavior->model);
            if (own && own->collisionPass == pass) projectileBehaviorsOrderedByPass.Add(behavior);
        }
    }
}

// The behaviour leaves the three lists before the entity drops it, so none of them keeps a pointer
// to it.
void Projectile::RemoveBehavior(ProjectileBehavior& behavior) {
    createdBehaviors.Remove(&behavior);
    projectileBehaviors.Remove(&behavior);
    projectileBehaviorsOrderedByPass.Remove(&behavior);
    entity->RemoveBehavior(behavior);
}

void Projectile::OnDestroy() {
    collidedWith.Renew();
    entity->Destroy();
    // The behaviours may serve another shot before this one comes back.
    ageBehavior = nullptr;
    projectileBehaviors.Clear();
    projectileBehaviorsOrderedByPass.Clear();
    createdBehaviors.Clear();
}

void Projectile::State(MatchState& state) {
    state.Add("pierce", pierce);
    state.Add("lifespan", lifespan);
    state.Add("createdAt", createdAt);
    state.Add("direction", direction);
    state.Add("owner", Owner());
    state.Add("emittedBy", EmittedByTowerId());
    state.Add("emittedByPosition", shooter.Position());
    state.Add("weapon", weapon);
    state.Add("emittedFrom", emittedFrom);
    state.Add("ejectRotation", EjectRotation);
    state.Add("radius", Radius());
    state.Add("cantHitCamo", cantHitCamo);
    state.Add("target", target_);
    state.Add("canCollideWithQuorbs", canCollideWithQuorbs);
    state.Add("timeSinceLastCollisionCheck", timeSinceLastCollisionCheck);
    for (int i = 0; i < collidedWith.Count(); ++i) state.Add("collidedWith", collidedWith[i]);
}

// ---- who fired it, and at what --------------------------------------------------------------------------------------

Tower* Projectile::GetWeaponTower() const {
    // This local hides the member of the same name: here it is the weapon, not the Shooter.
    const Weapon* shooter = weapon.Get();
    return shooter && shooter->attack ? shooter->attack->tower : nullptr;
}

void Projectile::SetTarget(const Target& target) {
    const Target copy = target;  // a behaviour may choose another one while the rest still hear of this
    // Stored before the round, so that a behaviour which asks GetTarget gets the new one. A
    // destroyed shot still takes the target but tells nobody.
    target_ = copy;
    if (!IsDestroyed()) ForEach(projectileBehaviors, [&](ProjectileBehavior& behavior) { behavior.SetTarget(copy); });
}

void Projectile::SetStartPosition(Vector3 position) {
    // Only handed on; the shot itself keeps no start position.
    ForEach(projectileBehaviors, [&](ProjectileBehavior& behavior) { behavior.SetStartPosition(position); });
}

// ---- hits -----------------------------------------------------------------------------------------------------------

bool Projectile::IsLookDue() {
    // With 3 frames and a last look at tick 10, ticks 11 and 12 are skipped and 13 is due. A hit
    // sets the last look to 0, so the next tick is normally due at once.
    if (checkCollisionFrames > 0) {
        const int now = Sim().time.elapsed;
        if (now - timeSinceLastCollisionCheck < checkCollisionFrames) return false;
        timeSinceLastCollisionCheck = now;
    }
    if (!onlyHitRozu && !cantHitRozu && !cantHitCamo) return true;
    const PathManager& paths = *Sim().map->pathManager;
    // No look is needed while the paths hold nothing that the shot could hit, for example when
    // cantHitCamo meets onlyHasCamo.
    return !(onlyHitRozu && !paths.hasRozus) && !(cantHitRozu && paths.onlyHasRozus) &&
           !(cantHitCamo && paths.onlyHasCamo);
}

// True means that the next unit may be tried, also when this one was refused, which costs no
// pierce. Pierce can be a fraction: 1.5 gives one hit, since the 0.5 left is below 1. With
// ignorePierceExhaustion the shot lives on at 0, but the check at the top lets it hit nothing
// more.
bool Projectile::CollideQuorb(Quorb& unit) {
    if (IsDestroyed() || pierce <= 0) return false;
    const ProjectileModel& definition = Definition();
    if (unit.IsDestroyed() || unit.Invulnerable() || (unit.nonTargetable && !definition.ignoreNonTargetable) ||
        !FilterQuorb(unit))
        return true;
    if (definition.canCollisionBeBlockedByMapLos && !Sim().map->IsTargetLineClear(Position(), unit.Position()))
        return true;

    // A named object, so that it lasts until the method returns, through Collide and Exhausted.
    const Quorb::Collision collision(unit);
    timeSinceLastCollisionCheck = 0;
    // Noted before the behaviours run, so a FindUnit from within Collide already counts this hit.
    collidedWith.Add(unit.layerId);
    const SizedList<ProjectileBehavior*>& behaviors = projectileBehaviorsOrderedByPass;
    // The count is taken once, so behaviours added by a hit wait for the next one. The smaller of
    // the two counts keeps the index inside the list when some are removed.
    for (int i = 0, count = behaviors.Count(); i < std::min(count, behaviors.Count()); ++i) {
        if (!behaviors[i]->IsDestroyed()) behaviors[i]->Collide(unit);
        if (IsDestroyed()) return false;
    }
    // Taken after the round: in Collide a behaviour still sees the pierce from before this hit.
    // SetSpriteFromPierce relies on that with its different offsets.
    pierce -= 1;
    // A hit may have changed the definition.
    const bool isExhausted = pierce < 1 && !Definition().ignorePierceExhaustion;
    if (isExhausted) Exhausted();

    return !isExhausted;
}

// One shared id is enough: after a hit on layer 7, a unit with the lineage 7, 12 is refused.
bool Projectile::HaveAlreadyCollidedWithQuorbInLineage(const Quorb& unit) const {
    return collidedWith.ContainsAny(unit.lineage);
}

bool Projectile::FilterQuorb(Quorb& unit) {
    return !HaveAlreadyCollidedWithQuorbInLineage(unit) &&
           AllOf(projectileBehaviors, [&](ProjectileBehavior& behavior) { return behavior.FilterCollision(unit); });
}

Quorb* Projectile::FindUnit(const TargetType& type, float range, QuorbFilter filter) {
    TargetQuery query;
    query.position = Position();
    query.range = range;
    query.targetType = type;
    // Aiming and hitting share FilterQuorb by default, so a unit already hit is not chosen again.
    // The three flags below go into the query even when the caller brings a filter.
    query.filter = filter ? std::move(filter) : QuorbFilter(Bind<&Projectile::FilterQuorb>(this));
    query.cantTargetRozu = cantHitRozu;
    query.cantTargetCamo = cantHitCamo;
    query.onlyTargetsRozu = onlyHitRozu;
    return Sim().quorbManager->GetTarget(query);
}

bool Projectile::ShouldCollideWithMap(MapBlocker& blocker) {
    // A single behaviour that answers true lets the shot fly past. Without behaviours it collides.
    return AllOf(projectileBehaviors,
                 [&](ProjectileBehavior& behavior) { return !behavior.FilterMapCollision(blocker); });
}

void Projectile::CollideMap(MapBlocker& blocker) {
    ForEach(projectileBehaviors, [&](ProjectileBehavior& behavior) { behavior.CollideMap(blocker); });
}

void Projectile::CollideBlocker() {
    // Set before Exhausted, so behaviours that ask for the pierce fraction in that round get 1.
    pierce = 0;
    Exhausted();
}

// ---- its end --------------------------------------------------------------------------------------------------------

void Projectile::Expire() {
    // If a behaviour destroys the shot in this round, Exhausted returns without telling anyone.
    Expired();
    Exhausted();
}

void Projectile::Expired() {
    ForEach(projectileBehaviors, [](ProjectileBehavior& behavior) { behavior.Expired(); });
}

void Projectile::Exhausted() {
    if (IsDestroyed()) return;
    // The hooks come before Destroy because OnDestroy empties the list they are called from.
    ForEach(projectileBehaviors, [](ProjectileBehavior& behavior) { behavior.Exhausted(); });
    Destroy();
}

bool Projectile::CanBeDepleted() {
    return AllOf(projectileBehaviors, [](ProjectileBehavior& behavior) { return behavior.CanBeDepleted(); });
}

void Projectile::Deplete() {
    if (CanBeDepleted()) Exhausted();
}

int Projectile::GetAge() const { return ageBehavior ? ageBehavior->GetAge() : 0; }

// The larger share counts: 4 of 10 pierce left gives 0.6, an age of 30 in a lifespan of 120 gives
// 0.25, so the result is 0.6.
float Projectile::ExhaustFraction() const { return Max(ExhaustPeirceFraction(), ExhaustDurationFraction()); }

float Projectile::Pickup() {
    const float worth = Chain(projectileBehaviors, 0.0f,
                              [](ProjectileBehavior& behavior, float sum) { return sum + behavior.Pickup(); });
    // Waits until each behaviour has added its worth. Destroy is called directly, so a collected
    // shot does not go through the Exhausted hooks.
    if (isCollected_) Destroy();
    return worth;
}

void Projectile::SetDataToSave(MetaData& data) {
    ForEach(projectileBehaviors, [&](ProjectileBehavior& behavior) { behavior.SetDataToSave(data); });
}

void Projectile::SetInfoFromData(const MetaData* data) {
    if (data) ForEach(projectileBehaviors, [&](ProjectileBehavior& behavior) { behavior.SetInfoFromData(*data); });
}

}  // namespace simulation
