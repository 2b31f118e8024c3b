/*
 * Follows /AP to the entry under the given key and keeps it only if it is a stream.
 */
#include "plugin/model/PresentFace.h"

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"

MoxObj PresentFace(PDAnnot annot, HSAtom face) {
  static constinit const CLazyAtom AS_K("AS");
  MoxObj result;
  guarded([&] {
    const MoxObj dictionary = PDModel::annotationObject(annot);
    MoxObj found = Mox::entryValue(Mox::entryValue(dictionary, AP_K), face);
    // A dictionary here holds one stream for each state.
    if (Mox::objectType(found) == kMoxDictionary)
      found = Mox::entryValue(found, Mox::nameValue(Mox::entryValue(dictionary, AS_K)));
    // Set last, so that a raise on the way leaves the null object.
    if (Mox::objectType(found) == kMoxStream) result = found;
  });
  return result;
}
