# Sourced by run and check: installs the packages that are missing and builds a preset.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

install_packages() {
  # Asking for packages takes a moment, so a list that was found complete is not asked for again.
  local stamp=build/packages-installed
  [ packages.txt -ot "$stamp" ] && return
  local wanted missing
  wanted=$(sed 's/#.*//' packages.txt)
  missing=$(for package in $wanted; do
    [ "$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || echo "$package"
  done)
  if [ -n "$missing" ]; then
    echo "Installing: "$missing >&2
    local sudo=
    [ "$(id -u)" = 0 ] || sudo=sudo
    $sudo apt-get update -qq >&2
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >&2
  fi
  mkdir -p build
  touch "$stamp"
}

# build PRESET [TARGET ...]: quiet when there is nothing to do, everything when it fails.
build() {
  local preset=$1 log=build/$1.log
  shift
  if [ ! -e "build/$preset/build.ninja" ]; then
    echo "Building Marqel ($preset): the first time takes some minutes." >&2
    cmake --preset "$preset" > "$log" 2>&1 || { cat "$log" >&2; return 1; }
  fi
  if [ -t 2 ] || [ -n "${CI:-}" ]; then
    ninja --quiet -C "build/$preset" "$@" >&2
  else
    ninja --quiet -C "build/$preset" "$@" > "$log" 2>&1 || { cat "$log" >&2; return 1; }
  fi
}
