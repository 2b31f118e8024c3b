/*
 * Shows the text of an EditSession on its page and turns mouse and keys into calls on that
 * session, which holds text, caret and selection. textChanged, boxChanged and caretMoved
 * invalidate what has to be drawn again, and the drawing procedure then finds the control by its
 * view and paints it. Keys go through the input method first, whose commits come back through
 * committed; what it leaves goes to type. Many calls can end the edit and with it this control, so
 * code that goes on afterwards keeps the view in a local and asks whether of(view) is still this.
 */
#include "host/view/input/EditControl.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <cmath>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/text/RichMarkup.h"
#include "host/view/ViewStart.h"
#include "host/view/input/Input.h"
#include "host/view/menus/Menus.h"
#include "host/view/page/PageFiles.h"
#include "host/view/properties/PropertiesBar.h"
#include "host/view/render/TextPainter.h"
#include "host/view/window/Windows.h"
#include "host/widgets/InputMethods.h"
#include "host/widgets/Keys.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

using Unit = EditableText::Unit;

constexpr double kBesideText = 6;  // what hangs out of the lines, in points

// The controls that exist, not owned. Since a control leaves the list in its destructor, a pointer
// that is found here is one that still lives.
std::vector<EditControl*>& controls() {
  static auto& all = *new std::vector<EditControl*>;
  return all;
}

void add(cairo_t* cairo, const EditableText::Box& box) {
  cairo_rectangle(cairo, box.left, box.top, box.width, box.height);
}

// Right and bottom lie outside, so rectangles side by side share no pixel.
bool isInside(const HVRect& rect, int x, int y) {
  return x >= rect.left && x < rect.right && y >= rect.top && y < rect.bottom;
}

// The pixels that the transformed rectangle touches.
HVRect boxRound(const cairo_matrix_t& matrix, double left, double top, double right, double bottom) {
  cairo_matrix_transform_point(&matrix, &left, &top);
  cairo_matrix_transform_point(&matrix, &right, &bottom);
  return {int32_t(std::floor(std::min(left, right))), int32_t(std::floor(std::min(top, bottom))),
          int32_t(std::ceil(std::max(left, right))), int32_t(std::ceil(std::max(top, bottom)))};
}

// --- Clipboard ----------------------------------------------------------------------------------------

struct Copied {
  std::string markup, plain;
};

void copy(const RichText& text) {
  enum { kMarkup, kPlain };
  static GtkTargetEntry markup[] = {{const_cast<gchar*>("text/html"), 0, kMarkup}};
  GtkTargetList* const list = gtk_target_list_new(markup, 1);
  gtk_target_list_add_text_targets(list, kPlain);
  gint count = 0;
  // The table holds the HTML target and the text targets of GTK, each with the number by which the
  // callback below tells what is wanted. The clipboard copies it, so it can be freed at the end.
  GtkTargetEntry* const targets = gtk_target_table_new_from_list(list, &count);
  std::u16string plain = plainText(text);
  std::ranges::replace(plain, u'\r', u'\n');
  gtk_clipboard_set_with_data(
      gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), targets, guint(count),
      [](GtkClipboard*, GtkSelectionData* data, guint info, gpointer copied) {
        const Copied& source = *static_cast<Copied*>(copied);
        if (info == kPlain) gtk_selection_data_set_text(data, source.plain.data(), int(source.plain.size()));
        if (info == kMarkup)
          gtk_selection_data_set(data, gtk_selection_data_get_target(data), 8,
                                 reinterpret_cast<const guchar*>(source.markup.data()), int(source.markup.size()));
      },
      [](GtkClipboard*, gpointer copied) { delete static_cast<Copied*>(copied); },
      new Copied{markupOf(text), toUTF8(plain)});
  gtk_target_table_free(targets, count);
  gtk_target_list_unref(list);
}

// Emphasis comes along; font, size and paragraphs are those of the place.
RichText copiedText() {
  const OwnedCabinet cabinet(HavrTextServices::clipboardRichText());
  RichText text = runsOf(cabinet.get());
  for (RichRun& run : text) {
    const RunStyle all = run.style;
    run.style = {};
    run.style.weight = all.weight;
    run.style.fontStyle = all.fontStyle;
    run.style.underline = all.underline;
    run.style.strikethrough = all.strikethrough;
    run.style.superscript = all.superscript;
    run.style.subscript = all.subscript;
  }
  return text;
}

}  // namespace

