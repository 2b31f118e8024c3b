/*
 * Holds the commenting features' own preferences in memory and passes the viewer's through to the
 * host. The own ones start as built-in values with the stored cabinet combined into them; a
 * setting then updates the annotation factory, the map and the store, and last tells the
 * observers. The viewer's are not kept here: each call goes to the host, with a kind, looked up by
 * number or given by the caller, that selects the type of the value.
 */
#include "plugin/model/CHVPrefMgr.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/StoredCabinets.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnotFactory.h"

std::unique_ptr<CHVPrefMgr> gCHVPrefMgr;

namespace {

constexpr char kSection[] = "Marqel";
constexpr char kKey[] = "Prefs";

// Serves both as the starting values and as the measure of what needs storing. Since values equal
// to these are not stored, a change here also reaches people who once set the former default
// themselves.
CAgg builtInPrefs() {
  return CAgg::Map{{"autoOpenNotes", true},          {"autoOpenOther", false},
                   {"alwaysUseIdent", true},         {"transparencyOK", true},
                   {"printNotesOpaque", false},      {"noisyAnnots", false},
                   {"copyTextToDrawAnnot", false},   {"copyTextToMarkupAnnot", false},
                   {"emptyContentToolTip", false},   {"sideNotes", true},
                   {"alwaysZoomZoom", 1.0},          {"odmaEnabled", true},
                   {"confirmEBRMerge", true},        {"commentPanelOnImport", true},
                   {"openToolbarsForReviews", true}, {"maxPDFCommentsSize", 5},
                   {"lastViewedStampCategory", ""},  {"showMarkupModifiers", true},
                   {"sendFinalApprovalEmail", true}};
}

// Answers the form in which a preference is stored; null for a value that is as built in.
HSCabinet storedForm(const CEStr& name, CAgg value) {
  // For "sideNotes", false gives a cabinet with that one entry, while true, being built in, gives
  // null. A void value is dropped as well. The caller takes over the cabinet.
  CAgg entry = CAgg::Map{{name, std::move(value)}};
  if (entry[name].getType() == CAgg::kVoid) entry = CAgg::Map();
  entry.difference(builtInPrefs(), false);
  return CAgg2HSCab(std::move(entry)).release();
}

// --- What kind each numbered preference of the viewer has ---------------------------------------------------

constexpr uint8_t kIntegers[] = {0,  6,  8,  11, 15, 26,  27,  29,  32,  35,  36,  38,  41,  49,  50,  52,  54,  60, 85,
                                 86, 87, 89, 90, 98, 100, 103, 106, 107, 112, 120, 129, 138, 141, 143, 144, 152, 156};
constexpr uint8_t kStrings[] = {20, 33, 40, 42, 43, 44, 45, 57, 77, 91, 92, 93, 102, 110, 111, 128};
constexpr uint8_t kFixedNumbers[] = {7, 21, 25, 31, 118, 119, 122, 123, 133};
constexpr uint8_t kColors[] = {19, 23, 46, 114, 115, 121, 124};
constexpr uint8_t kOfNoUse[] = {12, 24, 37, 39, 51, 71, 74};
// Has to grow with the tables, because kindOf() calls any number above it void.
constexpr uint8_t kLast = 156;

CAgg::CAggType kindOf(uint8_t number) {
  // A binary search, so each table must stay in ascending order. A number that is missed because
  // of its place would pass for a boolean.
  const auto isIn = [number](const auto& numbers) { return std::ranges::binary_search(numbers, number); };
  // A number in none of the tables is a boolean. So 1 is boolean, 7 a fixed number read as a
  // double, 12 void, and 157 void for lying past the end.
  if (number > kLast || isIn(kOfNoUse)) return CAgg::kVoid;
  if (isIn(kIntegers)) return CAgg::kHSInt32;
  if (isIn(kStrings)) return CAgg::kEStr;
  if (isIn(kFixedNumbers)) return CAgg::kDouble;
  if (isIn(kColors)) return CAgg::kPDColorValueRec;
  return CAgg::kHSBool;
}

}  // namespace

// --- Our own ------------------------------------------------------------------------------------------------

CHVPrefMgr::CHVPrefMgr() : prefs_(builtInPrefs()) {
  // Without a stored cabinet the built-in values stand, as they do for each preference that the
  // cabinet lacks.
  if (const HSCabinetOwner cabinet{HavrView::cabinetPreference(kSection, kKey)}) {
    CAgg stored = HSCabToCAggWithAtomMap(cabinet.get());  // records in the values have atoms as keys
    stored.toMap();
    prefs_.combine(std::move(stored), false);
  }
  // Brings the factory in line with the preferences, which is why the factory must exist before
  // this object does. Observers are not told, as none can have joined yet.
  for (const auto& [name, value] : prefs_.toMap()) updatePref(name, value);
}

// Some preferences are settings of the annotation factory.
void CHVPrefMgr::updatePref(const CEStr& name, const CAgg& value) {
  // "printCommentPopups" has no built-in value, so at the start the factory hears of it just when
  // it was stored.
  if (name == "transparencyOK") gCPDAnnotFactory->setTransparencyOK(value.toHSBool());
  if (name == "sideNotes") gCPDAnnotFactory->setSideNotesOn(value.toHSBool());
  if (name == "printCommentPopups") gCPDAnnotFactory->setStickyNotesPrint(value.toHSBool());
}

