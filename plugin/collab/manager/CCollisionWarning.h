// In a review by e-mail nothing keeps a reviewer from changing or deleting another person's comment, but the merge
// would undo it or spread it. This warns who does so: once for each entry of the Edit menu, and not during imports.
#pragma once

#include "plugin/model/CPDAnnotFactoryObserver.h"

class CCollisionWarning : private CPDAnnotFactoryObserver {
 public:
  CCollisionWarning();
  ~CCollisionWarning() override;
  CCollisionWarning(const CCollisionWarning&) = delete;
  CCollisionWarning& operator=(const CCollisionWarning&) = delete;

  void setImporting(bool isImporting) { isImporting_ = isImporting; }

 private:
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) override;
  void beginUndoableBlock(PDDoc document) override { blockDepth_++; }
  void endUndoableBlock(PDDoc document, const CHSText& undoTitle, const CHSText& redoTitle,
                        bool leavesNoRecord) override;

  int blockDepth_ = 0;
  bool isPending_ = false;  // until the outermost block ends
  bool isImporting_ = false;
};
