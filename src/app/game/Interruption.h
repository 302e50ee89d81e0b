#pragma once

#include "app/game/TimeManager.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"

namespace app {

// For a screen that may come at any moment, over everything. As long as one of these lives the match stands still, and
// what lies below takes no keys.
struct Interruption {
    Frame::EscapeLock escapeLock;
    TimeManager::Hold matchHold;
    PopupScreen::Cover popupCover;
};

}  // namespace app
