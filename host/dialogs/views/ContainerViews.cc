// Containers, tables, flip containers and gaps: all of them are boxes.
#include <algorithm>

#include "host/api/views/Containers.h"
#include "host/dialogs/views/ViewWindows.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/view/input/Cursors.h"
#include "host/widgets/Box.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Views.h"

namespace viewer {
namespace {

constexpr int kLongestDistance = 32000;

// Shows one child at a time. The others have no GTK widgets until their turn comes.
class FlipBox : public Box {
 public:
 protected:
  // Keeps to one visible child. Adding A and then B leaves A shown and hides B; showing B later
  // makes it the current one and hides A.
  void childChanged(Widget& child) override {
    // The count is from the previous call, so a larger one now means that a child was added. The
    // exchange stores the new count on every path, also before the early return below.
    const bool isNew = std::exchange(count_, children().size()) < children().size();
    // The current child, or null if it is gone, has moved to another parent or was hidden.
    Widget* const before = shown_ && shown_->parent() == this && shown_->isSetVisible() ? shown_.get() : nullptr;
    if (child.parent() == this && child.isSetVisible() && &child != before) {
      if (isNew && before) return child.show(false);
      // Is set before the old child is hidden, so that if hiding it leads back here, the new child
      // is already the current one.
      shown_ = &child;
      if (before) before->show(false);
    }
    // A box or child that is being destroyed needs no further layout.
    if (!isDying() && !child.isDying()) Box::childChanged(child);
  }

