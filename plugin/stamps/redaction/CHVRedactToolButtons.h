// The four buttons of the toolbar "Redaction": the tool, and three commands.
#pragma once

#include "host/api/Core.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/ui/framework/views/PickerViews.h"
#include "resources/StrIDS.h"

// What they share.
class CHVRedactButtonBase : public CHVAnnotToolButton {
 public:
  // The fixed traits of one button. It holds bare pointers, and kind_ copies those and not the
  // characters, so the strings must outlive the button; the constructors pass literals, which do.
  struct Kind {
    const char* type;
    StrIDS label, help;
    const char *icon, *smallIcon;
    int16_t labelPriority;
  };

  HSAtom getType() const override { return Core::atomFromText(kind_.type); }
  StrIDS getHelpID() override { return kind_.help; }
  StrIDS getShowLabelID() override { return kind_.label; }
  int16_t getLabelTextPriority() override { return kind_.labelPriority; }
  const char* getIconName() override { return kind_.icon; }
  const char* getSmallIconName() const override { return kind_.smallIcon; }
  HSAtom getFlyout() override;
  ToolButtonType getToolButtonType() override { return kRedaction; }
  bool isOkToBeAFavoriteToolBtn() const override { return true; }
  bool isViewButton() const override { return !getTool(); }
  HVView createButtonView(HVView parent) override;
  bool computeEnabled() override;  // where marks may be made

 protected:
  explicit CHVRedactButtonBase(const Kind& kind) : kind_(kind) {}

 private:
  const Kind kind_;
  CHVPropertyButtonView view_;  // the one made last; each window has its own
};

class CHVRedactToolButton : public CHVRedactButtonBase {
 public:
  explicit CHVRedactToolButton(CHVAnnotTool& tool);
};

class CHVRedactApplyToolButton : public CHVRedactButtonBase {
 public:
  CHVRedactApplyToolButton();
  void execute() override;
  // Replaces the base's permission test altogether, so a change to that test does not reach this
  // button.
  bool computeEnabled() override;
};

class CHVRedactPropsToolButton : public CHVRedactButtonBase {
 public:
  // Keeps a reference, not a copy: the marking button must outlive this one.
  explicit CHVRedactPropsToolButton(CHVAnnotToolButton& markButton);
  // Hands over the marking button in place of itself, because this one was set up without a tool.
  void execute() override { toolPropsExecute(&markButton_); }
  // Asks for less than the base: an open document is enough, even where marks may not be created.
  bool computeEnabled() override { return bool(HavrView::activeDocument()); }

 private:
  CHVAnnotToolButton& markButton_;
};

// Keeps the base's computeEnabled, so searching is off where marks may not be created.
class CHVRedactSearchToolButton : public CHVRedactButtonBase {
 public:
  CHVRedactSearchToolButton();
  void execute() override;
};
