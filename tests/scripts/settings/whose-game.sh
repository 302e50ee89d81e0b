#!/usr/bin/env bash
# whose-game.sh BIN, under xvfb-run: whoever logs in finds his own game, alone and at a friend's host, and whoever was
# there before him has his own again after the log-out.
set -euo pipefail
bin=$1
here=$(dirname "$0")
source "$here/../plain-day.sh"
homes=$(mktemp -d)
coproc host { exec "$bin/vezado-services" --data "$homes/host" --port 0 --relay-port 0 --date $plain_day; }
trap 'kill $host_PID; wait; rm -rf "$homes"' EXIT
read -r -t 20 _ _ url <&"${host[0]}"

# play HOME [OPTION...] <SCRIPT
play() { LC_ALL=en_GB.UTF-8 "$bin/vezado" --home "$homes/$1" --date $plain_day --seed 1 "${@:2}" --script -; }
# Lines of scripts: on the account page, back from it, and what a player does at the title.
new_account() { echo "page \"createTab.click(); displayName.value='$1'; $(sign_in "$1")\""; }
log_in() { echo "page \"loginTab.click(); $(sign_in "$1")\""; }
sign_in() { echo "email.value='$1@example.org'; password.value='melon seeds'; submit.click()"; }
leave_page='wait 2
page "back.click()"
expect no WebviewBackground'
open_page='click IvePlayedBeforeButton within 20
expect WebviewBackground within 30
wait 1'
open_settings='click Play within 20
click HomeScreen/Settings within 20'
log_out='click Account
expect WebviewBackground within 30
wait 1
page "logOut.click()"
expect Title/IvePlayedBeforeButton within 30'
begins_anew='expect Title/PlayerName within 30
click Play within 20'

# Ann and Bob have a game each. She has had an account alone, and takes her game along to the host.
for player in Ann:advanced Bob:gatherer; do
  "$bin/savefile" new --home "$homes/${player%:*}" "$here/../profiles/${player#*:}.json"
done
play Ann <<END
$open_settings
click backupButton
expect WebviewBackground within 30
$(new_account Ann)
$leave_page
END
for player in Ann Bob; do
  play $player --services "$url" <<END
$open_page
$(new_account $player)
click useLocal within 30
$leave_page
$open_settings
END
done
play Ann --services "$url" <<END
$open_settings
$log_out
END
play Ann --services none --dev <<END
click Play within 20
expect HomeScreen/Play within 20
key F12
click "Add acorns"
expect vezadoMoney "12,600"
END

# At the host Bob gets his own game there, and then she hers, with all that she has earned since.
play Ann --services "$url" <<END
$open_page
$(log_in Bob)
$leave_page
expect Title/PlayerName "Bob"
$open_settings
expect vezadoMoney "100"
$log_out
$open_page
$(log_in Ann)
$begins_anew
expect vezadoMoney "12,600" within 20
END
play Ann --services none <<END
click Play within 20
expect vezadoMoney "12,600" within 20
END

# On a new machine she has only seen the tutorial before she logs in, and is not asked. Alone the title leads to her game.
"$bin/savefile" new --home "$homes/new" "$here/../profiles/newcomer.json"
play new --services "$url" <<END
$open_settings
click backupButton
expect WebviewBackground within 30
$(log_in Ann)
$begins_anew
expect vezadoMoney "12,600" within 20
END
play new --services none <<END
click IvePlayedBeforeButton within 20
expect vezadoMoney "12,600" within 20
END

# Bob visits somebody who has no account. The game may end before he has chosen.
"$bin/savefile" new --home "$homes/desk" "$here/../profiles/advanced.json"
for choice in "expect useRemote" "click useRemote"; do
  play desk --services "$url" <<END
expect no Title/PlayerName
$open_page
$(log_in Bob)
$choice within 30
wait 3
END
done
play desk --services "$url" <<END
expect Title/PlayerName "Bob"
$open_settings
key Escape
expect vezadoMoney "100"
click HomeScreen/Settings
$log_out
click Play
expect vezadoMoney "12,500" within 20
END
