/*
 * Reads and writes the entries of an annotation's dictionary, from single values up to borders,
 * texts, reply links and the data of other plug-ins. Getters check the type and fall back to a
 * given value. The setters for single values compare with what the getter answers, then write
 * between the two notices of a CPDEntryChange; a value that equals the fallback is removed instead
 * of stored. Setters of properties that show also mark the appearance dirty, so that it is drawn
 * anew later.
 */
#include <algorithm>
#include <cmath>
#include <tuple>

#include "host/api/CoreTool.h"
#include "host/api/HavrTextServices.h"
#include "host/api/MoxNumbers.h"
#include "host/api/MoxWrites.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/DrawLineEnding.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/AnnotDrivers.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/Replies.h"

namespace {

// The entry when it is of that type, else the null object.
MoxObj entryOfType(MoxObj dictionary, HSAtom key, MoxType type) {
  const MoxObj value = Mox::entryValue(dictionary, key);
  return Mox::objectType(value) == type ? value : MoxObj();
}

bool isNumber(MoxObj value) {
  const int32_t type = Mox::objectType(value);
  return type == kMoxInteger || type == kMoxReal;
}

HSFixed numberOr(MoxObj value, HSFixed absent) { return isNumber(value) ? Mox::fixedValue(value) : absent; }

// Colour spaces by the count of their numbers.
constexpr PDColorSpace kSpaces[] = {kColorNone, kColorGray, kColorNone, kColorRGB, kColorCMYK};

// The index in kSpaces is the count: kColorRGB stands at 3. kColorNone stands there twice, but the
// search stops at the first, so it gives 0.
int32_t countNumbers(const PDColorValue& color) {
  const auto space = std::ranges::find(kSpaces, color.space);
  return space == std::end(kSpaces) ? 0 : int32_t(space - kSpaces);
}

// Whether the lengths can be drawn as dashes: if one is negative, or all are zero, readers draw nothing at all.
bool isPattern(const _DashRec& dash) {
  // Lengths 3, 0 give shortest 0 and longest 3: a pattern. 0, 0 fails on the longest, -1, 3 on the
  // shortest.
  const auto [shortest, longest] = std::ranges::minmax(dash.lengths);  // the unused ones are zero
  return shortest >= 0 && longest > 0;
}

// Writes one entry and tells everybody; without a value it is removed.
template <class Make>
bool writeEntry(const CPDAnnotImpl& annot, HSAtom key, bool hasValue, Make make) {
  // Does not compare, so callers check first whether anything differs. `make` runs after the first
  // notice and the second follows when `change` goes out of scope; the result is true so that
  // setters can chain the call behind their comparison with &&.
  const MoxObj dictionary = annot.getDictionary();
  const CPDEntryChange change(annot.getAnnot(), key);
  if (hasValue) {
    Mox::putEntry(dictionary, key, make(PDModel::objectStore(annot.getDoc())));
  } else if (Mox::hasEntry(dictionary, key)) {
    Mox::removeEntry(dictionary, key);
  }
  return true;
}

bool changeRect(const CPDAnnotImpl& annot, HSAtom key, const std::optional<CFPRect>& present, const CFPRect& rect) {
  const bool isMargins = key == RD_K;
  HSFixedRect value = rect.toFixedRect();
  if (!isMargins) value = HSFixedRectUpright(value);
  // Compared as fixed numbers, the form in which they are stored: a difference that is lost in
  // rounding is no change.
  if (present && present->toFixedRect() == value) return false;
  // Mirrors the order that getRect reads: margins go out as left, top, right, bottom, a rectangle
  // as left, bottom, right, top.
  const HSFixed sides[] = {value.left, isMargins ? value.top : value.bottom, value.right,
                           isMargins ? value.bottom : value.top};
  const CPDEntryChange change(annot.getAnnot(), key);
  Mox::putNumbers(annot.getDictionary(), key, sides, int32_t(std::size(sides)));
  // Comes after the write and passes the old rectangle, as the new one can by then be read from
  // the annotation. Without an old one there is no distance to move by.
  if (!isMargins && present) MoveRepliesAlong(annot.getAnnot(), present->toFixedRect());
  return true;
}

// This is the mark that getDate sets for a missing entry. An unreadable date has year 0 and so
// counts as present.
bool isNoDate(const HSTimeRec& time) { return time.year == -1; }

bool isSameDate(const HSTimeRec& a, const HSTimeRec& b) {
  const auto fields = [](const HSTimeRec& time) {
    return std::tie(time.year, time.month, time.date, time.hour, time.minute, time.second, time.gmtOffset);
  };
  return fields(a) == fields(b);
}

}  // namespace

