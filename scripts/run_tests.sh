#!/usr/bin/env bash
# run_tests.sh PROGRAM: runs its tests, or the shard that GTEST_SHARD_INDEX names. Shows how that ended, and of the cases
# only those that fail, or the one that is still at work after 15 minutes.
folder=$(mktemp -d) || exit 1
trap 'rm -rf "$folder"' EXIT  # with what a stopped test leaves behind
# Some kernels lay memory out so widely at random that race checks can't start, unless they are told not to.
steady=$(setarch -R echo setarch -R 2>/dev/null)
output=$(TMPDIR=$folder $steady timeout --foreground --signal=KILL 900 "$@" 2>&1)
code=$?
if [[ $output == *"ThreadSanitizer: "@("unexpected memory mapping"|"encountered an incompatible memory layout")* ]]; then
    echo "Races can't be checked in this container until its host runs: sudo sysctl vm.mmap_rnd_bits=28"
    exit 77  # for ctest: skipped
fi
awk '{ held = held $0 "\n" }
    /^\[       OK/ { held = "" }
    /^\[  FAILED/ { printf "%s", held; held = "" }
    END { printf "%s", held }' <<<"$output"
exit $code
