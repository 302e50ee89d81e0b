#!/usr/bin/env bash
# resume.sh BIN kill|close [SIZE LOCALE]: the program ends in the middle of a round, and the next run offers the match as it
# was before that.
set -euo pipefail
bin=$1
here=$(dirname "$0")
source "$here/../plain-day.sh"
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT

export VEZADO_MATCH="TownCentre Easy Standard" LC_ALL=${4:-C.UTF-8}
game=("$bin/vezado" --dev --size "${3:-1920x1080}" --services none --date $plain_day --seed 1 --home "$home" --script)
"$bin/savefile" new --home "$home" "$here/../profiles/seasoned.json"

case $2 in
  close) "${game[@]}" "$here/two-rounds.txt" >"$home/before" ;;
  kill)
    mkfifo "$home/commands"
    "${game[@]}" - <"$home/commands" >"$home/before" &
    pid=$!
    exec 3>"$home/commands"
    cat "$here/two-rounds.txt" >&3
    commands=$(grep -c '^[a-z]' "$here/two-rounds.txt")
    for _ in $(seq 1200); do
      [ "$(grep -cE '^(ok|failed)' "$home/before")" -lt "$commands" ] || break
      sleep 0.1
    done
    kill -KILL $pid
    wait $pid || true
    if grep '^failed' "$home/before"; then exit 1; fi ;;
esac

unset VEZADO_MATCH
"${game[@]}" "$here/resumed.txt" >"$home/after" || { cat "$home/after"; exit 1; }
grep '/Cash/' "$home/before"
diff <(grep -E '/(Cash|Lives)/' "$home/before") <(grep -E '/(Cash|Lives)/' "$home/after")
