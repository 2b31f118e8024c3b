/*
 * Shows a RichBuffer in a scrolled GtkTextView and carries out the edit commands on it. The buffer
 * is made on first use and needs no view, so text can be set and read before build(). Its changes
 * come back through edited(), which marks an edit as begun and tells the outside. An edit ends in
 * commit() or cancel(), on Return, Escape or the loss of the keyboard, as far as the options
 * allow. Both hold a shared pointer to the editor while their callback runs, since that may let go
 * of it.
 */
#include "host/widgets/editor/TextEditor.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>

#include "host/core/Encodings.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Keys.h"
#include "host/widgets/Screen.h"
#include "host/widgets/editor/RichLabel.h"

namespace viewer {
namespace {

constexpr int kNarrowest = 8, kNatural = 30;  // characters
constexpr int kUsualLines = 4, kMostLines = 24;
constexpr int kBold = 700;

}  // namespace

TextEditor::TextEditor() { setAccessibleName("Text"); }

RichBuffer& TextEditor::buffer() {
  if (!buffer_) {
    // A look that was set earlier was only kept in look_, so the buffer gets it here.
    buffer_ = std::make_unique<RichBuffer>(look_);
    buffer_->whenChanged = [this] { edited(); };
  }
  return *buffer_;
}

void TextEditor::setOptions(const Options& options) {
  options_ = options;
  refresh();
}

void TextEditor::setLook(const TextLook& look) {
  look_ = look;
  if (buffer_) buffer_->setLook(look);
  refresh();
}

void TextEditor::setRuns(const RichText& runs) {
  buffer().set(runs);
  // Text that is put in from outside is not an edit by itself. As set() does not reach edited(),
  // the layout is invalidated here.
  isEditing_ = hasFocus();
  invalidateLayout();
}

void TextEditor::setText(std::string text) { setRuns({{fromUTF8(text), {}}}); }

std::string TextEditor::text() const {
  std::string all;
  // Being const, this cannot make the buffer; without one the text is empty.
  if (buffer_)
    for (const ShownRun& run : buffer_->shownRuns()) all += run.text;
  return all;
}

void TextEditor::restyle(const RunStyle& change) {
  // The change is reported from within the call, and whoever hears of it could drop the last other
  // reference.
  const auto alive = shared_from_this();
  if (!options_.isReadOnly) buffer().restyle(change);
}

void TextEditor::edited() {
  isEditing_ = true;
  if (options_.followsText) invalidateLayout();
  send(WidgetEvent::Editing);
}

// --- On the screen

GtkWidget* TextEditor::build() {
  view_ = gtk_text_view_new_with_buffer(buffer().gtk());
  gtk_text_view_set_wrap_mode(textView(), GTK_WRAP_WORD_CHAR);
  gtk_text_view_set_accepts_tab(textView(), FALSE);
  gtk_widget_set_size_request(view_, 1, 1);  // or the width of its lines would hold it wide
  GtkWidget* const scroller = gtk_scrolled_window_new(nullptr, nullptr);
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scroller), GTK_POLICY_NEVER, GTK_POLICY_AUTOMATIC);
  gtk_container_add(GTK_CONTAINER(scroller), view_);
  gtk_widget_show(view_);
  listen<&TextEditor::keyPressed>(view_, "key-press-event");
  listen<&TextEditor::buttonPressed>(view_, "button-press-event");
  listen<&TextEditor::menuKeyPressed>(view_, "popup-menu");
  listen<&TextEditor::drawFrame>(view_, "expose-event", true);
  listen<&TextEditor::focusChanged>(view_, "notify::is-focus");
  return scroller;
}

