#include "plugin/model/types/freetext/CPDFreeTextTools.h"

#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/AppearanceParams.h"
#include "plugin/model/types/freetext/CPDFreeText.h"
#include "plugin/model/types/shapes/ShapeTools.h"

namespace {

using Side = PDFreeTextCalloutLineAttachmentType;

// Files of others have callouts without a line.
std::optional<PDFreeTextCallout> readCallout(const CPDAnnot& annot) {
  const CAgg params = annot.getParams({callout_K, rect_K, rotate_K});
  const std::optional<CalloutLine> line = CPDFreeText::calloutFromAgg(params[callout_K]);
  if (!line) return {};
  return PDFreeTextCallout{*line, params[rect_K].toCFPRect(), int16_t(params[rotate_K].toHSInt32())};
}

// The last leg of the line keeps its direction when the knee is dragged.
void moveHandle(PDFreeTextCallout& callout, const CFPPoint& from, const CFPPoint& to) {
  CalloutLine& line = callout.line;
  if (from == line.start) {
    line.start = to;
  } else if (from == line.knee) {
    const Side side = getCalloutLineAttachmentType(line.end, callout.box);
    if (side == Side::kBottom || side == Side::kTop) line.knee.v = to.v;
    if (side == Side::kLeft || side == Side::kRight) line.knee.h = to.h;
  } else if (from == callout.box.center()) {
    callout.box.offset(to.h - from.h, to.v - from.v);
    calculateCalloutLineForTextBox(line, callout.box, true);
  }
}

void write(CPDAnnot& annot, CAgg params, int32_t page, PDFreeTextCallout callout, bool bump, uint32_t trace) {
  if (bump) bumpCalloutTextBox(callout, CSmartPDPage(annot.getDoc(), page));
  params[callout_K] = CPDFreeText::calloutToAgg(callout.line);
  params[rect_K] = callout.box;
  annot.setParams(std::move(params), trace);
}

}  // namespace

// --- Text boxes and typewriter ---------------------------------------------------------------------------------

void PDFreeTextPlainSetUpNewParams(PDPage page, CAgg& params, const CFPRect& box) {
  CFPRect onPage = box;
  confineTextBoxToPage(page, onPage);
  setUpPlace(page, onPage, params);
}

void PDFreeTextPlainDoLayoutForTextBox(CLayout& layout, PDPage, const CFPRect& box) {
  CPDFreeText::layOut(layout, getDefaultAppearanceParams(FreeText_K, FreeText_K), box, {});
}

void PDFreeTextCTTSetUpNewParams(PDPage page, const CFPPoint& baseline, CAgg& params) {
  constexpr double kUsualHeight = 9;
  const CAgg defaults = gCPDAnnotFactory->getDefaults(FreeText_K, FreeTextTypewriter_K);
  const ATSFontMetricsInfo font = CPDFreeText::getDefaultFontMetrics(PDModel::pageDocument(page), defaults);
  const double width = font.lineHeight > 0 ? HavrSupport::fixedToDouble(font.lineHeight) : kUsualHeight;
  CFPRect box{.bottom = -HavrSupport::fixedToDouble(font.descent),
              .left = 0,
              .right = width,
              .top = HavrSupport::fixedToDouble(font.ascent)};
  setUpPlace(page, box.rotate(PDModel::pageRotation(page)).offset(baseline.h, baseline.v), params);
}

// --- New callouts ------------------------------------------------------------------------------------------------

void PDFreeTextCalloutSetUpNewParams(PDPage page, const CFPPoint& start, const CFPPoint& middle, CAgg& params) {
  PDFreeTextCallout callout = calculateCalloutForTextMidPoint(page, start, middle);
  bumpCalloutTextBox(callout, page);
  params[callout_K] = CPDFreeText::calloutToAgg(callout.line);
  setUpPlace(page, callout.box, params);
}

void PDFreeTextCalloutDoLayoutForTextMidPoint(PDPage page, const CFPPoint& start, const CFPPoint& middle,
                                              CLayout& layout) {
  const PDFreeTextCallout callout = calculateCalloutForTextMidPoint(page, start, middle);
  AppearanceParams params = getDefaultAppearanceParams(FreeText_K, FreeTextCallout_K);
  params.endings = {.begin = OpenArrow_K};  // shows where it begins, also when the comment will have no arrow
  CPDFreeText::layOut(layout, params, callout.box, callout.line);
}

// --- Callouts that are there -----------------------------------------------------------------------------------

bool PDFreeTextHasCalloutLine(const CPDAnnot& annot) {
  return annot.getIntent() == FreeTextCallout_K && readCallout(annot);
}

PDFreeTextCallout PDFreeTextCalloutGetParams(const CPDAnnot& annot) {
  const std::optional<PDFreeTextCallout> callout = readCallout(annot);
  if (!callout) raiseHostError(kErrorBadParameter);
  return *callout;
}

void PDFreeTextCalloutSetParams(CPDAnnot& annot, const PDFreeTextCallout& callout, bool bump, uint32_t trace) {
  write(annot, {}, annot.getPage(), callout, bump, trace);
}

bool PDFreeTextCalloutRouteCalloutLine(CalloutLine& line, const CFPRect& box, bool reroute) {
  return calculateCalloutLineForTextBox(line, box, reroute);
}

Side PDFreeTextCalloutGetAttachmentType(const CPDAnnot& annot) {
  const std::optional<PDFreeTextCallout> callout = readCallout(annot);
  return callout ? getCalloutLineAttachmentType(callout->line.end, callout->box) : Side::kNone;
}

void PDFreeTextCalloutDoMove(CPDAnnot& annot, int32_t page, double dx, double dy) {
  CAgg params;
  if (page != annot.getPage()) params[page_K] = page;  // its text turns as that page does
  if (std::optional<PDFreeTextCallout> callout = readCallout(annot)) {
    callout->line.offset(dx, dy);
    callout->box.offset(dx, dy);
    return write(annot, std::move(params), page, *callout, true, kUserEdit);
  }
  params[rect_K] = annot.getParam(rect_K).toCFPRect().offset(dx, dy);
  annot.setParams(std::move(params), kUserEdit);
}

void PDFreeTextCalloutDoVertexMove(CPDAnnot& annot, const CFPPoint& from, const CFPPoint& to) {
  PDFreeTextCallout callout = PDFreeTextCalloutGetParams(annot);
  moveHandle(callout, from, to);
  PDFreeTextCalloutSetParams(annot, callout, true, kUserEdit);
}

void PDFreeTextCalloutDoVertexMovementLayout(const CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                                             const CFPPoint& to) {
  PDFreeTextCallout callout = PDFreeTextCalloutGetParams(annot);
  moveHandle(callout, from, to);
  AppearanceParams params = getGhostAppearanceParams();
  params.endings.begin = annot.getParam(lineEnding_K).toHSAtom();
  CPDFreeText::layOut(layout, params, callout.box, callout.line);
}

// --- Text editors ------------------------------------------------------------------------------------------------

CFPRect PDFreeTextGetCtrlMargins(const CPDAnnot& annot) {
  const double margin = 2 * annot.getParam(width_K).todouble();
  return {margin, margin, margin, margin};
}

ATSFontMetricsInfo PDFreeTextGetDefaultFontMetrics(PDDoc document, const CAgg& params) {
  return CPDFreeText::getDefaultFontMetrics(document, params);
}
