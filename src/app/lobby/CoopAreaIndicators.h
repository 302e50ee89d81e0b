#pragma once

#include <vector>

#include "app/Names.h"

namespace app {

// Shows on the map whose ground is whose: a shade over that of the others, a sign in each area, lines between them.
class CoopAreaIndicators final : public Component {
public:
    COMPONENT(CoopAreaIndicators, Component)

    static bool IsFreeForAll();                         // the map is, or the player is alone
    static Vector3 PlaceOnScreen(Vector2 positionSim);  // clear of the map's edges

    void ShowOverlays();
    void ShowPlayerIndicators();
    void ShowWhiteLines();
    void HideAllCoopOverlays();
    void HideCoopMarkers();
    void HideWhiteLines();

private:
    std::vector<Weak<Image>> coopMarkers;  // by area
    std::vector<Weak<Object>> whitelines;
};

}  // namespace app
