/*
 * Lets a map change in the course of a match: a MapEvent builds triggers and actions from its
 * definition and runs the actions once enough triggers are satisfied. Triggers that listen
 * subscribe to the spawner or the map, and their flag hasTriggered is the state that the event
 * reads, resets and saves. Trigger serves what happens now, PostTrigger what has happened already,
 * and both end in Finish. SetSaveData has to come before AfterLoadCheck, which judges by the
 * restored flags.
 */
#include "simulation/track/MapEvents.h"

#include "models/game/GameModel.h"
#include "models/game/SaveData.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/track/Map.h"
#include "simulation/track/Removeable.h"
#include "simulation/units/Spawner.h"

namespace simulation {

SIMULATION_CLASS(MapEvent)
SIMULATION_CLASS(MapTrigger)
SIMULATION_CLASS(AfterRoundTrigger)
SIMULATION_CLASS(PreQuorbSpawnTrigger)
SIMULATION_CLASS(RemoveableSoldTrigger)
SIMULATION_CLASS(ReverseModeTrigger)
SIMULATION_CLASS(MapAction)
SIMULATION_CLASS(CreateAreaAction)
SIMULATION_CLASS(DestroyAreaAction)
SIMULATION_CLASS(PathActiveAction)
SIMULATION_CLASS(RemovableActiveAction)
SIMULATION_CLASS(SellRemoveableAction)

void MapEvent::OnInitialise() {
    for (MapTriggerModel* definition : Definition().triggers) {
        // A definition that yields no behaviour is skipped, so the list can be shorter than the
        // definition's.
        auto* trigger = static_cast<MapTrigger*>(entity->AddBehaviorFromModel(*definition));
        if (!trigger) continue;
        triggers.Add(trigger);
        trigger->Triggered.Add<&MapEvent::TriggerTriggered>(this);
    }
    for (MapActionModel* definition : Definition().actions) {
        if (auto* action = static_cast<MapAction*>(entity->AddBehaviorFromModel(*definition))) actions.Add(action);
    }
}

// In reverse mode an event may have happened from the start. Then it shows its end state, as in a restored match.
void MapEvent::Init() {
    for (MapTrigger* trigger : triggers) trigger->Init();
    // Without triggers IsTriggered returns allTriggersRequired, so an event that requires all of
    // none would count as happened. The check for an empty list keeps it from running here.
    if (Sim().model->reverseMode && !triggers.IsEmpty()) happenedAtStart_ = GotoEndStateIfTriggered();
}

bool MapEvent::IsTriggered() const {
    const bool all = Definition().allTriggersRequired;
    // Stops at the first trigger that settles the answer. If all are required, one unsatisfied
    // trigger gives false; if one is enough, one satisfied trigger gives true. With the flags
    // true, false the results are false and true.
    for (const MapTrigger* trigger : triggers)
        if (trigger->hasTriggered != all) return !all;
    return all;
}

void MapEvent::TriggerTriggered() {
    // Each trigger calls this when it fires, so an event that requires all of them passes here in
    // vain until the last one.
    if (IsTriggered()) Trigger();
}

void MapEvent::Trigger() {
    for (MapAction* action : actions) action->PerformAction();
    Definition().PerformActions();
    // Comes last because it clears the flags or stops the listening.
    Finish();
}

void MapEvent::AfterLoadCheck() {
    // An event that reached its end state in Init must not run its actions a second time.
    if (!happenedAtStart_) GotoEndStateIfTriggered();
}

bool MapEvent::GotoEndStateIfTriggered() {
    // This may set hasTriggered but raises nothing, so the event has to ask IsTriggered itself
    // afterwards.
    for (MapTrigger* trigger : triggers) trigger->AfterSetupTriggerCheck();
    if (!IsTriggered()) return false;
    PostTrigger();
    return true;
}

void MapEvent::PostTrigger() {
    for (MapAction* action : actions) action->GotoPostAction();
    Definition().GotoPostActions();
    Finish();
}

// The triggers of a one-time event stay satisfied, for the saved match to know.
void MapEvent::Finish() {
    for (MapTrigger* trigger : triggers) {
        if (Definition().oneTimeEvent) {
            trigger->Triggered.Remove<&MapEvent::TriggerTriggered>(this);
            trigger->DeInit();
        } else {
            // A repeatable event starts afresh: if it requires all triggers, each has to fire
            // again before the next run. The handlers stay in place for that.
            trigger->hasTriggered = false;
        }
    }
}

MapEventSaveData MapEvent::GetSaveData() const {
    MapEventSaveData save;
    for (const MapTrigger* trigger : triggers) save.triggerSaveData[trigger->SaveId()].bool1 = trigger->hasTriggered;
    return save;
}

void MapEvent::SetSaveData(const MapEventSaveData& save) {
    for (MapTrigger* trigger : triggers) {
        // Only the flag is set and Triggered is not raised, so no action runs here. A trigger that
        // the save does not know keeps its flag.
        if (const MapEventTriggerSaveData* own = save.triggerSaveData.Find(trigger->SaveId()))
            trigger->hasTriggered = own->bool1;
    }
}

// ---- triggers -------------------------------------------------------------------------------------------------------

void MapTrigger::JustTriggered() {
    // Must be set before the event is raised, since the handler reads it in IsTriggered.
    hasTriggered = true;
    Triggered.Raise();
}

void MapTrigger::State(MatchState& state) { state.Add("hasTriggered", hasTriggered); }

void AfterRoundTrigger::Init() {
    Sim().map->spawner->OnRoundEnd.Add<&AfterRoundTrigger::OnRoundEnd>(this);
    // The end of a round is not enough, as the round can also be set to a later one directly. With
    // 10 in the definition `round` is 9: the end of round 9 fires, and so does a change to round
    // 12, while a change to 9 does not.
    Sim().map->spawner->OnRoundChanged.Add<&AfterRoundTrigger::OnRoundChanged>(this);
}
// Runs from Finish for a one-time event and again from OnDestroy, so it has to bear handlers that
// are gone already.
void AfterRoundTrigger::DeInit() {
    Sim().map->spawner->OnRoundEnd.Remove<&AfterRoundTrigger::OnRoundEnd>(this);
    Sim().map->spawner->OnRoundChanged.Remove<&AfterRoundTrigger::OnRoundChanged>(this);
}
void AfterRoundTrigger::OnRoundEnd() {
    if (Sim().map->spawner->CurrentRound() == round) JustTriggered();
}
void AfterRoundTrigger::OnRoundChanged() {
    if (Sim().map->spawner->CurrentRound() > round) JustTriggered();
}

void PreQuorbSpawnTrigger::Init() {
    Sim().map->spawner->OnPreQuorbSpawn.Add<&PreQuorbSpawnTrigger::OnPreQuorbSpawn>(this);
}
void PreQuorbSpawnTrigger::DeInit() {
    Sim().map->spawner->OnPreQuorbSpawn.Remove<&PreQuorbSpawnTrigger::OnPreQuorbSpawn>(this);
}
void PreQuorbSpawnTrigger::OnPreQuorbSpawn(QuorbModel& quorbModel) {
    if (quorbModel.HasTag(Definition().quorbTag)) JustTriggered();
}

void RemoveableSoldTrigger::Init() { Sim().map->OnRemoveableSold.Add<&RemoveableSoldTrigger::OnRemoveableSold>(this); }
void RemoveableSoldTrigger::DeInit() {
    Sim().map->OnRemoveableSold.Remove<&RemoveableSoldTrigger::OnRemoveableSold>(this);
}
void RemoveableSoldTrigger::OnRemoveableSold(Removeable& removeable) {
    if (removeable.model->name == Definition().removableName) JustTriggered();
}

void ReverseModeTrigger::AfterSetupTriggerCheck() {
    // Sets the flag without JustTriggered, because GotoEndStateIfTriggered looks at the flags
    // right after this call.
    if (Sim().model->reverseMode) hasTriggered = true;
}

// ---- actions --------------------------------------------------------------------------------------------------------

static Area* FindArea(Simulation& sim, Text name) {
    // The areas are in the order in which they win, so of several with this name the winning one
    // is found.
    for (Area* area : sim.map->areas)
        if (area->model->name == name) return area;
    return nullptr;
}

static Removeable* FindRemoveable(Simulation& sim, Text name) {
    for (Removeable* removeable : sim.map->GetRemoveableObjects())
        if (removeable->model->name == name) return removeable;
    return nullptr;
}

void CreateAreaAction::PerformAction() { Sim().map->CreateAreaFromExistingModel(Definition().areaName); }

// In a restored match the area may be there already, since setting the round has run the event. A second one would be
// left when the first is removed.
void CreateAreaAction::GotoPostAction() {
    if (!FindArea(Sim(), Definition().areaName)) PerformAction();
}

void DestroyAreaAction::PerformAction() {
    Area* area = FindArea(Sim(), Definition().areaName);
    // An area that is gone already is no error, which lets the inherited GotoPostAction repeat
    // this in a restored match.
    if (!area) return;
    // No tower is exempt, and without force only those that cannot stay are sold.
    Sim().map->DestroyArea(*area, nullptr, false);
    // Who is left may stand on ice now, or no longer.
    for (Tower& tower : Factory().GetUncast<Tower>()) Sim().map->OnTowerMoved(tower);
}

void PathActiveAction::PerformAction() {
    Sim().map->ChangePathActiveness(Definition().pathName, Definition().setActiveToo);
    // The change of the path before this has no effect until the active paths are updated.
    Sim().map->UpdateActivePaths();
}

void RemovableActiveAction::PerformAction() {
    if (Removeable* removeable = FindRemoveable(Sim(), Definition().removeableName))
        removeable->isActive = Definition().setActiveToo;
}

void SellRemoveableAction::PerformAction() {
    // The cost is ignored, so a lack of cash cannot stop the event. If no removeable of that name
    // is found, nothing happens.
    if (Removeable* removeable = FindRemoveable(Sim(), Definition().removeableName))
        Sim().map->SellRemoveable(*removeable, true, -10);
}

}  // namespace simulation
