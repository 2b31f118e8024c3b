/*
 * Keeps child views inside GTK containers, a scrolled viewport or a two-part pane, and brings the
 * children's frames in line with what GTK allots. Setters record what is wanted and call refresh;
 * update then compares that with what the container holds, takes out what no longer belongs and
 * adds the rest through hold. From then on each layout of a held child reports back to
 * childAllocated, which sets the frames. Some wishes have to wait: a splitter's left width is
 * stored until its pane is built, and scroll goals are stored until the viewport has been laid
 * out.
 */
#include "host/dialogs/views/HoldingViews.h"

#include <algorithm>

#include "host/api/views/Containers.h"
#include "host/dialogs/views/ViewsStart.h"

namespace viewer {
namespace {

constexpr int kLeastSide = 48, kLargestNaturalSide = 400, kBarWidth = 18;

// Accepts a null child, so callers can pass whatever the container reports, even when it is empty.
void removeChild(GtkWidget* container, GtkWidget* child) {
  if (child) gtk_container_remove(GTK_CONTAINER(container), child);
}

// Two parts side by side. GTK shows no bar beside a part that is empty.
class Splitter : public HoldingView {
 public:
  enum Part { kLeft, kRight };

  const char* viewType() const override { return "HVSplitter"; }

  void put(Widget& child, Part part) {
    if (child.parent() != this) child.moveTo(this);
    // A child may sit in one part at a time, so its old place is emptied first. With A on the left
    // and B on the right, putting A on the right leaves the left part empty and B in neither;
    // update then takes B's widget out.
    for (WidgetPtr<>& holder : parts_)
      if (holder.get() == &child) holder = {};
    parts_[part] = &child;
    refresh();
  }

  int leftWidth() {
    // Before the pane is realized GTK has not settled the bar, so the width that was asked for is
    // answered. Afterwards the user may have dragged the bar, and GTK's position counts.
    return gtkIfMade() && gtk_widget_get_realized(gtk()) ? gtk_paned_get_position(GTK_PANED(gtk())) : leftWidth_;
  }
  void setLeftWidth(int pixels) {
    // Stored even when the pane exists, because build and measureWidths read it too.
    leftWidth_ = pixels;
    if (gtkIfMade()) gtk_paned_set_position(GTK_PANED(gtk()), pixels);
  }

 protected:
  GtkWidget* build() override {
    GtkWidget* const row = gtk_hpaned_new();
    // Without a position set, GTK places the bar by what the children request.
    if (leftWidth_ > 0) gtk_paned_set_position(GTK_PANED(row), leftWidth_);
    return row;
  }

  void update() override {
    // Both parts are cleared before either is filled. A child that changes sides is still in its
    // old place, and GTK refuses to pack a widget that has a parent.
    for (Part part : {kLeft, kRight})
      if (GtkWidget* const held = heldIn(part); held && (!childIn(part) || childIn(part)->gtkIfMade() != held))
        removeChild(gtk(), held);
    // The right part takes the spare room when the view grows, while the left keeps its width.
    // Neither may shrink below what it requests.
    for (Part part : {kLeft, kRight})
      if (childIn(part) && !heldIn(part))
        hold(*childIn(part), [&](GtkWidget* child) {
          (part == kLeft ? gtk_paned_pack1 : gtk_paned_pack2)(GTK_PANED(gtk()), child, part == kRight, FALSE);
        });
  }

  Widths measureWidths() override {
    const auto natural = [this](Part part) { return childIn(part) ? childIn(part)->widths().natural : 0; };
    // With a left width of 150 and natural widths of 100 and 200, the natural width is 150 + 200 =
    // 350.
    return {2 * scaled(kLeastSide), std::max(leftWidth_, natural(kLeft)) + natural(kRight)};
  }

  int measureHeight(int width) override {
    // Each part is measured at half the width, wherever the bar stands, and the taller one
    // decides.
    const auto height = [&](Part part) { return childIn(part) ? childIn(part)->heightAt(width / 2) : 0; };
    return std::max(height(kLeft), height(kRight));
  }

 private:
  Widget* childIn(Part part) const {
    Widget* const child = parts_[part].get();
    // A child that has moved to another parent or is hidden counts as absent, so update takes its
    // widget out and the bar goes with it.
    return child && child->parent() == this && child->isSetVisible() ? child : nullptr;
  }
  GtkWidget* heldIn(Part part) {
    return (part == kLeft ? gtk_paned_get_child1 : gtk_paned_get_child2)(GTK_PANED(gtk()));
  }

