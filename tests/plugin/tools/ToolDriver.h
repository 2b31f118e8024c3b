// Base of the tests that make comments with the tools of the toolbar and read them from the saved file.
#pragma once

#include <cmath>

#include "host/api/Core.h"
#include "plugin/core/geometry/CFPRect.h"
#include "tests/support/WindowDriver.h"

class ToolDriver : public WindowDriver {
 protected:
  // Finds the tool by the label of its button.
  void chooseTool(std::string_view label) {
    if (label == "Typewriter" && !HavrView::toolbarIsShown(HavrView::toolbarNamed("Typewriter"), document))
      choose({"View", "Toolbars", "Typewriter"});
    click(label);
  }
  static std::string activeTool() { return Core::atomText(HavrView::toolType(HavrView::activeTool())); }
  void undo() { choose({"Edit", "Undo*"}); }

  // The one annotation of that subtype on the first page of the saved file.
  QPDFObjectHandle only(std::string_view subtype) {
    const std::vector<QPDFObjectHandle> all = saved(0, subtype);
    EXPECT_EQ(all.size(), 1u) << subtype;
    return all.empty() ? QPDFObjectHandle::newDictionary() : all[0];
  }
  static std::string textIn(QPDFObjectHandle annotation, const char* key = "/Contents") {
    QPDFObjectHandle value = annotation.getKey(key);
    return value.isString() ? value.getUTF8Value() : value.isName() ? value.getName() : "";
  }
  static std::vector<CFPPoint> pointsIn(QPDFObjectHandle array) {
    std::vector<CFPPoint> points;
    for (int i = 0; array.isArray() && i + 1 < array.getArrayNItems(); i += 2)
      points.push_back({array.getArrayItem(i).getNumericValue(), array.getArrayItem(i + 1).getNumericValue()});
    return points;
  }
  // The shape itself: /Rect without the margins of /RD.
  static CFPRect boxOf(QPDFObjectHandle annotation) {
    const std::vector<CFPPoint> corners = pointsIn(annotation.getKey("/Rect")),
                                margins = pointsIn(annotation.getKey("/RD"));
    if (corners.size() != 2) return {};
    CFPRect box{.bottom = corners[0].v, .left = corners[0].h, .right = corners[1].h, .top = corners[1].v};
    if (margins.size() == 2)
      box.inset({.bottom = margins[1].v, .left = margins[0].h, .right = margins[1].h, .top = margins[0].v});
    return box;
  }
};

// Within a point, as the mouse can hit.
inline testing::AssertionResult isAt(const CFPPoint& point, double h, double v) {
  if (std::abs(point.h - h) <= 1 && std::abs(point.v - v) <= 1) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "(" << point.h << ", " << point.v << ") is not at (" << h << ", " << v << ")";
}
