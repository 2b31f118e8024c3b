// How subtypes with text of their own show it: the default appearance string /DA and the alignment /Q.
#include <algorithm>

#include "plugin/appearance/objects/TextAppearance.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"

namespace {

// The text is parsed on each call and nothing is kept. So every setter below reads the whole
// appearance, changes its part and writes all of it back: a new size leaves font and colors as
// they were.
TextAppearance_t readAppearance(const CPDAnnotImpl& annot) {
  TextAppearance_t appearance;
  DAFromString(annot.getString(DA_K), appearance);
  return appearance;
}

// Gives a field its new value; true when that is another one.
template <class Value>
bool replaceBy(Value& field, const Value& value) {
  if (field == value) return false;
  field = value;
  return true;
}

// A null color means that this one stays, so a caller can set the fill and leave the stroke.
bool replaceBy(PDColorValue& field, const PDColorValue* color) {
  if (!color || HFPDColorValueEqual(field, *color)) return false;
  field = *color;
  return true;
}

}  // namespace

void CPDAnnotImpl::writeTextAppearance(const TextAppearance_t& appearance) {
  setString(DA_K, DAGetString(appearance, false));
  appearanceDirty_ = true;
}

HSAtom CPDAnnotImpl::getTextFont() const { return FontGetBaseName(readAppearance(*this).fontName); }

void CPDAnnotImpl::setTextFont(HSAtom baseName) {
  TextAppearance_t appearance = readAppearance(*this);
  // The appearance holds the abbreviated name, so the base name is translated before it is
  // compared.
  if (baseName != kNoAtom && replaceBy(appearance.fontName, FontGetAbbrevName(baseName)))
    writeTextAppearance(appearance);
}

HSFixed CPDAnnotImpl::getTextSize() const { return readAppearance(*this).fontSize; }

void CPDAnnotImpl::setTextSize(HSFixed size) {
  constexpr HSFixed kSmallest = 4 * kFixedOne, kLargest = 144 * kFixedOne;
  TextAppearance_t appearance = readAppearance(*this);
  // Size 0 passes as it is. Others are held between 4 and 144: 2 becomes 4, 200 becomes 144.
  if (replaceBy(appearance.fontSize, size == 0 ? 0 : std::clamp(size, kSmallest, kLargest)))
    writeTextAppearance(appearance);
}

void CPDAnnotImpl::setAlignment(int32_t alignment) {
  // With |= a flag that is already set survives when setInt answers false.
  appearanceDirty_ |= setInt(Q_K, alignment < 0 || alignment > 2 ? 0 : alignment);
}

CPDAnnotImpl::TextColors CPDAnnotImpl::getTextColors() const {
  const TextAppearance_t appearance = readAppearance(*this);
  return {appearance.fillColor, appearance.strokeColor};
}

void CPDAnnotImpl::setTextColors(const PDColorValue* fill, const PDColorValue* stroke) {
  TextAppearance_t appearance = readAppearance(*this);
  // Both replacements run before the test. Joined directly by ||, a changed fill would leave the
  // stroke unwritten.
  const bool fillChanged = replaceBy(appearance.fillColor, fill);
  const bool strokeChanged = replaceBy(appearance.strokeColor, stroke);
  if (fillChanged || strokeChanged) writeTextAppearance(appearance);
}
