#!/usr/bin/env bash
# run_tests.sh PROGRAM: runs its tests, or the shard that GTEST_SHARD_INDEX names, and shows only the cases that fail, or
# the one that is still at work after 15 minutes. What they write goes into a folder of their own.
folder=$(mktemp -d) || exit 1
trap 'rm -rf "$folder"' EXIT
output=$(TMPDIR=$folder TEST_TMPDIR=$folder timeout --foreground --signal=KILL 900 "$@" 2>&1)
code=$?
[ $code = 0 ] || awk '{ held = held $0 "\n" }
    /^\[       OK/ { held = "" }
    /^\[  FAILED/ { printf "%s", held; held = "" }
    END { printf "%s", held }' <<<"$output"
exit $code
