/*
 * Shows a toolbar record as a GTK toolbar, with one Item for each button. refresh() drives it all:
 * rebuild() brings the Items in line with the present buttons and keeps those that are unchanged,
 * each Item then asks its button whether it is visible, enabled and marked, and fitLabels() shares
 * out the room that is left among the labels. The buttons belong to others and their procedures
 * may change or delete them, so an Item checks with isCurrent() that its button is still the one
 * that it was made for.
 */
#include "host/view/menus/ToolbarWidgets.h"

#include <algorithm>

#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/page/Canvases.h"
#include "host/view/render/PageRenderer.h"
#include "host/widgets/Box.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Icons.h"
#include "host/widgets/Labels.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

constexpr int32_t kNormalIcon = 1, kDisabledIcon = 2;  // as plug-ins draw them
// From this priority on, a button shows its label beside the icon even when showLabels() was not
// called.
constexpr int16_t kLabelAlways = 1000;                 // a priority
constexpr int kSeparatorWidth = 12, kToolbarMargins = 8;

// The button is null for a click on the bar itself. An empty menu is not opened. The reference
// lasts as long as runMenu() does.
void showContextMenu(HVToolButton button, const MenuPlace& place) {
  if (const Reference<HVMenuRec> menu = contextMenuOf(button); !menu->items.empty()) runMenu(menu.get(), place);
}

GtkToolItem* newWarning(const std::string& text) {
  GtkWidget* const label = gtk_label_new(text.c_str());
  const GdkColor color = resolved(ThemeColor::Warning);
  gtk_widget_modify_fg(label, GTK_STATE_NORMAL, &color);
  gtk_misc_set_padding(GTK_MISC(label), kToolbarMargins, kToolbarMargins);
  GtkToolItem* const item = gtk_tool_item_new();
  gtk_container_add(GTK_CONTAINER(item), label);
  gtk_widget_show_all(GTK_WIDGET(item));
  return item;
}

}  // namespace

// The widgets of one button: itself, and the arrow that opens its menu or flyout. Calling the button's procedures may
// destroy the button, and this with it.
class ToolbarWidget::Item {
 public:
  Item(HVToolButton button, const OwnWidgets& ownWidgets);
  ~Item() {
    // The box of views goes first, while the tool item that contains it still exists.
    if (views_) views_->destroy();
    for (GtkToolItem* widget : widgets()) gtk_widget_destroy(GTK_WIDGET(widget));
  }
  Item(const Item&) = delete;
  Item& operator=(const Item&) = delete;

  // The same pointer is not enough: a button that was changed has another build number, and then
  // its widgets must be made again.
  bool shows(HVToolButton button) const { return button == button_ && button->build == build_; }
  std::vector<GtkToolItem*> widgets() const { return arrow_ ? std::vector{main_, arrow_} : std::vector{main_}; }
  void refresh();

  int16_t labelPriority() const { return isButton(button_) ? button_->labelPriority : int16_t(0); }
  int widthWithoutLabel() const;
  int labelWidth() const;  // 0 for one that has no label beside an icon
  void showAsPushButton() const;
  void showLabel(bool on) const { gtk_tool_item_set_is_important(main_, on); }

 private:
  // The button may be gone, so isButton() has to come first; only after it may the fields be read.
  bool isCurrent() const { return isButton(button_) && shows(button_); }
  void makeButton();
  void makeViews();
  GtkWidget* newPicture();
  void measurePicture();
  gboolean paintPicture(GdkEventExpose* event);
  void clicked();
  void dropDown();
  gboolean pressed(GdkEventButton* event);
  gboolean menuKeyTyped();
  gboolean overflowed();
  static gboolean fillTooltip(GtkWidget*, int, int, gboolean, GtkTooltip* tooltip, Item* item);

  // A plain pointer that does not keep the button alive.
  const HVToolButton button_;
  const uint64_t build_;
  // The look at the last measurement; refresh() compares it with the button's to see whether the
  // picture must be measured and painted again.
  uint64_t look_;
  GtkToolItem* main_ = nullptr;
  // Null for a button with neither menu nor flyout.
  GtkToolItem* arrow_ = nullptr;
  // Set only when the button brings an icon or draws itself; null beside the host's own icons,
  // separators and views.
  GtkWidget* picture_ = nullptr;
  WidgetPtr<Box> views_;
  // True while refresh() sets the mark. GTK then sends "clicked" as if the user had pressed the
  // button, and clicked() must ignore that.
  bool isBeingMarked_ = false;
};