 private:
  WidgetPtr<> shown_;
  size_t count_ = 0;
};

// Cuts to the range first and scales afterwards: -5 becomes 0, and 1000000 becomes 32000 before
// scaling.
int distance(int32_t pixels) { return scaled(std::clamp(pixels, 0, kLongestDistance)); }

Edges edges(int32_t left, int32_t top, int32_t right, int32_t bottom) {
  return {distance(left), distance(top), distance(right), distance(bottom)};
}

// An alignment that is not listed counts as the start.
Align alignOf(HVContainerAlignment alignment) {
  return alignment == kAlignEnd      ? Align::End
         : alignment == kAlignCentre ? Align::Center
         : alignment == kAlignFill   ? Align::Stretch
                                     : Align::Start;
}

// The offsets and alignments in this record are kept on the container and leave the placement of
// its present children alone.
NextChildren& nextChildren(HVView view) { return widgetOf<Box>(view).attached<NextChildren>(); }
BoxStyle& styleOf(HVView view) { return widgetOf<Box>(view).restyle(); }

// The side is a pointer to a member, so one body serves three operations: with &Edges::top only
// the top offset changes and the others keep their values.
template <int Edges::*Side>
void setOffset(HVView view, int32_t pixels) {
  nextChildren(view).offsets.*Side = distance(pixels);
}

// A container that expands covers its cell, whatever the parent says of its children.
template <bool Placement::*Expands, Align Placement::*Alignment>
void setExpands(HVView view, bool on) {
  Placement& placement = widgetOf<Box>(view).place();
  placement.*Expands = on;
  // Switching off again leaves the alignment at Stretch, since the earlier one is not remembered.
  if (on) placement.*Alignment = Align::Stretch;
}

// Each event makes this a type of its own, and that type tells replaceListener which listener is
// meant. The stops for the three kinds of click are thus set and removed separately.
template <WidgetEvent Event>
struct ClickStop {
  static void set(Widget& box, bool on) {
    // A listener that does nothing is enough to keep the click at this box. The empty Listener
    // takes that stop away again.
    replaceListener<ClickStop>(box, Event, on ? [](Widget&) {} : Widget::Listener());
  }
};

void setForwardsClicks(HVView view, bool on) {
  Box& box = widgetOf<Box>(view);
  // The sense is reversed: forwarding means that there is no stop, so true removes all three and
  // false sets them.
  ClickStop<WidgetEvent::Click>::set(box, !on);
  ClickStop<WidgetEvent::DoubleClick>::set(box, !on);
  ClickStop<WidgetEvent::RightClick>::set(box, !on);
}

void provideBorders(HostTable& table) {
  using namespace HVContainerView;
  table.provide<setBorderThicknesses, [](HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom) {
    // Border widths are limited like distances but not scaled, so a line of 1 pixel stays 1 pixel.
    const auto thickness = [](int32_t pixels) { return std::clamp(pixels, 0, kLongestDistance); };
    styleOf(view).border = {thickness(left), thickness(top), thickness(right), thickness(bottom)};
  }>();
  table.provide<setBorderColor, [](HVView view, const PDColorValue* color) {
    // Without a colour the border follows the theme.
    styleOf(view).borderColor = color ? Color(gdkColorOf(*color)) : ThemeColor::Frame;
  }>();
}

void provideContainers(HostTable& table) {
  table.provide<HVContainerView::create, [](HVView parent, uint32_t id) { return newView<Box>(parent, id); }>();
  table.provide<HVContainerView::setTopOffset, &setOffset<&Edges::top>>();
  table.provide<HVContainerView::setLeftOffset, &setOffset<&Edges::left>>();
  table.provide<HVContainerView::setRightOffset, &setOffset<&Edges::right>>();
  table.provide<HVContainerView::setInnerMargins,
                [](HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom) {
                  // Replaces all four offsets at once, including those set by setTopOffset and its
                  // like.
                  nextChildren(view).offsets = edges(left, top, right, bottom);
                }>();
  // Clears the offsets only; the alignments for the children stay.
  table.provide<HVContainerView::resetOffsets, [](HVView view) { nextChildren(view).offsets = {}; }>();
  table.provide<HVContainerView::setHorizontalAlignment, [](HVView view, HVContainerAlignment alignment) {
    nextChildren(view).horizontal = alignOf(alignment);
  }>();
  table.provide<HVContainerView::setVerticalAlignment, [](HVView view, HVContainerAlignment alignment) {
    nextChildren(view).vertical = alignOf(alignment);
  }>();
  table.provide<HVContainerView::setExpandAndPadHorizontally,
                &setExpands<&Placement::expandsH, &Placement::horizontal>>();
  table.provide<HVContainerView::setExpandAndPadVertically, &setExpands<&Placement::expandsV, &Placement::vertical>>();
  table.provide<HVContainerView::setMinWidth,
                [](HVView view, int32_t pixels) { widgetOf<Box>(view).place().minWidth = distance(pixels); }>();
  table.provide<HVContainerView::setUsualWidth,
                [](HVView view, int32_t pixels) { widgetOf<Box>(view).place().width = distance(pixels); }>();
  table.provide<HVContainerView::setGlobalOffsets,
                [](HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom) {
                  // These margins are part of the container's own style, unlike the offsets above,
                  // which are meant for its children.
                  styleOf(view).margins = edges(left, top, right, bottom);
                }>();
  table.provide<HVContainerView::setBackgroundBrush,
                [](HVView view, HVBrush brush) { styleOf(view).background = colorOfBrush(brush); }>();
  table.provide<HVContainerView::setCursor, &setViewCursor>();
  table.provide<HVContainerView::setForwardClicksToParent, &setForwardsClicks>();
  table.provide<HVContainerView::setContainerFocus, [](HVView view) { widgetOf<Box>(view).focus(); }>();
  provideBorders(table);
}

// A window without a main view gets a box with no parent and the id 0. As that box becomes the
// main view, later calls find it instead of making another.
HVView windowRoot(HVWindow window, int32_t) {
  if (!HavrView::windowMainView(window)) HavrView::setWindowMainView(window, newView<Box>({}, 0));
  return handleOf<HVView>(findWidget<Box>(HavrView::windowMainView(window)));
}

void provideTables(HostTable& table) {
  using namespace HVTableContainerView;
  table.provide<create, [](HVView parent, uint32_t id, int32_t) { return newView<Box>(parent, id); }>();
  table.provide<getWindowRoot, &windowRoot>();
  table.provide<setColumns, [](HVView view, uint32_t columns) {
    // 0 becomes 1 column, and numbers above kOneLine become kOneLine.
    styleOf(view).columns = int(std::clamp(columns, 1u, kOneLine));
  }>();
  table.provide<getColumns, [](HVView view) {
    const int columns = widgetOf<Box>(view).style().columns;
    // A box laid out as a row holds a special mark instead of a number of columns, which plug-ins
    // see as kOneLine.
    return columns == Box::kRow ? kOneLine : uint32_t(columns);
  }>();
  table.provide<setGutters, [](HVView view, int32_t horizontal, int32_t vertical) {
    styleOf(view).columnGap = distance(horizontal);
    styleOf(view).rowGap = distance(vertical);
  }>();
}

void provideFlips(HostTable& table) {
  using namespace HVFlipContainerView;
  table.provide<create, [](HVView parent, int32_t) { return newView<FlipBox>(parent, 0); }>();
  table.provide<showChild, [](HVView view, HVView child) {
    // Showing a child of some other box would change nothing here, so it is refused.
    if (widgetOf(child).parent() != &widgetOf<FlipBox>(view))
      raise(kErrorBadParameter, "that view is no child of this one");
    // Showing the child is enough: FlipBox::childChanged makes it the current one and hides the
    // one before.
    widgetOf(child).show(true);
  }>();
}

void provideGaps(HostTable& table) {
  using namespace HVGapView;
  table.provide<create, [](HVView parent, uint32_t id) { return newView<Gap>(parent, id); }>();
  table.provide<setMinWidth, [](HVView view, int32_t pixels) {
    Placement& placement = widgetOf<Gap>(view).place();
    // The usual and the minimum width are set together, so that the gap is not squeezed below the
    // distance asked for.
    placement.minWidth = placement.width = distance(pixels);
  }>();
}

}  // namespace

void provideContainerViews() {
  provideContainers(*gHVContainerViewFTab);
  provideTables(*gHVTableContainerViewFTab);
  provideFlips(*gHVFlipContainerViewFTab);
  provideGaps(*gHVGapViewFTab);
}

}  // namespace viewer
