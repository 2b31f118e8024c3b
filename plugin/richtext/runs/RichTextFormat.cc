/*
 * Holds the look of a text as a record of named entries, and reads, changes and compares it.
 * Records are brought to fixed kinds on the way in, and the getters supply a usual value where an
 * entry is missing. Formats can share one record, so changes go through ownRecord, which first
 * makes a copy if another format holds it too. Comparing is no mere reading: it can part shared
 * records, and it takes out void entries and may leave new ones.
 */
#include "plugin/richtext/runs/RichTextFormat.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/core/values/HFPDColorValue.h"

// Initialised at compile time, so that initialisers in other files can already use these keys.
constinit const CLazyAtom RichTextFormat::sm_textKey("text");
constinit const CLazyAtom RichTextFormat::sm_textFontKey("textFont");
constinit const CLazyAtom RichTextFormat::sm_underlineKey("underline");
constinit const CLazyAtom RichTextFormat::sm_strikeThroughKey("strikethrough");
constinit const CLazyAtom RichTextFormat::sm_superScriptKey("superscript");
constinit const CLazyAtom RichTextFormat::sm_subScriptKey("subscript");
constinit const CLazyAtom RichTextFormat::sm_textSizeKey("textSize");
constinit const CLazyAtom RichTextFormat::sm_textColorKey("textColor");
constinit const CLazyAtom RichTextFormat::sm_alignmentKey("alignment");
constinit const CLazyAtom RichTextFormat::sm_fontStyleKey("fontStyle");
constinit const CLazyAtom RichTextFormat::sm_fontWeightKey("fontWeight");
constinit const CLazyAtom RichTextFormat::sm_fontFamilyKey("fontFamily");
constinit const CLazyAtom RichTextFormat::sm_fontStretchKey("fontStretch");
constinit const CLazyAtom RichTextFormat::sm_endParagraphKey("endParagraph");
constinit const CLazyAtom RichTextFormat::sm_changeMarker("changeMarker");
constinit const CLazyAtom RichTextFormat::sm_synthItalicKey("synthItalic");
constinit const CLazyAtom RichTextFormat::sm_synthBoldKey("synthBold");

namespace {

constinit const CLazyAtom left_K("left"), right_K("right"), center_K("center");

constexpr int32_t kNormalWeight = 400;

// What the look of a text is made of, each with the kind that it is kept in.
struct Property {
  // A reference, not a copy: removeVoids recognises the family by the address of its key.
  const CLazyAtom& key;
  CAgg::CAggType kind;
};
// Conversion, comparison and the removal of voids all go through this table, so a property added
// here takes part in all three. The font name is not in it: two looks that differ only there
// compare as equal.
const Property kProperties[] = {
    {RichTextFormat::sm_fontFamilyKey, CAgg::kVector},         {RichTextFormat::sm_underlineKey, CAgg::kHSBool},
    {RichTextFormat::sm_strikeThroughKey, CAgg::kHSBool},      {RichTextFormat::sm_superScriptKey, CAgg::kHSBool},
    {RichTextFormat::sm_subScriptKey, CAgg::kHSBool},          {RichTextFormat::sm_textSizeKey, CAgg::kDouble},
    {RichTextFormat::sm_alignmentKey, CAgg::kHSAtom},          {RichTextFormat::sm_fontStyleKey, CAgg::kHSAtom},
    {RichTextFormat::sm_fontWeightKey, CAgg::kHSInt32},        {RichTextFormat::sm_fontStretchKey, CAgg::kHSAtom},
    {RichTextFormat::sm_textColorKey, CAgg::kPDColorValueRec},
};

// A void entry is there but holds nothing. find still returns it, so a getter may have to treat it
// apart from a missing one.
bool isVoid(const CAgg& value) { return value.getType() == CAgg::kVoid; }

// Records come from files, scripts and the host, each with kinds of its own; equal looks shall be equal here.
CAgg normalized(const CAgg& source) {
  // Works on a copy; the caller's record keeps its kinds.
  CAgg record = source;
  CAgg::HSAtomMap& entries = record.toHSAtomMap();
  for (const auto& [key, kind] : kProperties) {
    const auto entry = entries.find(key);
    // Nothing is filled in here: what is missing or void stays so, and the getters decide what it
    // means.
    if (entry == entries.end() || isVoid(entry->second)) continue;
    CAgg& value = entry->second;
    if (kind == CAgg::kVector) {
      if (value.getType() != CAgg::kVector) value = CAgg::Vector{value};  // one name alone
      value.toVectorOf(CAgg::kHSAtom);
    } else {
      // A size given as the whole number 12 becomes the double 12.0, and so equals one that came
      // as a double.
      value.convert(kind);
    }
    // Comes after the conversion of the kind, since it needs a colour record to work on. Colours
    // are compared by their stored entries, so they have to be in one colour space.
    if (kind == CAgg::kPDColorValueRec) HFPDColorValueConvert(value.toPDColorValueRec(), kColorRGB);
  }
  return record;
}

}  // namespace

// Even an empty format holds a map, as find relies on it.
RichTextFormat::RichTextFormat() : record_(std::make_shared<CAgg>(CAgg::HSAtomMap())) {}

RichTextFormat::RichTextFormat(const CAgg& record) : record_(std::make_shared<CAgg>(normalized(record))) {}

// --- Reading ------------------------------------------------------------------------------------------------------

const CAgg* RichTextFormat::find(HSAtom key) const {
  // The pointer is used without a check because both constructors make the record a map. What is
  // returned points into the record, so it should not be kept across a change.
  const CAgg::HSAtomMap& entries = *std::as_const(*record_).getIf<CAgg::kHSAtomMap>();
  const auto entry = entries.find(key);
  return entry == entries.end() ? nullptr : &entry->second;
}