ToolbarWidget::Item::Item(HVToolButton button, const OwnWidgets& ownWidgets)
    : button_(button), build_(button->build), look_(button->look) {
  // A widget of the host's own, found by the button's name, goes before all that the button says
  // about itself. Toolbars other than the main one have an empty table here.
  if (const auto own = ownWidgets.find(atomText(button->name)); own != ownWidgets.end()) {
    main_ = gtk_tool_item_new();
    gtk_container_add(GTK_CONTAINER(main_), own->second());
  } else if (button->isSeparator) {
    main_ = gtk_separator_tool_item_new();
  } else if (button->createView) {
    makeViews();
  } else {
    makeButton();
  }
  for (GtkToolItem* widget : widgets()) {
    gtk_tool_item_set_homogeneous(widget, FALSE);
    // Showing everything inside would also show views that the plug-in has hidden. For a button
    // with views, refresh() shows the tool item alone.
    if (!views_) gtk_widget_show_all(GTK_WIDGET(widget));
  }
}

void ToolbarWidget::Item::makeViews() {
  views_ = &Widget::make<Box>(nullptr, Box::kRow);
  // The procedure puts its views into the box, and may also get rid of it; hence the test of
  // views_ below, which leaves the tool item empty in that case.
  button_->createView.run(handleOf<HVView>(views_.get()));
  main_ = gtk_tool_item_new();
  connect<&Item::overflowed>(main_, "create-menu-proxy", this);
  if (!views_) return;
  // Leaves the views at the size they ask for, at the left and halfway down the bar.
  GtkWidget* const middle = gtk_alignment_new(0, 0.5, 0, 0);
  gtk_container_add(GTK_CONTAINER(middle), views_->gtk());
  gtk_container_add(GTK_CONTAINER(main_), middle);
  gtk_widget_show(middle);
}

// A button shows its icon, and its label only when it has none or insists.
void ToolbarWidget::Item::makeButton() {
  // Whether the button can be marked is settled here, once; refresh() only sets the mark.
  main_ = button_->marked ? gtk_toggle_tool_button_new() : gtk_tool_button_new(nullptr, nullptr);
  GtkWidget* const icon = button_->icon || button_->draw ? newPicture() : newOwnIcon(atomText(button_->name));
  gtk_tool_button_set_icon_widget(GTK_TOOL_BUTTON(main_), icon);
  gtk_tool_button_set_use_underline(GTK_TOOL_BUTTON(main_), TRUE);
  // The help text stands in for a missing label, so that a button without an icon still has
  // something to show.
  gtk_tool_button_set_label(GTK_TOOL_BUTTON(main_),
                            withMnemonic(button_->label.empty() ? button_->helpText : button_->label).c_str());
  // In the style of this toolbar, GTK writes the label beside the icon only for items that are
  // "important". fitLabels() later uses the same switch.
  gtk_tool_item_set_is_important(
      main_, icon == nullptr || (button_->labelPriority >= kLabelAlways && !button_->label.empty()));
  connect<&Item::clicked>(main_, "clicked", this);
  connect<&Item::overflowed>(main_, "create-menu-proxy", this);
  // The press and the menu key arrive at the button inside the tool item, so the handlers are
  // connected there.
  GtkWidget* const inner = gtk_bin_get_child(GTK_BIN(main_));
  frameFocus(inner);
  connect<&Item::pressed>(inner, "button-press-event", this);
  connect<&Item::menuKeyTyped>(inner, "popup-menu", this);
  if (button_->willShowTooltip) g_signal_connect(inner, "query-tooltip", G_CALLBACK(&fillTooltip), this);
  // People who have clicked the button know what it is, and the tip would cover the bar or the dialog that the click
  // has brought. A dialog takes the pointer from the button, too, but that is no way to come back for the tip.
  g_signal_connect(inner, "pressed",
                   G_CALLBACK(+[](GtkWidget* clicked) { gtk_widget_set_has_tooltip(clicked, FALSE); }), nullptr);
  const auto crossed = +[](GtkWidget* button, GdkEventCrossing* event) -> gboolean {
    if (event->mode == GDK_CROSSING_NORMAL) gtk_widget_set_has_tooltip(button, TRUE);
    return FALSE;
  };
  g_signal_connect(inner, "enter-notify-event", G_CALLBACK(crossed), nullptr);
  g_signal_connect(inner, "leave-notify-event", G_CALLBACK(crossed), nullptr);
  if (!button_->menu && !button_->flyout) return;
  arrow_ = gtk_tool_button_new(newArrow(), "More");
  frameFocus(gtk_bin_get_child(GTK_BIN(arrow_)));
  const std::string& owner = button_->label.empty() ? button_->helpText : button_->label;
  // An arrow has no text of its own; one beside the button "&Sign" is read out as "More for Sign".
  atk_object_set_name(gtk_widget_get_accessible(gtk_bin_get_child(GTK_BIN(arrow_))),
                      ("More for " + withoutMnemonic(owner)).c_str());
  connect<&Item::dropDown>(arrow_, "clicked", this);
  // TRUE tells GTK that this is dealt with, so the arrow gets no entry in the menu at the end of
  // the bar.
  g_signal_connect(arrow_, "create-menu-proxy", G_CALLBACK(+[](GtkToolItem*, gpointer) { return TRUE; }), nullptr);
}

