#!/usr/bin/env bash
# challenge.sh BIN: three who speak German win the week's co-op challenge. It takes some minutes, and is no test.
bin=$1 profile=teammate LOCALE=de_DE.UTF-8
day=2026-01-20T12:00:00Z  # of "Witches' Circle"
source "$(dirname "$0")/table.sh"
host
names=(ann bob cy) sizes=(1920x1080 1024x768 1280x720) places=(-22,0 -50,24 6,29)
for seat in 0 1 2; do player ${names[seat]} --size ${sizes[seat]}; done
for name in "${names[@]}"; do
  say "$name" 'click Play within 60' 'expect HomeScreen/Play within 30' 'wait 2' 'click Crier' 'click content/Coop'
done
look ann challenge

# A search that is given up leaves him where he was, and no lobby for the next to find.
meddle delay 1
say cy 'click coopQuickMatchBtn' 'expect lookingForGame/Cancel'; look cy challenge-seeking
say cy 'click lookingForGame/Cancel' 'expect coopQuickMatchBtn' 'expect no okPopup/ok'
meddle up 1

# One makes the lobby, one comes by its code, and one as a stranger once it is open.
say ann 'click coopCreateMatchBtn' 'expect CoopLobbyScreen' 'wait 0.5'
say bob 'click coopJoinMatchBtn' 'click inputField' "type \"$(text ann txtGameCode)\"" 'click btnOk' 'expect CoopLobbyScreen'
look bob challenge-lobby
say ann 'click publicButton' 'expect loadingWheelTxt' 'wait 1'
say cy 'click coopQuickMatchBtn'

for seat in 0 1 2; do
  name=${names[seat]}
  say $name 'expect eventPopup/ok within 60'; look $name challenge-begins
  say $name 'click eventPopup/ok' 'click Shop/Powers' 'click PowersMenu/ToInstas' 'click Instas/WizardVezado' \
    'press InstaTowers/5-0-2' "move map:${places[seat]}" 'wait 0.2' release
done
say bob 'click openMenuButton' 'click requestButton'
say ann 'click openMenuButton' 'expect notificationIcon'; look ann team-three
say ann 'click closeMenuButton' 'click pauseButton' 'click continuousPlayToggle' 'wait 0.3' 'key Escape' 'wait 0.5'
hurry ann
say ann 'expect Round "45" within 590'

for name in "${names[@]}"; do past_popups $name nextButton; done
look bob victory-three
same_awards "${names[@]}"
for name in "${names[@]}"; do say $name 'click nextButton' 'expect coopVictory/VezadoMoney'; done
look bob victory-three-team
for name in "${names[@]}"; do say $name 'click coopVictory/home' 'expect HomeScreen within 30'; done
