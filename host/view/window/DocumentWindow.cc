/*
 * Puts together one top-level window and keeps it in step with the document that show() gives it,
 * or with a welcome when there is none. refresh() brings title, menus, toolbars, fields and panel
 * up to date from the document's state. Key presses arrive in typed(), and useKey() offers them in
 * a fixed order to texts, panel, shortcuts and pages before a letter may choose a tool. Two
 * records carry over from key to key: letter_, a letter that waits to press its button, and
 * lostLetter_, which tells whether a word is still being typed.
 */
#include "host/view/window/DocumentWindow.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "host/api/PDModel.h"
#include "host/api/viewer/StatusItems.h"
#include "host/core/Errors.h"
#include "host/core/InterfaceState.h"
#include "host/core/cabinets/Preferences.h"
#include "host/view/input/EditControl.h"
#include "host/view/input/Input.h"
#include "host/view/input/Tools.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/panels/PanelList.h"
#include "host/view/properties/Properties.h"
#include "host/view/properties/PropertiesBar.h"
#include "host/view/text/PageTyping.h"
#include "host/view/text/TextCursor.h"
#include "host/view/window/DocumentCommands.h"
#include "host/view/window/FocusRound.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Keys.h"
#include "host/widgets/Signals.h"
#include "host/widgets/Theme.h"
#include "host/widgets/Typing.h"

