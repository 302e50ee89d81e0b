/*
 * Builds an attack's behaviours and weapons from its definition and finds what they shoot at. The
 * definition and the behaviours' answers settle range and flags; these decide which track segments
 * go into the throw cache, sorted once for each order of aiming. Weapons share frameTarget:
 * ClearTarget asks for a new one, and the next FindTarget takes the first that the active supplier
 * offers, or searches the visible segments when there is no supplier. The cache has to be renewed
 * when the tower moves, blockers change or the definition does. Segments may also go to a grid
 * shared with other towers.
 */
#include "simulation/attacks/Attack.h"

#include "models/attacks/AttackBehaviorModels.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/attacks/AttackRotation.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/rules/SharedTowerGrid.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(AttackBehavior)
SIMULATION_CLASS(Attack)

void AttackBehavior::OnInitialise() { attack = entity->GetBehaviorInParent<Attack>(); }

// ---- life -----------------------------------------------------------------------------------------------------------

static Array<Model> AllDefinitions(const AttackModel& attack) {
    // Behaviours first, weapons after them, the same order in which OnInitialise creates them, so
    // that definitions and createdBehaviors line up. With 2 behaviours and 1 weapon the weapon is
    // at index 2.
    const int count = attack.behaviors.Length();
    Array<Model> all(count + attack.weapons.Length());
    for (int i = 0; i < count; ++i) all.Set(i, attack.behaviors[i]);
    for (int i = 0; i < attack.weapons.Length(); ++i) all.Set(count + i, attack.weapons[i]);
    return all;
}

// It stands where its tower does, at an offset that turns with it.
static void Follow(TransformBehavior& transform, Tower& tower, const AttackModel& attack) {
    transform.SetParent(&tower.Transform());
    transform.parentOffset = {attack.offsetX, attack.offsetY, attack.offsetZ};
    transform.SetPosition(tower.Position());
}

// The order matters: range and flags are asked of attackBehaviors, so UpdateBehaviors comes before
// both, and the throw cache reads the flags when it collects segments, so it comes last.
void Attack::OnInitialise() {
    range = Definition().range;
    auto& transform = entity->AddBehavior<TransformBehavior>();
    Follow(transform, *tower, Definition());
    transform.rotation = tower->Rotation();
    entity->AddBehaviorFromModels(Definition().behaviors, &createdBehaviors);
    entity->AddBehaviorFromModels(AsModels(Definition().weapons), &createdBehaviors);
    UpdateActiveTargetSupplier();
    UpdateBehaviors();
    UpdateRange();
    UpdateFlags();
    UpdateThrowCache(true);
    isThrowCacheInitialised_ = true;
}

void Attack::OnUpdatedModel() {
    range = Definition().range;
    entity->AddBehaviorsOrUpdateModels(createdBehaviors, AllDefinitions(Definition()));
    UpdateBehaviors();
    UpdateRange();
    UpdateActiveTargetSupplier();
    // The offsets may differ in the new definition. The rotation is left alone here, unlike at the
    // start, so an upgrade doesn't turn the attack back to the tower's heading.
    if (auto* transform = entity->GetTransformBehavior()) Follow(*transform, *tower, Definition());
    UpdateFlags();
    UpdateThrowCache(true);
    isThrowCacheInitialised_ = true;
    // Raised last, so that listeners find the new range, flags and segments in place.
    OnAttackUpgraded.Raise();
}

// Segments given to the shared grid have to be taken back, or other towers would go on seeing
// through an attack that is gone.
void Attack::OnDestroy() {
    entity->Destroy();
    LeaveSharedGrid();
}

void Attack::State(MatchState& state) {
    state.Add("target", frameTarget.quorb);
    if (frameTarget.position) state.Add("targetPosition", *frameTarget.position);
    state.Add("newTarget", newTarget_);
    state.Add("targetLastClearedTime", targetLastClearedTime_);
    state.Add("activeTargetSupplier", activeTargetSupplier_);
    state.Add("range", range);
    state.Add("usingSharedRange", usingSharedRange);
}

// ---- behaviours -----------------------------------------------------------------------------------------------------

void Attack::UpdateBehaviors() {
    attackBehaviors.Clear();
    for (RootBehavior* behavior : createdBehaviors)
        if (auto* own = As<AttackBehavior>(behavior)) attackBehaviors.Add(own);
}

// Starts from the definition and lets each behaviour replace the value so far. With a definition
// of 40 and answers of nothing, 50 and nothing, the range is 50.
void Attack::UpdateRange() {
    range = Chain(attackBehaviors, Definition().range,
                  [](AttackBehavior& b, float soFar) { return b.GetRange().value_or(soFar); });
}