// When there is no picture, GTK shows the help text as for any button.
gboolean ToolbarWidget::Item::fillTooltip(GtkWidget*, int, int, gboolean, GtkTooltip* tooltip, Item* item) {
  constexpr int kTextWidth = 280;
  // The procedure called next may delete the button and the item with it. After it, only this copy
  // of the pointer is used, and isButton() is asked before the fields are read.
  const HVToolButton button = item->button_;
  if (item->isCurrent()) button->willShowTooltip.run(button);
  if (!isButton(button) || !button->tooltipPicture) return FALSE;
  const Surface picture = button->tooltipPicture;
  GtkWidget *const column = gtk_vbox_new(FALSE, 6), *const text = gtk_label_new(button->helpText.c_str());
  gtk_label_set_line_wrap(GTK_LABEL(text), TRUE);
  gtk_widget_set_size_request(text, scaled(kTextWidth), -1);
  gtk_container_add(GTK_CONTAINER(column), newDrawing(cairo_image_surface_get_width(picture.get()),
                                                      cairo_image_surface_get_height(picture.get()),
                                                      [picture](cairo_t* cairo, int, int, const GdkColor&) {
                                                        cairo_set_source_surface(cairo, picture.get(), 0, 0);
                                                        cairo_paint(cairo);
                                                      }));
  gtk_container_add(GTK_CONTAINER(column), text);
  gtk_widget_show_all(column);
  gtk_tooltip_set_custom(tooltip, column);
  return TRUE;
}

// The width that the label adds when it is shown: the text and the gap between it and the icon.
int ToolbarWidget::Item::labelWidth() const {
  if (!picture_ || !isButton(button_) || button_->label.empty() || !gtk_widget_get_visible(GTK_WIDGET(main_))) return 0;
  PangoLayout* const layout = gtk_widget_create_pango_layout(GTK_WIDGET(main_), button_->label.c_str());
  int width = 0, spacing = 0;
  pango_layout_get_pixel_size(layout, &width, nullptr);
  g_object_unref(layout);
  gtk_widget_style_get(GTK_WIDGET(main_), "icon-spacing", &spacing, nullptr);
  return width + spacing;
}

// Gives the same result whether or not the label shows at the moment, so fitLabels() does not
// swing between two states: a button that asks for 90 with a label of 50, and for 40 without it,
// counts as 40 both times. A hidden button adds nothing; a separator counts with a fixed width,
// not with what it asks for.
int ToolbarWidget::Item::widthWithoutLabel() const {
  int width = gtk_tool_item_get_is_important(main_) ? -labelWidth() : 0;
  for (GtkToolItem* widget : widgets()) {
    GtkRequisition size{};
    if (gtk_widget_get_visible(GTK_WIDGET(widget))) gtk_widget_size_request(GTK_WIDGET(widget), &size);
    width += GTK_IS_SEPARATOR_TOOL_ITEM(widget) ? kSeparatorWidth : size.width;
  }
  return width;
}

