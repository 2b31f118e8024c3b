#include "host/view/panels/PanelArea.h"

#include <algorithm>
#include <limits>

#include "host/core/cabinets/Preferences.h"
#include "host/view/menus/ToolbarWidgets.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/panels/PanelList.h"
#include "host/view/panels/Panels.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Signals.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

constexpr const char *kSection = "Panels", *kHeightKey = "Height", *kRoomKey = "Room";
constexpr int32_t kUsualHeight = 320;
constexpr int kLeastHeight = 110;
constexpr int kLeastRoomForPages = 100;

}  // namespace

PanelArea::PanelArea(GtkWidget* pages, std::function<void()> focusPages)
    : focusPages_(std::move(focusPages)),
      paned_(GTK_WIDGET(g_object_ref_sink(gtk_vpaned_new()))),
      column_(gtk_vbox_new(FALSE, 0)),
      header_(nullptr) {
  header_ = newHeader();  // not before the members have their first values, since it sets options_
  gtk_box_pack_start(GTK_BOX(column_), header_, FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(column_), gtk_hseparator_new(), FALSE, FALSE, 0);
  gtk_widget_show_all(column_);
  gtk_widget_hide(column_);
  gtk_widget_set_size_request(column_, -1, scaled(kLeastHeight));
  gtk_paned_pack1(GTK_PANED(paned_), pages, TRUE, FALSE);
  gtk_paned_pack2(GTK_PANED(paned_), column_, FALSE, FALSE);
  gtk_widget_show(paned_);
  connect<&PanelArea::resized>(paned_, "size-allocate", this);
  connect<&PanelArea::dividerReleased>(paned_, "button-release-event", this);
}

PanelArea::~PanelArea() {
  closeList();
  g_signal_handlers_disconnect_by_data(paned_, this);
  g_object_unref(paned_);
}

GtkWidget* PanelArea::newHeader() {
  GtkWidget* const label = gtk_hbox_new(FALSE, 2);
  gtk_box_pack_start(GTK_BOX(label), gtk_label_new("Options"), FALSE, FALSE, 2);
  gtk_box_pack_start(GTK_BOX(label), newArrow(), FALSE, FALSE, 2);
  options_ = gtk_button_new();
  gtk_container_add(GTK_CONTAINER(options_), label);
  gtk_button_set_relief(GTK_BUTTON(options_), GTK_RELIEF_NONE);
  gtk_button_set_focus_on_click(GTK_BUTTON(options_), FALSE);
  gtk_widget_set_tooltip_text(options_, "Options of this panel");
  frameFocus(options_);
  connect<&PanelArea::showOptions>(options_, "clicked", this);
  GtkWidget* const close = newCloseButton("Hide this panel");
  connect<&PanelArea::hide>(close, "clicked", this);

  GtkWidget* const header = gtk_hbox_new(FALSE, 0);
  gtk_box_pack_end(GTK_BOX(header), close, FALSE, FALSE, 2);
  gtk_box_pack_end(GTK_BOX(header), options_, FALSE, FALSE, 0);
  return header;
}

void PanelArea::closeList() {
  if (const auto list = std::exchange(list_, nullptr)) list->close();
}

void PanelArea::show(HVDoc document) {
  const std::shared_ptr<Panel> panel = shownPanelOf(document);
  if (panel == (list_ ? list_->panel() : nullptr)) return;
  if (list_ && list_->hasFocus()) focusPages_();
  closeList();
  gtk_widget_set_visible(column_, panel != nullptr);
  if (!panel) return;

  list_ = std::make_shared<PanelList>(panel);
  gtk_box_pack_start(GTK_BOX(column_), list_->widget(), TRUE, TRUE, 0);
  needsHeight_ = true;
  HVToolbar toolbar = panel->ask(panel->handler().getToolBar, HVView());
  if (!toolbar) toolbar = panel->handler().toolbar;
  if (toolbar != (toolbar_ ? toolbar_->toolbar() : nullptr)) {
    toolbar_ = toolbar ? std::make_unique<ToolbarWidget>(toolbar, ToolbarWidget::OwnWidgets()) : nullptr;
    if (toolbar_) {
      toolbar_->showLabels();
      gtk_box_pack_start(GTK_BOX(header_), toolbar_->widget(), TRUE, TRUE, 0);
      gtk_widget_show(toolbar_->widget());
    }
  }
  refresh();
}

void PanelArea::refresh() {
  if (!list_ || !toolbar_) return;
  const DocumentContext context(list_->panel()->document());
  toolbar_->refresh();
}

void PanelArea::showOptions() {
  if (const auto list = list_) list->showMenu(kPanelOptionsMenu, placeBelow(options_));
}

void PanelArea::hide() {
  if (list_) hidePanel(list_->panel()->document());
}

// The divider is placed by the height above it, which is known only once the window has its size. The panel gets at
// most half of the room, unless a person has given it more where there was no more room than now. What a small window
// has taken from it comes back with the room.
void PanelArea::resized(GtkAllocation* place) {
  const bool hasGrown = place->height > std::exchange(room_, place->height);
  if (place->height <= 1 || !list_) return;
  const bool isNew = std::exchange(needsHeight_, false);
  if (!isNew && !hasGrown) return;
  int divider = 0;
  gtk_widget_style_get(paned_, "handle-size", &divider, nullptr);
  const int above = place->height - divider - preferenceOr(kSection, kHeightKey, int32_t(scaled(kUsualHeight)));
  const bool isGivenHere = preferenceOr(kSection, kRoomKey, std::numeric_limits<int32_t>::max()) <= place->height;
  const int position = std::max(above, isGivenHere ? kLeastRoomForPages : (place->height - divider) / 2);
  if (isNew || position < gtk_paned_get_position(GTK_PANED(paned_)))
    gtk_paned_set_position(GTK_PANED(paned_), position);
}

gboolean PanelArea::dividerReleased(GdkEventButton* event) {
  if (event->window != gtk_paned_get_handle_window(GTK_PANED(paned_))) return FALSE;
  int divider = 0;
  gtk_widget_style_get(paned_, "handle-size", &divider, nullptr);
  setPreference(kSection, kHeightKey,
                int32_t(paned_->allocation.height - divider - gtk_paned_get_position(GTK_PANED(paned_))));
  setPreference(kSection, kRoomKey, int32_t(paned_->allocation.height));
  return FALSE;
}

}  // namespace viewer
