/*
 * Builds a report one page at a time. The page in work is a CLayout; area_ and columns_ hold the
 * room left on it, and text, dividers and advancing images lower the top of that room. Where it is
 * too small, nextPage puts the finished page into the document and opens an empty one that keeps
 * the indentation and the column widths. Text tied to a source page also fills source_, whose
 * picture goes in just before the report's page or beside it on one sheet. finish closes the last
 * page and gives the document away, so nothing may be written after it.
 */
#include "plugin/reports/writer/CPDReport.h"

#include <numeric>

#include "host/api/Core.h"
#include "host/api/HavrView.h"
#include "host/api/MoxCopies.h"
#include "host/api/viewer/HostIcons.h"
#include "host/api/viewer/LongWork.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/CLRichText.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/ui/comments/RichTextPrepForFlow.h"

namespace {

constexpr HSFixedRect kLetter = HFFixedRectSet(0, 0, 612 * kFixedOne, 792 * kFixedOne);
constexpr HSFixed kUsualMargin = 36 * kFixedOne;
constexpr HSFixed kFarthest = 14400 * kFixedOne;  // two such pages side by side are still fixed-point numbers
constexpr HSFixed kRoomOfFooter = 10 * kFixedOne;
// A script is stopped only between its calls, and on tiny pages a short text would fill them for minutes.
constexpr int32_t kMostPagesOfText = 1000;
constexpr HSFixedRect kNothingWritten{.left = 1, .top = -1, .right = -1, .bottom = 1};
constexpr ATSTextAttributesRec kPlainText{.size = 10 * kFixedOne};

HSFixed widthOf(const HSFixedRect& rect) { return HFFixedDifference(rect.right, rect.left); }
HSFixed heightOf(const HSFixedRect& rect) { return HFFixedDifference(rect.top, rect.bottom); }

// The corners may come in any order, since the box is turned upright first. Both must lie within
// the bounds, and each side must measure from 1 to 14400 points; anything else raises.
HSFixedRect checkedBox(const HSFixedRect& given, const HSFixedRect& bounds) {
  const HSFixedRect box = HSFixedRectUpright(given);
  const bool isInside =
      HFFixedPointInRect(bounds, {box.left, box.top}) && HFFixedPointInRect(bounds, {box.right, box.bottom});
  const auto isLength = [](HSFixed length) { return length >= kFixedOne && length <= kFarthest; };
  if (!isInside || !isLength(widthOf(box)) || !isLength(heightOf(box))) raiseHostError(kErrorBadParameter);
  return box;
}

// On a page too small for them the usual margins shrink.
HSFixedRect withinUsualMargins(HSFixedRect page) {
  // A quarter of the side is the limit: Letter keeps its 36 points, while a page 100 points wide
  // gets 25 on each side and so still has half of its width for text.
  HFFixedRectInset(page, std::min(kUsualMargin, widthOf(page) / 4), std::min(kUsualMargin, heightOf(page) / 4));
  return page;
}

}  // namespace

// Stands round the writing of a header or a footer: it has its own look, and no other one is written meanwhile.
class CPDReport::RunningScope {
 public:
  // The look is copied before it is replaced, and the flag is up before anything is written, so
  // that a page change in between starts no second header or footer.
  RunningScope(CPDReport& report, const CReportTextState& state) : report_(report), saved_(report.state_) {
    report_.inHeaderFooter_ = true;
    take(state);
  }
  ~RunningScope() {
    take(saved_);
    report_.inHeaderFooter_ = false;
  }
  RunningScope(const RunningScope&) = delete;
  RunningScope& operator=(const RunningScope&) = delete;

 private:
  // Setting state_ alone would leave area_.left at the old indentation, because moveIndent derives
  // it. The destructor comes through here too and so brings back both.
  void take(const CReportTextState& state) {
    report_.state_ = state;
    report_.moveIndent(state.indent);
  }

  CPDReport& report_;
  const CReportTextState saved_;
};