void ToolbarWidget::Item::showAsPushButton() const {
  // Separators, views and the host's own widgets are left alone, as are buttons that have no label
  // to show.
  if (!GTK_IS_TOOL_BUTTON(main_) || !isButton(button_) || button_->label.empty()) return;
  showLabel(true);
  gtk_container_set_border_width(GTK_CONTAINER(main_), 2);
  gtk_button_set_relief(GTK_BUTTON(gtk_bin_get_child(GTK_BIN(main_))), GTK_RELIEF_NORMAL);
}

GtkWidget* ToolbarWidget::Item::newPicture() {
  picture_ = gtk_image_new();
  connect<&Item::paintPicture>(picture_, "expose-event", this);
  measurePicture();
  return picture_;
}

// Fixes the size that the image asks for, which paintPicture() reads again as the size of the
// picture.
void ToolbarWidget::Item::measurePicture() {
  int32_t width = 0, height = 0;
  withMeasuringCanvas([&](HVCanvas canvas) {
    if (button_->measure)
      button_->measure.run(canvas, &width, &height);
    else
      HavrViewUserInterface::measureIcon(canvas, button_->icon, &width, &height);
  });
  gtk_widget_set_size_request(picture_, width, height);
}

gboolean ToolbarWidget::Item::paintPicture(GdkEventExpose* event) {
  // TRUE leaves the place blank until a refresh replaces the widget; the old button must not be
  // asked to draw.
  if (!isCurrent()) return TRUE;
  GtkAllocation place;
  gtk_widget_get_allocation(picture_, &place);
  int width = 0, height = 0;
  gtk_widget_get_size_request(picture_, &width, &height);
  // Centres the picture in its place: 24 wide in a place that starts at 10 and is 40 wide, it
  // begins at 10 + 16 / 2 = 18. The image has no window of its own, so this counts from the window
  // around it.
  const int left = place.x + (place.width - width) / 2, top = place.y + (place.height - height) / 2;
  const int32_t state = gtk_widget_is_sensitive(picture_) ? kNormalIcon : kDisabledIcon;
  cairo_t* const cairo = gdk_cairo_create(event->window);
  gdk_cairo_rectangle(cairo, &place);  // what lies beside it would stay when it moves
  cairo_clip(cairo);
  // Under the pointer some themes turn light and dark round.
  withCanvas(cairo, textColorOf(picture_), [&](HVCanvas canvas) {
    if (button_->draw)
      button_->draw.run(canvas, width, height, left, top, state);
    else
      HavrViewUserInterface::drawIcon(canvas, button_->icon, state, left, top, nullptr);
  });
  cairo_destroy(cairo);
  return TRUE;
}

void ToolbarWidget::Item::clicked() {
  if (isBeingMarked_ || !isCurrent()) return;
  interfaceChanged();  // GTK has changed the mark, whatever the button makes of the click
  // A button without a command of its own opens its menu or flyout wherever it is clicked, as its
  // arrow does.
  if (button_->execute)
    pressButton(button_);
  else
    dropDown();
}

// The menu runs a main loop in which the toolbar may be rebuilt and this object destroyed, so
// nothing here is touched after runMenu().
void ToolbarWidget::Item::dropDown() {
  if (const Reference<HVMenuRec> menu = isCurrent() ? dropDownMenuOf(button_) : nullptr)
    runMenu(menu.get(), placeBelow(GTK_WIDGET(main_)));
}

gboolean ToolbarWidget::Item::pressed(GdkEventButton* event) {
  // Only a single press of the right button is taken. The rest, also the extra events of a double
  // click, goes on to GTK, which needs it to work the button.
  if (event->type != GDK_BUTTON_PRESS || event->button != 3) return FALSE;
  showContextMenu(button_, {int(event->x_root), int(event->y_root), event->button});
  return TRUE;
}

gboolean ToolbarWidget::Item::menuKeyTyped() {
  showContextMenu(button_, placeBelow(GTK_WIDGET(main_)));
  return TRUE;
}

