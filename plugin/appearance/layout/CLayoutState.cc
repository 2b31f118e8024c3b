// The graphics state of CLayout, and how operands are written.
#include <algorithm>
#include <charconv>
#include <cstdlib>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/objects/PDFSyntax.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/values/HFPDColorValue.h"

namespace {

// Three equal components become one gray value, so setFillRGB(0.5, 0.5, 0.5) and setFillGray(0.5)
// remember the same colour, and the second of the two calls writes nothing.
PDColorValue rgbOrGray(HSFixed red, HSFixed green, HSFixed blue) {
  return red == green && green == blue ? HFPDColorValueSet(kColorGray, red)
                                       : HFPDColorValueSet(kColorRGB, red, green, blue);
}

// The span points into color instead of copying it, so it must not outlive the argument.
// color.space is the index into counts, hence the range test before the lookup; a space outside
// gray to CMYK gives an empty span.
std::span<const HSFixed> componentsOf(const PDColorValue& color) {
  const std::size_t counts[] = {1, 3, 4};
  return {color.value, kColorGray <= color.space && color.space <= kColorCMYK ? counts[color.space] : 0};
}

}  // namespace

// Only the lengths in use take part, so leftovers past them do not make two equal patterns differ.
bool operator==(const _DashRec& a, const _DashRec& b) {
  return a.phase == b.phase && std::ranges::equal(a.used(), b.used());
}

void CLayout::Restart() {
  content_.clear();
  // The setters skip values that state_ already holds, so it has to start afresh with the empty
  // content; old values would suppress operators the new content needs.
  state_ = {};
  savedStates_.clear();
  // updateBBox only widens the box, so without this the marks of the former content would still
  // count.
  box_ = kNoBox;
  boxIsDrawn_ = false;
  maxLineWidth_ = 0;
  inText_ = false;
  resources_.clear();
  isGroup_ = false;
}

// --- Operands ------------------------------------------------------------------------------------

void CLayout::addHSFixed(HSFixed number) {
  appendPDFNumber(content_, number);
  content_ += ' ';
}

void CLayout::addInt(int32_t number) {
  // The longest value, -2147483648, takes 11 characters. to_chars adds no terminator, so append
  // relies on the end pointer it returns.
  char buffer[12];
  content_.append(buffer, std::to_chars(buffer, std::end(buffer), number).ptr);
  content_ += ' ';
}

void CLayout::addPoint(HSFixed x, HSFixed y) {
  addHSFixed(x);
  addHSFixed(y);
}

void CLayout::addName(HSAtom name) {
  appendPDFName(content_, Core::atomText(name));
  content_ += ' ';
}

void CLayout::addString(std::string_view text) {
  appendPDFString(content_, text);
  content_ += ' ';
}

void CLayout::addHexString(std::string_view bytes) {
  appendPDFHexString(content_, bytes);
  content_ += ' ';
}

// PDF puts operands before their operator, so callers add those first, each with its own trailing
// space; the newline separates the operator from what follows.
void CLayout::addOperator(std::string_view name) {
  content_ += name;
  content_ += '\n';
}

// --- State -----------------------------------------------------------------------------------------

void CLayout::changeNumber(HSFixed& current, HSFixed value, std::string_view name) {
  // Skipping is right only while state_ mirrors the content: an operator written straight to
  // content_ would leave current behind, and a later call could then drop a change that is needed.
  if (current == value) return;
  current = value;
  addHSFixed(value);
  addOperator(name);
}

void CLayout::changeInt(int32_t& current, int32_t value, std::string_view name) {
  if (current == value) return;
  current = value;
  addInt(value);
  addOperator(name);
}

void CLayout::gsave() {
  savedStates_.push_back(state_);
  addOperator("q");
}

// A Q without its q is invalid PDF, so an unmatched call writes nothing. Otherwise the matrix,
// colours and text settings return together with state_. The box lies outside state_ and still
// covers what was drawn since gsave.
void CLayout::grestore() {
  if (savedStates_.empty()) return;
  state_ = savedStates_.back();
  savedStates_.pop_back();
  addOperator("Q");
}

void CLayout::concatMatrix(const HSFixedMatrix& matrix) {
  addMatrix(matrix);
  addOperator("cm");
  // The running product is kept because updateBBox needs it to map points from the current
  // coordinates to those the content started in.
  HavrSupport::concatMatrices(&state_.matrix, &state_.matrix, &matrix);
}