// The boxes are declared, and therefore checked, before doc_: a bad one raises while there is no
// document yet. That matters because no destructor runs for a half-built report. openPage writes
// no header, as none can have been set by now.
CPDReport::CPDReport(std::optional<HSFixedRect> pageRect, std::optional<HSFixedRect> marginRect)
    : pageRect_(checkedBox(pageRect.value_or(kLetter), HFFixedRectSet(-kFarthest, -kFarthest, kFarthest, kFarthest))),
      marginRect_(checkedBox(marginRect.value_or(withinUsualMargins(pageRect_)), pageRect_)),
      doc_(PDModel::newDocument()),
      sourceForms_(doc_.getMoxDoc()),
      state_{.style = Core::atomFromText("DefaultNoteText")},
      area_(marginRect_) {
  // Stays on while pages are written. Both ways out, finish and the destructor, switch it off
  // again before the document is given away or closed.
  Mox::shareCopies(doc_.getMoxDoc(), true);
  HavrView::cancelRequested(1);  // forgets an Escape that was meant for something else
  openPage();
}

CPDReport::~CPDReport() {
  // After finish only an empty doc_ is left here, and the document belongs to the caller.
  if (!doc_.isValid()) return;
  guarded([this] {
    Mox::shareCopies(doc_.getMoxDoc(), false);
    doc_.close();
  });
}

PDDoc CPDReport::finish() {
  // Closing comes first, since it still adds the last page to doc_. The exchange then leaves doc_
  // empty, which tells the destructor to keep its hands off.
  closePage();
  Mox::shareCopies(doc_.getMoxDoc(), false);
  return std::exchange(doc_, {});
}

// --- Pages -----------------------------------------------------------------------------------------

void CPDReport::nextPage() {
  // The order counts: the footer goes onto the old page while layout_ still holds it, and the
  // header takes its room from the top of the new one.
  closePage();
  openPage();
  writeHeader();
}

// Only top and bottom are set anew. Left and right stay as they are, so indentation and column
// widths carry on from page to page. The old layout is dropped here, so closePage must have added
// it before.
void CPDReport::openPage() {
  layout_ = std::make_unique<CLayout>();
  layout_->initComplexLayout(doc_.getMoxDoc());
  source_.reset();
  joinPending_ = false;
  area_.top = marginRect_.top;
  area_.bottom = HFFixedSum(marginRect_.bottom, footerHeight_);
  for (HSFixedRect& column : columns_) {
    column.top = area_.top;
    column.bottom = area_.bottom;
  }
}

void CPDReport::closePage() {
  // The footer is part of layout_ and has to be in it before the page is added. A joined page
  // becomes one sheet; otherwise the picture is added first and the report's page after it.
  writeFooter();
  if (source_ && joinPending_) return joinPages(source_->layout(), *layout_);
  if (source_) addPage(source_->layout(), pageRect_);
  addPage(*layout_, pageRect_);
}

void CPDReport::addPage(CLayout& layout, const HSFixedRect& mediaBox) {
  // The number is that of the last page, counted from zero, or -1 while the document is empty: the
  // new page goes to the end.
  layout.addPageContents(CSmartPDPage(doc_.createPage(doc_.getNumPages() - 1, mediaBox)));
}

// Both pages go onto a sheet that lies on its side, as large as its margins allow.
void CPDReport::joinPages(CLayout& left, CLayout& right) {
  const HSFixedRect sheet = HFFixedRectSet(0, 0, heightOf(pageRect_), widthOf(pageRect_));
  // The margins turn with the sheet: the top margin becomes the left one, and the left margin the
  // bottom one. For Letter with usual margins the sheet is 792 by 612 and the target runs from 36
  // to 756 across and from 36 to 576 up.
  const HSFixedRect target = HFFixedRectSet(pageRect_.top - marginRect_.top, marginRect_.left - pageRect_.left,
                                            pageRect_.top - marginRect_.bottom, marginRect_.right - pageRect_.left);
  const double width = toDouble(widthOf(pageRect_)), height = toDouble(heightOf(pageRect_));
  // Two pages must fit across and one up. In the Letter example that is the smaller of 720/1224
  // and 540/792, about 0.59, so each page gets 360 points of width and the two meet at 396, the
  // middle of the sheet.
  const double scale = std::min(toDouble(widthOf(target)) / (2 * width), toDouble(heightOf(target)) / height);
  const HSFixedPoint middle = HFFixedRectGetMidPoint(target);

  CLayout joined;
  const auto place = [&](CLayout& page, const char* name, double x) {
    // A form is cut off at its box. An association line is drawn whole on both pages, and without
    // the cut the part beyond the edge would show again on the other half.
    page.setBBox(pageRect_);
    const MoxObj form = page.createStream(doc_.getMoxDoc());
    if (!form) raiseHostError(kErrorGeneric);
    joined.addXObjectResource(Core::atomFromText(name), kNoAtom, form);
    joined.gsave();
    joined.concatMatrix(
        {toFixed(scale), 0, 0, toFixed(scale), middle.h + toFixed(x * scale), middle.v - toFixed(height * scale / 2)});
    joined.doForm(Core::atomFromText(name), false);
    joined.grestore();
  };
  place(left, "P1", -width);
  place(right, "P2", 0);
  addPage(joined, sheet);
}

