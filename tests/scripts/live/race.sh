#!/bin/bash
# Two players of one private host run a race, and after its end the slower one gets his prize, once. Every screen is
# checked at each size, Ann's in English and Bruno's in German. The game keeps the layout of the first size. Needs a
# display for the login.
#
#     [SHOTS=FOLDER] race.sh BIN SIZE...
set -eu
here=$(dirname "$0")
bin=$1
sizes=("${@:2}")
homes=$(mktemp -d)
trap 'rm -rf "$homes"' EXIT
during=2030-02-23T12:00:00Z after=2030-02-27T12:00:00Z
declare -A locale=([Ann]=en_GB.UTF-8 [Bruno]=de_DE.UTF-8)

# PLAYER DATE. It takes the place of its shell, so that $! is the game.
become_game() {
  exec env LC_ALL="${locale[$1]}" "$bin/vezado" --home "$homes/$1" --date "$2" --size "${sizes[0]}" --dev --seed 1 --script -
}
play() { (become_game "$@"); }

look() {  # NAME
  for size in "${sizes[@]}"; do
    printf 'resize %s\nwait 1\ncheck\n' $size
    [ -z "${SHOTS:-}" ] || echo "shot $SHOTS/$1-$size.png"
  done
}

# PLAYER SECONDS: makes an account, and wins on borrowed lives after dawdling so long.
register_and_race() {
  cat <<END
click Play within 20
click Settings
click backupButton
wait 1
page "createTab.click(); displayName.value='$1'; email.value='$1@example.org'; password.value='melon seeds'; submit.click()"
wait 2
page "back.click()"
wait 2
key Escape
expect HomeScreen/Play
wait 2
click Crier
click content/Race
expect RaceEventUI
wait 1
key Escape
click content/Race
expect RaceEventUI
wait 1
click changeHero
expect no RaceEventUI
wait 1
key Escape
expect RaceEventUI
expect no playBtnEntryCostObj
$(look "$1-event")
click playBtn
expect RaceBar within 20
wait 2
click "OK"
key F12
click "Set lives"
click ValueScreen/ok
key F12
key Shift+Space
$(look "$1-bar")
wait $2
$(for _ in {2..20}; do echo "key Shift+Space"; done)
expect raceVictory within 200
expect bestTimeObj
$(look "$1-result")
click raceVictory/homeBtn
click Events/Race within 20
expect playBtnEntryCostObj "50"
$(look "$1-again")
click RaceEventUI/leaderboardBtn
expect Place1 "Ann"
expect playerGoldPanel "$1"
$(look "$1-board")
click rewardsBtn
expect EventRewardsUI
$(look "$1-prizes")
key Escape
END
}

mkdir "$homes/host"
for player in Ann Bruno; do
  "$bin/savefile" new --home "$homes/$player" "$here/../profiles/gatherer.json"
  ln -s ../host "$homes/$player/host"
done
register_and_race Ann 1 | play Ann $during
{ register_and_race Bruno 20; echo 'expect Place2 "Bruno"'; } | play Bruno $during

# The game is killed while the placing shows.
coproc game { become_game Bruno $after; }
printf 'click Play within 20\nexpect "Das Rennen ist zu Ende" within 20\nwait 2\n' >&"${game[1]}"
for _ in 1 2 3; do
  read -r -t 60 answer <&"${game[0]}"
  [ "$answer" = ok ] || { echo "$answer"; kill $game_PID; exit 1; }
done
kill -KILL $game_PID
wait || true

play Bruno $after <<END
click Play within 20
expect "Das Rennen ist zu Ende" within 20
expect vezadoMoney "100"
$(look placing)
click titledOkPopup/ok
expect Rewards/Next
$(look prize)
expect vezadoMoney "500"
END
play Bruno $after <<'END'
click Play within 20
expect HomeScreen/Play within 20
wait 3
expect no "Das Rennen ist zu Ende"
expect vezadoMoney "500"
END
