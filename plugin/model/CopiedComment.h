// What the clipboard holds of a comment: its properties, tied to no document, so that it outlives the one that it came
// from. The host asks for it in two ways: for what is selected in a page view (CMarqelAuthoringHandler), and without
// any view (CPDAllAnnotHandler).
#pragma once

#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/values/CAgg.h"

class CPDAnnot;

class CopiedComment {
 public:
  // Whether the comment can be copied: its kind, its document and its size decide.
  static bool isPossible(const CPDAnnot& comment);
  explicit CopiedComment(const CPDAnnot& comment);

  // A new comment with its middle there, as one step that can be undone. It is in no thread or group, and looks as the
  // original does, however the page is turned. It bears the name of the original's author, and in a review that of the
  // person at the desk. Null when none could be made.
  CPDAnnot* pasteOnto(PDPage page, const CFPPoint& middle) const;

 private:
  CAgg params_;
  int32_t pageRotation_;
};