// The factory comes first because `value` is moved into the map on the next line. The store is
// given the old and the new form of this one entry: turning "sideNotes" from true to false passes
// null and then a cabinet with false; turning it back passes them the other way round. Observers
// come last, so that one that calls getPref() finds the new value.
void CHVPrefMgr::setPref(const CEStr& name, CAgg value) {
  updatePref(name, value);
  CAgg before = std::exchange(prefs_[name], std::move(value));
  HavrViewUserInterface::changeCabinetPreference(kSection, kKey, storedForm(name, std::move(before)),
                                                 storedForm(name, prefs_[name]));
  observers_.tell([&](CHVPrefMgrObserver& observer) { observer.prefWasSet(name); });
}

// --- Of the viewer, by number -------------------------------------------------------------------------------

CAgg CHVPrefMgr::getPref(uint8_t number) {
  // The kind decides which member of the host's record is read; reading another would misinterpret
  // the value. Void numbers are turned away before the host is asked.
  const CAgg::CAggType kind = kindOf(number);
  if (kind == CAgg::kVoid) return {};
  const HVPreference value = HavrView::preferenceByNumber(number);
  switch (kind) {
    case CAgg::kHSInt32:
      return value.integer;
    case CAgg::kEStr:
      return CEStr(value.string);
    case CAgg::kDouble:
      return HavrSupport::fixedToDouble(value.fixed);
    case CAgg::kPDColorValueRec:
      return *value.color;
    default:
      return value.boolean;
  }
}

void CHVPrefMgr::setPref(uint8_t number, const CAgg& value) {
  switch (kindOf(number)) {
    case CAgg::kVoid:
      break;
    case CAgg::kHSInt32:
      HavrView::setPreferenceByNumber(number, {.integer = value.toHSInt32()});
      break;
    case CAgg::kEStr:
      // The UTF-8 text is a temporary that lasts until the end of this statement, so the pointer
      // holds for the duration of the call.
      HavrView::setPreferenceByNumber(number, {.string = value.toEStr().utf8().c_str()});
      break;
    case CAgg::kDouble:
      HavrView::setPreferenceByNumber(number, {.fixed = HavrSupport::doubleToFixed(value.todouble())});
      break;
    case CAgg::kPDColorValueRec: {
      // Needs a variable of its own, since the host is given its address.
      const PDColorValue color = value.toPDColorValueRec();
      HavrView::setPreferenceByNumber(number, {.color = &color});
      break;
    }
    default:
      HavrView::setPreferenceByNumber(number, {.boolean = value.toHSBool()});
  }
  observers_.tell([&](CHVPrefMgrObserver& observer) { observer.prefWasSet(number); });
}

// --- Of the viewer, by section and key ----------------------------------------------------------------------

CAgg CHVPrefMgr::getPref(const char* section, const char* key, HSEntryKind kind) {
  // The last argument of the first calls is what a missing entry reads as, so a stored -1 cannot
  // be told from no entry at all.
  switch (kind) {
    case kBooleanEntry:
      return HavrView::booleanPreference(section, key, true);
    case kIntegerEntry:
    case kUnsignedEntry:
      return HavrView::integerPreference(section, key, -1);
    case kAtomEntry:
      return HavrView::atomPreference(section, key, kNoAtom);
    case kDoubleEntry:
      return HavrView::realPreference(section, key, -1.0);
    case kStringEntry:
      return takeHostString(HavrView::stringPreference(section, key));
    case kTextEntry:
      return CHSText::adopt(HavrView::textPreference(section, key));
    case kCabinetEntry:
      // The owner is a temporary: the cabinet is converted first and released at the end of the
      // statement.
      return HSCabToCAggWithAtomMap(HSCabinetOwner(HavrView::cabinetPreference(section, key)).get());
    default:
      return {};
  }
}

void CHVPrefMgr::setPref(const char* section, const char* key, HSEntryKind kind, const CAgg& value) {
  namespace Host = HavrViewUserInterface;
  switch (kind) {
    case kBooleanEntry:
      Host::setBooleanPreference(section, key, value.toHSBool());
      break;
    case kIntegerEntry:
    case kUnsignedEntry:
      Host::setIntegerPreference(section, key, value.toHSInt32());
      break;
    case kAtomEntry:
      Host::setAtomPreference(section, key, value.toHSAtom());
      break;
    case kDoubleEntry:
      Host::setRealPreference(section, key, value.todouble());
      break;
    case kStringEntry:
      // The host is given a copy on its own heap, as the converted text ends with this statement.
      Host::setStringPreference(section, key, copyToHostHeap(value.toEStr().utf8()));
      break;
    case kTextEntry: {
      // Works on a text of its own, because release() gives the text away and `value` belongs to
      // the caller.
      CHSText text = value.toCHSText();
      text.ensure();
      Host::setTextPreference(section, key, text.release());
      break;
    }
    case kCabinetEntry:
      Host::setCabinetPreference(section, key, CAgg2HSCab(value).release());
      break;
    default:
      break;
  }
  observers_.tell([&](CHVPrefMgrObserver& observer) { observer.prefWasSet(section, key, kind); });
}

// The pointer is set after the constructor has finished. Whatever the constructor calls in the
// factory therefore still finds it null.
void CHVPrefMgrInit() { gCHVPrefMgr = std::make_unique<CHVPrefMgr>(); }
// Ends the references that getPref() by name has handed out, as they point into the object.
void CHVPrefMgrTerm() { gCHVPrefMgr.reset(); }
