#!/bin/sh
# Plays scripts with the real program, one run each, in one fresh home: the second finds what the first has left.
#
#     play.sh BIN [--profile NAME] [--language English|German] [--match "MAP ..."] [OPTION VALUE | --dev]... SCRIPT...
#
# NAME is a file of profiles/ without its ending, or a path; without one the player is new. The other options are the
# program's (--size, --services, --date). A script is a file below this folder, a path, or - for standard input.
# Options between scripts hold from there on: another --date is another day.
set -eu
here=$(dirname "$0")
. "$here/plain-day.sh"
bin=$1
shift
home=$(mktemp -d)
trap 'rm -rf "$home"' EXIT

# Says which source has changed since the game was built. Only ninja knows that: it takes "include build.ninja" for
# another build file than the one that CMake would have to write anew first. An installed game has none.
warn_if_old() {
  build=$(dirname "$bin")
  [ -f "$build/build.ninja" ] || return 0
  echo "include build.ninja" | ninja -C "$build" -f /dev/stdin -n -d explain vezado 2>&1 |
    sed -n 's|.*output \(.*\) older than most recent input \(/.*\) (.*|\1 \2|p' | head -n 1 | while read -r output source; do
      # A file that an editor replaces changes its folder, too.
      changed=$(find "$source" -maxdepth 1 -type f -newer "$build/$output" | head -n 1)
      echo "play.sh: $(realpath --relative-to=. "${changed:-$source}") is newer than the game: run ninja -C $build vezado" >&2
    done
}
[ -n "${CTEST_INTERACTIVE_DEBUG_MODE:-}" ] || warn_if_old  # which ctest sets for its tests

# The file of that name here, else the name as it is.
find_file() { if [ -f "$here/$1" ]; then echo "$here/$1"; else echo "$2"; fi; }

player= played=
locale=en_GB.UTF-8
options="--date $plain_day"
while [ $# -gt 0 ]; do
  case $1 in
    --profile)
      player=$2 profile=$(find_file "profiles/$2.json" "$2")
      [ -f "$profile" ] || { echo "play.sh: there is no profile '$2', but" $(cd "$here/profiles" && ls | sed 's/\.json$//') >&2; exit 2; }
      "$bin/savefile" new --home "$home" "$profile" ;;
    --language) [ "$2" = English ] || locale=de_DE.UTF-8 ;;
    --match) player=any; export VEZADO_MATCH="$2"; options="$options --dev" ;;
    --dev) options="$options $1"; shift; continue ;;
    --*) options="$options $1 $2" ;;
    *)
      LC_ALL=$locale "$bin/vezado" --home "$home" $options --script "$(find_file "$1" "$1")" || {
        status=$?
        [ -n "$player" ] || echo "play.sh: a new player sees no menus before his first match: add --profile advanced" >&2
        exit $status
      }
      played=yes; shift; continue ;;
  esac
  shift 2
done
[ -n "$played" ] || { echo "play.sh: no script is named, so nothing was played: write menus/diary.txt, for instance" >&2; exit 2; }
