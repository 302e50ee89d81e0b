#!/usr/bin/env bash
# second-start.sh BIN: a second start on the same home ends at once, and tells the player why in his language.
set -euo pipefail
bin=$1
source "$(dirname "$0")/../plain-day.sh"
home=$(mktemp -d)
coproc first { exec "$bin/vezado" --home "$home" --services none --date $plain_day --script -; }
trap 'kill $first_PID; wait; rm -rf "$home"' EXIT
echo 'expect Play within 20' >&"${first[1]}"
read -r -t 60 answer <&"${first[0]}"
[ "$answer" = ok ]

status=0
echo quit | LC_ALL=de_DE.UTF-8 "$bin/vezado" --home "$home" --script - 2>"$home/said" || status=$?
[ $status = 1 ] && grep 'Das Spiel läuft schon' "$home/said"
