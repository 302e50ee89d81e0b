#!/bin/sh
# A gift from the host's operator is shown until it is taken, and granted once. Needs a display for the login.
#
#     gift.sh BIN
set -eu
here=$(dirname "$0")
bin=$1
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT

play() { LC_ALL=en_GB.UTF-8 "$bin/vezado" --home "$home" --date 2030-02-13T12:00:00Z --script -; }

"$bin/savefile" new --home "$home" "$here/../profiles/gatherer.json"
play <<'END'
click Play within 20
click Settings
click backupButton
wait 1
page "createTab.click(); displayName.value='Ann'; email.value='ann@example.org'; password.value='melon seeds'; submit.click()"
wait 2
page "back.click()"
wait 2
END
"$bin/vezado-services" gift --data "$home/host" --to ann@example.org --loot VezadoMoney:250 --message "Happy birthday!"

# The game is closed over it.
play <<'END'
click Play within 20
expect "Happy birthday!" within 20
END
play <<'END'
click Play within 20
expect "Happy birthday!" within 20
expect vezadoMoney "100"
click titledMessagePopup/sheet
expect Rewards/Next
expect vezadoMoney "350"
END
play <<'END'
click Play within 20
expect HomeScreen/Play within 20
wait 3
expect no "Happy birthday!"
expect vezadoMoney "350"
END
