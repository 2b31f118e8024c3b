// The properties that every comment has, as the record of its handle names them.
#include <algorithm>

#include "host/api/PDModel.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CPDAnnotMgr.h"

namespace {

// Ties a property of the record to its bit in the annotation's flags. One that is not writable is
// still reported by getParams, but setParams passes over it.
struct FlagProperty {
  const CLazyAtom& key;
  uint32_t bit;
  bool isWritable = true;
};
const FlagProperty kFlagProperties[] = {
    {hidden_K, kAnnotHidden},
    {print_K, kAnnotPrint},
    {noView_K, kAnnotNoView},
    {readOnly_K, kAnnotReadOnly},
    {lock_K, kAnnotLocked, false},  // the host's own dialog sets it
    {toggleNoView_K, kAnnotToggleNoView},
    {lockContents_K, kAnnotLockedContents},
};

std::vector<double> lengthsOf(const _DashRec& dash) {
  std::vector<double> lengths;
  for (HSFixed length : dash.used()) lengths.push_back(toDouble(length));
  return lengths;
}

// A list longer than the record can hold leaves the old pattern as it was. An empty list is
// accepted and sets the count to 0.
void setDash(_DashRec& dash, const CAgg::Vector& lengths) {
  if (lengths.size() > dash.lengths.size()) return;
  dash = {.count = int32_t(lengths.size())};
  std::ranges::transform(lengths, dash.lengths.begin(), [](const CAgg& length) { return toFixed(length.todouble()); });
}

}  // namespace

// Finds a property that the record really sets: a void entry counts as missing, the same as no
// entry. The result points into the record itself, so it must not outlive the record or the entry.
CAgg* CPDAnnotImpl::given(CAgg& params, HSAtom key) {
  CAgg::HSAtomMap& entries = params.toHSAtomMap();
  const auto found = entries.find(key);
  return found != entries.end() && found->second.getType() != CAgg::kVoid ? &found->second : nullptr;
}

// The flags are looked up in kFlagProperties, so one added to that table is known here, in
// getParams and in setParams alike.
bool CPDAnnotImpl::standsAlone(HSAtom key) const {
  return key == author_K || key == subject_K || key == modDate_K || key == creationDate_K || key == strokeColor_K ||
         key == opacity_K || std::ranges::any_of(kFlagProperties, [key](const auto& flag) { return flag.key == key; });
}

// Properties that come from one source are grouped behind a question to the request. The border,
// its effect, the text and the flags are thus read once at most, and not at all when none of their
// keys is wanted.
void CPDAnnotImpl::getParams(CPDParamsRequest& request) {
  fillPopupParams(request);
  request.fill(page_K, [&] { return getPage(); });
  request.fill(seqNum_K, [&] {
    const int32_t page = getPage();
    // An annotation that is on no page has no place in a page's order, so it reports -1.
    return page < 0 ? -1 : PDModel::annotationSequence(CSmartPDPage(document_, page), annot_);
  });
  request.fill(rotate_K, [&] { return int32_t(getRotate()); });
  request.fill(rect_K, [&] { return getRect(); });

  if (request.asksForAny({style_K, width_K, dash_K})) {
    const _BorderRec border = getBorder();
    request.fill(style_K, [&] { return border.style; });
    request.fill(width_K, [&] { return toDouble(border.width); });
    request.fill(dash_K, [&] { return lengthsOf(border.dash); });
  }
  if (request.asksForAny({borderEffectStyle_K, borderEffectIntensity_K})) {
    const _s_BorderEffectRec effect = getBorderEffect();
    request.fill(borderEffectStyle_K, [&] { return effect.style; });
    request.fill(borderEffectIntensity_K, [&] { return toDouble(effect.intensity); });
  }
  request.fill(strokeColor_K, [&] { return getStrokeColor(); });
  request.fill(opacity_K, [&] { return toDouble(getOpacity()); });

  if (request.asksForAny({contents_K, richContents_K})) {
    // Both texts come from the same runs, so the plain one cannot differ from the rich one.
    const CAgg runs = getRichContents();
    request.fill(contents_K, [&] { return textOfRuns(runs); });
    request.fill(richContents_K, [&] { return runs; });
  }
  request.fill(author_K, [&] { return getString(T_K); });
  request.fill(subject_K, [&] { return getString(Subj_K); });
  request.fill(name_K, [&] { return CPDAnnotMgr::getName(annot_); });
  request.fill(intent_K, [&] { return getIntent(); });
  request.fill(modDate_K, [&] { return getDate(M_K); });
  request.fill(creationDate_K, [&] { return getDate(CreationDate_K); });
  request.fill(inReplyTo_K, [&] { return getInReplyTo(); });
  request.fill(refType_K, [&] { return getReferenceType(); });

  if (std::ranges::any_of(kFlagProperties, [&](const FlagProperty& flag) { return request.asksFor(flag.key); })) {
    const uint32_t flags = getFlags();
    for (const FlagProperty& property : kFlagProperties)
      request.fill(property.key, [&] { return (flags & property.bit) != 0; });
  }
  request.fill(exdata_K, [&] { return getExData(); });
}

