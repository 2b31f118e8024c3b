#include "plugin/shell/CommentCabinets.h"

#include <unordered_set>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/values/HSCab.h"

namespace {

CAgg::CAggType plainKindOf(int32_t type) {
  switch (type) {
    case kMoxInteger:
      return CAgg::kHSInt32;
    case kMoxReal:
      return CAgg::kDouble;
    case kMoxBoolean:
      return CAgg::kHSBool;
    case kMoxName:
      return CAgg::kHSAtom;
    case kMoxString:
      return CAgg::kEStr;
    case kMoxDictionary:
      return CAgg::kHSAtomMap;
    case kMoxArray:
      return CAgg::kVector;
    default:
      return CAgg::kVoid;
  }
}

// Turns an object into plain values, to any depth that a cabinet can have. Each dictionary and array
// is taken once, so that cycles end.
void CAggResolveMoxObjs(CAgg& value, std::unordered_set<MoxObj>& seen, int depth = 0) {
  const MoxObj* object = value.getIf<CAgg::kMoxObj>();
  if (!object) return;
  const int32_t type = Mox::objectType(*object);
  const bool isContainer = type == kMoxDictionary || type == kMoxArray;
  if (isContainer && (depth == CAgg::kDeepest || !seen.insert(*object).second)) {
    value = CAgg();
    return;
  }
  value.convert(plainKindOf(type));
  if (auto* entries = value.getIf<CAgg::kHSAtomMap>())
    for (auto& [key, entry] : *entries) CAggResolveMoxObjs(entry, seen, depth + 1);
  if (auto* elements = value.getIf<CAgg::kVector>())
    for (CAgg& element : *elements) CAggResolveMoxObjs(element, seen, depth + 1);
}

}  // namespace

HSCabinet CommentHSCabFromMoxObj(MoxObj object) {
  CAgg value(object);
  std::unordered_set<MoxObj> seen;
  CAggResolveMoxObjs(value, seen);
  return CAgg2HSCab(std::move(value)).release();
}

MoxObj CommentMoxObjFromHSCab(PDDoc document, HSCabinet cabinet) {
  return HSCab2CAgg(cabinet).toMoxObj(PDModel::objectStore(document));
}
