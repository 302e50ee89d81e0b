#pragma once

#include "widgets/popups/PopupScreen.h"

namespace app {

// Whether the player has so many acorns. If not, a popup tells him so.
bool CanPay(int price, widgets::Placement placement = widgets::Placement::menuCenter);

}  // namespace app