// The order matters: a page turns the annotation, and only there can it have a name and answer somebody; a new parent
// makes it a plain reply.
void CPDAnnotImpl::setParams(CAgg& params) {
  if (CAgg* value = given(params, intent_K)) setIntent(value->toHSAtom());
  if (CAgg* value = given(params, strokeColor_K)) setStrokeColor(value->toPDColorValueRec());
  if (CAgg* value = given(params, opacity_K)) setOpacity(toFixed(value->todouble()));

  CAgg* const style = given(params, style_K);
  CAgg* const width = given(params, width_K);
  CAgg* const dash = given(params, dash_K);
  if (style || width || dash) {
    // Starts from the border as it is, so a record with a width alone keeps the style and the
    // dash. Comparing with the old one at the end saves a write when nothing differs.
    const _BorderRec present = getBorder();
    _BorderRec border = present;
    if (style) border.style = style->toHSAtom();
    if (width) border.width = toFixed(width->todouble());
    if (dash) {
      // A dashed border without a pattern gets the usual one, but only when the record is silent
      // about the dash. An empty list that was given explicitly stays empty.
      setDash(border.dash, dash->toVector());
    } else if (border.style == Dashed_K && border.dash.count == 0) {
      border.dash = kUsualDash;
    }
    if (border != present) setBorder(border);
  }

  // The rich text wins: when both are given, the plain one is ignored.
  if (CAgg* value = given(params, richContents_K)) {
    if (*value != getRichContents()) setRichContents(*value);
  } else if (CAgg* plain = given(params, contents_K)) {
    setContents(plain->toEStr());
  }
  if (CAgg* value = given(params, author_K)) setString(T_K, value->toEStr());

  // The angle against the page must be taken before addToPage, since getPageRotation speaks of the
  // new page afterwards. Unturned on a page turned by 90, the annotation has its own angle of 0 -
  // 90 + 360 = 270; on a page turned by 180 it then gets (270 + 180) % 360 = 90. One that was on
  // no page starts at 0 and takes the angle of the page. An angle in the record overrides all
  // this.
  const bool wasOnPage = getPage() >= 0;
  const int32_t ownAngle = wasOnPage ? getRotate() - getPageRotation() + 360 : 0;
  CAgg* const rotation = given(params, rotate_K);
  if (CAgg* value = given(params, page_K); value && addToPage(value->toHSInt32()) && !rotation)
    setRotate(int16_t((ownAngle + getPageRotation()) % 360));
  if (rotation) setRotate(int16_t(rotation->toHSInt32()));
  // Follows the turn, so that the rectangle of the record stands whatever the turn did to the
  // bounds.
  if (CAgg* value = given(params, rect_K)) setRect(value->toCFPRect());
  if (CAgg* value = given(params, name_K)) CPDAnnotMgr::setName(getPage(), annot_, value->toEStr());

  // Makes the pop-up now if it is missing, because setFlags only looks for one that exists and
  // would leave a later one without these flags.
  const PDAnnot popup = getPopup(true);  // its flags follow
  uint32_t flags = getFlags();
  // Starts from the present flags, so a bit that the record does not mention keeps its value,
  // while a false one is cleared.
  for (const FlagProperty& property : kFlagProperties) {
    CAgg* const value = property.isWritable ? given(params, property.key) : nullptr;
    if (value) flags = value->toHSBool() ? flags | property.bit : flags & ~property.bit;
  }
  // Called even when no flag changed, which brings a pop-up made just above into line with its
  // comment.
  setFlags(flags);
  if (CAgg* value = given(params, subject_K)) setString(Subj_K, value->toEStr());

  CAgg* const effectStyle = given(params, borderEffectStyle_K);
  CAgg* const intensity = given(params, borderEffectIntensity_K);
  if (effectStyle || intensity) {
    // As with the border, the part that is not given is kept and an equal effect is not written
    // again.
    const _s_BorderEffectRec present = getBorderEffect();
    _s_BorderEffectRec effect = present;
    if (effectStyle) effect.style = effectStyle->toHSAtom();
    if (intensity) effect.intensity = toFixed(intensity->todouble());
    if (effect != present) setBorderEffect(effect);
  }

  if (popup) {
    const CKeepPDDocFlags keepFlags(document_);  // a pop-up that moves or opens is no change of the document
    if (CAgg* value = given(params, popupOpen_K)) setPopupOpen(value->toHSBool());
    if (CAgg* value = given(params, popupRect_K)) setPopupRect(value->toFixedRect());
  }

  // The dates come after the changes above, so that the given ones remain should a setter have
  // touched them.
  if (CAgg* value = given(params, modDate_K)) setDate(M_K, &value->toHSTimeRec());
  if (CAgg* value = given(params, creationDate_K)) setDate(CreationDate_K, &value->toHSTimeRec());
  if (CAgg* value = given(params, inReplyTo_K)) setInReplyTo(value->toEStr());
  if (CAgg* value = given(params, refType_K)) setReferenceType(value->toHSAtom());
  if (CAgg* value = given(params, exdata_K)) setExData(*value);
}
