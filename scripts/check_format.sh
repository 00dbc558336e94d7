#!/usr/bin/env bash
# Checks that all code is written as clang-format 22 writes it. With --mend it writes it so. Other versions differ.
set -euo pipefail
cd "$(dirname "$0")/.."
format=$(command -v clang-format-22 || command -v clang-format || echo false)
if ! "$format" --version | grep -q 'version 22\.'; then
    echo "Format: not checked, as there is no clang-format 22 here."
    [ "${1:-}" != --mend ]  # to mend nothing is a failure
    exit
fi
how=(--dry-run -Werror)
[ "${1:-}" != --mend ] || how=(-i)
if find src localserver tests benchmarks tools -name '*.h' -print0 -o -name '*.cpp' -print0 |
    xargs -0 -n 40 -P "$(nproc)" "$format" "${how[@]}"; then
    echo "Format: all code is written alike."
else
    echo "scripts/check_format.sh --mend writes it as it should be." >&2
    exit 1
fi
