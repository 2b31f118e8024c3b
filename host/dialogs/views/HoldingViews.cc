#include "host/dialogs/views/HoldingViews.h"

#include <algorithm>

#include "host/api/views/Containers.h"
#include "host/dialogs/views/ViewsStart.h"

namespace viewer {
namespace {

constexpr int kLeastSide = 48, kLargestNaturalSide = 400, kBarWidth = 18;

void removeChild(GtkWidget* container, GtkWidget* child) {
  if (child) gtk_container_remove(GTK_CONTAINER(container), child);
}

// Two columns side by side, each of two parts. GTK shows no bar beside a part that is empty.
class Splitter : public HoldingView {
 public:
  enum Part { kTopLeft, kBottomLeft, kTopRight, kBottomRight };

  const char* viewType() const override { return "HVSplitter"; }

  void put(Widget& child, Part part, std::initializer_list<Part> emptied) {
    if (child.parent() != this) child.moveTo(this);
    for (WidgetPtr<>& holder : parts_)
      if (holder.get() == &child) holder = {};
    for (Part other : emptied) parts_[other] = {};
    parts_[part] = &child;
    refresh();
  }

  int leftWidth() {
    return columns_[0] && gtk_widget_get_realized(gtk()) ? gtk_paned_get_position(GTK_PANED(gtk())) : leftWidth_;
  }
  void setLeftWidth(int pixels) {
    leftWidth_ = pixels;
    if (columns_[0]) gtk_paned_set_position(GTK_PANED(gtk()), pixels);
  }

  int topHeight() const { return topHeight_; }
  void setTopHeight(int pixels) {
    topHeight_ = pixels;
    for (GtkWidget* column : columns_)
      if (column) gtk_paned_set_position(GTK_PANED(column), pixels);
  }

 protected:
  GtkWidget* build() override {
    GtkWidget* const row = gtk_hpaned_new();
    columns_ = {gtk_vpaned_new(), gtk_vpaned_new()};
    gtk_paned_pack1(GTK_PANED(row), columns_[0], FALSE, FALSE);
    gtk_paned_pack2(GTK_PANED(row), columns_[1], TRUE, FALSE);
    if (leftWidth_ > 0) gtk_paned_set_position(GTK_PANED(row), leftWidth_);
    if (topHeight_ > 0) setTopHeight(topHeight_);
    return row;
  }

  void update() override {
    for (int part = kTopLeft; part <= kBottomRight; ++part)
      if (GtkWidget* const held = heldIn(part); held && (!childIn(part) || childIn(part)->gtkIfMade() != held))
        removeChild(columns_[part / 2], held);
    for (int part = kTopLeft; part <= kBottomRight; ++part)
      if (childIn(part) && !heldIn(part))
        hold(*childIn(part), [&](GtkWidget* child) {
          (part % 2 ? gtk_paned_pack2 : gtk_paned_pack1)(GTK_PANED(columns_[part / 2]), child, TRUE, TRUE);
        });
    for (int column : {0, 1}) gtk_widget_set_visible(columns_[column], childIn(2 * column) || childIn(2 * column + 1));
  }

  Widths measureWidths() override {
    const auto widest = [this](Part top) { return std::max(naturalWidth(top), naturalWidth(top + 1)); };
    return {2 * scaled(kLeastSide), std::max(leftWidth_, widest(kTopLeft)) + widest(kTopRight)};
  }

  int measureHeight(int width) override {
    const auto height = [&](int part) { return childIn(part) ? childIn(part)->heightAt(width / 2) : 0; };
    return std::max(height(kTopLeft) + height(kBottomLeft), height(kTopRight) + height(kBottomRight));
  }

 private:
  Widget* childIn(int part) const {
    Widget* const child = parts_[part].get();
    return child && child->parent() == this && child->isSetVisible() ? child : nullptr;
  }
  GtkWidget* heldIn(int part) const {
    return (part % 2 ? gtk_paned_get_child2 : gtk_paned_get_child1)(GTK_PANED(columns_[part / 2]));
  }
  int naturalWidth(int part) const { return childIn(part) ? childIn(part)->widths().natural : 0; }

