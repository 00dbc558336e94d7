#!/usr/bin/env bash
# Installs the packages of packages.txt, and those named as arguments, that this machine lacks. Says nothing when all
# are there.
set -euo pipefail
here=$(cd "$(dirname "$0")" && pwd)
mapfile -t wanted < <(grep -vE '^(#|$)' "$here/packages.txt")
wanted+=("$@")

if ! command -v dpkg-query >/dev/null || ! command -v apt-get >/dev/null; then
    missing=()
    for tool in c++ cmake ninja pkg-config python3; do command -v "$tool" >/dev/null || missing+=("$tool"); done
    if [ ${#missing[@]} -gt 0 ]; then
        echo "This is not Debian or a relative of it, and these are missing: ${missing[*]}." >&2
        echo "Install them and the libraries listed in scripts/packages.txt, then try again." >&2
        exit 1
    fi
    exit 0
fi

installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' "${wanted[@]}" 2>/dev/null | sed -n 's/^installed //p' || true)
missing=()
for package in "${wanted[@]}"; do grep -qxF "$package" <<<"$installed" || missing+=("$package"); done
[ ${#missing[@]} -eq 0 ] && exit 0

echo "Installing what is missing: ${missing[*]}"
as_root=()
if [ "$(id -u)" -ne 0 ]; then
    if ! command -v sudo >/dev/null; then
        echo "Packages can only be installed by root, and there is no sudo. Ask for: apt-get install ${missing[*]}" >&2
        exit 1
    fi
    as_root=(sudo)
fi

# apt-get, as soon as no other package manager is at work.
apt_get() {
    local said waited=0 patience=600  # seconds; the system's own updates take some minutes
    until said=$("${as_root[@]}" env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" 2>&1 >/dev/null); do
        if ! grep -q 'Could not get lock' <<<"$said"; then
            echo "$said" >&2
            exit 1
        fi
        if [ $waited -ge $patience ]; then
            echo "Another package manager is still at work after $((patience / 60)) minutes. Try again when it is done." >&2
            exit 1
        fi
        [ $waited -gt 0 ] || echo "Another package manager is at work. Waiting for it ..."
        sleep 5
        waited=$((waited + 5))
    done
    [ -z "$said" ] || echo "$said" >&2
}
apt_get update
apt_get install -y --no-install-recommends "${missing[@]}"
