#!/usr/bin/env bash
# strangers.sh BIN: lobbies that cannot be entered, a cancelled search, a host who leaves, and quick match.
bin=$1
source "$(dirname "$0")/table.sh"
host
player ann
profile=newcomer player bob --size 1024x768  # whose rank does not open every quick match
player cy --size 1280x720
for name in ann bob cy; do to_coop $name; done

# refused CODE REASON
refused() {
  say cy 'click Join' 'click inputField' "type \"$1\"" 'click btnOk' "expect okPopup/body \"$2\""; look cy refused
  say cy 'click okPopup/ok' 'wait 0.5' 'key Escape' 'expect CoopTypeSelectScreen'
}
meddle foreign "$url"
refused "$meddled" 'This lobby plays another version of the game.'

# A search that is given up shows no message, and leaves no lobby for the next to find.
meddle delay 1
say cy 'click Quick' 'click objGo' 'expect btnCancel'; look cy seeking
say cy 'click btnCancel' 'expect objGo' 'expect no okPopup/ok' 'wait 0.5' 'key Escape' 'expect CoopTypeSelectScreen'
meddle up 1

say ann 'click Create' 'click Two' 'click TownCentre' 'click Easy' 'click Standard' 'expect CoopLobbyScreen' 'wait 0.5'
join bob "$(text ann txtGameCode)"
refused "$(text ann txtGameCode)" 'This lobby is full.'
say ann 'expect Seat2/playerPanel' 'key Escape' 'expect CoopTypeSelectScreen'
say bob 'expect Seat2/hostIndicator' 'expect readyButton' 'click lockedInfoButton'
[ -z "${SHOTS:-}" ] || say bob "shot $SHOTS/new-host.png"
say bob 'key Escape' 'click Quick' 'click LongGame' 'expect objLock' 'expect no objGo'; look bob quick

# A public lobby starts by itself when it is full.
say ann 'click Create' 'click Two' 'click TownCentre' 'click Easy' 'click Standard' 'click publicButton'
say ann 'expect Seat2 "Looking for a player"'; look ann lobby-public
say bob 'click QuickGame' 'click objGo'
for name in ann bob; do say $name 'expect eventPopup/ok within 60'; done