// --- Beginning and end --------------------------------------------------------------------------------

EditControl::EditControl(EditSession& session, PageArea& area)
    : session_(session),
      area_(area),
      view_(session.pageView()),
      page_(session.page()),
      inputMethod_(gtk_im_multicontext_new()) {
  // GDK keeps the widget that owns a window as its user data.
  gpointer widget = nullptr;
  gdk_window_get_user_data(area.window(), &widget);
  canvas_ = GTK_WIDGET(widget);
  gtk_im_context_set_client_window(inputMethod_, area.window());
  connect<&EditControl::committed>(inputMethod_, "commit", this);
  connect<&EditControl::unfinishedChanged>(inputMethod_, "preedit-changed", this);
  connect<&EditControl::released>(canvas_, "key-release-event", this);
  gtk_widget_add_events(canvas_, GDK_KEY_RELEASE_MASK);
  controls().push_back(this);
  // The focus handlers are connected only after this, so they do not hear of it, and the input
  // method is told by hand in the next line.
  area.takeFocus();
  gtk_im_context_focus_in(inputMethod_);
  connect<&EditControl::focusChanged>(canvas_, "focus-in-event", this);
  connect<&EditControl::focusChanged>(canvas_, "focus-out-event", this);
  area.view()->commentsChanged(page_);  // without the annotation
  showCaret();
}

