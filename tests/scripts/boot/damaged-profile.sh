#!/usr/bin/env bash
# damaged-profile.sh BIN: with both copies of the profile damaged the game begins anew and says why.
set -euo pipefail
bin=$1
source "$(dirname "$0")/../plain-day.sh"
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT
"$bin/savefile" new --home "$home" "$(dirname "$0")/../profiles/advanced.json"
profile=$(echo "$home"/zelk/*/Profile.Save)
echo rubbish | tee "$profile" >"${profile%.Save}.bak"

LC_ALL=en_GB.UTF-8 "$bin/vezado" --home "$home" --services none --date $plain_day --script - <<END
click Play within 20
expect "A fresh start" within 20
wait 1
check
click "OK"
expect no "A fresh start"
END
