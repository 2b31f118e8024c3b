#!/usr/bin/env bash
# Installs Marqel and works with it where neither sources nor build can be seen: installed.sh SOURCE BUILD
set -eu
source=$1 build=$2
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
cmake --install "$build" --prefix "$work/prefix" > /dev/null
cp "$build/samples/welcome.pdf" "$work"
cd "$work"

echo %FDF-1.2 > notes.fdf
(
  export HOME=$work PATH=$work/prefix/bin:$PATH XDG_DATA_DIRS=$work/prefix/share:/usr/share
  for file in welcome.pdf notes.fdf; do
    type=$(gio info -a standard::content-type $file | sed -n 's/.*content-type: //p')
    gio mime "$type" | grep -q marqel.desktop || { echo "File managers do not open $file with it."; exit 1; }
  done
)

# A stamp needs the stamp files; publishing it needs the XML libraries and the Synchronizer.
mkdir -p review/attachments
cat > work.js <<SCRIPT
viewer.name = "A"; viewer.email = "a@example.org";
Collab.registerReview({doc: this, initiator: "a@example.org", id: "plan", ui: false, source: "file://$work/review/"});
var me = this.Collab.user;
this.addAnnot({type: "Stamp", page: 0, rect: [100, 100, 300, 160], AP: "SBApproved", author: me});
this.Collab.sync({cUser: me, bUpdateDoc: false});
for (var i = 0; i < 600 && !viewer.exists("$work/review/a.at.example.org.xml"); i++) viewer.wait(0.1);
SCRIPT

unshare --map-current-user --mount --pid --fork true 2> /dev/null || exit 77
said=$(HOME=$work unshare --map-root-user --mount --pid --fork --mount-proc bash -ec '
  mount -t tmpfs none "$2"
  mount -t tmpfs none "$1"
  find prefix -xtype l -printf "a link to nothing: %p\n"
  prefix/bin/marqel --script work.js welcome.pdf --save stamped.pdf' - "$source" "$build")
[ -z "$said" ] || { echo "$said"; exit 1; }
grep -q SBApproved review/a.at.example.org.xml || { echo "The stamp was not published."; exit 1; }
pdftotext stamped.pdf - | grep -q APPROVED || { echo "The stamp has no picture."; exit 1; }