void CLayout::addMatrix(const HSFixedMatrix& m) { appendPDFNumbers(content_, {m.a, m.b, m.c, m.d, m.h, m.v}); }

// Each setter compares first, so just the values that differ are written. Opacity, blend mode,
// text settings and the matrix stay as they are.
void CLayout::resetGState() {
  setFillGray(0);
  setStrokeGray(0);
  setFlat(0);
  setLineCap(0);
  setDash({});
  setLineJoin(0);
  setLineWidth(kFixedOne);
  setMiterLimit(10 * kFixedOne);
}

void CLayout::setFlat(HSFixed flatness) { changeNumber(state_.flatness, flatness, "i"); }
void CLayout::setLineCap(int32_t cap) { changeInt(state_.lineCap, cap, "J"); }
void CLayout::setLineJoin(int32_t join) { changeInt(state_.lineJoin, join, "j"); }
void CLayout::setLineWidth(HSFixed width) { changeNumber(state_.lineWidth, width, "w"); }
void CLayout::setMiterLimit(HSFixed limit) { changeNumber(state_.miterLimit, limit, "M"); }

void CLayout::setDash(const _DashRec& dash) {
  // Lengths 3 and 2 with phase 0 come out as "[3 2 ] 0 d"; a dash with no lengths gives "[] 0 d",
  // a solid line.
  if (state_.dash == dash) return;
  state_.dash = dash;
  content_ += '[';
  for (const HSFixed length : dash.used()) addHSFixed(length);
  content_ += "] ";
  addHSFixed(dash.phase);
  addOperator("d");
}

// --- Colour ------------------------------------------------------------------------------------------

// What is remembered follows the operators: a device colour ends the colour space that was chosen, and a
// colour space or a colour in it ends the device colour.
void CLayout::setColor(Paint& paint, const PDColorValue& color, HFPaint use) {
  // While a colour space is in use paint.color is out of date, so an equal value there proves
  // nothing and the operator must be written.
  if (!paint.isInSpace && HFPDColorValueEqual(paint.color, color)) return;
  paint.color = color;
  paint.isInSpace = false;
  const std::string script = HFPDColorValueGetScript(color, use);
  // With no script there is no operator, so the colour space chosen before is still in force and
  // stays remembered.
  if (script.empty()) return;
  paint.space = kNoAtom;
  addOperator(script);
}

void CLayout::setFillColor(const PDColorValue& color) { setColor(state_.fill, color, HFPaint::fill); }
void CLayout::setStrokeColor(const PDColorValue& color) { setColor(state_.stroke, color, HFPaint::stroke); }

void CLayout::setFillGray(HSFixed gray) { setFillColor(HFPDColorValueSet(kColorGray, gray)); }
void CLayout::setStrokeGray(HSFixed gray) { setStrokeColor(HFPDColorValueSet(kColorGray, gray)); }
void CLayout::setFillRGB(HSFixed r, HSFixed g, HSFixed b) { setFillColor(rgbOrGray(r, g, b)); }
void CLayout::setStrokeRGB(HSFixed r, HSFixed g, HSFixed b) { setStrokeColor(rgbOrGray(r, g, b)); }
void CLayout::setFillCMYK(HSFixed c, HSFixed m, HSFixed y, HSFixed k) {
  setFillColor(HFPDColorValueSet(kColorCMYK, c, m, y, k));
}
void CLayout::setStrokeCMYK(HSFixed c, HSFixed m, HSFixed y, HSFixed k) {
  setStrokeColor(HFPDColorValueSet(kColorCMYK, c, m, y, k));
}

void CLayout::setColorSpace(Paint& paint, HSAtom space, std::string_view name) {
  // This comes before the early return because setColor with an empty script clears the flag but
  // keeps the space, and then the space can match while the flag is off.
  paint.isInSpace = true;
  if (paint.space == space) return;
  paint.space = space;
  addName(space);
  addOperator(name);
}

void CLayout::setFillColorSpace(HSAtom space) { setColorSpace(state_.fill, space, "cs"); }
void CLayout::setStrokeColorSpace(HSAtom space) { setColorSpace(state_.stroke, space, "CS"); }

