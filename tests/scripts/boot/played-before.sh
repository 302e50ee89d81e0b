#!/usr/bin/env bash
# played-before.sh BIN: a new player has begun where somebody else has played, and the title leads back to that one.
set -euo pipefail
bin=$1
source "$(dirname "$0")/../plain-day.sh"
homes=$(mktemp -d)
trap 'rm -rf "$homes"' EXIT

play() { LC_ALL=en_GB.UTF-8 "$bin/vezado" --home "$homes/new" --services none --date $plain_day --script -; }

"$bin/savefile" new --home "$homes/old" "$(dirname "$0")/../profiles/newcomer.json"
play <<END
click Play within 20
expect TutorialScreen within 20
END
cp -a "$homes"/old/zelk/*-*-*-*-* "$homes/new/zelk"
play <<END
click Play within 20
expect TutorialScreen within 20
END
play <<END
click IvePlayedBeforeButton within 20
expect vezadoMoney "2,100" within 20
END
play <<END
click Play within 20
expect vezadoMoney "2,100" within 20
END
