// Editing the text of a comment in its row. However an edit ends, what was typed is written, unless the comment died.
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/files/CFileModeScope.h"
#include "plugin/interaction/tools/CHVTool.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/comments/TypedTexts.h"
#include "plugin/ui/framework/views/CHVTextEditView.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "plugin/viewer/HVAlertError.h"

namespace {
constexpr uint32_t kWritingText = 0x1000;  // a mode of the document's file
}

bool CHVAnnotPanelHandler::selectionKeyDown(uint16_t key, int16_t flags) {
  if ((key == 'a' || key == 'A') && flags & kControlModifier) listAllNow();  // the list then selects them
  const Comments& comments = selectionToCPDAnnotVector({.expandHeaders = false});
  if (key != kPanelEditKey || comments.size() != 1) return false;
  editContents(comments.front());
  return true;
}

// Writing another comment's text and selecting both run other people's code, so the row is looked up after each.
void CHVAnnotPanelHandler::editContents(CPDAnnot* annot) {
  const CPDAnnotID comment(annot);
  endEdit(Writing::kNow);
  CHVPanelAnnotItem* row = getPanelItemForAnnot(comment.getCPDAnnot());
  if (!row) return;
  row->setOpen(true);
  selectOnly(*row);
  row = CHVPanelAnnotItem::of(comment.getCPDAnnot());
  if (!row || !row->mayEdit()) return;
  editedRow_ = row;
  row->startEdit();
}

void CHVAnnotPanelHandler::endEdit(Writing writing) {
  const bool hadKeyboard = editedRow_ && editedRow_->editor() && editedRow_->editor()->HasFocus();
  closeEditor(writing == Writing::kNever ? Writing::kNever : Writing::kLater);
  if (hadKeyboard) HavrViewUserInterface::focusPanel(getPanelView());
  if (writing == Writing::kNow) writeTypedTexts();
}

void CHVAnnotPanelHandler::editorLostKeyboard() {
  closeEditor(Writing::kLater);
  writeTypedTexts();
}

void CHVAnnotPanelHandler::closeEditor(Writing writing) {
  CHVPanelAnnotItem* const row = std::exchange(editedRow_, nullptr);
  if (!row) return;
  std::optional<CAgg> undone = row->takeUndoneText(), typed = row->endEdit();
  if (writing == Writing::kNever) return row->refresh();
  keepTypedText(std::move(typed), row->getData());
  keepTypedText(std::move(undone), row->getData(), true);
}

// Writes the typed texts for a save, and for whoever reads the comments now. The edit goes on.
void CHVAnnotPanelHandler::writeTextsSoFar() {
  if (editedRow_ && !editedRow_->isEmptied()) keepTypedText(editedRow_->takeTypedText(), editedRow_->getData());
  writeTypedTexts();
}

void CHVAnnotPanelHandler::keepTypedText(std::optional<CAgg> runs, const CPDAnnot* annot, bool isUndone) {
  if (!runs || annot->isDying()) return;
  typedTexts_.push_back({CPDAnnotID(annot), std::move(*runs), isUndone});
  HavrViewUserInterface::callDeferred(&EditCommitDoIt, this);
}

void CHVAnnotPanelHandler::EditCommitDoIt(void* handler) {
  static_cast<CHVAnnotPanelHandler*>(handler)->writeTypedTexts();
}

void CHVAnnotPanelHandler::writeTypedTexts() {
  std::set<int32_t> failures;
  writeTypedTexts(failures);
  const HVDoc document = getHVDoc();  // this may go while an alert is shown
  for (const int32_t code : failures) HVAlertError(document, code);
}

void CHVAnnotPanelHandler::writeTypedTexts(std::set<int32_t>& failures) {
  const Temporarily writing(isWritingText_, true);
  while (!typedTexts_.empty()) {
    TypedText typed = std::move(typedTexts_.front());
    typedTexts_.pop_front();
    CPDAnnot* const annot = typed.comment.getCPDAnnot();
    if (!annot) continue;
    const Update update(*this);
    changedComments_.add(annot);  // after a failure too, the row shows what the comment holds
    const CFileModeScope mode(PDModel::documentFile(pdDoc_), kWritingText);
    const CAgg::Vector& runs = typed.runs.toVector();
    const bool isDone = guarded([&] {
      if (!typed.isUndone) return WriteTypedText(*annot, runs);
      LeaveToRedo(*annot, [comment = typed.comment, runs] {
        if (CPDAnnot* const annot = comment.getCPDAnnot()) WriteTypedText(*annot, runs);
      });
    });
    if (!isDone) failures.insert(Core::errorCode());
  }
}
