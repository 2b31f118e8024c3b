// The commands of a comment's context menu. A script may delete comments or close the document while the menu is open,
// so each command looks anew at what is selected.
#include <algorithm>

#include "host/api/CoreTool.h"
#include "host/api/viewer/Panels.h"
#include "host/api/viewer/Properties.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/ChangeComments.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/model/StateModels.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/CommentTips.h"
#include "plugin/ui/comments/DefaultsFromComment.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/ui/comments/PopupNotes.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"
#include "plugin/viewer/HFHVSelection.h"
#include "resources/strings/comments-on-page.h"

namespace {

using Annots = std::vector<CPDAnnot*>;

// An empty list is refused, so callers need no test of their own for having nothing to change.
bool mayChangeAll(HVDoc document, const Annots& annots) {
  return !annots.empty() && gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, annots);
}

bool hasOwnNote(CPDAnnot* annot) {
  return !annot->suppressPopup() && CHVAnnotAnnotHandler::hasPopup(*annot) && !annot->isInReplyTo();
}

// Asked for grouping and for ungrouping. It takes at least two comments, all on one page and each
// of a kind that supports groups: with pages 2, 2 and 5 the third differs from the first, and the
// answer is false.
bool canBeGrouped(HVDoc document, const Annots& annots) {
  return annots.size() > 1 && mayChangeAll(document, annots) && std::ranges::all_of(annots, [&](const CPDAnnot* annot) {
           const CHVAnnotAnnotHandler* const handler = CHVAnnotAnnotHandler::fromSubtype(annot->getSubtype());
           return annot->getPage() == annots.front()->getPage() && handler && handler->supportsGrouping();
         });
}

void warnOfGrouping(HVDoc document) {
  constexpr const char* kKey = "Marqel:GroupWarning";
  if (HavrView::dontShowAgain(kKey)) return;
  // The alert only points to this text, so it has to live until showAlert returns.
  const CHSText message = miGetZString(IDS_GROUPING_WARNING);
  HVAlert alert{
      .document = document, .icon = kAlertCaution, .message = message.get(), .checkBoxShown = true, .kind = kAlertOK};
  HavrView::showAlert(&alert);
  if (alert.checkBox) HavrView::setDontShowAgain(kKey, 1);
}

}  // namespace

// --- What the commands work on -------------------------------------------------------------------

Annots CHVAnnotAnnotHandler::contextSelection() const { return hvDocSelectionToCPDAnnotVector(contextDocument()); }

// The one comment that a command acts on: the master if the selection is a group, or the only
// comment selected. Three grouped comments give their master, three loose ones give null.
CPDAnnot* CHVAnnotAnnotHandler::contextTarget() const {
  Annots annots;
  CPDAnnot* const master = selectionToCPDAnnotVector(contextDocument(), annots);
  return master ? master : annots.size() == 1 ? annots.front() : nullptr;
}

// Null without a single target, so callers have to test the answer.
CPDAnnot* CHVAnnotAnnotHandler::contextThreadRoot() const {
  const CPDAnnot* const target = contextTarget();
  if (!target) return nullptr;
  const CSmartPDPage page = target->getPDPage();
  return commentOf(CoreTool::threadOriginal(page, CoreTool::threadRoot(page, target->getAnnot())));
}

// Asks about the document as a whole, while mayChangeAll puts particular comments to the rules.
bool CHVAnnotAnnotHandler::canEditDoc() const {
  return gCHVReviewRules->should(contextDocument(), CPDFilterCategory::kFilterModify);
}

// --- The pop-up note -----------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::openNoteEnabled() const {
  CPDAnnot* const target = contextTarget();
  return target && hasOwnNote(target);
}

void CHVAnnotAnnotHandler::openNoteExecute() {
  // This check also ensures that contextTarget is not null in the next line.
  if (!openNoteEnabled()) return;
  const PDAnnot target = contextTarget()->getAnnot();
  // The call below toggles, so it is made only if the note is not yet in the wanted state. With
  // opensNote_ true and the note already open, a toggle would close it.
  if (isNoteShown(contextDocument(), target) != opensNote_) togglePopupOpen(contextPageView(), target);
}

// In a group, only the master has a note.
bool CHVAnnotAnnotHandler::resetLocationEnabled() const {
  return contextTarget() ? openNoteEnabled() : std::ranges::all_of(contextSelection(), &hasOwnNote);
}

void CHVAnnotAnnotHandler::resetLocationExecute() {
  const Annots annots = contextSelection();
  // front() below needs at least one comment, and the selection may have emptied since the menu
  // opened.
  if (annots.empty()) return;
  const CKeepPDDocFlags keepFlags(annots.front()->getDoc());  // as when a note is dragged
  // However many notes are moved, one undo brings them all back.
  const CPDUndoableBlock oneStep(annots.front()->getDoc());
  for (CPDAnnot* annot : annots) {
    // In a group this passes over the members, so only the master's note moves.
    if (!hasOwnNote(annot)) continue;
    annot->heelPopup();
    if (!gCHVPrefMgr->getPref("sideNotes").toHSBool()) HVMakePopupInView(contextDocument(), annot);
  }
}

