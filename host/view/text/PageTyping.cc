/*
 * Leads key presses on the canvas through the GTK input method and offers the resulting text to
 * plug-ins. The method's signals fill finished_ and unfinished_; handOverWhenDone() passes plain
 * letters on at once, but shows composed text at the cursor and waits for a quiet moment. Enter
 * and deletion keys that the method leaves alone go on as key codes. A click, a loss of focus or
 * finish() ends the composing early. The method must be listening before it gets a key, and
 * clear() resets the shared text and removes both timers.
 */
#include "host/view/text/PageTyping.h"

#include <gdk/gdkkeysyms.h>

#include <cmath>

#include "host/api/viewer/TypedComments.h"
#include "host/api/views/HVTextEditView.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/view/input/Input.h"
#include "host/view/input/PageInput.h"
#include "host/view/input/SelectTool.h"
#include "host/view/input/Tools.h"
#include "host/view/page/PageArea.h"
#include "host/view/text/TextCursor.h"
#include "host/view/text/TextMenu.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

// A key procedure that gets this code while no character is begun takes it for an insertion without text.
constexpr uint16_t kEndOfCharacter = 0x11;

bool isMenuKey(const GdkEventKey& event) {
  return event.keyval == GDK_KEY_Menu || (event.keyval == GDK_KEY_F10 && event.state & GDK_SHIFT_MASK);
}

}  // namespace

bool correctsTextByTyping(HVTool* tool) { return HavrView::toolType(tool) == atom("TextEdits"); }

void finishComposing(HVDoc document) {
  PageArea* const area = document ? PageArea::of(HavrView::pageViewOf(document)) : nullptr;
  if (area) area->typing().finish();
}

PageTyping::PageTyping(PageArea& area, GtkWidget* canvas)
    : area_(area), canvas_(canvas), inputMethod_(gtk_im_multicontext_new()) {
  // released() passes key releases to the input method, and the canvas gets them only if it asks
  // for them.
  gtk_widget_add_events(canvas, GDK_KEY_RELEASE_MASK);
  connect<&PageTyping::committed>(inputMethod_, "commit", this);
  connect<&PageTyping::unfinishedChanged>(inputMethod_, "preedit-changed", this);
  connect<&PageTyping::pressed>(canvas, "key-press-event", this);
  connect<&PageTyping::released>(canvas, "key-release-event", this);
  connect<&PageTyping::clicked>(canvas, "button-press-event", this);
  connect<&PageTyping::focusChanged>(canvas, "focus-in-event", this);
  connect<&PageTyping::focusChanged>(canvas, "focus-out-event", this);
}

