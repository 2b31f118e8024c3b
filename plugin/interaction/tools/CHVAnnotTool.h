// The base of the tools that make comments.
//
// It leaves clicks on existing comments to them, completes the properties of a new comment, opens its pop-up when the
// preferences ask for that, and then gives the page back to the tool used before, unless this one is to stay.
//
//   bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override {
//     if (!shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) newAnnot(pageView, params);
//     return true;
//   }
#pragma once

#include <string>

#include "plugin/interaction/tools/CHVTool.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/ui/comments/AnnotConstrain.h"

class CHVAnnotTool : public CHVTool {
 public:
  // The creators collect the points of a new comment: see AnnotCreators.h.
  class AnnotCreator;
  class OneClickAnnotCreator;
  class TwoClickAnnotCreator;
  class MultiClickAnnotCreator;

  static constexpr char SZ_MARQEL_PREFS[] = "Marqel";
  static constexpr char SZ_STICKY_PREF_SUFFIX[] = "Sticky";

  virtual HSAtom getAnnotSubtypeForTool() = 0;
  virtual HSAtom getAnnotIntentForTool() { return getToolType(); }  // of new comments; it decides on their defaults
  virtual CHSText getSubject() { return nullptr; }                  // of new comments; no text: that of the defaults
  virtual ShiftKeyConstraintPolicy getToolShiftKeyConstraintPolicy() { return ShiftConstrainNone; }

  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override;
  bool computeEnabled() override;
  // True when the click is dealt with: a comment under the pointer has got it.
  virtual bool shouldDeferDoClickToAnnot(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks);
  virtual bool shouldDeferAdjustCursorToAnnot(HVPageView pageView, int32_t x, int32_t y);

  // --- Making a comment ---
  // Makes a comment of the tool's kind, with its driver and subject, on the current page unless the properties name
  // another. Then come maybeOpenPopup and, inside a click, maybePersistThisTool. Null when the document forbids it.
  CPDAnnot* newAnnot(HVPageView pageView, CAgg params, uint32_t trace = kUserEdit);
  // The same without page, pop-up and end of the click: for a tool that makes several at once.
  CPDAnnot* addComment(HVDoc document, CAgg params, uint32_t trace = kUserEdit);
  void maybeOpenPopup(HVDoc document, CPDAnnot* annot);
  // A new comment there with that text, for whoever pastes while the tool is chosen. False: it makes none of a text.
  virtual bool pasteText(HVPageView pageView, CHVPoint point, const CAgg& runs) { return false; }
  bool shouldGrabSelectionText(PDDoc document) const;  // the text that a new comment marks becomes its contents

  // --- Staying selected ---
  bool isPersistent() override { return CHVTool::isPersistent() && isSticky(); }
  virtual bool isStickyDefault() const { return false; }
  bool isSticky() const;  // a preference for each tool
  void setIsSticky(bool sticky) const;
  // Gives the page back to "Hand" or "Select". Does nothing when the tool is persistent, or no longer active.
  void maybePersistThisTool();

 private:
  void maybeSelect(HVDoc document, const CPDAnnot& annot);
  std::string stickyKey() const;
};
