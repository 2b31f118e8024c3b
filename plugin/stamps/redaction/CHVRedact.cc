/*
 * Keeps an index of the redaction marks of each document, fed by the notices of the annotation
 * factory, and answers from it or from the factory what is marked. A document's comments may be
 * known only in part, so most questions first go through intern, which finishes a running scan or
 * has the document read. The other methods decide how a mark looks and behaves under the pointer
 * and offer the command that applies the marks. One Feature object owns the handler, the tool and
 * the buttons; it exists between CHVRedactInit and CHVRedactTerm, and the two functions at the end
 * do nothing or answer false without it.
 */
#include "plugin/stamps/redaction/CHVRedact.h"

#include <algorithm>
#include <memory>
#include <tuple>

#include "host/api/CoreTool.h"
#include "host/api/viewer/Packages.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/stamps/redaction/CAcquiredPDDocList.h"
#include "plugin/stamps/redaction/CHVRedactTool.h"
#include "plugin/stamps/redaction/CHVRedactToolButtons.h"
#include "plugin/stamps/redaction/CTDMRedactPropsPanel.h"
#include "plugin/stamps/redaction/RedactionRun.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/ui/comments/MQFancyAlert.h"
#include "plugin/ui/properties/CMarqelPropertyHandler.h"
#include "resources/strings/comments-on-page.h"
#include "resources/strings/redaction.h"

namespace {

// The order of the members matters: markButton is built from tool and propsButton from markButton,
// and they are destroyed in reverse.
struct Feature {
  CHVRedact handler;
  CHVRedactTool tool;
  CHVRedactToolButton markButton{tool};
  CHVRedactApplyToolButton applyButton;
  CHVRedactPropsToolButton propsButton{markButton};
  CHVRedactSearchToolButton searchButton;
};
std::unique_ptr<Feature> gFeature;

}  // namespace

CHVRedact::CHVRedact()
    : CHVTextMarkupHandler({Redact_K, IDS_REDACT_UI_NAME, IDS_REDACT_ACCESS_LABEL, "A_RedactionAnnotation_Lg_N.png"}) {
  registerHandler();
  gCPDAnnotFactory->addObserver(this);
}

// Ends the notices that the constructor asked for. The factory must therefore still exist when
// CHVRedactTerm destroys the handler.
CHVRedact::~CHVRedact() { gCPDAnnotFactory->removeObserver(this); }

CHVRedact* CHVRedact::instance() { return gFeature ? &gFeature->handler : nullptr; }

// --- The index -----------------------------------------------------------------------------------

void CHVRedact::didAddAnnot(CPDAnnot* annot) {
  if (annot->getSubtype() != Redact_K) return;
  // A mark announced twice keeps its first number. The counter may then skip one, which does no
  // harm, as only the order of the numbers counts.
  marks_[annot->getDoc()].try_emplace(annot, ++arrivals_);
  HavrView::updateToolbar(HavrView::toolbarNamed("Redaction"));  // a scan may have found it, with nobody at the mouse
}

void CHVRedact::willDie(CPDAnnot* annot) {
  CHVTextMarkupHandler::willDie(annot);
  // Uses find, not the index operator, so that a dying comment of a document without marks leaves
  // no empty entry behind.
  if (const auto marks = marks_.find(annot->getDoc()); marks != marks_.end()) marks->second.erase(annot);
}

// Both go together. If the document stayed in interned_, its emptied index would pass for a
// document without marks.
void CHVRedact::willClearPDDocAnnotCache(PDDoc document) {
  interned_.erase(document);
  marks_.erase(document);
}

// The comments count as known when the scanner has finished, or when the factory has read them and
// no scan is under way.
bool CHVRedact::isInterned(PDDoc document) const {
  return CAnnotScannerFinishedPDDoc(document) ||
         (interned_.contains(document) && !CAnnotScannerScanningPDDoc(document));
}

// A scan in idle time goes on from where it is, so that nothing is read twice.
void CHVRedact::intern(PDDoc document) {
  if (CAnnotScannerScanningPDDoc(document)) CAnnotScannerSyncScanPDDoc(document);
  // Tested after the scan has been brought forward: if that has finished it, the factory need not
  // read the document.
  if (!isInterned(document)) gCPDAnnotFactory->internPDDoc(document);
}

std::vector<CPDAnnot*> CHVRedact::getMarks(PDDoc document) {
  intern(document);
  // Sorted by page and then by arrival, with the page asked for now. Marks that came first on page
  // 3, second on page 0 and third on page 3 are returned as second, first, third. A mark whose
  // page is below 0 is left out but stays in the index.
  std::map<std::pair<int32_t, uint64_t>, CPDAnnot*> inOrder;
  for (const auto& [mark, arrival] : marks_[document])
    if (const int32_t page = mark->getPage(); page >= 0) inOrder[{page, arrival}] = mark;
  std::vector<CPDAnnot*> marks;
  for (const auto& [place, mark] : inOrder) marks.push_back(mark);
  return marks;
}

