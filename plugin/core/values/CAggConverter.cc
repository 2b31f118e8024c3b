/*
 * Turns a value into one of the kinds that a request allows. The dispatcher looks at the kind that
 * the value has and hands its contents to the function for that kind, which tries the allowed
 * kinds in its own order and may go on through a value in between. Where nothing fits, convertvoid
 * supplies a default, so the answer still has an allowed kind. Containers are emptied on the way,
 * so the methods of CAgg at the end overwrite the old value with the result.
 */
#include "plugin/core/values/CAggConverter.h"

#include "host/api/Mox.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/CAggEntries.h"

namespace {

// PDF objects are converted even to their own kind: that is how they get into a target document.
bool isObject(CAgg::CAggType kind) { return kind == CAgg::kMoxObj || kind == CAgg::kCMoxObjShadow; }

}  // namespace

CAgg CAggConverter::convert(CAgg&& value) const {
  // A value that already has an allowed kind stays as it is, even if the request also names a kind
  // that its converter would prefer. The converters rely on this: convertEStr, for one, has no
  // branch for kEStr.
  if (allows(value.getType()) && !isObject(value.getType())) return std::move(value);
  switch (value.getType()) {
    case CAgg::kVoid:
      return convertvoid();
    case CAgg::kMoxObj:
      return convertMoxObj(*value.getIf<CAgg::kMoxObj>());
    case CAgg::kMoxDoc:
      return convertMoxDoc(*value.getIf<CAgg::kMoxDoc>());
    case CAgg::kPDAnnot:
      return convertPDAnnot(*value.getIf<CAgg::kPDAnnot>());
    case CAgg::kPDPage:
      return convertPDPage(value.getIf<CAgg::kPDPage>()->get());
    case CAgg::kPDDoc:
      return convertPDDoc(*value.getIf<CAgg::kPDDoc>());
    case CAgg::kCHSText:
      return convertCHSText(*value.getIf<CAgg::kCHSText>());
    case CAgg::kEStr:
      return convertEStr(*value.getIf<CAgg::kEStr>());
    case CAgg::kHSAtom:
      return convertHSAtom(*value.getIf<CAgg::kHSAtom>());
    case CAgg::kHSInt32:
      return convertHSInt32(*value.getIf<CAgg::kHSInt32>());
    case CAgg::kHSBool:
      return convertHSBool(*value.getIf<CAgg::kHSBool>());
    case CAgg::kDouble:
      return convertdouble(*value.getIf<CAgg::kDouble>());
    case CAgg::kPDColorValueRec:
      return convertPDColorValueRec(*value.getIf<CAgg::kPDColorValueRec>());
    case CAgg::kHSTimeRec:
      return convertHSTimeRec(*value.getIf<CAgg::kHSTimeRec>());
    case CAgg::kFixedRect:
      return convertFixedRect(*value.getIf<CAgg::kFixedRect>());
    case CAgg::kFixedPoint:
      return convertFixedPoint(*value.getIf<CAgg::kFixedPoint>());
    case CAgg::kFixedQuad:
      return convertFixedQuad(*value.getIf<CAgg::kFixedQuad>());
    case CAgg::kFixedMatrix:
      return convertFixedMatrix(*value.getIf<CAgg::kFixedMatrix>());
    case CAgg::kCMoxObjShadow:
      return convertCMoxObjShadow(*value.getIf<CAgg::kCMoxObjShadow>());
    case CAgg::kMap:
      return convertmap(*value.getIf<CAgg::kMap>());
    case CAgg::kHSAtomMap:
      return convertHSAtommap(*value.getIf<CAgg::kHSAtomMap>());
    case CAgg::kVector:
      return convertvector(*value.getIf<CAgg::kVector>());
    case CAgg::kHSStm:
      return convertHSStm((*value.getIf<CAgg::kHSStm>())->stream);
    case CAgg::kHVIcon:
      // An icon can only tell whether it is there; every other request gets a default value.
      return allows(CAgg::kHSBool) ? CAgg(*value.getIf<CAgg::kHVIcon>() != nullptr) : convertvoid();
    case CAgg::kPDTextSelectRangeRec:
      return convertPDTextSelectRangeRec(*value.getIf<CAgg::kPDTextSelectRangeRec>());
    case CAgg::kCFPRect:
      return convertCFPRect(*value.getIf<CAgg::kCFPRect>());
  }
  return {};
}

