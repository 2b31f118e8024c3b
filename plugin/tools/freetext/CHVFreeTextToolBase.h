// What text box, callout and typewriter share, as tools and as handlers: each object is both.
#pragma once

#include "plugin/platform/unix/Cursors.h"
#include "plugin/tools/drawing/CAnnotTextEditMgr.h"
#include "plugin/tools/drawing/CHVDrawingTool.h"
#include "plugin/tools/drawing/CHVEditableAnnotHandler.h"
#include "resources/StrIDS.h"

inline constexpr char kTextBoxIcon[] = "A_TextBoxDyn_Lg_N.bundle";

class CHVFreeTextToolBase : public CHVDrawingTool, public CHVTextEditingTool {
 public:
  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override;
  void deactivate() override { finishEdit(); }
  bool pasteText(HVPageView pageView, CHVPoint point, const CAgg& runs) override;  // the typing goes on behind it

  // Opens the text of a free text of any form for editing, unless it may not be changed. With `fixedWidth` its lines
  // break at the side of its box; without, the box follows the text. (0, 0) puts the caret at the end.
  void awaken(HVPageView pageView, CPDAnnot& annot, bool fixedWidth, int32_t x, int32_t y) {
    openText(pageView, annot, fixedWidth, false, x, y);
  }

 protected:
  explicit CHVFreeTextToolBase(HSAtom toolType, MDCursor cursor = kTextMarqueeCursor)
      : CHVDrawingTool(toolType, FreeText_K), cursor_(cursor) {}

  // True when the click is used up: by a comment, by opening the free text under it, or by ending an edit. False: the
  // tool makes a new comment there.
  bool doClickCommonA(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks);
  // Whoever clicks a free text with such a tool goes on writing in it. False when there is none that may be changed.
  bool openTextAt(HVPageView pageView, int32_t x, int32_t y);
  // Makes an empty comment there, and opens it for typing. False: the tool needs more than one point for that.
  virtual bool beginText(HVPageView pageView, CHVPoint point) { return false; }
  // Makes the comment, and opens it for typing.
  void doClickCommonB(HVPageView pageView, CAgg params, bool fixedWidth);

 private:
  void openText(HVPageView pageView, CPDAnnot& annot, bool fixedWidth, bool isNew, int32_t x, int32_t y);

  MDCursor cursor_;
};

class CHVFreeTextHandlerBase : public CHVEditableAnnotHandler {
 public:
  bool wantsTooltip() const override { return false; }
  bool supportsReplies() const override { return false; }
  CHSText getAccessibilityValue(const CPDAnnot& annot) const override;
  CHSText getAccessibilityDefaultAction(const CPDAnnot& annot) const override { return {}; }

  bool getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                     MoxObj& selectionAppearance) override;
  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override {
    setUpSelectionVisualBasedOnRect(annot, true, true, visual, handles);
  }
  void stretchRect(CPDAnnot& annot, const CFPRect& rect) override;

 protected:
  CHVFreeTextHandlerBase(const char* iconName, StrIDS accessibilityLabel);
};
