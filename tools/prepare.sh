# Sourced by run and check: installs the packages that are missing and builds a preset.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# install_packages LIST: one line when it works, all that apt said when it fails.
install_packages() {
  # Asking for packages takes a moment, so a list that was found complete is not asked for again.
  local list=$1 stamp=build/installed-${1//\//-} log=build/install.log
  [ "$list" -ot "$stamp" ] && return
  mkdir -p build
  local missing=() package
  for package in $(sed 's/#.*//' "$list"); do
    [ "$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
  done
  if [ ${#missing[@]} -gt 0 ]; then
    echo "Installing ${#missing[@]} Debian packages of $list ..." >&2
    local sudo=
    [ "$(id -u)" = 0 ] || sudo=sudo
    $sudo tools/install-packages "${missing[@]}" > "$log" 2>&1 || { cat "$log" >&2; return 1; }
    rm -f build/*/build.ninja  # the build looks again at what is installed
  fi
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
