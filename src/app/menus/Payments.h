#pragma once

namespace app {

// In acorns. If he cannot, a popup tells the player so.
bool CanPay(int price);

}  // namespace app
