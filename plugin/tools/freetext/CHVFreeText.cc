/*
 * Makes and edits plain text boxes, and owns the tools, toolbar buttons and handler for the three
 * forms of free text. A click that no existing annotation takes goes to creator_, which calls back
 * with a point or a rectangle; a new box is made in createAnnotFromRect either way. The whole set
 * lives in gTools from CHVFreeTextInit to CHVFreeTextTerm. Its objects hold pointers and
 * references to one another, so they are built in place and must not be moved.
 */
#include "plugin/tools/freetext/CHVFreeText.h"

#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/tools/AnnotCreators.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "plugin/tools/freetext/CHVAnnotHandlerMX.h"
#include "plugin/tools/freetext/CHVFreeTextCTT.h"
#include "plugin/tools/freetext/CHVFreeTextCTTAnnotToolButton.h"
#include "plugin/tools/freetext/CHVFreeTextCallout.h"
#include "resources/strings/text-box-tools.h"

namespace {

class CHVFreeText : public CHVFreeTextHandlerBase, public CHVFreeTextToolBase {
 public:
  CHVFreeText() : CHVFreeTextHandlerBase(kTextBoxIcon, IDS_ACCESS_LABEL_FREETEXT), CHVFreeTextToolBase(FreeText_K) {
    init();
  }

  // An existing annotation gets the click first, and a click beside the page only closes the open
  // edit. The point is turned into page space before creator_ runs, as its callbacks work in that
  // space.
  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override {
    if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
    if (!isPointOnPage(pageView, x, y)) {
      finishEdit();
      return false;
    }
    creator_.run(pageView, CHVPoint(x, y).toUserSpace(pageView, 0));
    maybePersistThisTool();
    return true;
  }

 private:
  void editText(CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y) override {
    awaken(pageView, annot, true, x, y);
  }

  bool beginText(HVPageView pageView, CHVPoint point) override {
    createAnnotFromPoint(pageView, point.toUserSpace(pageView, 0));
    return true;
  }

  // The line height of the default font plus four border widths: a line height of 14 and a border
  // of 2 give 22.
  static double heightOfOneLine(PDPage page) {
    const CAgg defaults = gCPDAnnotFactory->getDefaults(FreeText_K, FreeText_K);
    return toDouble(PDFreeTextGetDefaultFontMetrics(PDModel::pageDocument(page), defaults).lineHeight) +
           4 * defaults[width_K].todouble();
  }

  // Only the width matters: the box grows downwards by itself, but never gets wider.
  static bool isWideEnough(PDPage page, const CFPRect& box) {
    // The box is in unrotated page space, so on a page turned by 90 or 270 degrees its height is
    // the width as one reads. With a line of 18, a box 40 wide and 10 high passes on an upright
    // page and fails on one turned by 90.
    return (PDModel::pageRotation(page) % 180 == 0 ? box.width() : box.height()) >= heightOfOneLine(page);
  }

  // Text that is already at the point is opened in preference to making a new box. openTextAt
  // wants view coordinates, so the page point is converted back for it.
  void clicked(HVPageView pageView, const CFPPoint& point) {
    const CHVPoint click(pageView, point);
    if (!openTextAt(pageView, click.x, click.y)) createAnnotFromPoint(pageView, point);
  }

  // The new box has room for one line. The point is its top left corner as one reads.
  void createAnnotFromPoint(HVPageView pageView, const CFPPoint& point) {
    constexpr double kWidth = 108;
    const PDPage page = HavrView::pageOfPageView(pageView);
    // Laid out with its top left corner at the origin, so that the turn leaves that corner in
    // place and the offset brings it to the point. With a line of 18, the point (100, 700) on an
    // upright page gives left 100, right 208, top 700 and bottom 682.
    CFPRect box{.bottom = -heightOfOneLine(page), .left = 0, .right = kWidth, .top = 0};
    createAnnotFromRect(pageView, box.rotate(PDModel::pageRotation(page)).offset(point.h, point.v));
  }

  void createAnnotFromRect(HVPageView pageView, const CFPRect& box) {
    CAgg params;
    PDFreeTextPlainSetUpNewParams(HavrView::pageOfPageView(pageView), params, box);
    doClickCommonB(pageView, std::move(params), true);
  }

  OneClickAnnotCreator creator_{
      {.createAtPoint = std::bind_front(&CHVFreeText::clicked, this),
       .createInRect = std::bind_front(&CHVFreeText::createAnnotFromRect, this),
       .layOutGhost = [](PDPage page, const CFPRect& box,
                         CLayout& layout) { PDFreeTextPlainDoLayoutForTextBox(layout, page, box); },
       .isLargeEnough = &CHVFreeText::isWideEnough}};
};

// The button shows the colour that new boxes are filled with.
class CHVFreeTextAnnotToolButton : public CHVDrawingToolButton {
 public:
  explicit CHVFreeTextAnnotToolButton(CHVAnnotTool& tool)
      : CHVDrawingToolButton({.help = IDS_FREETEXT_TOOL,
                              .label = IDS_FREETEXT_SHOW_LABEL_TEXT,
                              .iconName = kTextBoxIcon,
                              .smallIconName = "A_TextBoxDyn_Sm_N.bundle",
                              .isAdvanced = false}) {
    init(&tool, true);
  }

  std::optional<PDColorValue> getToolButtonColor() override {
    const CAgg defaults = gCPDAnnotFactory->getDefaults(FreeText_K);
    const PDColorValue fill = defaults[fillColor_K].toPDColorValueRec();
    // No colour is given both when the defaults hold no fill and when they hold the explicit none.
    return defaults.has(fillColor_K) && fill.space != kColorNone ? std::optional(fill) : std::nullopt;
  }
};

// The tools stand in the order in which they start. The buttons stand in the toolbars in that order.
struct FreeTextTools {
  CHVToolWithButton<CHVFreeTextCallout> callout{{.help = IDS_FREETEXT_CALLOUT_TOOL,
                                                 .label = IDS_CALLOUT_SHOW_LABEL_TEXT,
                                                 .iconName = CHVFreeTextCallout::kIcon,
                                                 .smallIconName = "A_CalloutDyn_Sm_N.bundle",
                                                 .isAdvanced = false}};
  CHVFreeText textBox;
  CHVFreeTextAnnotToolButton textBoxButton{textBox};
  CHVFreeTextCTT typewriter;
  CHVFreeTextCTTAnnotToolButton typewriterButton{typewriter, CHVAnnotToolButton::kTypewriter};
  CHVFreeTextCTTAnnotToolButton typewriterButtonMDCE{typewriter, CHVAnnotToolButton::kTypewriterMDCE};
  // Declared last, so it is destroyed first, while the tools that it points to still exist.
  CHVAnnotHandlerMX handler{
      FreeText_K,
      IDS_FREETEXT_UINAME,
      kTextBoxIcon,
      {{FreeText_K, &textBox}, {FreeTextCallout_K, &callout.tool}, {FreeTextTypewriter_K, &typewriter}}};
};

std::optional<FreeTextTools> gTools;

}  // namespace

void CHVFreeTextInit() { gTools.emplace(); }

// Does nothing if the tools are not running. The edits are finished while the whole set still
// stands, because the typewriter's buttons follow the selection changes that the end of an edit
// brings.
void CHVFreeTextTerm() {
  if (!gTools) return;
  gTools->callout.tool.finishEdit();
  gTools->textBox.finishEdit();
  gTools->typewriter.finishEdit();
  gTools.reset();
}
