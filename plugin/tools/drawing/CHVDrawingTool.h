// What the tools for shapes, lines and free texts have in common, and their buttons.
#pragma once

#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "resources/StrIDS.h"

class CHVDrawingTool : public CHVAnnotTool {
 public:
  HSAtom getToolType() const override { return toolType_; }  // also the intent of its comments
  HSAtom getAnnotSubtypeForTool() override { return subtype_; }

 protected:
  CHVDrawingTool(HSAtom toolType, HSAtom subtype) : toolType_(toolType), subtype_(subtype) {}

  // The words inside "rect" become the "contents", when the preferences ask for that.
  void maybeGrabText(HVPageView pageView, CAgg& params) const;

 private:
  HSAtom toolType_, subtype_;
};

// The buttons of these tools differ only in their texts and icons.
class CHVDrawingToolButton : public CHVAnnotToolButton {
 public:
  struct Face {
    StrIDS help;
    StrIDS label;
    const char* iconName;
    const char* smallIconName;
    bool isUsual = true;  // see CHVToolButton::init
    bool isAdvanced = true;
  };

  // A subclass does not hand a tool over, but calls init() itself when it is complete.
  explicit CHVDrawingToolButton(const Face& face) : face_(face) {}
  CHVDrawingToolButton(CHVAnnotTool& tool, const Face& face) : face_(face) { init(&tool, face.isUsual); }

  HSAtom getType() const override { return getTool()->getToolType(); }
  StrIDS getHelpID() override { return face_.help; }
  StrIDS getShowLabelID() override { return face_.label; }
  const char* getIconName() override { return face_.iconName; }
  const char* getSmallIconName() const override { return face_.smallIconName; }
  bool isOkToBeAFavoriteToolBtn() const override { return true; }
  HSAtom getFlyout() override { return None_K; }
  ToolButtonType getToolButtonType() override { return kAdvCommenting; }
  bool isAdvancedToolButton() override { return face_.isAdvanced; }
  std::optional<PDColorValue> getToolButtonColor() override;  // none for a tool that makes no comments

 private:
  Face face_;
};

// What the ...Init function of a tool makes, and its ...Term function deletes.
template <class Tool>
struct CHVToolWithButton {
  explicit CHVToolWithButton(const CHVDrawingToolButton::Face& face) : button(tool, face) {}

  Tool tool;
  CHVDrawingToolButton button;
};
