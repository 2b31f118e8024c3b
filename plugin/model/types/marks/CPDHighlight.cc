#include "plugin/model/types/marks/CPDHighlight.h"

#include <algorithm>
#include <numbers>

#include "host/api/Mox.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/PresentFace.h"
#include "plugin/model/types/marks/DistanceToQuad.h"

namespace {

bool transparencyOK() { return gCPDAnnotFactory->getTransparencyOK(); }

// Adds the outline of a highlight, whose ends bulge as a pen leaves them.
void addOutline(CLayout& layout, const HSFixedQuad& quad) {
  constexpr double kArm = 1.0 / 3, kAngle = std::numbers::pi / 4;
  layout.moveto(quad.bottomLeft);
  layout.bulgeto(quad.topLeft, kArm, kAngle);
  layout.lineto(quad.topRight);
  layout.bulgeto(quad.bottomRight, kArm, kAngle);
}

}  // namespace

CPDHighlight::CPDHighlight(PDAnnot annot) : CPDTextMark(annot) {
  guarded([this] { CPDHighlight::maybeUpgradeOldNote(); });
}

MoxObj CPDHighlight::createAppearance() {
  const PDColorValue color = getStrokeColor();
  if (color.space == kColorNone) return {};
  const bool isFilled = transparencyOK();
  CLayout layout;
  isFilled ? layout.setFillColor(color) : layout.setStrokeColor(color);
  for (const HSFixedQuad& quad : getQuads()) {
    layout.setLineWidth(PDTextMarkPenWidth(quad));
    addOutline(layout, quad);
    isFilled ? layout.fill() : layout.closePathStroke();
  }
  // The form is made transparent as a whole: where lines overlap, the colour is no darker.
  const MoxObj form = createForm(layout);
  return form && isFilled ? CLayout::maybeWrapForOpacity(form, getOpacity(), Multiply_K) : form;
}

// Answers how far the point is from the highlight. A point nearer than the width of the border has always counted as on
// it.
HSFixed CPDHighlight::hitTest(HSFixedPoint point) {
  const HSFixed tolerance = getBorder().width / 2;
  HSFixed distance = INT32_MAX;
  for (const HSFixedQuad& quad : getQuads()) distance = std::min(distance, DistanceToQuad(quad, point));
  return distance == INT32_MAX ? distance : std::max(HFFixedDifference(distance, 2 * tolerance), 0);
}

// Whatever lets the text through has a graphics state with an opacity or a blend mode.
bool CPDHighlight::hidesText() const {
  const MoxObj form = PresentFace(getAnnot(), N_K);
  return form && !Mox::entryValue(Mox::entryValue(Mox::streamDictionary(form), Resources_K), ExtGState_K);
}

void CPDHighlight::maybeUpgradeOldNote() {
  if (!transparencyOK() || !hidesText() || getQuads(1).empty()) return;
  const CKeepPDDocFlags keepFlags(getDoc());
  generateAppearance(true);
}

void PDHighlightInit() {
  gCPDAnnotFactory->addImplFactory(Highlight_K, std::make_unique<CPDTextMarkFactoryOf<CPDHighlight>>());
}

void PDHighlightTerm() { gCPDAnnotFactory->removeImplFactory(Highlight_K); }
