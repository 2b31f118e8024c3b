#include "plugin/model/types/freetext/CPDFreeTextTools.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/TextOnPage.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/HFFixedNumber.h"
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

// How much room the text takes in lines of that length; without a length each paragraph is a line.
CFPRect extentOf(const CAgg& runs, HSFixed lineLength) {
  CLayout scratch;
  scratch.initComplexLayout(PDModel::objectStore(GetScratchPDDoc(true)));
  scratch.flowComplexRichText(runs, {.size = 12 * kFixedOne},
                              {.left = 0, .top = INT32_MAX, .right = lineLength, .bottom = 0}, false);
  return CFPRect::fromFixed(scratch.getComplexTextExtent());
}

// Adds the usual font, size and line spacing of the comment to runs that do not say theirs.
CAgg withUsualFont(const CPDAnnot& annot, CAgg runs) {
  const CAgg usual = annot.getParam(richDefaults_K);
  for (CAgg& run : runs.toVector())
    for (const char* key : {"fontFamily", "textSize", "linespacing"})
      if (!run.has(key) && usual.has(key)) run[key] = usual[key];
  return runs;
}

// How far the text is turned, in degrees: by quarters.
int turnOf(const CPDAnnot& annot) {
  return (int(std::lround(annot.getParam(rotate_K).todouble() / 90)) % 4 + 4) % 4 * 90;
}

// The shortest length of lines, from one to the other, with which the text is no taller than that.
double lineLengthForHeight(const CAgg& runs, double shortest, double longest, double height) {
  constexpr double kNearEnough = 1;
  const auto fits = [&](double length) { return extentOf(runs, toFixed(length)).height() <= height; };
  if (shortest >= longest || fits(shortest)) return shortest;
  if (!fits(longest)) return longest;
  while (longest - shortest > kNearEnough) {
    const double middle = std::midpoint(shortest, longest);
    (fits(middle) ? longest : shortest) = middle;
  }
  return longest;
}

// The new box lies on the page, and begins where the old one does if there is room. With `fitsWidth` it is as wide as
// the text, else it is only wider where the text could not be read or the page is not tall enough.
CFPRect boxForText(const CPDAnnot& annot, const CFPRect& old, const CAgg& text, bool fitsWidth) {
  constexpr double kSlack = 0.5;       // so that rounding never breaks the longest line
  constexpr double kShortestLine = 2;  // in sizes of its letters
  const CAgg runs = withUsualFont(annot, text);
  const int turn = turnOf(annot);
  const CSmartPDPage pdPage = annot.getPDPage();
  const CFPRect margins = PDFreeTextGetCtrlMargins(annot);
  const double aside = margins.left + margins.right, above = margins.top + margins.bottom;
  const double size = annot.getParam(textSize_K).todouble();
  const auto heightWith = [&](double length) { return extentOf(runs, toFixed(length)).height() + above; };

  // The page as one reads it.
  const CFPRect page = cropBoxOf(pdPage).rotate((360 - turn) % 360);
  CFPRect box = CFPRect(old).rotate((360 - turn) % 360);
  double width = std::max(box.width() - aside, 1.0);
  if (fitsWidth) {
    const double room =
        std::min(std::max({page.right - box.left - aside, width, kShortestTypedLine * size}), page.width() - aside);
    width = std::min(extentOf(runs, INT32_MAX).width() + kSlack, room);
  } else {
    if (heightWith(width) <= box.height()) return old;
    width = std::max(width, kShortestLine * size);
  }
  const double tallest = std::max(page.height(), box.height());
  width = lineLengthForHeight(runs, std::max(width, 1.0), page.width() - aside, tallest - above);
  box.right = box.left + width + aside;
  box.bottom = box.top - std::min(heightWith(width), tallest);
  box.rotate(turn);
  moveOntoPage(pdPage, box);
  return box;
}

CFPRect boxForTypedText(const CPDAnnot& annot, const CFPRect& old, const CAgg& text) {
  return boxForText(annot, old, text, annot.getIntent() == FreeTextTypewriter_K);
}