EditControl::~EditControl() {
  // Before anything is taken apart: this marks the control as ending and stops the timers, whose
  // callbacks hold a bare pointer to it.
  editEnds();
  std::erase(controls(), this);
  // Canvas and input method can live on after the control, so their signals must not reach it any
  // more.
  g_signal_handlers_disconnect_matched(canvas_, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
  g_signal_handlers_disconnect_matched(inputMethod_, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
  g_object_unref(inputMethod_);
  // Looked up again, since the area may be gone by now. The control has left the list, so this
  // drawing does not paint it.
  if (PageArea* area = PageArea::of(view_)) {
    // The annotation takes the place of the control in one step.
    area->view()->commentsChanged(page_);
    area->drawNow();
  }
}

void EditControl::editEnds() {
  // Can run twice, by itself and from the destructor; the exchange lets the message appear only
  // once. The flag is set before the input method loses the focus, because that can make it commit
  // text, which committed then drops.
  if (!std::exchange(isEnding_, true) && session_.isTooLong())
    showInWindow(session_.document(), "The text is longer than its page. The comments list shows all of it.");
  if (blinking_) g_source_remove(std::exchange(blinking_, 0));
  if (focusCheck_) g_source_remove(std::exchange(focusCheck_, 0));
  gtk_im_context_focus_out(inputMethod_);
}

EditControl* EditControl::of(HVPageView view) {
  for (EditControl* control : controls())
    if (control->view_ == view && !control->isEnding_) return control;
  return nullptr;
}

// Another part of the window may have the keyboard now, and that ends the edit. Another window may have it for a while.
gboolean EditControl::focusChanged(GdkEventFocus* event) {
  // Kept in a local because finishing the character can commit text, and that can end the edit and
  // delete this control.
  const HVPageView view = view_;
  if (event->in)
    gtk_im_context_focus_in(inputMethod_);
  else
    finishCharacter();
  if (event->in || of(view) != this || focusCheck_) return FALSE;
  // The new focus is looked at only when the main loop is idle, once the change is complete. The
  // canvas stays the focus widget of its window while another window is active, so only a move
  // within the window ends the edit. focusCheck_ is cleared first, or the destructor would remove
  // a source that is already running.
  focusCheck_ = g_idle_add(
      [](gpointer data) -> gboolean {
        auto* const control = static_cast<EditControl*>(data);
        control->focusCheck_ = 0;
        if (!gtk_widget_is_focus(control->canvas_)) shielded([control] { endEdit(control->session_.document()); });
        return G_SOURCE_REMOVE;
      },
      this);
  return FALSE;
}

// --- Where things are ---------------------------------------------------------------------------------

cairo_matrix_t EditControl::textToDevice() const {
  const cairo_matrix_t text = session_.toUserSpace(), page = pageViewOf(view_).toDevice(page_);
  cairo_matrix_t matrix;
  // The product applies its first factor first: from text to the page's user space, then to
  // pixels.
  cairo_matrix_multiply(&matrix, &text, &page);
  return matrix;
}

EditControl::Point EditControl::toText(int x, int y) const {
  cairo_matrix_t matrix = textToDevice();
  cairo_matrix_invert(&matrix);
  Point point{double(x), double(y)};
  cairo_matrix_transform_point(&matrix, &point.x, &point.y);
  return point;
}

HVRect EditControl::deviceRect(const HSFixedRect& rect) const {
  return boxRound(pageViewOf(view_).toDevice(page_), toDouble(rect.left), toDouble(rect.top), toDouble(rect.right),
                  toDouble(rect.bottom));
}
HVRect EditControl::deviceRect(double left, double top, double right, double bottom) const {
  return boxRound(textToDevice(), left, top, right, bottom);
}

bool EditControl::isAt(int x, int y) const { return isInside(deviceRect(session_.box()), x, y); }

// Whole pixels, so that it is sharp.
HVRect EditControl::caretRect() const {
  const EditableText::Caret caret = session_.text().caretAt(session_.caret());
  HVRect rect = deviceRect(caret.x, caret.top, caret.x, caret.top + caret.height);
  const bool isUpright = rect.bottom - rect.top > rect.right - rect.left;
  // The longer side is the height of the caret, on a turned page too: 14 pixels give a thickness
  // of 1, 48 give 2.
  const int thickness = std::max(rect.bottom - rect.top, rect.right - rect.left) > 40 ? 2 : 1;
  if (isUpright)
    rect.right = rect.left + thickness;
  else
    rect.bottom = rect.top + thickness;
  return rect;
}

// --- Drawing ------------------------------------------------------------------------------------------

// The plug-in may draw below the control, and hears when it is done.
void EditControl::paint(const HVRect& update) {
  const HVPageView view = view_;
  // Copied together with the client data, since the first callback can end the edit. The canvas
  // goes back before the check for that, so it is returned in either case.
  const HavrTextEditCallbacks plugin = session_.callbacks();
  void* const clientData = session_.clientData();
  if (plugin.editControlWillDraw) {
    const HVRect box = deviceRect(session_.box());
    const HVCanvas canvas = HavrViewUserInterface::borrowCanvas(view);
    shielded([&] { plugin.editControlWillDraw(canvas, &box, &update, clientData); });
    HavrViewUserInterface::returnCanvas(view, canvas);
    if (of(view) != this) return;
  }
  cairo_t* const cairo = gdk_cairo_create(area_.window());
  paintBackground(cairo);
  paintText(cairo);
  cairo_destroy(cairo);
  if (plugin.editControlDidDraw) shielded([&] { plugin.editControlDidDraw(clientData); });
}

void EditControl::paintBackground(cairo_t* cairo) {
  const PageView& view = pageViewOf(view_);
  // The place is taken relative to the page, so scrolling does not change it and the picture can
  // be used again. Another form, scale or place makes a new one.
  const HVRect page = view.pageRect(page_), device = deviceRect(session_.backgroundRect());
  const HVRect place{device.left - page.left, device.top - page.top, device.right - page.left,
                     device.bottom - page.top};
  if (!session_.background()) return;
  if (background_.form != session_.background() || background_.scale != view.layout().scale() ||
      background_.place != place) {
    // Stored before the form is read, so a form without a file is not read again at each painting.
    background_ = {session_.background(), view.layout().scale(), place, {}};
    const FormFile form = formFile(session_.background());
    if (!form.file) return;
    // One pixel wider on each side than the device rectangle, for edges that fall between pixels.
    // The shift by 1 here and the -1 at the painting below belong together.
    background_.picture = Surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, place.right - place.left + 2, place.bottom - place.top + 2));
    cairo_t* const target = cairo_create(background_.picture.get());
    cairo_translate(target, 1 - device.left, 1 - device.top);
    const cairo_matrix_t toDevice = view.toDevice(page_);
    cairo_transform(target, &toDevice);
    const HSFixedRect rect = session_.backgroundRect();
    cairo_translate(target, toDouble(rect.left), toDouble(rect.top));
    // Stretches the form to the rectangle: a width of 200 points for a form 100 wide gives 2. In
    // user space y grows upwards, so the height is negative and the form is drawn down from the
    // top.
    cairo_scale(target, toDouble(rect.right - rect.left) / form.width, -toDouble(rect.top - rect.bottom) / form.height);
    drawPageFile(target, *form.file);
    cairo_destroy(target);
  }
  if (!background_.picture) return;
  cairo_set_source_surface(cairo, background_.picture.get(), device.left - 1, device.top - 1);
  cairo_paint(cairo);
}

