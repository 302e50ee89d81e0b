#!/usr/bin/env bash
# strangers.sh BIN: quick match, a lobby whose host leaves, and one that is opened to everybody.
bin=$1
source "$(dirname "$0")/table.sh"
host
player ann
player bob --size 1024x768
to_coop ann; to_coop bob

say ann 'click Create' 'click Three' 'click TownCentre' 'click Easy' 'click Standard' 'expect CoopLobbyScreen' 'wait 0.5'
join bob "$(text ann txtGameCode)"
say ann 'expect Seat2/playerPanel' 'key Escape' 'expect CoopTypeSelectScreen'
say bob 'expect Seat2/hostIndicator' 'expect readyButton' 'click lockedInfoButton'
[ -z "${SHOTS:-}" ] || say bob "shot $SHOTS/new-host.png"
say bob 'key Escape' 'click Quick' 'click LongGame' 'expect objLock' 'expect no objGo'; look bob quick

# A public lobby starts by itself when it is full.
say ann 'click Create' 'click Two' 'click TownCentre' 'click Easy' 'click Standard' 'click publicButton'
say ann 'expect Seat2 "Looking for a player"'; look ann lobby-public
say bob 'click QuickGame' 'click objGo'
for name in ann bob; do say $name 'expect eventPopup/ok within 60'; done