// --- Header and footer -----------------------------------------------------------------------------

void CPDReport::setHeaderText(Text text) {
  header_.reset();
  if (!isCAggEmpty(text)) header_ = {std::move(text), state_};
  // An untouched top means that the first column is still empty. Otherwise the header waits for
  // the next page.
  if (area_.top == marginRect_.top) writeHeader();
}

void CPDReport::setFooterText(Text text) {
  footer_.reset();
  footerHeight_ = 0;
  if (!isCAggEmpty(text)) {
    // Keeps the text as it was given, because flow prepares it afresh for each page. The copy
    // prepared below serves only for measuring.
    footer_ = {text, state_};
    // The height is measured over the full width between the margins. Indented, the footer could
    // need more lines than are reserved for it.
    footer_->state.indent = 0;
    prepare(text);
    footerHeight_ = HFFixedSum(measurePreppedTextHeight(text, widthOf(marginRect_)), kRoomOfFooter);
  }
  // The page in work makes room at once. If its text already reaches lower, area_ ends up with its
  // bottom above its top; flow then takes the box as having no height and goes on to the next
  // page.
  area_.bottom = HFFixedSum(marginRect_.bottom, footerHeight_);
  for (HSFixedRect& column : columns_) column.bottom = area_.bottom;
}

void CPDReport::writeHeader() {
  // A header that overflows calls nextPage, which comes back here. Without the flag it would begin
  // again on each new page and never end.
  if (!header_ || inHeaderFooter_) return;
  const RunningScope scope(*this, header_->state);
  flow(header_->text, {}, true);
  // The header is written in the first column only, but the others have to start below it as well.
  for (HSFixedRect& column : columns_) column.top = area_.top;
}

void CPDReport::writeFooter() {
  if (!footer_ || inHeaderFooter_) return;
  const RunningScope scope(*this, footer_->state);
  // Starts right where the room for text ends, so the spare 10 points of footerHeight_ lie below
  // the footer. One that is higher than the page's room starts at the top margin. The changed
  // area_ does no harm to the next page, as openPage sets it again.
  area_.top = std::min(HFFixedSum(marginRect_.bottom, footerHeight_), marginRect_.top);
  area_.bottom = marginRect_.bottom;
  // What does not fit is dropped. Going on to another page would lead back into closePage.
  flow(footer_->text, {}, false);
}

// --- Indentation and columns -----------------------------------------------------------------------

HSFixed CPDReport::getIndent() const { return toFixed(state_.indent); }
void CPDReport::setIndent(HSFixed amount) { moveIndent(float(toDouble(std::max(amount, 0)))); }
void CPDReport::outdent(HSFixed amount) { moveIndent(state_.indent - float(toDouble(amount))); }

void CPDReport::indent(HSFixed amount, const CReportImage& icon) {
  // The edge moves first, because writeImage puts the icon directly left of it. The icon takes no
  // height, so the next text stands beside it.
  moveIndent(state_.indent + float(toDouble(amount)));
  writeImage(amount, icon, 1, false);
}

void CPDReport::moveIndent(float to) {
  // The sum may fall below zero while the text stops at the margin. An outdent by 20 from 10 gives
  // -10, and an indent by 20 then leads back to 10.
  state_.indent = to;
  area_.left = HFFixedSum(marginRect_.left, toFixed(std::max(to, 0.0f)));
}

// However deep the indentation is, text has half of its column.
HSFixed CPDReport::getAdjustedLeft() const { return std::min(area_.left, HFFixedMean(marginRect_.left, area_.right)); }