// --- Replies -------------------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::replyEnabled() const { return canEditDoc() && contextTarget() && supportsReplies(); }
// replyTo tests for a missing parent itself, so neither command has to.
void CHVAnnotAnnotHandler::replyExecute() { replyTo(contextTarget()); }
void CHVAnnotAnnotHandler::replyToOrigExecute() { replyTo(contextThreadRoot()); }

void CHVAnnotAnnotHandler::replyTo(const CPDAnnot* parent) {
  if (!parent || !replyEnabled()) return;
  const HVDoc document = contextDocument();
  const CSmartPDPage page = parent->getPDPage();
  PDAnnot made;
  {
    // The block closes the undo step as soon as the reply is made, so that opening its note and
    // moving the focus stay outside it.
    const CPDUndoableBlock oneStep(parent->getDoc());
    made = AddReplyAnnot(contextPageView(), page, parent->getAnnot());
  }
  // The reply is looked up through its handle, and there may be none if it was not made or has
  // gone again.
  CPDAnnot* const reply = commentOf(made);
  if (!reply) return;
  // The hook may be unset, and then no row is made active.
  if (gSetActiveItemOfAnnotPanel) gSetActiveItemOfAnnotPanel(document, made);
  if (summPaneIsHidingPopups(document)) return;  // the reply is typed in its row then
  HFHVForceNoteOpen(document, made, reply->getPopup(), false);
  HavrViewUserInterface::focusPopup(reply->getPopup(), page, 0);
}

// --- Deleting ------------------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::deleteEnabled() const { return mayChangeAll(contextDocument(), contextSelection()); }
void CHVAnnotAnnotHandler::deleteExecute() { deleteComments(contextSelection()); }

bool CHVAnnotAnnotHandler::deleteRootEnabled() const {
  const CPDAnnot* const root = contextThreadRoot();
  // Deleting the root takes its whole group along, so each member has to be changeable and not
  // just the root.
  return root && mayChangeAll(contextDocument(), groupMembersOf(*root));
}

void CHVAnnotAnnotHandler::deleteRootExecute() {
  if (const CPDAnnot* root = contextThreadRoot()) deleteComments(groupMembersOf(*root));
}

// Both delete commands end here, and the rights are tested here for both. That is why their
// execute methods do not ask again.
void CHVAnnotAnnotHandler::deleteComments(const Annots& annots) {
  if (!mayChangeAll(contextDocument(), annots)) return;
  // The selection is cleared first, so that it does not refer to comments that are being
  // destroyed. The list is the caller's own copy and keeps its contents.
  HavrView::clearSelection(contextDocument(), true);
  gCPDAnnotFactory->destroy(annots, true);
}

// --- Review states -------------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::actionSelected(HSAtom model, HSAtom state) const {
  const CPDAnnot* const target = contextTarget();
  // Without a target or with an unknown model there is nothing to ask, and the state counts as not
  // set.
  const CHVActionHandler* const states = target ? findStateModel(target->getDoc(), model) : nullptr;
  return states && states->isStateSet(target, state);
}

void CHVAnnotAnnotHandler::actionExecute(HSAtom model, HSAtom state) {
  // This comes before anything is looked up, so nothing fetched below can go stale while the
  // information is shown.
  if (model == Marked_K) showCheckmarkInfo();
  const PDDoc document = HavrView::modelDocumentOf(contextDocument());
  const CHVActionHandler* const states = findStateModel(document, model);
  if (!states || !canEditDoc()) return;
  // Handles are collected and not pointers, since setting the state of one comment may end
  // another. The callback gets a comment found for its handle.
  std::vector<PDAnnot> annotations;
  for (const CPDAnnot* annot : contextSelection())  // a group has one status: that of its master
    if (!CoreTool::showsNoPopup(annot->getPDPage(), annot->getAnnot())) annotations.push_back(annot->getAnnot());
  ChangeComments(document, annotations, [&](CPDAnnot& annot) { states->setState(&annot, state); });
}

// --- Groups --------------------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::groupEnabled() const {
  Annots annots;
  // A master means that the selection is a group already. The first call also fills `annots`, so
  // it has to stay on the left of the && for canBeGrouped to see the comments.
  return !selectionToCPDAnnotVector(contextDocument(), annots) && canBeGrouped(contextDocument(), annots);
}

