// The widgets of the properties toolbar for colours and opacity.
#pragma once

#include "plugin/ui/framework/views/PickerViews.h"
#include "plugin/ui/propbar/CPropWidget.h"

class CPDAnnot;

// Edits "strokeColor" or "fillColor". Only the latter may be no colour.
class CColorWidget : public CPropWidget {
 public:
  CColorWidget(HSAtom type, const CLazyAtom* key, HVColorPickerType viewType, bool disableAtZeroWidth = false);
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  static void onSelectedCB(const PDColorValue* color, void* widget);

  const HSAtom key_;
  const HVColorPickerType viewType_;
  const bool disableAtZeroWidth_;
  CHVColorSelectView view_;
};

class COpacityWidget : public CPropWidget {
 public:
  explicit COpacityWidget(HSAtom type) : CPropWidget(type) {}
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  static void onSelectedCB(float opacity, void* widget);

  CHVTransparencySelectView view_;
};

// The colour of the comment in whose pop-up note somebody types, and of no other.
class CPopupColorWidget : public CPropWidget {
 public:
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  CPDAnnot* getComment() const;  // null while nobody types
  static void onSelectedCB(const PDColorValue* color, void* widget);

  CHVColorSelectView view_;
};
