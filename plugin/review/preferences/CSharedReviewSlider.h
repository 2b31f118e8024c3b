// A slider of the page "Reviewing": a choice among a few spans of time, with a label that says which one it is at.
#pragma once

#include <span>

#include "plugin/ui/framework/dialogs/CHavrTDMPrefsPanel.h"
#include "resources/StrIDS.h"

struct CSharedReviewSlider {
  struct SliderPosition {
    int32_t number;  // 0: the unit stands alone
    StrIDS unit;
    int32_t value;  // as it is stored
  };

  const char *sliderItem, *labelItem;
  StrIDS label;
  std::span<const SliderPosition> positions;
  int32_t (*read)();
  void (*write)(int32_t value);

  void restore(const CHavrTDMPrefsPanel& page) const;
  void setLabel(const CHavrTDMPrefsPanel& page) const;
  void save(const CHavrTDMPrefsPanel& page) const;

  static std::span<const CSharedReviewSlider> all();

 private:
  const SliderPosition& getControlPosition(const CHavrTDMPrefsPanel& page) const;
  int32_t nearestPosition() const;  // to what is stored
};
