#include "host/view/notes/NoteWindow.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <ctime>

#include "host/api/HavrTextServices.h"
#include "host/api/HavrView.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/text/EditableText.h"
#include "host/view/Signals.h"
#include "host/view/input/Input.h"
#include "host/view/input/PageInput.h"
#include "host/view/menus/Menus.h"

namespace viewer {
namespace {

constexpr int kMargin = 8;

struct Colour {
  double red = 1, green = 0.86, blue = 0.35;

  Colour towardsWhite(double part) const {
    return {red + (1 - red) * part, green + (1 - green) * part, blue + (1 - blue) * part};
  }
  Colour darker(double part) const { return {red * (1 - part), green * (1 - part), blue * (1 - part)}; }
  bool isDark() const { return 0.3 * red + 0.6 * green + 0.1 * blue < 0.5; }
  GdkColor gdk() const {
    const auto value = [](double light) { return guint16(std::clamp(light, 0.0, 1.0) * 65535); };
    return {0, value(red), value(green), value(blue)};
  }
};

Colour colourOf(PDAnnot comment) {
  QPDFObjectHandle entry = annotationDictionary(comment).getKey("/C");
  const int count = entry.isArray() ? entry.getArrayNItems() : 0;
  const auto part = [&entry](int i) { return numberOf(entry.getArrayItem(i)); };
  if (count == 1) return {part(0), part(0), part(0)};
  if (count == 3) return {part(0), part(1), part(2)};
  if (count == 4) return {(1 - part(0)) * (1 - part(3)), (1 - part(1)) * (1 - part(3)), (1 - part(2)) * (1 - part(3))};
  return {};
}

std::string entryText(PDAnnot comment, const char* key) {
  QPDFObjectHandle entry = annotationDictionary(comment).getKey(key);
  return entry.isString() ? entry.getUTF8Value() : "";
}

// As people here write it; the time of a PDF date stands in its own zone.
std::string shownDate(const std::string& date) {
  int year = 0, month = 1, day = 1, hour = -1, minute = -1;
  if (std::sscanf(date.c_str(), "D:%4d%2d%2d%2d%2d", &year, &month, &day, &hour, &minute) < 3) return "";
  HSTimeRec time{};
  time.year = int16_t(year);
  time.month = int16_t(month);
  time.date = int16_t(day);
  time.hour = int16_t(hour);
  time.minute = int16_t(minute);
  time.second = 0;
  const HeapString text(HavrView::dateText(&time));
  return text.get();
}

std::string dateNow() {
  const std::time_t now = std::time(nullptr);
  char date[40];
  std::strftime(date, sizeof date, "D:%Y%m%d%H%M%S%z'", std::localtime(&now));
  return std::string(date).insert(std::strlen(date) - 3, "'");  // +05'30'
}

void setDate(PDAnnot comment) {
  const AnnotationChange change(comment, "M");
  QPDFObjectHandle dictionary = annotationDictionary(comment);
  dictionary.replaceKey("/M", QPDFObjectHandle::newString(dateNow()));
  ObjectStore::of(dictionaryOf(comment)).changed(dictionary);
}

// The text of a comment lies in several entries: they go back in one step.
class UndoGroup {
 public:
  explicit UndoGroup(HVDoc document) : document_(document) { UndoHistory::of(document_).beginGroup(); }
  ~UndoGroup() { UndoHistory::of(document_).endGroup("", ""); }
  UndoGroup(const UndoGroup&) = delete;
  UndoGroup& operator=(const UndoGroup&) = delete;