// Views that only show something have no place in the menu.
gboolean ToolbarWidget::Item::overflowed() {
  // Null as the entry tells GTK to leave the button out of the menu at the end of the bar. The
  // entry's widget holds its own reference to the item made here, which outlasts this statement
  // only through it.
  const bool canBeChosen = isCurrent() && (!views_ || button_->execute);
  gtk_tool_item_set_proxy_menu_item(main_, "button",
                                    canBeChosen ? newMenuItemWidget(newMenuItemOf(button_, true).get()) : nullptr);
  return TRUE;
}

void ToolbarWidget::Item::refresh() {
  // The conditions are asked first and their answers kept, because they are procedures of the
  // plug-in. No widget is touched before the test below.
  const bool visible = isVisible(button_);
  const bool enabled = visible && button_->enabled.holds(true);
  const bool marked = visible && isButton(button_) && button_->marked.holds(false);
  if (!isCurrent()) return;  // one of its own procedures has changed it
  gtk_widget_set_visible(GTK_WIDGET(main_), visible);
  if (arrow_)
    gtk_widget_set_visible(GTK_WIDGET(arrow_), visible && (button_->menu || !button_->flyout->buttons.empty()));
  gtk_widget_set_sensitive(GTK_WIDGET(main_), enabled);
  if (arrow_) gtk_widget_set_sensitive(GTK_WIDGET(arrow_), enabled || button_->menu);  // each item knows by itself
  if (GTK_IS_TOOL_BUTTON(main_)) {
    gchar* const shown = gtk_widget_get_tooltip_text(gtk_bin_get_child(GTK_BIN(main_)));
    // The text is set only when it differs from the one that GTK has.
    if (button_->helpText != (shown ? shown : "")) gtk_tool_item_set_tooltip_text(main_, button_->helpText.c_str());
    g_free(shown);
  }
  if (GTK_IS_TOGGLE_TOOL_BUTTON(main_)) {
    isBeingMarked_ = true;
    gtk_toggle_tool_button_set_active(GTK_TOGGLE_TOOL_BUTTON(main_), marked);
    isBeingMarked_ = false;
  }
  // Stores the new look and compares the old one with it in one step. Only a picture made by
  // newPicture() has to follow the change.
  if (std::exchange(look_, button_->look) != button_->look && picture_) {
    measurePicture();
    gtk_widget_queue_draw(picture_);
  }
}

// --- The toolbar -------------------------------------------------------------------------------------------

ToolbarWidget::ToolbarWidget(HVToolbar toolbar, OwnWidgets ownWidgets)
    : toolbar_(toolbar),
      ownWidgets_(toolbar == mainToolbar() ? std::move(ownWidgets) : OwnWidgets()),
      widget_(gtk_toolbar_new()) {
  // Turns the floating reference of the new widget into one that this object owns until its
  // destructor.
  g_object_ref_sink(widget_);
  gtk_toolbar_set_style(GTK_TOOLBAR(widget_), GTK_TOOLBAR_BOTH_HORIZ);
  atk_object_set_name(gtk_widget_get_accessible(widget_), withoutMnemonic(toolbar->title).c_str());
  g_signal_connect(widget_, "popup-context-menu",
                   G_CALLBACK(+[](GtkWidget* widget, int x, int y, int button, gpointer) {
                     // GTK gives a negative button when the keyboard asks for the menu. There is
                     // no pointer position then, so the menu opens below the bar.
                     showContextMenu(nullptr, button < 0 ? placeBelow(widget) : MenuPlace{x, y, guint(button)});
                     return TRUE;
                   }),
                   nullptr);
  connect<&ToolbarWidget::fitLabels>(widget_, "size-allocate", this);
  // The warning takes place 0 for good; rebuild() counts the buttons from 1 when there is one.
  if (!toolbar->warning.empty()) gtk_toolbar_insert(GTK_TOOLBAR(widget_), newWarning(toolbar->warning), 0);
  rebuild();
}

ToolbarWidget::~ToolbarWidget() {
  // The items destroy their tool items themselves, through plain pointers, so they have to go
  // while the toolbar still holds those widgets.
  items_.clear();
  gtk_widget_destroy(widget_);
  g_object_unref(widget_);
}

