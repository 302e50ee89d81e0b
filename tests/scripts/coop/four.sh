#!/usr/bin/env bash
# four.sh BIN: four programs play to a victory and its awards. It takes some minutes, and is no test.
bin=$1 profile=teammate
source "$(dirname "$0")/table.sh"
host
names=(ann bob cy dee) places=(-85,20 70,-15 -50,-30 80,35)
instas=(DartVezado/0-2-5 WizardVezado/5-0-2 WizardVezado/5-0-2 DartVezado/0-2-5)
for name in "${names[@]}"; do player $name; done
for name in "${names[@]}"; do to_coop $name; done

say ann 'click Create' 'click Four' 'click TownCentre' 'click Easy' 'click Deflation' 'expect CoopLobbyScreen' 'wait 0.5'
code=$(text ann txtGameCode)
for name in bob cy dee; do join $name "$code"; done
look ann lobby-four
say ann 'click readyButton'

for seat in 0 1 2 3; do
  name=${names[seat]} insta=${instas[seat]}
  say $name 'click eventPopup/ok within 60' 'wait 0.5' 'click eventPopup/ok'
  build $name
  say $name 'click Shop/Powers' 'click PowersMenu/ToInstas' "click Instas/${insta%/*}" "press InstaTowers/${insta#*/}" \
    "move map:${places[area]}" 'wait 0.2' release
done
say bob 'move map:40,-60'; say cy 'move map:-70,50'; say dee 'move map:20,30'; say ann 'wait 1'; look ann pointers
say ann 'click openMenuButton'; look ann team-four
say ann 'click closeMenuButton' 'click pauseButton' 'click continuousPlayToggle' 'wait 0.3' 'key Escape' 'wait 0.5'
say ann 'wait 6'
hurry ann
say ann 'expect Round "45" within 500'

for name in "${names[@]}"; do past_popups $name nextButton; done
look ann victory
same_awards "${names[@]}"

# Each sees what the others choose.
say ann 'click nextButton'
say dee 'click nextButton' 'click coopVictory/home' 'expect HomeScreen within 30'
say bob 'click nextButton' 'click coopVictory/freeplay'
say ann 'expect imgTick' 'expect imgCross'; look ann victory-team
say ann 'click coopVictory/freeplay' 'expect no coopVictory/freeplay'
