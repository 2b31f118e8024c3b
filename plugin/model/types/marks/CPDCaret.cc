/*
 * Draws the caret with its sign and keeps the sign in step with the contents. When contents
 * change, the observer derives a symbol and sets it as a property; a new symbol marks the
 * appearance dirty. `createAppearance` then draws everything upright at the origin, hands the
 * rotation to the form and widens the bounds of the annotation by whatever sticks out.
 * `PDCaretInit` registers the factory and the observer, and `PDCaretTerm` takes both out again.
 */
#include "plugin/model/types/marks/CPDCaret.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/richtext/fonts/FontStore.h"

namespace {

constinit const CLazyAtom LineEnd_K("P"), Blank_K("S");

constexpr HSFixed kWidestPen = 5 * kFixedOne;
constexpr const char* kPreferences = "Marqel";

// On white paper, Difference turns each colour into its opposite.
PDColorValue asPainted(PDColorValue color, HSAtom blendMode) {
  // Red (1, 0, 0) is painted as (0, 1, 1), which Difference on white turns back into red.
  if (blendMode == Difference_K)
    for (int i = 0; i < 3; i++) color.value[i] = kFixedOne - color.value[i];
  return color;
}

// Some readers see nothing to blend with where a page is bare. Multiplied, white is paper there and nothing elsewhere.
void layAsPaper(CLayout& layout, const HSFixedRect& box) {
  layout.setBlendMode(Multiply_K);
  layout.setFillGray(kFixedOne);
  layout.rect(box);
  layout.fill();
}

// A spike with hollow sides.
void addCaret(CLayout& layout, HSFixed width, HSFixed height) {
  // The two curves meet in the tip at half the width. The base stays open, so that the caller can
  // close the path or just stroke it.
  const HSFixed middle = width / 2;
  layout.moveto(0, 0);
  layout.curveto({middle, 0}, {middle, height / 2}, {middle, height});
  layout.curveto({middle, height / 2}, {middle, 0}, {width, 0});
}

void addParagraphSign(CLayout& layout, MoxDoc document, const PDColorValue& color, const HSFixedRect& box) {
  constexpr HSFixed kSmallest = kFixedOne / 2, kLargest = 72 * kFixedOne;
  HSFixedRect text = box;
  // Lowers the text by 35 percent of the height, 14 for a box 40 high. It then reaches below the
  // caret, which is why both boxes go into the bounds.
  HFFixedRectOffset(text, 0, -HSFixed(0.35 * (box.top - box.bottom)));
  layout.setFillColor(color);
  layout.beginText();
  layout.flowEx("¶", FontGetOrNew(FontGetDefaultStore(document), Helv_K), text, Quadding::centered, false, kSmallest,
                kLargest);
  layout.endText();
  for (const HSFixedRect& rect : {box, text}) {
    layout.updateBBox(rect.left, rect.top, true);
    layout.updateBBox(rect.right, rect.bottom, true);
  }
}

void addBlankSign(CLayout& layout, const HSFixedRect& box) {
  const HSFixed height = box.top - box.bottom;
  // In a box 20 wide and 50 high the bracket begins 6 from the left, and its arms rise 10.
  const HSFixed left = box.left + HSFixed(0.3 * (box.right - box.left)), top = box.bottom + height / 5;
  layout.setLineWidth(std::min(height / 9, kWidestPen));
  layout.moveto(left, top);
  layout.lineto(left, box.bottom);
  layout.lineto(box.right, box.bottom);
  layout.lineto(box.right, top);
  layout.stroke();
}

// How far the bounds reach beyond a box at the origin, side by side, once both are turned.
HSFixedRect marginsOf(const HSFixedRect& bounds, HSFixed width, HSFixed height, int16_t rotation) {
  // Bounds from -1 to 43 and from -2 to 52 round a box of 20 by 50 give left -1, right 23, bottom
  // -2 and top 2. They are turned with the caret, so that each lands on the right side of the
  // page.
  return HFFixedRectRotate({bounds.left, bounds.top - height, bounds.right - width, bounds.bottom}, rotation);
}

class CPDCaretObserver : public CPDAnnotObserver {
 public:
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override {
    // A change that brings its own symbol takes precedence over the derived one.
    if (annot->getSubtype() != Caret_K || change.has(caretSymbol_K)) return;
    if (!change.has(contents_K) && !change.has(richContents_K)) return;
    // Reads the plain contents from the annotation, because the change may name the rich ones
    // alone.
    annot->setParam(caretSymbol_K, CPDCaret::deriveSymbolFromContents(annot->getParam(contents_K).toEStr()), kNoTrace);
  }
};
CPDCaretObserver gCaretObserver;

class CPDCaretImplFactory : public CPDAnnotImplFactoryOf<CPDCaret, false> {
 public:
  std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom subtype, PDDoc document, CAgg& params) override {
    if (CAgg* const given = CPDAnnotImpl::given(params, rect_K)) {
      HSFixedRect& rect = given->toFixedRect();
      // A rectangle without width or height leaves no room to draw in. It is replaced within
      // `params`, before the base class makes the annotation from them.
      if (rect.left == rect.right || rect.top == rect.bottom)
        rect = HFFixedRectSet(0, 0, 32 * kFixedOne, 50 * kFixedOne);
    }
    return CPDAnnotImplFactoryOf::newAnnot(subtype, document, params);
  }
};

}  // namespace