// The widgets of buttons that have not changed stay: they may have the keyboard, or hold views of a plug-in.
void ToolbarWidget::rebuild() {
  // First drops the items whose button is gone or changed, then walks the buttons in order, so
  // that before each step the items up to i already match.
  const std::vector<HVToolButton> buttons = buttonsOf(toolbar_);
  std::erase_if(items_, [&](const auto& item) {
    return std::ranges::none_of(buttons, [&](HVToolButton button) { return item->shows(button); });
  });
  int place = toolbar_->warning.empty() ? 0 : 1;
  // Making an item may run a plug-in's procedure, which may delete buttons that are still in this
  // copy of the list; the walk stops at the first such button.
  for (std::size_t i = 0; i < buttons.size() && isButton(buttons[i]); ++i) {
    // An item out of order is dropped and made anew in its new place. When "A, B, C" becomes "A,
    // C, B", C is made again at 1, and B, which has slid to 2, stays.
    if (i < items_.size() && !items_[i]->shows(buttons[i]))
      std::erase_if(items_, [&](const auto& item) { return item->shows(buttons[i]); });  // it has moved
    const bool isNew = i == items_.size() || !items_[i]->shows(buttons[i]);
    if (isNew) items_.insert(items_.begin() + std::ptrdiff_t(i), std::make_unique<Item>(buttons[i], ownWidgets_));
    // Places count widgets, not buttons: one with an arrow takes two. Widgets that stay are
    // counted as well, so that a new one lands after them.
    for (GtkToolItem* widget : items_[i]->widgets()) {
      if (isNew) gtk_toolbar_insert(GTK_TOOLBAR(widget_), widget, place);
      place++;
    }
  }
}

void ToolbarWidget::refresh() {
  rebuild();
  for (const auto& item : items_) item->refresh();
  // Repeated at each refresh, since rebuild() may have made new buttons that do not look like this
  // yet.
  if (standsInRow_)
    for (const auto& item : items_) item->showAsPushButton();
  // Buttons may have appeared or gone while the bar kept its size, and then no "size-allocate"
  // need come.
  fitLabels(&widget_->allocation);
}

// Lets labels of lower priority appear, too, where there is room; it shows at the next call of
// fitLabels().
void ToolbarWidget::showLabels() { showsLabels_ = true; }

void ToolbarWidget::standInRow() {
  standsInRow_ = true;
  gtk_toolbar_set_show_arrow(GTK_TOOLBAR(widget_), FALSE);
  const auto drawOnlyButtons = +[](GtkWidget* toolbar, GdkEventExpose* event, gpointer) {
    // Calls the drawing of a plain container, which paints the children, and answers TRUE, which
    // keeps the toolbar's own handler from painting its background and frame.
    return GTK_WIDGET_CLASS(g_type_class_peek(GTK_TYPE_CONTAINER))->expose_event(toolbar, event) || TRUE;
  };
  g_signal_connect(widget_, "expose-event", G_CALLBACK(drawOnlyButtons), nullptr);
}

// A label gives way before a button has to hide behind the arrow at the end.
void ToolbarWidget::fitLabels(GtkAllocation* place) {
  if (standsInRow_) return;
  // An example: 200 wide leaves 192, and buttons that need 120 without labels leave 72. Of two
  // labels of 40 each, the one with the higher priority brings this to 32 and shows; the other
  // brings it to -8 and does not.
  int room = place->width - kToolbarMargins;
  std::vector<const Item*> labelled;
  for (const auto& item : items_) {
    room -= item->widthWithoutLabel();
    if (item->labelWidth() > 0 && (showsLabels_ || item->labelPriority() >= kLabelAlways))
      labelled.push_back(item.get());
  }
  // Highest priority first; among equals the order in the bar decides.
  std::ranges::stable_sort(labelled, std::greater(), &Item::labelPriority);
  for (const Item* item : labelled) {
    // Also taken off for a label that does not fit, so once one is left out, those after it are,
    // too, and a narrow label cannot overtake a more important one.
    room -= item->labelWidth();
    item->showLabel(room >= 0);
  }
}

}  // namespace viewer
