/*
 * Lets the map's machines and obstacles be shown and used as buttons. Both kinds hold a link,
 * check it on each call and send the player's confirmation through the bridge, which carries it
 * out. A machine's text is asked for afresh each time, while an obstacle's is built once with its
 * handle. The update action is tied to the match's events by connections stored in the handle.
 */
#include "bridge/handles/MapInteractable.h"

#include "bridge/VistaToSimulation.h"
#include "simulation/track/MapGizmos.h"
#include "simulation/track/Removeable.h"
#include "util/TextFormat.h"

namespace bridge {

// The bare number where nobody has texts.
static std::string ButtonText(const VistaToSimulation& bridge, Text key, int value) {
    const auto& formatText = bridge.Setup().formatText;
    return formatText ? formatText(key, ToGrouped(value)) : ToGrouped(value);
}

// ---- machines -------------------------------------------------------------------------------------------------------

MapGizmoToSimulation::MapGizmoToSimulation(Link gizmo)
    : gizmo_(std::move(gizmo)), position_(GetSimGizmo()->Definition().position) {}

// Null once the machine is gone, which the callers here have to check; only the constructor, which
// needs a live link, does not.
const MapGizmo* MapGizmoToSimulation::GetSimGizmo() const { return gizmo_.Get<MapGizmo>(); }

bool MapGizmoToSimulation::IsDisabled() const {
    const MapGizmo* gizmo = GetSimGizmo();
    return !gizmo || gizmo->IsDisabled();
}

bool MapGizmoToSimulation::IsConfirmable() const {
    const MapGizmo* gizmo = GetSimGizmo();
    // The null check has to come first, since the bridge is used without one. Cash equal to the
    // cost is enough: with a cost of 500, 500 passes and 499 does not. GetCash without an argument
    // means the local player's.
    return gizmo && gizmo_.Bridge()->GetCash() >= gizmo->GetActivateCost() && gizmo->IsInteractable();
}

void MapGizmoToSimulation::OnButtonConfirm() const {
    if (VistaToSimulation* bridge = gizmo_.Bridge()) bridge->OnInteractWithGizmo(gizmo_.Id());
}

std::string MapGizmoToSimulation::GetButtonText() const {
    const MapGizmo* gizmo = GetSimGizmo();
    const GizmoMessage message = gizmo ? gizmo->GetDisplayMessage() : GizmoMessage();
    // No key means no text, for a machine that has nothing to say as for one that is gone.
    return message.textKey ? ButtonText(*gizmo_.Bridge(), message.textKey, message.value) : std::string();
}

void MapGizmoToSimulation::AttachUpdateTextAction(Delegate<void()> action) {
    MapGizmo* gizmo = gizmo_.Get<MapGizmo>();
    if (!gizmo) return;
    // Two sources, because the text follows the machine while IsConfirmable also depends on cash.
    // Leaving out the second would keep a button greyed after the player has earned enough.
    onDisplayChanged_ = gizmo->DisplayChangedAction.Connect(action);
    onCashChanged_ = gizmo_.Bridge()->OnCashChanged.Connect(action);
}

void MapGizmoToSimulation::DetachUpdateTextAction() {
    onDisplayChanged_.Disconnect();
    onCashChanged_.Disconnect();
}

// ---- obstacles ------------------------------------------------------------------------------------------------------

RemovableToSimulation::RemovableToSimulation(Link removable)
    : model(&removable.Get<Removeable>()->Definition()), removable_(std::move(removable)) {
    // Has to use `removable_`, as the parameter has been moved from by now. The price is formatted
    // only here, so a handle keeps its text for life.
    preFormatedCostTxt_ = ButtonText(*removable_.Bridge(), model->textKey, model->removealCost);
}

Text RemovableToSimulation::GetRemoveableName() const { return model->objecName; }
const Removeable* RemovableToSimulation::GetSimRemovable() const { return removable_.Get<Removeable>(); }

// False also when the obstacle is gone; otherwise the bridge's own answer.
bool RemovableToSimulation::SellRemovable(bool ignoreCost, bool queueAction) const {
    VistaToSimulation* bridge = removable_.Bridge();
    return bridge && bridge->SellRemoveable(id(), ignoreCost, queueAction);
}

bool RemovableToSimulation::IsDisabled() const {
    const Removeable* removable = GetSimRemovable();
    // The flag is tested first, so the search for stacked towers runs just for obstacles that
    // refuse removal under them.
    return !removable || (model->denySellIfStackedTowers && removable_.Bridge()->CheckForStackedTowers(*removable));
}

bool RemovableToSimulation::IsConfirmable() const {
    const VistaToSimulation* bridge = removable_.Bridge();
    // Looks at cash alone; whether towers stand in the way is answered by IsDisabled, so a caller
    // needs both.
    return bridge && bridge->GetCash() >= model->removealCost;
}

Vector3 RemovableToSimulation::GetDisplayPosition() const {
    return model->position.AddDisplaySpaceHeight(model->position.z, true).ToDisplaySpace(false);
}

void RemovableToSimulation::AttachUpdateTextAction(Delegate<void()> action) {
    // Cash is the one thing watched, as the text is fixed. For an obstacle that is gone nothing is
    // connected and the action is not called.
    if (VistaToSimulation* bridge = removable_.Bridge()) onCashChanged_ = bridge->OnCashChanged.Connect(action);
}

}  // namespace bridge