// Components are not remembered, so each call writes its operator. The pattern name must follow
// the numbers: gray 0.5 with a pattern P1 gives "0.5 /P1 scn", and without a pattern "0.5 sc".
void CLayout::setColorN(Paint& paint, HSAtom pattern, std::span<const HSFixed> components, std::string_view plain,
                        std::string_view named) {
  paint.isInSpace = true;
  for (const HSFixed component : components) addHSFixed(component);
  if (pattern != kNoAtom) addName(pattern);
  addOperator(pattern == kNoAtom ? plain : named);
}

void CLayout::setFillColorN(HSAtom pattern, std::initializer_list<HSFixed> components) {
  setColorN(state_.fill, pattern, components, "sc", "scn");
}
void CLayout::setStrokeColorN(HSAtom pattern, std::initializer_list<HSFixed> components) {
  setColorN(state_.stroke, pattern, components, "SC", "SCN");
}
void CLayout::setFillColorN(HSAtom pattern, const PDColorValue& color) {
  setColorN(state_.fill, pattern, componentsOf(color), "sc", "scn");
}
void CLayout::setStrokeColorN(HSAtom pattern, const PDColorValue& color) {
  setColorN(state_.stroke, pattern, componentsOf(color), "SC", "SCN");
}

// A negative opacity or kNoAtom as blend mode means "leave as it is". Nothing is written unless at
// least one of the three really changes.
void CLayout::setOpacities(HSFixed fill, HSFixed stroke, HSAtom blendMode) {
  const bool fillChanges = fill >= 0 && fill != state_.fill.opacity;
  const bool strokeChanges = stroke >= 0 && stroke != state_.stroke.opacity;
  const bool blendChanges = blendMode != kNoAtom && blendMode != state_.blendMode;
  if (!fillChanges && !strokeChanges && !blendChanges) return;
  // The number in the name is the index of the record pushed below, so it must be taken before
  // push_back: with opacities_ empty the operator is "/R0 gs". Reordering the records later would
  // break names already written.
  content_ += "/R";
  addInt(int32_t(opacities_.size()));
  addOperator("gs");
  // The record keeps the arguments as given, so (0.5, -1, kNoAtom) is stored with its "leave as it
  // is" marks while only the fill opacity in state_ changes.
  opacities_.push_back({fill, stroke, blendMode});
  if (fillChanges) state_.fill.opacity = fill;
  if (strokeChanges) state_.stroke.opacity = stroke;
  if (blendChanges) state_.blendMode = blendMode;
}

// --- The box round what was drawn --------------------------------------------------------------------

void CLayout::updateBBox(HSFixed x, HSFixed y, bool withLineWidth) {
  const HSFixedMatrix& m = state_.matrix;
  HSFixedPoint point{x, y};
  HSFixed reach = withLineWidth ? state_.lineWidth / 2 : 0;
  if (m != HSFixedMatrix()) {
    point = HFFixedMatrixTransformPoint(m, point);
    // The larger of |a| and |b| serves as the scale: at scale 2 a line width of 4 reaches 4
    // instead of 2, and after a quarter turn, where a is 0 and b is 1, the reach is kept. The
    // 64-bit abs also copes with the lowest 32-bit value.
    reach =
        HavrSupport::multiplyFixed(reach, HFFixedSaturate(std::max(std::abs(int64_t{m.a}), std::abs(int64_t{m.b}))));
  }
  const HSFixedRect old = box_;
  box_ = {.left = std::min(old.left, HFFixedDifference(point.h, reach)),
          .top = std::max(old.top, HFFixedSum(point.v, reach)),
          .right = std::max(old.right, HFFixedSum(point.h, reach)),
          .bottom = std::min(old.bottom, HFFixedDifference(point.v, reach))};
  // A point inside the box leaves the flag alone, so a box given to setBBox that already holds all
  // the drawing is not padded later.
  if (box_ != old) boxIsDrawn_ = true;
}

void CLayout::setBBox(const HSFixedRect& box) {
  box_ = box;
  boxIsDrawn_ = false;
}

HSFixedRect CLayout::getAdjustedBBox() const {
  HSFixedRect box = box_;
  // A negative inset enlarges: a maxLineWidth_ of 2 points adds 1 point on each side. A box that
  // came from setBBox and did not grow is returned as it was given.
  if (boxIsDrawn_) HFFixedRectInset(box, -maxLineWidth_ / 2, -maxLineWidth_ / 2);
  return box;
}
