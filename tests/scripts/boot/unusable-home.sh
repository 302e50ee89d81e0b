#!/bin/sh
# unusable-home.sh BIN: an exception that nobody expects ends the game, with its reason in the log and status 1.
set -u
. "$(dirname "$0")/../plain-day.sh"
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT
touch "$home/zelk"  # where the players' folder belongs

printf 'click Play within 20\nwait 5\n' | "$1/vezado" --home "$home" --services none --date $plain_day --script - \
  >"$home/said" 2>&1
[ $? -eq 1 ] && grep 'TX APP QUIT.*zelk' "$home/said"