void EditControl::paintText(cairo_t* cairo) {
  const EditableText& text = session_.text();
  const cairo_matrix_t matrix = textToDevice();
  cairo_save(cairo);
  cairo_transform(cairo, &matrix);
  if (session_.isTooLong()) {
    const EditableText::Box part = session_.shownPart();
    // Leaves 6 points free on either side for what hangs out of the lines, but cuts exactly at top
    // and bottom.
    add(cairo, {-kBesideText, part.top, part.width + 2 * kBesideText, part.height});
    cairo_clip(cairo);
  }
  double left = 0, top = 0, right = 0, bottom = 0;
  // Taken after the clip and in the coordinates of the text, so that only lines within the part to
  // be drawn are visited.
  cairo_clip_extents(cairo, &left, &top, &right, &bottom);

  // The selection is multiplied with what is already there, so the page shows through; the text
  // comes after it, in the ordinary way.
  cairo_set_operator(cairo, CAIRO_OPERATOR_MULTIPLY);
  cairo_set_source_rgb(cairo, 0.66, 0.80, 1);
  for (const EditableText::Box& box : text.boxesOf(session_.selectionStart(), session_.selectionEnd())) add(cairo, box);
  cairo_fill(cairo);
  cairo_set_operator(cairo, CAIRO_OPERATOR_OVER);

  text.forEachLine(top, bottom,
                   [cairo](const TextLine& line, double x, double y) { paintLine(cairo, line, x, y + line.ascent); });
  if (session_.isTooLong()) paintArrows(cairo);
  // Back to pixels before the caret, whose rectangle is already in whole device pixels.
  cairo_restore(cairo);

  if (!isCaretShown_ || session_.hasSelection()) return;
  const HVRect caret = caretRect();
  cairo_set_source_rgb(cairo, 0, 0, 0);
  cairo_rectangle(cairo, caret.left, caret.top, caret.right - caret.left, caret.bottom - caret.top);
  cairo_fill(cairo);
}

// Draws small arrows at the upper and the lower edge of the box, where the text goes on beyond it.
void EditControl::paintArrows(cairo_t* cairo) const {
  constexpr double kSize = 10;  // points
  const auto [left, top, width, height] = session_.shownPart();
  // `inwards` is 1 at the upper edge and -1 at the lower, which mirrors the drawing: the tip lies
  // 2.5 points from the edge and the base 7.5, so each arrow points out of the box.
  const auto paint = [cairo, x = left + width - kSize](double edge, double inwards) {
    cairo_set_source_rgb(cairo, 0.2, 0.2, 0.2);
    cairo_rectangle(cairo, x, edge, kSize, inwards * kSize);
    cairo_fill(cairo);
    cairo_set_source_rgb(cairo, 1, 1, 1);
    cairo_move_to(cairo, x + 0.5 * kSize, edge + 0.25 * inwards * kSize);
    cairo_line_to(cairo, x + 0.2 * kSize, edge + 0.75 * inwards * kSize);
    cairo_line_to(cairo, x + 0.8 * kSize, edge + 0.75 * inwards * kSize);
    cairo_fill(cairo);
  };
  if (top > 0) paint(top, 1);
  // One point of tolerance: a text of 200.5 in a part of 200 gets no arrow, one of 260 does.
  if (top + height < session_.textHeight() - 1) paint(top + height, -1);
}

