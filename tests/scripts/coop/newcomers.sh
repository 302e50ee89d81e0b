#!/usr/bin/env bash
# newcomers.sh BIN: two who have just finished the tutorial. Each can pay for his first hero, new ranks wait until he has
# time for them, and no challenge takes him in without a tower.
bin=$1 profile=newcomer
day=2026-01-20T12:00:00Z  # of "Witches' Circle"
source "$(dirname "$0")/table.sh"
host
player ann --size 1280x720
player bob --size 1024x768
profile=teammate player cy
to_coop ann; to_coop bob

say cy 'click Play within 60' 'expect HomeScreen/Play within 30' 'wait 2' 'click Crier' 'click content/Coop'
say cy 'click coopCreateMatchBtn' 'expect CoopLobbyScreen' 'expect txtChallenge "Witches'\'' Circle"' \
  'expect txtRules "Rounds 10 to 45. Only these towers: Wizard Vezado, Super Vezado, Shinobi Vezado, Brewer Vezado, Druid."'
look cy challenge-rules
say bob 'click Join' 'click inputField' "type \"$(text cy txtGameCode)\"" 'click btnOk' \
  'expect okPopup/body "This challenge needs towers that you have yet to unlock, so you would stand there empty-handed."'
look bob no-tower
say bob 'click okPopup/ok' 'wait 0.5' 'key Escape' 'expect CoopTypeSelectScreen'
say cy 'expect no Seat2/playerPanel' quit

say ann 'click Create' 'click Two' 'click TownCentre' 'click Easy' 'click Standard' 'expect CoopLobbyScreen' 'expect nameHint' 'wait 0.5'
look ann newcomer-lobby
join bob "$(text ann txtGameCode)"
say ann 'click readyButton'
for name in ann bob; do
  say $name 'click eventPopup/ok within 60' 'wait 0.5' 'expect Cash "$550"'
  key=U build $name
done
say ann 'click pauseButton' 'expect PauseScreen "The match goes on"'; look ann paused
say ann 'click continuousPlayToggle' 'wait 0.3' 'key Escape' 'click eventPopup/ok' 'wait 0.5'
hurry ann

# The match stays in sight until he asks for his new rank.
say bob 'expect rankUpButton within 120' 'expect no LevelUp/Continue'; look bob rank-waits
say bob 'click rankUpButton' 'expect LevelUp/Continue' 'expect no rankUpButton'; look bob rank
say bob 'click LevelUp/later' 'expect no LevelUp/later' 'click rankUpButton' 'expect LevelUp/Continue' 'wait 0.5'
say bob 'click LevelUp/Continue' 'expect towerUnlock/unlock' 'wait 0.5'; look bob rank-tower
say bob 'key Escape' 'expect no towerUnlock/unlock' 'expect no continuousPlayToggle' 'click rankUpButton' 'expect LevelUp/Continue' 'wait 0.5'
say bob 'click LevelUp/Continue' 'expect towerUnlock/unlock' 'wait 0.5'
# What he has chosen he gets: it is too late for later.
say bob 'click towerUnlock/unlock' 'key Escape' 'wait 0.5' 'expect towerUnlock/unlock'
say bob 'expect no towerUnlock/unlock' 'expect pauseButton'
