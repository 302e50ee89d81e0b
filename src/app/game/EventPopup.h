#pragma once

#include <string>

#include "app/Names.h"

namespace widgets {
struct PopupRequest;
}

namespace app {

// In the order of `popupImages` in content/ui/frame/PopupHost.xml.
enum class EventPicture {
    none = -1,
    regrow,
    camo,
    lead,
    ceramic,
    rozu,
    purple,
    ability,
    black,
    white,
    fortified,
    info,
    fastForward,
    melonFarm,
    powers,
    knowledge,
    sandbox,
    ultimatePower,
    vizi,
    dud,
    freeplay,
    derorevivi,
    clicks,
    deflation,
    apopalypse,
    login,
    upgrades,
    halfCash,
    race,
    coop,
    candy,
};

// A popup with a picture that tells of something, most of them once for each player:
//
//     InGame::instance->ShowEventPopup({.eventName = "ft_powers", .image = EventPicture::powers});
struct EventPopup {
    Text eventName;
    EventPicture image = EventPicture::none;
    Text okString = "OK";  // a key, as the other texts; without one there is no such button
    Callback okCallback;
    Text cancelString;
    Callback cancelCallback;
    float delay = 0.5f;  // counted in frames of 1/60 s
    bool firstTime = true;
    bool showOverUpgrades = false;  // else the delay stands still while an upgrade or hero screen is open
    Text eventChecker;              // what the profile remembers, if not the name
    Text title, body;               // if not the name with "title" and "description"
    std::string bodyText;           // as it is shown, in place of `body`
    bool pauseGame = true;

    // False if it is for the first time only and that has been; else it counts as seen from now on.
    bool TakeTurn() const;
    PopupRequest Request() const;
};

}  // namespace app
