/*
 * Draws a pop-up note as an appearance stream: a coloured header with title, subject and date, a
 * white body with the rich text, and a corner mark when there is more to read. Fields missing from
 * the pop-up are taken from its parent comment. The constructor measures the font and divides the
 * rectangle, and make relies on that geometry: header first, then body, then the mark on top of
 * the body.
 */
#include "plugin/reports/printing/PopupAppearance.h"

#include <cmath>

#include "host/api/Core.h"
#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/api/PDSysFont.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/CLRichText.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/ui/comments/RichTextPrepForFlow.h"

namespace {

constexpr uint8_t kPopupOpacityPreference = 133;
constexpr PDColorValue kBlack{kColorGray}, kWhite{kColorGray, {kFixedOne}};

// The entry of the pop-up itself, else that of its comment.
MoxObj entryOf(PDAnnot popup, HSAtom key, MoxType type) {
  // An entry of the wrong type counts as missing, so the search goes on to the parent; with no
  // parent the result is a null object.
  for (const PDAnnot each : {popup, ParentOfPopup(popup)})
    if (const MoxObj value = each ? Mox::entryValue(PDModel::annotationObject(each), key) : MoxObj();
        Mox::objectType(value) == type)
      return value;
  return {};
}

CHSText fieldOf(PDAnnot popup, HSAtom key) { return CHSText(entryOf(popup, key, kMoxString)); }

CHSText dateOf(PDAnnot popup) {
  const CHSText stored = fieldOf(popup, M_K);
  HSTimeRec time;
  // A date that cannot be parsed is shown as it is stored.
  return miTimeStringToTimeRec(stored.utf8(), time) ? HSTextFromTimeRec(time, HSTimeForm::localDisplay) : stored;
}

PDColorValue colorOf(PDAnnot popup) {
  const PDColorValue color = HFPDColorValueFromMoxObj(entryOf(popup, C_K, kMoxArray)).value_or(kWhite);
  // A missing colour and kColorNone both end as white, which gives the header black text.
  return color.space == kColorNone ? kWhite : color;
}

bool isDark(PDColorValue color) {
  HFPDColorValueConvert(color, kColorRGB);
  // This is the sum of the squared components, from 0 for black to 3 for white. Yellow (1, 1, 0)
  // gives 2 and gets black text, blue (0, 0, 1) gives 1 and gets white.
  return std::pow(std::hypot(toDouble(color.value[0]), toDouble(color.value[1]), toDouble(color.value[2])), 2) < 1.5;
}

bool hasReply(PDAnnot popup) {
  bool has = false;
  guarded([&] {
    const PDAnnot comment = ParentOfPopup(popup);
    const CSmartPDPage page(CPDDoc(popup), PDModel::annotationPageNumber(popup));
    for (int32_t i = 0; !has && i < CoreTool::replyCount(page, comment); ++i) {
      const MoxObj relation =
          Mox::entryValue(PDModel::annotationObject(CoreTool::replyAtIndex(page, comment, i)), RT_K);
      // A relation other than the name Group, or none at all, makes it a reply; members of a group
      // do not count.
      has = Mox::objectType(relation) != kMoxName || Mox::nameValue(relation) != Group_K;
    }
  });
  return has;
}

HSFixed opacityOfNotes() {
  if (gCHVPrefMgr->getPref("printNotesOpaque").toHSBool()) return kFixedOne;
  return toFixed(std::clamp(CHVPrefMgr::getPref(kPopupOpacityPreference).todouble(), 0.0, 1.0));
}

class PopupDrawing {
 public:
  explicit PopupDrawing(PDAnnot popup) : popup_(popup), subject_(fieldOf(popup, Subj_K)) {
    PDModel::annotationRect(popup, &rect_);
    int32_t points = 0;
    int8_t style = 0;
    HavrTextServices::noteFont("NoteTitle", fieldOf(popup, T_K).getBestEncoding(), family_.get(), &points, &style);
    font_ = {.font = family_.get(),
             .bold = bool(style & kBoldStyle),
             .italic = bool(style & kItalicStyle),
             .size = toFixed(points),
             .isLabel = true};
    HavrTextServices::fontMetrics(font_.font, font_.bold, font_.italic, font_.size, &metrics_);
    // For an ascent of 12 and a line height of 14 the header is 12 * 11 / 6 = 22 high, or 36 with
    // a subject.
    const HSFixed header = metrics_.ascent * 11 / 6 + (subject_.isEmpty() ? 0 : metrics_.lineHeight);
    border_ = std::max(HFFixedDifference(rect_.top, header), rect_.bottom);
    // Half the width is the limit, so the edges meet instead of crossing: at a width of 10 and an
    // ascent of 12 the inset is 5 and no room is left for text.
    const HSFixed inset = std::min(metrics_.ascent, HFFixedDifference(rect_.right, rect_.left) / 2);
    left_ = rect_.left + inset;
    right_ = rect_.right - inset;
  }