  std::array<WidgetPtr<>, 4> parts_;
  std::array<GtkWidget*, 2> columns_ = {};
  int leftWidth_ = 0, topHeight_ = 0;
};

template <Splitter::Part Part, Splitter::Part... Emptied>
void putInPart(HVView view, HVView child) {
  widgetOf<Splitter>(view).put(widgetOf(child), Part, {Emptied...});
}

void provideSplitters(HostTable& table) {
  using namespace HVSplitterView;
  using enum Splitter::Part;
  table.provide<create, [](HVView parent) { return newView<Splitter>(parent, 0); }>();
  table.provide<setOnly, &putInPart<kTopLeft, kBottomLeft, kTopRight, kBottomRight>>();
  table.provide<setLeftView, &putInPart<kTopLeft, kBottomLeft>>();
  table.provide<setRightView, &putInPart<kTopRight, kBottomRight>>();
  table.provide<setTopView, &putInPart<kTopLeft, kTopRight>>();
  table.provide<setBottomView, &putInPart<kBottomLeft, kBottomRight>>();
  table.provide<setTopLeftView, &putInPart<kTopLeft>>();
  table.provide<setTopRightView, &putInPart<kTopRight>>();
  table.provide<setBottomLeftView, &putInPart<kBottomLeft>>();
  table.provide<setBottomRightView, &putInPart<kBottomRight>>();
  table.provide<setLeftWidth, [](HVView view, int32_t pixels) { widgetOf<Splitter>(view).setLeftWidth(pixels); }>();
  table.provide<getLeftWidth, [](HVView view) { return widgetOf<Splitter>(view).leftWidth(); }>();
  table.provide<setHorizontalOpenToSize,
                [](HVView view, uint32_t size) { widgetOf<Splitter>(view).setLeftWidth(int(size)); }>();
  table.provide<getHorizontalOpenToSize, [](HVView view) { return uint32_t(widgetOf<Splitter>(view).leftWidth()); }>();
  table.provide<setVerticalOpenToSize,
                [](HVView view, uint32_t size) { widgetOf<Splitter>(view).setTopHeight(int(size)); }>();
  table.provide<getVerticalOpenToSize, [](HVView view) { return uint32_t(widgetOf<Splitter>(view).topHeight()); }>();
}

}  // namespace

HoldingView::HoldingView() { place().horizontal = place().vertical = Align::Fill; }

void HoldingView::hold(Widget& child, const std::function<void(GtkWidget*)>& add) {
  add(child.gtk());
  listen<&HoldingView::childAllocated>(child.gtk(), "size-allocate", true);
}

void HoldingView::childAllocated(GtkAllocation*) {
  for (size_t i = 0; i < children().size(); ++i) {
    GtkWidget* const shown = children()[i]->gtkIfMade();
    int x = 0, y = 0;
    if (shown && gtk_widget_translate_coordinates(shown, gtk(), 0, 0, &x, &y))
      children()[i]->setFrame({x, y, x + shown->allocation.width, y + shown->allocation.height});
  }
}

// --- ScrollView

void ScrollView::setDrawable(Widget& child) {
  if (child.parent() != this) child.moveTo(this);
  drawable_ = &child;
  refresh();
}

Widget* ScrollView::drawable() const { return drawable_ && drawable_->parent() == this ? drawable_.get() : nullptr; }

void ScrollView::showBar(GtkOrientation which, bool on) {
  axes_[which].hasBar = on;
  refresh();
}

void ScrollView::keepBars(bool horizontal, bool vertical) {
  axes_[0].keepsBar = horizontal;
  axes_[1].keepsBar = vertical;
  refresh();
}

void ScrollView::setSteps(Steps horizontal, Steps vertical) {
  axes_[0].steps = horizontal;
  axes_[1].steps = vertical;
  refresh(false);
}

void ScrollView::scrollTo(int x, int y) {
  axes_[0].goal = x;
  axes_[1].goal = y;
  refresh();
}

HVRect ScrollView::shownPart() {
  if (!viewport_) return {};
  const int left = axes_[0].goal.value_or(int(adjustment(0)->value)),
            top = axes_[1].goal.value_or(int(adjustment(1)->value));
  return {left, top, left + int(adjustment(0)->page_size), top + int(adjustment(1)->page_size)};
}

GtkAdjustment* ScrollView::adjustment(size_t axis) {
  return (axis ? gtk_viewport_get_vadjustment : gtk_viewport_get_hadjustment)(GTK_VIEWPORT(viewport_));
}

GtkWidget* ScrollView::build() {
  GtkWidget* const scroller = gtk_scrolled_window_new(nullptr, nullptr);
  viewport_ = gtk_viewport_new(nullptr, nullptr);
  gtk_viewport_set_shadow_type(GTK_VIEWPORT(viewport_), GTK_SHADOW_NONE);
  gtk_container_add(GTK_CONTAINER(scroller), viewport_);
  gtk_widget_show(viewport_);
  listen<&ScrollView::allocated>(viewport_, "size-allocate", true);
  return scroller;
}

void ScrollView::update() {
  const auto policy = [](const Axis& axis) {
    return !axis.hasBar ? GTK_POLICY_NEVER : axis.keepsBar ? GTK_POLICY_ALWAYS : GTK_POLICY_AUTOMATIC;
  };
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(gtk()), policy(axes_[0]), policy(axes_[1]));
  gtk_widget_queue_resize(viewport_);  // steps and goals take effect with its next layout
  GtkWidget* const held = gtk_bin_get_child(GTK_BIN(viewport_));
  if (drawable() && drawable()->gtkIfMade() && drawable()->gtkIfMade() == held) return;
  removeChild(viewport_, held);
  if (drawable())
    hold(*drawable(), [this](GtkWidget* child) {
      gtk_container_add(GTK_CONTAINER(viewport_), child);
      if (GTK_IS_CONTAINER(child)) gtk_container_set_focus_vadjustment(GTK_CONTAINER(child), adjustment(1));
    });
}

