/*
 * Draws a picture of a source page onto paper of the report's page size, and marks places on it
 * with lines and labels. CReportSourceForms brings the page's contents and its comments into the
 * report's document as two forms; it prepares each source document once and remembers the last
 * pair. CReportSourcePage fits them onto the paper with matrix_, which then also takes places on
 * the source page into the picture. A line is drawn into two layouts, the picture and the report's
 * page, so that its halves meet where the two lie side by side.
 */
#include "plugin/reports/writer/CReportSourcePage.h"

#include <cmath>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/viewer/LongWork.h"
#include "plugin/appearance/geometry/FitCurve.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/HFPDFormFromPage.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

constexpr ATSTextAttributesRec kLabelText{.size = 10 * kFixedOne};
constexpr HSFixed kEntryShift = -4 * kFixedOne;  // across and down: a line ends beside the first line of its entry
constexpr double kGapBeforeEnd = 10;

// The sides are subtracted as doubles, so even a page box with extreme corners gives its true
// width.
double widthOf(const HSFixedRect& rect) { return toDouble(rect.right) - toDouble(rect.left); }
double heightOf(const HSFixedRect& rect) { return toDouble(rect.top) - toDouble(rect.bottom); }

// The line goes from the right side of the one to just before the left side of the other, with a slight bend. Four
// points a piece; none when the ends fall together.
std::vector<CFPPoint> assocCurves(HSFixedRect from, HSFixedRect to) {
  if (to.left < from.left) std::swap(from, to);
  const CFPPoint start{toDouble(from.right), toDouble(HFFixedMean(from.top, from.bottom))};
  const CFPPoint end{toDouble(to.left) - kGapBeforeEnd, toDouble(HFFixedMean(to.top, to.bottom))};
  const double length = start.distanceTo(end);
  if (length < 0.01) return {};
  // The middle point is moved at right angles to the line by a sixth of both heights together,
  // whatever the length: two boxes 12 points high give a bend of 4 points. The division is why
  // ends that fall together had to leave earlier.
  const double bend = (heightOf(from) + heightOf(to)) / 6 / length;
  const CFPPoint points[] = {
      start, {(start.h + end.h) / 2 - (end.v - start.v) * bend, (start.v + end.v) / 2 + (end.h - start.h) * bend}, end};
  return FitCurve(points, 0.1);
}

void drawAssocCurves(CLayout& layout, std::span<const CFPPoint> curves, double shift) {
  const auto at = [&](std::size_t index) { return CFPPoint(curves[index]).offset(shift, 0).toFixedPoint(); };
  layout.moveto(at(0));
  // Each piece has its start as its first point, but only that of the first piece is moved to; the
  // others go on from where the last one ended. Eight points make two curves, from points 1 to 3
  // and 5 to 7.
  for (std::size_t i = 0; i + 3 < curves.size(); i += 4) layout.curveto(at(i + 1), at(i + 2), at(i + 3));
  layout.stroke();
}

// Black round a light line, white round a dark one: it shows on any ground.
PDColorValue contrastTo(PDColorValue color) {
  HFPDColorValueConvert(color, kColorGray);
  return HFPDColorValueSet(kColorGray, color.value[0] > kFixedOne / 2 ? 0 : kFixedOne);
}

}  // namespace

// --- CReportSourceForms ------------------------------------------------------------------------------

const CReportSourceForms::Forms& CReportSourceForms::of(PDPage page, const HSFixedRect& box, bool ignoresLayers) {
  // Remembers one request, which is enough while text after text is about the same page. The box
  // is not compared, because it follows from the page and the paper. The answer refers to last_
  // and changes with the next request.
  const std::pair request(PDModel::pageObject(page), ignoresLayers);
  if (request == lastRequest_) return last_;
  meet(PDModel::pageDocument(page));
  const Forms made{HFPDFormFromPageEx(target_, page, {.box = box}),
                   HFPDFormFromAnnots(target_, page, box, ignoresLayers)};
  // The picture is placed by matrix_ alone, rotation included. A matrix of the form's own would be
  // applied on top of it.
  if (made.contents) Mox::removeEntry(Mox::streamDictionary(made.contents), Matrix_K);
  // Noted only after both forms are made, so that a failure leaves the earlier request and its
  // forms together.
  lastRequest_ = request;
  return last_ = made;
}