namespace viewer {
namespace {

constexpr int kWidth = 960;
constexpr int kHeight = 1000;
constexpr int kScreenMargin = 60;
constexpr const char *kSizeSection = "Window", *kSizeKey = "Document";

constexpr guint32 kPauseInWord = 800;  // milliseconds; many people look for each letter

constexpr const char* kFitWidth = "Fit Width";
constexpr const char* kFitPage = "Fit Page";
constexpr int kZoomChoices[] = {25, 50, 75, 100, 125, 150, 200, 400, 800};

GtkWidget* newOpenButton() {
  GtkWidget* const button = gtk_button_new_with_mnemonic("_Open...");
  gtk_widget_set_size_request(button, scaled(140), scaled(36));
  g_signal_connect(button, "clicked", G_CALLBACK(+[](GtkWidget*, gpointer) { startedByPerson(&openWithDialog); }),
                   nullptr);
  return button;
}

GtkWidget* newWelcome(GtkWidget* button) {
  GtkWidget* box = gtk_vbox_new(FALSE, 18);
  GtkWidget* text = gtk_label_new(nullptr);
  gtk_label_set_markup(GTK_LABEL(text),
                       "<span size='x-large'>No document is open</span>\n\n"
                       "Open a PDF file, or drop one here.");
  gtk_label_set_justify(GTK_LABEL(text), GTK_JUSTIFY_CENTER);
  gtk_box_pack_start(GTK_BOX(box), text, FALSE, FALSE, 0);
  // With a scale of 0 the button keeps its own size and is not stretched over the whole width of
  // the box.
  GtkWidget* middle = gtk_alignment_new(0.5, 0, 0, 0);
  gtk_container_add(GTK_CONTAINER(middle), button);
  gtk_box_pack_start(GTK_BOX(box), middle, FALSE, FALSE, 0);
  GtkWidget* centre = gtk_alignment_new(0.5, 0.4, 0, 0);
  gtk_container_add(GTK_CONTAINER(centre), box);
  gtk_widget_show_all(centre);
  return centre;
}

// In a toolbar the arrow keys go from one thing to the next. A text field lets them pass where its text ends, and while
// all of it is selected, as when it has just got the keyboard.
gboolean passArrowOn(GtkWidget* entry, GdkEventKey* event) {
  const bool goesBack = event->keyval == GDK_KEY_Left;
  if ((!goesBack && event->keyval != GDK_KEY_Right) || modifiersOf(event->state)) return FALSE;
  const int length = gtk_entry_get_text_length(GTK_ENTRY(entry));
  int start = 0, end = 0;
  // In "125%", Right passes on at position 4 and Left at 0. With a selection the position does not
  // count: just a selection of all the text lets the arrow go, and a partial one keeps it in the
  // field.
  const bool isAtEnd = gtk_editable_get_selection_bounds(GTK_EDITABLE(entry), &start, &end)
                           ? end - start == length
                           : gtk_editable_get_position(GTK_EDITABLE(entry)) == (goesBack ? 0 : length);
  GtkWidget* const toolbar = gtk_widget_get_ancestor(entry, GTK_TYPE_TOOLBAR);
  if (!isAtEnd || !toolbar) return FALSE;
  g_signal_emit_by_name(toolbar, "move-focus", goesBack ? GTK_DIR_LEFT : GTK_DIR_RIGHT);
  // If the toolbar had nowhere to go, the focus is still here and the entry treats the key as
  // usual.
  return !gtk_widget_has_focus(entry);
}

void makeToolbarField(GtkWidget* entry, const char* name, const char* toolTip) {
  gtk_widget_set_tooltip_text(entry, toolTip);
  atk_object_set_name(gtk_widget_get_accessible(entry), name);
  g_signal_connect(entry, "key-press-event", G_CALLBACK(&passArrowOn), nullptr);
}

// The key that moves into the bar of menus.
bool isMenuBarKey(GtkWidget* window, const GdkEventKey& event) {
  // Read from the settings at each key, since the desktop can change it while the viewer runs. It
  // may be unset, and then key stays 0 and nothing matches.
  gchar* name = nullptr;
  g_object_get(gtk_widget_get_settings(window), "gtk-menu-bar-accel", &name, nullptr);
  guint key = 0;
  GdkModifierType modifiers = {};
  if (name) gtk_accelerator_parse(name, &key, &modifiers);
  g_free(name);
  // The mask leaves out Caps Lock and Num Lock, which would otherwise spoil the comparison.
  return key != 0 && event.keyval == key && (event.state & gtk_accelerator_get_default_mod_mask()) == modifiers;
}

int bottomOfCaret(GtkTextView* text) {
  GtkTextBuffer* const buffer = gtk_text_view_get_buffer(text);
  GtkTextIter caret;
  gtk_text_buffer_get_iter_at_mark(buffer, &caret, gtk_text_buffer_get_insert(buffer));
  GdkRectangle place;
  // This rectangle is in the buffer's coordinates, which know nothing of scrolling, so it is
  // converted to the widget's.
  gtk_text_view_get_iter_location(text, &caret, &place);
  int x = 0, y = 0;
  gtk_text_view_buffer_to_window_coords(text, GTK_TEXT_WINDOW_WIDGET, place.x, place.y + place.height, &x, &y);
  return y;
}

// Modifiers and dead keys give no letter by themselves but belong to typing one, so useKey lets
// them pass without ending a word.
bool isPartOfLetter(const GdkEventKey& event) {
  return event.is_modifier || (event.keyval >= GDK_KEY_dead_grave && event.keyval <= GDK_KEY_dead_currency);
}

bool isUndoKey(const GdkEventKey& event) { return isControlKey(event, 'z') || isControlKey(event, 'y'); }

}  // namespace

DocumentWindow::DocumentWindow()
    : pages_(std::make_unique<PageArea>()), propertiesBar_(std::make_unique<PropertiesBar>()) {
  // Has to exist before takeSize, which asks it for its screen.
  record_.widget = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  takeSize();

  GtkWidget* column = gtk_vbox_new(FALSE, 0);
  menuBox_ = gtk_vbox_new(FALSE, 0);
  toolbarBox_ = gtk_vbox_new(FALSE, 0);
  joinFocusRound(toolbarBox_);
  joinFocusRoundAfter(propertiesBar_->widget(), pages_->widget());
  joinFocusRound(findBar_.widget());
  joinFocusRound(howTo_.widget());
  openButton_ = newOpenButton();
  welcome_ = newWelcome(openButton_);
  gtk_box_pack_start(GTK_BOX(column), menuBox_, FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(column), toolbarBox_, FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(column), propertiesBar_->widget(), FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(column), messageBar_.widget(), FALSE, FALSE, 0);
  GtkWidget* middle = gtk_hbox_new(FALSE, 0);
  gtk_box_pack_start(GTK_BOX(middle), pages_->widget(), TRUE, TRUE, 0);
  gtk_box_pack_start(GTK_BOX(middle), welcome_, TRUE, TRUE, 0);
  gtk_box_pack_end(GTK_BOX(middle), howTo_.widget(), FALSE, FALSE, 0);
  panel_ = std::make_unique<PanelArea>(middle, [this] { pages_->takeFocus(); });
  // Both children go into the single cell of the table, so the status line lies over the panel and
  // pages and takes no room from them.
  GtkWidget* const stack = gtk_table_new(1, 1, FALSE);
  const auto grow = GtkAttachOptions(GTK_EXPAND | GTK_FILL);
  gtk_table_attach(GTK_TABLE(stack), panel_->widget(), 0, 1, 0, 1, grow, grow, 0, 0);
  gtk_table_attach(GTK_TABLE(stack), status_.widget(), 0, 1, 0, 1, grow, grow, 0, 0);
  gtk_box_pack_start(GTK_BOX(column), stack, TRUE, TRUE, 0);
  gtk_box_pack_start(GTK_BOX(column), findBar_.widget(), FALSE, FALSE, 0);
  gtk_container_add(GTK_CONTAINER(record_.widget), column);
  // Just the fixed containers are shown here. show() chooses between pages and welcome, and shows
  // the window itself last.
  for (GtkWidget* part : {column, menuBox_, toolbarBox_, middle, stack}) gtk_widget_show(part);

  connect<&DocumentWindow::closed>(record_.widget, "delete-event", this);
  connect<&DocumentWindow::typed>(record_.widget, "key-press-event", this);
  connect<&DocumentWindow::focused>(record_.widget, "focus-in-event", this);
  // GTK emits "event" before the signal for the particular kind, so pagesTouched sees a click
  // before the pages' own button handlers do.
  connect<&DocumentWindow::pagesTouched>(pages_->canvas(), "event", this);
  gtk_drag_dest_set(record_.widget, GTK_DEST_DEFAULT_ALL, nullptr, 0, GDK_ACTION_COPY);
  gtk_drag_dest_add_uri_targets(record_.widget);
  connect<&DocumentWindow::dropped>(record_.widget, "drag-data-received", this);
}

void DocumentWindow::takeSize() {
  // Null both when nothing was kept and when the preference holds another type; the usual size
  // serves then.
  const auto* const kept = std::get_if<OwnedCabinet>(preference(kSizeSection, kSizeKey));
  const auto keptOr = [kept](const char* key, int32_t usual) { return kept ? (*kept)->valueOr(key, usual) : usual; };
  GdkScreen* const screen = gtk_widget_get_screen(record_.widget);
  // The size is held below the screen's: on a screen 1024 high, a kept height of 1000 becomes 1024
  // - 60 = 964.
  gtk_window_set_default_size(
      widget(), std::min(keptOr("width", scaled(kWidth)), gdk_screen_get_width(screen) - kScreenMargin),
      std::min(keptOr("height", scaled(kHeight)), gdk_screen_get_height(screen) - kScreenMargin));
  if (keptOr("maximized", 0)) gtk_window_maximize(widget());
}

void DocumentWindow::keepSize() const {
  const int state = gdk_window_get_state(gtk_widget_get_window(record_.widget));
  // In these states the size says nothing about the window that the person arranged, so what was
  // kept earlier stays.
  if (state & (GDK_WINDOW_STATE_FULLSCREEN | GDK_WINDOW_STATE_ICONIFIED)) return;
  OwnedCabinet size = newCabinet();
  // A maximized window is kept without width and height. The next window is then maximized as
  // well, and has the usual size to return to.
  if (state & GDK_WINDOW_STATE_MAXIMIZED) {
    size->put("maximized", int32_t(1));
  } else {
    int32_t width = 0, height = 0;
    gtk_window_get_size(widget(), &width, &height);
    size->put("width", width);
    size->put("height", height);
  }
  setPreference(kSizeSection, kSizeKey, std::move(size));
}

// The order matters. The size is read while the window exists, the timer goes first because it
// holds a bare pointer to this object, and the panel goes before the pages that its callback uses.
// Signals are cut off before the widget is destroyed, as its destruction could still call into
// members that are gone.
DocumentWindow::~DocumentWindow() {
  keepSize();
  forgetLetter();
  panel_.reset();
  pages_.reset();  // before its widgets
  toolbars_.clear();
  messageBar_.refresh({});
  propertiesBar_.reset();
  g_signal_handlers_disconnect_matched(record_.widget, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
  gtk_widget_destroy(record_.widget);
}

// Takes null for the welcome. document_ is set first, because showPanel and refresh work from the
// handle and not from the argument.
void DocumentWindow::show(ShownDocument* document) {
  document_ = document ? document->handle() : HVDoc{};
  if (!document && !WindowReuse::count) setFullScreen(false);
  gtk_widget_set_visible(pages_->widget(), document != nullptr);
  gtk_widget_set_visible(welcome_, document == nullptr);
  status_.hideMessage();
  gtk_widget_hide(findBar_.widget());
  propertiesBar_->setDocument(document_);
  if (document) document->view().setFit(ZoomFit::kWidth);
  pages_->show(document ? &document->view() : nullptr);
  if (document)
    pages_->takeFocus();
  else
    gtk_widget_grab_focus(openButton_);
  HavrView::refreshStatusItems(document_, false);
  showPanel();
  refresh();
  gtk_widget_show(record_.widget);  // with all that is in it: the pages are drawn once, in the size that they keep
  status_.raise();                  // the first page may have had something to say already
}

// The panel gets an empty handle in full screen, too, so setFullScreen calls this after changing
// its flag.
void DocumentWindow::showPanel() {
  const ShownDocument* const document = findShown(document_);
  panel_->show(document && document->isLive() && !isFullScreen_ ? document_ : HVDoc());
}

// The message has to be up before the caret is looked at, since keepStatusFromCaret does nothing
// for a hidden line.
void DocumentWindow::showInStatusLine(const std::string& text, bool isError) {
  status_.showMessage(text, isError);
  status_.giveWayToPointer();
  keepStatusFromCaret();
}

// Looks for the caret in the comment or field being edited, then in a text view with the focus,
// then in the page's text cursor. Its lower end is converted to the status line's coordinates, so
// that the line can make way.
void DocumentWindow::keepStatusFromCaret() {
  if (!status_.isShown()) return;  // this runs at each key
  GtkWidget* const focus = gtk_window_get_focus(widget());
  std::optional<int> bottom;  // in the widget with the keyboard
  if (const EditControl* const control = edit())
    bottom = control->caretRect().bottom;
  else if (focus && GTK_IS_TEXT_VIEW(focus))
    bottom = bottomOfCaret(GTK_TEXT_VIEW(focus));
  else if (const TextCursor* const cursor = pages_->view() ? TextCursor::activeIn(pages_->view()->handle()) : nullptr)
    if (const std::optional<HVCaretLine> line = cursor->deviceLine()) bottom = line->baseY;
  int x = 0, y = 0;
  // Fails when the two widgets have no common window; the status line then stays where it is.
  if (focus && bottom && gtk_widget_translate_coordinates(focus, status_.widget(), 0, *bottom, &x, &y))
    status_.giveWayTo(y);
}

void DocumentWindow::setFullScreen(bool on) {
  // An empty window does not go to full screen. Asking for the present state changes nothing, so
  // Escape can call this without a test.
  if (isFullScreen_ == on || (on && !document_)) return;
  // Set before the calls below, because showPanel and refresh read it.
  isFullScreen_ = on;
  gtk_widget_set_visible(menuBox_, !on);
  gtk_widget_set_visible(toolbarBox_, !on);
  propertiesChanged();
  interfaceChanged();
  showPanel();
  on ? gtk_window_fullscreen(widget()) : gtk_window_unfullscreen(widget());
}

// --- What is shown besides the pages -------------------------------------------------------------

void DocumentWindow::refresh() {
  // Filling in the widgets can set off signals and calls that lead back here.
  if (isRefreshing_) return;
  isRefreshing_ = true;
  // Resets the flag on each way out, an exception included; a flag left set would stop all later
  // refreshing.
  const std::unique_ptr<bool, void (*)(bool*)> end(&isRefreshing_, [](bool* flag) { *flag = false; });
  const DocumentContext context(document_);  // what is asked means the active document
  refreshTitle();
  refreshMenuBar();
  refreshToolbars();
  messageBar_.refresh(pages_->view() && !isFullScreen_ ? document_ : HVDoc());
  refreshFields();
  panel_->refresh();
  pages_->describeSelection();
  howTo_.refresh(document_);
}

void DocumentWindow::refreshTitle() {
  const ShownDocument* document = findShown(document_);
  // A changed document "Report" gives "*Report - " and the viewer's name; without a document the
  // viewer's name stands alone.
  std::string name = document ? (document->isModified() ? "*" : "") + document->title() : "";
  if (document && document->isLive() && !HavrView::documentPermits(document_, kPermAnnotations, kPermCreate))
    name += " (comments not allowed)";  // why the tools are grey
  gtk_window_set_title(widget(), (name.empty() ? kViewerName : name + " - " + kViewerName).c_str());
}

void DocumentWindow::refreshMenuBar() {
  std::vector<HVMenuItem> menus;
  for (auto& item : menuBar()->items)
    if (item->visible.holds(true)) menus.push_back(item.get());
  // The bar is built anew just when the list of visible menus differs. A change inside a menu does
  // not count here.
  if (menus == shownMenus_) return;
  shownMenus_ = menus;
  gtk_container_foreach(
      GTK_CONTAINER(menuBox_), [](GtkWidget* bar, gpointer) { gtk_widget_destroy(bar); }, nullptr);
  gtk_box_pack_start(GTK_BOX(menuBox_), newMenuBarWidget(), FALSE, FALSE, 0);
}

// Toolbar widgets are made when first needed and afterwards hidden, not destroyed, so the page and
// zoom fields inside them keep their pointers valid.
void DocumentWindow::refreshToolbars() {
  const std::vector<HVToolbar> shown = toolbarsShownFor(document_);
  for (const auto& toolbar : toolbars_)
    if (std::ranges::find(shown, toolbar->toolbar()) == shown.end()) gtk_widget_hide(toolbar->widget());
  for (size_t row = 0; row < shown.size(); ++row) {
    auto toolbar = std::ranges::find(toolbars_, shown[row], &ToolbarWidget::toolbar);
    if (toolbar == toolbars_.end()) {
      const ToolbarWidget::OwnWidgets fields{{"PageNumber", [this] { return newPageField(); }},
                                             {"Zoom", [this] { return newZoomField(); }}};
      toolbar = toolbars_.insert(toolbar, std::make_unique<ToolbarWidget>(shown[row], fields));
      if (shown[row] == findToolbar("Redaction")) (*toolbar)->showLabels();  // no icon can tell marking from removing
      gtk_box_pack_start(GTK_BOX(toolbarBox_), (*toolbar)->widget(), FALSE, FALSE, 0);
    }
    // Hidden toolbars are still in the box. With C hidden and A and B to show, the order C, A, B
    // becomes A, C, B and then A, B, C.
    gtk_box_reorder_child(GTK_BOX(toolbarBox_), (*toolbar)->widget(), int(row));
    gtk_widget_show((*toolbar)->widget());
    (*toolbar)->refresh();
  }
}

GtkWidget* DocumentWindow::newPageField() {
  GtkWidget* row = gtk_hbox_new(FALSE, 5);
  pageEntry_ = gtk_entry_new();
  pageCount_ = gtk_label_new("");
  gtk_entry_set_width_chars(GTK_ENTRY(pageEntry_), 5);
  gtk_entry_set_alignment(GTK_ENTRY(pageEntry_), 1);
  makeToolbarField(pageEntry_, "Page", "Page (Ctrl+G)");
  gtk_box_pack_start(GTK_BOX(row), pageEntry_, FALSE, FALSE, 2);
  gtk_box_pack_start(GTK_BOX(row), pageCount_, FALSE, FALSE, 2);
  connect<&DocumentWindow::pageEntered>(pageEntry_, "activate", this);
  GtkWidget* middle = gtk_alignment_new(0, 0.5, 0, 0);
  gtk_container_add(GTK_CONTAINER(middle), row);
  return middle;
}

GtkWidget* DocumentWindow::newZoomField() {
  zoom_ = gtk_combo_box_text_new_with_entry();
  for (const char* choice : {kFitWidth, kFitPage}) gtk_combo_box_text_append_text(GTK_COMBO_BOX_TEXT(zoom_), choice);
  for (int percent : kZoomChoices)
    gtk_combo_box_text_append_text(GTK_COMBO_BOX_TEXT(zoom_), (std::to_string(percent) + "%").c_str());
  GtkWidget* entry = gtk_bin_get_child(GTK_BIN(zoom_));
  gtk_entry_set_width_chars(GTK_ENTRY(entry), 8);
  makeToolbarField(entry, "Zoom", "Zoom");
  // Sent for a choice from the list, for typing and for text set by the program alike; zoomChosen
  // tells them apart.
  connect<&DocumentWindow::zoomChosen>(zoom_, "changed", this);
  connect<&DocumentWindow::zoomTyped>(entry, "activate", this);
  GtkWidget* middle = gtk_alignment_new(0, 0.5, 0, 0);
  gtk_container_add(GTK_CONTAINER(middle), zoom_);
  return middle;
}

void DocumentWindow::refreshFields() {
  // Neither field exists until a toolbar that holds it has been built.
  if (!pageEntry_ || !zoom_) return;
  const PageView* view = pages_->view();
  gtk_widget_set_sensitive(pageEntry_, view != nullptr);
  gtk_widget_set_sensitive(zoom_, view != nullptr);
  // While the person types here, a refresh must not overwrite the text. Those who finish an entry
  // therefore give the focus away before they refresh.
  if (!gtk_widget_has_focus(pageEntry_))
    gtk_entry_set_text(GTK_ENTRY(pageEntry_), view ? std::to_string(view->currentPage() + 1).c_str() : "");
  gtk_label_set_text(GTK_LABEL(pageCount_), view ? ("of " + std::to_string(view->layout().count())).c_str() : "");
  GtkWidget* entry = gtk_bin_get_child(GTK_BIN(zoom_));
  if (!gtk_widget_has_focus(entry))
    gtk_entry_set_text(GTK_ENTRY(entry), view ? (std::to_string(std::lround(view->zoom() * 100)) + "%").c_str() : "");
}

void DocumentWindow::pageEntered() {
  // People count pages from 1 and the view from 0: "7" goes to page 6 of the view. atoi answers 0
  // for text that is no number, and then the page stays.
  const int page = std::atoi(gtk_entry_get_text(GTK_ENTRY(pageEntry_)));
  PageView* view = pages_->view();
  if (view && page > 0) view->goToPage(page - 1);
  // Before refresh, or the field would keep what was typed instead of the page that was reached.
  pages_->takeFocus();
  refresh();
}

// A choice from the list; typing changes the text too, and has no active row.
void DocumentWindow::zoomChosen() {
  // refreshFields writes the percentage into the entry, which sends "changed" as well; that must
  // not set the zoom again.
  if (!isRefreshing_ && gtk_combo_box_get_active(GTK_COMBO_BOX(zoom_)) >= 0) zoomTyped();
}

void DocumentWindow::zoomTyped() {
  PageView* view = pages_->view();
  if (!view) return;
  const std::string text = gtk_entry_get_text(GTK_ENTRY(gtk_bin_get_child(GTK_BIN(zoom_))));
  if (text == kFitWidth)
    view->setFit(ZoomFit::kWidth);
  else if (text == kFitPage)
    view->setFit(ZoomFit::kPage);
  else if (const double percent = std::atof(text.c_str()); percent > 0)
    view->setZoom(percent / 100);
  pages_->takeFocus();
  refresh();
}

// --- Events --------------------------------------------------------------------------------------

gboolean DocumentWindow::closed(GdkEventAny*) {
  closeFromWindow(document_);
  return TRUE;  // the window was destroyed there, or stays
}

// The single entrance for keys of this window. It becomes the active one first, so that commands
// chosen by the key mean its document.
gboolean DocumentWindow::typed(GdkEventKey* event) {
  becomeActive();
  // Left to GTK, which opens the bar of menus itself.
  if (isMenuBarKey(record_.widget, *event)) return FALSE;
  if (!event->is_modifier) {
    status_.personGoesOn();
    keepStatusFromCaret();
    // Another key drops the waiting letter without choosing its tool, as the two are probably a
    // word. The same key again leaves it, and keepLetter counts it.
    if (event->keyval != letter_.keyval) forgetLetter();
  }
  useKey(event);
  return TRUE;  // or GTK would hand it to the widget with the focus once more
}

EditControl* DocumentWindow::edit() const {
  return pages_->view() ? EditControl::of(pages_->view()->handle()) : nullptr;
}

bool DocumentWindow::isTypingInWidget() const { return isText(gtk_window_get_focus(widget())); }

bool DocumentWindow::isTypingText() const { return edit() || isTypingInWidget(); }

// The edit control on the page comes before a text widget with the focus. Answers false when
// neither uses the key, and it can then mean something else.
bool DocumentWindow::offerToText(GdkEventKey* event) {
  if (EditControl* const control = edit(); control && control->type(event)) return true;
  return isTypingInWidget() && gtk_window_propagate_key_event(widget(), event);
}

// Makes a key press that no keyboard sent and offers it to the text alone, so it cannot reach
// shortcuts or tools.
bool DocumentWindow::typeIntoText(char key, uint16_t modifiers) {
  GdkEvent* const event = gdk_event_new(GDK_KEY_PRESS);
  // gdk_event_free gives up a reference to the window, so the event needs one of its own.
  event->key.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(record_.widget)));
  // The letter is lower case, as the key without modifiers gives it; Shift is told in the state.
  event->key.keyval = key == kDeleteKey ? GDK_KEY_Delete : gdk_unicode_to_keyval(guint32(g_ascii_tolower(key)));
  event->key.state = (modifiers & kControlKey ? GDK_CONTROL_MASK : 0) | (modifiers & kShiftKey ? GDK_SHIFT_MASK : 0);
  GdkKeymapKey* places = nullptr;
  gint count = 0;
  // GTK looks up key bindings by hardware code and group, so a press that carries just a key value
  // would miss them. The first place on the keyboard that gives the key will do.
  if (gdk_keymap_get_entries_for_keyval(nullptr, event->key.keyval, &places, &count)) {
    event->key.hardware_keycode = guint16(places->keycode);
    event->key.group = guint8(places->group);
    g_free(places);
  }
  const bool isUsed = offerToText(&event->key);
  gdk_event_free(event);
  return isUsed;
}

