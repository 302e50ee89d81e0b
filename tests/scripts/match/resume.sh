#!/usr/bin/env bash
# resume.sh BIN kill|close: the program ends in the middle of a round, and the next run has the match as it was before that.
set -euo pipefail
bin=$1
here=$(dirname "$0")
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT

export VEZADO_MATCH="TownCentre Easy Standard resume" LC_ALL=C.UTF-8
game=("$bin/vezado" --dev --services none --seed 1 --home "$home" --script)
"$bin/savefile" new --home "$home" "$here/../profiles/seasoned.json"

case $2 in
  close) "${game[@]}" "$here/two-rounds.txt" >"$home/before" ;;
  kill)
    mkfifo "$home/commands"
    "${game[@]}" - <"$home/commands" >"$home/before" &
    pid=$!
    exec 3>"$home/commands"
    { cat "$here/two-rounds.txt"; echo "shot $home/done.png"; } >&3
    for _ in $(seq 600); do [ -e "$home/done.png" ] || sleep 0.1; done
    kill -KILL $pid
    wait $pid || true
    if grep '^failed' "$home/before"; then exit 1; fi ;;
esac

"${game[@]}" "$here/resumed.txt" >"$home/after" || { cat "$home/after"; exit 1; }
grep '/Cash/' "$home/before"
diff <(grep -E '/(Cash|Lives)/' "$home/before") <(grep -E '/(Cash|Lives)/' "$home/after")