void TextEditor::update() {
  gtk_text_view_set_editable(textView(), !options_.isReadOnly);
  gtk_text_view_set_cursor_visible(textView(), !options_.isReadOnly);
  gtk_text_view_set_left_margin(textView(), options_.sidePadding);
  gtk_text_view_set_right_margin(textView(), options_.sidePadding);
  // The caret behind the last character of a line takes a pixel of the right side.
  for (GtkTextWindowType side :
       {GTK_TEXT_WINDOW_LEFT, GTK_TEXT_WINDOW_TOP, GTK_TEXT_WINDOW_RIGHT, GTK_TEXT_WINDOW_BOTTOM})
    gtk_text_view_set_border_window_size(textView(), side, kRichTextPadding - (side == GTK_TEXT_WINDOW_RIGHT));

  const GdkColor paper = resolved(look_.paper), ink = resolved(look_.ink);
  GtkRcStyle* const style = gtk_rc_style_new();
  // The style owns the font description from here on and frees it at its own end.
  style->font_desc = look_.newFont();
  // GTK paints base behind the text and bg in the border windows, so both need the paper or the
  // padding would stand out.
  style->bg[GTK_STATE_NORMAL] = style->base[GTK_STATE_NORMAL] = paper;
  style->text[GTK_STATE_NORMAL] = ink;
  // GTK passes over colours whose flag is not set.
  style->color_flags[GTK_STATE_NORMAL] = GtkRcFlags(GTK_RC_BG | GTK_RC_BASE | GTK_RC_TEXT);
  gtk_widget_modify_style(view_, style);
  g_object_unref(style);
  gtk_widget_modify_cursor(view_, &ink, &ink);
}

void TextEditor::dispose() {
  // The view may still change the buffer while it is taken down, and edited() must not run then.
  if (buffer_) buffer_->whenChanged = nullptr;
}

gboolean TextEditor::drawFrame(GdkEventExpose* event) {
  const GtkTextWindowType part = gtk_text_view_get_window_type(textView(), event->window);
  // Each window of the view gets its own expose event. The frame runs along the border windows, so
  // the one with the text has no part in it.
  if (!options_.hasFrame || part == GTK_TEXT_WINDOW_TEXT) return FALSE;
  const GdkColor color = resolved(gtk_widget_is_focus(view_) ? ThemeColor::Selection : ThemeColor::Frame);
  cairo_t* const cairo = newCairoFor(*event, gtk_widget_get_window(view_));
  gdk_cairo_set_source_color(cairo, &color);
  cairo_set_line_width(cairo, 1);
  // A line of one pixel covers whole pixels only if its middle lies at a half; on whole numbers it
  // would blur over two.
  cairo_rectangle(cairo, 0.5, 0.5, view_->allocation.width - 1, view_->allocation.height - 1);
  cairo_stroke(cairo);
  cairo_destroy(cairo);
  return FALSE;
}

Widths TextEditor::measureWidths() { return {kNarrowest * characterWidth(), kNatural * characterWidth()}; }

int TextEditor::heightOfText(int width) {
  const int padding = 2 * kRichTextPadding;
  // Measured apart from the view, so it works before build(). With a side padding of 4, a width of
  // 200 leaves 200 - 6 - 8 = 186 for the text.
  return RichParagraphs(buffer().shownRuns(), look_).heightAt(width - padding - 2 * options_.sidePadding) + padding;
}

int TextEditor::measureHeight(int width) {
  const auto lines = [](int count) { return count * lineHeight() + 2 * kRichTextPadding; };
  // An editor that follows its text grows up to 24 lines and scrolls from there; any other has the
  // height of 4.
  return options_.followsText ? std::min(heightOfText(width), lines(kMostLines)) : lines(kUsualLines);
}

// An editor that follows its text must not get a scroll bar for the moment before it has grown.
void TextEditor::arrange(int width, int height) {
  if (!view_) return;
  const bool fits = options_.followsText && heightOfText(width) <= height;
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(gtk()), GTK_POLICY_NEVER,
                                 fits ? GTK_POLICY_NEVER : GTK_POLICY_AUTOMATIC);
  // A view that had scrolled before it grew would keep its first lines out of sight, with no bar
  // to bring them back.
  if (fits) gtk_adjustment_set_value(gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(gtk())), 0);
}

// --- Commands

