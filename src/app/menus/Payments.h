#pragma once

#include <vector>

#include "util/Ref.h"
#include "widgets/popups/PopupScreen.h"

namespace models {
class PowerModel;
}

namespace app {

// All powers, with the prices that the player's knowledge makes.
std::vector<util::Ref<models::PowerModel>> PowersForSale();

// Whether the player has so many acorns. If not, a popup tells him so.
bool CanPay(int price, widgets::Placement placement = widgets::Placement::menuCenter);

}  // namespace app
