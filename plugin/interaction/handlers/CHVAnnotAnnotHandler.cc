/*
 * Holds the shared behaviour of comments on a page: whether they may be changed, which flags they
 * show, how a new one gets its properties, and how pop-up notes open and close. Most functions
 * turn the host's annotation into a CPDAnnot first and answer false, null or zero when it is no
 * comment. Changes are written as parameters of that object. Each handler also observes the
 * annotation factory from its construction to its destruction.
 */
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"

#include <algorithm>

#include "host/api/CoreTool.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/model/WithinReach.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/PopupNotes.h"
#include "plugin/viewer/HFHVSelection.h"
#include "resources/strings/comments-on-page.h"

CHVAnnotAnnotHandler::CHVAnnotAnnotHandler() { gCPDAnnotFactory->addOmniObserver(this); }

CHVAnnotAnnotHandler::~CHVAnnotAnnotHandler() {
  // The factory may have gone before the handler, hence the test. Otherwise the handler must be
  // taken off its list, or the factory would keep a pointer to a dead object.
  if (gCPDAnnotFactory) gCPDAnnotFactory->removeOmniObserver(this);
  clearOwnSelectionVisuals();
}

CHVAnnotAnnotHandler* CHVAnnotAnnotHandler::fromSubtype(HSAtom subtype) {
  // The cast gives null both when there is no handler and when the handler found is not of this
  // class.
  return dynamic_cast<CHVAnnotAnnotHandler*>(CHVAnnotHandler::fromSubtype(subtype));
}

CHVAnnotAnnotHandler* CHVAnnotAnnotHandler::fromAnnot(PDAnnot annot) {
  return dynamic_cast<CHVAnnotAnnotHandler*>(CHVAnnotHandler::fromAnnot(annot));
}

bool CHVAnnotAnnotHandler::mayChange(CPDAnnot& annot) {
  // Both must agree: the annotation has to be within reach, and the review rules must allow a
  // modification in the document view that shows it.
  return IsWithinReach(annot.getAnnot()) &&
         gCHVReviewRules->should(HavrView::documentShowing(annot.getDoc()), CPDFilterCategory::kFilterModify, &annot);
}

bool CHVAnnotAnnotHandler::mayReshape(CPDAnnot& annot) {
  return mayChange(annot) && PDModel::hasRoomForDrawing(annot.getAnnot());
}

CPDAnnot* CHVAnnotAnnotHandler::selectionToCPDAnnotVector(HVDoc document, std::vector<CPDAnnot*>& annots) {
  // The caller's vector is replaced in every case, so it holds the selected comments even when the
  // answer is null.
  annots = hvDocSelectionToCPDAnnotVector(document);
  if (annots.empty()) return nullptr;
  std::vector<PDAnnot> members;
  for (const CPDAnnot* annot : annots) members.push_back(annot->getAnnot());
  PDAnnot master;
  // The page of the first selected comment stands for the whole list.
  const bool isGroup =
      CoreTool::masterOfList(annots.front()->getPDPage(), &master, members.data(), int32_t(members.size()));
  return isGroup ? commentOf(master) : nullptr;
}

// --- What a kind of comment can do ---------------------------------------------------------------

uint32_t CHVAnnotAnnotHandler::getFlags(PDAnnot annotation) {
  CPDAnnot* const annot = commentOf(annotation);
  // Zero, without even kAnnotIsComment, is the answer for a comment whose document is not shown in
  // a view.
  if (!annot || !HavrView::documentShowing(annot->getDoc())) return 0;
  uint32_t flags = kAnnotIsComment;
  // Locked contents make a comment not editable here even where mayChange would allow a change.
  if (!mayChange(*annot) || PDModel::annotationFlags(annotation) & kAnnotLockedContents) flags |= kAnnotNotEditable;
  if (supportsReplies()) flags |= kAnnotMayHaveReplies;
  // A host error in this question costs only kAnnotShowsNoPopup; the flags gathered so far are
  // still returned.
  guarded([&] {
    if (annot->suppressPopup() || CoreTool::showsNoPopup(annot->getPDPage(), annotation)) flags |= kAnnotShowsNoPopup;
  });
  return flags;
}

bool CHVAnnotAnnotHandler::wantsTooltip() const { return gCHVPrefMgr->getPref("showMarkupModifiers").toHSBool(); }

HVIconBundle CHVAnnotAnnotHandler::getIconFromAnnot(PDAnnot annotation, IconType type) {
  const CPDAnnot* const annot = commentOf(annotation);
  // The page number is tested first, so that the host is not asked about a comment that is on no
  // page.
  const bool isMaster = annot && annot->getPage() >= 0 && CoreTool::showsGroupIcon(annot->getPDPage(), annotation);
  return getIcon(type, isMaster ? "C_DrawingMarkup_Lg_N.bundle" : nullptr);
}

// --- Changes -------------------------------------------------------------------------------------

void CHVAnnotAnnotHandler::stretchRect(CPDAnnot& annot, const CFPRect& rect) {
  annot.setParam(rect_K, rect, kUserEdit);
}

bool CHVAnnotAnnotHandler::setRect(PDAnnot annotation, const HSFixedRect& rect) {
  CPDAnnot* const annot = commentOf(annotation);
  // Goes through the virtual stretchRect, so a kind that overrides it also decides what happens
  // here.
  if (annot) stretchRect(*annot, CFPRect::fromFixed(rect));
  return annot;
}

