// A change of many steps that comes whole or not at all.
//
//   WholeChange change(document);
//   ... CPDUndoableBlock, new comments, long work that raises when it is stopped ...
//   change.keep();
//
// What is not kept is taken back when the object goes, and leaves no trace in the Edit menu. Only documents on screen
// have a history that can do so.
#pragma once

#include <utility>

#include "host/api/HavrView.h"
#include "host/api/viewer/QuietChanges.h"

class WholeChange {
 public:
  explicit WholeChange(PDDoc document)
      : document_(HavrView::documentShowing(document) ? document : PDDoc()),
        before_(document_ ? PDModel::changesSoFar(document_) : PDChangesSoFar()) {
    if (document_) HavrView::beginUndoRun(document_);
  }
  ~WholeChange() {
    if (!document_) return;
    HavrView::endUndoRun(document_, 0);
    HavrView::undoRun(document_);
    PDModel::forgetChangesSince(document_, before_);
  }
  WholeChange(const WholeChange&) = delete;
  WholeChange& operator=(const WholeChange&) = delete;

  void keep() {
    if (!document_) return;
    // Other windows may have worked meanwhile, and then the changes no longer count as those of the step that is
    // recorded now.
    PDModel::forgetChangesSince(document_, before_);
    HavrView::endUndoRun(std::exchange(document_, {}), 1);
  }

 private:
  PDDoc document_;
  const PDChangesSoFar before_;
};
