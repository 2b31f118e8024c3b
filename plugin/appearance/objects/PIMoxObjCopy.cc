/*
 * Copies PDF objects and dictionary entries. HFMoxObjCopyEntry goes through PIMoxObjCopy with
 * sharing on, so an indirect value that the destination's document already holds is referred to,
 * not doubled.
 */
#include "plugin/appearance/objects/PIMoxObjCopy.h"

#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/HostExceptions.h"

MoxObj PIMoxObjCopy(MoxDoc destination, MoxObj source, bool shareSameDocument) {
  MoxObj copy;
  guarded([&] {
    const bool isThere = Mox::documentOfObject(source) == destination && Mox::isIndirect(source);
    copy = shareSameDocument && isThere ? source : Mox::copyObject(source, destination, !shareSameDocument);
  });
  return copy;
}

void HFMoxObjCopyEntry(MoxObj source, HSAtom key, MoxObj destination, bool move, bool inherited) {
  const MoxObj value = inherited ? PIMoxObjInheritedValue(source, key) : Mox::entryValue(source, key);
  if (!value) return Mox::removeEntry(destination, key);
  const MoxObj copy = PIMoxObjCopy(Mox::documentOfObject(destination), value, true);
  if (!copy) return;  // better the old values than none
  Mox::putEntry(destination, key, copy);
  // Within one dictionary this would remove the entry that was just put.
  if (move && source != destination) Mox::removeEntry(source, key);
}