// One behaviour that says yes is enough for each flag. They are stored because both target queries
// and the collecting of segments use them.
void Attack::UpdateFlags() {
    onlyTargetsRozu_ = AnyOf(attackBehaviors, [](AttackBehavior& b) { return b.OnlyTargetsRozu(); });
    cantTargetRozu_ = AnyOf(attackBehaviors, [](AttackBehavior& b) { return b.CantTargetRozu(); });
    cantTargetCamo_ = AnyOf(attackBehaviors, [](AttackBehavior& b) { return b.CantTargetCamo(); });
}

void Attack::SetUpAttack() {
    ForEach(attackBehaviors, [](AttackBehavior& b) { b.SetUpAttack(); });
}

void Attack::OnAnimationReadyForFire() {
    ForEach(attackBehaviors, [](AttackBehavior& b) { b.OnAnimationReadyForFire(); });
}

bool Attack::IsInThrow() const {
    for (AttackBehavior* behavior : attackBehaviors) {
        const auto* weapon = As<Weapon>(behavior);
        if (weapon && !weapon->IsDestroyed() && weapon->IsInThrow()) return true;
    }
    return false;
}

// ---- choosing targets -----------------------------------------------------------------------------------------------

// Of several that bear the name the last one counts. Without any the attack goes on as before.
void Attack::UpdateActiveTargetSupplier() {
    // A provider named by the definition goes before the mode chosen on the tower, so such an
    // attack keeps its supplier whatever the player picks.
    const TargetSupplierModel* provider = Definition().targetProvider.Get();
    const Text wanted = provider ? provider->GetName() : tower->targetType.id;
    entity->ForEachBehavior<TargetSupplier>([&](TargetSupplier& supplier) {
        if (supplier.GetName() == wanted) activeTargetSupplier_ = &supplier;
    });
}

TargetSupplier* Attack::GetActiveTargetSupplier() const { return activeTargetSupplier_.Get(); }

// Stops at the first match, where UpdateActiveTargetSupplier keeps the last. A supplier can pass
// itself as except to find another one of the same name.
TargetSupplier* Attack::FindTargetSupplier(Text name, const TargetSupplier* except) const {
    TargetSupplier* found = nullptr;
    entity->ForEachBehavior<TargetSupplier>([&](TargetSupplier& supplier) {
        if (&supplier == except || supplier.GetName() != name) return false;
        found = &supplier;
        return true;
    });
    return found;
}

// Has to run while the old supplier is still the active one, since it is the one told to stop.
void Attack::OnPreChangeTargetPriority(const TargetType&) {
    if (TargetSupplier* supplier = activeTargetSupplier_.Get()) supplier->OnSwitchedFrom();
}

// Reads the tower's mode, so the tower must have the new one by now. If the same supplier stays
// active it still gets both calls, switched from and switched to.
void Attack::OnChangeTargetPriority(const TargetType&) {
    UpdateActiveTargetSupplier();
    if (TargetSupplier* supplier = activeTargetSupplier_.Get()) supplier->OnSwitchedTo();
}

// With framesBeforeRetarget at 10 and the last clearing at tick 100, a call at tick 105 does
// nothing and the old target stays; at tick 110 it is dropped. Only a clearing that goes through
// restarts the wait.
void Attack::ClearTarget() {
    const int now = Sim().time.elapsed;
    if (now - targetLastClearedTime_ < Definition().framesBeforeRetarget) return;
    newTarget_ = true;
    frameTarget = Target();
    targetLastClearedTime_ = now;
}

// The request is used up even when nothing is found: frameTarget is then empty, and the next
// search waits for another ClearTarget. Returning true from the callback stops after the best
// target, so no further ones are looked for.
void Attack::FindTarget() {
    if (!newTarget_) return;
    newTarget_ = false;
    frameTarget = Target();
    GetTargets([this](const Target& best) {
        frameTarget = best;
        return true;
    });
}

// An attack that fires without a target gets none from here. The first call fills the throw cache
// if that hasn't happened yet, since the search goes over its segments.
void Attack::GetTargets(TargetCallback callback) {
    if (Definition().fireWithoutTarget) return;
    if (!isThrowCacheInitialised_) {
        UpdateThrowCache(false);
        isThrowCacheInitialised_ = true;
    }
    if (TargetSupplier* supplier = activeTargetSupplier_.Get()) supplier->GetTargets(callback);
    else GetVisibleTargets(tower->targetType, callback);
}

bool Attack::CanHaveTarget() const {
    const TargetSupplier* supplier = activeTargetSupplier_.Get();
    return supplier && supplier->CanHaveTarget();
}