void CHVAnnotAnnotHandler::groupExecute() {
  if (!groupEnabled()) return;
  // Once grouped, a comment no longer shows a status of its own, so the user is warned if any but
  // the clicked one has a mark to lose.
  const bool hidesSomething = std::ranges::any_of(contextSelection(), [this](const CPDAnnot* annot) {
    const CHVPageViewPageSwitch onItsPage(contextPageView(), annot->getPage());
    return annot != contextComment() && getStatusFlags(annot->getAnnot(), contextPageView(), kAllStatusMarks);
  });
  if (hidesSomething) warnOfGrouping(contextDocument());
  if (!groupEnabled()) return;  // scripts went on meanwhile

  // Fetched only now, because the warning may have let a script change the selection. The check
  // above ensures that it is not empty.
  const Annots annots = contextSelection();
  // The clicked comment leads if it is among the selected ones, else the first. With A, B and C
  // selected, a click on B makes B the master.
  CPDAnnot* const master = std::ranges::count(annots, contextComment()) ? contextComment() : annots.front();
  const CSmartPDPage page = master->getPDPage();
  const CPDUndoableBlock oneStep(master->getDoc(), IDS_UNDO_GROUP, IDS_REDO_GROUP);
  // The master first leaves any group it belongs to, so that it does not lead one group as a
  // member of another.
  CoreTool::leaveGroup(page, master->getAnnot());
  for (CPDAnnot* annot : annots) {
    if (annot == master) continue;
    CoreTool::addToGroup(page, master->getAnnot(), annot->getAnnot());
    annot->setParam(modDate_K, miTimeGetTime(), kUserEdit);
  }
  // The subject names the group as such, and ungroupExecute replaces it again.
  master->setParam(subject_K, miGetZString(IDS_GROUP_UINAME), kUserEdit);
}

bool CHVAnnotAnnotHandler::ungroupEnabled() const {
  Annots annots;
  // The reverse of groupEnabled: here there has to be a master. The order of the two calls matters
  // in the same way.
  return selectionToCPDAnnotVector(contextDocument(), annots) && canBeGrouped(contextDocument(), annots);
}

void CHVAnnotAnnotHandler::ungroupExecute() {
  if (!ungroupEnabled()) return;
  Annots annots;
  // ungroupEnabled has just found a master in the same selection, so this one is not null.
  CPDAnnot* const master = selectionToCPDAnnotVector(contextDocument(), annots);
  const CSmartPDPage page = master->getPDPage();
  const CPDUndoableBlock oneStep(master->getDoc(), IDS_UNDO_UNGROUP, IDS_REDO_UNGROUP);
  // A record with nothing but the type is filled in as for a new comment, and only its subject is
  // used. It takes the place of the group's name on the master.
  CAgg asIfNew = CAgg::HSAtomMap{{type_K, master->getSubtype()}};
  prepNewAnnotParams(contextDocument(), asIfNew);
  master->setParam(subject_K, asIfNew[subject_K].toEStr(), kUserEdit);
  for (CPDAnnot* annot : annots) {
    // Membership is recorded in the members, which refer to the master. Once they have left, the
    // master is an ordinary comment again and needs no call of its own.
    if (annot == master) continue;
    CoreTool::leaveGroup(page, annot->getAnnot());
    annot->setParam(modDate_K, miTimeGetTime(), kUserEdit);
  }
}

// --- The list, defaults, properties --------------------------------------------------------------

void CHVAnnotAnnotHandler::showCommentPanelExecute() {
  const HVDoc document = contextDocument();
  if (!document) return;
  if (HavrViewUserInterface::panelIsShown(document, AnnotManager_K))
    HavrViewUserInterface::hidePanel(document, AnnotManager_K);
  else
    HavrViewUserInterface::showPanel(document, AnnotManager_K);
}

bool CHVAnnotAnnotHandler::makeDefaultsVisible() const {
  // The command is visible for any number of selected comments, but makeDefaultsEnabled allows it
  // for exactly one.
  return HavrView::selectionType(contextDocument()) == Authoring_K || !contextSelection().empty();
}

bool CHVAnnotAnnotHandler::makeDefaultsEnabled() const { return countSelectedAnnots(contextDocument()) == 1; }

void CHVAnnotAnnotHandler::makeDefaultsExecute() {
  // The count of one ensures that front() exists, and the temporary list lives until the call is
  // over.
  if (makeDefaultsEnabled()) makeDefaultsFrom(*contextSelection().front());
}

bool CHVAnnotAnnotHandler::propertiesEnabled() const { return !contextSelection().empty(); }

void CHVAnnotAnnotHandler::propertiesExecute() {
  const HVDoc document = contextDocument();
  if (!propertiesEnabled()) return;
  // This has to come before the properties are shown. For several loose comments contextTarget
  // gives null here, for a group its master.
  if (HavrView::selectionType(document) == Annotation_K) updateSelect(0, document, contextTarget(), 1);
  HavrView::showSelectionProperties(document);
}
