#!/usr/bin/env bash
# fast.sh BIN: two play ten rounds in fast forward, and start each by hand. It must run at 2.7 times the usual speed or
# more, and at the usual speed between rounds. It takes minutes and a machine that has time, and is no test.
bin=$1 profile=teammate
source "$(dirname "$0")/table.sh"
host
for name in ann bob; do player $name; to_coop $name; done
say ann 'click Create' 'click Two' 'click TownCentre' 'click Easy' 'click Standard' 'expect CoopLobbyScreen' 'wait 0.5'
join bob "$(text ann txtGameCode)"
say ann 'click readyButton'
for name in ann bob; do
  say $name 'click eventPopup/ok within 60' 'wait 0.5'
  build $name
done
say ann 'click Shop/Powers' 'click PowersMenu/ToInstas' 'click Instas/WizardVezado' 'press InstaTowers/5-0-2' \
  "move map:$([ "$area" = 0 ] && echo -50,-30 || echo 70,-15)" 'wait 0.2' release 'wait 30'

# The peers compare a hash after each 180 ticks, and log it.
hashes() { grep '^hash ' "$work/$1.log" || true; }
# speed SECONDS: of the match, as a share of 60 ticks a second
speed() {
  local from=$EPOCHREALTIME first last
  first=$(next_hash) from=$EPOCHREALTIME
  sleep "$1"
  last=$(next_hash)
  awk "BEGIN { printf \"%.2f\", ($last - $first) / 60 / ($EPOCHREALTIME - $from) }"
}
next_hash() {
  local count
  count=$(hashes ann | wc -l)
  while [ "$(hashes ann | wc -l)" = "$count" ]; do sleep 0.005; done
  hashes ann | tail -n 1 | cut -d' ' -f2
}

hurry ann
for round in {1..10}; do
  during=$(speed 2)
  say ann 'expect goImage within 60' 'wait 0.2'
  between=$(speed 6)
  echo "round $round: $during, then $between"
  awk "BEGIN { exit !($during >= 2.7 && $between > 0.95 && $between < 1.05) }" || { echo "too slow"; exit 1; }
  say ann 'key Space' 'wait 0.3'
done
diff <(hashes ann | head -n -2) <(hashes bob | head -n "$(($(hashes ann | wc -l) - 2))")
