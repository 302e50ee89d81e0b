#!/usr/bin/env bash
# full-disk.sh BIN: while the profile cannot be written the game says so once and goes on.
set -euo pipefail
bin=$1
source "$(dirname "$0")/../plain-day.sh"
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT
"$bin/savefile" new --home "$home" "$(dirname "$0")/../profiles/advanced.json"
profile=$(echo "$home"/zelk/*/Profile.Save)
mkdir "$(dirname "$profile")/Profile.temp"  # where every save is written first
before=$(cksum <"$profile")

LC_ALL=en_GB.UTF-8 "$bin/vezado" --home "$home" --services none --date $plain_day --script - <<END
click Play within 20
expect "Not saved" within 20
wait 1
check
click "OK"
click HomeScreen/Settings
key Escape
expect HomeScreen
expect no "Not saved"
END
[ "$(cksum <"$profile")" = "$before" ]
