#!/usr/bin/env bash
# Does what README.md and the pages of docs/ show, in a clone that is built, and compares what comes out:
# readme.sh SOURCE BUILD
#   a "js" block is a file when its first line names one; the others are for the console (DocumentedScriptsTest.cc)
#   each line of a "sh" block is a command
#   in a "console" block a command stands behind "$ ", and all that it prints stands below it
# A file named behind "writes", "--save" or "--picture" must be there afterwards. What needs a server is left out.
set -eu
source=$(realpath "$1") build=$(realpath "$2")
work=$(mktemp -d)
opened=() faults=0
trap '[ ${#opened[@]} = 0 ] || kill "${opened[@]}" 2> /dev/null; rm -rf "$work"' EXIT
readme=$source/README.md page=README.md

# ./run is the real one, with nothing left to install or to build. The viewer is given the files that the README names.
mkdir -p "$work/home" "$work/marqel/tools" "$work/marqel/build"
cd "$work/marqel"
cp -r "$source/run" "$source/samples" .
ln -s "$build" build/release
cat > tools/prepare.sh <<'END'
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
install_packages() { [ "$1" = packages.txt ]; }
build() { [ "$*" = "release viewer" ]; }
END
cp build/release/samples/welcome.pdf report.pdf
cat > notes.fdf <<'END'
%FDF-1.2
1 0 obj
<< /FDF << /F (report.pdf) /Annots [<< /Type /Annot /Subtype /Text /Page 0 /Rect [9 9 29 29] /NM (n) /Contents (From the notes) >>] >> >>
endobj
trailer
<< /Root 1 0 R >>
%%EOF
END
export HOME=$work/home USER=ana
unset DISPLAY XDG_CONFIG_HOME XDG_DATA_HOME XDG_CACHE_HOME

fault() { printf '%s: %s\n' "$page" "$*"; faults=1; }

# run COMMAND [TEXT]: with a text, that is what it must print.
run() {
  local printed file files
  files=$(grep -oP -- '(--save|--picture|writes) \K\S+' <<< "$1" || true)
  for file in $files; do rm -f "$file"; done
  printed=$(timeout 60 bash -c "$1" 2>&1) || fault "$1" "fails: $printed"
  [ $# = 1 ] || [ "$printed" = "$2" ] || fault "$1" "prints: $printed"
  for file in $files; do
    [ -s "$file" ] || fault "$1" "writes no $file"
  done
}

run_in_window() {
  if [ -z "${DISPLAY:-}" ]; then
    Xvfb -displayfd 3 -nolisten tcp 3> "$work/display" 2> /dev/null &
    opened+=($!)
    for ((i = 0; i < 300; ++i)); do [ -s "$work/display" ] && break; sleep 0.1; done
    DISPLAY=:$(cat "$work/display")
    export DISPLAY
  fi
  (eval "exec $1") > "$work/said" 2>&1 &
  opened+=($!)
  timeout 60 xdotool search --sync --onlyvisible --name "^$2 - " > /dev/null || fault "$1" "opens no window of $2"
  [ ! -s "$work/said" ] || fault "$1" "prints: $(cat "$work/said")"
}

run_line() {
  local words
  read -ra words <<< "${1%%#*}"
  case ${words[*]} in
    *://*) ;;
    ./check) [ -x "$source/check" ] || fault "there is no ./check" ;;  # this test is a part of it
    *' --'*) run "$1" ;;
    ./run*) run_in_window "$1" "${words[1]:-welcome.pdf}" ;;
    *) run "$1" ;;
  esac
}

# --- The blocks
kind='' command='' printed='' file=''
end_command() {
  [ -z "$command" ] || run "$command" "${printed%$'\n'}"
  command='' printed=''
}
for path in "$readme" "$source"/docs/*.md; do
  page=${path#"$source/"}
  while IFS= read -r line; do
    case $kind:$line in
      :'```'*) kind=${line#'```'} file=''; kind=${kind:-text} ;;
      :*) ;;
      *:'```') end_command; kind='' ;;
      js:*)
        [ -n "$file" ] || file=$(grep -oP '^// \K\w+\.js$' <<< "$line" || echo /dev/null)
        printf '%s\n' "$line" >> "$file" ;;
      sh:?*) run_line "$line" ;;
      console:'$ '*) end_command; command=${line#'$ '} ;;
      console:*) printed+=$line$'\n' ;;
      text:* | xml:*) ;;
      *) fault "what is a block of \"$kind\"?"; kind=text ;;
    esac
  done < "$path"
done
page=README.md
mutool show with-notes.pdf grep | grep -q 'From the notes' || fault "with-notes.pdf has no comments"

# --- The table of options, with a value for each placeholder; and no option is missing
cp review.js FILE.js
while IFS='|' read -r _ cell _; do
  options=$(grep -oP '`\K--[^`]+' <<< "$cell" | sed 's/NAME/Summarize/; s/KEY=VALUE/NoDoc=true/; s/ N$/ 2/' | xargs)
  run "./run $options report.pdf"
done < <(grep '^| `--' "$readme")
for option in $(./run --help 2>&1 | grep -oP '^  \K--\w+'); do
  grep -q -- "$option" "$readme" || fault "does not name $option"
done

# --- The installation
run "$(grep -oP '`\Kcmake --install [^`]+' "$readme")"
run '~/.local/bin/marqel --save installed.pdf report.pdf' ''
exit $faults
