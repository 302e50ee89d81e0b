#!/usr/bin/env bash
# cloud.sh BIN, under xvfb-run: a player at a friend's host puts an old home back, plays on two machines, and logs out.
# Nothing of his is lost on the way.
set -euo pipefail
bin=$1
here=$(dirname "$0")
homes=$(mktemp -d)
date=2030-01-04T12:00:00Z
coproc host { exec "$bin/vezado-services" --data "$homes/host" --port 0 --relay-port 0 --date $date; }
trap 'kill $host_PID; wait; rm -rf "$homes"' EXIT
read -r -t 20 _ _ url <&"${host[0]}"
signIn="email.value='ann@example.org'; password.value='melon seeds'; submit.click()"

# play MACHINE [OPTION...] <SCRIPT, an hour after the last time
hour=11
play() {
  hour=$((hour + 1))
  LC_ALL=en_GB.UTF-8 "$bin/vezado" --home "$homes/$1" --date 2030-01-04T$hour:00:00Z --seed 1 "${@:2}" --script -
}

"$bin/savefile" new --home "$homes/desk" "$here/../profiles/gatherer.json"
play desk --services "$url" <<END
click Play within 20
click HomeScreen/Settings within 20
click backupButton
expect WebviewBackground within 30
page "createTab.click(); displayName.value='Ann'; $signIn"
click useLocal within 30
wait 2
page "back.click()"
expect no WebviewBackground
expect backupButton/cooldown
END
cp -a "$homes/desk" "$homes/last-week"

# What the chest gives cannot be written, but backed up. With the old home it is there again, unasked.
mkdir "$(dirname "$homes"/desk/zelk/*/Profile.Save)/Profile.temp"
play desk --services "$url" <<END
click Play within 20
expect vezadoMoney "100" within 20
wait 2
click Chest
wait 1
click Rewards/Next
expect "Not saved"
click "OK"
expect Day0 "Today"
wait 1
key Escape
expect HomeScreen/Play within 20
expect vezadoMoney "140"
click HomeScreen/Settings
click backupButton
expect backupSucceeded
END
rm -r "$homes/desk"
mv "$homes/last-week" "$homes/desk"
play desk --services "$url" <<END
click Play within 20
expect vezadoMoney "140" within 20
END

# On the laptop he has another game, which he keeps. The desk goes on with that, unasked.
"$bin/savefile" new --home "$homes/laptop" "$here/../profiles/advanced.json"
play laptop --services "$url" <<END
click Play within 20
click HomeScreen/Settings within 20
click backupButton
expect WebviewBackground within 30
page "loginTab.click(); $signIn"
click useLocal within 30
wait 3
END
play desk --dev --services "$url" <<END
click Play within 20
expect vezadoMoney "12,500" within 20
expect HomeScreen/Play within 20
key F12
click "Add acorns"
expect vezadoMoney "12,600"
click HomeScreen/Achievements
wait 2
END

# Meanwhile he has played on the laptop too, alone. With the cloud's profile that match is gone. Closing the game instead
# of an answer is no fault.
VEZADO_MATCH="TownCentre Easy Standard" play laptop --dev --services none <"$here/../match/two-rounds.txt"
for choice in expect click; do
  play laptop --services "$url" <<END
click Play within 20
$choice useRemote within 30
END
done
if grep 'error: ' "$homes/laptop/log/vezado.log"; then exit 1; fi
play laptop --services "$url" <<END
click Play within 20
expect vezadoMoney "12,600" within 20
click HomeScreen/Play
wait 1
expect TownCentre
expect no TownCentre/continueIcon
END

# He logs out there, and is at home again where he plays alone. The title leads back to him, too.
play desk --services "$url" <<END
click Play within 20
click HomeScreen/Settings within 20
click Account
expect WebviewBackground within 30
wait 1
page "logOut.click()"
expect Title/IvePlayedBeforeButton within 30
click Play
expect TutorialScreen within 20
END
[ -z "$(find "$homes/desk/zelk" -name 'identity-*')" ]
play desk --services none <<END
click Play within 20
expect vezadoMoney "12,600" within 20
END
play desk --services "$url" <<END
click IvePlayedBeforeButton within 20
expect WebviewBackground within 30
wait 2
page "loginTab.click(); $signIn"
expect Title/PlayerName "Ann" within 30
click Play within 20
expect vezadoMoney "12,600" within 20
END