bool RichTextFormat::isSet(HSAtom key) const {
  const CAgg* const value = find(key);
  return value && value->toHSBool();
}

HSFixed RichTextFormat::getFontSize() const {
  const CAgg* const size = find(sm_textSizeKey);
  return size ? HavrSupport::doubleToFixed(size->todouble()) : 0;
}

PDColorValue RichTextFormat::getColor() const {
  const CAgg* const color = find(sm_textColorKey);
  // A void entry counts as no colour here and gives the default RGB one.
  return color && !isVoid(*color) ? color->toPDColorValueRec() : HFPDColorValueSet(kColorRGB);
}

HSAtom RichTextFormat::getFont() const {
  const CAgg* const font = find(sm_textFontKey);
  return font ? font->toHSAtom() : kNoAtom;
}

RichTextAlignment RichTextFormat::getAlignment() const {
  const CAgg* const value = find(sm_alignmentKey);
  const HSAtom alignment = value ? value->toHSAtom() : kNoAtom;
  // Whatever is neither right nor center reads as left, a missing entry included.
  return alignment == right_K    ? RichTextAlignment::kRight
         : alignment == center_K ? RichTextAlignment::kCenter
                                 : RichTextAlignment::kLeft;
}

HSAtom RichTextFormat::getStyle() const {
  const CAgg* const style = find(sm_fontStyleKey);
  // Void and missing differ here: void gives 0, while a missing entry gives the normal style.
  if (style && isVoid(*style)) return 0;  // left by compareFormatting
  return style ? style->toHSAtom() : HSAtom(cssNormal_K);
}

int32_t RichTextFormat::getWeight() const {
  const CAgg* const value = find(sm_fontWeightKey);
  const int32_t weight = value ? value->toHSInt32() : 0;
  // A stored 0 is taken as no weight and reads as 400, just like a missing entry.
  return weight ? weight : kNormalWeight;
}

std::vector<HSAtom> RichTextFormat::getFontFamily() const {
  std::vector<HSAtom> names;
  const CAgg* const family = find(sm_fontFamilyKey);
  // An entry that is not a list, such as a void one, gives no names.
  if (const auto* list = family ? family->getIf<CAgg::kVector>() : nullptr)
    for (const CAgg& name : *list) names.push_back(name.toHSAtom());
  return names;
}

HSAtom RichTextFormat::stretchOr(HSAtom usual) const {
  const CAgg* const value = find(sm_fontStretchKey);
  const HSAtom stretch = value && !isVoid(*value) ? value->toHSAtom() : kNoAtom;
  // Both 0 and kNoAtom mean that nothing is said. The caller brings the usual value, as states and
  // runs use different words for it.
  return stretch && stretch != kNoAtom ? stretch : usual;
}

// --- Changing -----------------------------------------------------------------------------------------------------

CAgg& RichTextFormat::ownRecord() {
  // Whoever else holds the old record goes on seeing it unchanged. Writing to record_ without this
  // step would change the look of every format that shares it. The count can be relied on only
  // while no other thread copies the format.
  if (record_.use_count() > 1) record_ = std::make_shared<CAgg>(*record_);
  return *record_;
}

void RichTextFormat::put(HSAtom key, CAgg value) { ownRecord()[key] = std::move(value); }

void RichTextFormat::remove(HSAtom key) {
  // Looks first, so that removing what is not there does not cost a copy of a shared record.
  if (find(key)) ownRecord().remove(key);
}

void RichTextFormat::putColor(const PDColorValue& color) {
  // The same colour space as in records that come in through the constructor, so that a colour set
  // here can equal one that was read.
  PDColorValue rgb = color;
  HFPDColorValueConvert(rgb, kColorRGB);
  put(sm_textColorKey, rgb);
}

void RichTextFormat::putAlignment(RichTextAlignment alignment) {
  switch (alignment) {
    case RichTextAlignment::kLeft:
      return put(sm_alignmentKey, HSAtom(left_K));
    case RichTextAlignment::kRight:
      return put(sm_alignmentKey, HSAtom(right_K));
    case RichTextAlignment::kCenter:
      return put(sm_alignmentKey, HSAtom(center_K));
  }
}

// --- Comparing ----------------------------------------------------------------------------------------------------

void RichTextFormat::removeVoids(CAgg& record) {
  // Asks before it looks up, since a lookup with [] may itself leave a void entry.
  const auto removeVoid = [&record](HSAtom key) {
    if (record.has(key) && isVoid(record[key])) record.remove(key);
  };
  // The family keeps its void entry. The font name is not in the table and so gets a call of its
  // own.
  for (const auto& [key, kind] : kProperties)
    if (&key != &sm_fontFamilyKey) removeVoid(key);
  removeVoid(sm_textFontKey);
}

bool RichTextFormat::compareFormatting(CAgg& a, CAgg& b) {
  // Voids go first, so that a void entry on one side equals a missing one on the other.
  removeVoids(a);
  removeVoids(b);
  // Compares the entries themselves, not what the getters make of them: a missing weight is not
  // taken for a stored 400. The walk stops at the first difference, so later keys are not looked
  // up.
  return std::ranges::all_of(kProperties, [&](const Property& property) { return a[property.key] == b[property.key]; });
}

bool RichTextFormat::compareFormatting(RichTextFormat& other) {
  const auto hasAll = [this] {
    return std::ranges::all_of(kProperties, [this](const Property& property) { return find(property.key) != nullptr; });
  };
  // One shared record with an entry for each property needs no comparing and stays shared. If an
  // entry is missing, the formats take the long way, after which each has a record of its own.
  if (record_ == other.record_ && hasAll()) return true;
  return compareFormatting(ownRecord(), other.ownRecord());
}
