// What a free text looks like: the line of a callout, the box over its end, the text inside.
#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/TextOnPage.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/freetext/CPDFreeText.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "plugin/model/types/freetext/TextInForm.h"
#include "plugin/model/types/lines/CPDLineBase.h"
#include "plugin/viewer/HVAlertError.h"
#include "resources/strings/fonts.h"

namespace {

// In the pictures that we draw, also when they come out of a file: those of other programs have other fonts.
constinit const CLazyAtom DrawnByMarqel_K{"DrawnByMarqel"};

constexpr int32_t kErrorNoFont = 0x40030078;  // for a character of the text

HSFixed widthOf(const HSFixedRect& rect) { return HFFixedDifference(rect.right, rect.left); }
HSFixed heightOf(const HSFixedRect& rect) { return HFFixedDifference(rect.top, rect.bottom); }

// Answers the runs without the alignment "left", which every text has that nobody has aligned: such a text begins on
// the side where its language begins.
CAgg::Vector runsToShow(CAgg runs) {
  for (CAgg& run : runs.toVector())
    if (run["alignment"].toEStr() == "left") run.remove("alignment");
  return std::move(runs.toVector());
}

std::u16string lettersWithoutFont(const CLayout& layout) {
  const ATSContext context = layout.getComplexLayout();
  return context ? std::u16string(CHSText::adopt(HavrTextServices::lettersWithoutFont(context)).units())
                 : std::u16string();
}

// Tells the person of letters that no font has: once for each letter, however many comments have it.
void tellOfLettersWithoutFont(PDDoc document, const std::u16string& letters) {
  static std::set<char16_t>& told = *new std::set<char16_t>;
  const std::size_t before = told.size();
  told.insert(letters.begin(), letters.end());
  if (told.size() == before) return;
  CHSText message;
  message.set(IDS_LETTERS_WITHOUT_FONT);
  message.replace("%s", CHSText(letters));
  miHVAlert(HavrView::documentShowing(document), kAlertCaution, kAlertOK, message, false);
}

}  // namespace

// --- Line and box ----------------------------------------------------------------------------------------------

void CPDFreeText::layOut(CLayout& layout, const AppearanceParams& params, const CFPRect& box,
                         const std::optional<CalloutLine>& line) {
  params.apply(layout);
  if (line) {
    CFPPoints points{line->start};
    for (const CFPPoint& point : {line->knee, line->end})
      if (point != points.back()) points.push_back(point);
    CPDLineBase::layOutLine(layout, points, params.endings);
  }
  if (params.border.width <= 0 && params.fill.space == kColorNone) return;
  const double inset = HavrSupport::fixedToDouble(params.border.width) / 2;
  const CFPRect rect = CFPRect(box).inset(inset, inset).normalize();
  const std::vector<FloatArc> bumps = params.cloudifyRect(rect);
  if (bumps.empty()) {
    layout.rect(rect.toFixedRect());
  } else {
    CloudUtil::layOut(layout, bumps);
    layout.closePath();
  }
  params.paintArea(layout);
}

AppearanceParams CPDFreeText::getAppearanceParams() {
  return {.borderEffect = getBorderEffect(),
          .border = getBorder(),
          .fill = getFillColor(),
          .stroke = getStrokeColor(),
          .endings = {.begin = getName(LE_K, None_K)}};
}

void CPDFreeText::layOutShape(CLayout& layout, const AppearanceParams& params, const CFPRect& box) {
  layOut(layout, params, box, isCallout() ? getCalloutPoints() : std::nullopt);
  // The form is never smaller than the box, whatever is drawn in it.
  for (const CFPPoint& corner : {CFPPoint{box.left, box.bottom}, CFPPoint{box.right, box.top}}) {
    const HSFixedPoint point = corner.toFixedPoint();
    layout.updateBBox(point.h, point.v, false);
  }
}

// --- Text --------------------------------------------------------------------------------------------------------

// A text that no font can show is left out. The user is told, and the box is drawn all the same.
void CPDFreeText::flowRichText(CLayout& layout, const HSFixedRect& room) {
  const CAgg::Vector runs = runsToShow(getRichContents());
  if (runs.empty()) return;
  const bool isDone = guarded([&] {
    layout.initComplexLayout(PDModel::objectStore(getDoc()));
    layout.flowComplexRichText(runs, {.size = 12 * kFixedOne}, room, true);
  });
  if (isDone) return;
  if (Core::errorCode() != kErrorNoFont) raiseHostError(Core::errorCode());
  HVAlertError(HavrView::documentShowing(getDoc()), kErrorNoFont);
}

