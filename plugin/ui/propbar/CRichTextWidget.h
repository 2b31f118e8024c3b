// The buttons that format the text of the pop-up note that is being typed into: colour, size, bold, italic, underline,
// superscript, subscript and the direction of paragraphs.
//
// They work on the host's editor, not on the comment. While there is one they watch its selection, to show its
// attributes.
#pragma once

#include <array>
#include <tuple>

#include "plugin/core/values/HSCab.h"
#include "plugin/ui/framework/views/PickerViews.h"
#include "plugin/ui/propbar/CPropWidget.h"

class CRichTextWidget : public CPropWidget {
 public:
  ~CRichTextWidget() override { rest(); }

  void resetAux(bool enable) override;
  void rest() override;

 private:
  static constexpr size_t kButtonCount = 9;

  void init(HVView parent) override;
  HVView getTextEdit() const;  // null while nobody types in a note
  void setAttribs(const HSCabinetOwner& change);
  void showAttribs();
  void onIdle();
  static void onIdleCB(void* widget);
  static void onButtonPressedCB(HVView button, void* widget);
  static void onColorSelectedCB(const PDColorValue* color, void* widget);

  CHVColorSelectView colorView_;
  std::array<CHVPropertyButtonView, kButtonCount> buttons_;
  std::tuple<HVView, int32_t, int32_t, int32_t> lastSelection_;
  bool isPolling_ = false;
};
