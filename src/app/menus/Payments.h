#pragma once

#include "widgets/popups/PopupScreen.h"

namespace app {

// In acorns. If he cannot, a popup tells the player so.
bool CanPay(int price, widgets::Placement placement = widgets::Placement::menuCenter);

}  // namespace app