// Whoever double clicks a comment may want to write into its note, which that has closed if it was open.
gboolean DocumentWindow::pagesTouched(GdkEvent* event) {
  constexpr guint32 kPauseBeforeWord = 1500;  // milliseconds
  if (event->type == GDK_MOTION_NOTIFY || event->type == GDK_ENTER_NOTIFY) status_.giveWayToPointer();
  if (event->type == GDK_SCROLL) status_.personGoesOn();
  if (event->type == GDK_BUTTON_PRESS) {
    // Counted before the pages see the press, so a note that this click closes is still in the
    // number.
    notesAtPress_ = pages_->notes().count();
    lostLetter_ = {};  // the click gives a place to what is typed next
    // A letter that still waits is carried out now, so that the click already works with the tool
    // it chose.
    pressButtonOfLetter();
  }
  // Arrives after the second press, whose count it uses. If one note was open then and none is
  // when a key follows within 1500 ms, isRestOfWord takes that key for text meant for the note.
  if (event->type == GDK_2BUTTON_PRESS) lostLetter_ = {0, event->button.time + kPauseBeforeWord, notesAtPress_};
  return FALSE;
}

void DocumentWindow::mousePressed() {
  becomeActive();
  status_.personGoesOn();
  // A letter that still waits is dropped here, without choosing its tool.
  forgetLetter();
}