void EditControl::textChanged(double top, double bottom) {
  const HVRect box = deviceRect(session_.box()), lines = deviceRect(0, top, 0, bottom);
  const int beside = int(std::ceil(kBesideText * pageViewOf(view_).layout().scale()));
  // The lines come as a strip without width, so its longer side tells which way they are stacked.
  // On a page turned sideways the strip runs across, and the box gives the upper and lower limits
  // instead.
  const bool isUpright = lines.bottom - lines.top >= lines.right - lines.left;
  area_.invalidate(isUpright ? HVRect{box.left - beside, lines.top - 1, box.right + beside, lines.bottom + 1}
                             : HVRect{lines.left - 1, box.top - beside, lines.right + 1, box.bottom + beside});
  showCaret();
}

void EditControl::boxChanged(const HSFixedRect& before) {
  const int beside = int(std::ceil(kBesideText * pageViewOf(view_).layout().scale()));
  // The old box too, or what was drawn there would remain when the box shrinks or moves.
  for (const HSFixedRect& rect : {before, session_.box(), session_.backgroundRect()}) {
    const HVRect device = deviceRect(rect);
    area_.invalidate({device.left - beside, device.top - beside, device.right + beside, device.bottom + beside});
  }
  showCaret();
}

void EditControl::caretMoved() {
  const HVRect box = deviceRect(session_.box());
  // The whole box, as the selection may have changed in any of its lines.
  area_.invalidate({box.left - 8, box.top - 2, box.right + 8, box.bottom + 2});
  showCaret();
  PropertiesBar::followText();
}

// After every change the caret shows for a while before it blinks on, and stays on the screen.
void EditControl::showCaret() {
  // Invalidates the old place while the new one is stored, then the new one; without the first,
  // the old caret would stay on the page.
  area_.invalidate(std::exchange(lastCaret_, caretRect()));
  area_.invalidate(lastCaret_);
  isCaretShown_ = true;
  // Lets the input method put its window with suggestions beside the caret.
  const GdkRectangle place{lastCaret_.left, lastCaret_.top, lastCaret_.right - lastCaret_.left,
                           lastCaret_.bottom - lastCaret_.top};
  gtk_im_context_set_cursor_location(inputMethod_, &place);
  pageViewOf(view_).followCaret(lastCaret_);

  // The timer starts anew at each change, so during typing the caret stays visible. The setting is
  // the time for on and off together: 1200 gives 600 milliseconds for each, and 100 is the least.
  if (blinking_) g_source_remove(std::exchange(blinking_, 0));
  gint time = 1200;
  gboolean blinks = TRUE;
  g_object_get(gtk_widget_get_settings(canvas_), "gtk-cursor-blink", &blinks, "gtk-cursor-blink-time", &time, nullptr);
  if (!blinks) return;
  blinking_ = g_timeout_add(
      guint(std::max(time / 2, 100)),
      [](gpointer data) -> gboolean {
        auto* const control = static_cast<EditControl*>(data);
        control->isCaretShown_ = !control->isCaretShown_;
        control->area_.invalidate(control->caretRect());
        return G_SOURCE_CONTINUE;
      },
      this);
}

// --- The mouse ----------------------------------------------------------------------------------------

void EditControl::press(int x, int y, int clicks, bool extends) {
  const HVPageView view = view_;
  // Before the place is looked up, since the committed text can move what lies under the pointer.
  finishCharacter();
  if (of(view) != this) return;
  const EditableText& text = session_.text();
  const Point first = toText(x, y);
  const size_t start = text.positionAt(first.x, first.y);
  const Unit unit = clicks > 2 ? Unit::kParagraph : clicks > 1 ? Unit::kWord : Unit::kCharacter;
  if (unit != Unit::kCharacter) {
    const size_t end = text.after(start, unit);
    // Looking back begins one position further on, or a click before the first letter would find
    // the word before: with a word from 4 to 7, a click at 4 looks back from 5. The limit `end`
    // keeps that within the text.
    return session_.select(text.before(std::min(start + 1, end), unit), end);
  }
  session_.moveCaret(start, extends);
  // The drag is followed here until the button is released. Moving the caret can end the edit, so
  // the control is looked up before each turn.
  while (isMouseButtonHeld() && of(view) == this) {
    HavrView::pointerPosition(view, &x, &y);
    const Point now = toText(x, y);
    session_.moveCaret(text.positionAt(now.x, now.y), true);
  }
}

