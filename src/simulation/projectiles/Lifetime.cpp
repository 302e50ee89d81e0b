/*
 * Rules that decide how long a projectile lasts, how its pierce and its list of hits are renewed,
 * and which units it may touch. The life rules compare clocks or watch a target or tower, then
 * expire or destroy the projectile. The hit rules work on the projectile's own pierce and
 * collidedWith, so several of them on one projectile affect each other. The FilterCollision
 * methods answer whether a unit may be hit, and the Collide methods act on the hit itself.
 */
#include "simulation/projectiles/Lifetime.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/SavedNumbers.h"
#include "simulation/projectiles/Traps.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/towers/Filters.h"
#include "simulation/units/Quorb.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(Age)
SIMULATION_CLASS(AgeRandom)
SIMULATION_CLASS(ResetAgeOnContact)
SIMULATION_CLASS(DestroyIfTargetLost)
SIMULATION_CLASS(DestroyProjectileIfTowerDestroyed)
SIMULATION_CLASS(DestroyWhenHitImmune)
SIMULATION_CLASS(DontDestroyOnContinue)
SIMULATION_CLASS(EndOfRoundClearBypass)
SIMULATION_CLASS(SavedProjectile)
SIMULATION_CLASS(RefreshPierce)
SIMULATION_CLASS(ClearHitQuorbs)
SIMULATION_CLASS(ClearHitQuorbsWhenNoLongerColliding)
SIMULATION_CLASS(CollideExtraPierceReduction)
SIMULATION_CLASS(IgnoreInsufficientPierce)
SIMULATION_CLASS(CollideOnlyWithTarget)
SIMULATION_CLASS(ProjectileFilter)
SIMULATION_CLASS(FilterFractionOfQuorbType)

// ---- life -----------------------------------------------------------------------------------------------------------

void Age::OnInitialise() {
    // The lifespan is copied rather than read from the definition each time, so that a saved value
    // can take its place and a changed model does not alter it.
    lifespanFrames = Definition().lifespanFrames;
    projectile->lifespan = lifespanFrames;
    roundsLeft = Definition().rounds;
    createdAt = Sim().roundTime.elapsed;
}

// The lifespan it began with outlasts buffs.
void Age::OnUpdatedModel() { projectile->lifespan = lifespanFrames; }

int Age::GetAge() const {
    // Two clocks with two starting points: round time counts from this behavior's createdAt, match
    // time from the projectile's. Mixing them would give a meaningless age.
    return Definition().useRoundTime ? Sim().roundTime.elapsed - createdAt : Sim().time.elapsed - projectile->createdAt;
}

void Age::Process(int) {
    // A shot made at tick 100 with a lifespan of 60 expires in the first call at 160 or later.
    if (GetAge() >= lifespanFrames) projectile->Expire();
}

void Age::OnRoundPassed() {
    // Compared before it is counted down, so the projectile outlives as many round ends as it has
    // rounds: with 2 it expires at the third, with 0 at the first.
    if (roundsLeft-- < 1) projectile->Expire();
}

// The clock of the rounds goes on: an age that is measured by it stays.
void Age::ResetAge() {
    projectile->createdAt = Sim().time.elapsed;
    projectile->lifespan = lifespanFrames;
    roundsLeft = Definition().rounds;
}

void Age::SetDataToSave(MetaData& data) {
    data["createdAt"] = std::to_string(createdAt);
    data["roundsLeft"] = std::to_string(roundsLeft);
    data["lifespanFrames"] = std::to_string(lifespanFrames);  // its tower may have become one whose shots last less
}

void Age::SetInfoFromData(const MetaData& data) {
    ReadNumber(data, "createdAt", createdAt);
    ReadNumber(data, "roundsLeft", roundsLeft);
    ReadNumber(data, "lifespanFrames", lifespanFrames);
    // The projectile has its own copy, still set from the definition, and it has to follow the
    // loaded value.
    projectile->lifespan = lifespanFrames;
}

void Age::State(MatchState& state) {
    state.Add("roundsLeft", roundsLeft);
    state.Add("createdAt", createdAt);
    state.Add("lifespanFrames", lifespanFrames);
}