TargetQuery Attack::Query(const TargetType& type, QuorbFilter filter) const {
    return {
        .position = tower->Position(),
        .range = range,
        .targetType = type,
        .filter = std::move(filter),
        .cantTargetRozu = cantTargetRozu_,
        .cantTargetCamo = cantTargetCamo_,
        .onlyTargetsRozu = onlyTargetsRozu_,
        .usingSharedRange = usingSharedRange,
        .attackThroughWalls = Definition().attackThroughWalls,
    };
}

// Uses FilterTarget, which may draw random numbers, so it is meant for really choosing a target;
// mere questions go through SeesUnit.
void Attack::GetVisibleTargets(const TargetType& type, TargetCallback callback) {
    Targetting::GetTargets(Sim(), Query(type, Bind<&Attack::FilterTarget>(this)), GetVisiblePathSegments(type),
                           callback);
}

// Any order of segments will do for a yes or no, so the list for first serves. AcceptsTarget keeps
// the question free of random draws.
bool Attack::SeesUnit(FunctionRef<bool(const Quorb&)> isWanted) const {
    const auto filter = [&](const Quorb& quorb) { return isWanted(quorb) && AcceptsTarget(quorb); };
    return Targetting::FindsAny(Sim(), Query(TargetType::first, filter), visiblePathSegments_.first);
}

// Sets the shared range on the query alone; the attack's own usingSharedRange stays as it is.
bool Attack::SeesUnitThroughOthers(const PathSegments& shared) const {
    TargetQuery query = Query(TargetType::first, [this](const Quorb& quorb) { return AcceptsTarget(quorb); });
    query.usingSharedRange = true;
    return Targetting::FindsAny(Sim(), query, shared);
}

bool Attack::AcceptsTarget(const Quorb& quorb) const {
    return AllOf(attackBehaviors, [&](const AttackBehavior& b) { return b.AcceptsTarget(quorb); });
}

bool Attack::FilterTarget(Quorb& quorb) {
    return AllOf(attackBehaviors, [&](AttackBehavior& b) { return b.FilterTarget(quorb); });
}

// The line of sight is checked only for units that pass the filters, and is skipped for attacks
// that go through walls.
bool Attack::FilterTargetWithLineOfSight(Quorb& quorb) {
    return FilterTarget(quorb) &&
           (Definition().attackThroughWalls || Sim().map->IsTargetLineClear(tower->Position(), quorb.Position()));
}

// ---- what it sees ---------------------------------------------------------------------------------------------------

static constexpr float kRozuReach = 40;        // large units may be hit although the track under them is out of range
static constexpr float kSegmentTolerance = 2;  // stretches of track are judged by their middle

// Picks by number: first and last have lists of their own, and the modes numbered from close to
// random share the one sorted by distance. Any other mode gets the empty list, which is static
// because a reference to it is returned.
const Attack::PathSegments& Attack::GetVisiblePathSegments(const TargetType& type) const {
    static const PathSegments none;
    if (type.intID == TargetType::first.intID) return visiblePathSegments_.first;
    if (type.intID == TargetType::last.intID) return visiblePathSegments_.last;
    const bool goesByDistance = type.intID >= TargetType::close.intID && type.intID <= TargetType::random.intID;
    return goesByDistance ? visiblePathSegments_.close : none;
}

bool Attack::IsTargetable(const PathSegmentInRange& seen) const {
    return seen.inRange && seen.lineOfSight && !seen.segment->quorbsInvulnerable &&
           Map::IsPointOnMap(seen.segment->point);
}

void Attack::UpdateThrowCache(bool towerMovedOrMapBlockersChanged) {
    if (!tower || IsDestroyed()) return;
    InitTargetPathSegments();
    ForEach(attackBehaviors, [&](AttackBehavior& b) { b.ThrowCacheUpdated(towerMovedOrMapBlockersChanged); });
}

// Asks for the range anew, since a behaviour's answer may have changed. The attack's own lists are
// set before seen is filled again for the grid, so a different shared range doesn't alter what
// this attack can hit.
void Attack::InitTargetPathSegments() {
    UpdateRange();
    const ScratchList<PathSegmentInRange> seen;
    GetPathSegmentsInRange(range, *seen);
    SetVisiblePathSegments(*seen);
    if (!Definition().addsToSharedGrid) return LeaveSharedGrid();

    // A shared range of 0 means the attack's own. With range 40 and a shared range of 60 the grid
    // gets the segments for 60, while the sorted lists keep those for 40.
    const float sharedRange = Definition().sharedGridRange;
    if (sharedRange != 0 && sharedRange != range) GetPathSegmentsInRange(sharedRange, *seen);
    // The grid is given the old list along with the new one, so the old one is copied before it is
    // overwritten.
    const ScratchList<PathSegmentInRange> before;
    before->Set(visiblePathSegmentsUnordered_);
    visiblePathSegmentsUnordered_ = *seen;
    Sim().sharedTowerGrid->TowerPathSegmentsChanged(*before, visiblePathSegmentsUnordered_);
}

