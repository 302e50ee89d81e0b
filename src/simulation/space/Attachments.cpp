/*
 * Ties an entity to something else: some behaviours copy a transform on every Process, others end
 * when their time is up or the thing they watch goes. Followers leave the entity as it is while
 * they have no target. Watchers attach to events of the other object and detach in OnDestroy,
 * which also takes their whole entity along. So destroying just the watcher is enough to remove
 * the entity.
 */
#include "simulation/space/Attachments.h"

#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"

namespace simulation {

SIMULATION_CLASS(TransformFollower)
SIMULATION_CLASS(FollowTransform)
SIMULATION_CLASS(FollowTransformPosition)
SIMULATION_CLASS(FollowTransformRotation)
SIMULATION_CLASS(AgeingDestroy)
SIMULATION_CLASS(DestroyOnTransformDestroy)
SIMULATION_CLASS(DestroyOnTowerSold)

void FollowTransform::Process(int) {
    const TransformBehavior* followed = followed_.Get();
    if (!followed || !entityTransform_) return;
    // Takes over the other transform first and then shifts the result by the offset, so the order
    // matters.
    entityTransform_->Set(*followed);
    entityTransform_->SetPosition(entityTransform_->Position() + Definition().offset);
}

// Target and offset are kept here, and Process reads only these; a changed definition has no
// effect until this runs again.
void FollowTransformPosition::OnUpdatedModel() {
    Follow(Live<TransformBehavior>(Definition().transform));
    offset_ = Definition().offset;
}

void FollowTransformPosition::Process(int) {
    if (const TransformBehavior* followed = followed_.Get(); followed && entityTransform_)
        entityTransform_->SetPosition(followed->Position() + offset_);
}

void FollowTransformRotation::OnUpdatedModel() {
    Follow(Live<TransformBehavior>(Definition().transform));
    rotationOffset_ = Definition().rotationOffset;
}

void FollowTransformRotation::Process(int) {
    // Computed from the target each time, so the offset does not add up over the ticks.
    if (const TransformBehavior* followed = followed_.Get(); followed && entityTransform_)
        entityTransform_->rotation = followed->rotation + rotationOffset_;
}

void AgeingDestroy::EndAfter(int ticks, bool useRoundTime) {
    // Has to be set before Now, which picks its clock by it; otherwise the start would be taken
    // from the wrong one.
    useRoundTime_ = useRoundTime;
    createdAt_ = Now();
    lifespan_ = ticks;
}

int AgeingDestroy::Now() const { return useRoundTime_ ? Sim().roundTime.elapsed : Sim().time.elapsed; }

void AgeingDestroy::Process(int) {
    // Created at 100 with a lifespan of 60, it ends at the first Process where the clock shows 160
    // or more. A lifespan of 0 ends at the next Process.
    if (Now() - createdAt_ >= lifespan_) Destroy();
}

void AgeingDestroy::State(MatchState& state) {
    state.Add("createdAt", createdAt_);
    state.Add("lifespan", lifespan_);
    // Belongs with the start time, which means nothing without knowing its clock.
    state.Add("useRoundTime", useRoundTime_);
}

void DestroyOnTransformDestroy::OnInitialise() {
    // Without a definition nothing is watched until Watch is called directly.
    if (!model) return;
    if (auto* other = Live<RootBehavior>(Definition().transform)) Watch(*other);
    else Destroy();
}

void DestroyOnTransformDestroy::Watch(RootBehavior& other) {
    // Returns before `other_` is set, so OnDestroy has no handler to remove.
    if (other.IsDestroyed()) return Destroy();
    other_ = &other;
    other.OnDestroyEvent().Add<&DestroyOnTransformDestroy::OtherDestroyed>(this);
}

void DestroyOnTransformDestroy::OnDestroy() {
    if (RootBehavior* other = other_.Get())
        other->OnDestroyEvent().Remove<&DestroyOnTransformDestroy::OtherDestroyed>(this);
    entity->Destroy();
}

void DestroyOnTowerSold::OnInitialise() {
    if (!model) return;
    if (auto* tower = Live<Tower>(Definition().tower)) Watch(*tower);
    else Destroy();
}

// Attaches to two events, the tower's end and its upgrade; OnDestroy must detach from both.
void DestroyOnTowerSold::Watch(Tower& tower) {
    if (tower.IsDestroyed()) return Destroy();
    tower_ = &tower;
    tower.OnDestroyEvent().Add<&DestroyOnTowerSold::TowerDestroyed>(this);
    tower.onUpgraded.Add<&DestroyOnTowerSold::TowerUpgraded>(this);
}

void DestroyOnTowerSold::OnDestroy() {
    if (Tower* tower = tower_.Get()) {
        tower->OnDestroyEvent().Remove<&DestroyOnTowerSold::TowerDestroyed>(this);
        tower->onUpgraded.Remove<&DestroyOnTowerSold::TowerUpgraded>(this);
    }
    entity->Destroy();
}

void TransformFollower::State(MatchState& state) { state.Add("followed", followed_); }

}  // namespace simulation