void AgeRandom::OnInitialise() {
    // A maximum below the minimum is raised to it: 60 and 40 draw between 60 and 60, not from a
    // reversed range.
    lifespanFrames = Sim().random.Next(Definition().minLifespanFrames,
                                       Max(Definition().minLifespanFrames, Definition().maxLifespanFrames));
    projectile->lifespan = lifespanFrames;
    if (!Definition().useRoundTime) createdAt = Sim().time.elapsed;
}

void ResetAgeOnContact::Collide(Quorb&) {
    // Without an age there is nothing to start again.
    if (projectile->ageBehavior) projectile->ageBehavior->ResetAge();
}

void DestroyIfTargetLost::Process(int) {
    const Handle<Quorb>& unit = projectile->GetTarget().quorb;
    // A projectile that never had a target is spared; only one whose target has gone is destroyed.
    if (unit.WasSet() && !unit) projectile->Destroy();
}

void DestroyProjectileIfTowerDestroyed::Process(int) {
    // Applies to what a tower shot and whose tower is gone; projectiles from other shooters stay.
    if (!projectile->shooter.WasTower() || projectile->EmittedBy()) return;
    auto* trap = projectile->entity->GetBehavior<EatQuorb>();
    // A trap with cash in it pays out instead of being destroyed with its contents. The test runs
    // again on later ticks, so a trap left over without cash goes then.
    if (trap && trap->HasCash()) trap->EmitCash();
    else projectile->Destroy();
}

void SavedProjectile::SetDataToSave(MetaData& data) { data["saveId"] = std::string(Definition().saveId.View()); }

// ---- pierce and hits ------------------------------------------------------------------------------------------------

void RefreshPierce::OnInitialise() { lastRefresh_ = Sim().time.elapsed; }

// The definition's pierce, whatever its cap.
void RefreshPierce::Process(int elapsed) {
    if (elapsed - lastRefresh_ < Definition().intervalFrames) return;
    lastRefresh_ = elapsed;
    // Sets the pierce, and does not add to it: 3 left of 10 becomes 10, not 13.
    projectile->pierce = projectile->Definition().pierce;
}

void RefreshPierce::State(MatchState& state) { state.Add("lastRefresh", lastRefresh_); }

void ClearHitQuorbs::OnInitialise() { lastClear_ = Sim().time.elapsed; }

void ClearHitQuorbs::Process(int elapsed) {
    if (elapsed - lastClear_ < Definition().intervalFrames) return;
    lastClear_ = elapsed;
    // Shots that share this list forget their hits as well, and may hit the same units again.
    projectile->collidedWith.ClearForAll();
}

void ClearHitQuorbs::State(MatchState& state) { state.Add("lastClear", lastClear_); }

void ClearHitQuorbsWhenNoLongerColliding::Collide(Quorb& unit) {
    // After the first pass in Process this is the same list as the projectile's, so the unit may
    // be in it already.
    if (!collidedWith_.Contains(unit.layerId)) collidedWith_.Add(unit.layerId);
}

void ClearHitQuorbsWhenNoLongerColliding::Process(int elapsed) {
    // With nothing hit there is nothing to forget, and the search for units is saved. The interval
    // is not restarted then, so the next hit may be looked at without a wait.
    if (elapsed - lastClear_ < Definition().intervalFrames || projectile->collidedWith.IsEmpty()) return;
    lastClear_ = elapsed;
    const ScratchList<int> touching, kept;
    const Vector3& at = projectile->Position();
    for (const Quorb& unit :
         Sim().collisionChecker->GetInRange<Quorb>(at.x, at.y, projectile->Radius(), Constants::rozuRadius))
        touching->Add(unit.layerId);
    // Of the hits 4, 7 and 9, with only 7 still in range, 7 is kept; 4 and 9 may be hit again once
    // they come back.
    for (int i = 0; i < collidedWith_.Count(); ++i)
        if (touching->Contains(collidedWith_[i])) kept->Add(collidedWith_[i]);

    // The order matters. The survivors are already copied, since Renew may empty the storage. The
    // projectile lets go first, without clearing what other shots still use, and this behavior can
    // then reuse its own storage before both share it again.
    projectile->collidedWith.Renew();
    collidedWith_.Renew();
    for (int layerId : *kept) collidedWith_.Add(layerId);
    projectile->collidedWith.Share(collidedWith_);
}

