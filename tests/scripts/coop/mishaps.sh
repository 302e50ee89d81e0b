#!/usr/bin/env bash
# mishaps.sh BIN: a public lobby that does not fill, a request that is not answered, a defeat with a continue and one with
# a restart, a player who freezes, one who is left alone, a host that is started anew. Minutes long, and no test.
bin=$1 profile=teammate
source "$(dirname "$0")/table.sh"
host
player ann
player bob
to_coop ann; to_coop bob
say ann 'click Create' 'click Three' 'click TownCentre' 'click Hard' 'click Standard' 'expect CoopLobbyScreen' 'wait 0.5'
join bob "$(text ann txtGameCode)"
say ann 'click publicButton' 'wait 28' 'expect Seat3/txtLoading'
for name in ann bob; do say $name 'click eventPopup/ok within 30'; done

say bob 'click openMenuButton' 'click requestButton'
say ann 'wait 28' 'expect no moneyReminderIcon' 'expect moneyReminderIcon within 5'

say ann 'click pauseButton' 'click continuousPlayToggle' 'wait 0.3' 'key Escape' 'wait 0.5'
hurry ann
say ann 'expect coopDefeat/home within 120'; look ann defeat
say bob 'click coopDefeat/continueButton' 'click paymentPopup/ok'
say ann 'expect no coopDefeat/home' 'wait 1' 'key Space' 'expect coopDefeat/home within 120'
say bob 'expect restartTimer' 'expect no restartTimer within 13' 'click coopDefeat/retryButton' 'click titledOkCancelPopup/ok'
say ann 'expect no coopDefeat/home' 'wait 1'

kill -STOP "${pid[bob]}"
say ann 'expect syncingPopupMessageTxt within 30'; look ann waiting
say ann 'expect messageBoardTxt within 60' 'expect no syncingPopupMessageTxt'
kill -CONT "${pid[bob]}"
say bob 'expect coopDisconnectDefeat/home within 60'; look bob cut-off
say bob 'click coopDisconnectDefeat/home' 'expect HomeScreen within 30'

# She is alone by now, and plays on without the host.
meddle down 1
say ann 'wait 40' 'click pauseButton' 'click homeButton' 'click titledOkCancelPopup/ok' 'expect HomeScreen within 30'
meddle up 1

for name in ann bob; do say $name 'click HomeScreen/Coop' 'expect CoopTypeSelectScreen'; done
say ann 'click Create' 'click Two' 'click TownCentre' 'click Easy' 'click Standard' 'expect CoopLobbyScreen' 'wait 0.5'
join bob "$(text ann txtGameCode)"
say ann 'click readyButton' 'expect pauseButton within 60'
kill -KILL "${pid[host]}"
say ann 'expect syncingPopupMessageTxt within 10'
serve
say ann 'expect coopDisconnectDefeat/body "This match is over: everybody has left it, or its server was started anew." within 8'; look ann restarted