// --- The keyboard -------------------------------------------------------------------------------------

gboolean EditControl::released(GdkEventKey* event) { return gtk_im_context_filter_keypress(inputMethod_, event); }

void EditControl::finishCharacter() { viewer::finishCharacter(inputMethod_, canvas_); }

void EditControl::committed(gchar* utf8) {
  if (isEnding_) return;
  std::u16string text = fromUTF8(utf8);
  // The session is asked first, as for keys in type, and text that it reports as used is not
  // inserted.
  if (!session_.isKeyUsed(text, 0)) session_.insert(std::move(text));
}

void EditControl::unfinishedChanged() {
  if (isEnding_) return;
  const auto [text, caret] = unfinishedTextOf(inputMethod_);
  // The input method counts the caret in bytes of UTF-8, the session in units of UTF-16, so the
  // part before the caret is converted and measured: after "né" it is 3 bytes but 2 units.
  session_.showUnfinished(fromUTF8(text), fromUTF8({text.data(), caret}).size());
}

// Answers whether the key is used up. The input method comes first and commits ordinary characters
// too, which is why change knows only keys such as Return, Tab and Backspace.
bool EditControl::type(GdkEventKey* event) {
  if (!gtk_widget_is_focus(canvas_)) return false;
  if (gtk_im_context_filter_keypress(inputMethod_, event)) return true;
  const uint16_t code = keyCodeOf(*event), modifiers = modifiersOf(event->state);
  if (code == 0 || modifiers & kAltKey) return false;
  // Control with other keys goes on to move and change, where it means words, or the whole text
  // for Home and End.
  const bool isCommand = modifiers & kControlKey && code >= ' ' && code != kDeleteKey;
  if (isCommand) return doCommand(gdk_keyval_to_lower(shortcutKeyOf(*event)), modifiers & kShiftKey);

  const char16_t key = code;
  if (session_.isKeyUsed({&key, 1}, modifiers)) return true;
  if (code == kEscapeKey) {
    // The control may be gone after this, so nothing of it is touched any more.
    endEdit(session_.document());
    return true;
  }
  return move(code, modifiers) || change(code, modifiers);
}

// The edit may end while the other program hands the text over.
void EditControl::paste() {
  const HVDoc document = session_.document();
  // Another edit can have begun in the same document meanwhile; the serial tells it from this one.
  // After the text has arrived only locals are used.
  const uint64_t serial = session_.serial();
  RichText copied = copiedText();
  EditSession* const session = activeEdit(document);
  if (session && session->serial() == serial && !copied.empty()) session->insert(std::move(copied));
}

// Answers false for other keys, which are shortcuts of the window.
bool EditControl::doCommand(guint key, bool shift) {
  const EditableText& text = session_.text();
  const size_t start = session_.selectionStart(), end = session_.selectionEnd();
  const auto toggle = [this](auto isOn, auto set) {
    // Takes the opposite of what the selection has now and sets it on all of it: a weight of 700
    // counts as on and becomes 400, a missing one counts as 400 and becomes 700.
    const bool on = !isOn(session_.selectedStyle());
    session_.restyleSelection([&](RunStyle& style) { set(style, on); });
  };
  switch (key) {
    case GDK_KEY_a:
      session_.select(0, text.length());
      return true;
    case GDK_KEY_c:
      // Without a selection the clipboard keeps what it has.
      if (start < end) copy(text.runs(start, end));
      return true;
    case GDK_KEY_x:
      if (start < end) copy(text.runs(start, end));
      session_.erase(start, end);
      return true;
    case GDK_KEY_v:
      paste();
      return true;
    case GDK_KEY_z:
      shift ? session_.redo() : session_.undo();
      return true;
    case GDK_KEY_y:
      session_.redo();
      return true;
    case GDK_KEY_b:
      toggle([](const RunStyle& style) { return style.weight.value_or(400) >= 600; },
             [](RunStyle& style, bool on) { style.weight = on ? 700 : 400; });
      return true;
    case GDK_KEY_i:
      toggle([](const RunStyle& style) { return style.fontStyle.value_or("normal") == "italic"; },
             [](RunStyle& style, bool on) { style.fontStyle = on ? "italic" : "normal"; });
      return true;
    case GDK_KEY_u:
      toggle([](const RunStyle& style) { return style.underline.value_or(false); },
             [](RunStyle& style, bool on) { style.underline = on; });
      return true;
    default:
      return false;
  }
}