void CReportSourceForms::meet(PDDoc document) {
  static constinit const CLazyAtom OCProperties_K("OCProperties");
  // Asked before the look into known_, so a document met earlier is checked again.
  if (!HasPermmissionToBeSourceForMoxAppearance(document)) raiseHostError(PDModel::kErrorImportForbidden);
  if (!known_.insert(document).second) return;
  // All appearances first: a font is copied once, and must have its glyphs by then.
  for (int32_t page = 0, count = PDModel::countPages(document); page < count; ++page) {
    if (HavrViewUserInterface::LongWork::isToStop()) raiseHostError(kErrorGeneric);
    gCPDAnnotFactory->drawPage(document, page);
  }
  // Without the document's settings for its layers, hidden ones would show.
  const MoxObj layers = Mox::entryValue(Mox::documentCatalog(PDModel::objectStore(document)), OCProperties_K);
  // A catalog has one such entry: the first source document with layers fills it, and later ones
  // leave it alone.
  if (const MoxObj catalog = Mox::documentCatalog(target_); layers && !Mox::hasEntry(catalog, OCProperties_K))
    Mox::putEntry(catalog, OCProperties_K, Mox::copyObject(layers, target_, true));
}

// --- CReportSourcePage -------------------------------------------------------------------------------

CReportSourcePage::CReportSourcePage(CReportSourceForms& forms, PDPage page, const HSFixedRect& pageRect,
                                     bool ignoresLayers, bool isFramed)
    : document_(forms.target()), page_(PDModel::pageObject(page)), pageRect_(pageRect) {
  PDModel::pageCropBox(page, &box_);
  // A crop box without size would make the scale below a division by zero; the paper's box stands
  // in for it.
  if (widthOf(box_) < 1 || heightOf(box_) < 1) box_ = pageRect;
  const int32_t rotation = PDModel::pageRotation(page);
  // Measured as the reader sees the page. One of 792 by 612 that is turned by 90 degrees counts as
  // 612 by 792 and fills a Letter paper at scale 1.
  const HSFixedRect turned = HFFixedRectRotate(box_, -rotation);
  const double scale = std::min(widthOf(pageRect) / widthOf(turned), heightOf(pageRect) / heightOf(turned));
  const HSFixedPoint from = HFFixedRectGetMidPoint(box_), to = HFFixedRectGetMidPoint(pageRect);
  // The order matters: the centre of the page goes to the origin, is turned and scaled there, and
  // then moves to the centre of the paper. Page rotation counts clockwise, hence the minus.
  HFFixedMatrixTranslate(matrix_, -from.h, -from.v);
  HFFixedMatrixRotate(matrix_, -rotation);
  HFFixedMatrixScale(matrix_, toFixed(scale), toFixed(scale));
  HFFixedMatrixTranslate(matrix_, to.h, to.v);

  const CReportSourceForms::Forms& shown = forms.of(page, box_, ignoresLayers);
  layout_.initComplexLayout(document_);
  layout_.gsave();
  layout_.concatMatrix(matrix_);
  // Contents first, so that the comments lie on top of them.
  for (const auto& [form, name] : {std::pair(shown.contents, "F"), {shown.comments, "C"}}) {
    if (!form) continue;
    layout_.addXObjectResource(Core::atomFromText(name), kNoAtom, form);
    layout_.doForm(Core::atomFromText(name), false);
  }
  layout_.grestore();
  // A page that fills the paper exactly needs no frame unless one is asked for. Others get one to
  // show where they end.
  if (!isFramed && widthOf(turned) == widthOf(pageRect) && heightOf(turned) == heightOf(pageRect)) return;
  HSFixedRect frame;
  HavrSupport::transformRect(&frame, &matrix_, &box_);
  // Half the width of the line, which keeps the whole stroke within the page.
  HFFixedRectInset(frame, kFixedOne / 2, kFixedOne / 2);
  layout_.rect(frame);
  layout_.stroke();
}

bool CReportSourcePage::shows(PDPage page) const { return PDModel::pageObject(page) == page_; }

// What lies beyond the page is pointed at on its edge.
HSFixedPoint CReportSourcePage::inPicture(HSFixedPoint point) const {
  return HFFixedMatrixTransformPoint(
      matrix_, {std::clamp(point.h, box_.left, box_.right), std::clamp(point.v, box_.bottom, box_.top)});
}