// --- Any entry ---------------------------------------------------------------------------------------

bool CPDAnnotImpl::getBool(HSAtom key, bool absent) const {
  const MoxObj value = entryOfType(getDictionary(), key, kMoxBoolean);
  return value ? Mox::booleanValue(value) : absent;
}

bool CPDAnnotImpl::setBool(HSAtom key, bool value, bool absent) {
  // The comparison goes through the getter, so a missing entry equals `absent` and writing that
  // again tells nobody. The other simple setters work alike: setInt(key, 0) over a stored 90
  // removes the entry, a second call does nothing.
  return getBool(key, absent) != value &&
         writeEntry(*this, key, value != absent, [&](MoxDoc store) { return Mox::newBoolean(store, false, value); });
}

int32_t CPDAnnotImpl::getInt(HSAtom key, int32_t absent) const {
  const MoxObj value = entryOfType(getDictionary(), key, kMoxInteger);
  return value ? Mox::integerValue(value) : absent;
}

bool CPDAnnotImpl::setInt(HSAtom key, int32_t value, int32_t absent) {
  return getInt(key, absent) != value &&
         writeEntry(*this, key, value != absent, [&](MoxDoc store) { return Mox::newInteger(store, false, value); });
}

HSFixed CPDAnnotImpl::getFixed(HSAtom key, HSFixed absent) const {
  return numberOr(Mox::entryValue(getDictionary(), key), absent);
}

bool CPDAnnotImpl::setFixed(HSAtom key, HSFixed value, HSFixed absent) {
  return getFixed(key, absent) != value &&
         writeEntry(*this, key, value != absent, [&](MoxDoc store) { return Mox::newFixed(store, false, value); });
}

HSAtom CPDAnnotImpl::getName(HSAtom key, HSAtom absent) const {
  const MoxObj value = Mox::entryValue(getDictionary(), key);
  switch (Mox::objectType(value)) {
    case kMoxName:
      return Mox::nameValue(value);
    // Some files hold a string where a name belongs; its text is taken as the name.
    case kMoxString:
      return CAgg(getString(key)).toHSAtom();
    default:
      return absent;
  }
}

bool CPDAnnotImpl::setName(HSAtom key, HSAtom value, HSAtom absent) {
  return getName(key, absent) != value &&
         writeEntry(*this, key, value != absent, [&](MoxDoc store) { return Mox::newName(store, false, value); });
}

CEStr CPDAnnotImpl::getString(HSAtom key, const CEStr& absent) const {
  // `adopt` takes over the string that the call returns. Null leads to `absent`, while an entry
  // with an empty text is answered as empty.
  CEStr text = CEStr::adopt(EStrMoxDictGet(getDictionary(), key));
  return text.isNull() ? absent : text;
}

bool CPDAnnotImpl::setString(HSAtom key, const CEStr& value, const CEStr& absent) {
  // Null and empty count as the same text, so replacing one with the other writes nothing, and
  // either removes the entry when `absent` is empty.
  const auto isSame = [](const CEStr& a, const CEStr& b) { return a == b || (a.isEmpty() && b.isEmpty()); };
  return !isSame(getString(key, absent), value) && writeEntry(*this, key, !isSame(value, absent), [&](MoxDoc store) {
    // Held in a variable, since newString gets a bare pointer and a length.
    const std::string bytes = value.pdfText();
    return Mox::newString(store, false, bytes.data(), int32_t(bytes.size()));
  });
}

PDColorValue CPDAnnotImpl::getColor(HSAtom key, const PDColorValue& absent) const {
  // Has room for five numbers, one more than the largest space needs, so that an array that is too
  // long can be told from CMYK.
  HSFixed numbers[std::size(kSpaces)];
  const int32_t count = Mox::entryNumbers(getDictionary(), key, numbers, int32_t(std::size(numbers)));
  if (count < 0) return absent;
  // Counts of 1, 3 and 4 give gray, RGB and CMYK. Others, such as 2 or 5, give no colour, and then
  // no numbers are copied; this also keeps the copy within four values.
  PDColorValue color = HFPDColorValueSet(std::size_t(count) < std::size(kSpaces) ? kSpaces[count] : kColorNone);
  if (color.space != kColorNone) std::copy_n(numbers, count, color.value);
  return color;
}

