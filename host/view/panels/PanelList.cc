// Which rows have views, and where they lie. PanelListInput.cc has the mouse and the keyboard.
#include "host/view/panels/PanelList.h"

#define GTK_TEXT_USE_INTERNAL_UNSUPPORTED_API  // for the lines of long texts
#include <gtk/gtktextlayout.h>

#include <algorithm>
#include <cmath>
#include <ranges>
#include <vector>

#include "host/view/window/FocusRound.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Signals.h"
#include "host/widgets/editor/RichLabel.h"

namespace viewer {
namespace {

constexpr int kWidthBeforeLayout = 600;
constexpr int kScrollStep = 24;
constexpr int kBeforeRepaint = GTK_PRIORITY_RESIZE + 5;
constexpr double kSelectionTint = 0.2, kSelectionTintWithoutFocus = 0.11;
constexpr size_t kLongestDescription = 500;

// A container with a window of its own that asks for no room and leaves the places of its children to its owner.
GtkWidget* newCanvas() {
  static const GType type = g_type_register_static_simple(
      GTK_TYPE_FIXED, "MarqelPanelCanvas", sizeof(GtkFixedClass),
      [](gpointer made, gpointer) {
        GTK_WIDGET_CLASS(made)->size_request = [](GtkWidget*, GtkRequisition* size) { *size = {}; };
        GTK_WIDGET_CLASS(made)->size_allocate = [](GtkWidget* canvas, GtkAllocation* place) {
          gtk_widget_set_allocation(canvas, place);
          if (GdkWindow* window = gtk_widget_get_window(canvas))
            gdk_window_move_resize(window, place->x, place->y, place->width, place->height);
        };
      },
      sizeof(GtkFixed), nullptr, GTypeFlags(0));
  GtkWidget* const canvas = GTK_WIDGET(g_object_new(type, nullptr));
  gtk_widget_set_has_window(canvas, TRUE);
  gtk_widget_set_can_focus(canvas, TRUE);
  gtk_widget_add_events(canvas, GDK_BUTTON_PRESS_MASK | GDK_SCROLL_MASK | GDK_FOCUS_CHANGE_MASK);
  atk_object_set_role(gtk_widget_get_accessible(canvas), ATK_ROLE_LIST);
  return canvas;
}

template <class Map>
std::vector<HVPanelItem> itemsOf(const Map& rows) {
  const auto keys = std::views::keys(rows);
  return {keys.begin(), keys.end()};
}

}  // namespace

PanelList::PanelList(std::shared_ptr<Panel> panel)
    : panel_(std::move(panel)),
      widget_(GTK_WIDGET(g_object_ref_sink(gtk_hbox_new(FALSE, 0)))),
      canvas_(GTK_WIDGET(g_object_ref_sink(newCanvas()))),
      adjustment_(GTK_ADJUSTMENT(g_object_ref_sink(gtk_adjustment_new(0, 0, 0, kScrollStep, 0, 0)))),
      toReveal_(panel_->cursor()) {
  gtk_box_pack_start(GTK_BOX(widget_), canvas_, TRUE, TRUE, 0);
  gtk_box_pack_start(GTK_BOX(widget_), gtk_vscrollbar_new(adjustment_), FALSE, FALSE, 0);
  gtk_widget_show_all(widget_);
  joinFocusRound(widget_, canvas_);
  connect<&PanelList::resized>(canvas_, "size-allocate", this);
  connect<&PanelList::paintBelowRows>(canvas_, "expose-event", this);
  connectAfter<&PanelList::paintAboveRows>(canvas_, "expose-event", this);
  connect<&PanelList::wheelTurned>(canvas_, "scroll-event", this);
  connect<&PanelList::pressedBesideRows>(canvas_, "button-press-event", this);
  connect<&PanelList::focusChanged>(canvas_, "focus-in-event", this);
  connect<&PanelList::focusChanged>(canvas_, "focus-out-event", this);
  connect<&PanelList::focusEntered>(canvas_, "set-focus-child", this);
  connect<&PanelList::scrolled>(adjustment_, "value-changed", this);
  panel_->setDisplay(this);
}

PanelList::~PanelList() {
  close();
  g_object_unref(adjustment_);
  g_object_unref(canvas_);
  g_object_unref(widget_);
}

void PanelList::close() {
  if (std::exchange(isClosed_, true)) return;
  while (!rows_.empty()) detach(rows_.begin()->first);
  panel_->setDisplay(nullptr);
  if (updateSource_) g_source_remove(std::exchange(updateSource_, 0));
  g_signal_handlers_disconnect_by_data(canvas_, this);
  g_signal_handlers_disconnect_by_data(adjustment_, this);
  gtk_widget_destroy(widget_);
}

int PanelList::width() const { return canvas_->allocation.width > 1 ? canvas_->allocation.width : kWidthBeforeLayout; }
int PanelList::height() const { return canvas_->allocation.height; }

// --- Rows that come and go -------------------------------------------------------------------------

void PanelList::attach(HVPanelItem item) {
  if (isClosed_ || rows_.contains(item)) return;
  Box& view = Widget::make<Box>(nullptr);
  view.restyle().horizontal = Align::Fill;
  for (WidgetEvent event : {WidgetEvent::Click, WidgetEvent::DoubleClick, WidgetEvent::RightClick})
    view.on(event, [this, item](Widget&) { rowClicked(item, *currentClick()); });
  view.whenLayoutChanges = [this] { rowsChanged(); };
  rows_[item].view = &view;
  const WidgetPtr<Box> made = &view;
  panel_->ask(panel_->handler().items->attachView, item, handleOf<HVView>(&view));
  if (made) gtk_fixed_put(GTK_FIXED(canvas_), made->gtk(), 0, 0);  // now: each change of a GTK widget has its price
  measure(item);
}

void PanelList::detach(HVPanelItem item) {
  const auto row = rows_.extract(item);
  if (!row) return;
  const WidgetPtr<Box> view = row.mapped().view;
  panel_->ask(panel_->handler().items->detachView, item);
  if (!view) return;
  if (view->hasFocus()) takeFocus();
  view->whenLayoutChanges = nullptr;
  view->destroy();
}

void PanelList::measure(HVPanelItem item) {
  const auto row = rows_.find(item);
  if (row == rows_.end() || !row->second.view) return;
  const int wanted = row->second.view->heightAt(width());
  panel_->items().setHeight(panel_->item(item), std::max(1, wanted));
}

// --- Laying them out -------------------------------------------------------------------------------

void PanelList::rowsChanged() {
  if (updateSource_ || isClosed_) return;
  updateSource_ = g_idle_add_full(
      kBeforeRepaint,
      [](gpointer list) -> gboolean {
        static_cast<PanelList*>(list)->updateSource_ = 0;
        static_cast<PanelList*>(list)->update();
        return G_SOURCE_REMOVE;
      },
      this, nullptr);
}

// Brings the row into view at once, so that an editor in it can take the very next key.
void PanelList::reveal(HVPanelItem item) {
  toReveal_ = item;
  rowsChanged();
  update();
}

void PanelList::update() {
  if (isUpdating_ || isClosed_ || panel_->isSuspended()) return;
  const auto alive = shared_from_this();
  isUpdating_ = true;
  shielded([&] {
    Anchor anchor = anchorOnScreen();
    panel_->estimateHeights();
    for (HVPanelItem item : itemsOf(rows_)) measure(item);
    const HVPanelItem wanted = height() > 1 ? std::exchange(toReveal_, {}) : toReveal_;
    if (panel_->items().find(wanted)) anchor = anchorToReveal(wanted, anchor);
    fillScreen(anchor);
    dropUnseen();
    placeRows();
    if (isClosed_) return;
    updateScrollBar();
    describeCursorRow();
    gtk_widget_queue_draw(canvas_);
  });
  size_ = {width(), height()};
  staysAtEnd_ = isUpdating_ = false;
  // Rows that were built have asked for an update; this one has taken them in.
  if (updateSource_) g_source_remove(std::exchange(updateSource_, 0));
  if (const auto click = std::exchange(clickIntoText_, {}); click && !isClosed_) putCaretAt(*click);
  if (std::exchange(followsCaret_, false) && !isClosed_) scrollToCaret();
}

// Answers the row that keeps its place on the screen: the one that the keys are on if it is selected, else the highest.
// At the very top only a selected row does, for new rows shall come into sight there. The row that follows a deleted
// one takes its place.
PanelList::Anchor PanelList::anchorOnScreen() {
  Anchor best;
  for (const auto& [item, row] : rows_) {
    const PanelItem& known = panel_->item(item);
    const bool isSeen = row.isPlaced && row.y + known.height() > 0 && row.y < height();
    if (!isSeen || panel_->items().placeOf(known).isHidden) continue;
    if (item == panel_->cursor() && known.isSelected()) return {item, row.y};
    if (!best.item || row.y < best.y) best = {item, row.y};
  }
  if (top_ == 0) return {};
  if (const PanelItem* const first = best.item ? nullptr : panel_->items().at(top_))
    return {first->handle(), panel_->items().placeOf(*first).top - top_};
  return best;
}

PanelList::Anchor PanelList::anchorToReveal(HVPanelItem item, const Anchor& present) {
  attach(item);
  fillScreen(present);
  const PanelItem& row = panel_->item(item);
  const int64_t y = panel_->items().placeOf(row).top - top_;
  const int64_t spare = height() - row.height();  // negative for a row that is higher than the list
  if (y > std::max<int64_t>(spare, 0)) return {item, std::max<int64_t>(spare, 0)};
  // The header of a group comes along with its first row.
  const PanelItem* const above = row.parent();
  const int64_t room = above && above->firstChild() == &row && above->height() <= spare ? above->height() : 0;
  return {item, y < std::min<int64_t>(spare, 0) ? room : y};
}

void PanelList::settleOn(const Anchor& anchor) {
  ItemTree& items = panel_->items();
  const int64_t last = std::max<int64_t>(0, items.height() - height());
  if (const PanelItem* const row = items.find(anchor.item)) top_ = items.placeOf(*row).top - anchor.y;
  top_ = staysAtEnd_ ? last : std::clamp<int64_t>(top_, 0, last);
}

// Each new row has another height than was estimated, and widens the columns of its siblings.
void PanelList::fillScreen(const Anchor& anchor) {
  ItemTree& items = panel_->items();
  const auto nextMissing = [&]() -> HVPanelItem {
    settleOn(anchor);
    for (int64_t y = top_; y < top_ + height();) {
      const PanelItem* const row = items.at(y);
      if (!row || !rows_.contains(row->handle())) return handleOf(row);
      y = items.placeOf(*row).top + row->height();
    }
    return {};
  };
  for (HVPanelItem item = nextMissing(); item && !isClosed_; item = nextMissing()) {
    attach(item);
    if (nextMissing()) continue;
    for (HVPanelItem each : itemsOf(rows_)) measure(each);
  }
}

void PanelList::dropUnseen() {
  for (HVPanelItem item : itemsOf(rows_)) {
    const auto row = rows_.find(item);
    if (row == rows_.end()) continue;
    const PanelItem& known = panel_->item(item);
    const ItemTree::Place place = panel_->items().placeOf(known);
    row->second.y = place.top - top_;
    row->second.isPlaced = true;
    const bool isSeen = row->second.y + known.height() > 0 && row->second.y < height();
    const bool isTypedInto = row->second.view && row->second.view->hasFocus();
    if (place.isHidden || !(isSeen || isTypedInto || item == toReveal_)) detach(item);
  }
}

void PanelList::placeRows() {
  for (const auto& [item, row] : rows_) {
    if (!row.view) continue;
    const int rowHeight = panel_->item(item).height();
    const auto y = int(std::clamp<int64_t>(row.y, -rowHeight, height()));
    GtkRequisition unused;
    gtk_widget_size_request(row.view->gtk(), &unused);
    GtkAllocation place{0, y, width(), rowHeight};
    gtk_widget_size_allocate(row.view->gtk(), &place);
  }
}

void PanelList::resized(GtkAllocation*) {
  if (size_ != std::pair(width(), height())) return rowsChanged();
  if (!isUpdating_) placeRows();
}

// --- Scrolling -------------------------------------------------------------------------------------

void PanelList::updateScrollBar() {
  const double page = height();
  gtk_adjustment_configure(adjustment_, double(top_), 0, std::max(page, double(panel_->items().height())), kScrollStep,
                           std::max<double>(kScrollStep, page - kScrollStep), page);
}

void PanelList::scrolled() {
  if (isUpdating_) return;
  const int64_t wanted = std::llround(gtk_adjustment_get_value(adjustment_));
  scrollBy(wanted - top_);
}

void PanelList::scrollBy(int64_t distance) {
  const int64_t last = std::max<int64_t>(0, panel_->items().height() - height());
  distance = std::clamp<int64_t>(top_ + distance, 0, last) - top_;
  if (distance == 0) return;
  top_ += distance;
  staysAtEnd_ = top_ == last;
  for (auto& [item, row] : rows_) row.y -= distance;
  rowsChanged();
}

void PanelList::followCaret() {
  followsCaret_ = true;
  rowsChanged();
}

GtkTextView* PanelList::editor() const {
  GtkWidget* const focus = hasFocus() ? gtk_window_get_focus(GTK_WINDOW(gtk_widget_get_toplevel(canvas_))) : nullptr;
  return focus && GTK_IS_TEXT_VIEW(focus) ? GTK_TEXT_VIEW(focus) : nullptr;
}

// A click on a text has put an editor in its place: the caret goes where the click was, once the editor is laid out.
void PanelList::focusEntered(GtkWidget* child) {
  if (const Click* const click = currentClick(); child && click) clickIntoText_ = GdkPoint{click->x, click->y};
  if (child) followCaret();
}

void PanelList::putCaretAt(const GdkPoint& click) {
  GtkTextView* const text = editor();
  if (!text) return;
  // GTK sets a long text in lines little by little, and knows no places beyond them.
  gtk_text_layout_validate(text->layout, click.y + GTK_WIDGET(text)->allocation.height);
  GtkAdjustment* const scroll = gtk_text_view_get_vadjustment(text);
  gtk_adjustment_set_upper(scroll, std::max<double>(gtk_adjustment_get_upper(scroll), text->layout->height));
  GtkTextIter place;
  gtk_text_view_get_iter_at_location(text, &place, click.x - kRichTextPadding, click.y - kRichTextPadding);
  gtk_text_buffer_place_cursor(gtk_text_view_get_buffer(text), &place);
  gtk_text_view_scroll_to_iter(text, &place, 0, TRUE, 0, 0.5);  // with the lines round it
}

void PanelList::scrollToCaret() {
  GtkTextView* const text = editor();
  if (!text) return;
  GtkTextBuffer* const buffer = gtk_text_view_get_buffer(text);
  GtkTextIter caret;
  gtk_text_buffer_get_iter_at_mark(buffer, &caret, gtk_text_buffer_get_insert(buffer));
  GdkRectangle line;
  gtk_text_view_get_iter_location(text, &caret, &line);
  gtk_text_view_buffer_to_window_coords(text, GTK_TEXT_WINDOW_WIDGET, line.x, line.y, &line.x, &line.y);
  // An editor that is too low for its text is about to scroll there.
  line.y = std::clamp(line.y, 0, std::max(0, GTK_WIDGET(text)->allocation.height - line.height));
  for (const auto& [item, row] : rows_) {
    if (!row.view || !row.view->hasFocus()) continue;
    int across = 0, down = 0;
    gtk_widget_translate_coordinates(GTK_WIDGET(text), row.view->gtk(), 0, line.y, &across, &down);
    const int64_t y = row.y + down;
    constexpr int kMargin = 8;
    if (y < 0) return scrollBy(y - kMargin);
    if (y + line.height + kMargin > height()) return scrollBy(y + line.height + kMargin - height());
  }
}

// --- Looks -----------------------------------------------------------------------------------------

gboolean PanelList::paintBelowRows(GdkEventExpose* event) {
  if (event->window != gtk_widget_get_window(canvas_)) return FALSE;
  cairo_t* const cairo = gdk_cairo_create(event->window);
  const GdkColor base = resolved(ThemeColor::Base);
  gdk_cairo_set_source_color(cairo, &base);
  cairo_paint(cairo);
  cairo_destroy(cairo);
  return FALSE;
}

// The rows paint their own backgrounds, so the colour of the selection lies over them.
gboolean PanelList::paintAboveRows(GdkEventExpose* event) {
  if (event->window != gtk_widget_get_window(canvas_)) return FALSE;
  cairo_t* const cairo = gdk_cairo_create(event->window);
  const GdkColor tint = resolved(ThemeColor::Selection);
  cairo_set_source_rgba(cairo, tint.red / 65535.0, tint.green / 65535.0, tint.blue / 65535.0,
                        hasFocus() ? kSelectionTint : kSelectionTintWithoutFocus);
  for (HVPanelItem item : itemsOf(rows_)) {
    const PanelItem* const known = panel_->items().find(item);
    if (!known || !rows_.contains(item) || !rows_[item].view) continue;
    const GtkAllocation place = rows_[item].view->gtk()->allocation;
    const bool isTheOneSelected = known->isSelected() && panel_->items().selectedCount() == 1;
    const bool canBeTinted = panel_->ask(panel_->handler().items->highlight, item);
    if (known->isSelected() && canBeTinted) {
      gdk_cairo_rectangle(cairo, &place);
      cairo_fill(cairo);
    }
    const bool showsCursor = showsKeyboard_ || (canBeTinted && !isTheOneSelected && !hidesCursor_);
    if (item == panel_->cursor() && gtk_widget_has_focus(canvas_) && showsCursor) paintFocusFrame(cairo, place);
  }
  cairo_destroy(cairo);
  return FALSE;
}

// Screen readers say what the list is called, and that is the row that the keys are on.
void PanelList::describeCursorRow() {
  const HVPanelItem item = panel_->cursor();
  if (!panel_->items().find(item)) return;
  constexpr int16_t kSpoken = 1;
  const char* const text = panel_->ask(panel_->handler().items->getText, item, kSpoken);
  gchar* const valid = g_utf8_make_valid(text ? text : "", gssize(text ? strnlen(text, kLongestDescription) : 0));
  AtkObject* const accessible = gtk_widget_get_accessible(canvas_);
  if (g_strcmp0(atk_object_get_name(accessible), valid) != 0) atk_object_set_name(accessible, valid);
  g_free(valid);
}

}  // namespace viewer
