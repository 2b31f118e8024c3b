// Makes a picture button of a dialog show one of the plug-in's icons. It is drawn for as long as the item lives, and
// needs nothing of this object.
#pragma once

#include "plugin/ui/framework/dialogs/ITDMHandles.h"
#include "plugin/viewer/IconBundles.h"

class PicturePushButtonDrawData {
 public:
  PicturePushButtonDrawData(ITDMItem item, const char* iconName)
      : button_(getUITPicturePushButtonSuite() ? UITPicturePushButtonSuite::fromItem(item) : UITPicturePushButton()) {
    if (button_)
      UITPicturePushButtonSuite::setDrawProc(button_, kSize, kSize, &sPicturePushButtonDrawProc,
                                             miGetIconBundle6FromName(iconName));
  }

  void mSetDown(bool down) const {
    if (button_) UITPicturePushButtonSuite::setDown(button_, down);
  }

 private:
  static constexpr int32_t kSize = 20;

  static void sPicturePushButtonDrawProc(UITPort port, void* icon) {
    const HVRect frame{0, 0, kSize, kSize};
    HavrViewUserInterface::drawIconInRect(port, &frame, static_cast<HVIconBundle>(icon), 1);
  }

  UITPicturePushButton button_;
};
