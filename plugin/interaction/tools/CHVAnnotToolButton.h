// The button that selects a commenting tool, and the toolbars in which such buttons stand.
//
// It is marked while its tool is active and enabled where comments may be made, shows the colour of the tool's next
// comment, and offers the tool's default properties on a right click.
#pragma once

#include "plugin/interaction/tools/CHVToolButton.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"

class CHVAnnotTool;

class CHVAnnotToolButton : public CHVToolButton, private CPDAnnotFactoryObserver {
 public:
  // The toolbar in which a button stands.
  enum ToolButtonType : int32_t {
    kBasicCommenting = 0,
    kAdvCommenting = 1,
    kApproval = 2,
    kTypewriter = 3,
    kTypewriterMDCE = 4,  // the two with MDCE stand in the message bar of a document
    kRedaction = 5,
    kEBRMDCE = 6,
    kCommenting = 7,
  };

  CHVAnnotToolButton();
  ~CHVAnnotToolButton() override;

  // Puts the button at the end of its toolbar or flyout. The tool may be null; for `usual` see CHVToolButton.
  void init(CHVAnnotTool* tool, bool usual);
  CHVAnnotTool* getTool() const { return tool_; }

  // The group of tools that it belongs to, or None_K. The first of a group stands in the toolbar and opens the others.
  virtual HSAtom getFlyout() = 0;
  virtual ToolButtonType getToolButtonType() { return kBasicCommenting; }
  virtual bool isAdvancedToolButton() { return false; }
  virtual bool hasToolProps();           // false: the tool has no default properties to show
  virtual const char* getToolBarName();  // that of the type
  HVToolbar getToolBar() { return getToolBarWithName(getToolBarName()); }

  void execute() override;  // with Control or Alt the tool is used once, even when it is sticky
  bool computeEnabled() override;
  bool computeMarked() override;
  bool needsCustomDraw() override { return true; }
  std::optional<PDColorValue> getToolButtonColor() override;

  static void toolPropsExecute(void* button);  // shows the default properties of that CHVAnnotToolButton's tool

  // --- Toolbars. They are made at the first request and stay with the host ---
  static HVToolbar getToolBarWithName(const char* name);
  static HVToolbar getDefaultToolBar() { return getToolBarWithName("Commenting"); }
  static HVToolbar getFlyoutToolbar(HSAtom group, bool create);
  static void initCommentingToolBar();  // joins its two halves, once all tools have started

 private:
  void didSetDefaults(HSAtom, HSAtom, const CAgg&) override { updateColor(); }
  static void addContextMenuItems(int32_t menuKind, HVMenu menu, void* button);

  CHVAnnotTool* tool_ = nullptr;
};