bool TextEditor::canPerform(HVEditOperation operation) {
  // perform() asks this too, so a menu and the command itself agree. The clipboard belongs to a
  // display, hence the need for a screen; the other operations work on the buffer alone.
  const bool hasSelection = gtk_text_buffer_get_has_selection(buffer().gtk()), canChange = !options_.isReadOnly;
  switch (operation) {
    case kEditCut:
      return hasSelection && canChange && hasScreen();
    case kEditCopy:
      return hasSelection && hasScreen();
    case kEditPaste:
      return canChange && hasScreen();  // asking the clipboard would run the main loop while a menu is being made
    case kEditDelete:
      return hasSelection && canChange;
    case kEditSelectAll:
      return buffer().length() > 0;
    case kEditUndo:
      return canChange && buffer().canUndo();
    case kEditRedo:
      return canChange && buffer().canRedo();
  }
  return false;
}

void TextEditor::perform(HVEditOperation operation) {
  const auto alive = shared_from_this();
  if (!canPerform(operation)) return;
  GtkTextBuffer* const text = buffer().gtk();
  // Null is left only for operations that do not use it, as canPerform() has refused the others.
  GtkClipboard* const clipboard = hasScreen() ? gtk_clipboard_get(GDK_SELECTION_CLIPBOARD) : nullptr;
  switch (operation) {
    case kEditCut:
      return gtk_text_buffer_cut_clipboard(text, clipboard, TRUE);
    case kEditCopy:
      return gtk_text_buffer_copy_clipboard(text, clipboard);
    case kEditPaste:
      // This asks for the content of the clipboard, which can arrive after the call has returned.
      return gtk_text_buffer_paste_clipboard(text, clipboard, nullptr, TRUE);
    case kEditDelete:
      return void(gtk_text_buffer_delete_selection(text, TRUE, TRUE));
    case kEditSelectAll:
      return buffer().select(0, buffer().length());
    case kEditUndo:
      buffer().undo();
      break;
    case kEditRedo:
      buffer().redo();
      break;
  }
  // Undo and redo move the caret to where the change was, which can be out of sight. Whoever was
  // told of the change may already have begun to close the editor.
  if (view_ && !isDying()) gtk_text_view_scroll_mark_onscreen(textView(), gtk_text_buffer_get_insert(text));
}

// --- The beginning and the end of an edit

// An edit ends when another widget of the window gets the keyboard. A menu or another window does not end it.
void TextEditor::focusChanged(GParamSpec*) {
  // The frame has another colour while the view has the focus.
  redraw();
  if (gtk_widget_is_focus(view_)) {
    isEditing_ = true;
  } else if (options_.commitsOnLeaving) {
    commit();
  }
}

void TextEditor::commit() {
  // The flag goes down before the callback, so that a second call, as when the callback itself
  // moves the focus, does nothing.
  if (!std::exchange(isEditing_, false) || !whenCommitted) return;
  const auto alive = shared_from_this();
  bool isAccepted = false;
  shielded([&, committed = whenCommitted] { isAccepted = committed(); });
  // A refused text stays in editing while the keyboard is here, so that leaving the editor later
  // commits again.
  if (!isAccepted && !isDying()) isEditing_ = hasFocus();
}

void TextEditor::cancel(HVEditCancelReason reason) {
  const auto alive = shared_from_this();
  // Lowered first, or a loss of focus caused by the callback would commit what was just cancelled.
  // The text in the buffer is left as it is.
  isEditing_ = false;
  if (whenCancelled) shielded([&, cancelled = whenCancelled] { cancelled(reason); });
}

// --- Keys and the menu

gboolean TextEditor::keyPressed(GdkEventKey* event) {
  // The mask leaves out Caps Lock and Num Lock, which would else count as modifiers.
  const guint modifiers = event->state & gtk_accelerator_get_default_mod_mask();
  if ((modifiers & ~GDK_SHIFT_MASK) == GDK_CONTROL_MASK) return useControlKey(*event);
  // Return or Escape with Shift goes on to the view, so Shift+Return can still break a line where
  // Return commits.
  if (modifiers) return FALSE;
  const bool isReturn = event->keyval == GDK_KEY_Return || event->keyval == GDK_KEY_KP_Enter;
  const bool commits = isReturn && options_.commitsOnReturn,
             escapes = event->keyval == GDK_KEY_Escape && options_.cancelsOnEscape;
  if (!commits && !escapes) return FALSE;
  if (gtk_text_view_im_context_filter_keypress(textView(), event)) return TRUE;  // it ended a character instead
  // After a commit that left the keyboard here the flag is down, and commit() would ignore a
  // further Return.
  isEditing_ = true;
  commits ? commit() : cancel(kCancelledByEscape);
  return TRUE;
}