bool CPDAnnotImpl::setColor(HSAtom key, const PDColorValue& value, const PDColorValue& absent) {
  if (HFPDColorValueEqual(getColor(key, absent), value)) return false;
  // Must come before the plain write: a colour without numbers would otherwise be stored as an
  // empty array instead of leaving no entry.
  if (HFPDColorValueEqual(value, absent)) return writeEntry(*this, key, false, [](MoxDoc) { return MoxObj(); });
  const CPDEntryChange change(annot_, key);
  Mox::putNumbers(getDictionary(), key, value.value, countNumbers(value));
  return true;
}

HSTimeRec CPDAnnotImpl::getDate(HSAtom key) const {
  if (!Mox::hasEntry(getDictionary(), key)) return {-1, -1, -1, -1, -1, -1, -1, -1, -1};
  HSTimeRec time{};
  // On failure a fresh record is answered, so that no half-read fields get out.
  return miTimeMoxDictGetDate(getDictionary(), key, time) ? time : HSTimeRec{};
}

bool CPDAnnotImpl::setDate(HSAtom key, const HSTimeRec* time) {
  // Lets a caller hand back what getDate answered for a missing entry: the date is removed again.
  if (time && isNoDate(*time)) time = nullptr;
  const HSTimeRec present = getDate(key);
  if (time ? isSameDate(*time, present) : isNoDate(present)) return false;
  const CPDEntryChange change(annot_, key);
  miTimeMoxDictSetDate(getDictionary(), key, time, HSTimeForm::pdfDateWithZone);
  return true;
}

// --- Rectangles --------------------------------------------------------------------------------------

// /Rect has left, bottom, right, top; the margins of /RD come in the order left, top, right, bottom.
std::optional<CFPRect> CPDAnnotImpl::getRect(HSAtom key) const {
  HSFixed side[4];
  const int32_t count = Mox::entryNumbers(getDictionary(), key, side, 4);
  if (count < 0) return {};
  // An array of four may hold something that is no number. Each element is then read by itself and
  // the odd one counts as 0: 10, null, 110, 60 gives 10, 0, 110, 60. Shorter arrays are no
  // rectangle.
  if (count < 4) {
    const MoxObj array = Mox::entryValue(getDictionary(), key);
    if (Mox::arrayLength(array) < 4) return {};
    for (int32_t i = 0; i < 4; i++) side[i] = numberOr(Mox::elementValue(array, i), 0);
  }
  // The same numbers 1, 2, 3, 4 mean top 2 and bottom 4 as margins, but bottom 2 and top 4 as a
  // rectangle.
  const bool isMargins = key == RD_K;
  return CFPRect::fromFixed(
      {.left = side[0], .top = side[isMargins ? 1 : 3], .right = side[2], .bottom = side[isMargins ? 3 : 1]});
}

bool CPDAnnotImpl::setRect(HSAtom key, const CFPRect* rect) {
  if (rect) return changeRect(*this, key, getRect(key), *rect);
  return Mox::hasEntry(getDictionary(), key) && writeEntry(*this, key, false, [](MoxDoc) { return MoxObj(); });
}

CFPRect CPDAnnotImpl::getRect() const {
  // A missing /Rect gives an empty rectangle. With 0 to 100 across and margins of 5 at either
  // side, the inner one reaches from 5 to 95.
  CFPRect rect = getRect(Rect_K).value_or(CFPRect());
  if (const std::optional<CFPRect> margins = getRect(RD_K)) rect.inset(*margins);
  return rect.normalize();
}

