#!/usr/bin/env bash
# siege.sh BIN: two friends meet and play while a stranger attacks their host by all means, from 70 addresses. They
# notice nothing. It takes minutes, is no test, and needs a network of its own, in which it may have any address.
if [ -z "${BESIEGED:-}" ]; then exec env BESIEGED=1 unshare --map-root-user --net "$0" "$@"; fi
ip link set lo up
ip address add 192.0.2.1/32 dev lo
addresses=(192.0.2.1)
for n in $(seq 70); do
  ip address add "2001:db8::$n/128" dev lo nodad
  addresses+=("2001:db8::$n")
done

bin=$1
source "$(dirname "$0")/table.sh"
serve --listen ::  # the players knock at the relay themselves, without the meddler
mkfifo "$work/raid"
"$bin/raider" "${url##*:}" "$relay" "${addresses[@]}" <"$work/raid" >"$work/raider.log" &
pid[raider]=$!
exec {raid}>"$work/raid"
sleep 3

player ann
player bob
to_coop ann; to_coop bob
say ann 'click Create' 'click Two' 'click TownCentre' 'click Easy' 'click Standard' 'expect CoopLobbyScreen' 'wait 0.5'
join bob "$(text ann txtGameCode)"
say ann 'expect Seat2 "Guest_2"' 'click readyButton'
for name in ann bob; do say $name 'click eventPopup/ok within 60'; done
build ann
build bob
say ann 'click pauseButton' 'click continuousPlayToggle' 'wait 0.3' 'key Escape' 'click eventPopup/ok' 'wait 0.5'
hurry ann
for name in ann bob; do say $name 'expect Round "5/40" within 120'; done
! grep -h 'The relay is lost' "$work/ann.log" "$work/bob.log"
hashes() { grep '^hash ' "$work/$1.log"; }
count=$(($(hashes ann | wc -l) - 2))
[ "$count" -gt 5 ]
diff <(hashes ann | head -n $count) <(hashes bob | head -n $count)

echo >&"$raid"
wait "${pid[raider]}"
cat "$work/raider.log"