bool CHVRedact::mHasRedactions(PDDoc document, bool mayIntern) {
  if (mayIntern)
    intern(document);
  else if (!isInterned(document) && !CAnnotScannerScanningPDDoc(document))
    return true;  // nobody knows; of a scan that goes on, what it has found so far counts
  // Marks with a page below 0 do not count here either, so once the comments are known this agrees
  // with whether getMarks returns anything.
  const auto marks = marks_.find(document);
  return marks != marks_.end() &&
         std::ranges::any_of(marks->second, [](const auto& entry) { return entry.first->getPage() >= 0; });
}

bool CHVRedact::mHasRedactions(HVDoc document, bool mayIntern, bool includeEmbedded) {
  if (!document) return false;
  if (!HavrView::isPackage(document)) return mHasRedactions(HavrView::modelDocumentOf(document), mayIntern);
  if (!includeEmbedded) return true;
  CAcquiredPDDocList documents;
  // The filter answers false at the first document with marks. That ends the walk before more
  // files are opened and makes mPushHVDoc false, hence the negation. The documents inside are read
  // whatever mayIntern says.
  return !documents.mPushHVDoc(document, [this](PDDoc each) { return !mHasRedactions(each, true); });
}

FixedQuadVector CHVRedact::getRegions(const CPDAnnot& mark) {
  FixedQuadVector quads = ToQuads(mark.getParam(quads_K));
  // A mark drawn as a region has no quadrilaterals. Its rectangle becomes one, so callers always
  // get at least one region.
  if (quads.empty()) quads.push_back(HFFixedRectToFixedQuad(mark.getParam(rect_K).toFixedRect()));
  return quads;
}

bool CHVRedact::mIsMarked(PDDoc document, int32_t page, const HSFixedQuad& quad) {
  intern(document);
  // Each region is tested by itself: two marks that cover half of the quadrilateral each do not
  // add up to a marked one.
  const auto covers = [&](const HSFixedQuad& region) { return CoreTool::quadCovers(&region, &quad); };
  return std::ranges::any_of(gCPDAnnotFactory->getAnnotVectorForPage(document, page), [&](const CPDAnnot* annot) {
    return annot->getSubtype() == Redact_K && std::ranges::any_of(getRegions(*annot), covers);
  });
}

bool CHVRedact::mIsMarked(PDDoc document, PDTextSelect selection) {
  struct Walk {
    CHVRedact& handler;
    PDDoc document;
    bool isMarked;
  } walk{*this, document, document && selection};
  for (; selection && walk.isMarked; selection = CoreTool::nextTextSelection(selection))
    PDModel::enumerateSelectionQuads(
        selection,
        [](int32_t page, const HSFixedQuad* quad, void* data) {
          Walk& walk = *static_cast<Walk*>(data);
          return walk.isMarked = walk.handler.mIsMarked(walk.document, page, *quad);
        },
        &walk);
  return walk.isMarked;
}

// --- New marks -----------------------------------------------------------------------------------

void CHVRedact::setStandardParams(CAgg& params, int32_t page) {
  const CAgg defaults = gCPDAnnotFactory->getDefaults(Redact_K);
  params[type_K] = HSAtom(Redact_K);
  params[page_K] = page;
  for (const HSAtom key : std::initializer_list<HSAtom>{fillColor_K, overlayText_K, TOVR_OverlayCode_K, textFont_K,
                                                        textSize_K, textColor_K, alignment_K, repeat_K})
    if (defaults.has(key)) params[key] = defaults[key];
}

void CHVRedact::mShowRedactionTips() {
  auto tips = std::make_unique<MQFancyAlertParamsRec>(
      MQFancyAlertParamsRec{.number = 450,
                            .title = IDS_REDACT_TIPS_TITLE,
                            .entries = {{.text = IDS_REDACT_TIPS_PURPOSE},
                                        {.iconName = "A_RedactionTool_Lg_N.png",
                                         .header = IDS_REDACT_TIPS_MARK_HEADER,
                                         .text = IDS_REDACT_TIPS_MARK},
                                        {.iconName = "A_PermApplyRedaction_Lg_N.png",
                                         .header = IDS_REDACT_TIPS_APPLY_HEADER,
                                         .text = IDS_REDACT_TIPS_APPLY},
                                        {.text = IDS_REDACT_TIPS_SAVE}},
                            .hasCheckBox = true,
                            .preferenceKey = "Marqel:RedactionTipsNotify"});
  // The alert comes up after this function has returned, so the record is released from its owner
  // and passed on with the call.
  HavrViewUserInterface::callDeferred(&FrontMQFancyAlertDoItProc, tips.release());
}

// --- Applying ------------------------------------------------------------------------------------

void CHVRedact::ApplyRedactions(HVDoc document, bool interactive) { RedactionRun(*this, document, interactive).run(); }

void CHVRedact::doApplyRedactionsExecute(void*) {
  if (const HVDoc document = HavrView::activeDocument())
    guarded([&] { CommentApplyRedactions(document, true); });  // the run has told the person of its failure
}

