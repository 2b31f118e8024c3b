// A commenting tool whose click does what a test wants. It makes rectangles, and is never sticky by itself.
#pragma once

#include <functional>

#include "plugin/core/HostExceptions.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"

class TestTool : public CHVAnnotTool {
 public:
  TestTool() { init(); }

  // The host keeps the record of a tool for good: there is one for all tests.
  static TestTool& activated(std::function<void(HVPageView, CHVPoint)> click) {
    static TestTool& tool = *new TestTool;
    tool.click_ = std::move(click);
    tool.setActive(true, true);
    return tool;
  }

  HSAtom getToolType() const override { return Core::atomFromText("Test"); }
  HSAtom getAnnotSubtypeForTool() override { return Square_K; }
  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t, int16_t) override {
    click_(pageView, {x, y});
    return true;
  }

 private:
  std::function<void(HVPageView, CHVPoint)> click_;
};
