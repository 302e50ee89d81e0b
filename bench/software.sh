#!/bin/sh
# What the game costs where no graphics card helps: the real program, drawn by Mesa in software.
#
#     software.sh BIN
#
# For each scene it says how much processor time a frame takes, with the driver's threads, and how many frames two cores
# make in a second if nothing else runs. The clock is the scripts' own, so every frame is 1/60 s of the game. The slowest
# frame counts where a screen opens: there the clock is real, and the driver has all cores.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
bin=$(cd "$1" && pwd)
homes=$(mktemp -d)
trap 'rm -rf "$homes"' EXIT
export LIBGL_ALWAYS_SOFTWARE=1

# play SCRIPT [OPTION...]: the second, fourth... figure of `cost` is the one without the way there.
play() {
  script=$1
  shift
  home=$homes/$script
  "$bin/savefile" new --home "$home" "$profile"
  taskset -c "$cores" xvfb-run -a -s "-screen 0 1920x1080x24" "$bin/vezado" --home "$home" --show --size 1920x1080 \
    --date 2030-02-13T12:00:00Z --seed 1 --script "$here/$script" "$@" 2>/dev/null | grep frames | sed -n 'n;p'
}

cores=0,1
profile=$here/software-crowd.json
echo "A crowd of thousands:"
VEZADO_MATCH="TownCentre Hard Standard resume unlocked" play software-crowd.txt --dev
profile=$here/../tests/scripts/profiles/gatherer.json
echo "A busy match:"
VEZADO_MATCH="TownCentre Medium Standard unlocked" play software.txt --dev
echo "The title, the home screen, and the settings at rest:"
play software-menus.txt
cores=0-$(($(nproc) - 1))
echo "The home screen, the maps and the knowledge as they open:"
play software-openings.txt --clock real
