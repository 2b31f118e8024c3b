/*
 * Turns clicks into typewritten text and handles that text afterwards. doClick offers the click to
 * a form field first, then to the handling shared with the other text tools, and only then lets
 * beginText make a new comment. The handler half supplies the icon and a tight bounding box, and a
 * free function picks a font family from the keyboard's script. One permission check serves the
 * tool, the handler and the toolbar button.
 */
#include "plugin/tools/freetext/CHVFreeTextCTT.h"

#include "host/api/HSExtra.h"
#include "host/api/viewer/Keyboard.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/viewer/HVRect.h"
#include "resources/strings/text-box-tools.h"

CHSText typewriterFontForKybd() {
  const auto named = [](HSAtom font) { return CAgg(font).toCHSText(); };
  switch (HavrViewUserInterface::keyboardScript()) {
    case kScriptRoman:
      return "Courier";
    case kScriptJapanese:
      return named(MinchoFont_K);
    case kScriptTraditionalChinese:
      return named(MingFont_K);
    case kScriptKorean:
      return named(MyungjoFont_K);
    case kScriptSimplifiedChinese:
      return named(SongFont_K);
    case kScriptArabic:
      return "Amiri";
    case kScriptHebrew:
      return "Ezra SIL";
    case kScriptThai:
      return "Loma";
    default:
      return "Times";
  }
}

CHVFreeTextCTT::CHVFreeTextCTT()
    : CHVFreeTextHandlerBase(kIcon, IDS_ACCESS_LABEL_TYPEWRITER),
      CHVFreeTextToolBase(FreeTextTypewriter_K, kTypewriterCursor) {
  init();
}

bool CHVFreeTextCTT::isPermittedIn(HVDoc document) {
  return HavrViewUserInterface::permitsQuietly(document, kPermAnnotations, kPermCreate) &&
         HavrViewUserInterface::permitsQuietly(document, kPermAnnotations, kPermModify);
}

// --- As a tool -------------------------------------------------------------------------------------------

bool CHVFreeTextCTT::computeEnabled() {
  const HVDoc document = HavrView::activeDocument();
  // Without a document the tool counts as enabled; its toolbar button decides otherwise and stays
  // off.
  return !document || isPermittedIn(document);
}

CHSText CHVFreeTextCTT::getSubject() {
  CHSText subject;
  subject.set(IDS_TYPEWRITER_UINAME);
  return subject;
}

bool CHVFreeTextCTT::doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  if (HavrView::subtypeIsAtPoint(pageView, x, y, Widget_K)) {
    const HVDoc document = HavrView::documentOfPageView(pageView);
    // The switch comes before the form gets the click. If a field takes it, the default tool stays
    // on; if not, the typewriter is set again and the click goes on like one on the bare page.
    HavrView::setToolOfDocument(document, HavrView::defaultTool(), true);
    if (HavrViewUserInterface::commentTakesClick(pageView, Core::atomFromText("HavrForm"), x, y, modifiers, clicks))
      return true;
    // No form field has taken the click. In a viewer that fills in no forms, people write on them with this tool.
    HavrView::setToolOfDocument(document, HavrView::toolOfType(FreeTextTypewriter_K), true);
  }
  return doClickCommonA(pageView, x, y, modifiers, clicks) || beginText(pageView, {x, y});
}

bool CHVFreeTextCTT::beginText(HVPageView pageView, CHVPoint point) {
  if (!isPointOnPage(pageView, point.x, point.y)) return false;
  // These are view coordinates, in which y grows downwards: a click at (100, 200) puts the
  // baseline at (102, 212).
  const CHVPoint baseline(point.x + 2, point.y + 12);  // where the cursor shows it
  CAgg params;
  PDFreeTextCTTSetUpNewParams(HavrView::pageOfPageView(pageView), baseline.toUserSpace(pageView), params);
  // Set after the call above, so that these two replace whatever it put there.
  params[fillColor_K] = HFPDColorValueSet(kColorNone);
  params[width_K] = 0;
  doClickCommonB(pageView, std::move(params), false);
  return true;
}

// --- As a handler ----------------------------------------------------------------------------------------

void CHVFreeTextCTT::editText(CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y) {
  awaken(pageView, annot, false, x, y);
}

HVIconBundle CHVFreeTextCTT::getIconFromAnnot(PDAnnot annot, IconType type) {
  return getIconOfIntent(annot, type, FreeTextTypewriter_K, type == kIcon83x83 ? kTextBoxIcon : kIcon);
}

// The text lies close to what is printed on the form: no room for status marks, and for handles only while they show.
HVRect CHVFreeTextCTT::getAnnotViewBBox(HVPageView pageView, PDAnnot annot) {
  // Starts from CHVAnnotHandler's box and not from that of the free text base class. Negative
  // insets make it larger: a margin of 5 turns left 100 into 95 and right 200 into 205.
  HVRect rect = CHVAnnotHandler::getAnnotViewBBox(pageView, annot);
  const int32_t margin = IsAnnotSelected(pageView, annot) ? HavrView::metric(HavrView::kCommentMarginMetric) : 0;
  HVRectInset(rect, -margin, -margin);
  return rect;
}
