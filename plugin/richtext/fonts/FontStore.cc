/*
 * Keeps fonts by name in the Font dictionary of the form's DR entry, and has FontNew make one when
 * a name has no dictionary there.
 */
#include "plugin/richtext/fonts/FontStore.h"

#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"

namespace {

constinit const CLazyAtom Fields_K("Fields");

MoxObj fontsOf(MoxObj store) {
  const MoxObj fonts = Mox::entryValue(store, Font_K);
  // Anything but a dictionary counts as no fonts, and FontDelete then does nothing.
  return Mox::objectType(fonts) == kMoxDictionary ? fonts : MoxObj();
}

}  // namespace

MoxObj FontGetDefaultStore(MoxDoc document) {
  const MoxObj form = PIMoxDictEnsureEx(Mox::documentCatalog(document), InteractiveForm_K, true);
  // A form made here gets its array of fields too, even when there are none to list.
  PIMoxArrayEnsure(form, Fields_K, true);
  return PIMoxDictEnsure(form, DR_K);
}

MoxObj FontGet(MoxObj store, HSAtom name) { return Mox::entryValue(fontsOf(store), name); }

MoxObj FontGetOrNew(MoxObj store, HSAtom name) {
  const MoxObj font = FontGet(store, name);
  return Mox::objectType(font) == kMoxDictionary ? font : FontNew(store, name);
}

void FontDelete(MoxObj store, HSAtom name) {
  if (const MoxObj fonts = fontsOf(store)) Mox::removeEntry(fonts, name);
}
