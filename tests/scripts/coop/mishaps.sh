#!/usr/bin/env bash
# mishaps.sh BIN: a defeat and its restart, a player who freezes, a host that is gone. Minutes long, and no test.
bin=$1
source "$(dirname "$0")/table.sh"
host
player ann
player bob
to_coop ann; to_coop bob
say ann 'click Create' 'click Two' 'click TownCentre' 'click Hard' 'click Standard' 'expect CoopLobbyScreen' 'wait 0.5'
join bob "$(text ann txtGameCode)"
say ann 'click readyButton'
for name in ann bob; do say $name 'click eventPopup/ok within 60'; done

say ann 'click pauseButton' 'click continuousPlayToggle' 'wait 0.3' 'key Escape' 'click eventPopup/ok' 'wait 0.5'
say ann 'key Space' 'wait 1.5' 'key Space' 'expect coopDefeat/home within 120'; look ann defeat
say bob 'wait 11.5' 'click coopDefeat/retryButton' 'click titledOkCancelPopup/ok'
say ann 'expect no coopDefeat/home' 'wait 1'

kill -STOP "${pid[bob]}"
say ann 'expect syncingPopupMessageTxt within 30'; look ann waiting
say ann 'expect messageBoardTxt within 60' 'expect no syncingPopupMessageTxt'
kill -CONT "${pid[bob]}"
say bob 'expect coopDisconnectDefeat/home within 60'; look bob cut-off
say bob 'click coopDisconnectDefeat/home' 'expect HomeScreen within 30'

kill -KILL "${pid[host]}"
say ann 'expect coopDisconnectDefeat/home within 90'
