// What this peer alone takes out of a match, or marks in it. None of it is anything that peers must agree on.
#include "bridge/VistaToSimulation.h"
#include "bridge/handles/MapInteractable.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/show/AudioManager.h"
#include "simulation/show/CoopManager.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Removeable.h"

namespace bridge {

namespace {

// Refills a list that the caller owns and returns a view of it, first the objects of the
// simulation, then the local ones. The view holds until the next call with the same list, which
// clears and rewrites it.
template <class Shown>
std::span<Shown* const> CollectShown(FactoryFactory& factory, std::vector<Shown*>& list) {
    list.clear();
    for (Shown& shown : factory.GetUncast<Shown>()) list.push_back(&shown);
    for (Shown& shown : factory.GetLocal<Shown>()) list.push_back(&shown);
    return list;
}

}  // namespace

// ---- pictures and sounds --------------------------------------------------------------------------------------------

std::span<DisplayBehavior* const> VistaToSimulation::GetDisplayList() { return CollectShown(Sim().factory, displays_); }

std::span<TextDisplayBehavior* const> VistaToSimulation::GetTextDisplayList() {
    return CollectShown(Sim().factory, textDisplays_);
}

// Moves the effects out of the simulation, so each is delivered once. If three are waiting, this
// call returns three and leaves the simulation with none; a second call straight after returns an
// empty list. The reference is overwritten by the next call, so one reader has to handle them all.
const std::vector<ThrowawayEffect>& VistaToSimulation::GetThrowawayEffects() {
    vistaEffects_.clear();
    vistaEffects_.swap(Sim().throwawayEffects);
    return vistaEffects_;
}

// Reading leaves the tasks where they are, unlike the effects above. The reader calls
// ClearAudioTasks after playing them, and must not use the span after that.
std::span<const AudioTask> VistaToSimulation::GetAudioTasks() const { return GetSim().audioManager->audioTasks; }
void VistaToSimulation::ClearAudioTasks() { Sim().audioManager->ClearAudioTasks(); }

// ---- overlays -------------------------------------------------------------------------------------------------------

std::vector<Mesh> VistaToSimulation::GetRangeMeshes(const TowerToSimulation& tower) const {
    const Tower* placed = tower.GetSimTower();
    // A handle can outlast its tower, and an owner can lack an input. Both cases give no meshes.
    return placed && InputExists(placed->owner) ? GetSim().GetRangeMeshes(*placed) : std::vector<Mesh>();
}

// Null when the player has no input.
const CoopPlacementMesh* VistaToSimulation::GetCoopPlacementArea(int playerId) const {
    return InputExists(playerId) ? GetSim().GetInputManager(playerId).coopMesh : nullptr;
}

const CoopPlacementMesh* VistaToSimulation::GetYourCoopPlacementArea(int playerId) const {
    return InputExists(playerId) ? GetSim().GetInputManager(playerId).coopMeshYours : nullptr;
}

std::vector<WhiteLineInfo> VistaToSimulation::GetCoopWhitelines() const {
    return GetSim().coopManager->GetCoopWhitelines();
}

std::vector<AreaIndicator> VistaToSimulation::GetCoopPlayerIndicators() const { return {}; }

// The object stays null for no selection and for kinds other than these two, and that null is
// passed on too, so the simulation also hears when a selection ends. Casting a null pointer is
// fine here and just yields null.
void VistaToSimulation::SelectionChanged(const Selectable* selected) {
    SelectableObject* object = nullptr;
    if (const auto* tower = dynamic_cast<const TowerToSimulation*>(selected)) object = tower->tower_.Get<Tower>();
    if (const auto* obstacle = dynamic_cast<const RemovableToSimulation*>(selected))
        object = const_cast<Removeable*>(obstacle->GetSimRemovable());
    Sim().SelectionChanged(object);
}

// ---- for the profile ------------------------------------------------------------------------------------------------

Xp VistaToSimulation::DrainXp(int inputId) {
    // An unknown player yields a default value and the simulation is left untouched.
    return InputExists(Resolve(inputId)) ? Sim().DrainXp(Resolve(inputId)) : Xp();
}

RivazozuzOzuDuzo VistaToSimulation::GetAnalyticsProfileInfoChange() {
    return Sim().analyticsTrackerSimManager->AnalyticsTracker().GetProfileInfoChange();
}

void VistaToSimulation::UpdateEndOfGameAnalytics() { Sim().UpdateEndOfGameAnalytics(); }

}  // namespace bridge
