/*
 * Runs things on the map that a player can pay to switch on for a while. A MapGizmo holds
 * behaviours, answers for them as a group and passes activation and remaining time on to the
 * vistas of its definition. A WorkshopMachine takes the cash, counts its uses and runs until a
 * fixed frame of the round time, when Process switches it off. What being on means is left to
 * Switch: the power core swaps tracks, the reverse motor changes the speed for the whole map.
 */
#include "simulation/track/MapGizmos.h"

#include "simulation/match/Cash.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"
#include "util/Constants.h"

namespace simulation {

SIMULATION_CLASS(MapGizmo)
SIMULATION_CLASS(MapGizmoBehavior)
SIMULATION_CLASS(WorkshopMachine)
SIMULATION_CLASS(WorkshopPowerCore)
SIMULATION_CLASS(WorkshopReverseMotor)

void MapGizmo::OnInitialise() {
    for (MapGizmoBehaviorModel* definition : Definition().behaviors) {
        auto* behavior = static_cast<MapGizmoBehavior*>(entity->AddBehaviorFromModel(*definition));
        if (!behavior) continue;
        behaviors.Add(behavior);
        // Passes a behaviour's change on through the gizmo, so that a listener need not know the
        // single behaviours.
        behavior->DisplayChangedAction.Add<&MapGizmo::DisplayChanged>(this);
    }
    OnMapStart();
}

GizmoMessage MapGizmo::GetDisplayMessage() const {
    for (const MapGizmoBehavior* behavior : behaviors) {
        // The first behaviour with a text wins; the messages of later ones are not shown.
        if (const GizmoMessage message = behavior->GetDisplayMessage(); message.textKey) return message;
    }
    return {};
}

int MapGizmo::GetActivateCost() const {
    for (const MapGizmoBehavior* behavior : behaviors)
        if (const int cost = behavior->GetActivateCost(); cost > 0) return cost;
    return 0;
}

bool MapGizmo::IsDisabled() const {
    // One disabled behaviour disables the whole gizmo, whereas interaction needs the consent of
    // all.
    return AnyOf(behaviors, [](const MapGizmoBehavior& behavior) { return behavior.IsDisabled(); });
}
bool MapGizmo::IsInteractable() const {
    return AllOf(behaviors, [](const MapGizmoBehavior& behavior) { return behavior.IsInteractable(); });
}
void MapGizmo::OnInteract(int playerIndex) {
    // Nothing is checked here. Each behaviour decides for itself whether it accepts and takes its
    // own payment.
    ForEach(behaviors, [playerIndex](MapGizmoBehavior& behavior) { behavior.OnInteract(playerIndex); });
}

void MapGizmo::OnMapStart() const {
    for (MapGizmoVistaBehavior* vista : Definition().vistaBehaviors) vista->OnMapStart();
}
void MapGizmo::OnActivate() const {
    for (MapGizmoVistaBehavior* vista : Definition().vistaBehaviors) vista->OnActivate();
}
void MapGizmo::OnDeactivate() const {
    for (MapGizmoVistaBehavior* vista : Definition().vistaBehaviors) vista->OnDeactivate();
}
void MapGizmo::OnUpdateTimeDisplay(int seconds) const {
    for (MapGizmoVistaBehavior* vista : Definition().vistaBehaviors)
        vista->OnUpdateTimeDisplay(static_cast<float>(seconds));
}

std::vector<MapGizmoBehaviorSaveData> MapGizmo::GetSaveData() const {
    std::vector<MapGizmoBehaviorSaveData> save;
    for (const MapGizmoBehavior* behavior : behaviors)
        if (const auto own = behavior->GetSaveData()) save.push_back(*own);
    return save;
}

void MapGizmo::LoadSaveData(const std::vector<MapGizmoBehaviorSaveData>& data) {
    for (const MapGizmoBehaviorSaveData& own : data) {
        // Matched by name and not by position, so the order may differ from that of the save. Data
        // without a matching behaviour is dropped.
        for (MapGizmoBehavior* behavior : behaviors)
            if (behavior->model->name == own.name) behavior->LoadSaveData(own);
    }
}

void MapGizmoBehavior::OnInitialise() { gizmo = entity->GetBehavior<MapGizmo>(); }

// ---- the workshop ---------------------------------------------------------------------------------------------------

int WorkshopMachine::FramesLeft() const { return activatedUntilFrame - Sim().roundTime.elapsed; }

int WorkshopMachine::GetActivateCost() const {
    if (timesActivated == 0) return terms_.firstUseCost;
    // Whole tiers only, and no tiers at all when their length is 0, which also avoids a division
    // by zero. With 20 rounds per tier, round 45 is in tier 2. After two uses at 100 each and with
    // a round cost of 50, the price is 100 * 2 + 50 * 3 = 350.
    const int tier = terms_.roundsPerCostTier == 0 ? 0 : Sim().map->spawner->CurrentRound() / terms_.roundsPerCostTier;
    return terms_.costPerTimesUsed * timesActivated + terms_.roundCost * (tier + 1);
}

GizmoMessage WorkshopMachine::GetDisplayMessage() const {
    if (!isActive) return {terms_.offer, GetActivateCost()};
    // Rounded up, so that a started second still counts; without the cast the division would drop
    // the fraction first.
    return {"Machine Time Remaining", CeilToInt(static_cast<float>(FramesLeft()) / Constants::framesPerSecond)};
}

void WorkshopMachine::OnInteract(int playerIndex) {
    // Taken before the count goes up, since the price depends on it.
    const int cost = GetActivateCost();
    if (isActive || Sim().GetCash(playerIndex) < cost) return;
    Sim().RemoveCash(cost, CashType::Normal, playerIndex, CashSource::Normal);
    ++timesActivated;
    Activate(Sim().roundTime.elapsed + durationFrames);
}

void WorkshopMachine::Activate(int untilFrame) {
    isActive = true;
    Switch(true);
    // Must be set before the displays are updated, because they show FramesLeft. LoadSaveData
    // comes through here too, so payment and counting stay in OnInteract.
    activatedUntilFrame = untilFrame;
    UpdateTimeDisplays();
    gizmo->OnActivate();
}

void WorkshopMachine::DeActivate() {
    // Cleared before the displays are updated, so that GetDisplayMessage returns the offer for the
    // next use.
    isActive = false;
    Switch(false);
    UpdateTimeDisplays();
    gizmo->OnDeactivate();
}

void WorkshopMachine::Process(int) {
    if (!isActive) return;
    // Updates the displays once per second, when a whole number of seconds is left.
    if (FramesLeft() % Constants::framesPerSecond == 0) UpdateTimeDisplays();
    // Also catches a time that has gone past the end, not just an exact 0.
    if (FramesLeft() <= 0) DeActivate();
}

void WorkshopMachine::UpdateTimeDisplays() {
    DisplayChangedAction.Raise();
    gizmo->OnUpdateTimeDisplay(FramesLeft() / Constants::framesPerSecond);
}

std::optional<MapGizmoBehaviorSaveData> WorkshopMachine::GetSaveData() const {
    // The end is saved as a frame of the round time, not as a remaining duration.
    return MapGizmoBehaviorSaveData{model->name, timesActivated, activatedUntilFrame};
}

void WorkshopMachine::LoadSaveData(const MapGizmoBehaviorSaveData& data) {
    timesActivated = data.int1;
    activatedUntilFrame = data.int2;
    // Needs the round time to be restored first. A machine still running is activated anew, which
    // calls Switch again; one whose time is up stays off.
    if (FramesLeft() > 0) Activate(data.int2);
}

void WorkshopMachine::State(MatchState& state) {
    state.Add("timesActivated", timesActivated);
    state.Add("isActive", isActive);
    state.Add("activatedUntilFrame", activatedUntilFrame);
}

void WorkshopPowerCore::Switch(bool isOn) {
    for (const Text path : Definition().normalPathNames) Sim().map->ChangePathActiveness(path, !isOn);
    for (const Text path : Definition().extendedPathNames) Sim().map->ChangePathActiveness(path, isOn);
    // Once after both lists, so that normal and extended tracks change over together.
    Sim().map->UpdateActivePaths();
}

void WorkshopReverseMotor::Switch(bool isOn) {
    float& speed = Sim().map->mapWideQuorbSpeed;
    // Remembers the speed in force: if it was 1 and 0.5 is set, switching off brings back 1.
    // Switching on twice in a row would overwrite it with the set speed; OnInteract prevents that
    // by refusing while active.
    if (isOn) mapQuorbSpeedBefore = std::exchange(speed, Definition().globalMapSpeedSet);
    else speed = mapQuorbSpeedBefore;
}

void WorkshopReverseMotor::State(MatchState& state) { state.Add("mapQuorbSpeedBefore", mapQuorbSpeedBefore); }

}  // namespace simulation