bool CPDReport::setColumnWidths(const std::vector<double>& widths) {
  if (widths.size() <= 1) {
    columns_.clear();
    area_.right = marginRect_.right;
    return true;
  }
  // Checked before anything is touched, so a refusal leaves the columns as they were. A width that
  // is not a number fails the comparison too.
  if (!std::ranges::all_of(widths, [](double width) { return width >= 0; }) ||
      std::accumulate(widths.begin(), widths.end(), 0.0) > toDouble(widthOf(marginRect_)))
    return false;
  area_.right = marginRect_.left + toFixed(widths[0]);
  // Copies of area_ give the new columns the height at which the first one stands now, not the top
  // of the page.
  columns_.assign(widths.size() - 1, area_);
  HSFixed left = area_.right + 1;  // scripts count on these gaps: next to nothing here, a point between the others
  for (std::size_t i = 0; i < columns_.size(); ++i) {
    columns_[i].left = left;
    columns_[i].right = HFFixedSum(left, toFixed(widths[i + 1]));
    left = HFFixedSum(columns_[i].right, kFixedOne);
  }
  // The last column takes whatever is left. With margins at 36 and 576, widths of 200, 100 and 200
  // give 36 to 236, 236 to 336 and 337 to 576.
  columns_.back().right = marginRect_.right;
  return true;
}

std::vector<double> CPDReport::getColumnWidths() const {
  std::vector<double> widths{toDouble(widthOf(marginRect_))};
  for (const HSFixedRect& column : columns_) widths.push_back(toDouble(widthOf(column)));
  return widths;
}

// --- Text ------------------------------------------------------------------------------------------

bool CPDReport::isCAggEmpty(const Text& text) {
  // A single run without words counts as empty, but two such runs do not.
  return text.empty() || (text.size() == 1 && text[0]["text"].toCHSText().isEmpty());
}

void CPDReport::prepare(Text& text) const {
  RichTextPrepForFlow(text, state_.style, toDouble(state_.size), &state_.color);
}

HSFixed CPDReport::measurePreppedTextHeight(const Text& text, HSFixed width) const {
  CLayout scratch;
  scratch.initComplexLayout(doc_.getMoxDoc());
  // The box is as high as numbers go, so no line is cut off and the extent is that of the whole
  // text. The scratch layout joins no document.
  scratch.flowComplexRichText(text, kPlainText, HFFixedRectSet(0, 0, width, INT32_MAX), false);
  return heightOf(scratch.getComplexTextExtent());
}

HSFixedRect CPDReport::writeText(Text text, const CReportAssoc& assoc) {
  // A page of the report faces one source page at most. Text about another one therefore starts a
  // new page, while text about none stays where it is.
  if (assoc.page && source_ && !source_->shows(assoc.page)) nextPage();
  return flow(std::move(text), assoc, true);
}

HSFixedRect CPDReport::flow(Text text, const CReportAssoc& assoc, bool continuesPages) {
  if (isCAggEmpty(text)) return kNothingWritten;
  prepare(text);
  CLRichText rich(*layout_, std::move(text), kPlainText);
  std::optional<HSFixedRect> first;
  const int32_t pagesBefore = doc_.getNumPages();
  for (bool isFreshPage = false;; isFreshPage = true) {
    // A footer set late can lift the bottom above the top. The smaller of the two makes this a box
    // without height instead of one turned inside out.
    const HSFixedRect box =
        HFFixedRectSet(getAdjustedLeft(), std::min(area_.bottom, area_.top), area_.right, area_.top);
    bool overflows = false;
    const HSFixed height = layout_->flowComplexRichText(rich, box, 1, overflows);
    // On a page already begun, too little room just means going on. A fresh page offers no more
    // than this, so text that does not fit here would ask for new pages for ever.
    if (isFreshPage && (height > heightOf(box) || (height == 0 && overflows))) raiseHostError(kErrorGeneric);
    area_.top = HFFixedDifference(area_.top, height);
    if (height > 0) {
      const HSFixedRect covered = HFFixedRectSet(box.left, area_.top, box.right, box.top);
      if (assoc.page) associate(assoc, first ? nullptr : &covered);
      if (!first) first = covered;
    }
    if (!overflows || !continuesPages) return first.value_or(kNothingWritten);
    const bool isCancelled = HavrViewUserInterface::LongWork::isToStop();  // a text may take half a minute
    if (isCancelled || doc_.getNumPages() - pagesBefore >= kMostPagesOfText) raiseHostError(kErrorGeneric);
    nextPage();
  }
}