// Letters that follow each other as fast as people type are a word that was meant for some text: they shall choose no
// tool, nor get into the page with one that corrects its text. Backspace belongs to the word, and not to a comment.
bool DocumentWindow::isRestOfWord(const GdkEventKey& event) {
  // Each call starts a new span from this key, so the limit applies to the pause between two
  // letters and not to the whole word.
  const auto [letter, until, notes] = std::exchange(lostLetter_, {event.keyval, event.time + kPauseInWord});
  // The difference is taken as a signed number because the times in milliseconds wrap around at 32
  // bits. A key at 1000 sets until to 1800: one at 1500 leaves 300 and is soon enough, one at 1900
  // leaves -100. An until of 0 means that no word is under way.
  const bool isSoon = until && int32_t(until - event.time) > 0, isOfNote = pages_->notes().count() < notes;
  // The same key again is no word but asks for the next tool with that letter.
  const bool isRest = isSoon && isOfNote && event.keyval != letter;
  // Once a word is recognized, a doubled letter belongs to it as well: 0 differs from any key, so
  // the second "l" of "hello" is not taken for a repeated choice.
  if (isRest) lostLetter_.keyval = 0;
  return isRest;
}

// A letter may choose a tool, and again the next one with that key. But it may also begin a word, as long as the person
// neither pauses nor goes on with the mouse.
void DocumentWindow::keepLetter(guint keyval, char key) {
  // Each repetition starts the wait anew. Two presses within 800 ms count as 2, and the button is
  // pressed twice when the pause after the second has passed.
  if (letter_.timer) g_source_remove(letter_.timer);
  letter_ = {keyval, key, letter_.times + 1,
             g_timeout_add(
                 kPauseInWord,
                 [](gpointer window) -> gboolean {
                   static_cast<DocumentWindow*>(window)->pressButtonOfLetter();
                   return G_SOURCE_REMOVE;
                 },
                 this)};
}