  std::array<WidgetPtr<>, 2> parts_;
  int leftWidth_ = 0;
};

template <Splitter::Part Part>
void putInPart(HVView view, HVView child) {
  widgetOf<Splitter>(view).put(widgetOf(child), Part);
}

void provideSplitters(HostTable& table) {
  using namespace HVSplitterView;
  table.provide<create, [](HVView parent) { return newView<Splitter>(parent, 0); }>();
  table.provide<setLeftView, &putInPart<Splitter::kLeft>>();
  table.provide<setRightView, &putInPart<Splitter::kRight>>();
  table.provide<setLeftWidth, [](HVView view, int32_t pixels) { widgetOf<Splitter>(view).setLeftWidth(pixels); }>();
  table.provide<getLeftWidth, [](HVView view) { return widgetOf<Splitter>(view).leftWidth(); }>();
}

}  // namespace

HoldingView::HoldingView() { place().horizontal = place().vertical = Align::Fill; }

void HoldingView::hold(Widget& child, const std::function<void(GtkWidget*)>& add) {
  add(child.gtk());
  listen<&HoldingView::childAllocated>(child.gtk(), "size-allocate", true);
}

void HoldingView::childAllocated(GtkAllocation*) {
  // One child's new place may go with a change of the others, so all frames are set anew. The
  // translation fails while the widgets are not realized, and the old frame then stays. A child at
  // 5, 7 that is 100 wide and 20 high gets the frame 5, 7, 105, 27.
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

void ScrollView::showHorizontalBar(bool on) {
  hasHorizontalBar_ = on;
  refresh();
}

void ScrollView::scrollTo(int x, int y) {
  // The adjustments know the extent of the content only after layout, so the goal waits for
  // allocated.
  goals_ = {x, y};
  refresh();
}

HVRect ScrollView::shownPart() {
  if (!viewport_) return {};
  // A goal still waiting counts as reached. After scrollTo(0, 300) with a page 200 high, the part
  // runs from 300 to 500 before GTK has moved.
  const int left = goals_[0].value_or(int(adjustment(0)->value)), top = goals_[1].value_or(int(adjustment(1)->value));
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
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(gtk()),
                                 hasHorizontalBar_ ? GTK_POLICY_AUTOMATIC : GTK_POLICY_NEVER, GTK_POLICY_AUTOMATIC);
  gtk_widget_queue_resize(viewport_);  // goals take effect with its next layout
  GtkWidget* const held = gtk_bin_get_child(GTK_BIN(viewport_));
  // The middle test matters: a drawable not yet built and an empty viewport are both null, and
  // comparing them alone would return before the child is ever added.
  if (drawable() && drawable()->gtkIfMade() && drawable()->gtkIfMade() == held) return;
  removeChild(viewport_, held);
  if (drawable())
    hold(*drawable(), [this](GtkWidget* child) {
      gtk_container_add(GTK_CONTAINER(viewport_), child);
      // Lets GTK scroll vertically to the widget inside that gets the focus.
      if (GTK_IS_CONTAINER(child)) gtk_container_set_focus_vadjustment(GTK_CONTAINER(child), adjustment(1));
    });
}

void ScrollView::allocated(GtkAllocation*) {
  for (size_t i = 0; i < goals_.size(); ++i) {
    GtkAdjustment& range = *adjustment(i);
    // Taking the goal out applies it once, so later layouts leave the user's scrolling alone. With
    // a content height of 1000 and a page of 200, a goal of 900 becomes 800.
    if (const std::optional<int> goal = std::exchange(goals_[i], {}))
      gtk_adjustment_set_value(&range, std::min<double>(*goal, range.upper - range.page_size));
  }
}

Widths ScrollView::measureWidths() {
  const Widths inner = drawable() ? drawable()->widths() : Widths{};
  // Without a horizontal bar nothing may be cut off sideways, so the content's least width counts
  // in full, plus room for the vertical bar: 100 and 300 become 118 and 318.
  if (!hasHorizontalBar_) return {inner.least + kBarWidth, inner.natural + kBarWidth};
  return {scaled(kLeastSide), std::min(inner.natural + kBarWidth, scaled(kLargestNaturalSide))};
}

// A view that gets the spare room of its window leaves the height to the window.
int ScrollView::measureHeight(int width) {
  if (parent() && parent()->placement().expandsV) return scaled(kLeastSide);
  const int inner = drawable() ? drawable()->heightAt(width) : 0;
  // At a scale of one, content 30 high gives 48 and content 900 high gives 400; the rest is
  // scrolled.
  return std::clamp(inner, scaled(kLeastSide), scaled(kLargestNaturalSide));
}

void provideHoldingViews() {
  using namespace HVScrollView;
  HostTable& table = *gHVScrollViewFTab;
  table.provide<create, [](HVView parent, uint32_t id) { return newView<ScrollView>(parent, id); }>();
  table.provide<setDrawable,
                [](HVView view, HVView child) { widgetOf<ScrollView>(view).setDrawable(widgetOf(child)); }>();
  table.provide<showHorizontalScrollBar,
                [](HVView view, bool on) { widgetOf<ScrollView>(view).showHorizontalBar(on); }>();
  provideSplitters(*gHVSplitterViewFTab);
}

}  // namespace viewer
