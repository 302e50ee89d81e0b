#!/usr/bin/env bash
# account.sh BIN, under xvfb-run: a player makes an account in the web view and backs up. On a second machine he logs in,
# is asked which of the two profiles to keep, and goes on with that of the cloud until he logs out.
set -euo pipefail
bin=$1
here=$(dirname "$0")
source "$here/../plain-day.sh"
data=$(mktemp -d)
coproc host { exec "$bin/vezado-services" --data "$data" --port 0 --relay-port 0 --date $plain_day; }
trap 'kill $host_PID; wait; rm -rf "$data"' EXIT
read -r -t 20 _ _ url <&"${host[0]}"
signIn="email.value='ann@example.org'; password.value='melon seeds'; submit.click()"

"$here/../play.sh" "$bin" --profile advanced --services "$url" - <<END
click Play within 20
click HomeScreen/Settings within 20
expect no backupButton/cooldown
click backupButton
expect WebviewBackground within 30
key Escape    # leaves the screen below as it is
page "createTab.click(); displayName.value='Ann'; $signIn"
click useLocal within 30
wait 2
page "back.click()"
expect no WebviewBackground
expect backupButton/cooldown
click backupButton
expect backupSucceeded
END

"$here/../play.sh" "$bin" --profile gatherer --services "$url" - <<END
click Play within 20
click HomeScreen/Settings within 20
click backupButton
expect WebviewBackground within 30
page "loginTab.click(); $signIn"
expect useRemote within 30
wait 1
check
click useRemote
expect Title/PlayerName "Ann" within 30
click Play
expect vezadoMoney "12,500" within 20
click HomeScreen/Settings
click Account
expect WebviewBackground within 30
wait 1
page "logOut.click()"
expect Title/IvePlayedBeforeButton within 30
END

# The host keeps only events whose signature is right.
for event in startSession deviceModel accountMerged; do grep -qa $event "$data"/*.*; done