void DocumentWindow::forgetLetter() {
  // The record is cleared along with its timer, so times begins at 0 for the next letter.
  if (const guint timer = std::exchange(letter_, {}).timer) g_source_remove(timer);
}

void DocumentWindow::pressButtonOfLetter() {
  // Copied first, because forgetLetter clears the record. With no letter waiting, times is 0 and
  // nothing is pressed.
  const char key = letter_.key;
  const int times = letter_.times;
  forgetLetter();
  // The button is looked up anew in each round, since pressing one can change which comes next for
  // the key.
  for (int i = 0; i < times; ++i)
    if (const HVToolButton button = findButtonOfKey(key)) pressButton(button);
}

// Text that goes nowhere: whoever looks at the keyboard shall see it soon.
void DocumentWindow::refuseText() {
  gtk_widget_error_bell(record_.widget);
  showInStatusLine("Nothing takes text yet. Choose a tool for it, and click where it belongs.", false);
}

// Each return means that the key is used up, so the order of the tests is the order of precedence.
// Moving a test changes who gets a key that several could use.
void DocumentWindow::useKey(GdkEventKey* event) {
  const bool isEditing = isTypingInWidget();
  // Before any text sees it, so that F6 leads out of each field.
  if (event->keyval == GDK_KEY_F6) return moveInFocusRound(widget(), event->state & GDK_SHIFT_MASK);
  if (event->keyval == GDK_KEY_Escape && propertiesBar_->giveKeyboardBack()) return;
  const bool isAltReturn = keyCodeOf(*event) == kReturnKey && event->state & GDK_MOD1_MASK;  // a text would take it
  // These keys pass by the text and so reach the shortcuts, even while something is being edited.
  const bool isForMenu = isAltReturn || event->keyval == GDK_KEY_F7 || event->keyval == GDK_KEY_F1;
  // A reference of its own keeps the list alive through this call, even if the key makes the panel
  // drop it.
  const std::shared_ptr<PanelList> list = panel_->list();
  if (list && isEditing && list->hasFocus()) list->followCaret();
  if ((!isForMenu && offerToText(event)) || (list && list->useKey(*event))) return;
  // Reached when the field itself had no use for the key. Going on would let the shortcut undo
  // something in the document.
  if (isUndoKey(*event) && isEditing && gtk_widget_is_ancestor(gtk_window_get_focus(widget()), findBar_.widget()))
    return gtk_widget_error_bell(record_.widget);  // the words to find are meant, not the document
  if (HVMenuItem item = shortcutFor(*event)) return chooseMenuItem(item);
  if (event->keyval == GDK_KEY_F11) return setFullScreen(!isFullScreen_);
  // Escape works outwards in steps: it leaves full screen, stays with a list that has the
  // keyboard, and otherwise brings the keyboard to the pages. With the keyboard there already, it
  // goes on to them below.
  if (event->keyval == GDK_KEY_Escape) {
    setFullScreen(false);
    if (list && list->hasFocus()) return;
    if (document_ && !pages_->hasFocus()) return pages_->takeFocus();  // what is selected stays until the next Escape
  }
  const gunichar letter = gdk_keyval_to_unicode(shortcutKeyOf(*event));
  // Keys such as the arrows have no character and give 0, which is not printable. Shift is
  // allowed, since it is part of typing.
  const bool isText = g_unichar_isprint(letter) && !(modifiersOf(event->state) & (kControlKey | kAltKey));
  if (isText && isEditing) return gtk_widget_error_bell(record_.widget);  // a text that nobody may change
  // Asked before the pages get the key, or a tool that corrects text would take it. isRestOfWord
  // records each key it is asked about, so it must be called just for text and Backspace, and once
  // for each press.
  if ((isText || event->keyval == GDK_KEY_BackSpace) && isRestOfWord(*event)) return refuseText();
  // With a text widget in the focus, offerToText has already sent the key along this way.
  const bool isTaken = !isEditing && gtk_window_propagate_key_event(widget(), event);
  // A key that was used, or one that is no part of typing, ends the word. Shift and dead keys
  // leave it going.
  if (isTaken || !(isText || isPartOfLetter(*event))) lostLetter_ = {};
  if (isTaken) return;
  if (isText && correctsTextByTyping(activeTool())) return refuseText();  // it has no place
  // Buttons have plain ASCII letters, and the cast to char would mangle anything beyond. The
  // button is not pressed yet: the letter waits to see whether a word follows.
  if (isText && letter < 0x7F && findButtonOfKey(char(letter))) return keepLetter(event->keyval, char(letter));
  // What GTK's own handler would do last: mnemonics and accelerators, then the window's key
  // bindings. It is done here because typed() keeps that handler from running.
  if (!gtk_window_activate_key(widget(), event)) gtk_bindings_activate_event(GTK_OBJECT(widget()), event);
}

