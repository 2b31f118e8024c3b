// Base of the tests that put views into a window and use them with mouse and keyboard.
#pragma once

#include "host/api/views/ViewWindows.h"
#include "host/widgets/Widget.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "tests/support/WindowDriver.h"

class WindowOfViews : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    frame = HavrView::newWindow(kTopLevelLayer, kWindowResizable, nullptr, nullptr);
    root.SetHVBaseView(HVTableContainerView::getWindowRoot(frame, 0));
  }
  void TearDown() override {
    if (root.view()) HavrView::destroyWindow(frame);
    WindowDriver::TearDown();
  }

  void show(int width = 600, int height = 0) {
    const HVRect bounds{20, 20, 20 + width, 20 + height};
    HavrView::setWindowFrame(frame, &bounds);
    HavrView::showWindow(frame);
    settle();
  }

  static GtkWidget* gtkOf(const CHVBaseView& wrapper) { return viewer::widgetOf(wrapper.view()).gtk(); }
  static std::string textIn(const auto& wrapper) {
    CHSText text;
    wrapper.GetText(text.get());
    return text.utf8();
  }

  // The calls that the procedures of the views got since this was last asked.
  static inline std::string told;
  static std::string takeTold() { return std::exchange(told, {}); }

  HVWindow frame = nullptr;
  CHVTableContainerView root;
};
