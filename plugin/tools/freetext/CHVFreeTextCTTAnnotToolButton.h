// The typewriter's button, and beside it in its toolbar the buttons that step the size and the line spacing of the text
// that is being typed. The spacing keeps its proportion to the size.
#pragma once

#include <memory>
#include <vector>

#include "plugin/tools/drawing/CHVDrawingTool.h"
#include "plugin/tools/freetext/CIncrSizeBtns.h"

class CHVFreeTextCTT;

class CHVFreeTextCTTAnnotToolButton : public CHVDrawingToolButton {
 public:
  CHVFreeTextCTTAnnotToolButton(CHVFreeTextCTT& typewriter, ToolButtonType toolbar);
  ~CHVFreeTextCTTAnnotToolButton() override;

  ToolButtonType getToolButtonType() override { return toolbar_; }
  int16_t getLabelTextPriority() override { return 650; }
  bool hasToolProps() override { return false; }
  bool computeEnabled() override;

 private:
  // A number that people raise and lower, with a pair of buttons in every window that shows the toolbar.
  struct Stepper {
    std::vector<double> allowed;
    double value = 0;
    std::vector<std::unique_ptr<CIncrSizeBtns>> controls;

    void take(double wanted);  // when it is allowed
  };
  struct StepFace;

  void addToToolbar(HVToolButton button);
  HVView createStepButtons(HVView parent, Stepper& stepper, const StepFace& face);
  void listen(bool start);

  CPDAnnot* editedComment() const;  // null unless typewritten text is being edited
  void updateToolbar();             // takes the values from that comment
  void showValues(bool mayNarrowSpacing);

  void onFontSizeBtn(double size);
  void onFontLeadingBtn(double spacing);
  double spacingFrom(double least) const;
  double leastSpacing() const;

  CHVFreeTextCTT& typewriter_;
  ToolButtonType toolbar_;
  Stepper size_, spacing_;
  std::vector<HVToolButton> additions_;
};
