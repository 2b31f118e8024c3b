// The handler of comments that can show their text on the page, where it is edited in its place: free texts, and lines
// with a caption. A double click and the default action open the text instead of a pop-up note.
#pragma once

#include "plugin/tools/drawing/CHVDrawnAnnotHandler.h"

class CHVEditableAnnotHandler : public CHVDrawnAnnotHandler {
 public:
  void doDoubleClick(CPDAnnot& annot, HVPageView pageView, const HVClickParams& click) override;
  void defaultAction(PDAnnot annot, HVPageView pageView) override;
  bool canPerformOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data) override;
  bool performOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data) override;

  // While the text is edited, the host's edit control stands for the comment.
  bool doRightClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) override;
  bool getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                     MoxObj& selectionAppearance) override;
  void finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect& rect, const HVRect& update) override;

 protected:
  using CHVDrawnAnnotHandler::CHVDrawnAnnotHandler;

  virtual bool showsText(const CPDAnnot& annot) const { return true; }
  // Opens the text with the caret at that device point; for (0, 0) at the end of the text.
  virtual void editText(CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y) = 0;

  CPDAnnot* commentShowingText(PDAnnot annot) const;  // null for any other
};
