#!/usr/bin/env bash
# two.sh BIN: from the home screen through a match of two and back.
bin=$1
source "$(dirname "$0")/table.sh"
host
player ann
player bob --size 1024x768

to_coop ann; look ann kinds
say ann 'click Create'; look ann players
say ann 'click Two' 'click TownCentre' 'click Easy'; look ann modes
say ann 'click Standard' 'expect CoopLobbyScreen' 'expect Seat2 "Waiting for a friend"' 'expect no Seat3'; look ann lobby-alone
code=$(text ann txtGameCode)

to_coop bob
say bob 'click Join' 'click inputField' 'type "abc"' 'click btnOk' 'expect okPopup/body "That code is too short. Have another look at it."' 'click okPopup/ok'
say bob 'click inputField' 'type "nowhere"'; look bob join
say bob 'key Return' 'expect okPopup/body "No open lobby has this code. Perhaps its match has begun."' 'click okPopup/ok' 'wait 0.5' 'key Escape'

# Whoever leaves frees his seat.
join bob "${code,,}"
say ann 'expect Seat2 "Guest_2"'
say bob 'expect no readyButton' 'wait 0.5' 'key Escape' 'expect CoopTypeSelectScreen'
say ann 'expect Seat2 "Waiting for a friend"'
join bob "$code"; look bob lobby-guest
say ann 'click readyButton'; look ann lobby-start

for name in ann bob; do say $name 'click eventPopup/ok within 60'; done
say ann 'expect firstTimePlaceMessageContainer'; look ann areas
build ann
build bob

say bob 'move map:60,10'
say ann 'expect Pointer2/playerNameTxt "Guest_2"' 'expect no Pointer1/pointer' 'wait 1'; look ann pointer

say bob 'click openMenuButton' 'click requestButton'
say ann 'expect notificationGlow' 'click openMenuButton' 'expect notificationIcon'; look ann team
say ann 'click giveCashButton'
say bob 'expect coopCashNotificationObj "$100"' 'click openMenuButton' 'click emotesButton'; look bob emotes
say bob 'click emotesPanel/Thanks'
say ann 'expect currentEmote'; look ann emote
say ann 'expect no currentEmote' 'click muteEmotesButton' 'expect muteEnabledState'
say bob 'click openMenuButton' 'click emotesPanel/Ferrin' 'expect currentEmote'
say ann 'wait 0.3' 'expect no currentEmote within 0.1'
[ "$(text ann cashTxt)" = "$(text bob Cash/.*value)" ]
say ann 'key Escape' 'expect no closeMenuButton' 'expect no continuousPlayToggle' 'click pauseButton' 'click continuousPlayToggle' 'wait 0.3' 'key Escape' 'click eventPopup/ok'
say ann 'wait 0.5'
hurry ann
say ann 'expect Round "2/40" within 60'

# One connection is cut, and comes back.
hashes() { grep '^hash ' "$work/$1.log" || true; }
meddle down 2
say bob 'expect syncingPopupMessageTxt "Connection lost. Trying again…"'; look bob reconnecting
say ann 'expect syncingPopupNameTxt "Guest_2" within 20' 'expect connectivityLowIconOtherPlayers'; look ann waiting
before=$(hashes ann | wc -l)
meddle up 2
for name in ann bob; do say $name 'expect no syncingPopupMessageTxt within 40' 'expect Round "4/40" within 90'; done
[ "$(grep -c 'The relay is lost' "$work/ann.log" "$work/bob.log" -h | xargs)" = "0 1" ]

count=$(($(hashes ann | wc -l) - 2))
[ "$count" -gt $((before + 5)) ]
diff <(hashes ann | head -n $count) <(hashes bob | head -n $count)

# The one who made the lobby goes home, and the other plays on.
say ann 'click pauseButton' 'click homeButton'; look ann leaving
say ann 'click titledOkCancelPopup/ok'
say bob 'expect messageBoardTxt'; look bob left
say ann 'expect HomeScreen within 30'
say bob 'click pauseButton' 'click continuousPlayToggle' 'wait 0.3' 'key Escape' 'click eventPopup/ok' 'wait 0.5' 'key Space' 'expect Round "5/40" within 90'
