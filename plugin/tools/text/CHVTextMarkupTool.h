// The base of the tools that highlight, underline and cross out. Dragged over text, or asked to mark the text that is
// selected, such a tool makes one comment for each page that the text lies on, all in one undoable step.
#pragma once

#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"

class CHVTextMarkupTool : public CHVAnnotTool {
 public:
  CHVTextMarkupTool(const CLazyAtom& toolType, const CLazyAtom& subtype) : toolType_(toolType), subtype_(subtype) {}

  HSAtom getToolType() const override { return toolType_; }
  HSAtom getAnnotSubtypeForTool() override { return subtype_; }
  HSAtom getAnnotIntentForTool() override;  // of a subtype that is not the tool's own: none but that
  bool isStickyDefault() const override { return true; }
  virtual bool shouldDoPopup() const { return false; }  // the new comment's note opens, whatever the preferences say

  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override;
  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override;

  void createFromTextSelect(HVDoc document, PDTextSelect selection);
  void createFromSel();  // of the active document

 private:
  const CLazyAtom& toolType_;
  const CLazyAtom& subtype_;
};
