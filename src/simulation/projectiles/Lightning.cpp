/*
 * Makes shots jump between units and fork. A Lightning shot alternates between two steps in
 * Process: Strike hits the target it holds and moves there, then, after a countdown, Search picks
 * the next targets, keeps the first and emits new shots at the rest. hitTarget_ says which step is
 * due, and the list of chosen units is handed on to each new shot. LightningSplitOnContact reacts
 * to hits instead: it remembers where the hit was and emits its fork from there, at once or after
 * a delay.
 */
#include "simulation/projectiles/Lightning.h"

#include "models/emissions/EmissionModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/ProjectileEffects.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(Lightning)
SIMULATION_CLASS(LightningSplitOnContact)

static TargetQuery AnyAround(const Vector3& position, float range, QuorbFilter filter) {
    TargetQuery query;
    query.position = position;
    query.range = range;
    query.targetType = TargetType::random;
    query.filter = std::move(filter);
    return query;
}

void Lightning::OnInitialise() {
    SetEmission(*Definition().emissionModel);
    currentDelayFrames_ = Definition().delayFrames;
}

// With delayFrames 3, the three ticks after a strike count down to 2, 1 and 0. The last of them
// searches and the tick after it strikes, so strikes are four ticks apart.
void Lightning::Process(int) {
    if (hitTarget_) Strike();
    else if (--currentDelayFrames_ <= 0) Search();
}

void Lightning::Strike() {
    Quorb* unit = projectile->GetTarget().IsValid() ? projectile->GetTarget().quorb.Get() : nullptr;
    if (!unit) return projectile->Expire();
    // Copied before the hit, since the collision may destroy the unit and the shot still has to
    // move there.
    const Vector3 place = unit->Position();
    if (auto* effectMaker = entity->GetBehavior<CreateLightningEffect>())
        effectMaker->CreateEffect(projectile->Position(), place);
    if (projectile->canCollideWithQuorbs) projectile->CollideQuorb(*unit);
    if (IsDestroyed()) return;
    hitTarget_ = false;
    projectile->SetPosition(place);
}

// Units are marked as they come: the search may offer one twice.
void Lightning::Search() {
    Handle<Quorb> next;
    const TargetQuery query =
        AnyAround(projectile->Position(), Definition().splitRange, Bind<&Lightning::QuorbFilter>(this));
    Sim().quorbManager->GetTargets(query, Definition().splits, [&](Quorb& unit) {
        if (next.WasSet()) CreateSplit(unit);
        else next = &unit;
        sharedCollidedWith_.Add(unit.layerId);
        return false;
    });
    if (!next.WasSet()) return projectile->Expire();
    hitTarget_ = true;
    currentDelayFrames_ = Definition().delayFrames;
    projectile->SetTarget(Target(next.Raw()));
}

void Lightning::CreateSplit(Quorb& unit) {
    const ScratchList<Projectile*> created;
    Emit(projectile->Definition(), projectile->Position(), Target(&unit), &*created, &projectile->collidedWith);
    for (Projectile* shot : *created) {
        // A new shot goes on with the pierce that this one has left after its strike.
        shot->pierce = projectile->pierce;
        if (auto* own = shot->entity->GetBehavior<Lightning>()) own->sharedCollidedWith_.Share(sharedCollidedWith_);
    }
}

// Search stores the layerId of a chosen unit and this looks for it in the lineage of the
// candidate, so what comes out of a chosen unit is refused too.
bool Lightning::QuorbFilter(Quorb& unit) {
    return !unit.IsDestroyed() && !sharedCollidedWith_.ContainsAny(unit.lineage) && projectile->FilterQuorb(unit);
}

void Lightning::State(MatchState& state) {
    state.Add("currentDelayFrames", currentDelayFrames_);
    state.Add("hitTarget", hitTarget_);
    state.Add("chosen", sharedCollidedWith_.Count());
}

void LightningSplitOnContact::Collide(Quorb& unit) {
    // Another hit during the delay replaces this place and restarts the countdown, so both hits
    // together give one fork.
    collidedPosition_ = unit.IsDestroyed() ? projectile->Position() : unit.Position();
    if (Definition().delayFrames < 1) return Split();
    isInDelay_ = true;
    currentDelayFrames_ = Definition().delayFrames;
}

void LightningSplitOnContact::Process(int) {
    if (!isInDelay_ || --currentDelayFrames_ > 0) return;
    isInDelay_ = false;
    Split();
}

void LightningSplitOnContact::Split() {
    const LightningSplitOnContactModel& definition = Definition();
    const TargetQuery query = AnyAround(collidedPosition_, definition.splitRange, [this](Quorb& unit) {
        return !unit.IsDestroyed() && projectile->FilterQuorb(unit);
    });
    Sim().quorbManager->GetTargets(query, definition.targets, [&](Quorb& unit) {
        Emit(*definition.projectileModel, collidedPosition_, Target(&unit), nullptr, &projectile->collidedWith);
        return false;
    });
}

void LightningSplitOnContact::State(MatchState& state) {
    state.Add("isInDelay", isInDelay_);
    state.Add("currentDelayFrames", currentDelayFrames_);
    state.Add("collidedPosition", collidedPosition_);
}

}  // namespace simulation
