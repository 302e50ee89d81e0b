#!/usr/bin/env bash
# second-start.sh BIN: a second start on the same home ends at once, and tells the player why in his language. But when
# the first game was closed and has only some work left, the second waits for it.
set -euo pipefail
bin=$1
source "$(dirname "$0")/../plain-day.sh"
home=$(mktemp -d)
coproc first { exec "$bin/vezado" --home "$home" --date $plain_day --script -; }
game=$first_PID
trap 'kill $game 2>/dev/null || true; wait; rm -rf "$home"' EXIT
echo 'expect Play within 20' >&"${first[1]}"
read -r -t 60 answer <&"${first[0]}"
[ "$answer" = ok ]

status=0
echo quit | LC_ALL=de_DE.UTF-8 "$bin/vezado" --home "$home" --script - 2>"$home/said" || status=$?
[ $status = 1 ] && grep 'Das Spiel läuft schon' "$home/said"

# It ends only after its host, which hangs here and is killed soon.
host=$(<"/proc/$game/task/$game/children")
kill -STOP $host
echo quit >&"${first[1]}"
until flock -sn "$home" true; do sleep 0.05; done  # until nobody plays any more
kill -0 $host
echo 'expect Play within 20' | "$bin/vezado" --home "$home" --services none --date $plain_day --script -
