// The suite that builds views from the text of a layout.
#include "host/api/HavrSupport.h"
#include "host/api/dialogs/ResourceSuites.h"
#include "host/api/views/HVTreeView.h"
#include "host/api/views/StaticViews.h"
#include "host/core/Console.h"
#include "host/dialogs/suites/PluginResources.h"
#include "host/dialogs/suites/Suites.h"
#include "host/dialogs/views/ViewWindows.h"
#include "host/widgets/Views.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

// The other classes of view are the widgets that dialogs have too.
Widget* newOwnView(const LayoutElement& element, Widget& parent) {
  // Null leaves the element to the builder, which knows the remaining keywords.
  if (element.keyword == "html_view") return findWidget(HVHTMLView::create(viewOf(parent)));
  const bool isTree = element.keyword == "tree_view" || element.keyword == "hier_list_box";
  return isTree ? findWidget(HVTreeViewClass::create(viewOf(parent))) : nullptr;
}

// With a parent, the contents are built inside it and only the view is filled in; without one, a
// new window is made and only the window is filled in. The caller has to look at the field that
// fits its request.
void buildViews(HVPlYtMessage& message) {
  const LayoutElement layout = readLayout(message.layout ? message.layout : "");
  if (message.parent) {
    Box& root = buildContents(layout, &widgetOf(message.parent), &newOwnView);
    root.restyle().padding = marginsOf(layout);
    message.view = viewOf(root);
    return;
  }
  // Holds the window while fillWindow may still raise. It is released only when nothing is left to
  // do but hand its handle to the caller.
  OwnedWindow window(&Widget::make<Window>(nullptr));
  fillWindow(*window.get(), layout, &newOwnView);
  message.window = handleOfWindow(*window.release());
}

int32_t build(HVPlYtMessage* message) {
  // An error raised while building ends here and does not pass into the plug-in: its text goes to
  // the console and its code is the answer, where 0 means success.
  if (shielded([&] { buildViews(*message); })) return 0;
  char reason[1024];
  HavrSupport::errorText(lastErrorCode(), reason, sizeof reason);
  printLine(reason);
  return lastErrorCode();
}

}  // namespace

void provideViewLayouts() { suite("HV-PlYt Suite").provide<HVPlYtSuite::build, &build>(); }

}  // namespace viewer