// The smallest box that holds the old one and all of the text: with longer lines, or with more of them.
CFPRect grownBox(const CPDAnnot& annot, const CFPRect& old, const CAgg& text) {
  const auto grown = [&](bool fitsWidth) { return boxForText(annot, old, text, fitsWidth).unionWith(old); };
  return std::min(grown(false), grown(true),
                  [](const CFPRect& a, const CFPRect& b) { return a.width() * a.height() < b.width() * b.height(); });
}

// The box for that text, with the line of a callout, as properties; none when it stays as it is.
CAgg roomForText(const CPDAnnot& annot, const CAgg& runs, decltype(boxForTypedText) newBox) {
  const CFPRect old = annot.getParam(rect_K).toCFPRect();
  CFPRect box = old;
  guarded([&] { box = newBox(annot, old, runs); });  // not with letters that no font has
  CAgg params;
  if (box == old) return params;
  if (std::optional<PDFreeTextCallout> callout = readCallout(annot)) {
    PDFreeTextCalloutFollowBox(*callout, box);
    calculateCalloutLineForTextBox(callout->line, callout->box, false);
    bumpCalloutTextBox(*callout, annot.getPDPage());
    params[callout_K] = CPDFreeText::calloutToAgg(callout->line);
    box = callout->box;
  }
  params[rect_K] = box;
  return params;
}

}  // namespace

// --- Text boxes and typewriter ---------------------------------------------------------------------------------

void PDFreeTextPlainSetUpNewParams(PDPage page, CAgg& params, const CFPRect& box) {
  CFPRect onPage = box;
  moveOntoPage(page, onPage);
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
  PDFreeTextCallout wanted = callout;
  if (bump) bumpCalloutTextBox(wanted, annot.getPDPage());
  CAgg params;
  params[callout_K] = CPDFreeText::calloutToAgg(wanted.line);
  params[rect_K] = wanted.box;
  annot.setParams(std::move(params), trace);
}

bool PDFreeTextCalloutRouteCalloutLine(CalloutLine& line, const CFPRect& box, bool reroute) {
  return calculateCalloutLineForTextBox(line, box, reroute);
}

Side PDFreeTextCalloutGetAttachmentType(const CPDAnnot& annot) {
  const std::optional<PDFreeTextCallout> callout = readCallout(annot);
  return callout ? getCalloutLineAttachmentType(callout->line.end, callout->box) : Side::kNone;
}

void PDFreeTextCalloutFollowBox(PDFreeTextCallout& callout, const CFPRect& box) {
  CalloutLine& line = callout.line;
  const CFPPoint end = line.end;
  switch (getCalloutLineAttachmentType(end, std::exchange(callout.box, box))) {
    case Side::kBottom:
      line.end.v = box.bottom;
      break;
    case Side::kLeft:
      line.end.h = box.left;
      break;
    case Side::kRight:
      line.end.h = box.right;
      break;
    case Side::kTop:
      line.end.v = box.top;
      break;
    case Side::kNone:
      calculateCalloutLineForTextBox(line, box, true);
      return;
  }
  line.knee.offset(line.end.h - end.h, line.end.v - end.v);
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

CAgg PDFreeTextParamsForText(const CPDAnnot& annot, CAgg runs) {
  CAgg params = roomForText(annot, runs, &boxForTypedText);
  params[richContents_K] = std::move(runs);
  return params;
}

bool PDFreeTextMakeRoom(CPDAnnot& annot) {
  CAgg params = roomForText(annot, annot.getParam(richContents_K), &grownBox);
  const bool grows = params.has(rect_K);
  if (grows) annot.setParams(std::move(params), kNoTrace);
  return grows;
}

CFPRect PDFreeTextStretchedBox(const CPDAnnot& annot, const CFPRect& wanted) {
  constexpr double kSameLength = 0.01;
  const int turn = turnOf(annot);
  const auto lineLength = [turn](CFPRect box) { return box.rotate(turn).width(); };
  CFPRect box = wanted;
  if (lineLength(wanted) < lineLength(annot.getParam(rect_K).toCFPRect()) - kSameLength)
    guarded([&] { box = boxForText(annot, wanted, annot.getParam(richContents_K), false); });
  return box;
}
