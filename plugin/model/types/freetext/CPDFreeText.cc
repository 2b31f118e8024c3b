#include "plugin/model/types/freetext/CPDFreeText.h"

#include <cmath>
#include <utility>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/PointLists.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "plugin/model/types/freetext/TextInForm.h"

namespace {

// Lengths that differ by less came out of one another by rounding.
constexpr double kSameLength = 9.5 / kFixedOne;

}  // namespace

void CPDFreeText::getParams(CPDParamsRequest& request) {
  CPDDrawnAnnot::getParams(request);
  request.fill(fillColor_K, [this] { return getFillColor(); });
  request.fill(alignment_K, [this] { return getAlignment(); });
  request.fill(textFont_K, [this] { return getTextFont(); });
  request.fill(textSize_K, [this] { return HavrSupport::fixedToDouble(getTextSize()); });
  request.fill(linespacing_K, [this] { return HavrSupport::fixedToDouble(getLeading()); });
  request.fill(richDefaults_K, [this] { return getRichDefaults(); });
  request.fill(lineEnding_K, [this] { return getName(LE_K, None_K); });
  request.fill(callout_K, [this] {
    const std::optional<CalloutLine> line = getCalloutPoints();
    return line ? calloutToAgg(*line) : CAgg::Vector();
  });
}

void CPDFreeText::setParams(CAgg& params) {
  const CFPRect oldBox = getRect();
  setTextStyle(params);
  CPDDrawnAnnot::setParams(params);
  if (CAgg* color = given(params, fillColor_K)) setFillColor(color->toPDColorValueRec());
  if (CAgg* ending = given(params, lineEnding_K)) setLineEnding(ending->toHSAtom());
  if (CAgg* callout = given(params, callout_K)) {
    if (const std::optional<CalloutLine> line = calloutFromAgg(*callout)) setCalloutPoints(*line);
  } else if (given(params, rect_K)) {
    moveCallout(oldBox);
  }
}

void CPDFreeText::setLineEnding(HSAtom style) {
  if (setName(LE_K, style == kNoAtom ? HSAtom(None_K) : style, None_K)) setAppearanceDirty();
}

void CPDFreeText::setFillColor(const PDColorValue& color) {
  if (setColor(C_K, color)) setAppearanceDirty();
}

void CPDFreeText::setStrokeColor(const PDColorValue& color) {
  // The colour of the line is the usual one of text, too. A text that is there keeps its own.
  if (Mox::hasEntry(getDictionary(), Contents_K)) getDefaultMarkupFont();
  setTextColors(&color, nullptr);
}

// Text that is typed straight onto the page has no border. Some programs do not say so, and some name the usual one but
// draw none. A new comment, which is on no page yet, has to write it down for them.
_BorderRec CPDFreeText::getBorder() {
  _BorderRec border = CPDDrawnAnnot::getBorder();
  if (border.width == kFixedOne && getIntent() == FreeTextTypewriter_K && getPage() >= 0) border.width = 0;
  return border;
}

// Most pages are not turned, and then only few programs turn the text by itself.
int16_t CPDFreeText::getRotate() const {
  if (Mox::hasEntry(getDictionary(), Rotate_K)) return CPDDrawnAnnot::getRotate();
  const MoxObj form = Mox::entryValue(Mox::entryValue(getDictionary(), AP_K), N_K);
  if (Mox::objectType(form) != kMoxStream) return 0;
  const bool mayBeTurned = PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K).b != 0 || getPageRotation() != 0;
  return mayBeTurned ? TurnOfText(form) : int16_t(0);
}

void CPDFreeText::setRotate(int16_t degrees) {
  constexpr int32_t kUnknown = -1;
  if (degrees == getRotate()) return;
  setInt(Rotate_K, degrees, kUnknown);
  setAppearanceDirty();
}

// --- Callouts ------------------------------------------------------------------------------------------------

CAgg CPDFreeText::calloutToAgg(const CalloutLine& line) {
  return CAgg::Vector{line.start.h, line.start.v, line.knee.h, line.knee.v, line.end.h, line.end.v};
}

