#!/usr/bin/env bash
# test_installed.sh BUILD: installs what is built there into a folder, and opens the game from it. A new player gets as far
# as their first gift, with servers that start with the game, again when they break off, and end after it.
set -euo pipefail
folder=$(mktemp -d) port=$((20000 + $$ % 120 * 100))  # a game also finds servers that stand a little further on
trap '[ $? = 0 ] || tail -v -n 50 "$folder"/*.log; kill $(jobs -p) 2>/dev/null || true; rm -rf "$folder"' EXIT
wait_for() {  # a command that succeeds, for a minute at most
    for _ in {1..600}; do "$@" && return; sleep 0.1; done
    return 1
}
answers() { (exec 3<>"/dev/tcp/127.0.0.1/$port") 2>/dev/null; }
is_over() { ! answers; }
servers() { grep -lsz "^$port$" /proc/[0-9]*/cmdline || true; }
are_back() { [ -n "$(servers)" ] && [ "$(servers)" != "$first" ] && answers; }

export SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy
export ASAN_OPTIONS=detect_leaks=0  # the font library keeps its own until the end; the other tests look for leaks
unset XDG_RUNTIME_DIR               # the reminders there are a player's own
umask 077
cmake --install "$1" --prefix "$folder/usr" >"$folder/install.log"
[ -z "$(find "$folder/usr/"* -type d ! -perm -005)" ] || { echo "Other users can't open it."; exit 1; }
if command -v desktop-file-validate >/dev/null; then desktop-file-validate "$folder/usr/share/applications/tilvora.desktop"; fi
XDG_DATA_HOME=$folder/home XDG_CACHE_HOME=$folder/home "$folder/usr/bin/tilvora" port=$port --press btnOK \
    --log "$folder/tilvora.log" >"$folder/said.log" 2>&1 &
wait_for grep -q "Pressed btnOK" "$folder/said.log"
answers
first=$(servers)
kill -9 "$(basename "$(dirname "$first")")"
wait_for are_back
kill %1
wait %1
wait_for is_over
