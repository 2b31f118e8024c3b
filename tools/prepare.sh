# Sourced by run and check: installs the packages that are missing and builds a preset.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
mkdir -p build

# install_packages LIST: one line when it works, all that apt said when it fails.
install_packages() {
  # Asking for packages takes a moment, so a list that was found complete is not asked for again.
  local list=$1 stamp=build/installed-${1//\//-} log=build/install.log
  [ "$list" -ot "$stamp" ] && return
  local missing=() package
  for package in $(sed 's/#.*//' "$list"); do
    [ "$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
  done
  if [ ${#missing[@]} -gt 0 ]; then
    local command=(tools/install-packages "${missing[@]}")
    if [ "$(id -u)" != 0 ]; then
      command -v sudo > /dev/null || { echo "Packages are missing. As root, run: ${command[*]}" >&2; return 1; }
      command=(sudo "${command[@]}")
    fi
    echo "Installing ${#missing[@]} Debian packages of $list ..." >&2
    "${command[@]}" > "$log" 2>&1 || { cat "$log" >&2; return 1; }
    rm -f build/*/build.ninja  # the build looks again at what is installed
  fi
  touch "$stamp"
}

# configure PRESET [CMAKE OPTION ...]: what the folder was asked for earlier, such as tests, stays.
configure() {
  local log=build/$1.log
  cmake --preset "$@" > "$log" 2>&1 || { cat "$log" >&2; return 1; }
}

# build PRESET [TARGET ...]: quiet when there is nothing to do, everything when it fails.
build() {
  local preset=$1 log=build/$1.log
  shift
  if [ ! -e "build/$preset/build.ninja" ]; then
    echo "Building Marqel ($preset): the first time takes some minutes." >&2
  fi
  [ "build/$preset/build.ninja" -nt CMakePresets.json ] || configure "$preset"
  if [ -t 2 ]; then
    NINJA_STATUS='@ %f %t %e ' ninja -C "build/$preset" "$@" 2>&1 | show_progress >&2
  elif [ -n "${CI:-}" ]; then
    ninja --quiet -C "build/$preset" "$@" >&2
  else
    ninja --quiet -C "build/$preset" "$@" > "$log" 2>&1 || { cat "$log" >&2; return 1; }
  fi
}

# Makes one line of all steps that ninja reports, as "@ DONE ALL SECONDS WHAT", and passes on what compilers say.
show_progress() {
  local line sign finished all seconds left
  while IFS= read -r line; do
    case $line in
      '@ '*)
        read -r sign finished all seconds _ <<< "$line"
        seconds=${seconds%.*} left=
        # The first steps say little about the rest.
        if [ "$seconds" -ge 10 ] && [ "$finished" -gt 0 ]; then
          left=$((seconds * (all - finished) / finished / 60 + 1))
          left=", $left min left"
        fi
        printf '\r\e[KBuilding: %d of %d steps%s' "$finished" "$all" "$left"
        ;;
      'ninja: '*' directory '* | 'ninja: no work to do.' | '-- '*) ;;
      *) printf '\r\e[K%s\n' "$line" ;;
    esac
  done
  printf '\r\e[K'
}
