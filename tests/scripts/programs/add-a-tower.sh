#!/usr/bin/env bash
# A designer follows "Add a tower" of docs/content.md. The check names each step that he has left out, and then the
# tower of that page wins a few rounds.
#
#     add-a-tower.sh BIN
set -euo pipefail
root=$(cd "$(dirname "$0")/../../.." && pwd)
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cp -r "$root/content" "$folder"
cd "$folder"
fail() { echo "$*" >&2; exit 1; }
check() { "$1/content" check content >/dev/null 2>faults || true; }
names() { grep -qF "$1" faults || fail "the check does not say \"$1\" but: $(head -5 faults)"; }
edit() { # FILE SED-COMMAND
  sed -i.old "$2" "$1"
  ! cmp -s "$1" "$1.old" || fail "$1 is not as the page says"
  rm "$1.old"
}

sed -n '/^## Add a tower/,/^## /{/^```xml/,/^```$/{/^```/!p}}' "$root/docs/content.md" >content/game/towers/PeaVezado.xml
check "$1"
names "game/towers/PeaVezado.xml:4: nobody can buy 'PeaVezado': put it into the list of towers in game/shop.xml"

edit content/game/shop.xml 's/\bDartVezado\b/DartVezado PeaVezado/'
check "$1"
names "'Tower:Primary' in levelUnlocks stands for one"
names "game/towers/PeaVezado.xml:4: there is no sprite 'Portraits/PeaVezado/00'"
names "game/towers/PeaVezado.xml:4: there is no English text 'PeaVezado', 'PeaVezado Description'"

edit content/game/ranks.xml '0,/\(<Rank n="[0-9]*" after="[0-9]*" levelUnlocks="\)/s//\1Tower:Primary,/'  # not in a <repeat>
sed 's/DartVezado/PeaVezado/g' content/art/towers/DartVezado.svg >content/art/towers/PeaVezado.svg
check "$1"
names "game/towers/PeaVezado.xml:4: there is no picture 'Towers/PeaVezado/00'"

edit content/display/towers.xml 's|^</document>|<Family id="PeaVezado"/></document>|'
sed -n 's/.*<\(Upgrade\|Vezado\) name="\([^"]*\)".*/\2,Peas\n\2 Description,Peas/p' content/game/towers/PeaVezado.xml |
  tee -a content/texts/English/towers.txt >>content/texts/German/towers.txt
check "$1"
[ ! -s faults ] || fail "after all steps: $(cat faults)"

"$1/content" build content game.bytes
cat >peas.txt <<'END'
then place PeaVezado as pea
then upgrade pea 0 1 0 1
then place PeaVezado as second
then upgrade second 2 2 2
END
"$1/match" --data game.bytes --content content --map TownCentre --difficulty Easy --rounds 8 --script peas.txt >events
! grep -E "refused|lost" events || fail "the peas let something through"