void CPDFreeText::layOutRichText(CLayout& layout, HSFixed borderWidth, const CFPRect& box) {
  // The text reads upwards on a page that lies on its side. In a box that stands straight it turns by quarters only.
  const double degrees = 90 * std::round(getRotate() / 90.0);
  HSFixedMatrix turn, back;
  HFFixedMatrixRotate(turn, degrees);
  HFFixedMatrixRotate(back, -degrees);
  const HSFixedRect whole = box.toFixedRect();
  HSFixedRect inside;
  HavrSupport::transformRect(&inside, &back, &whole);
  HFFixedRectInset(inside, borderWidth, borderWidth);
  if (inside.left >= inside.right || inside.bottom >= inside.top) return;
  // Between border and text there is room for another border, as long as the text can spare it.
  const HSFixed margin = std::min({borderWidth, widthOf(inside) / 3, heightOf(inside) / 3});
  HSFixedRect room = inside;
  HFFixedRectInset(room, margin, margin);

  layout.gsave();
  layout.concatMatrix(turn);
  layout.rect(inside);
  layout.clip();
  layout.newPath();
  flowRichText(layout, room);
  layout.grestore();
}

// Whether the page has a picture of the comment in which the text is as it is now.
bool CPDFreeText::showsItsText() {
  const MoxObj faces = Mox::entryValue(getDictionary(), AP_K);
  return !hasNewText_ && Mox::objectType(Mox::entryValue(faces, N_K)) == kMoxStream;
}

// Some programs write the words of a box into its picture, and nowhere else.
bool CPDFreeText::hasWordsInPictureOnly() {
  return showsItsText() && getContents().isEmpty() &&
         ShowsText(Mox::entryValue(Mox::entryValue(getDictionary(), AP_K), N_K));
}

// --- Forms -------------------------------------------------------------------------------------------------------

void CPDFreeText::layOutAll(CLayout& layout) {
  const AppearanceParams params = getAppearanceParams();
  const CFPRect box = getRect();
  layOutShape(layout, params, box);
  layOutRichText(layout, params.border.width, box);
}

MoxObj CPDFreeText::createAppearance() {
  selectedShape_ = {};
  if (hasWordsInPictureOnly()) return {};
  std::optional<CLayout> layout(std::in_place);
  layOutAll(*layout);
  if (const std::u16string missing = lettersWithoutFont(*layout); !missing.empty()) {
    if (showsItsText()) return {};  // whoever drew it had the font
    tellOfLettersWithoutFont(getDoc(), missing);
  }
  // In the font of this machine the words may be larger than in the picture of another program.
  const MoxObj old = Mox::entryValue(Mox::entryValue(getDictionary(), AP_K), N_K);
  const bool isOfOthers =
      Mox::objectType(old) == kMoxStream && !Mox::hasEntry(Mox::streamDictionary(old), DrawnByMarqel_K);
  CPDAnnot* const handle = isOfOthers ? knownComment(getAnnot()) : nullptr;
  if (handle && PDFreeTextMakeRoom(*handle)) layOutAll(layout.emplace());
  hasNewText_ = false;
  setInt(Rotate_K, getRotate());  // the old form may have been the only one to tell
  const MoxObj form = inOpacity(layout->createStream(PDModel::objectStore(getDoc())));
  if (!form) return form;
  PIMoxPutBoolean(Mox::streamDictionary(form), DrawnByMarqel_K, true);

  // A callout reaches out on one side only, so its margins may be zero on others.
  const CFPRect bounds = CFPRect::fromFixed(layout->getAdjustedBBox()), margins = getRect().diff(bounds);
  setRect(Rect_K, &bounds);
  setRect(RD_K, margins == CFPRect() ? nullptr : &margins);
  return form;
}

MoxObj CPDFreeText::generateBackground(const HSFixedRect* editor, HSFixedRect* bounds) {
  CLayout layout;
  const AppearanceParams params = getAppearanceParams();
  CFPRect box = getRect();
  if (editor && !(isCallout() && getCalloutPoints())) {
    const double margin = 2 * HavrSupport::fixedToDouble(params.border.width);
    box = CFPRect::fromFixed(*editor).outset(margin, margin);
  }
  layOutShape(layout, params, box);
  if (bounds) *bounds = layout.getAdjustedBBox();
  return inOpacity(layout.createStream(PDModel::objectStore(GetScratchPDDoc(true))));
}

MoxObj CPDFreeText::getSelectedShapeAppearance() {
  const CFPRect box = getRect();
  if (!selectedShape_ || box != selectedBox_) {
    CLayout layout;
    AppearanceParams params = getAppearanceParams();
    params.fill = HFPDColorValueSet(kColorRGB);
    selectedBox_ = box;
    layOutShape(layout, params, box);
    selectedShape_ = layout.createStream(PDModel::objectStore(GetScratchPDDoc(true)));
  }
  return selectedShape_;
}

void CPDFreeText::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  const CAgg shown = getShownParams({rect_K, callout_K, lineEnding_K});
  AppearanceParams params = getGhostAppearanceParams();
  params.endings.begin = shown[lineEnding_K].toHSAtom();
  std::optional<CalloutLine> line = isCallout() ? calloutFromAgg(shown[callout_K]) : std::nullopt;
  if (line) line->offset(dx, dy);
  layOut(layout, params, shown[rect_K].toCFPRect().offset(dx, dy), line);
}
