// The widgets of the properties toolbar that are a button with a menu: arrows, the style of underlines, icons.
#pragma once

#include "plugin/ui/framework/views/PickerViews.h"
#include "plugin/ui/propbar/CPropWidget.h"
#include "plugin/ui/properties/values/IconFamily.h"
#include "resources/StrIDS.h"

// What the three share.
class CMenuWidget : public CPropWidget {
 protected:
  using CPropWidget::CPropWidget;

  struct Button {
    uint32_t id;
    const char* icon;
    StrIDS label, toolTip;
    const char* menuName;
  };
  HVMenu makeButton(HVView parent, const Button& button);  // answers its empty menu, which the button keeps

  CHVPropertyButtonView button_;
};

// Seven pairs of endings for lines.
class CArrowListWidget : public CMenuWidget {
 public:
  explicit CArrowListWidget(HSAtom type) : CMenuWidget(type) {}
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;

  HSAtom begin_ = kNoAtom, end_ = kNoAtom;  // none where the comments differ
};

// Straight or squiggly, for the selected underlines and for those to come. Hidden while other comments are selected.
class CUnderlineStyleWidget : public CMenuWidget {
 public:
  explicit CUnderlineStyleWidget(HSAtom type) : CMenuWidget(type) {}
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  void onSelected(HSAtom subtype) const;

  HSAtom current_ = kNoAtom;
};

// The icons of notes, attachments or sounds, in the colour that they would have.
class CIconListWidget : public CMenuWidget {
 public:
  explicit CIconListWidget(HSAtom type);
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  void onMeasureItem(HVCanvas canvas, const CHSText& label, int32_t& width, int32_t& height) const;
  void onDrawItem(HVCanvas canvas, const CEStr& name, const CHSText& label, int32_t width, int32_t height) const;

  const IconFamily family_;
  CEStr current_;
  PDColorValue color_;
};
