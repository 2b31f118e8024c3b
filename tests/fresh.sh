#!/usr/bin/env bash
# ./run needs nothing but packages.txt, and nothing else that is installed changes what it builds: fresh.sh SOURCE
# Configures its build twice: as this machine is, and with nothing for pkg-config and find_package to find but what the
# packages of packages.txt bring. Both must come out the same, without tests.
set -euo pipefail
cd "$1"
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

fault() { echo "$1"; exit 1; }
configure() { cmake --preset release -B "$work/build" "$@" > "$work/said" 2>&1 || fault "$(cat "$work/said")"; }

configure
[ ! -e "$work/build/tests" ] || fault "./run would configure the tests."
mv "$work/build/build.ninja" "$work/as-it-is"
rm -r "$work/build"

mapfile -t listed < <(sed 's/#.*//' packages.txt | xargs -n 1)
apt-cache depends --recurse --installed --no-{recommends,suggests,conflicts,breaks,replaces,enhances} "${listed[@]}" \
  > "$work/needed"
declare -A needed
while read -r package; do needed[$package]=1; done < <(grep '^[a-z0-9]' "$work/needed")
mkdir "$work/pkgconfig"
dpkg-query -S '*.pc' '*Config.cmake' | sed 's/\(:[a-z0-9]*\)\?: / /' > "$work/offered"
hidden=() found=()
while read -r package file; do
  name=${file##*/}
  if [[ $name = *.pc ]]; then
    [ -z "${needed[$package]:-}" ] || found+=("$file")
  elif [ -z "${needed[$package]:-}" ]; then
    hidden+=("-DCMAKE_DISABLE_FIND_PACKAGE_${name%Config.cmake}=ON")
  fi
done < "$work/offered"
ln -sf -t "$work/pkgconfig" "${found[@]}"

PKG_CONFIG_LIBDIR=$work/pkgconfig configure "${hidden[@]}"
diff "$work/as-it-is" "$work/build/build.ninja" > "$work/changes" ||
  fault "A package that is not in packages.txt changes what ./run builds: $(head -20 "$work/changes")"
