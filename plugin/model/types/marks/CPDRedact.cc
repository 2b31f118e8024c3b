/*
 * Keeps the properties of a redaction mark and draws both the mark and what replaces the marked
 * parts. `createAppearance` gives the outline that shows while the mark is pending.
 * `generateAppearance` adds the later look from `createRedactedLook`, which fills the regions and
 * has an `Overlay` flow the text into them. `getRegions` serves hit tests and that look alike, so
 * both cover the same area.
 */
#include "plugin/model/types/marks/CPDRedact.h"

#include <algorithm>

#include "host/api/CoreTool.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

constexpr PDColorValue kWhite = HFPDColorValueSet(kColorRGB, kFixedOne, kFixedOne, kFixedOne);
constexpr PDColorValue kRed = HFPDColorValueSet(kColorRGB, kFixedOne);

// Runs back to the first corner by a line of its own, because `strokeQuad` strokes the path
// without closing it.
void addPath(CLayout& layout, const HSFixedQuad& quad) {
  layout.moveto(quad.bottomLeft);
  for (HSFixedPoint corner : {quad.bottomRight, quad.topRight, quad.topLeft, quad.bottomLeft}) layout.lineto(corner);
}

void strokeQuad(CLayout& layout, const HSFixedQuad& quad, const PDColorValue& color, HSFixed width) {
  layout.setStrokeColor(color);
  layout.setLineWidth(width);
  addPath(layout, quad);
  layout.stroke();
}

// For a slanted quad this box is larger than the quad itself; `createRedactedLook` clips to the
// quad before text flows into the box.
HSFixedRect boxOf(const HSFixedQuad& quad) {
  return CPDAnnotImpl::calcBBox({{quad.topLeft, quad.topRight, quad.bottomLeft, quad.bottomRight}});
}

}  // namespace

// --- Properties --------------------------------------------------------------------------------------------

void CPDRedact::getParams(CPDParamsRequest& request) {
  CPDTextMark::getParams(request);
  request.fill(overlayText_K, [this] { return getString(OverlayText_K); });
  request.fill(fillColor_K, [this] { return getFillColor(); });
  request.fill(textFont_K, [this] { return getTextFont(); });
  request.fill(textSize_K, [this] { return HavrSupport::fixedToDouble(getTextSize()); });
  request.fill(textColor_K, [this] { return getTextColors().fill; });
  request.fill(TOVR_OverlayCode_K, [this] {
    CAgg codes = Mox::entryValue(getDictionary(), TOVR_OverlayCode_K);
    return codes.toVectorOf(CAgg::kHSInt32);
  });
  request.fill(alignment_K, [this] { return getAlignment(); });
  request.fill(repeat_K, [this] { return getBool(Repeat_K); });
}

void CPDRedact::setParams(CAgg& params) {
  CPDTextMark::setParams(params);
  // Only properties that were given are touched, and the appearance becomes dirty only if the
  // stored text really changed.
  if (CAgg* text = given(params, overlayText_K); text && setString(OverlayText_K, text->toEStr())) setAppearanceDirty();
  if (CAgg* color = given(params, fillColor_K)) setFillColor(color->toPDColorValueRec());
  if (CAgg* font = given(params, textFont_K)) setTextFont(font->toHSAtom());
  if (CAgg* size = given(params, textSize_K)) setTextSize(HavrSupport::doubleToFixed(size->todouble()));
  if (CAgg* color = given(params, textColor_K)) {
    const PDColorValue& value = color->toPDColorValueRec();
    // One property serves both colours of the text; `getParams` reads back the fill.
    setTextColors(&value, &value);
  }
  if (CAgg* codes = given(params, TOVR_OverlayCode_K)) setOverlayCodes(*codes);
  if (CAgg* alignment = given(params, alignment_K)) setAlignment(alignment->toHSInt32());
  if (CAgg* repeat = given(params, repeat_K); repeat && setBool(Repeat_K, repeat->toHSBool())) setAppearanceDirty();
}

void CPDRedact::setFillColor(const PDColorValue& color) {
  if (setColor(IC_K, color)) setAppearanceDirty();
}

// The codes play no part in the drawing below, so the appearance is not marked dirty. The change
// object is made before the entry is put and lasts until the end of the method, so it spans the
// write.
void CPDRedact::setOverlayCodes(CAgg& codes) {
  const bool isEmpty = codes.toVectorOf(CAgg::kHSInt32).empty();
  const CPDEntryChange change(getAnnot(), TOVR_OverlayCode_K);
  Mox::putEntry(getDictionary(), TOVR_OverlayCode_K,
                isEmpty ? MoxObj() : codes.toMoxObj(PDModel::objectStore(getDoc())));
}