std::optional<CalloutLine> CPDFreeText::calloutFromAgg(const CAgg& numbers) {
  CAgg copy = numbers;
  const CAgg::Vector& list = copy.toVectorOf(CAgg::kDouble);
  if (list.size() < 4) return {};
  if (list.size() != 4 && list.size() != 6) raiseHostError(kErrorBadParameter);
  const auto point = [&list](std::size_t index) {
    return CFPPoint{list[index].todouble(), list[index + 1].todouble()};
  };
  return CalloutLine{.start = point(0), .knee = point(2), .end = point(list.size() - 2)};
}

std::optional<CalloutLine> CPDFreeText::getCalloutPoints() const {
  const MoxObj array = Mox::entryValue(getDictionary(), CL_K);
  const CFPPoints points = readPoints(array);
  if (points.size() < 2 || points.size() > 3 || Mox::arrayLength(array) != int32_t(2 * points.size())) return {};
  CalloutLine line{.start = points[0], .knee = points[1], .end = points.back()};
  // Some programs write the last two points the other way round.
  using Side = PDFreeTextCalloutLineAttachmentType;
  const CFPRect box = getRect();
  if (getCalloutLineAttachmentType(line.end, box) == Side::kNone &&
      getCalloutLineAttachmentType(line.knee, box) != Side::kNone)
    std::swap(line.knee, line.end);
  return line;
}

// Notifies nobody of the line: whoever watches the annotation hears of its rectangle.
void CPDFreeText::setCalloutPoints(const CalloutLine& line) {
  CFPPoints points{line.start, line.knee, line.end};
  if (line.knee == line.end) points.pop_back();
  Mox::putEntry(getDictionary(), CL_K, newPointArray(PDModel::objectStore(getDoc()), points));
  setAppearanceDirty();
}

// The line goes with a box that was moved, but still points at the same place.
void CPDFreeText::moveCallout(const CFPRect& oldBox) {
  const CFPRect box = getRect();
  const bool wasMoved = std::abs(box.width() - oldBox.width()) < kSameLength &&
                        std::abs(box.height() - oldBox.height()) < kSameLength && box != oldBox;
  std::optional<CalloutLine> line = wasMoved ? getCalloutPoints() : std::nullopt;
  if (!line) return;
  const CFPPoint start = line->start;
  line->offset(box.left - oldBox.left, box.top - oldBox.top).start = start;
  setCalloutPoints(*line);
}

// --- Registration --------------------------------------------------------------------------------------------

namespace {

// A thicker border takes room from the text. Whoever gives the box as well, such as an undo or another computer, has
// its reasons.
class CPDFreeTextObserver : public CPDAnnotObserver {
 public:
  void paramsWillChange(CPDAnnot* annot, const CAgg& change) override {
    if (isAboutBorder(*annot, change)) before_ = {annot, annot->getParam(width_K).todouble()};
  }
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override {
    if (!isAboutBorder(*annot, change)) return;
    const auto [changed, width] = std::exchange(before_, {});
    if (changed == annot && annot->getParam(width_K).todouble() > width) PDFreeTextMakeRoom(*annot);
  }

 private:
  static bool isAboutBorder(const CPDAnnot& annot, const CAgg& change) {
    return annot.getSubtype() == FreeText_K && change.has(width_K) && !change.has(rect_K);
  }

  std::pair<const CPDAnnot*, double> before_;
} gFreeTextObserver;

}  // namespace

void PDFreeTextInit() {
  gCPDAnnotFactory->addImplFactory(FreeText_K, std::make_unique<CPDAnnotImplFactoryOf<CPDFreeText>>());
  gCPDAnnotFactory->addOmniObserver(&gFreeTextObserver);
}

void PDFreeTextTerm() {
  gCPDAnnotFactory->removeOmniObserver(&gFreeTextObserver);
  gCPDAnnotFactory->removeImplFactory(FreeText_K);
}
