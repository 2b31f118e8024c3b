// The mouse and the keyboard in the list of a panel.
#include <gdk/gdkkeysyms.h>

#include <algorithm>

#include "host/core/InterfaceState.h"
#include "host/view/input/Input.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/panels/PanelList.h"
#include "host/view/panels/Panels.h"
#include "host/view/window/FocusRound.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Keys.h"
#include "host/widgets/Pane.h"

namespace viewer {
namespace {

using Choice = Panel::Choice;

constexpr int kWheelStep = 60;
constexpr int kMenuOffset = 40;

// Shift is tested first, so Shift with Control adds a range and does not toggle. Modifiers other
// than these two make no difference.
Choice choiceOfClick(guint state) {
  if (state & GDK_SHIFT_MASK) return state & GDK_CONTROL_MASK ? Choice::kAddRange : Choice::kRange;
  return state & GDK_CONTROL_MASK ? Choice::kToggle : Choice::kAlone;
}

// While Control is held, the keys move on without selecting; Space then selects.
Choice choiceOfKey(guint state) {
  const Choice choice = choiceOfClick(state);
  return choice == Choice::kToggle ? Choice::kPass : choice;
}

// Gives a keypad key the name of its twin, so that rowFor and useKey need to compare with one name
// only. A key outside the table comes back unchanged.
guint withoutKeypad(guint key) {
  constexpr std::pair<guint, guint> kSame[] = {
      {GDK_KEY_KP_Up, GDK_KEY_Up},           {GDK_KEY_KP_Down, GDK_KEY_Down},
      {GDK_KEY_KP_Left, GDK_KEY_Left},       {GDK_KEY_KP_Right, GDK_KEY_Right},
      {GDK_KEY_KP_Home, GDK_KEY_Home},       {GDK_KEY_KP_End, GDK_KEY_End},
      {GDK_KEY_KP_Page_Up, GDK_KEY_Page_Up}, {GDK_KEY_KP_Page_Down, GDK_KEY_Page_Down},
      {GDK_KEY_KP_Enter, GDK_KEY_Return},    {GDK_KEY_KP_Delete, GDK_KEY_Delete}};
  const auto found = std::ranges::find(kSame, key, &std::pair<guint, guint>::first);
  return found != std::end(kSame) ? found->second : key;
}

}  // namespace

// --- The focus -------------------------------------------------------------------------------------

void PanelList::takeFocus() {
  // A running call may still hold the object after close(), and by then the canvas must be left
  // alone.
  if (!isClosed_) gtk_widget_grab_focus(canvas_);
}

bool PanelList::hasFocus() const {
  // Asks the window for its focus widget, so an editor inside a row counts too, even while the
  // window is not the active one. gtk_widget_get_toplevel answers the topmost widget also when
  // that is no window, hence the check.
  GtkWidget* const window = gtk_widget_get_toplevel(canvas_);
  GtkWidget* const focus = GTK_IS_WINDOW(window) ? gtk_window_get_focus(GTK_WINDOW(window)) : nullptr;
  return focus && (focus == canvas_ || gtk_widget_is_ancestor(focus, canvas_));
}

// Whoever comes with the keyboard sees, and hears from a screen reader, on which row it is.
gboolean PanelList::focusChanged(GdkEventFocus* event) {
  if (event->in) showsKeyboard_ = showsKeyboard(showsKeyboard_);
  // Without a cursor there would be no row to show to the keyboard, so the one at the top of the
  // screen gets it. kPass leaves it unselected.
  if (event->in && showsKeyboard_ && !cursorRow()) panel_->choose(handleOf(panel_->items().at(top_)), Choice::kPass);
  rowsChanged();
  return FALSE;
}

// --- The mouse -------------------------------------------------------------------------------------

gboolean PanelList::wheelTurned(GdkEventScroll* event) {
  if (event->direction == GDK_SCROLL_UP) scrollBy(-kWheelStep);
  if (event->direction == GDK_SCROLL_DOWN) scrollBy(kWheelStep);
  // Sideways turns are used up here as well, without moving the list.
  return TRUE;
}

// Taking the keyboard from an editor may change the rows: the item is looked up afterwards.
void PanelList::rowClicked(HVPanelItem item, const Click& click) {
  // The calls below may close this list, so it is held until the end. The event is copied for the
  // same reason: its state and place are still read after the focus has moved.
  const auto alive = shared_from_this();
  const GdkEventButton event = *click.event;
  takeFocus();
  showsKeyboard_ = hidesCursor_ = false;
  const PanelItem* const row = panel_->items().find(item);
  if (!row) return;
  if (click.isRight) {
    // A right click on a selected row leaves the selection alone, so the menu can serve several
    // rows. On another row it selects that one first.
    if (!row->isSelected()) panel_->choose(item, Choice::kAlone);
    showMenu(kPanelContextMenu, {int(event.x_root), int(event.y_root), event.button});
  } else if (click.count == 1) {
    panel_->choose(item, choiceOfClick(event.state));
  } else if (choiceOfClick(event.state) == Choice::kAlone) {
    // Reached when the count is not 1, as on a double click. With Shift or Control held, such a
    // click does nothing.
    panel_->ask(panel_->handler().items->action, item);
  }
  interfaceChanged();
}

gboolean PanelList::pressedBesideRows(GdkEventButton* event) {
  // A press in another window than the canvas's own is not beside the rows and is passed on. So is
  // the extra GDK_2BUTTON_PRESS that GDK sends for a double click.
  if (event->window != gtk_widget_get_window(canvas_) || event->type != GDK_BUTTON_PRESS) return FALSE;
  if (event->button != 1 && event->button != 3) return FALSE;
  if (event->button == 1 && Pane::endsDoubleClickOfAnother(*event, nullptr)) return TRUE;
  const auto alive = shared_from_this();
  takeFocus();
  showsKeyboard_ = false;
  // Lasts until a row is clicked or useKey takes up a key; both set it back.
  hidesCursor_ = true;
  panel_->selectNone();
  if (event->button == 3) showMenu(kPanelContextMenu, {int(event->x_root), int(event->y_root), event->button});
  return TRUE;
}

// --- Menus -----------------------------------------------------------------------------------------

void PanelList::showMenu(HVPanelMenu which, const MenuPlace& place) {
  const auto alive = shared_from_this();
  const DocumentContext context(panel_->document());
  HVMenu const made = panel_->ask(panel_->handler().getMenu, which);
  const Reference<HVMenuRec> menu = made ? Reference(made) : newContextMenu("PanelOptions");
  // The reference that came with the answer is given back only after menu holds its own. The other
  // way round, the menu could be gone before it is run.
  Reference<HVMenuRec>::release(made);
  if (which == kPanelOptionsMenu) {
    addSeparator(menu.get());
    addMenuItem(menu.get(), {"&Hide This Panel", "HidePanel", [](void*) { hidePanel(activeDocument()); }});
  }
  runMenu(menu.get(), place);
}

// Opens the menu below the part of the cursor's row that is on the screen. With a height of 400, a
// row at 380 that is 50 high gives top 380 and bottom 400, so the menu gets y 400 and the visible
// height 20. A row without a view gives 0 for both, which is the canvas's upper edge. Button 0
// says that no mouse button is down.
void PanelList::showMenuAtCursor() {
  MenuPlace place;
  gdk_window_get_origin(gtk_widget_get_window(canvas_), &place.x, &place.y);
  const auto row = rows_.find(panel_->cursor());
  const auto onScreen = [this](int64_t y) { return int(std::clamp<int64_t>(y, 0, height())); };
  const int top = row != rows_.end() ? onScreen(row->second.y) : 0;
  const int bottom = row != rows_.end() ? onScreen(row->second.y + panel_->item(row->first).height()) : 0;
  showMenu(kPanelContextMenu, {place.x + kMenuOffset, place.y + bottom, 0, bottom - top});
}

// --- The keyboard ----------------------------------------------------------------------------------

// When the cursor's row has been closed away, the keys go on from the row that shows in its place.
const PanelItem* PanelList::cursorRow() {
  const PanelItem* const row = panel_->items().find(panel_->cursor());
  if (!row) return nullptr;
  // For a hidden row, the unit just above its place belongs to the row that stands for it: if that
  // one covers 40 to 59, the hidden row's top is 60 and at(59) finds it.
  const ItemTree::Place place = panel_->items().placeOf(*row);
  return place.isHidden ? panel_->items().at(place.top - 1) : row;
}

// The row that a key moves to; null for other keys.
const PanelItem* PanelList::rowFor(guint key, Choice choice) {
  ItemTree& items = panel_->items();
  const PanelItem* const from = cursorRow();
  // Without a cursor the keys start from the top of the screen, and both Up and Down then choose
  // the row there.
  const int64_t top = from ? items.placeOf(*from).top : top_;
  // Keeps the position inside the list: with a height of 100, End asks for 100 and gets the row at
  // 99. An empty list is asked for position 0.
  const auto nearest = [&](int64_t y) { return items.at(std::max<int64_t>(0, std::min(y, items.height() - 1))); };
  switch (key) {
    case GDK_KEY_Up:
      return nearest(from ? top - 1 : top);
    case GDK_KEY_Down:  // after a deletion the keys are on the next row already
      return nearest(from && (items.selectedCount() > 0 || choice == Choice::kPass) ? top + from->height() : top);
    case GDK_KEY_Page_Up:
      return nearest(top - height());
    case GDK_KEY_Page_Down:
      // A row taller than the screen must be left too: from one 900 high on a screen of 400, a
      // step of 400 would end in the same row.
      return nearest(top + std::max(height(), from ? from->height() : 0));
    case GDK_KEY_Home:
      return nearest(0);
    case GDK_KEY_End:
      return nearest(items.height());
    case GDK_KEY_Left:
      // Null for an open row that can be closed, so that useKey closes it first; the next Left
      // goes to the parent. Right works the same way round, opening first and then entering.
      return from && !(from->isOpen() && panel_->canOpen(from->handle())) ? from->parent() : nullptr;
    case GDK_KEY_Right:
      return from && from->isOpen() ? from->firstChild() : nullptr;
    default:
      return nullptr;
  }
}

// Offers the key to the plug-in first, then tries it as a move to another row, and last as a
// command for the cursor's row. False leaves the key to others, as with Alt or while an editor has
// the focus.
bool PanelList::useKey(const GdkEventKey& event) {
  if (!gtk_widget_is_focus(canvas_) || event.state & GDK_MOD1_MASK) return false;
  const auto alive = shared_from_this();
  hidesCursor_ = false;
  // The moves are worked out from the places and heights of rows, so a waiting update has to run
  // before them.
  update();
  interfaceChanged();
  const guint key = withoutKeypad(event.keyval);
  const uint16_t code = key == GDK_KEY_F2 ? kPanelEditKey : keyCodeOf(event);
  if (code && panel_->ask(panel_->handler().selection->keyDown, code, int16_t(modifiersOf(event.state)))) return true;
  // Looked up after keyDown, which may have changed the rows.
  if (const HVPanelItem target = handleOf(rowFor(key, choiceOfKey(event.state)))) {
    panel_->choose(target, choiceOfKey(event.state));
    reveal(target);
    return true;
  }
  const HVPanelItem row = handleOf(cursorRow());
  if (key == GDK_KEY_Left || key == GDK_KEY_Right) {
    if (row && panel_->canOpen(row)) panel_->setFlag(row, kPanelItemOpen, key == GDK_KEY_Right);
    reveal(row);
  } else if (key == GDK_KEY_space) {
    // Uses the choice of a click, so that Control with Space toggles the row which the keys have
    // passed to.
    panel_->choose(row, choiceOfClick(event.state));
  } else if (key == GDK_KEY_Return) {
    if (row) panel_->ask(panel_->handler().items->action, row);
  } else if (key == GDK_KEY_Delete) {
    panel_->deleteSelection();
  } else if (key == GDK_KEY_Menu || (key == GDK_KEY_F10 && event.state & GDK_SHIFT_MASK)) {
    reveal(row);
    showMenuAtCursor();
  } else if (isControlKey(event, 'a')) {
    panel_->selectAll();
  } else {
    // Letters that were meant for a text do not choose tools, and arrows do not leave an empty list.
    const bool isLetter = g_unichar_isgraph(gdk_keyval_to_unicode(key)) && !(event.state & GDK_CONTROL_MASK);
    if (isLetter) {
      gtk_widget_error_bell(canvas_);
      showInWindow(panel_->document(), "Nothing takes text yet. To change the text of a comment, press F2.");
    }
    return isLetter || key == GDK_KEY_Up || key == GDK_KEY_Down;
  }
  return true;
}

}  // namespace viewer
