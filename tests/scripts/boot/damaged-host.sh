#!/usr/bin/env bash
# damaged-host.sh BIN, under xvfb-run: the private host's database is damaged beyond reading. The game says so in its log,
# the player goes on with all that he has, and makes his account again, which backs it up.
set -euo pipefail
bin=$1
here=$(dirname "$0")
source "$here/../plain-day.sh"
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT
"$bin/savefile" new --home "$home" "$here/../profiles/advanced.json"

back_up() {
  LC_ALL=en_GB.UTF-8 "$bin/vezado" --home "$home" --date $plain_day --script - <<'END'
click Play within 20
expect vezadoMoney "12,500" within 20
click HomeScreen/Settings
expect no backupButton/cooldown
click backupButton
expect WebviewBackground within 30
page "createTab.click(); displayName.value='Ann'; email.value='ann@example.org'; password.value='melon seeds'; submit.click()"
wait 2
page "back.click()"
expect no WebviewBackground
expect backupButton/cooldown
END
}

back_up
head -c 8192 /dev/zero >"$home/host/services.sqlite"
back_up
grep 'private host: its database was damaged' "$home/log/vezado.log"
[ -e "$home/host/services.sqlite.damaged" ]
