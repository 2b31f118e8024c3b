// The widgets of the properties toolbar for the style and the width of lines and borders.
#pragma once

#include "plugin/ui/framework/views/PickerViews.h"
#include "plugin/ui/propbar/CPropWidget.h"

class CStrokeStyleWidget : public CPropWidget {
 public:
  // `kinds`: the MarqelPropsUIUtil::StrokeStyles that it offers.
  CStrokeStyleWidget(HSAtom type, uint32_t kinds) : CPropWidget(type), kinds_(kinds) {}
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  CAgg getStyleParams() const;
  void keepToolCloudy() const;
  static void onSelectedCB(const HVLineStyle* record, void* widget);

  const uint32_t kinds_;
  CHVLineStyleSelectView view_;
};

class CStrokeWidthWidget : public CPropWidget {
 public:
  explicit CStrokeWidthWidget(HSAtom type, bool disableAtZeroWidth = false)
      : CPropWidget(type), disableAtZeroWidth_(disableAtZeroWidth) {}
  void resetAux(bool enable) override;

 private:
  void init(HVView parent) override;
  static void onSelectedCB(HSFixed width, void* widget);

  const bool disableAtZeroWidth_;
  CHVLineWeightSelectView view_;
};
