#!/usr/bin/env bash
# Draws and saves every hostile file with the viewer: hostile-files.sh BIN-FOLDER
# A file is repaired (exit 0 and a picture) or refused (exit 1 and one line). Anything else is a fault.
set -u
bin=$1
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
"$bin/marqel-hostile-files" "$work/files"
failed=0
for file in "$work"/files/*.pdf; do
  name=$(basename "$file" .pdf)
  drawn=no
  for job in picture save; do
    out=$work/out.$([ $job = picture ] && echo png || echo pdf)
    rm -f "$out"
    HOME=$work timeout 120 "$bin/marqel-viewer" --$job "$out" "$file" > "$work/said" 2>&1
    code=$?
    lines=$(wc -l < "$work/said")
    if [ $code = 0 ] && [ -s "$out" ]; then
      if [ $job = picture ]; then
        drawn=yes
      elif [ $drawn = yes ] && ! HOME=$work timeout 120 "$bin/marqel-viewer" --picture "$work/again.png" "$out" > "$work/said" 2>&1; then
        echo "FAULT  $name: the saved file does not open again"; head -5 "$work/said"; failed=1
      fi
    elif [ $code = 1 ] && [ ! -e "$out" ] && [ "$lines" = 1 ]; then
      :
    else
      echo "FAULT  $name --$job: exit code $code, $lines lines"; head -20 "$work/said"; failed=1
    fi
  done
done
[ $failed = 0 ] && echo "all hostile files were repaired or refused"
exit $failed