bool CPDAnnotImpl::setRect(CFPRect inner, const CFPRect* outerRect) {
  inner.normalize();
  CFPRect outer = outerRect ? *outerRect : inner;
  outer.normalize();
  const std::optional<CFPRect> present = getRect(Rect_K);
  const CFPRect old = present.value_or(CFPRect());
  const bool moved = changeRect(*this, Rect_K, present, outer);
  // The outer rectangle goes through fixed numbers, so that the sizes compared are those that are
  // stored. If nothing was written, old and new are the same and the appearance stays as it is.
  const CFPRect now = moved ? CFPRect::fromFixed(outer.toFixedRect()) : old;
  constexpr double kSameLength = 0.001;
  // Moving alone keeps the size, and the drawn form can be used on. From 100 by 50 to 120 by 50 it
  // has to be drawn anew.
  if (std::abs(now.width() - old.width()) > kSameLength || std::abs(now.height() - old.height()) > kSameLength)
    appearanceDirty_ = true;

  // Other viewers have always been given margins on all sides or none.
  const CFPRect margins = inner.diff(outer);
  // If one side is 0, /RD is removed altogether, and getRect then answers the outer rectangle, not
  // the inner one given here.
  const bool onAllSides = margins.left != 0 && margins.top != 0 && margins.right != 0 && margins.bottom != 0;
  // setRect stands on the left of || on purpose: behind `moved` it would be skipped whenever /Rect
  // has changed, and the old margins would stay.
  return setRect(RD_K, onAllSides ? &margins : nullptr) || moved;
}

HSFixedRect CPDAnnotImpl::calcBBox(std::span<const HSFixedPoint> points) {
  if (points.empty()) return {};
  // Starts from the first point, not from zeros, which would draw the origin into the box. Points
  // (2, 5) and (7, 1) give left 2, bottom 1, right 7, top 5.
  HSFixedRect box{points[0].h, points[0].v, points[0].h, points[0].v};
  for (HSFixedPoint point : points) {
    box.left = std::min(box.left, point.h);
    box.right = std::max(box.right, point.h);
    box.bottom = std::min(box.bottom, point.v);
    box.top = std::max(box.top, point.v);
  }
  return box;
}

// --- Common entries ------------------------------------------------------------------------------------

bool CPDAnnotImpl::setOpacity(HSFixed opacity) {
  const bool changed = setFixed(CA_K, opacity, kFixedOne);
  // |= keeps a mark that an earlier change has set; a plain assignment would clear it when the
  // opacity stays the same.
  appearanceDirty_ |= changed;
  return changed;
}

void CPDAnnotImpl::setRotate(int16_t degrees) { appearanceDirty_ |= setInt(Rotate_K, degrees); }

bool CPDAnnotImpl::setIntent(HSAtom intent) {
  // getIntent answers the subtype when /IT is missing. So the subtype, kNoAtom and an empty name
  // all mean "none" here and leave no entry.
  const HSAtom none = getSubtype();
  const bool isNone = intent == kNoAtom || CAgg(intent).toEStr().isEmpty();
  return setName(IT_K, isNone ? none : intent, none);
}

void CPDAnnotImpl::setStrokeColor(const PDColorValue& color) { appearanceDirty_ |= setColor(C_K, color); }

// /BS wins over the older /Border, which is read when there is no /BS dictionary. A missing width
// counts as 1, a negative one as 0.
_BorderRec CPDAnnotImpl::getBorder() {
  _BorderRec border;
  if (const MoxObj style = entryOfType(getDictionary(), BS_K, kMoxDictionary)) {
    if (const MoxObj name = entryOfType(style, S_K, kMoxName)) border.style = Mox::nameValue(name);
    border.width = std::max(numberOr(Mox::entryValue(style, W_K), kFixedOne), 0);
    if (border.style != Dashed_K) return border;
    border.dash = kUsualDash;
    if (const MoxObj lengths = entryOfType(style, D_K, kMoxArray)) {
      // The new record also clears the lengths of the usual dash, which isPattern would otherwise
      // look at. More lengths than the record can hold are dropped.
      border.dash = {.count = std::min(Mox::arrayLength(lengths), int32_t(border.dash.lengths.size()))};
      for (int32_t i = 0; i < border.dash.count; i++)
        border.dash.lengths[std::size_t(i)] = numberOr(Mox::elementValue(lengths, i), 0);
    }
    // Dashes that cannot be drawn make the border solid; its width stays.
    if (!isPattern(border.dash)) border = {.width = border.width, .dash = {}};
  } else if (const MoxObj old = entryOfType(getDictionary(), Border_K, kMoxArray); old && Mox::arrayLength(old) > 2) {
    // The width is the third element: 0, 0, 2 is a solid border of width 2. A fourth element makes
    // it dashed, with the usual dash.
    border.width = std::max(numberOr(Mox::elementValue(old, 2), kFixedOne), 0);
    if (Mox::arrayLength(old) > 3) {  // the pattern itself has never been looked at
      border.style = Dashed_K;
      border.dash = kUsualDash;
    }
  }
  return border;
}