// Every page of the text gets the picture, so that pictures and pages go on facing each other. Only the first has an
// entry that is tied to the place.
void CPDReport::associate(const CReportAssoc& assoc, const HSFixedRect* entry) {
  if (!source_) source_.emplace(sourceForms_, assoc.page, pageRect_, assoc.ignoresLayers, joinAssocs_);
  // Once set it holds until the page is closed, even if joining is switched off meanwhile.
  joinPending_ = joinPending_ || joinAssocs_;
  if (!entry || !assoc.rect) return;
  if (assoc.drawsLine) source_->drawAssoc(*layout_, *entry, *assoc.rect, state_.assocColor, state_.assocOpacity);
  if (isCAggEmpty(assoc.label)) return;
  Text label = assoc.label;
  prepare(label);
  source_->drawAssocText(assoc.labelPoint.value_or(HSFixedPoint{assoc.rect->left, assoc.rect->top}), label);
}

// --- Images and dividers ---------------------------------------------------------------------------

void CPDReport::writeImage(HSFixed width, const CReportImage& image, int32_t column, bool advance) {
  if (!image.xobject || width <= 0 || image.width <= 0 || image.height <= 0) return;
  column = std::clamp(column, 1, int32_t(columns_.size()) + 1);
  // The reference outlives nextPage, which changes the tops and bottoms in place and never resizes
  // columns_. Afterwards it shows the room on the new page.
  HSFixedRect& room = column == 1 ? area_ : columns_[std::size_t(column) - 2];
  const HSFixed height = HFFixedMulDiv(width, image.height, image.width);
  if (height > heightOf(room)) nextPage();

  // Asked for only after a possible page change, since the name and the resource belong to the
  // layout that draws the image.
  const HSAtom name = layout_->generateResourceName(XObject_K, "Img");
  layout_->addXObjectResource(name, kNoAtom, image.xobject);
  const HSFixed left = column == 1 ? HFFixedDifference(getAdjustedLeft(), width) : room.left;
  const HSFixed bottom = HFFixedDifference(room.top, height);
  layout_->gsave();
  layout_->concatMatrix({width, 0, 0, height, left, bottom});
  layout_->doForm(name, false);
  layout_->grestore();
  if (advance) room.top = bottom;
}

CReportImage CPDReport::createImageResource(const PDColorValue& color, int32_t width, int32_t height,
                                            std::string pixels) {
  if (width <= 0 || height <= 0) raiseHostError(kErrorBadParameter);
  // Keeps width times height within 32 bits: 65536 by 32768 is refused, 65535 by 32768 is not.
  if (width > INT32_MAX / height) raiseHostError(kErrorNoMemory);
  // Built before the pixels are moved away, and from the untinted ones plus the colour: the same
  // icon in two colours makes two images.
  const std::string key =
      std::to_string(width) + " " + std::to_string(height) + HFPDColorValueGetScript(color, HFPaint::fill) + pixels;
  auto known = images_.find(key);
  if (known == images_.end()) {
    HSStream stream = StreamFromData(std::move(pixels));
    HavrViewUserInterface::tintIconStream(&color, width, height, &stream);
    const HostStream tinted(stream);
    known = images_.emplace(key, CLayout::createLayeredARGBImageXObject(doc_.getMoxDoc(), width, height, stream)).first;
  }
  return {known->second, width, height};
}

void CPDReport::divide(HSFixed thickness, bool newPageOk) {
  // The lowest top of all columns counts, and it must be found before setColumnWidths clears them.
  // The columns stay ended even if the divider then finds no room.
  for (const HSFixedRect& column : columns_) area_.top = std::min(area_.top, column.top);
  setColumnWidths({});
  const double t = toDouble(std::max(thickness, 0));
  // The line lies two thicknesses below the text and leaves two more beneath it. With a thickness
  // of 1 and the top at 500, it runs at 498 and text goes on at 496.
  if (toDouble(heightOf(area_)) < 4 * t) {
    if (!newPageOk) return;
    nextPage();
  }
  const double left = toDouble(getAdjustedLeft()), y = toDouble(area_.top) - 2 * t;
  layout_->gsave();
  layout_->setStrokeColor(state_.color);
  layout_->setLineWidth(toFixed(t));
  layout_->moveto(left, y);
  // Draws a small jag near the start, one thickness up and one down. Where the indentation is so
  // deep that the left edge is held back, the line stays straight.
  if (getAdjustedLeft() == area_.left)
    for (const auto& [across, up] : {std::pair(5, 0), {6, 1}, {7, -1}, {8, 0}})
      layout_->lineto(left + across * t, y + up * t);
  layout_->lineto(toDouble(area_.right), y);
  layout_->stroke();
  layout_->grestore();
  area_.top = toFixed(y - 2 * t);
}
