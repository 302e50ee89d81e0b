#!/bin/sh
# One player builds, wins and shares a challenge; another loads its code and plays it. Needs a display for the logins.
#
#     share.sh BIN LOCALE SIZE
set -eu
here=$(dirname "$0")
bin=$1 locale=$2 size=$3
homes=$(mktemp -d)
trap 'rm -rf "$homes"' EXIT
case $locale in
  de*) words='s/@EASY@/Leicht/; s/@REVERSE@/Rückwärts/; s/@DEFAULT@/Aufgabe von Ann/' ;;
  *) words="s/@EASY@/Easy/; s/@REVERSE@/Reverse/; s/@DEFAULT@/Ann's Challenge/" ;;
esac

# play NAME SCRIPT [CODE]
play() {
  "$bin/savefile" new --home "$homes/$1" "$here/../profiles/inventor.json"
  cat "$here/enter.txt" "$here/$2" | sed "s/@NAME@/$1/g; s/@CODE@/${3-}/g; $words" > "$homes/script"
  LC_ALL=$locale "$bin/vezado" --home "$homes/$1" --size "$size" --date 2030-02-13T12:00:00Z --seed 1 --dev \
    --script "$homes/script"
}

play Ann build.txt > "$homes/said" || { cat "$homes/said"; exit 1; }
"$bin/savefile" show "$homes"/Ann/zelk/*/Profile.Save > "$homes/profile"
grep -q '"Half a draft"' "$homes/profile"
grep -q '"cash": *777' "$homes/profile"
code=$(sed -n 's/.*codeInput.* "\([A-Z0-9]\{7\}\)"$/\1/p' "$homes/said")
mkdir "$homes/Bob"
mv "$homes/Ann/host" "$homes/Bob"  # both play on the one host
play Bob load.txt "$(echo "$code" | tr A-Z a-z)"