void CReportSourcePage::drawAssoc(CLayout& report, HSFixedRect entry, const HSFixedRect& rect,
                                  const PDColorValue& color, double opacity) {
  const HSFixedPoint a = inPicture({rect.left, rect.bottom}), b = inPicture({rect.right, rect.top});
  // Places the entry as if the report's page lay directly to the right of the picture. On Letter,
  // an entry that starts at 36 goes to 644, and the line stops 10 points before it.
  HFFixedRectOffset(entry, toFixed(widthOf(pageRect_)) + kEntryShift, kEntryShift);
  const std::vector<CFPPoint> curves = assocCurves(HSFixedRectUpright(HFFixedRectSet(a.h, a.v, b.h, b.v)), entry);
  if (curves.empty()) return;
  // The same curve goes into both layouts, shifted back by one page width in the report. Each
  // shows its own part, and they meet at the common edge.
  for (const auto& [half, shift] : {std::pair(&layout_, 0.0), {&report, -widthOf(pageRect_)}}) {
    half->gsave();
    if (half == &layout_) half->setOpacities(toFixed(opacity), toFixed(opacity));  // or it would hide what is there
    // The wider line comes first, so that the coloured one leaves half a point of it on either
    // side.
    for (const auto& [width, ink] : {std::pair(2, contrastTo(color)), {1, color}}) {
      half->setLineWidth(width * kFixedOne);
      half->setStrokeColor(ink);
      drawAssocCurves(*half, curves, shift);
    }
    half->grestore();
  }
}

// Several people comment on the same words: each label stays readable. They stand side by side, at the edge of the
// paper below each other.
void CReportSourcePage::putBesideOthers(HSFixedRect& label) {
  for (auto other = labels_.begin(); other != labels_.end();) {
    HSFixedRect shared;
    // The steps that bring the label just past the other's right side or just below it. The extra
    // 1 is the smallest fixed-point step and keeps them from touching.
    const HSFixed right = other->right - label.left + 1, down = other->bottom - label.top - 1;
    if (!HFFixedRectIntersect(shared, label, *other)) {
      ++other;
      continue;
    }
    if (label.right + right <= pageRect_.right)
      HFFixedRectOffset(label, right, 0);
    else if (label.bottom + down >= pageRect_.bottom)
      HFFixedRectOffset(label, 0, down);
    else
      return;  // the page is full
    // The new place may collide with a label that was already passed, so the search starts over.
    // It ends because a label moves only right or down, and never off the paper.
    other = labels_.begin();
  }
  labels_.push_back(label);
}

void CReportSourcePage::drawAssocText(HSFixedPoint point, const CAgg::Vector& text) {
  constexpr HSFixed kPadding = 2 * kFixedOne;
  CLayout scratch;
  scratch.initComplexLayout(document_);
  // Open to the right and downwards from 0, so lines are not wrapped. The extent's right is then
  // the width of the text, and its bottom is the height below zero.
  scratch.flowComplexRichText(text, kLabelText, HFFixedRectSet(0, INT32_MIN, INT32_MAX, 0), false);
  const HSFixedRect extent = scratch.getComplexTextExtent();
  const HSFixedPoint corner = inPicture(point);
  // The place is the top left corner. Text 50 points wide and 12 high at 100, 700 gets a box from
  // 100 to 154 across and from 700 down to 686.
  HSFixedRect box = HFFixedRectSet(corner.h, HFFixedSum(corner.v, HFFixedDifference(extent.bottom, kPadding)),
                                   HFFixedSum(corner.h, HFFixedSum(extent.right, 2 * kPadding)), corner.v);
  // Brought onto the paper before it is compared with others, since putBesideOthers checks only
  // the right and the bottom edge.
  HFFixedRectContain(box, pageRect_);
  putBesideOthers(box);

  layout_.gsave();
  layout_.setFillGray(kFixedOne);
  layout_.rect(box);
  layout_.fillStroke();
  layout_.grestore();
  // Open to the right as in the measuring, so that the lines break in the same places.
  layout_.flowComplexRichText(
      text, kLabelText, HFFixedRectSet(box.left + kPadding, box.bottom, INT32_MAX, box.top - kPadding / 2), false);
}
