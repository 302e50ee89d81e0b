/*
 * Draws the co-op overlays on the map and takes them down again. ShowOverlays takes the placement
 * mesh, the player indicators and the lines from the simulation bridge; the last two fill markers
 * and line objects that are already set up, so showing means switching on and moving, and hiding
 * means switching off. Markers and lines both pass through PlaceOnScreen to get from simulation to
 * screen coordinates.
 */
#include "app/lobby/CoopAreaIndicators.h"

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/lobby/PlayerPanels.h"
#include "bridge/VistaToSimulation.h"
#include "coop/Session.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "simulation/show/CoopManager.h"

namespace app {

DEFINE_COMPONENT(CoopAreaIndicators) { FIELDS(coopMarkers, whitelines); }

bool CoopAreaIndicators::IsFreeForAll() {
    return Bridge().IsCoopMapFFA() || UI::instance->lobby->Players().size() == 1;
}

// The y is turned over on the way, so a simulation point (10, 20) is looked up in the world at
// (10, -20).
Vector3 CoopAreaIndicators::PlaceOnScreen(Vector2 positionSim) {
    const Vector2 pixel = InGame::instance->GetUIFromWorld({positionSim.x, -positionSim.y});
    return {pixel.x, pixel.y, 0};
}

void CoopAreaIndicators::ShowOverlays() {
    const simulation::CoopPlacementMesh* area = Bridge().GetCoopPlacementArea(Bridge().GetInputId());
    // Being free for all drops the shade alone; markers and lines are still asked for below.
    if (area && !IsFreeForAll()) InGame::instance->im->ShowCoopPlacementArea(area->mesh);
    ShowPlayerIndicators();
    ShowWhiteLines();
}

void CoopAreaIndicators::ShowPlayerIndicators() {
    for (const simulation::AreaIndicator& indicator : Bridge().GetCoopPlayerIndicators()) {
        // An index without a marker is passed over: with four markers, 0 to 3 are drawn, -1 and 4
        // are not.
        if (indicator.areaIndex < 0 || indicator.areaIndex >= std::ssize(coopMarkers)) continue;
        Image& marker = *coopMarkers[indicator.areaIndex];
        marker.SetActive(true);
        marker.SetSprite(GetPlayerIcon(indicator.playerNumber));
        marker.GetObject().SetWorldPosition(PlaceOnScreen(indicator.positionSim.ToVector2()));
    }
}

// Unlike the markers, lines are given with y up. They turn with the clock.
void CoopAreaIndicators::ShowWhiteLines() {
    const std::vector<simulation::WhiteLineInfo> lines = Bridge().GetCoopWhitelines();
    for (std::size_t i = 0; i < lines.size() && i < whitelines.size(); ++i) {
        whitelines[i]->SetActive(true);
        // Negated here and again in PlaceOnScreen, so a line at y 30 is looked up in the world at
        // 30.
        whitelines[i]->SetWorldPosition(PlaceOnScreen({lines[i].positionSim.x, -lines[i].positionSim.y}));
        whitelines[i]->SetLocalRotation(engine::Rotation::Euler({0, 0, -lines[i].rotation}));
    }
}

void CoopAreaIndicators::HideAllCoopOverlays() {
    InGame::instance->im->HideCoopPlacementArea();
    HideCoopMarkers();
    HideWhiteLines();
}

void CoopAreaIndicators::HideCoopMarkers() {
    for (const Weak<Image>& marker : coopMarkers) marker->SetActive(false);
}

void CoopAreaIndicators::HideWhiteLines() {
    for (const Weak<Object>& line : whitelines) line->SetActive(false);
}

}  // namespace app
