#!/usr/bin/env bash
# whose-game.sh BIN, under xvfb-run: two players use one computer at a friend's host, and each gets his own game. Nobody
# is asked to choose between a game and one in which nothing has been done.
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

# Ann and Bob have a game each. Hers is on this computer, where she also plays alone.
for player in Ann:advanced Bob:gatherer; do
  "$bin/savefile" new --home "$homes/${player%:*}" "$here/../profiles/${player#*:}.json"
  play "${player%:*}" --services "$url" <<END
$open_settings
click backupButton
expect WebviewBackground within 30
$(new_account "${player%:*}")
$leave_page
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
$leave_page
click Play
expect vezadoMoney "12,600" within 20
END
play Ann --services none <<END
click Play within 20
expect vezadoMoney "12,600" within 20
END

# On a new machine she has only seen the tutorial before she logs in.
play new --services "$url" <<END
click Play within 20
expect TutorialScreen within 20
END
play new --services "$url" <<END
$open_page
$(log_in Ann)
$leave_page
click Play
expect vezadoMoney "12,600" within 20
END

# Carl's account is from a new machine, where he logs out before he has begun, and his game on another.
play Carl --services "$url" <<END
$open_page
$(new_account Carl)
wait 2
page "logOut.click()"
$open_page
$(log_in Carl)
$leave_page
click Play
expect TutorialScreen within 20
END
"$bin/savefile" new --home "$homes/desk" "$here/../profiles/advanced.json"
play desk --services "$url" <<END
$open_settings
click backupButton
expect WebviewBackground within 30
$(log_in Carl)
$leave_page
expect no useRemote
key Escape
expect vezadoMoney "12,500"
END