// --- The sign --------------------------------------------------------------------------------------------

void CPDCaret::setSymbol(HSAtom symbol) {
  if (setName(Sy_K, symbol, None_K)) setAppearanceDirty();
}

HSAtom CPDCaret::deriveSymbolFromCharacter(char16_t character) {
  if (character == '\r' || character == '\n') return LineEnd_K;
  return character == ' ' ? Blank_K : None_K;
}

// The first character decides and the others must agree: "\r\n" gives P, two blanks give S, a
// blank with a line end gives None, as does an empty text.
HSAtom CPDCaret::deriveSymbolFromContents(const CEStr& contents) {
  const std::u16string text = contents.utf16();
  const HSAtom first = text.empty() ? HSAtom(None_K) : deriveSymbolFromCharacter(text.front());
  const auto isSame = [first](char16_t character) { return deriveSymbolFromCharacter(character) == first; };
  return std::ranges::all_of(text, isSame) ? first : HSAtom(None_K);
}

void CPDCaret::getParams(CPDParamsRequest& request) {
  CPDDrawnAnnot::getParams(request);
  request.fill(caretSymbol_K, [this] { return getSymbol(); });
}

void CPDCaret::setParams(CAgg& params) {
  CPDDrawnAnnot::setParams(params);
  if (CAgg* symbol = given(params, caretSymbol_K)) setSymbol(symbol->toHSAtom());
}

// --- Appearance --------------------------------------------------------------------------------------------

// Draws the caret upright, with its lower left corner at the origin.
void CPDCaret::draw(CLayout& layout, HSFixed width, HSFixed height, const PDColorValue& color) const {
  layout.setStrokeColor(color);
  // The pen is a tenth of the height, up to the limit that a caret of 50 reaches.
  layout.setLineWidth(std::min(height / 10, kWidestPen));
  addCaret(layout, width, height);
  if (HavrView::booleanPreference(kPreferences, "ClosedCaret", true)) {
    layout.setFillColor(color);
    layout.closePathFillStroke();
  } else {
    layout.stroke();
  }
  // The sign gets a box as wide as the caret, to its right and so outside the rectangle of the
  // annotation.
  const HSFixedRect beside{.left = width, .top = height, .right = HFFixedSum(width, width), .bottom = 0};
  const HSAtom symbol = getSymbol();
  if (symbol == LineEnd_K) addParagraphSign(layout, PDModel::objectStore(getDoc()), color, beside);
  if (symbol == Blank_K) addBlankSign(layout, beside);
}

MoxObj CPDCaret::createAppearance() {
  const PDColorValue color = getStrokeColor();
  const HSAtom blendMode = HavrView::atomPreference(kPreferences, "CaretBlend", Difference_K);
  const MoxDoc document = PDModel::objectStore(getDoc());
  const int16_t rotation = getRotate();
  const CFPRect inner = getRect();
  HSFixedRect box = CFPRect{0, 0, inner.width(), inner.height()}.toFixedRect();
  // The caret is drawn upright and turned later, so a rectangle of 50 by 20 on a quarter turn is
  // drawn as 20 by 50.
  if (rotation % 180 != 0) std::swap(box.right, box.top);

  CLayout layout;
  // Without a colour there is no ink to blend, so the plain way is taken.
  const bool isBlended = blendMode != Normal_K && color.space != kColorNone;
  if (!isBlended) {
    draw(layout, box.right, box.top, color);
  } else {
    CLayout ink;
    ink.makeTransparencyGroup(false, false);  // where its parts overlap, they do not blend with one another
    draw(ink, box.right, box.top, asPainted(color, blendMode));
    const HSFixedRect drawn = ink.getAdjustedBBox();
    layAsPaper(layout, drawn);
    layout.addXObjectResource(Form_K, kNoAtom, ink.createStream(document));
    layout.setOpacities(getOpacity(), getOpacity(), blendMode);  // the ink alone: the paper would pale the words below
    layout.concatMatrix({.h = drawn.left, .v = drawn.bottom});
    layout.doForm(Form_K, false);
    layout.setBBox(drawn);
  }

  const MoxObj form = layout.createStream(document, rotation);
  // A failure leaves here before the rectangle is touched.
  if (!form) return form;
  HSFixedRect outer = inner.toFixedRect();
  HFFixedRectDelta(outer, marginsOf(layout.getAdjustedBBox(), box.right, box.top, rotation));
  const CFPRect bounds = CFPRect::fromFixed(outer);
  // `inner` is where the caret itself stands; `bounds` adds the pen and the sign.
  CPDAnnotImpl::setRect(inner, &bounds);
  // The blended ink has its opacity already. A second time, 0.5 would come out as 0.25.
  return isBlended ? form : inOpacity(form);
}

void PDCaretInit() {
  // The factory passes into the ownership of the registry, while the observer is a global that is
  // lent by address and must be taken back.
  gCPDAnnotFactory->addImplFactory(Caret_K, std::make_unique<CPDCaretImplFactory>());
  gCPDAnnotFactory->addOmniObserver(&gCaretObserver);
}

void PDCaretTerm() {
  gCPDAnnotFactory->removeOmniObserver(&gCaretObserver);
  gCPDAnnotFactory->removeImplFactory(Caret_K);
}
