/*
 * Decides whether an event's popup may still appear and turns its description into a request for
 * the popup screen.
 */
#include "app/game/EventPopup.h"

#include "player/KavuPlayer.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

std::string TextOrNothing(Text key) { return key.IsNullOrEmpty() ? "" : GetText(key); }

}  // namespace

bool EventPopup::TakeTurn() const {
    if (!firstTime) return true;
    // Popups with the same eventChecker count as one: seeing the first uses up the others.
    const Text seenAs = eventChecker.IsNullOrEmpty() ? eventName : eventChecker;
    if (CurrentPlayer().HasSeenEvent(seenAs)) return false;
    CurrentPlayer().SeenEvent(seenAs);
    return true;
}

// With the name "ft_powers" and no title or body, the keys are "ft_powerstitle" and
// "ft_powersdescription". A filled bodyText is used without a lookup.
PopupRequest EventPopup::Request() const {
    return {
        .placement = Placement::inGameCenter,
        .title = GetText(title.IsNullOrEmpty() ? Text(eventName + "title") : title),
        .body = bodyText.empty() ? GetText(body.IsNullOrEmpty() ? Text(eventName + "description") : body) : bodyText,
        .okString = TextOrNothing(okString),
        .okCallback = okCallback,
        .cancelString = TextOrNothing(cancelString),
        .cancelCallback = cancelCallback,
        .background = BackGround::Clear,
        .delayTillHideEnabled = firstTime ? kReadingSeconds : -1};
}

}  // namespace app