// GTK chooses the steps anew with every layout.
void ScrollView::allocated(GtkAllocation*) {
  for (size_t i = 0; i < axes_.size(); ++i) {
    GtkAdjustment& range = *adjustment(i);
    if (axes_[i].steps.line > 0) range.step_increment = axes_[i].steps.line;
    if (axes_[i].steps.page > 0) range.page_increment = axes_[i].steps.page;
    if (const std::optional<int> goal = std::exchange(axes_[i].goal, {}))
      gtk_adjustment_set_value(&range, std::min<double>(*goal, range.upper - range.page_size));
  }
}

Widths ScrollView::measureWidths() {
  const Widths inner = drawable() ? drawable()->widths() : Widths{};
  const int bar = axes_[1].hasBar ? kBarWidth : 0;
  if (!axes_[0].hasBar) return {inner.least + bar, inner.natural + bar};
  return {scaled(kLeastSide), std::min(inner.natural + bar, scaled(kLargestNaturalSide))};
}

// One that gets the spare room of its window leaves the height to the window.
int ScrollView::measureHeight(int width) {
  if (axes_[1].hasBar && parent() && parent()->placement().expandsV) return scaled(kLeastSide);
  const int inner = drawable() ? drawable()->heightAt(width) : 0;
  return axes_[1].hasBar ? std::clamp(inner, scaled(kLeastSide), scaled(kLargestNaturalSide)) : inner;
}

void provideHoldingViews() {
  using namespace HVScrollView;
  HostTable& table = *gHVScrollViewFTab;
  table.provide<create, [](HVView parent, uint32_t id) { return newView<ScrollView>(parent, id); }>();
  table.provide<setDrawable,
                [](HVView view, HVView child) { widgetOf<ScrollView>(view).setDrawable(widgetOf(child)); }>();
  table.provide<showHorizontalScrollBar,
                [](HVView view, bool on) { widgetOf<ScrollView>(view).showBar(GTK_ORIENTATION_HORIZONTAL, on); }>();
  table.provide<showVerticalScrollBar,
                [](HVView view, bool on) { widgetOf<ScrollView>(view).showBar(GTK_ORIENTATION_VERTICAL, on); }>();
  provideSplitters(*gHVSplitterViewFTab);
}

}  // namespace viewer