 private:
  HVDoc document_;
};

std::string linesOf(std::u16string text) {
  std::ranges::replace(text, u'\r', u'\n');
  return toUTF8(text);
}

// What was typed takes over the styles round it; all else keeps its own.
RichText changed(const RichText& old, const std::u16string& text) {
  EditableText result(old, {});
  const std::u16string before = result.units(0, result.length());
  const size_t most = std::min(before.size(), text.size());
  size_t same = 0, sameAtEnd = 0;
  while (same < most && before[same] == text[same]) ++same;
  while (sameAtEnd < most - same && before[before.size() - 1 - sameAtEnd] == text[text.size() - 1 - sameAtEnd])
    ++sameAtEnd;
  const RunStyle style = result.styleAt(same);
  result.replace(same, before.size() - sameAtEnd, {{text.substr(same, text.size() - same - sameAtEnd), style}});
  return result.runs(0, result.length());
}

RichText contentsOf(PDAnnot comment) {
  const OwnedCabinet runs(HavrTextServices::annotationRichContents(comment));
  return runsOf(runs.get());
}

GtkWidget* newLabel(double size) {
  GtkWidget* const label = gtk_label_new(nullptr);
  gtk_misc_set_alignment(GTK_MISC(label), 0, 0.5);
  gtk_label_set_ellipsize(GTK_LABEL(label), PANGO_ELLIPSIZE_END);
  PangoAttrList* const attributes = pango_attr_list_new();
  pango_attr_list_insert(attributes, pango_attr_scale_new(size));
  if (size >= 1) pango_attr_list_insert(attributes, pango_attr_weight_new(PANGO_WEIGHT_BOLD));
  gtk_label_set_attributes(GTK_LABEL(label), attributes);
  pango_attr_list_unref(attributes);
  return label;
}

}  // namespace

NoteWindow::NoteWindow(HVDoc document, PDAnnot popup, Moved moved)
    : document_(document), popup_(popup), comment_(popupParentOf(popup)), moved_(std::move(moved)) {
  frame_ = gtk_event_box_new();
  g_object_ref_sink(frame_);
  GtkWidget* const column = gtk_vbox_new(FALSE, 0);
  gtk_container_set_border_width(GTK_CONTAINER(column), 1);
  gtk_container_add(GTK_CONTAINER(frame_), column);
  gtk_box_pack_start(GTK_BOX(column), newHeader(), FALSE, FALSE, 0);

  text_ = gtk_text_view_new();
  buffer_ = gtk_text_view_get_buffer(text());
  gtk_text_view_set_wrap_mode(text(), GTK_WRAP_WORD_CHAR);
  gtk_text_view_set_left_margin(text(), kMargin);
  gtk_text_view_set_right_margin(text(), kMargin);
  GtkWidget* const scrolled = gtk_scrolled_window_new(nullptr, nullptr);
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scrolled), GTK_POLICY_NEVER, GTK_POLICY_AUTOMATIC);
  gtk_container_add(GTK_CONTAINER(scrolled), text_);
  gtk_text_view_set_border_window_size(text(), GTK_TEXT_WINDOW_TOP, 5);
  gtk_box_pack_start(GTK_BOX(column), scrolled, TRUE, TRUE, 0);

  // What the mouse does here is not for the page below.
  const auto isUsed = +[](GtkWidget*, GdkEvent*, gpointer) -> gboolean { return TRUE; };
  for (const char* event : {"button-press-event", "button-release-event", "motion-notify-event", "scroll-event"})
    g_signal_connect(frame_, event, G_CALLBACK(isUsed), nullptr);
  connect<&NoteWindow::typed>(text_, "key-press-event", this);
  connect<&NoteWindow::focusCame>(text_, "focus-in-event", this);
  connect<&NoteWindow::focusLeft>(text_, "focus-out-event", this);
  connect<&NoteWindow::textChanged>(buffer_, "changed", this);
  refresh();
  gtk_widget_show_all(frame_);
}