gboolean DocumentWindow::focused(GdkEventFocus*) {
  becomeActive();
  interfaceChanged();  // what can be pasted may be something else
  return FALSE;
}

void DocumentWindow::becomeActive() {
  // Shared by all windows. The window that holds the highest number was active last: if A has 5
  // and B is used next, both order and B become 6.
  static uint64_t order = 1;
  noteKeyboard(widget());
  // This window is the active one already. Since it is called at each key and click, the costlier
  // news of a change is saved.
  if (activityOrder_ == order) return;
  activityOrder_ = ++order;
  interfaceChanged();
}

void DocumentWindow::dropped(GdkDragContext* context, gint, gint, GtkSelectionData* data, guint, guint time) {
  gchar** uris = gtk_selection_data_get_uris(data);
  std::vector<std::string> paths;
  // The list is null if the data held no addresses. Those that name no local file give no path and
  // are left out.
  for (gchar** uri = uris; uri && *uri; ++uri)
    if (gchar* path = g_filename_from_uri(*uri, nullptr, nullptr)) {
      paths.push_back(path);
      g_free(path);
    }
  g_strfreev(uris);
  // Told before the files open, as that can ask questions and keep the program that the files come
  // from waiting. FALSE says that it shall not delete its files.
  gtk_drag_finish(context, !paths.empty(), FALSE, time);
  openFiles(paths);
}

}  // namespace viewer
