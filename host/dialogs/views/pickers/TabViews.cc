// A strip of tabs: flat buttons, of which those are down that their plug-in calls marked.
#include <algorithm>

#include "host/api/views/Containers.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/dialogs/views/pickers/IconButton.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Box.h"

namespace viewer {
namespace {

// A press does not itself put the tab down. It runs the tab's procedure and then lets the tabs of
// the strip ask their marked procedures, because choosing one may unmark another.
class Tab : public IconButton {
 public:
  Tab(std::string title, HVIconBundle icon) : title_(std::move(title)) {
    setIcon(icon);
    showTitle(true);
  }

  const char* viewType() const override { return "HVGenericTab"; }
  void showTitle(bool on) { setLabel(title_, on); }
  void askAgain() override {
    // The marked procedure is foreign code and may remove this tab while it is asked.
    const auto alive = shared_from_this();
    setDown(marked_.holds(false));
  }
  void setMarkedProcedure(Condition marked) {
    marked_ = marked;
    followInterface(*this);
  }

  void press() override {
    if (!canBePressed()) return;
    // Taken beforehand: the procedure may remove this tab, and then its parent can no longer be
    // asked for.
    const WidgetPtr<> strip = parent();
    startedByPerson([&] { execute.call(); });
    // Strip and count are tested anew in each round, since askAgain() runs plug-in code that may
    // remove tabs or the strip itself. Children of other kinds are passed over.
    for (size_t i = 0; strip && i < strip->children().size(); ++i)
      if (auto* const tab = dynamic_cast<Tab*>(strip->children()[i])) tab->askAgain();
  }

  Command execute;

 private:
  const std::string title_;
  Condition marked_;
};

HVView newStrip(HVView parent, bool isVertical) {
  Box& strip = makeView<Box>(parent, 0, isVertical ? Box::kColumn : Box::kRow);
  // The tabs of a column share its full width; those of a row keep their own.
  strip.restyle().horizontal = isVertical ? Align::Stretch : Align::Start;
  if (isVertical) strip.place().vertical = Align::Start;
  return viewOf(strip);
}

}  // namespace

void provideTabViews() {
  HostTable& strips = *gHVTabStripViewFTab;
  strips.provide<HVTabStripView::create, &newStrip>();
  strips.provide<HVTabStripView::setMargins, [](HVView view, const HVRect* margins) {
    HVContainerView::setGlobalOffsets(view, margins->left, margins->top, margins->right, margins->bottom);
  }>();
  // One gap serves both directions: the tabs lie in a single row or column.
  strips.provide<HVTabStripView::setTabGap,
                 [](HVView view, int32_t pixels) { HVTableContainerView::setGutters(view, pixels, pixels); }>();

  using namespace HVGenericTabView;
  HostTable& tabs = *gHVGenericTabViewFTab;
  tabs.provide<create, [](HVView strip, HSText title, HVIconBundle icon) {
    return newView<Tab>(strip, 0, utf8Of(title), icon);
  }>();
  tabs.provide<showTitle, [](HVView view, bool on) { widgetOf<Tab>(view).showTitle(on); }>();
  tabs.provide<setExecuteProc, [](HVView view, HavrView::ExecuteProcedure* procedure, void* clientData) {
    widgetOf<Tab>(view).execute = {procedure, clientData};
  }>();
  tabs.provide<setComputeMarkedProc, [](HVView view, HavrView::ConditionProcedure* procedure, void* clientData) {
    widgetOf<Tab>(view).setMarkedProcedure({{procedure, clientData}});
  }>();
}

}  // namespace viewer