// The result is never empty: without quads the whole rectangle is the one region.
FixedQuadVector CPDRedact::getRegions() const {
  FixedQuadVector quads = getQuads();
  if (quads.empty()) quads.push_back(getRect().toFixedQuad());
  return quads;
}

// There is no distance in between: a point inside a region gives 0, any other the largest value.
HSFixed CPDRedact::hitTest(HSFixedPoint point) {
  const auto isInside = [point](const HSFixedQuad& quad) { return HFFixedPointInQuad(quad, point); };
  return std::ranges::any_of(getRegions(), isInside) ? 0 : INT32_MAX;
}

// --- The overlay text --------------------------------------------------------------------------------------

struct CPDRedact::Overlay {
  // `attributes` takes the font name from `font`, so `font` has to be declared, and thereby
  // initialised, before it.
  explicit Overlay(CPDRedact& mark)
      : text(mark.getString(OverlayText_K)),
        font(CAgg(mark.getTextFont()).toCHSText()),
        repeats(mark.getBool(Repeat_K)),
        isAutoSized(mark.getTextSize() <= 0),
        attributes{.font = font.get(),
                   .size = mark.getTextSize(),
                   .color = mark.getTextColors().fill,
                   .alignment = uint8_t(mark.getAlignment())} {}

  void flowInto(CLayout& layout, HSFixedRect box) {
    const HSFixed width = HFFixedDifference(box.right, box.left), height = HFFixedDifference(box.top, box.bottom);
    // An automatic size is found anew for each box, so regions of different sizes get letters of
    // different sizes. If none is found, the box stays without text.
    if (isAutoSized) attributes.size = layout.autosizeComplexText(text, &attributes, width, height, false);
    if (attributes.size <= 0) return;
    // Has to follow the choice of the size, on which the measured width and line height depend.
    const Repetition times = repeats ? repetitionIn(layout, width, height) : Repetition();
    CEStr line = text;
    for (int i = 1; i < times.perLine; i++) line += text;
    for (int i = 0; i < times.lines; i++) {
      layout.flowComplexText(line, attributes, box, !isAutoSized);
      // `box` is a copy, so its top can move down line by line without affecting the caller.
      box.top = HFFixedDifference(box.top, times.lineHeight);
    }
  }

  CEStr text;
  CHSText font;
  bool repeats, isAutoSized;
  ATSTextAttributesRec attributes;

 private:
  struct Repetition {
    int perLine = 1, lines = 1;
    HSFixed lineHeight = 0;
  };
  // More letters than that nobody reads; then one text has to do.
  Repetition repetitionIn(CLayout& layout, HSFixed width, HSFixed height) const {
    constexpr int64_t kMostLetters = 50'000;
    HSFixed textWidth = 0, lineHeight = 0;
    layout.measureComplexText(text, attributes, textWidth, lineHeight);
    if (textWidth <= 0 || lineHeight <= 0) return {};
    const int64_t perLine = std::max(width / textWidth, 1), lines = height / lineHeight;
    return perLine * lines * int64_t(text.utf16().size()) > kMostLetters
               ? Repetition()
               : Repetition{int(perLine), int(lines), lineHeight};
  }
};

// --- Appearance ----------------------------------------------------------------------------------------------

MoxObj CPDRedact::createAppearance() {
  const PDColorValue fill = getFillColor();
  CLayout layout;
  layout.setOpacities(getOpacity(), getOpacity());
  // The outline is not a closed path, so its first corner has two line ends instead of a join.
  // Projecting square caps fill that corner.
  layout.setLineCap(2);
  constexpr HSFixed kWidth = 3 * kFixedOne / 2;
  FixedQuadVector outlines = getQuads();
  if (outlines.empty()) {  // the rectangle is what goes, so it cannot grow to make room for the line
    // Half the pen on each side puts the outer edge of the line exactly on the rectangle.
    HSFixedRect inside = getFixedRect();
    HFFixedRectInset(inside, kWidth / 2, kWidth / 2);
    outlines.push_back(HFFixedRectToFixedQuad(inside));
  }
  // The thin second line runs along the middle of the wide red one, leaving a red rim of 0.5 on
  // either side.
  for (const HSFixedQuad& quad : outlines) {
    strokeQuad(layout, quad, kRed, kWidth);
    strokeQuad(layout, quad, fill.space == kColorNone ? kWhite : fill, kFixedOne / 2);
  }
  if (!getQuads().empty()) return createForm(layout);
  // Here the bounds are fixed to the rectangle, whatever the strokes would add.
  layout.setBBox(getFixedRect());
  return layout.createStream(PDModel::objectStore(getDoc()));
}

