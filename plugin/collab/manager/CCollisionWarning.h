// In a review by e-mail nothing keeps a reviewer from changing or deleting another person's comment, but the merge
// would undo it or spread it. This warns who does so: once for each entry of the Edit menu, and not during imports.
#pragma once

#include <map>
#include <set>

#include "plugin/model/CPDAnnotFactoryObserver.h"

class CCollisionWarning : private CPDAnnotFactoryObserver {
 public:
  CCollisionWarning();
  ~CCollisionWarning() override;
  CCollisionWarning(const CCollisionWarning&) = delete;
  CCollisionWarning& operator=(const CCollisionWarning&) = delete;

  void importBegins(PDDoc document) { importing_.insert(document); }
  void importEnds(PDDoc document) { importing_.erase(document); }

 private:
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) override;
  void beginUndoableBlock(PDDoc document) override { blocks_[document].depth++; }
  void endUndoableBlock(PDDoc document, const CHSText& undoTitle, const CHSText& redoTitle,
                        bool leavesNoRecord) override;

  // Each document has blocks of its own: people work in the others while a long import goes on.
  struct Blocks {
    int depth = 0;
    bool isPending = false;  // until the outermost block ends
  };
  std::map<PDDoc, Blocks> blocks_;
  std::set<PDDoc> importing_;
};