// If there is no typing to take back or to bring back here, Undo and Redo are the document's. One key press too many
// would else end the edit, and what could still be brought back with it.
bool TextEditor::useControlKey(const GdkEventKey& event) {
  // With Shift or Caps Lock the key arrives as a capital letter.
  const guint key = gdk_keyval_to_lower(shortcutKeyOf(event));
  const bool hasShift = event.state & GDK_SHIFT_MASK;
  if (key == GDK_KEY_z || key == GDK_KEY_y) {
    // Ctrl+Z takes back; Ctrl+Y and Ctrl+Shift+Z bring back.
    const HVEditOperation operation = key == GDK_KEY_z && !hasShift ? kEditUndo : kEditRedo;
    if (!canPerform(kEditUndo) && !canPerform(kEditRedo)) return false;
    // If only the other of the two is possible this does nothing, but the key still counts as
    // used.
    perform(operation);
    return true;
  }
  if (hasShift || (key != GDK_KEY_b && key != GDK_KEY_i && key != GDK_KEY_u)) return false;
  const RunStyle now = buffer().selectionStyle();
  RunStyle change;
  // A selection of mixed weights has none in common, and an empty optional is less than any
  // number: the first press makes all of it bold, the second normal. Italic and underline go the
  // same way.
  if (key == GDK_KEY_b) change.weight = now.weight >= kBold ? PANGO_WEIGHT_NORMAL : kBold;
  if (key == GDK_KEY_i) change.fontStyle = now.fontStyle == "italic" ? "normal" : "italic";
  if (key == GDK_KEY_u) change.underline = now.underline != true;
  restyle(change);
  return true;
}

// GTK converts only between a window and the buffer, so the way from one window to the whole view
// leads through buffer coordinates. The callers have checked that whenMenuIsAsked is set.
void TextEditor::askForMenu(GtkTextWindowType window, int x, int y) {
  gtk_text_view_window_to_buffer_coords(textView(), window, x, y, &x, &y);
  gtk_text_view_buffer_to_window_coords(textView(), GTK_TEXT_WINDOW_WIDGET, x, y, &x, &y);
  shielded([&, asked = whenMenuIsAsked] { asked(x, y); });
}

gboolean TextEditor::buttonPressed(GdkEventButton* event) {
  if (event->button != 3 || !whenMenuIsAsked) return FALSE;
  // A double click sends a further event of another type, which is used up here without asking for
  // a second menu.
  if (event->type != GDK_BUTTON_PRESS) return TRUE;
  // Read before the focus moves, because its handlers may close the editor, and then the view must
  // not be asked any more.
  const GtkTextWindowType window = gtk_text_view_get_window_type(textView(), event->window);
  gtk_widget_grab_focus(view_);
  if (!isDying()) askForMenu(window, int(event->x), int(event->y));
  return TRUE;
}

gboolean TextEditor::menuKeyPressed() {
  if (!whenMenuIsAsked) return FALSE;
  GtkTextIter caret;
  GdkRectangle place;
  gtk_text_buffer_get_iter_at_mark(buffer().gtk(), &caret, gtk_text_buffer_get_insert(buffer().gtk()));
  gtk_text_view_get_iter_location(textView(), &caret, &place);
  // The menu opens below the caret, so the bottom of its rectangle is taken.
  gtk_text_view_buffer_to_window_coords(textView(), GTK_TEXT_WINDOW_TEXT, place.x, place.y + place.height, &place.x,
                                        &place.y);
  askForMenu(GTK_TEXT_WINDOW_TEXT, place.x, place.y);
  return TRUE;
}

}  // namespace viewer
