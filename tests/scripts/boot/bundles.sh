#!/usr/bin/env bash
# bundles.sh BIN: a copy of the game whose assets are bundles: in its package, then on its host, where one is damaged
# at first.
set -euo pipefail
bin=$1
source "$(dirname "$0")/../plain-day.sh"
work=$(mktemp -d -p "$bin/..")
trap '[ $? = 0 ] || cat "$work/log"; rm -rf "$work"' EXIT

copy() {
  mkdir "$work/$1"
  cp -al "$bin"/{vezado,vezado-services,services.json,www,assets} "$work/$1"
}
play() {  # FORM SCRIPT ARGUMENT...
  printf '%b\n' "$2" | "$work/$1/vezado" --home "$work/$1/home" --date $plain_day --script - "${@:3}" 2>"$work/log"
}
title="expect Play\nshot $work/title.png"

copy streaming
"$bin/bundle" "$work/streaming/assets"
test ! -e "$work/streaming/assets/model.bytes"
play streaming "$title" --services none
if grep -i error "$work/log"; then exit 1; fi

copy remote
"$bin/bundle" "$work/remote/assets" "$work/remote/www"
data=$(find "$work/remote/www" -name kavu_megabundle)
cp "$data" "$work/sound"
printf x | dd of="$data" bs=1 seek=100 conv=notrunc status=none
play remote "wait 4\ntexts" | grep "Waiting for a connection"
grep -q 'hash or CRC' "$work/log"
cp "$work/sound" "$data"
play remote "$title"
play remote "$title" --services none  # from the cache
if grep -i error "$work/log"; then exit 1; fi
