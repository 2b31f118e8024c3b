/*
 * Runs the caller's change on one comment after another within a single undoable block. Up to
 * kMostChangedAtOnce comments go straight through. A longer list runs with a LongWork, which is
 * asked before each comment whether to go on, and a WholeChange, which is kept only when the loop
 * has reached its end.
 */
#include "plugin/model/ChangeComments.h"

#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/WholeChange.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/undo.h"

namespace {

// Answers false when the person has stopped it.
bool changeAll(PDDoc document, const std::vector<PDAnnot>& comments, const std::function<void(CPDAnnot&)>& change,
               const std::function<bool(std::size_t done)>& goesOn) {
  // Lives until the function returns, so every change falls into it, also when the loop stops
  // early.
  const CPDUndoableBlock block =
      comments.size() > 1 ? CPDUndoableBlock(document, IDS_UNDO_ANNOT_BLOCKCHANGE, IDS_REDO_ANNOT_BLOCKCHANGE)
                          : CPDUndoableBlock(document);
  for (std::size_t i = 0; i < comments.size(); ++i) {
    if (!goesOn(i)) return false;
    if (CPDAnnot* const annot = knownComment(comments[i])) change(*annot);
  }
  return true;
}

}  // namespace

void ChangeComments(PDDoc document, const std::vector<PDAnnot>& comments,
                    const std::function<void(CPDAnnot& comment)>& change) {
  if (comments.size() <= kMostChangedAtOnce) {
    changeAll(document, comments, change, [](std::size_t) { return true; });
    return;
  }
  HavrViewUserInterface::LongWork work(HavrView::documentShowing(document), miGetZString(IDS_CHANGE_PROGRESS).c_str());
  WholeChange whole(document);
  const auto goesOn = [&](std::size_t done) { return work.goesOn(int32_t(done), int32_t(comments.size())); };
  // The undoable block has closed inside changeAll before the whole is kept or dropped.
  if (changeAll(document, comments, change, goesOn)) whole.keep();
}