bool CHVAnnotAnnotHandler::newProc(PDAnnot annotation, HVPageView pageView) {
  CPDAnnot* const annot = commentOf(annotation);
  if (!annot) return false;
  const HSAtom subtype = annot->getSubtype();
  const bool isIcon = subtype == Text_K || subtype == FileAttachment_K || subtype == Sound_K;
  const uint32_t flags = PDModel::annotationFlags(annotation);
  // Flags are only added, never taken away. A square that already has kAnnotPrint gives the same
  // value and is not written again; a text note also gains kAnnotNoZoom and kAnnotNoRotate, which
  // keep its icon at one size and upright.
  const uint32_t wanted = flags | kAnnotPrint | (isIcon ? kAnnotNoZoom | kAnnotNoRotate : 0);
  if (wanted != flags) PDModel::setAnnotationFlags(annotation, wanted);

  // The defaults come first so that the values below override them. The rectangle is read back
  // from the annotation, which keeps the new comment where it was placed whatever the defaults
  // hold.
  CAgg params = gCPDAnnotFactory->getDefaults(subtype, annot->getIntent());
  params.remove(author_K);  // prepNewAnnotParams knows it
  params[type_K] = subtype;
  params[rect_K] = annot->getParam(rect_K);
  params[creationDate_K] = miTimeGetTime();
  if (const CPDAnnot* parent = commentOf(CoreTool::repliedTo(annot->getPDPage(), annotation))) {
    const CHSText answered = parent->getParamAsText(subject_K);
    // A parent without a subject gives an empty subject, not a template with nothing filled in.
    // For a parent with the subject "Square", that word takes the place of %oldSubj%.
    CHSText subject = answered.isEmpty() ? "" : miGetZString(IDS_REPLY_SUBJECT_TEMPLATE);
    subject.replace("%oldSubj%", answered);
    params[subject_K] = std::move(subject);
  }
  prepNewAnnotParams(HavrView::documentOfPageView(pageView), params);
  annot->setParams(std::move(params), kUserEdit);
  // Called for its effect: asking for the pop-up makes it. The appearance comes last, when the new
  // properties are in place.
  annot->getPopup();
  annot->generateAppearance(true);
  return true;
}

bool CHVAnnotAnnotHandler::deleteAnnot(HVPageView, PDAnnot annotation) {
  CPDAnnot* const annot = commentOf(annotation);
  if (annot) annot->destroy(true);
  // Tells whether the annotation was a comment.
  return annot;
}

// --- Pop-up notes --------------------------------------------------------------------------------

// Looks at a property that only comments with a pop-up have: asking for the pop-up itself would make one.
bool CHVAnnotAnnotHandler::hasPopup(CPDAnnot& annot) { return annot.getParam(popupOpen_K).getType() != CAgg::kVoid; }

bool CHVAnnotAnnotHandler::isNoteShown(HVDoc document, PDAnnot annot) {
  // While the comments list hides the notes, the host's open state says nothing about what can be
  // seen, so the selection decides instead.
  if (!summPaneIsHidingPopups(document)) return HavrViewUserInterface::popupIsOpen(annot);
  return HavrView::selectionType(document) == Annotation_K &&
         std::ranges::count(hvDocSelectionToCPDAnnotVector(document), commentOf(annot));
}

// A group has one pop-up: that of its master.
bool CHVAnnotAnnotHandler::togglePopupOpen(HVPageView pageView, PDAnnot annotation, bool isToType) {
  // From here on annot is the first of the group, so a click on any member acts on the same note.
  // A comment without a pop-up is left alone.
  const CPDAnnot* const member = commentOf(annotation);
  CPDAnnot* const annot = member ? commentOf(CoreTool::firstOfGroup(member->getPDPage(), annotation)) : nullptr;
  if (!annot || !hasPopup(*annot)) return false;
  const HVDoc document = HavrView::documentOfPageView(pageView);
  // Stays in scope to the end of the function, and so spans the changes of focus, selection and
  // open state in both branches.
  const CKeepPDDocFlags keepFlags(annot->getDoc());
  if (summPaneIsHidingPopups(document)) {
    // A request to type always opens. Otherwise a note that is shown closes and one that is not
    // shown opens. popupOpen_K is not touched in this branch, because here closing means clearing
    // the selection.
    const bool opens = isToType || !isNoteShown(document, annot->getAnnot());
    if (opens)
      HFHVFocusNote(document, annot->getAnnot(), annot->getPopup());
    else
      HavrView::clearSelection(document, true);
    return opens;
  }
  const bool opens = isToType || !annot->getParam(popupOpen_K).toHSBool();
  // Written with kNoTrace, unlike the edits above, which use kUserEdit.
  annot->setParam(popupOpen_K, opens, kNoTrace);
  // Closing clears the selection only when the preference ties open pop-ups to it; the fallback is
  // false, and then the comment stays selected.
  if (opens)
    HFHVFocusNote(document, annot->getAnnot(), annot->getPopup());
  else if (HavrView::booleanPreference("HVGeneral", "PopupsOpenIffSelected", false))
    HavrView::clearSelection(document, true);
  return opens;
}