// If the projectile still holds the list, this only lets go of it and leaves its contents alone.
void ClearHitQuorbsWhenNoLongerColliding::OnDestroy() { collidedWith_.Renew(); }

void ClearHitQuorbsWhenNoLongerColliding::State(MatchState& state) { state.Add("lastClear", lastClear_); }

bool CollideExtraPierceReduction::IsTooMuch(const Quorb& unit) const {
    // The 1 stands for the hit itself: with an extra amount of 3, a tagged unit needs a pierce of
    // 4, and 3.5 is too little.
    return projectile->pierce < static_cast<float>(Definition().extraAmount + 1) &&
           unit.quorbModel->HasTag(Definition().quorbTag);
}

void CollideExtraPierceReduction::Collide(Quorb& unit) {
    // Takes only the extra part and has no floor, so a refusal for lack of pierce has to come
    // before, from IgnoreInsufficientPierce.
    if (unit.quorbModel->HasTag(Definition().quorbTag))
        projectile->pierce -= static_cast<float>(Definition().extraAmount);
}

bool IgnoreInsufficientPierce::FilterCollision(Quorb& unit) {
    // One cost that is too high is enough to refuse the unit, though each is checked by itself and
    // they are not added up.
    return projectile->pierce >= 1 && !entity->ForEachBehaviorInDependants<CollideExtraPierceReduction>(
                                          [&](auto& cost) { return cost.IsTooMuch(unit); });
}

bool CollideOnlyWithTarget::FilterCollision(Quorb& unit) {
    // Without a valid target the projectile hits nothing at all.
    return projectile->GetTarget().IsValid() && projectile->GetTarget().quorb.Get() == &unit;
}

void ProjectileFilter::CreateFilters() {
    for (FilterModel* definition : Definition().filters) {
        const SimClass* runner = SimClass::ThatRuns(definition->Class());
        // A definition that no class runs is passed over and so restricts nothing.
        if (!runner) continue;
        auto& filter = static_cast<Filter&>(Factory().Create(*runner, this));
        filter.Initialise(*entity, definition);
        filter.Attatched();
        filters.Add(&filter);
    }
}

void ProjectileFilter::OnUpdatedModel() {
    // The filters were built from the old definitions. They must leave both the dependants and the
    // list, or FilterCollision would go on asking destroyed ones.
    for (Filter* filter : filters) {
        filter->Destroy();
        RemoveDependant(*filter);
    }
    filters.Clear();
    CreateFilters();
}

bool ProjectileFilter::FilterCollision(Quorb& unit) {
    // One refusal is enough. A paused filter lets everything through, and so does an empty list.
    return AllOf(filters, [&](Filter& filter) { return filter.IsPaused() || filter.FilterQuorb(unit, projectile); });
}

bool ProjectileFilter::OnlyHitRozu() {
    // One filter suffices for this and the next two answers: as all filters must agree to a hit,
    // the restriction of one binds the whole projectile.
    return AnyOf(filters, [](Filter& filter) { return filter.OnlyTargetsRozu(); });
}
bool ProjectileFilter::CantHitRozu() {
    return AnyOf(filters, [](Filter& filter) { return filter.CantTargetRozu(); });
}
bool ProjectileFilter::CantHitCamo() {
    return AnyOf(filters, [](Filter& filter) { return filter.CantTargetCamo(); });
}

bool FilterFractionOfQuorbType::FilterCollision(Quorb& unit) {
    if (!unit.quorbModel->HasTag(Definition().quorb)) return true;
    // Asking changes the counters, so a second question about the same unit counts as another
    // unit. Units without the tag pass uncounted.
    ++collidedQuorbsOfTypeCount_;
    // Lets every other tagged unit through, beginning with the first: 0.5 > 0 passes, 1 > 1 does
    // not, 1.5 > 1 passes, 2 > 2 does not.
    const bool passes = static_cast<float>(collidedQuorbsOfTypeCount_) * 0.5f > static_cast<float>(affectedQuorbCount_);
    affectedQuorbCount_ += passes;
    return passes;
}

void FilterFractionOfQuorbType::State(MatchState& state) {
    state.Add("collidedQuorbsOfTypeCount", collidedQuorbsOfTypeCount_);
    state.Add("affectedQuorbCount", affectedQuorbCount_);
}

}  // namespace simulation
