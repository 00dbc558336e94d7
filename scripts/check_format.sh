#!/usr/bin/env bash
# Checks that all code is written as .clang-format says. With --mend it writes it so.
set -euo pipefail
cd "$(dirname "$0")/.."
how=(--dry-run -Werror)
[ "${1:-}" != --mend ] || how=(-i)
if git ls-files -z -- '*.h' '*.cpp' | xargs -0 -n 40 -P "$(nproc)" clang-format "${how[@]}"; then
    echo "Format: all code is written alike."
else
    echo "scripts/check_format.sh --mend writes it as it should be." >&2
    exit 1
fi
