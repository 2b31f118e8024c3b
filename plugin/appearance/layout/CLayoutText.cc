// Text state of CLayout, and strings in one font.
#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/richtext/fonts/CFontEncodingConverter.h"

// --- Text objects and text state -----------------------------------------------------------------------

void CLayout::beginText() {
  addOperator("BT");
  inText_ = true;
  // BT makes the text matrix the identity, so setting the identity right after it writes nothing.
  // Font, spacing and leading carry over from one text object to the next and are not reset.
  state_.textMatrix = {};
  state_.textMatrixIsCurrent = true;
}

void CLayout::endText() {
  addOperator("ET");
  inText_ = false;
}

void CLayout::setTextCharacterSpacing(HSFixed spacing) { changeNumber(state_.characterSpacing, spacing, "Tc"); }
void CLayout::setTextWordSpacing(HSFixed spacing) { changeNumber(state_.wordSpacing, spacing, "Tw"); }
void CLayout::setTextHorizontalScaling(HSFixed percent) { changeNumber(state_.horizontalScaling, percent, "Tz"); }
void CLayout::setTextLeading(HSFixed leading) { changeNumber(state_.leading, leading, "TL"); }
void CLayout::setTextRender(int32_t mode) { changeInt(state_.textRender, mode, "Tr"); }
void CLayout::setTextRise(HSFixed rise) { changeNumber(state_.textRise, rise, "Ts"); }

void CLayout::setTextFont(HSAtom font, HSFixed size) {
  // One Tf sets font and size together, so a change in either writes both.
  if (state_.font == font && state_.fontSize == size) return;
  state_.font = font;
  state_.fontSize = size;
  addName(font);
  addHSFixed(size);
  addOperator("Tf");
}

void CLayout::setTextMatrix(const HSFixedMatrix& matrix) {
  // Equality alone is not enough. Showing text moves the pen away from textMatrix, so the same
  // matrix set before and after a Tj has to be written both times.
  if (state_.textMatrixIsCurrent && state_.textMatrix == matrix) return;
  addMatrix(matrix);
  addOperator("Tm");
  state_.textMatrix = matrix;
  state_.textMatrixIsCurrent = true;
}

// Line moves count from the start of the current line and not from the end of the text shown. The
// pen is put at the new line start, which makes textMatrix current again.
void CLayout::moveLine(HSFixed dx, HSFixed dy) {
  const HSFixedMatrix step{.h = dx, .v = dy};
  HavrSupport::concatMatrices(&state_.textMatrix, &state_.textMatrix, &step);
  state_.textMatrixIsCurrent = true;
}

void CLayout::textMoveTo(HSFixed dx, HSFixed dy) {
  addPoint(dx, dy);
  addOperator("Td");
  moveLine(dx, dy);
}

void CLayout::textMoveToSetLeading(HSFixed dx, HSFixed dy) {
  addPoint(dx, dy);
  addOperator("TD");
  moveLine(dx, dy);
  // TD also sets the leading to -dy: after a move of -12 it is 12, and setTextLeading(12) then
  // writes nothing.
  state_.leading = HFFixedDifference(0, dy);
}

void CLayout::nextLine() {
  addOperator("T*");
  moveLine(0, HFFixedDifference(0, state_.leading));
}

// --- Strings -------------------------------------------------------------------------------------------------

void CLayout::addShow(std::string_view name) {
  addOperator(name);
  // textMatrix now tells only where the line began.
  state_.textMatrixIsCurrent = false;
}

void CLayout::show(std::string_view text, HSFixed kern) {
  // Without a positive size the kern cannot be expressed in the units of TJ, so it is dropped and
  // the division below is avoided.
  if (kern == 0 || state_.fontSize <= 0) {
    addString(text);
    return addShow("Tj");
  }
  content_ += '[';
  // TJ subtracts thousandths of the font size, hence the minus sign: a kern of 1 point at size 10
  // gives -100, which moves the string that follows 1 point forward.
  addHSFixed(HavrSupport::doubleToFixed(-1000.0 * kern / state_.fontSize));
  addString(text);
  addShow("] TJ");
}

void CLayout::showGlyphs(std::span<const uint16_t> glyphs) {
  std::string bytes;
  // Two bytes for each glyph, high byte first: 0x0123 becomes 01 23.
  for (const uint16_t glyph : glyphs) bytes += {char(glyph >> 8), char(glyph)};
  addHexString(bytes);
  addShow("Tj");
}

void CLayout::xShow(std::span<const _XShowRec> pieces) {
  content_ += '[';
  // Each adjustment comes after its own text and so moves the next piece; a positive number pulls
  // that piece back.
  for (const auto& [text, adjustment] : pieces) {
    addString(text);
    addHSFixed(adjustment);
  }
  addShow("] TJ");
}

void CLayout::nextLineSetWordCharSpacingShow(HSFixed wordSpacing, HSFixed characterSpacing, std::string_view text) {
  addPoint(wordSpacing, characterSpacing);
  addString(text);
  // The " operator sets both spacings for later text too, so they are recorded although
  // changeNumber is not used.
  state_.wordSpacing = wordSpacing;
  state_.characterSpacing = characterSpacing;
  // This must come before addShow: moveLine marks the matrix as current, and addShow has to clear
  // that mark last.
  moveLine(0, HFFixedDifference(0, state_.leading));
  addShow("\"");
}

namespace {

// The text on one line, in the bytes of the font.
std::string textForShow(const CEStr& text, PDFont font) {
  std::u16string units = text.utf16();
  // Line ends are expressed by text operators here, so their characters must not reach the font as
  // codes to show.
  std::erase_if(units, [](char16_t c) { return c == u'\r' || c == u'\n'; });
  const CFontEncodingConverter converter(font);
  for (char16_t& c : units) c = converter.remapCJK(c);
  // Text in UTF-16 begins with the byte order mark, other encodings with nothing.
  const std::string mark = converter.getEncoding() == EStrEncoding::utf16 ? "\xFE\xFF" : "";
  return mark + converter.toFontEncoding(units);
}

}  // namespace

void CLayout::showUnicode(const CEStr& text, PDFont font, HSFixed kern) { show(textForShow(text, font), kern); }

void CLayout::nextLineShowUnicode(const CEStr& text, PDFont font, HSFixed kern) {
  // The ' operator takes a string and no adjustment, so kerned text needs T* and then TJ.
  if (kern != 0) {
    nextLine();
    return showUnicode(text, font, kern);
  }
  addString(textForShow(text, font));
  moveLine(0, HFFixedDifference(0, state_.leading));
  addShow("'");
}

void CLayout::showUnicodeSynthBold(const CEStr& text, PDFont font, HSFixed size, HSFixed kern) {
  PDFontMetrics metrics;
  PDModel::fontMetrics(font, &metrics, sizeof metrics);
  setTextRender(2);  // filled and stroked
  // The stroke is half a stem wide, with stemWidth in thousandths of the size: 80 at 12 points
  // gives 80 / 2000 * 12 = 0.48 points. Render mode and line width stay set afterwards, so callers
  // must set them again for plain text.
  setLineWidth(HavrSupport::doubleToFixed(metrics.stemWidth / 2000.0 * size / kFixedOne));
  showUnicode(text, font, kern);
}