// `right` is meant as one sees it: a text may run from right to left.
size_t EditControl::sideOfSelection(bool right) const {
  const size_t start = session_.selectionStart(), end = session_.selectionEnd();
  const EditableText::Caret first = session_.text().caretAt(start), last = session_.text().caretAt(end);
  // Over several lines the end counts as the right side. In one line the places decide: with the
  // start at x 90 and the end at 40 the text runs leftwards, and the right side is the start.
  const bool endsRight = first.top != last.top || first.x < last.x;
  return right == endsRight ? end : start;
}

bool EditControl::move(uint16_t key, uint16_t modifiers) {
  const EditableText& text = session_.text();
  const size_t caret = session_.caret();
  const bool control = modifiers & kControlKey, shift = modifiers & kShiftKey;
  switch (key) {
    case kLeftKey:
    case kRightKey:
      // Without Shift, an arrow key only drops the selection and puts the caret at that side of
      // it; it does not move on from there.
      if (session_.hasSelection() && !shift)
        session_.moveCaret(sideOfSelection(key == kRightKey), false);
      else
        session_.moveCaret(text.toTheSide(caret, key == kRightKey, control ? Unit::kWord : Unit::kCharacter), shift);
      return true;
    case kUpKey:
      session_.moveCaretByLines(-1, shift);
      return true;
    case kDownKey:
      session_.moveCaretByLines(1, shift);
      return true;
    case kHomeKey:
      session_.moveCaret(control ? 0 : text.before(caret, Unit::kLine), shift);
      return true;
    case kEndKey:
      session_.moveCaret(control ? text.length() : text.after(caret, Unit::kLine), shift);
      return true;
    default:
      return false;
  }
}

bool EditControl::change(uint16_t key, uint16_t modifiers) {
  const EditableText& text = session_.text();
  // Backspace and Delete without a selection widen the empty range by one character, or by a word
  // with Control, and then erase it as they would a selection.
  size_t start = session_.selectionStart(), end = session_.selectionEnd();
  const Unit unit = modifiers & kControlKey ? Unit::kWord : Unit::kCharacter;
  switch (key) {
    case kReturnKey:
    case kEnterKey:
      // Paragraphs end with a carriage return in this text; only the plain copy for the clipboard
      // has line feeds.
      session_.insert(u"\r");
      return true;
    case kTabKey:
      session_.insert(u"\t");
      return true;
    case kBackspaceKey:
      if (start == end) start = text.before(end, unit);
      session_.erase(start, end);
      return true;
    case kDeleteKey:
      if (start == end) end = text.after(start, unit);
      session_.erase(start, end);
      return true;
    default:
      return false;
  }
}

// --- The window side of all sessions ------------------------------------------------------------------

namespace {

void paintEdit(HVPageView view, const HVRect* update, void*) {
  // Is called for views without an edit as well, and does nothing there.
  if (EditControl* control = EditControl::of(view)) control->paint(*update);
}

std::unique_ptr<EditScreen> newControl(EditSession& session) {
  PageArea* const area = PageArea::of(session.pageView());
  // The constructor needs the window to find its widget, so a view without one gets no control.
  if (!area || !area->window()) return nullptr;
  return std::make_unique<EditControl>(session, *area);
}

}  // namespace

void provideEditControls() {
  setEditScreenMaker(&newControl);
  HavrView::registerDrawingProcedure(&paintEdit, nullptr);
}

}  // namespace viewer