bool CHVRedact::doApplyRedactionsEnabled(void*) {
  const HVDoc document = HavrView::activeDocument();
  // Both flags are false, so that showing the menu neither reads comments nor opens embedded
  // files. The command can thus be enabled for a package or an unread document that turns out to
  // have no marks.
  return document && (!instance() || instance()->mHasRedactions(document, false, false)) &&
         HavrViewUserInterface::permitsQuietly(document, kPermPages, kPermModify);
}

// --- On the page ---------------------------------------------------------------------------------

// Marks answer to their own tool, which other comments do not.
bool CHVRedact::adjustCursorEx(PDAnnot annot, HVPageView pageView, const HVAdjustCursorParams& cursor) {
  constexpr int32_t kArrow = 0;
  // For other tools the prefilter has the first word. If it returns no value, the arrow below is
  // used as well.
  if (cursor.toolType != Redact_K)
    if (const std::optional<bool> handled = adjustCursorExPrefilter(annot, pageView, cursor)) return *handled;
  HavrView::setCursor(HavrView::standardCursor(kArrow));
  return true;
}

bool CHVRedact::doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) {
  // Calls the version of CHVTextMarkHandler, whereas the methods around it call
  // CHVTextMarkupHandler; an override in the latter would be passed over.
  return CHVTextMarkHandler::doClickEx(annot, pageView, click);
}

void CHVRedact::cursorEnter(PDAnnot annot, HVPageView pageView) {
  // Set before the base call, so that an appearance asked for during that call already goes by the
  // new state. cursorExit keeps the same order.
  entered_ = annot;
  CHVTextMarkupHandler::cursorEnter(annot, pageView);
}

void CHVRedact::cursorExit(PDAnnot annot, HVPageView pageView) {
  entered_ = {};
  CHVTextMarkupHandler::cursorExit(annot, pageView);
}

// Under the pointer a mark shows how it will look. One that came to lie there by itself is never told that the pointer
// has gone, and would go on looking like a finished redaction.
bool CHVRedact::getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                              MoxObj& selectionAppearance) {
  const bool hasOne = CHVTextMarkupHandler::getAppearance(annot, flags, pageView, appearance, selectionAppearance);
  // Only an appearance that the base class has supplied is exchanged, so hasOne still holds.
  if (CPDAnnot* const mark = commentOf(annot); mark && appearance && annot != entered_) appearance = mark->getFace(N_K);
  return hasOne;
}

void CHVRedact::setUpSelectionVisual(CPDAnnot& annot, Handles&, CHVPageViewSelectionVisual& visual) {
  visual.showQuads(getRegions(annot));
}

HSFixed CHVRedact::getLayerEx(PDAnnot annot, HVPageView) {
  CPDAnnot* const mark = commentOf(annot);
  // This is layer 3.5. Multiplying before dividing keeps the half, which 7 / 2 in integers would
  // lose. A mark that the view filter rejects, or an annotation without a comment, gets -1.
  return mark && gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, mark) ? 7 * kFixedOne / 2 : -kFixedOne;
}

CHSText CHVRedact::getAccessibilityValue(const CPDAnnot& annot) const {
  CHSText value = annot.getParamAsText(overlayText_K);
  // The delimiter is added only after an overlay text, so a mark without one does not begin with a
  // separator.
  if (!value.isEmpty()) value += miGetZString(IDS_ACCESS_DELIMITER);
  return value + CHVTextMarkupHandler::getAccessibilityValue(annot);
}

void CHVRedact::addContextMenuItems(CPDAnnot& annot, bool fromPopup, HVPageView pageView, HVMenu menu) {
  // The command works on the active document, not on the mark whose menu this is.
  HFHVMenuAddMenuItemEx(
      menu, 0, {"Marqel:Apply Redaction", IDS_REDACT_MENU_APPLY, &doApplyRedactionsExecute, &doApplyRedactionsEnabled});
  HFHVMenuAddSeparator(menu, 0);
  CHVTextMarkupHandler::addContextMenuItems(annot, fromPopup, pageView, menu);
}

// --- Start and end -------------------------------------------------------------------------------

void CHVRedactInit() {
  gFeature = std::make_unique<Feature>();
  CMarqelPropertyHandler::setRedactPanelMaker([]() -> CTDMMarqelPropsPanel* { return new CTDMRedactPropsPanel; });
}

void CHVRedactTerm() {
  // The maker goes first, so that no new panel is asked for while the handler and tool are being
  // destroyed. The code sets go last.
  CMarqelPropertyHandler::setRedactPanelMaker(nullptr);
  gFeature.reset();
  CTDMRedactPropsPanel::sCodeSetsTerm();
}

void CommentApplyRedactions(HVDoc document, bool interactive) {
  if (gFeature) gFeature->handler.ApplyRedactions(document, interactive);
}

bool CommentIsTextSelectedRedacted(PDDoc document, PDTextSelect selection) {
  return gFeature && gFeature->handler.mIsMarked(document, selection);
}