NoteWindow::~NoteWindow() {
  keepChanges();
  for (gpointer object : {gpointer(text_), gpointer(buffer_)})
    g_signal_handlers_disconnect_matched(object, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
  gtk_widget_destroy(frame_);
  g_object_unref(frame_);
}

GtkWidget* NoteWindow::newHeader() {
  header_ = gtk_event_box_new();
  GtkWidget* const row = gtk_hbox_new(FALSE, 4);
  GtkWidget* const lines = gtk_vbox_new(FALSE, 0);
  author_ = newLabel(1);
  date_ = newLabel(0.83);
  gtk_box_pack_start(GTK_BOX(lines), author_, FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(lines), date_, FALSE, FALSE, 0);
  GtkWidget* const close = gtk_event_box_new();
  gtk_event_box_set_visible_window(GTK_EVENT_BOX(close), FALSE);
  gtk_widget_set_tooltip_text(close, "Close");
  cross_ = gtk_label_new("\u2715");
  gtk_misc_set_padding(GTK_MISC(cross_), 6, 2);
  gtk_misc_set_alignment(GTK_MISC(cross_), 0.5, 0);
  gtk_container_add(GTK_CONTAINER(close), cross_);
  gtk_box_pack_start(GTK_BOX(row), lines, TRUE, TRUE, kMargin - 3);
  gtk_box_pack_start(GTK_BOX(row), close, FALSE, FALSE, 0);
  gtk_container_add(GTK_CONTAINER(header_), row);
  gtk_container_set_border_width(GTK_CONTAINER(row), 3);

  gtk_widget_add_events(header_, GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK | GDK_BUTTON1_MOTION_MASK);
  connect<&NoteWindow::pressed>(header_, "button-press-event", this);
  connect<&NoteWindow::dragged>(header_, "motion-notify-event", this);
  connect<&NoteWindow::released>(header_, "button-release-event", this);
  connect<&NoteWindow::closePressed>(close, "button-press-event", this);
  return header_;
}

// --- What it shows ------------------------------------------------------------------------------------

void NoteWindow::colour() {
  const Colour colour = colourOf(comment_);
  const GdkColor edge = colour.darker(0.25).gdk(), head = colour.gdk(), paper = colour.towardsWhite(0.82).gdk();
  const GdkColor ink = colour.isDark() ? Colour{1, 1, 1}.gdk() : Colour{0.1, 0.1, 0.1}.gdk();
  gtk_widget_modify_bg(frame_, GTK_STATE_NORMAL, &edge);
  gtk_widget_modify_bg(header_, GTK_STATE_NORMAL, &head);
  gtk_widget_modify_base(text_, GTK_STATE_NORMAL, &paper);
  gtk_widget_modify_bg(text_, GTK_STATE_NORMAL, &paper);
  for (GtkWidget* label : {author_, date_, cross_}) gtk_widget_modify_fg(label, GTK_STATE_NORMAL, &ink);
}

bool NoteWindow::isReadOnly() const {
  return PDModel::annotationFlags(comment_) & (kAnnotReadOnly | kAnnotLockedContents) ||
         PDModel::requestPermission(HavrView::modelDocumentOf(document_), kPermAnnotations, kPermModify, nullptr) !=
             kPermGranted;
}

void NoteWindow::refresh() {
  if (!isAnnotation(comment_)) return;
  const std::string author = entryText(comment_, "/T"), changed = shownDate(entryText(comment_, "/M"));
  gtk_label_set_text(GTK_LABEL(author_), author.empty() ? "Comment" : author.c_str());
  gtk_label_set_text(GTK_LABEL(date_),
                     changed.empty() ? shownDate(entryText(comment_, "/CreationDate")).c_str() : changed.c_str());
  colour();
  gtk_text_view_set_editable(text(), !isReadOnly());
  const std::string contents = linesOf(plainText(contentsOf(comment_)));
  if (contents == kept_) return;
  kept_ = contents;
  setText(contents);
  done_.clear();
  undone_.clear();
}

std::string NoteWindow::shownText() const {
  GtkTextIter start, end;
  gtk_text_buffer_get_bounds(buffer_, &start, &end);
  gchar* const bytes = gtk_text_buffer_get_text(buffer_, &start, &end, TRUE);
  const std::string text = bytes;
  g_free(bytes);
  return text;
}

// The caret goes to what has changed.
void NoteWindow::setText(const std::string& text) {
  const auto [mine, theirs] = std::mismatch(text.rbegin(), text.rend(), shown_.rbegin(), shown_.rend());
  const auto changeEnd = text.size() - size_t(mine - text.rbegin());
  shown_ = text;
  isFilling_ = true;
  gtk_text_buffer_set_text(buffer_, text.data(), int(text.size()));
  isFilling_ = false;
  GtkTextIter caret;
  gtk_text_buffer_get_iter_at_offset(buffer_, &caret, int(g_utf8_strlen(text.data(), gssize(changeEnd))));
  gtk_text_buffer_place_cursor(buffer_, &caret);
}

// --- Typing -------------------------------------------------------------------------------------------

void NoteWindow::takeFocus() {
  GtkTextIter end;
  gtk_text_buffer_get_end_iter(buffer_, &end);
  gtk_text_buffer_place_cursor(buffer_, &end);
  gtk_widget_grab_focus(text_);
}

// What was typed before is a step of the document now.
gboolean NoteWindow::focusCame(GdkEventFocus*) {
  done_.clear();
  undone_.clear();
  typing_ = Typing::kNothing;
  if (gtk_text_view_get_editable(text())) notify(Notifications::popupContentsWillChange, document_);
  return FALSE;
}
gboolean NoteWindow::focusLeft(GdkEventFocus*) {
  keepChanges();
  return FALSE;
}

// A word is one step, and so are letters that are erased one by one.
void NoteWindow::textChanged() {
  if (isFilling_) return;
  PDModel::setDocumentFlags(HavrView::modelDocumentOf(document_), kDocNeedsSave);
  const std::string before = std::exchange(shown_, shownText());
  const bool isLonger = shown_.size() > before.size();
  const size_t difference = isLonger ? shown_.size() - before.size() : before.size() - shown_.size();
  const auto [place, other] = std::ranges::mismatch(shown_, before);
  const Typing typing = difference > 4 ? Typing::kNothing : isLonger ? Typing::kLetters : Typing::kErasing;
  const bool beginsWord = isLonger && g_ascii_isspace(*place);
  if (typing == Typing::kNothing || typing != typing_ || beginsWord) done_.push_back(before);
  typing_ = typing;
  undone_.clear();
}

bool NoteWindow::undo(std::vector<std::string>& from, std::vector<std::string>& to) {
  if (from.empty()) return false;
  to.push_back(shown_);
  setText(from.back());
  from.pop_back();
  typing_ = Typing::kNothing;
  return true;
}

void NoteWindow::keepChanges() {
  if (shown_ == kept_ || !isAnnotation(comment_) || !HavrView::documentIsLive(document_)) return;
  kept_ = shown_;
  std::u16string units = fromUTF8(shown_);
  std::ranges::replace(units, u'\n', u'\r');
  const OwnedCabinet runs = cabinetOf(changed(contentsOf(comment_), units));
  shielded([&] {
    const UndoGroup group(document_);
    HavrTextServices::setAnnotationRichContents(comment_, runs.get());
    setDate(comment_);
  });
}

gboolean NoteWindow::typed(GdkEventKey* event) {
  const uint16_t modifiers = modifiersOf(event->state);
  if (isTakenByPlugin(HavrView::pageViewOf(document_), keyCodeOf(*event), modifiers)) return TRUE;
  if (!(modifiers & kControlKey) || !gtk_text_view_get_editable(text())) return FALSE;
  const guint key = gdk_keyval_to_lower(event->keyval);
  if (key == GDK_KEY_y || (key == GDK_KEY_z && modifiers & kShiftKey)) return undo(undone_, done_);
  return key == GDK_KEY_z && undo(done_, undone_);
}

// --- The mouse ----------------------------------------------------------------------------------------

gboolean NoteWindow::pressed(GdkEventButton* event) {
  if (event->button != 1 || event->type != GDK_BUTTON_PRESS) return TRUE;
  startX_ = int(event->x_root);
  startY_ = int(event->y_root);
  gdk_window_raise(gtk_widget_get_window(frame_));
  return TRUE;
}

gboolean NoteWindow::dragged(GdkEventMotion* event) {
  const int dx = int(event->x_root) - startX_, dy = int(event->y_root) - startY_;
  startX_ += dx;
  startY_ += dy;
  isDragged_ = isDragged_ || dx || dy;
  if (dx || dy) moved_(dx, dy, false);
  return TRUE;
}

gboolean NoteWindow::released(GdkEventButton*) {
  if (std::exchange(isDragged_, false)) moved_(0, 0, true);
  return TRUE;
}

// The note goes once the page view hears of the change.
gboolean NoteWindow::closePressed(GdkEventButton*) {
  keepChanges();
  changeQuietly(popup_, [this] { PDModel::setPopupOpen(popup_, false); });
  return TRUE;
}

void changeQuietly(PDAnnot popup, const std::function<void()>& change) {
  const ObjectStore* store = ObjectStore::find(dictionaryOf(popup));
  Document* const document = store ? store->document() : nullptr;
  const bool isSaved = document && !(document->flags() & kDocNeedsSave);
  shielded(change);
  if (isSaved) document->clearFlags(kDocNeedsSave);
}

}  // namespace viewer
