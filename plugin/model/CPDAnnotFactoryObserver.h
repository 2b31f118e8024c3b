// Hears of comments that come, of steps that can be undone, of defaults and of imports and pastes. For
// the changes and the end of comments see CPDAnnotObserver.
#pragma once

#include "host/api/HostTypes.h"

class CAgg;
class CEStr;
class CHSText;
class CPDAnnot;

class CPDAnnotFactoryObserver {
 public:
  enum UndoType { kChanged = 0, kDeleted = 1, kCreated = 2 };

  virtual ~CPDAnnotFactoryObserver() = default;

  virtual void willInternPDDoc(PDDoc document) {}
  virtual void didInternPDDoc(PDDoc document) {}
  virtual void willInternPage(PDDoc document, int32_t page) {}
  virtual void didInternPage(PDDoc document, int32_t page) {}
  virtual void didInternAnnot(CPDAnnot* annot) {}  // a comment of the file got its handle
  virtual void didAddAnnot(CPDAnnot* annot) {}     // a new comment, or a deleted one that came back

  // Called before and after the handles of a closing document end.
  virtual void willClearPDDocAnnotCache(PDDoc document) {}
  virtual void didClearPDDocAnnotCache(PDDoc document) {}

  // Called before a change or deletion is carried out, and after a creation. `params` has what a change writes, and is
  // null else. `previous` has the former properties when the host made the change already; else null, and the comment
  // still has them.
  virtual void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) {}
  // All steps in between are one entry of the Edit menu. Blocks nest. `leavesNoRecord`: its deletions are
  // not undoable.
  virtual void beginUndoableBlock(PDDoc document) {}
  virtual void endUndoableBlock(PDDoc document, const CHSText& undoTitle, const CHSText& redoTitle,
                                bool leavesNoRecord) {}

  // Without subtype (kNoAtom), `values` is the whole tree of defaults.
  virtual void didSetDefaults(HSAtom subtype, HSAtom intent, const CAgg& values) {}

  virtual void willImportAnnot(PDDoc document, PDPage page, const CEStr& name) {}
  virtual void willPaste(PDDoc document, CAgg& params) {}  // may adjust what is about to be created
};