  MoxObj make(MoxDoc document) {
    const HSFixed opacity = opacityOfNotes();
    layout_.initComplexLayout(document);
    layout_.setOpacities(opacity, opacity);
    drawHeader();
    // Called on its own line because the body has to be painted even when a reply already calls
    // for the mark.
    const bool fits = drawBody();
    if (!fits || hasReply(popup_)) drawMoreMark();
    layout_.setBBox(rect_);
    if (opacity != kFixedOne) layout_.makeTransparencyGroup(false, false);
    return layout_.createStream(document);
  }

 private:
  void paintBox(HSFixed bottom, HSFixed top, const PDColorValue& color) {
    layout_.setFillColor(color);
    layout_.rect(HFFixedRectSet(rect_.left, bottom, rect_.right, top));
    layout_.fillStroke();
  }

  HSFixed widthOf(const CHSText& text) {
    HSFixed width = 0, height = 0;
    layout_.measureComplexText(text.get(), font_, width, height);
    return width;
  }

  void drawHeader() {
    const PDColorValue color = colorOf(popup_);
    paintBox(border_, rect_.top, color);
    font_.color = isDark(color) ? kWhite : kBlack;
    const CHSText title = fieldOf(popup_, T_K), date = dateOf(popup_);
    const HSFixed top = HFFixedDifference(rect_.top, metrics_.descent);
    const auto drawLine = [&](const CHSText& text, HSFixed left, HSFixed lineTop) {
      if (!text.isEmpty() && lineTop > border_)
        layout_.flowComplexText(text.get(), font_, HFFixedRectSet(left, border_, right_, lineTop), true);
    };
    // The clip holds a long title inside the header; restoring the state ends it before the body
    // is drawn.
    layout_.gsave();
    layout_.rect(HFFixedRectSet(left_, border_, right_, rect_.top));
    layout_.clip();
    layout_.newPath();
    drawLine(title, left_, top);
    drawLine(subject_, left_, HFFixedDifference(top, metrics_.lineHeight));
    // The date appears only if a gap of more than four ascents remains. Room of 300, a title of
    // 150 and a date of 80 leave 70; with an ascent of 12 that is above 48, so it is drawn. A
    // title of 180 leaves 40 and the date is dropped. The 64-bit start keeps the subtraction from
    // overflowing.
    if (int64_t{right_} - left_ - widthOf(title) - widthOf(date) > 4 * metrics_.ascent)
      drawLine(date, right_ - widthOf(date), top);
    layout_.grestore();
  }

  // Answers false when text is left over.
  bool drawBody() {
    paintBox(rect_.bottom, border_, kWhite);
    const HSCabinetOwner contents(CoreTool::popupContents(popup_));
    CAgg runs = contents ? HSCab2CAgg(contents.get()) : CAgg(CAgg::Vector());
    // Tested before the width: an empty note fits however narrow it is, while text without room
    // counts as left over and gets the mark.
    if (runs.toVector().empty()) return true;
    if (left_ >= right_) return false;
    RichTextPrepForFlow(runs.toVector(), Core::atomFromText("DefaultNoteText"), 1, nullptr);
    CLRichText text(layout_, runs, {.size = font_.size});
    bool overflows = false;
    const HSFixed top = std::max(HFFixedDifference(border_, metrics_.descent), rect_.bottom);
    layout_.flowComplexRichText(text, HFFixedRectSet(left_, rect_.bottom, right_, top), 1, overflows);
    return !overflows;
  }

  // The mark is a dog's ear.
  void drawMoreMark() {
    constexpr HSFixed kSide = 16 * kFixedOne;
    const HSFixedRect mark = HFFixedRectSet(std::max(HFFixedDifference(rect_.right, kSide), rect_.left), rect_.bottom,
                                            rect_.right, std::min(HFFixedSum(rect_.bottom, kSide), rect_.top));
    layout_.setFillColor(kBlack);
    layout_.rect(mark);
    layout_.fillStroke();
    // White covers the upper left half of the black square, so the lower right triangle remains as
    // the mark.
    layout_.setFillColor(kWhite);
    layout_.moveto(mark.left, mark.bottom);
    layout_.lineto(mark.right, mark.top);
    layout_.lineto(mark.left, mark.top);
    layout_.closePathFillStroke();
  }

  const PDAnnot popup_;
  const CHSText subject_;
  CHSText family_;
  ATSTextAttributesRec font_;
  ATSFontMetricsInfo metrics_;
  HSFixedRect rect_;
  HSFixed border_ = 0;            // between header and body
  HSFixed left_ = 0, right_ = 0;  // of the texts
  CLayout layout_;
};

}  // namespace

PDAnnot ParentOfPopup(PDAnnot popup) {
  const MoxObj parent = Mox::entryValue(PDModel::annotationObject(popup), Parent_K);
  return Mox::objectType(parent) == kMoxDictionary ? PDModel::annotationFromObject(parent) : PDAnnot();
}

MoxObj MakePopupAppearance(PDAnnot popup) {
  const CPDDoc document(popup);
  const CKeepPDDocFlags unchanged(document.getMoxDoc());
  return PopupDrawing(popup).make(document.getMoxDoc());
}
