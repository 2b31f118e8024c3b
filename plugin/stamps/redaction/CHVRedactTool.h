// The tool that marks for redaction. On text it selects text, elsewhere it draws an area; a double click takes a word,
// a comment or a picture. Shift makes it text in any case, Control an area.
#pragma once

#include "host/api/viewer/Progress.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"

class CHVRedactTool : public CHVAnnotTool {
 public:
  CHVRedactTool();
  ~CHVRedactTool() override;

  HSAtom getToolType() const override { return Redact_K; }
  HSAtom getAnnotSubtypeForTool() override { return Redact_K; }
  bool isStickyDefault() const override { return true; }

  void setActive(bool active, bool persistent) override;
  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override;
  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override;
  bool shouldDeferDoClickToAnnot(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override;
  bool shouldDeferAdjustCursorToAnnot(HVPageView pageView, int32_t x, int32_t y) override;

  // Each is one undoable step.
  static void createRedactionFromRegion(HVDoc document, HSFixedRect rect, int32_t page);  // what of it is on the page
  static void createRedactionFromImage(HVDoc document, int32_t page, const HSFixedPoint& point);  // the one there
  static void createRedactionFromAnnot(HVDoc document, PDAnnot annot);
  void createRedactionFromTextSelect(HVDoc document, PDTextSelect selection) const;  // one mark a page

 private:
  static bool forceTextRedact() { return HavrView::modifierKeys() & kShiftModifier; }
  static bool forceRegionRedact() { return HavrView::modifierKeys() & kControlModifier; }
  static bool marksText(HVPageView pageView, int32_t x, int32_t y);
  void handleTextClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks);
  void handleRegionClick(HVPageView pageView, int32_t x, int32_t y);
  static void handleObjectClick(HVPageView pageView, int32_t x, int32_t y);
};

// An entry of the table "COMMENTS".
void CommentRedactTextSelectArray(HVDoc document, const PDTextSelect* selections, int32_t count,
                                  const HSProgress* progress, HSText progressText, int32_t step, int32_t startCount);
