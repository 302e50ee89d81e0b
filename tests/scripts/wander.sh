#!/bin/sh
# wander.sh BIN PROFILE [OPTION VALUE]...: random play (wander.cpp) in a fresh home. PROFILE is one of profiles/, or `new`.
set -eu
bin=$1
profile=$2
shift 2
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT
[ "$profile" = new ] || "$bin/savefile" new --home "$home" "$(dirname "$0")/profiles/$profile.json"
env -u DISPLAY -u WAYLAND_DISPLAY "$bin/../tests/wander" "$bin" --home "$home" "$@"
