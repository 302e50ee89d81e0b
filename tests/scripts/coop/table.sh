# For scripts in which several real programs play over one host on the loopback. Give it $bin, and $profile, $day
# or $LOCALE if they matter. Then:
#
#     host; player ann; say ann 'click Play' 'expect HomeScreen'
#
# Pictures go to $SHOTS, if that names a folder.
set -euo pipefail
here=$(dirname "${BASH_SOURCE[0]}")
source "$here/../plain-day.sh"
day=${day:-$plain_day}
work=$(mktemp -d)
declare -A pid commands answers
export LC_ALL=${LOCALE:-en_GB.UTF-8} 2>/dev/null

clear_table() {
  [ $? = 0 ] || tail -n 15 "$work"/*.log
  kill -KILL "${pid[@]}" 2>/dev/null || true
  wait 2>/dev/null
  rm -rf "$work"
}
trap clear_table EXIT

# host OPTION...: as the program takes them. Its relay stands behind the meddler.
host() {
  local port
  coproc meddler { exec "$bin/meddler"; }
  pid[meddler]=$meddler_PID
  read -r port <&"${meddler[0]}"
  serve --relay-address "127.0.0.1:$port" "$@"
}

# serve OPTION...: after a kill it is the restart of the host's machine, which the players then meet at their relay.
serve() {
  local port
  "$bin/vezado-services" --port 0 --data "$work/host" --date "$day" "$@" >"$work/host.log" 2>&1 &
  pid[host]=$!
  for _ in $(seq 100); do
    port=$(grep -Psom1 'listening on .*:\K\d+' "$work/host.log") && break
    sleep 0.1
  done
  url=http://127.0.0.1:$port
  relay=$(grep -Po 'relay listens on port \K\d+' "$work/host.log")
  [ -z "${pid[meddler]:-}" ] || meddle relay "$relay"
}

# meddle COMMAND ARGUMENT: see meddler.cpp. The answer is in $meddled.
meddle() {
  echo "$*" >&"${meddler[1]}"
  read -r -t 30 meddled <&"${meddler[0]}"
}

# player NAME OPTION...
player() {
  local name=$1 in out
  "$bin/savefile" new --home "$work/$name" "$here/../profiles/${profile:-seasoned}.json" >/dev/null
  mkfifo "$work/$name.in" "$work/$name.out"
  "$bin/vezado" --home "$work/$name" --services "$url" --clock real --date "$day" --script - "${@:2}" \
    <"$work/$name.in" >"$work/$name.out" 2>"$work/$name.log" &
  pid[$name]=$!
  exec {in}>"$work/$name.in" {out}<"$work/$name.out"
  commands[$name]=$in answers[$name]=$out
}

# say NAME COMMAND...: prints what the commands answer, and fails with the first that does.
say() {
  local name=$1 command line
  for command in "${@:2}"; do
    echo "$command" >&"${commands[$name]}"
    while IFS= read -r -t 600 line <&"${answers[$name]}" || line="failed: no answer"; do
      case $line in
        ok) break ;;
        failed*) echo "$name: $command: $line" >&2; return 1 ;;
        *) echo "$line" ;;
      esac
    done
  done
}

# look NAME PICTURE: checks the screen.
look() {
  say "$1" 'wait 0.6'
  [ -z "${SHOTS:-}" ] || say "$1" "shot $SHOTS/$2.png"
  say "$1" check
}

# text NAME LABEL
text() { say "$1" texts | sed -n "s|.*/$2 \"\(.*\)\"|\1|p"; }

to_coop() { say "$1" 'click Play within 60' 'click HomeScreen/Coop within 30' 'expect CoopTypeSelectScreen'; }

# join NAME CODE, from the first screen of co-op
join() { say "$1" 'click Join' 'click inputField' "type \"$2\"" 'click btnOk' 'expect CoopLobbyScreen'; }

# hurry NAME: starts the round, and has it run fast.
hurry() { say "$1" 'key Space' 'expect fastForwardOffImage' 'wait 1' 'key Space' 'expect fastForwardOnImage'; }

# past_popups NAME CONTROL: clicks rank-ups and their popups away until that is shown.
past_popups() {
  local controls button
  for _ in $(seq 40); do
    controls=$(say "$1" 'wait 0.6' controls)
    [[ $controls != *"$2"* ]] || return 0
    button=$(awk '/(LevelUp|Popups)\/.* on$/ { print $1; exit }' <<<"$controls")
    [ -z "$button" ] || say "$1" "click $button maybe"
  done
  echo "$1 never came to $2" >&2
  return 1
}

# same_awards NAME...: each has worked out the same figures and awards by himself.
same_awards() {
  local name first=
  for name in "$@"; do
    say "$name" 'expect nextButton' texts | grep /playersStats/ >"$work/$name.awards"
    diff "$work/${first:=$name}.awards" "$work/$name.awards"
  done
}

# build NAME: a dart thrower on the town's green. Areas are dealt by chance, so he tries a place in each; $area tells
# which was his.
build() {
  local places=(-24,30 100,-15 -70,-20 100,35) before
  before=$(text "$1" 'Cash/.*value')
  for area in 0 1 2 3; do
    say "$1" "move map:${places[area]}" "key ${key:-Q}" 'wait 0.1'
    if ! say "$1" "click map:${places[area]}" 2>/dev/null; then
      say "$1" 'click CancelPlacement/knob' 'wait 0.3'
    else
      say "$1" 'wait 0.3'
      say "$1" "expect no Cash \"$before\""
      return
    fi
  done
  echo "$1 found no place to build" >&2
  return 1
}
