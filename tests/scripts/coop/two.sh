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
say bob 'click Join' 'click inputField' 'type "abc"' 'click btnOk' 'expect okPopup "too short"' 'click okPopup/ok'
say bob 'click inputField' 'type "nowhere"'; look bob join
say bob 'key Return' 'expect okPopup "No lobby"' 'click okPopup/ok' 'wait 0.5' 'key Escape'

# Whoever leaves frees his seat.
join bob "${code,,}"
say ann 'expect Seat2 "Guest_2"'
say bob 'expect no readyButton' 'wait 0.5' 'key Escape' 'expect CoopTypeSelectScreen'
say ann 'expect Seat2 "Waiting for a friend"'
join bob "$code"; look bob lobby-guest
say ann 'click readyButton'; look ann lobby-start

for name in ann bob; do say $name 'click eventPopup/ok within 60'; done
say ann 'expect firstTimePlaceMessageContainer'; look ann areas
build ann -24,30
build bob 100,-5

say bob 'click openMenuButton' 'click requestButton'
say ann 'expect notificationGlow' 'click openMenuButton' 'expect notificationIcon'; look ann team
say ann 'click giveCashButton'
say bob 'expect coopCashNotificationObj "$100"' 'click openMenuButton' 'click emotesButton'; look bob emotes
say bob 'click emotesPanel/Thanks'
say ann 'expect currentEmote'; look ann emote
[ "$(text ann cashTxt)" = "$(text bob Cash/.*value)" ]
say ann 'click closeMenuButton' 'key Space' 'wait 1.5' 'key Space' 'expect Round "2/40" within 90'
say bob 'expect Round "2/40"'
[ "$(text ann Lives/.*value)" = "$(text bob Lives/.*value)" ]

# The host goes home, and the other plays on.
say ann 'key Escape' 'click homeButton' 'expect HomeScreen within 30'
say bob 'expect messageBoardContainer' 'key Space' 'expect Round "3/40" within 90'
