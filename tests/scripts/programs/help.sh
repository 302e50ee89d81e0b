#!/bin/sh
# Every program of tools/ answers --help and --version, with status 0.
#
#     help.sh BIN VERSION
set -eu
fail() { echo "$*" >&2; exit 1; }

for source in "$(dirname "$0")"/../../../tools/*.cpp; do
  name=$(basename "$source" .cpp)
  help=$("$1/$name" --help </dev/null) || fail "$name --help ends with $?"
  case $help in *"$name"*) ;; *) fail "$name --help does not speak of $name: $help" ;; esac
  version=$("$1/$name" --version </dev/null) || fail "$name --version ends with $?"
  [ "$version" = "$name $2" ] || fail "$name --version says: $version"
done