CAgg CAggConverter::convertvoid() const {
  // This is an object of type null, not an empty handle, so that newContent has something to put
  // into a dictionary or array.
  if (allows(CAgg::kMoxObj)) return Mox::newNull();
  if (allows(CAgg::kCMoxObjShadow)) return CMoxObjShadow();
  if (allows(CAgg::kMoxDoc)) return MoxDoc();
  if (allows(CAgg::kPDAnnot)) return PDAnnot();
  if (allows(CAgg::kPDPage)) return PDPage();
  if (allows(CAgg::kPDDoc)) return PDDoc();
  if (allows(CAgg::kHSStm)) return CAgg(HSStream(), false);
  if (allows(CAgg::kCHSText)) return CHSText();
  if (allows(CAgg::kEStr)) return "";
  if (allows(CAgg::kHSInt32)) return 0;
  if (allows(CAgg::kHSAtom)) return kNoAtom;
  if (allows(CAgg::kHSBool)) return false;
  if (allows(CAgg::kDouble)) return 0.0;
  if (allows(CAgg::kPDColorValueRec)) return PDColorValue{kColorGray, {}};
  if (allows(CAgg::kHSTimeRec)) return miTimeGetTime();
  if (allows(CAgg::kFixedPoint)) return HSFixedPoint();
  if (allows(CAgg::kFixedRect)) return HSFixedRect();
  if (allows(CAgg::kCFPRect)) return CFPRect();
  if (allows(CAgg::kFixedQuad)) return HSFixedQuad();
  if (allows(CAgg::kFixedMatrix)) return HSFixedMatrix();
  if (allows(CAgg::kHSAtomMap)) return CAgg::HSAtomMap();
  if (allows(CAgg::kMap)) return CAgg::Map();
  if (allows(CAgg::kVector)) return CAgg::Vector();
  if (allows(CAgg::kHVIcon)) return HVIconBundle();
  if (allows(CAgg::kPDTextSelectRangeRec)) return PDTextSelectRange();
  // Reached when the request allows nothing but kVoid, or no kind at all.
  return {};
}

// --- The conversions of CAgg ---------------------------------------------------------------------------

void CAgg::convert(Kinds kinds, MoxDoc target) { *this = CAggConverter(kinds, target).convert(std::move(*this)); }

void CAgg::convert(Kinds kinds) {
  // Without a target an allowed value has nowhere to go, so it is left alone. The overload with a
  // target must run in any case, because an object of an allowed kind may still have to be copied
  // into that document.
  if (!kinds.has(getType())) convert(kinds, {});
}

void CAgg::convertAway(Kinds kinds) {
  if (kinds.has(getType())) convert(~kinds, {});
}

// Works through a list rather than by recursion, so deep nesting does not use up the stack. The
// pointers in the list stay valid because converting one value changes neither its siblings nor
// the container that holds them.
void CAgg::makeIndependent() {
  std::vector<CAgg*> pending{this};
  while (!pending.empty()) {
    CAgg& value = *pending.back();
    pending.pop_back();
    // A PDF object becomes a shadow, since that is still allowed and objects are tried first. A
    // stream is read and becomes a text. This comes before the parts are listed, so the list holds
    // the parts of the value as it is now.
    value.convertAway({kMoxObj, kHSStm});
    forEachValue(value, [&pending](CAgg& part) { pending.push_back(&part); });
  }
}
