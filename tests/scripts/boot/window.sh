#!/bin/sh
# window.sh BIN: a window of no given size takes most of the desktop, also of one with four times the usual pixels.
set -eu
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT

for sizes in 3840x2160:3264x1836 1280x720:1088x612; do
  echo "shot $folder/shot.png" |
    xvfb-run --auto-servernum --server-args "-screen 0 ${sizes%:*}x24" "$1/vezado" --home "$folder/home" --script - --show
  # The width and height of a PNG are the big-endian numbers at its 16th byte.
  shown=$(od -An -j16 -N8 --endian=big -td4 "$folder/shot.png" | awk '{ print $1 "x" $2 }')
  test "$shown" = "${sizes#*:}" || { echo "on a desktop of ${sizes%:*} the window has $shown" >&2; exit 1; }
done
