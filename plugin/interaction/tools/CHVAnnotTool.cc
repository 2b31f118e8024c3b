/*
 * Holds what the comment tools share: when they are enabled, which clicks go to existing comments,
 * and how a new comment is made and followed up. newAnnot fills in the page, lets addComment set
 * the kind and create the comment, then opens the pop-up, may give the page back to another tool
 * and selects the comment. That order matters, because selecting depends on whether the tool is
 * still active. Whether a tool stays is stored as a preference under a key made from its type.
 */
#include "plugin/interaction/tools/CHVAnnotTool.h"

#include "host/api/viewer/CommentsOnPage.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/HFHVGenericBoolProc.h"
#include "plugin/ui/comments/DynamicDocAnnot.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/ui/comments/PopupNotes.h"
#include "plugin/viewer/HFHVSelection.h"

namespace {

bool isPreferred(const char* name) { return gCHVPrefMgr->getPref(name).toHSBool(); }

}  // namespace

bool CHVAnnotTool::adjustCursor(HVPageView pageView, int32_t x, int32_t y) {
  // When a comment takes the cursor this answers false, and CHVTool::adjustCursor is not called.
  return !shouldDeferAdjustCursorToAnnot(pageView, x, y) && CHVTool::adjustCursor(pageView, x, y);
}

bool CHVAnnotTool::computeEnabled() {
  const HVDoc document = HavrView::activeDocument();
  // Without a document there is nothing to forbid the tool, so it stays enabled.
  if (!document) return true;
  if (CPDDoc(HavrView::modelDocumentOf(document)).isPermitted(kPermAnnotations, kPermCreate))
    return HFHVGenericBoolProc(HFHVConditions(kInBrowserOnlyForReview));
  // When the document does not permit new comments, the review rules decide whether the tool is
  // offered all the same.
  return gCHVReviewRules->getShowAnnotToolsWhenNoCollab(document);
}

bool CHVAnnotTool::shouldDeferDoClickToAnnot(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers,
                                             int16_t clicks) {
  const HVDoc document = HavrView::activeDocument();
  if (!document || !HavrViewUserInterface::permitsAsking(document, kPermAnnotations, kPermCreate)) return false;
  if (DynamicDocAnnot(pageView)) return true;
  return HavrViewUserInterface::commentTakesClick(pageView, getToolType(), x, y, modifiers, clicks);
}

bool CHVAnnotTool::shouldDeferAdjustCursorToAnnot(HVPageView pageView, int32_t x, int32_t y) {
  return HavrViewUserInterface::commentTakesCursor(pageView, getToolType(), x, y);
}

// --- Making a comment --------------------------------------------------------------------------------------

CPDAnnot* CHVAnnotTool::addComment(HVDoc document, CAgg params, uint32_t trace) {
  // Type and intent replace whatever the caller has put into params, so a tool makes only its own
  // kind. The driver is added only if the tool has one.
  params[type_K] = getAnnotSubtypeForTool();
  params[intent_K] = getAnnotIntentForTool();
  if (getDriver() != kNoAtom) params[exdata_K].toHSAtomMap()[Subtype_K] = getDriver();
  const CHSText subject = getSubject();
  return HVAddCommentWith(document, std::move(params), trace, &subject);
}

CPDAnnot* CHVAnnotTool::newAnnot(HVPageView pageView, CAgg params, uint32_t trace) {
  if (!params.has(page_K)) params[page_K] = HavrView::pageNumberOfPageView(pageView);
  const HVDoc document = HavrView::documentOfPageView(pageView);
  CPDAnnot* const annot = addComment(document, std::move(params), trace);
  // Null means that no comment was made: the tool then stays active and nothing is opened or
  // selected, but the view is still drawn.
  if (annot) {
    maybeOpenPopup(document, annot);
    // Comes before maybeSelect, which does nothing while the tool is active. Outside a click the
    // tool is not changed here.
    if (isInDoClick()) maybePersistThisTool();
    maybeSelect(document, *annot);
  }
  HavrView::drawNow(pageView);  // the comment takes the place of its ghost in one step
  return annot;
}

void CHVAnnotTool::maybeOpenPopup(HVDoc document, CPDAnnot* annot) {
  // A comment that the filter hides does not get its pop-up opened.
  if (!gCPDAnnotFilter->should(CPDFilterCategory::kFilterList, annot)) return;
  if (!isPreferred(getToolType() == Text_K ? "autoOpenNotes" : "autoOpenOther")) return;
  const PDAnnot popup = annot->getPopup();
  if (!PDModel::isAnnotationValid(popup)) return;
  annot->setParam(popupOpen_K, true, kUndoable);
  HFHVFocusNote(document, annot->getAnnot(), popup);
}

// Once the tool has given the page back, the next click and key can move, change or delete the new comment.
void CHVAnnotTool::maybeSelect(HVDoc document, const CPDAnnot& annot) {
  // Opening the pop-up may have put the user into the note; selecting the comment now would take
  // that selection away.
  const bool isTypingInNote = HavrView::selectionType(document) == Annotation_K;
  if (isActive() || isTypingInNote) return;
  const PDAnnot annotation = annot.getAnnot();
  HavrViewUserInterface::selectAnnotations(document, annot.getPage(), &annotation, 1);
}

bool CHVAnnotTool::shouldGrabSelectionText(PDDoc document) const {
  const HSAtom type = getToolType();
  // Markup is asked first, so a type in both classes follows the markup preference alone. A type
  // in neither gives false. A null document skips the check for permission to copy.
  const bool isWanted = CPDAnnotFactory::annotInClass(type, Markup_K)
                            ? isPreferred("copyTextToMarkupAnnot")
                            : CPDAnnotFactory::annotInClass(type, Draw_K) && isPreferred("copyTextToDrawAnnot");
  return isWanted && (!document || CPDDoc(document).isPermitted(kPermDocument, kPermCopy));
}

// --- Staying selected --------------------------------------------------------------------------------------

std::string CHVAnnotTool::stickyKey() const {
  // A tool of type "Typewriter" would have the key "TypewriterSticky".
  return std::string(Core::atomText(getToolType())) + SZ_STICKY_PREF_SUFFIX;
}

bool CHVAnnotTool::isSticky() const {
  return HavrView::booleanPreference(SZ_MARQEL_PREFS, stickyKey().c_str(), isStickyDefault());
}

void CHVAnnotTool::setIsSticky(bool sticky) const {
  HavrViewUserInterface::setBooleanPreference(SZ_MARQEL_PREFS, stickyKey().c_str(), sticky);
}

void CHVAnnotTool::maybePersistThisTool() {
  if (!isActive() || isPersistent()) return;
  HVTool* const previous = HavrView::previousTool();
  const HSAtom type = HavrView::toolType(previous);
  // The previous tool comes back only if it is Hand or Select and still usable. After a switch
  // from one comment tool to another, the default tool is chosen instead.
  const bool returns = (type == Hand_K || type == Select_K) && HavrView::toolIsUsable(previous);
  HavrView::setActiveTool(returns ? previous : HavrView::defaultTool(), true);
}
