#!/usr/bin/env bash
# run_tests.sh PROGRAM: runs its tests, or the shard that GTEST_SHARD_INDEX names, and shows only the cases that fail.
# A leak check can stumble over a thread that is just ending. It says so, no case has failed, and the tests run once more;
# a fault counts at once.
for _ in 1 2; do
    output=$("$@" 2>&1)
    code=$?
    [[ $code != 0 && $output == *"LeakSanitizer has encountered a fatal error"* && $output != *"[  FAILED  ]"* ]] || break
done
[ $code = 0 ] || awk '{ held = held $0 "\n" }
    /^\[       OK/ { held = "" }
    /^\[  FAILED/ { printf "%s", held; held = "" }
    END { printf "%s", held }' <<<"$output"
exit $code
