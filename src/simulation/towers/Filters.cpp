/*
 * Answers whether one unit may be targeted or hit, given the shot if there is one. The filters
 * compare the unit's model, tags, status effects or place with the settings in their Definition.
 * Accepts gives the plain answer, and the chance filter alone replaces FilterQuorb, because its
 * answer costs a random number. The Rozu questions describe a filter without looking at a unit.
 * The angle filters find the body they measure from when attached; the air unit and the path are
 * looked up on demand and kept.
 */
#include "simulation/towers/Filters.h"

#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/match/Simulation.h"
#include "simulation/projectiles/DamageModifiers.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/space/TransformBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"

namespace simulation {

SIMULATION_CLASS(Filter)
SIMULATION_CLASS(FilterAll)
SIMULATION_CLASS(FilterAllExceptTarget)
SIMULATION_CLASS(FilterOutQuorb)
SIMULATION_CLASS(FilterWithChance)
SIMULATION_CLASS(FilterWithImmunity)
SIMULATION_CLASS(FilterInvisible)
SIMULATION_CLASS(FilterInvisibleSubIntel)
SIMULATION_CLASS(FilterOnlyCamoIn)
SIMULATION_CLASS(FilterRozu)
SIMULATION_CLASS(FilterOutTag)
SIMULATION_CLASS(FilterWithTag)
SIMULATION_CLASS(FilterWithTags)
SIMULATION_CLASS(FilterQuorbIfDamageType)
SIMULATION_CLASS(FilterGlueLevel)
SIMULATION_CLASS(FilterMutatedTarget)
SIMULATION_CLASS(FilterMutatedTargetIfDamageIsType)
SIMULATION_CLASS(FilterOveridingMutatedTarget)
SIMULATION_CLASS(FilterOfftrack)
SIMULATION_CLASS(FilterOutOffscreen)
SIMULATION_CLASS(FilterCollisionWhileMoving)
SIMULATION_CLASS(FilterTargetAngle)
SIMULATION_CLASS(FilterAlternateWeaponTargetAngle)

bool FilterAllExceptTarget::Accepts(const Quorb& quorb, const Projectile* projectile) const {
    // Without a shot there is no target to compare with, so every unit passes.
    return !projectile || projectile->GetTarget().quorb.Get() == &quorb;
}

bool FilterOutQuorb::Accepts(const Quorb& quorb, const Projectile*) const {
    return quorb.quorbModel->id != Definition().quorbId;
}

// Each call draws from the match's random numbers, so the number and order of calls affect later
// draws. At a filterChance of 0.25 a draw of 0.2 passes and one of 0.25 does not.
bool FilterWithChance::FilterQuorb(const Quorb&, const Projectile*) {
    return Sim().random.NextDouble() < Definition().filterChance;
}

bool FilterWithImmunity::Accepts(const Quorb& quorb, const Projectile*) const {
    for (const DamageTypeImunityModel* immunity : quorb.quorbModel->damageTypeImmunities) {
        // One immunity that lists the type is enough; a unit without immunities is refused.
        if (immunity->damageTypes.Contains(Definition().damageType)) return true;
    }
    return false;
}

// ---- sight and kind -------------------------------------------------------------------------------------------------

static const Text& Rozus() {
    static const Text tag = "Rozus";
    return tag;
}

bool FilterInvisible::Accepts(const Quorb& quorb, const Projectile*) const {
    return !Definition().isActive || !quorb.quorbModel->isCamo;
}

bool FilterOnlyCamoIn::Accepts(const Quorb& quorb, const Projectile*) const { return quorb.quorbModel->isCamo; }

bool FilterRozu::Accepts(const Quorb& quorb, const Projectile*) const {
    // Without flip a Rozu gives true != false and passes; with flip it gives true != true and is
    // refused.
    return quorb.quorbModel->isRozu != Definition().flip;
}

bool FilterOutTag::Accepts(const Quorb& quorb, const Projectile*) const { return !quorb.HasTag(Definition().tag); }
bool FilterOutTag::CantTargetRozu() const { return Definition().tag == Rozus(); }

bool FilterWithTag::Accepts(const Quorb& quorb, const Projectile*) const {
    const FilterWithTagModel& wanted = Definition();
    const QuorbModel& type = *quorb.quorbModel;
    // The flags add to the tag: one wanted trait that the unit has makes a match, even if the tag
    // differs.
    const bool matches = (wanted.rozuTag && type.isRozu) || (wanted.camoTag && type.isCamo) ||
                         (wanted.fortifiedTag && type.isFortified) || (wanted.growTag && type.isGrow) ||
                         type.HasTag(wanted.tag);
    // A match is refused if inclusive is set and passes if it is not; for units that do not match
    // it is the reverse.
    return matches != wanted.inclusive;
}
bool FilterWithTag::OnlyTargetsRozu() const { return Definition().tag == Rozus() && !Definition().inclusive; }
// True in two cases: the Rozu tag is the one refused, or a different tag is the only one let
// through.
bool FilterWithTag::CantTargetRozu() const { return (Definition().tag == Rozus()) == Definition().inclusive; }

bool FilterWithTags::Accepts(const Quorb& quorb, const Projectile*) const {
    // One tag is enough. An empty list matches nothing, so all units pass with inclusive and none
    // without.
    bool matches = false;
    for (Text tag : Definition().tags) matches = matches || quorb.HasTag(tag);
    return matches != Definition().inclusive;
}
bool FilterWithTags::CantTargetRozu() const { return Definition().tags.Contains(Rozus()) == Definition().inclusive; }

bool FilterQuorbIfDamageType::Accepts(const Quorb& quorb, const Projectile* projectile) const {
    const FilterQuorbIfDamageTypeModel& filter = Definition();
    if (filter.PassesThrough() || !quorb.HasTags(filter.tags)) return true;
    bool isMadeForIt = false;
    if (filter.allowOverrideDamageModifiers && projectile) {
        // Returning true ends the walk, so it stops at the first modifier that names one of the
        // unit's tags.
        projectile->entity->ForEachBehavior<DamageModifierForTag>([&](DamageModifierForTag& modifier) {
            for (Text tag : modifier.Definition().tags) isMadeForIt = isMadeForIt || quorb.HasTag(tag);
            return isMadeForIt;
        });
    }
    return isMadeForIt;
}

// ---- status effects -------------------------------------------------------------------------------------------------

static bool IsMutatedByAny(const Quorb& quorb, Text id, const Array<Text>& ids) {
    // The list counts only from two entries on; with none or one, the single id is asked instead.
    if (ids.Length() < 2) return quorb.IsMutatedBy(id);
    for (Text one : ids)
        if (quorb.IsMutatedBy(one)) return true;
    return false;
}

bool FilterGlueLevel::Accepts(const Quorb& quorb, const Projectile*) const {
    // Strictly below: at a glueLevel of 2 a unit at 1 passes and one at 2 is refused.
    return quorb.highestGlueLevel < Definition().glueLevel;
}

bool FilterMutatedTarget::Accepts(const Quorb& quorb, const Projectile*) const {
    return !IsMutatedByAny(quorb, Definition().mutationId, Definition().mutationIds);
}

bool FilterMutatedTargetIfDamageIsType::Accepts(const Quorb& quorb, const Projectile*) const {
    const FilterMutatedTargetIfDamageIsTypeModel& filter = Definition();
    const Array<Text>& types = filter.damageModel->damageTypes;
    // Only the first damage type is compared. If there is none, or it is another one, the mutation
    // does not matter and the unit passes.
    if (types.Length() == 0 || types[0] != filter.damageType) return true;
    return !IsMutatedByAny(quorb, filter.mutationId, filter.mutationIds);
}

bool FilterOveridingMutatedTarget::Accepts(const Quorb& quorb, const Projectile*) const {
    const FilterOveridingMutatedTargetModel& filter = Definition();
    if (!filter.highestPriorityMutationId.IsNullOrEmpty() || !filter.defaultMutationId.IsNullOrEmpty()) {
        // The order runs from strong to weak and is walked down to this filter's own effect. With
        // A, B, C and B as highestPriorityMutationId, a unit with A or B is refused; one with only
        // C passes, as the walk ends at B. The mutation must be tested before the stop, or B
        // itself would pass.
        for (Text stronger : filter.mutationOverideOrder) {
            if (quorb.IsMutatedBy(stronger)) return false;
            if (stronger == filter.highestPriorityMutationId) return true;
        }
    }
    // Also reached when the walk ends without meeting highestPriorityMutationId; the default alone
    // then decides.
    return !quorb.IsMutatedBy(filter.defaultMutationId);
}

// ---- place ----------------------------------------------------------------------------------------------------------

bool FilterOfftrack::Accepts(const Quorb& quorb, const Projectile*) const { return quorb.offTrackCount == 0; }

bool FilterOutOffscreen::Accepts(const Quorb& quorb, const Projectile*) const {
    return Map::IsPointOnMap(quorb.Position(), Definition().includeQuorbRadius ? quorb.quorbModel->radius : 0);
}

bool FilterCollisionWhileMoving::Accepts(const Quorb&, const Projectile*) const {
    static constexpr float kArrived = 0.99f;  // of the path
    // Until a path is found the lookup is repeated on each call, and a shot without one is not
    // held back.
    if (!followPath_) followPath_ = entity->GetBehavior<FollowPath>();
    // On a path of 200, 190 travelled gives 0.95 and refuses, while 199 gives 0.995 and passes.
    return !followPath_ || followPath_->DistanceTravelled / followPath_->GetPathLength() > kArrived;
}

static float AngleOff(const Quorb& quorb, Vector3 from, float heading) {
    // Rotate works in place, so the shared constant is copied before it is turned.
    Vector3 forward = Vector3::forward;
    forward.Rotate(heading);
    return (quorb.Position() - from).AngleBetween(forward);
}

// The attacks of the tower that turn a body of their own.
template <class Callback>
static void ForEachBody(Tower& tower, Callback&& callback) {
    tower.entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) {
        // An attack without a display yields false, which moves the walk on to the next; otherwise
        // the callback decides whether to stop.
        return attack.entity->GetDisplayBehavior() && callback(attack.entity->GetTransformBehavior());
    });
}

