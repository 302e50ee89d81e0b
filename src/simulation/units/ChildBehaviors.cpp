/*
 * Splits a popped unit into its children and lets units win layers back over time. CreatedChildren
 * works from the DamageResult that Quorb::Degrade has filled: the popped unit takes the first
 * state itself, and CreateChild makes a new entity for each further one. Grow counts down in
 * Process and then moves its unit to the definition named by growTo_. Its ceiling and base ids
 * pass from parent to child in CreatedChildren, so a whole family stops at the same layer.
 * GrowBlock keeps a pause on Grow for as long as it is attached.
 */
#include "simulation/units/ChildBehaviors.h"

#include <fmt/core.h>

#include "models/game/GameModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "util/Numbers.h"

namespace simulation {

SIMULATION_CLASS(SpawnChildren)
SIMULATION_CLASS(SetGrowToOnChildren)
SIMULATION_CLASS(Grow)
SIMULATION_CLASS(GrowBlock)
SIMULATION_CLASS(ChangeGrowType)

// ---- children -------------------------------------------------------------------------------------------------------

void SpawnChildren::CreatedChildren(const DamageResult& result, SizedList<Quorb*>& children, bool blockSpawnChildren) {
    static constexpr float kDistanceAcrossChildren = 26.7f, kMinDistanceBetweenChildren = 8.6f;
    const int count = result.NumOfStates();
    // No states are left after the last layer. The list stays empty, and Degrade takes that as the
    // end of the unit.
    if (count == 0) return;

    // Kept in a local variable: this behaviour may end when the unit becomes its child.
    Quorb& parent = *quorb;
    // Asked before UpdateRootModel, which lowers lowestLayerNumber along with the layer. A unit at
    // 3 that has been at 2 has grown back; once it is popped to 2 the comparison would no longer
    // show it.
    const bool hasGrownBack = parent.quorbModel->layerNumber > parent.lowestLayerNumber;
    if (parent.quorbModel->isRozu) parent.RemoveNonRoundMutators();
    parent.DepleteMutatorsForNumLayers(result.changeInLayers);

    const Vector3 position = parent.Position();
    const float distance = parent.distanceTraveled;
    // Up to three children stay 8.6 apart, as 26.7 / 3 = 8.9 is more than that. Four get 26.7 / 4
    // = 6.675, so a large group closes up and does not trail further back.
    const float spacing = Min(kDistanceAcrossChildren / static_cast<float>(count), kMinDistanceBetweenChildren);
    const Handle<Grow> grow(parent.quorbModel->isGrow ? parent.entity->GetBehavior<Grow>() : nullptr);

    // With blockSpawnChildren the popped unit still becomes the first state, but nothing new is
    // made.
    for (int i = 0; i < (blockSpawnChildren ? 1 : count); ++i) {
        QuorbModel& type = *result.stateInfoPool[i].quorbModel;
        const float rotation = type.isRozu ? parent.Rotation() : 180;
        Quorb* child = &parent;
        if (i == 0) {
            parent.UpdateRootModel(type);
            parent.SetRotation(rotation);
        } else {
            child =
                &CreateChild(parent, type, Max(distance - spacing * static_cast<float>(i), 0.0f), position, rotation);
            if (hasGrownBack) child->lowestLayerNumber = 0;  // what it is made of has been paid for
        }
        if (grow.Raw() && parent.quorbModel->isGrow) {
            if (auto* itsGrow = child->entity->GetBehavior<Grow>()) {
                itsGrow->growCeilingLayerNumber = grow->growCeilingLayerNumber;
                itsGrow->growToChildBaseId = grow->growToChildBaseId;
                itsGrow->growToParentBaseId = grow->growToParentBaseId;
            }
        }
        child->SetHealth(static_cast<float>(result.stateInfoPool[i].health));
        children.Add(child);
    }
    // Comes after the loop: the new units have copied the lineage with the parent's old ids, and
    // the id given here belongs to the parent alone.
    parent.UpdateLayerId();
}

Quorb& SpawnChildren::CreateChild(Quorb& parent, QuorbModel& type, float distance, Vector3 position, float rotation) {
    auto& transform = parent.Factory().CreateEntityWithBehavior<TransformBehavior>();
    transform.SetPosition(position);
    transform.rotation = rotation;
    Quorb& child = *static_cast<Quorb*>(transform.entity->AddBehaviorFromModel(type));
    parent.Sim().lineages.MakeRoom(child.lineage, parent.lineage.Count());
    child.lineage.AddRange(parent.lineage);
    child.spawnRound = parent.spawnRound;
    child.nearestToLeak = parent.nearestToLeak;
    child.ticksHeldBack = parent.ticksHeldBack;
    if (parent.path) {
        child.Enter(*parent.path, *parent.spawnPath, distance);
        // While the parent is off its track the child stays at the position it was given, beside
        // it, though its distance is already set.
        if (parent.offTrackCount <= 0)
            child.SetPosition(child.path->DistanceToPointInfoQuorb(child.distanceTraveled, *child.quorbModel).point);
    }
    // Last, so that behaviours which come with the mutators find path and distance in place;
    // MoveWithWind, for one, does nothing without a path.
    child.CopyMutatorsFromQuorb(parent);
    return child;
}

// ---- growing --------------------------------------------------------------------------------------------------------

void Grow::ResetTimeUntilGrow() { timeTillGrow_ = SecondsToTicks(Definition().rate); }

// A new definition may grow into something else, so the target is looked up again at the next
// Process, and the wait starts over.
void Grow::OnUpdatedModel() {
    ResetTimeUntilGrow();
    isReady_ = false;
    growTo_ = nullptr;
}

// A hit above the ceiling, or at it, starts the wait anew; below it the unit goes on growing.
void Grow::PreDegrade(DamageResult&, bool, Tower*) {
    if (quorb->quorbModel->layerNumber >= growCeilingLayerNumber) ResetTimeUntilGrow();
}

void Grow::Process(int) {
    if (!isReady_) FindWhatToGrowTo();
    if (--timeTillGrow_ <= 0) Regenerate();
}

// Runs at the first Process and not at creation, because CreatedChildren fills in the ceiling and
// base ids after the behaviour exists. A ceiling still at 0 then becomes the unit's present layer.
void Grow::FindWhatToGrowTo() {
    isReady_ = true;
    if (growCeilingLayerNumber == 0) growCeilingLayerNumber = quorb->quorbModel->layerNumber;
    growTo_ = Definition().growToId;
    if (!growToChildBaseId) {
        if (const auto* set = entity->GetBehavior<SetGrowToOnChildren>()) {
            growToChildBaseId = set->Definition().quorbBaseId;
            growToParentBaseId = set->Definition().growToBaseId;
        }
    } else if (const QuorbModel* target = Sim().model->quorbsByName.Find(growTo_);
               target && quorb->quorbModel->name.Contains(growToChildBaseId)) {
        const std::string_view usual = target->baseId;
        std::string name(growTo_.View());
        // Swaps the base name inside the target's name: with a usual base of "Blue" and a parent
        // base of "Pink", "BlueGrow" becomes "PinkGrow". The search goes on behind the inserted
        // text, so a replacement that contains the usual name is not replaced again. An empty base
        // name would match everywhere and is skipped.
        for (std::size_t at = 0; !usual.empty() && (at = name.find(usual, at)) != std::string::npos;
             at += growToParentBaseId.Size()) {
            name.replace(at, usual.size(), growToParentBaseId.View());
        }
        growTo_ = name;
    }
}

void Grow::Regenerate() {
    // The wait restarts before the checks, so a unit at its ceiling or without a target tries
    // again only after another full interval.
    ResetTimeUntilGrow();
    if (quorb->quorbModel->layerNumber >= growCeilingLayerNumber || growTo_.IsNullOrEmpty()) return;
    QuorbModel* type = Sim().model->quorbsByName.Find(growTo_);
    if (!type) return Sim().logOnce.Error(fmt::format("no unit {} to grow to", growTo_.View()));
    Quorb& unit = *quorb;  // which may put this behaviour away
    unit.UpdateRootModel(*type);
    // The definition change carries over the share of health left; a regained layer starts full
    // instead.
    unit.ResetHealth();
}

void Grow::State(MatchState& state) {
    state.Add("timeTillGrow", timeTillGrow_);
    state.Add("ceiling", growCeilingLayerNumber);
    state.Add("growTo", growTo_);
    state.Add("isReady", isReady_);
    if (!growToChildBaseId) return;
    state.Add("growToChildBaseId", growToChildBaseId);
    state.Add("growToParentBaseId", growToParentBaseId);
}

void GrowBlock::OnAttatched() {
    // Without a Grow on the unit the hold stays empty.
    if (auto* grow = entity->GetBehavior<Grow>()) hold_ = PauseHold(*grow);
}

}  // namespace simulation