void CPDAnnotImpl::setBorder(const _BorderRec& border) {
  appearanceDirty_ = true;
  // Must go even when no /BS is written. Setting a solid border of width 1 leaves no /BS, and
  // getBorder would then find the old /Border again.
  if (Mox::hasEntry(getDictionary(), Border_K)) Mox::removeEntry(getDictionary(), Border_K);
  writeEntry(*this, BS_K, border.width != kFixedOne || border.style != Solid_K, [&](MoxDoc store) {
    const MoxObj style = Mox::newDictionary(store, true, 3);
    if (border.style != Solid_K) Mox::putEntry(style, S_K, Mox::newName(store, false, border.style));
    if (border.width != kFixedOne) Mox::putEntry(style, W_K, Mox::newFixed(store, false, border.width));
    // getBorder supplies the usual dash by itself when /D is missing.
    if (border.style == Dashed_K && border.dash != kUsualDash)
      Mox::putEntry(style, D_K, Mox::newNumbers(store, border.dash.lengths.data(), border.dash.count));
    return style;
  });
}

_s_BorderEffectRec CPDAnnotImpl::getBorderEffect() const {
  _s_BorderEffectRec effect;
  if (const MoxObj entry = entryOfType(getDictionary(), BE_K, kMoxDictionary)) {
    if (const MoxObj style = entryOfType(entry, S_K, kMoxName)) effect.style = Mox::nameValue(style);
    effect.intensity = numberOr(Mox::entryValue(entry, I_K), 0);
  }
  return effect;
}

void CPDAnnotImpl::setBorderEffect(const _s_BorderEffectRec& effect) {
  appearanceDirty_ = true;
  const _s_BorderEffectRec none;
  // Writes and tells without comparing with the present effect; one that equals the default
  // removes /BE.
  writeEntry(*this, BE_K, effect != none, [&](MoxDoc store) {
    const MoxObj entry = Mox::newDictionary(store, false, 2);
    if (effect.style != none.style) Mox::putEntry(entry, S_K, Mox::newName(store, false, effect.style));
    if (effect.intensity != 0) Mox::putEntry(entry, I_K, Mox::newFixed(store, false, effect.intensity));
    return entry;
  });
}

bool CPDAnnotImpl::backOffLineForArrowHead(HSAtom ending) { return LineEndingStyleOf(ending).stopsShort; }

// --- Texts ---------------------------------------------------------------------------------------------

CAgg CPDAnnotImpl::getRichContents() {
  const HSCabinetOwner runs(HavrTextServices::annotationRichContents(annot_));
  return runs ? HSCab2CAgg(runs.get()) : CAgg();
}

void CPDAnnotImpl::setRichContents(const CAgg& runs) {
  // Void runs become a null cabinet. The owner lives until the end of the function, past the call
  // that uses it.
  const HSCabinetOwner cabinet = runs.getType() == CAgg::kVoid ? nullptr : CAgg2HSCab(runs);
  HavrTextServices::setAnnotationRichContents(annot_, cabinet.get());
}

CEStr CPDAnnotImpl::getContents() { return textOfRuns(getRichContents()); }

CEStr CPDAnnotImpl::textOfRuns(CAgg runs) {
  // Starts empty, not null, so that no runs give an empty text. Runs "ab" and "cd" give "abcd".
  CEStr text = "";
  if (runs.getType() == CAgg::kVoid) return text;
  for (CAgg& run : runs.toVector()) text += run[text_K].toEStr();
  return text;
}

void CPDAnnotImpl::setContents(const CEStr& text) {
  // Without both entries the present text counts as empty, and setting an empty text then adds
  // none.
  const bool hasText = Mox::hasEntry(getDictionary(), Contents_K) || Mox::hasEntry(getDictionary(), RC_K);
  if (text == (hasText ? getContents() : CEStr(""))) return;  // and it keeps its formats
  CAgg runs;
  // A null text leaves the runs void, so setRichContents passes no cabinet; other text becomes a
  // single run without formats.
  if (!text.isNull()) runs[0]["text"] = text;
  setRichContents(runs);
}

