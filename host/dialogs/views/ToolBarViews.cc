// A toolbar inside a window of views. It is always docked there, and so has no close button and no menus of its own.
#include "host/api/views/Containers.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/view/menus/ToolbarWidgets.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Views.h"

namespace viewer {
namespace {

// The ToolbarWidget exists from build until dispose, while the handle of the toolbar stays for the
// whole life of the view, so getToolBar can be answered at any time.
class ToolBarView : public Widget, public OwnViewClass {
 public:
  explicit ToolBarView(HVToolbar shown) : toolbar(shown) { place().horizontal = Align::Fill; }

  const char* viewType() const override { return "HVToolBar"; }
  // May be called before build or after dispose, when there are no buttons to refresh.
  void askAgain() override {
    if (buttons_) buttons_->refresh();
  }

  const HVToolbar toolbar;

 private:
  GtkWidget* build() override {
    buttons_ = std::make_unique<ToolbarWidget>(toolbar, ToolbarWidget::OwnWidgets{});
    GtkWidget* const holder = gtk_vbox_new(FALSE, 0);
    gtk_box_pack_start(GTK_BOX(holder), buttons_->widget(), TRUE, TRUE, 0);
    gtk_widget_show(buttons_->widget());
    // Fills the buttons at once, so they do not wait for the first change to show their state.
    askAgain();
    followInterface(*this);
    return holder;
  }
  void dispose() override { buttons_.reset(); }

  std::unique_ptr<ToolbarWidget> buttons_;
};

}  // namespace

void provideToolBarViews() {
  using namespace HVToolBarView;
  HostTable& table = *gHVToolBarViewFTab;
  // Refused before a view is made, so nothing has to be undone.
  table.provide<create, [](HVView parent, HVToolbar toolbar) {
    if (!toolbar) raise(kErrorBadParameter, "there is no toolbar to show");
    return newView<ToolBarView>(parent, 0, toolbar);
  }>();
  table.provide<getToolBar, [](HVView view) { return widgetOf<ToolBarView>(view).toolbar; }>();
  // The view plays no part in the answer: it is the active document, whichever window the toolbar
  // stands in.
  table.provide<getDocument, [](HVView) { return activeDocument(); }>();
}

}  // namespace viewer