void Attack::LeaveSharedGrid() {
    // With nothing in the grid there is nothing to take back, so calling this twice does no harm.
    if (visiblePathSegmentsUnordered_.IsEmpty()) return;
    Sim().sharedTowerGrid->TowerPathSegmentsRemoved(visiblePathSegmentsUnordered_);
    visiblePathSegmentsUnordered_.Clear();
}

void Attack::GetPathSegmentsInRange(float rangeToUse, PathSegments& list) const {
    list.Clear();
    const Map& map = *Sim().map;
    const Vector2 at = tower->Position().ToVector2();
    Vector3 throwPoint = tower->Position();
    throwPoint.z += tower->Definition().GetPrimaryWeaponThrowMarkerHeight();
    const Vector3 muzzle = CheckFromOffset();
    float additionalRotation = 0;
    // Only the first RotateToTarget counts; without one the muzzle offset turns by the direction
    // to the segment alone.
    for (AttackBehavior* behavior : attackBehaviors) {
        if (const auto* rotate = As<RotateToTarget>(behavior)) {
            additionalRotation = static_cast<float>(rotate->Definition().additionalRotation);
            break;
        }
    }
    // The way must be clear from the hand, and from where the muzzle is once it points at the segment.
    const auto canSee = [&](const PathSegment& segment) {
        if (Definition().attackThroughWalls) return true;
        if (!map.IsTargetLineClear(throwPoint, segment.point)) return false;
        Vector3 offset = muzzle;
        // A segment in direction 90 with an additional rotation of 10 turns the offset by 100
        // degrees, to where the muzzle will be when the attack fires that way.
        offset.Rotate((segment.point - throwPoint).Rotation() + additionalRotation);
        return map.IsTargetLineClear(throwPoint + offset, segment.point);
    };
    // With a range of 40 segments are collected up to 80, but inRange is tested against 42. Those
    // further out stay in the list marked as out of range, so that large units above them can
    // still be found. An attack that can't hit these units collects only up to 40.
    const float reach = cantTargetRozu_ ? rangeToUse : rangeToUse + kRozuReach;
    map.pathManager->GetPathSegmentsInRange(at, reach, cantTargetRozu_, onlyTargetsRozu_, [&](PathSegment& segment) {
        list.Add({&segment, segment.IsInRange(at, rangeToUse + kSegmentTolerance), !cantTargetCamo_, canSee(segment)});
        return false;
    });
}

// Makes a sorted copy for each order, so that a search can walk from the best segment on.
// Remaining distances of 30, 10 and 20 become 10, 20, 30 for first and 30, 20, 10 for last.
void Attack::SetVisiblePathSegments(const PathSegments& list) {
    const auto sortInto = [&](PathSegments& sorted, auto isAfter) {
        sorted = list;
        sorted.Sort([&](const PathSegmentInRange& a, const PathSegmentInRange& b) {
            return isAfter(*a.segment, *b.segment) ? 1 : 0;
        });
    };
    const Vector2 at = tower->Position().ToVector2();
    sortInto(visiblePathSegments_.first,
             [](const PathSegment& a, const PathSegment& b) { return a.distanceUntilLeak > b.distanceUntilLeak; });
    sortInto(visiblePathSegments_.last,
             [](const PathSegment& a, const PathSegment& b) { return a.distanceUntilLeak < b.distanceUntilLeak; });
    // Squared distances give the same order as real ones and need no root. The tower's position is
    // taken now, so the order holds until the tower moves.
    sortInto(visiblePathSegments_.close, [at](const PathSegment& a, const PathSegment& b) {
        return a.DistanceSqrdFrom(at) > b.DistanceSqrdFrom(at);
    });
}

// The muzzle's place as seen from the tower before turning, taken from the weapon's eject values.
// It is zero without a weapon, or when the definition asks for checks without offsets.
Vector3 Attack::CheckFromOffset() const {
    const auto* weapon = Definition().GetChild<WeaponModel>();
    if (!weapon || Definition().GetChild<CheckTargetsWithoutOffsetsModel>()) return {0, 0, 0};
    return {weapon->ejectX, weapon->ejectY, 0};
}

// Checks without offsets use the projectile's full radius, others the radius it has against
// blockers. Without a weapon or a projectile the line has no width.
float Attack::CheckOffsetRadius() const {
    const auto* weapon = Definition().GetChild<WeaponModel>();
    if (!weapon || !weapon->projectile) return 0;
    return Definition().GetChild<CheckTargetsWithoutOffsetsModel>() ? weapon->projectile->radius
                                                                    : weapon->projectile->vsBlockerRadius;
}

}  // namespace simulation