// --- Whom it answers -----------------------------------------------------------------------------------

PDAnnot CPDAnnotImpl::getReplyee() const {
  const PDAnnot replyee = PDModel::annotationFromObject(Mox::entryValue(getDictionary(), IRT_K));
  return PDModel::isAnnotationValid(replyee) ? replyee : PDAnnot();
}

CEStr CPDAnnotImpl::getInReplyTo() const {
  const PDAnnot replyee = getReplyee();
  const CEStr name = replyee ? CPDAnnotMgr::getName(replyee) : CEStr();
  return name.isNull() ? "" : name;
}

void CPDAnnotImpl::setInReplyTo(const CEStr& name) {
  // Replies are found by name on the same page, so an annotation on no page cannot be linked.
  const int32_t page = getPage();
  if (page < 0 || name == getInReplyTo()) return;
  // Read before linking, which changes what getReplyee answers.
  const PDAnnot oldReplyee = getReplyee();
  const PDAnnot newReplyee = CPDAnnotMgr::fromName(document_, page, name);
  // An unknown name changes nothing, whereas an empty one goes on with a null replyee and ends the
  // link.
  if (!newReplyee && !name.isEmpty()) return;
  // The host refuses an answer to itself or to one of its replies: then all stays as it is.
  if (!guarded([&] { CoreTool::linkReply(CSmartPDPage(document_, page), newReplyee, annot_); })) return;
  setReferenceType(R_K);  // whatever it was to the old one, it is a plain reply to the new
  // Both are told after link and type are written, so that their observers see the finished state.
  if (oldReplyee) gCPDAnnotFactory->repliesDidChange(oldReplyee);
  if (newReplyee) gCPDAnnotFactory->repliesDidChange(newReplyee);
}

// --- Data of other plug-ins ------------------------------------------------------------------------------

CAgg CPDAnnotImpl::getExData() const {
  CAgg data;
  guarded([&] {
    const MoxObj entry = entryOfType(getDictionary(), ExData_K, kMoxDictionary);
    if (!entry) return;
    // Lies nowhere in the document, so that reading leaves no trace there.
    const MoxObj copy = Mox::newDictionary(PDModel::objectStore(document_), false, Mox::entryCount(entry));
    Mox::enumerateEntries(
        entry,
        [](MoxObj key, MoxObj value, void* copy) {
          Mox::putEntry(*static_cast<const MoxObj*>(copy), Mox::nameValue(key), value);
          return true;
        },
        const_cast<MoxObj*>(&copy));
    // The drivers' function is optional. It gets the stored entry and the copy, and works before
    // the copy is turned into the result; if something throws, the result stays void.
    if (gCPDAnnotDrivers.updateExDataForExport) gCPDAnnotDrivers.updateExDataForExport(driverType_, entry, copy);
    data = CAgg(copy);
  });
  return data;
}

bool CPDAnnotImpl::setExData(CAgg data) {
  const MoxObj entry = data.toMoxObj(PDModel::objectStore(document_));
  const bool isEmpty = Mox::objectType(entry) != kMoxDictionary || Mox::entryCount(entry) == 0;
  const MoxObj subtype = isEmpty ? MoxObj() : entryOfType(entry, Subtype_K, kMoxName);
  // Empty data is a request to remove and counts when there is something to remove. Other data
  // needs a /Subtype name, as that says who owns it; without one all stays as it was.
  if (isEmpty ? !Mox::hasEntry(getDictionary(), ExData_K) : !subtype) return false;
  // Set before the write, since the import function called there is given the new owner.
  driverType_ = isEmpty ? kNoAtom : Mox::nameValue(subtype);
  return writeEntry(*this, ExData_K, !isEmpty, [&](MoxDoc) {
    // Import needs a page; on none, the entry is stored as it came.
    if (const int32_t page = getPage(); page >= 0 && gCPDAnnotDrivers.updateExDataForImport)
      gCPDAnnotDrivers.updateExDataForImport(driverType_, CSmartPDPage(document_, page), entry);
    return entry;
  });
}