// Draws the parts as they will look when they are removed. The text runs as the page is read, however it is turned.
MoxObj CPDRedact::createRedactedLook(bool isFilled) {
  const PDColorValue fill = getFillColor();
  HSFixedMatrix toShown, toPage;
  // `toShown` leads from the page to the page as it is displayed, and `toPage` leads back. Quads
  // go through the first to find their place, and the layout goes through the second, so the text
  // stands upright for the reader.
  PDModel::pageDefaultMatrix(CSmartPDPage(getDoc(), getPage()), &toShown);
  HavrSupport::invertMatrix(&toPage, &toShown);
  FixedQuadVector regions = getRegions();

  CLayout layout;
  layout.setOpacities(getOpacity(), getOpacity());
  if (isFilled) {
    // The fill uses coordinates of the page and therefore has to come before the matrix is
    // changed.
    layout.setFillColor(fill.space == kColorNone ? kWhite : fill);
    for (const HSFixedQuad& quad : regions) {
      addPath(layout, quad);
      layout.fill();
    }
  }
  layout.concatMatrix(toPage);
  const MoxDoc document = PDModel::objectStore(getDoc());
  if (Overlay overlay(*this); !overlay.text.isEmpty()) {
    layout.initComplexLayout(document);
    // A text that does not repeat appears in the first region alone. As there is at least one
    // region, this only ever shortens the list.
    if (!overlay.repeats) regions.resize(1);
    for (const HSFixedQuad& quad : regions) {
      const HSFixedQuad shown = HFFixedMatrixTransformQuad(toShown, quad);
      // A clip can only shrink within one graphics state. Without saving and restoring, the second
      // region would be cut by the first and its text would vanish.
      layout.gsave();
      addPath(layout, shown);  // a text of a fixed size may be larger than its mark
      layout.clip();
      // Ends the path without painting it; in PDF the clip takes effect with that.
      layout.newPath();
      overlay.flowInto(layout, boxOf(shown));
      layout.grestore();
    }
  }
  layout.setBBox(getFixedRect());
  return layout.createStream(document);
}

MoxObj CPDRedact::generateAppearance(bool force) {
  const MoxObj faces = CPDTextMark::generateAppearance(force);
  // Without faces from the base class there is nothing to add the other looks to, and the
  // dictionary stays as it is.
  if (!faces) return faces;
  const MoxObj redacted = createRedactedLook(true);
  // Where no fill colour is set, the look under the pointer is still filled white, but the overlay
  // holds the text alone. Otherwise all three entries share one object.
  const MoxObj overlay = getFillColor().space == kColorNone ? createRedactedLook(false) : redacted;
  const CPDEntryChange change(getAnnot(), AP_K);
  Mox::putEntry(faces, R_K, redacted);
  Mox::putEntry(faces, D_K, redacted);
  Mox::putEntry(getDictionary(), RO_K, overlay);
  return faces;
}

// --- Making marks --------------------------------------------------------------------------------------------

namespace {

class CPDRedactImplFactory : public CPDTextMarkFactoryOf<CPDRedact> {
 public:
  std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom subtype, PDDoc document, CAgg& params) override {
    auto mark = CPDTextMarkFactoryOf::newAnnot(subtype, document, params);
    // PDF knows such marks since 1.7.
    const MoxDoc store = PDModel::objectStore(document);
    int16_t major = 0, minor = 0;
    CoreTool::documentVersion(store, &major, &minor);
    // Raises 1.4 to 1.7, for example, and leaves 1.7 and 2.0 alone, so a version is never lowered.
    if (major == 1 && minor < 7) CoreTool::setDocumentVersion(store, 1, 7);
    return mark;
  }
};

}  // namespace

// The registry owns the factory from here on, and `PDRedactTerm` takes it out under the same
// subtype.
void PDRedactInit() { gCPDAnnotFactory->addImplFactory(Redact_K, std::make_unique<CPDRedactImplFactory>()); }

void PDRedactTerm() { gCPDAnnotFactory->removeImplFactory(Redact_K); }
