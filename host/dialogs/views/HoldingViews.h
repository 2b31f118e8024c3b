// Views that keep their children in a container of GTK: one that scrolls, and one with bars between its parts.
#pragma once

#include <array>

#include "host/widgets/Views.h"

namespace viewer {

class HoldingView : public Widget, public OwnViewClass {
 protected:
  HoldingView();
  // Puts the child's GTK widget into the container, and lets its frame follow what GTK gives it.
  void hold(Widget& child, const std::function<void(GtkWidget*)>& add);
  void childChanged(Widget&) override { refresh(); }

 private:
  void childAllocated(GtkAllocation* place);
};

class ScrollView : public HoldingView {
 public:
  const char* viewType() const override { return "HVScrollView"; }
  void setDrawable(Widget& child);
  void showHorizontalBar(bool on);
  void scrollTo(int x, int y);
  HVRect shownPart();  // of the drawable

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;

 private:
  Widget* drawable() const;
  GtkAdjustment* adjustment(size_t axis);
  void allocated(GtkAllocation*);

  WidgetPtr<> drawable_;
  GtkWidget* viewport_ = nullptr;
  bool hasHorizontalBar_ = true;
  std::array<std::optional<int>, 2> goals_;  // by GtkOrientation, until GTK has laid out
};

}  // namespace viewer