PageTyping::~PageTyping() {
  // The timers hold a bare pointer to this object, so they go first. The signal handlers are then
  // found by the same pointer, because the canvas may live on.
  drop();
  for (gpointer source : {gpointer(canvas_), gpointer(inputMethod_)})
    g_signal_handlers_disconnect_matched(source, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
  gtk_im_context_set_client_window(inputMethod_, nullptr);
  g_object_unref(inputMethod_);
}

TextCursor* PageTyping::cursor() const {
  return area_.view() && area_.hasFocus() ? TextCursor::activeIn(area_.view()->handle()) : nullptr;
}

bool PageTyping::takesText() const { return cursor() && correctsTextByTyping(HavrView::activeTool()); }

// Some methods lose the first keys when they hear of the keyboard only with these.
void PageTyping::listen() {
  // The flag falls only when the focus leaves, so the method is told once for each stay of the
  // keyboard.
  if (std::exchange(isListening_, true)) return;
  gtk_im_context_set_client_window(inputMethod_, area_.window());
  gtk_im_context_focus_in(inputMethod_);
}

bool PageTyping::filter(GdkEventKey* event) {
  listen();
  // Both callers have checked takesText(), so there is a cursor. Its line tells the method where
  // to open its own windows.
  if (const std::optional<HVCaretLine> line = cursor()->deviceLine()) {
    const GdkRectangle place{line->topX, std::min(line->topY, line->baseY), 1, std::abs(line->baseY - line->topY)};
    gtk_im_context_set_cursor_location(inputMethod_, &place);
  }
  const bool isUsed = gtk_im_context_filter_keypress(inputMethod_, event);
  // A method may use a key without sending a signal. Asking here starts the wait anew in that case
  // too.
  if (isUsed && isComposing()) handOverWhenDone();
  return isUsed;
}

bool PageTyping::showMenu() {
  const PageView& view = *area_.view();
  const TextCursor* const placed = TextCursor::placedIn(view.handle());
  // The cursor may be inactive here: selected text is enough for the menu, as long as a cursor is
  // placed to say where it opens.
  if (!placed || !(cursor() || hasSelectedText(view.shownDocument()))) return false;
  const HVCaretLine line = placed->deviceLine().value_or(HVCaretLine());
  return showTextMenu(view.handle(), std::clamp(line.baseX, 0, view.width()), std::clamp(line.baseY, 0, view.height()));
}

// The order matters: the menu key works with other tools too, the input method comes before
// commands, and only a key that it declines can end a character or count as Enter or deletion.
gboolean PageTyping::pressed(GdkEventKey* event) {
  if (!area_.view() || !area_.hasFocus()) return FALSE;
  if (isMenuKey(*event)) return showMenu();
  if (!takesText()) return FALSE;
  if (filter(event)) return TRUE;
  // A key that the method declines ends the character. Its text may open a note that takes the
  // keyboard; the key is then sent through the window again, so that it reaches the new owner.
  // Modifier keys alone end nothing.
  if (isComposing() && !event->is_modifier) {
    finish();
    if (!area_.hasFocus()) return gtk_window_propagate_key_event(GTK_WINDOW(gtk_widget_get_toplevel(canvas_)), event);
    if (!takesText()) return FALSE;
  }

  const HVPageView view = area_.view()->handle();
  const uint16_t key = keyCodeOf(*event);
  uint16_t modifiers = modifiersOf(event->state);
  if (key != kReturnKey && key != kEnterKey && !HavrView::isDeletionKey(key, modifiers)) return FALSE;
  // Key procedures know "a whole word" by the bit of Alt; on this desktop people press Control for it.
  if (HavrView::isDeletionKey(key, modifiers) && modifiers == kControlKey) modifiers = kAltKey;
  interfaceChanged();
  cursor()->scrollIntoView();
  // Both Enter keys begin a correction without text. While one is being typed, the main one breaks its line.
  const bool begins = key == kEnterKey || (key == kReturnKey && !HavrViewUserInterface::activeTextField(view));
  return isTakenByPlugin(view, begins ? kEndOfCharacter : key, modifiers);
}

gboolean PageTyping::released(GdkEventKey* event) { return takesText() && filter(event); }

// --- Composing -------------------------------------------------------------------------------------------

void PageTyping::committed(gchar* text) {
  // Several commits may come before the text is handed over, so they are strung together.
  finished_ += text;
  handOverWhenDone();
}

void PageTyping::unfinishedChanged() {
  unfinished_ = unfinishedTextOf(inputMethod_);
  // Emptying the unfinished text does not reset this. Only clear() does, so a syllable that has
  // just been finished still gets its wait.
  wasUnfinished_ |= !unfinished_.text.empty();
  handOverWhenDone();
}

// A method that has finished a syllable, or got a key, may tell only a moment later that it has begun the next one.
void PageTyping::handOverWhenDone() {
  constexpr guint kMoment = 300;  // milliseconds
  if (!wasUnfinished_) return handOver();
  showComposed();
  // Each signal or used key starts the moment again: commits at 0 and 200 ms are handed over
  // together at 500 ms. While something is unfinished, no timer runs.
  if (handOver_) g_source_remove(std::exchange(handOver_, 0));
  if (!finished_.empty() && unfinished_.text.empty())
    handOver_ = g_timeout_add(
        kMoment,
        [](gpointer typing) -> gboolean {
          // The source ends through its return value, so its id is forgotten before clear() could
          // remove it.
          static_cast<PageTyping*>(typing)->handOver_ = 0;
          static_cast<PageTyping*>(typing)->handOver();
          return G_SOURCE_REMOVE;
        },
        this);
}

// The first character may open a note; the key procedures put the others there.
void PageTyping::handOver() {
  // The text is taken out and the state cleared before plug-ins run. A note that they open moves
  // the focus, which calls back into this object, and that call must find nothing to hand over
  // twice.
  const std::string text = std::exchange(finished_, {});
  clear();
  if (!area_.view() || text.empty()) return;
  const HVPageView view = area_.view()->handle();
  interfaceChanged();
  if (const TextCursor* place = cursor()) place->scrollIntoView();
  offerTextToPlugins(view, text, 0);
}

void PageTyping::finish() {
  if (!isListening_) return;
  finishCharacter(inputMethod_, canvas_);
  handOver();
}

void PageTyping::drop() {
  // The reset may send signals that fill the text or start the timer again, so clear() comes after
  // it.
  if (isComposing()) gtk_im_context_reset(inputMethod_);
  clear();
}

void PageTyping::clear() {
  if (handOver_) g_source_remove(std::exchange(handOver_, 0));
  if (focusCheck_) g_source_remove(std::exchange(focusCheck_, 0));
  finished_.clear();
  unfinished_ = {};
  wasUnfinished_ = false;
  // Comes last, when isComposing() is false, so that the document hears that the typing has ended.
  showComposed();
}

void PageTyping::showComposed() {
  const HVDoc document = isComposing() && area_.view() ? area_.view()->shownDocument() : HVDoc();
  gtk_widget_queue_draw(canvas_);
  // The documents are told only of a change. On a move from one to another, the first hears false
  // and the second true. typedIn_ is already set by then, in case they call back.
  if (document == typedIn_) return;
  const HVDoc before = std::exchange(typedIn_, document);
  for (const HVDoc changed : {before, document})
    if (changed) HavrViewUserInterface::commentIsTyped(changed, changed == document);
}

void PageTyping::paint(cairo_t* cairo) const {
  const TextCursor* const cursor = isComposing() ? TextCursor::placedIn(area_.view()->handle()) : nullptr;
  const std::optional<HVCaretLine> line = cursor ? cursor->deviceLine() : std::nullopt;
  if (!line) return;
  const double dx = line->topX - line->baseX, dy = line->topY - line->baseY, height = std::hypot(dx, dy);
  PangoLayout* const layout = gtk_widget_create_pango_layout(canvas_, (finished_ + unfinished_.text).c_str());
  PangoFontDescription* const font = pango_font_description_copy(gtk_widget_get_style(canvas_)->font_desc);
  pango_font_description_set_absolute_size(font, 0.8 * height * PANGO_SCALE);
  pango_layout_set_font_description(layout, font);
  PangoAttrList* const looks = pango_attr_list_new();
  PangoAttribute* const underline = pango_attr_underline_new(PANGO_UNDERLINE_SINGLE);
  // Pango counts in bytes, and an attribute runs to the end unless told otherwise, so just the
  // unfinished part is underlined. The list takes over the attribute.
  underline->start_index = guint(finished_.size());
  pango_attr_list_insert(looks, underline);
  pango_layout_set_attributes(layout, looks);
  int width = 0, textHeight = 0;
  pango_layout_get_pixel_size(layout, &width, &textHeight);
  PangoRectangle caret;
  pango_layout_get_cursor_pos(layout, int(finished_.size() + unfinished_.caret), &caret, nullptr);

  cairo_save(cairo);
  const int room = area_.view()->width() - width - 3;  // the end of a long text stays in sight
  // In a view 500 wide, a text of 100 begins at 397 at most. Only upright lines are moved like
  // this.
  cairo_translate(cairo, dx == 0 ? std::min(line->baseX, room) : line->baseX, line->baseY);
  // A line that goes straight up has dx = 0 and is not turned; one whose top lies to the right of
  // its base is turned by 90 degrees clockwise.
  cairo_rotate(cairo, std::atan2(dx, -dy));
  // Centres the text on the line: with a line of 20 and a text of 24, it reaches 2 beyond either
  // end.
  cairo_translate(cairo, cursor->isInLeftwardText() ? -width : 0, -(height + textHeight) / 2);
  cairo_set_source_rgb(cairo, 1, 1, 1);
  // For a line of 30 and a text of 20 this is 6: the white ground covers the whole cursor and one
  // pixel more.
  const double above = std::max(0., (height - textHeight) / 2) + 1;  // the cursor below may be longer
  cairo_rectangle(cairo, -1, -above, width + 3, textHeight + 2 * above);
  cairo_fill(cairo);
  cairo_set_source_rgb(cairo, 0, 0, 0);
  pango_cairo_show_layout(cairo, layout);
  cairo_rectangle(cairo, caret.x / double(PANGO_SCALE), 0, 1, textHeight);
  cairo_fill(cairo);
  cairo_restore(cairo);
  pango_attr_list_unref(looks);
  pango_font_description_free(font);
  g_object_unref(layout);
}

// --- The mouse and the keyboard go elsewhere ----------------------------------------------------------------

gboolean PageTyping::clicked(GdkEventButton*) {
  finish();
  // A canvas that already has the focus gets no focus-in event, so after a change of tool the
  // listening begins here.
  if (gtk_widget_has_focus(canvas_) && correctsTextByTyping(activeTool())) listen();
  return FALSE;
}

gboolean PageTyping::focusChanged(GdkEventFocus* event) {
  if (event->in && correctsTextByTyping(activeTool())) listen();
  if (!event->in && std::exchange(isListening_, false)) focusLost();
  // The cursor shows only while the page has the keyboard, so its place is drawn again on gain and
  // on loss.
  if (const TextCursor* shown = area_.view() ? TextCursor::activeIn(area_.view()->handle()) : nullptr)
    shown->invalidate();
  return FALSE;
}

// Another part of the window that has taken the keyboard keeps it, also when the text opens a note.
void PageTyping::focusLost() {
  finishCharacter(inputMethod_, canvas_);
  if (!isComposing()) return;
  // The canvas is still the chosen widget of its window, so it was the window that lost the
  // keyboard, and there is no taker to protect.
  if (gtk_widget_is_focus(canvas_)) return handOver();
  // The taker is looked up from the main loop, when the change of focus is through.
  focusCheck_ = g_idle_add_full(
      G_PRIORITY_HIGH,
      [](gpointer data) -> gboolean {
        auto& typing = *static_cast<PageTyping*>(data);
        typing.focusCheck_ = 0;
        GtkWidget* const window = gtk_widget_get_toplevel(typing.canvas_);
        GtkWidget* const taker = gtk_window_get_focus(GTK_WINDOW(window));
        // Handing over may destroy the widget, so a reference keeps it alive. If it has left the
        // window meanwhile, it does not get the focus back.
        if (taker) g_object_ref(taker);
        typing.handOver();
        if (taker && taker != typing.canvas_ && gtk_widget_get_toplevel(taker) == window) gtk_widget_grab_focus(taker);
        if (taker) g_object_unref(taker);
        return G_SOURCE_REMOVE;
      },
      this, nullptr);
}

}  // namespace viewer
