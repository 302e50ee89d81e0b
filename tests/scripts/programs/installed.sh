#!/bin/sh
# The installed game, moved elsewhere and started by its desktop entry's command, finds its files and its host.
#
#     installed.sh BIN CMAKE
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../plain-day.sh"
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT

# With a component CMake writes its list of files beside that of a real installation, which belongs to root.
"$2" --install "$1/.." --component Unspecified --prefix "$folder/first" >/dev/null
prefix="$folder/some place"
mv "$folder/first" "$prefix"
cd /

entry() { sed -n "s/^$1=//p" "$prefix/share/applications/vezado-defence.desktop"; }
test -s "$prefix/share/icons/hicolor/256x256/apps/$(entry Icon).png"
"$prefix/bin/vezado-services" --version
"$prefix/lib/vezado-defence/vezado-webview" --version
! readelf --sections "$prefix/lib/vezado-defence/vezado" | grep -q debug_info
LC_ALL=en_GB.UTF-8 "$prefix/bin/$(entry Exec)" --home "$folder/home" --date $plain_day --script "$here/../boot/title.txt"
test -d "$folder/home/host" || { echo "the private host did not start" >&2; exit 1; }