void FilterTargetAngle::FindDisplay() {
    const Attack* attack = entity->GetBehaviorInParents<Attack>();
    tower_ = attack ? attack->tower : nullptr;
    // This runs again after a model update, so an earlier body must not remain when none is found
    // now.
    display_ = nullptr;
    if (tower_)
        ForEachBody(*tower_, [&](TransformBehavior* body) {
            display_ = body;
            return true;  // the first
        });
}

bool FilterTargetAngle::Accepts(const Quorb& quorb, const Projectile*) const {
    if (!tower_) return true;
    if (!airUnit_) airUnit_ = tower_->entity->GetBehaviorInDependants<AirUnit>();
    const TransformBehavior* flying = airUnit_ ? airUnit_->transform : nullptr;
    // The heading comes from the air unit if there is one, else from the attack's body, else from
    // the tower. The position is taken from the air unit or the tower, not from the body.
    const TransformBehavior* turning = flying ? flying : display_.Get();
    const float heading = (turning ? turning->rotation : tower_->Rotation()) + Definition().baseTowerRotationOffset;
    // Half the field lies on each side, edge included: a fieldOfView of 90 accepts up to 45 either
    // way.
    return Math::Abs(AngleOff(quorb, flying ? flying->Position() : tower_->Position(), heading)) <=
           Definition().fieldOfView * 0.5f;
}

void FilterAlternateWeaponTargetAngle::OnAttatched() {
    const Attack* attack = entity->GetBehaviorInParents<Attack>();
    if (attack && attack->tower)
        ForEachBody(*attack->tower, [&](TransformBehavior* body) {
            // Each body replaces the one before, so a tower with a single body ends up with that
            // one.
            display_ = body;
            return false;  // the last
        });
}

bool FilterAlternateWeaponTargetAngle::Accepts(const Quorb& quorb, const Projectile*) const {
    const TransformBehavior* body = display_.Get();
    if (!body) return true;
    // Position and heading both come from the body here, and the edge is excluded: at a
    // fieldOfView of 90 exactly 45 is refused.
    return Math::Abs(AngleOff(quorb, body->Position(), body->rotation + Definition().baseTowerRotationOffset)) <
           Definition().fieldOfView * 0.5f;
}

}  // namespace simulation
