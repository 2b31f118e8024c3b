/*
 * Shows one pop-up note as a GTK widget: a painted frame with author, date and a cross, around a
 * text editor. refresh reads the comment into the widgets and remembers its text in kept_; edited
 * compares what is typed with that, and keepChanges writes it to the comment. Presses and
 * movements of the mouse become calls to the owner, which drags, drops or closes the note. Storing
 * text may destroy the note, so methods that go on afterwards hold copies and test them first.
 */
#include "host/view/notes/NoteWindow.h"

#include <cmath>

#include "host/api/viewer/TypedComments.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/input/Cursors.h"
#include "host/view/notes/NoteContents.h"
#include "host/view/notes/NoteMenu.h"
#include "host/view/notes/OpenNotes.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/InputMethods.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

constexpr int kMargin = 8, kCloseSide = 20, kFootHeight = 10, kCornerSide = 18;
constexpr int32_t kMoveCursor = 1217, kCornerCursor = 1204;
constexpr size_t kLongestAuthor = 200;
constexpr GdkColor kWhite{0, 0xFFFF, 0xFFFF, 0xFFFF}, kBlack{}, kInk{0, 0x1A00, 0x1A00, 0x1A00};

GtkWidget* newLabel(const FontStyle& font) {
  GtkWidget* const label = gtk_label_new(nullptr);
  gtk_misc_set_alignment(GTK_MISC(label), 0, 0.5);
  gtk_label_set_ellipsize(GTK_LABEL(label), PANGO_ELLIPSIZE_END);
  gtk_label_set_single_line_mode(GTK_LABEL(label), TRUE);
  PangoAttrList* const attributes = newAttributes(font);
  gtk_label_set_attributes(GTK_LABEL(label), attributes);
  // The label holds a reference of its own to the attributes.
  pango_attr_list_unref(attributes);
  return label;
}

void showText(GtkWidget* label, const std::string& text) {
  // An equal text is not set again, which spares the label a new layout at each refresh.
  if (text != gtk_label_get_text(GTK_LABEL(label))) gtk_label_set_text(GTK_LABEL(label), text.c_str());
}

void fill(cairo_t* cairo, const GdkRectangle& area, const GdkColor& color) {
  gdk_cairo_set_source_color(cairo, &color);
  gdk_cairo_rectangle(cairo, &area);
  cairo_fill(cairo);
}

}  // namespace

NoteWindow::NoteWindow(OpenNotes& owner, HVDoc document, PDAnnot comment, const Look& look)
    : owner_(owner),
      document_(document),
      comment_(comment),
      look_(look),
      frame_(gtk_event_box_new()),
      editor_(&Widget::make<TextEditor>(nullptr)) {
  // Takes over the floating reference, so the frame stays valid until the destructor gives it
  // back, whatever its container does.
  g_object_ref_sink(frame_);
  editor_->setAccessibleName("Pop-Up Note");
  editor_->on(WidgetEvent::Editing, [this](Widget&) { edited(); });
  editor_->whenCancelled = [this](HVEditCancelReason) { owner_.leave(); };
  editor_->whenMenuIsAsked = [this](int x, int y) { showMenu(editor_->gtk(), x, y, true); };
  GtkWidget* const column = gtk_vbox_new(FALSE, 0);
  gtk_box_pack_start(GTK_BOX(column), newHeading(), FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(column), editor_->gtk(), TRUE, TRUE, 0);
  GtkWidget* const inside = gtk_alignment_new(0, 0, 1, 1);
  // One pixel on the other sides leaves the painted edge visible, and the foot has room for the
  // grip.
  gtk_alignment_set_padding(GTK_ALIGNMENT(inside), 1, guint(scaled(kFootHeight)), 1, 1);
  gtk_container_add(GTK_CONTAINER(inside), column);
  gtk_container_add(GTK_CONTAINER(frame_), inside);

  // GTK then leaves the background to draw.
  gtk_widget_set_app_paintable(frame_, TRUE);
  gtk_widget_set_has_tooltip(frame_, TRUE);
  // An event box asks for presses, releases and crossings by itself, but not for plain movement or
  // scrolling.
  gtk_widget_add_events(frame_, GDK_POINTER_MOTION_MASK | GDK_SCROLL_MASK);
  connect<&NoteWindow::draw>(frame_, "expose-event", this);
  connect<&NoteWindow::pressed>(frame_, "button-press-event", this);
  connect<&NoteWindow::moved>(frame_, "motion-notify-event", this);
  connect<&NoteWindow::released>(frame_, "button-release-event", this);
  connect<&NoteWindow::crossed>(frame_, "enter-notify-event", this);
  connect<&NoteWindow::crossed>(frame_, "leave-notify-event", this);
  connect<&NoteWindow::toolTipAsked>(frame_, "query-tooltip", this);
  connect<&NoteWindow::windowLeft>(editor_->focusTarget(), "focus-out-event", this);
  // Connected after the usual handlers, so the page is laid over what they have painted.
  for (GtkWidget* part : {frame_, editor_->focusTarget()})
    connectAfter<&NoteWindow::letPageThrough>(part, "expose-event", this);
  connect<&NoteWindow::textScrolled>(gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(editor_->gtk())),
                                     "value-changed", this);
  refresh();
  gtk_widget_show_all(frame_);
}

NoteWindow::~NoteWindow() {
  // Comes first, while the editor still has its text.
  keepChanges();
  // Destroying widgets can emit signals, which must no longer arrive here. The focus target and
  // the adjustment are reached through the editor, so this has to precede its destruction.
  for (gpointer object : {gpointer(frame_), gpointer(editor_->focusTarget()),
                          gpointer(gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(editor_->gtk())))})
    g_signal_handlers_disconnect_by_data(object, this);
  editor_->destroy();
  gtk_widget_destroy(frame_);
  g_object_unref(frame_);
}

GtkWidget* NoteWindow::newHeading() {
  author_ = newLabel({.bold = true});
  date_ = newLabel({.scale = 0.83});
  GtkWidget* const lines = gtk_vbox_new(FALSE, 0);
  for (GtkWidget* label : {author_, date_}) gtk_box_pack_start(GTK_BOX(lines), label, FALSE, FALSE, 0);
  heading_ = gtk_alignment_new(0, 0, 1, 1);
  gtk_widget_set_direction(heading_, GTK_TEXT_DIR_LTR);  // the cross is at the right on every desktop
  // The wide right side keeps long names clear of the cross.
  gtk_alignment_set_padding(GTK_ALIGNMENT(heading_), 3, 3, guint(scaled(kMargin)), guint(scaled(kCloseSide + 4)));
  gtk_container_add(GTK_CONTAINER(heading_), lines);
  return heading_;
}

// --- What it shows -------------------------------------------------------------------------------

void NoteWindow::setLook(const Look& look) {
  // An equal look costs no repainting.
  if (std::exchange(look_, look) != look) showLook();
}

// The paper is light also on a dark theme, as the page is.
void NoteWindow::showLook() {
  edge_ = blended(color_, kBlack, 0.25);
  paper_ = blended(color_, kWhite, 0.85);
  headingPaper_ = blended(color_, kWhite, 0.3);
  // The colour of a comment may be dark or light, so the ink of the heading is chosen by
  // brightness.
  headingInk_ = brightnessOf(headingPaper_) < 0.5 ? kWhite : kInk;
  for (GtkWidget* label : {author_, date_}) gtk_widget_modify_fg(label, GTK_STATE_NORMAL, &headingInk_);
  editor_->setLook({.family = look_.family, .size = look_.size, .zoom = look_.zoom, .paper = paper_, .ink = kInk});
  gtk_widget_queue_draw(frame_);
}

void NoteWindow::refresh() {
  if (!isAnnotation(comment_)) return;
  const NoteHeading heading = headingOf(comment_);
  showText(author_, heading.author.empty() ? "Comment" : abridged(heading.author, kLongestAuthor));
  showText(date_, heading.date);
  // Until the first text is kept, the look is set even if the colour equals the initial one. The
  // same test below sets the editor's options for the first time.
  if (const GdkColor before = std::exchange(color_, heading.color); !kept_ || !gdk_color_equal(&before, &color_))
    showLook();
  if (const bool isReadOnly = !mayChangeContents(document_, comment_);
      !kept_ || isReadOnly != editor_->options().isReadOnly)
    editor_->setOptions(
        {.isReadOnly = isReadOnly, .hasFrame = false, .sidePadding = scaled(kMargin) - 3, .cancelsOnEscape = true});
  RichText contents = contentsOf(comment_);
  // An unchanged text is not set again, which leaves the cursor and whatever is being typed alone.
  if (contents == kept_) return;
  if (isEdited_ && kept_ && editor_->buffer().runs() != kept_) return;  // what is being typed will replace it
  editor_->setRuns(contents);
  kept_ = std::move(contents);
  // Measured in the buffer, since edited compares it with the buffer's length.
  keptLength_ = editor_->buffer().length();
  setEdited(false);
}

GdkRectangle NoteWindow::closeButton() const {
  // Worked out from the present width: in a frame 200 wide with a side of 20 pixels, the cross
  // lies from 177 to 197.
  return {frame_->allocation.width - scaled(kCloseSide) - 3, 3, scaled(kCloseSide), scaled(kCloseSide)};
}

// The labels and the text come afterwards.
gboolean NoteWindow::draw(GdkEventExpose* event) {
  if (event->window != gtk_widget_get_window(frame_)) return FALSE;
  const int width = frame_->allocation.width, height = frame_->allocation.height;
  cairo_t* const cairo = gdk_cairo_create(event->window);
  fill(cairo, {0, 0, width, height}, edge_);
  // Leaves one pixel of the edge's colour all around.
  fill(cairo, {1, 1, width - 2, height - 2}, paper_);
  fill(cairo, heading_->allocation, headingPaper_);

  const GdkRectangle button = closeButton();
  if (hovered_ == Part::CloseButton) fill(cairo, button, blended(headingPaper_, headingInk_, 0.18));
  // With a side of 20 the arm is 4, so both strokes run from 4 left of the centre to 4 right of
  // it, one falling and one rising.
  const double arm = button.width / 5.0;
  for (const double slope : {1, -1}) {
    cairo_move_to(cairo, button.x + button.width / 2.0 - arm, button.y + button.height / 2.0 - slope * arm);
    cairo_rel_line_to(cairo, 2 * arm, 2 * slope * arm);
  }
  gdk_cairo_set_source_color(cairo, &headingInk_);
  cairo_set_line_width(cairo, 1.5);
  cairo_stroke(cairo);

  // Two slanting lines in the bottom right corner mark where the note can be resized.
  for (const int length : {scaled(3), scaled(7)}) {
    cairo_move_to(cairo, width - 2.5 - length, height - 2.5);
    cairo_rel_line_to(cairo, length, -length);
  }
  const GdkColor grip = blended(paper_, kInk, 0.5);
  gdk_cairo_set_source_color(cairo, &grip);
  cairo_set_line_width(cairo, 1);
  cairo_stroke(cairo);
  cairo_destroy(cairo);
  return FALSE;
}

// Laying a share of the page over the note gives the same picture as laying the note thinly over the page. It needs no
// compositor, and the note stays a live widget.
gboolean NoteWindow::letPageThrough(GdkEventExpose* event) {
  // The active note is shown opaque, so that typing is easy to read.
  if (look_.opacity >= 1 || owner_.active() == this) return FALSE;
  cairo_t* const cairo = newCairoFor(*event, gtk_widget_get_parent_window(frame_));
  // The page is painted into a group first, so it is blended as one picture. At an opacity of 0.8
  // it is laid over the note with 0.2.
  cairo_push_group(cairo);
  owner_.paintBelow(cairo);
  cairo_pop_group_to_source(cairo);
  cairo_paint_with_alpha(cairo, 1 - look_.opacity);
  cairo_destroy(cairo);
  return FALSE;
}

// Draws all of a translucent note anew, or the page that shows through would scroll along.
void NoteWindow::textScrolled() {
  if (look_.opacity < 1) gtk_widget_queue_draw(frame_);
}

// --- Typing --------------------------------------------------------------------------------------

void NoteWindow::takeFocus() {
  // An empty selection at the end puts the cursor behind the last character.
  editor_->buffer().select(editor_->buffer().length(), editor_->buffer().length());
  editor_->focus();
}

void NoteWindow::edited() {
  // leaveUndoneToRedo replays steps in the buffer; those are not typing.
  if (isBringingBack_) return;
  owner_.showTypedIn(comment_);
  const RichBuffer& buffer = editor_->buffer();
  // The runs are compared only if the lengths agree. Typing a letter and deleting it again makes
  // the note unedited.
  setEdited(buffer.length() != keptLength_ || buffer.runs() != kept_);
}

void NoteWindow::setEdited(bool isEdited) {
  // Told only when the state changes, so plug-ins do not hear the same state twice in a row.
  if (std::exchange(isEdited_, isEdited) != isEdited) HavrViewUserInterface::commentIsTyped(document_, isEdited);
}

// Stores the text when a menu or another window takes over: its commands are to see the text.
gboolean NoteWindow::windowLeft(GdkEventFocus*) {
  // The editor remains its window's focus widget when the whole window loses the focus, but not
  // when another widget of the same window takes it.
  if (gtk_widget_is_focus(editor_->focusTarget())) keepChanges();
  return FALSE;
}

// A deleted comment waits for Undo, which would not know that it has got another text meanwhile.
bool NoteWindow::isInDocument() const {
  // The document is asked first, for the comment of a closed one cannot be. A negative page number
  // means that the comment is on no page.
  return HavrView::documentIsLive(document_) && PDModel::annotationPageNumber(comment_) >= 0;
}

void NoteWindow::keepChanges() {
  if (!isInDocument()) return setEdited(false);
  // Finishing the character can change the text and the edited state, so both are read only after
  // this.
  finishCharacterIn(editor_->focusTarget());
  const bool wasEdited = isEdited_;
  // Cleared before writing: should the write lead back here, the inner call finds nothing edited
  // and does not write again.
  setEdited(false);
  const RichText text = editor_->buffer().runs();
  // The comment may have got another text while somebody typed and took that back.
  if (!wasEdited || text == kept_ || !mayChangeContents(document_, comment_)) return refresh();
  // The note may be destroyed during the write. This copy lies on the stack and turns null with
  // the editor, so it is tested before any member is touched.
  const WidgetPtr<TextEditor> stillThere = editor_;
  writeContents(document_, comment_, text);
  if (!stillThere || !isAnnotation(comment_)) return;
  // Read back instead of taken from the buffer, because refresh compares kept_ with contentsOf. If
  // storing altered the text, it would otherwise look like a change from elsewhere.
  kept_ = contentsOf(comment_);
  keptLength_ = editor_->buffer().length();
}

void NoteWindow::leaveUndoneToRedo() {
  RichBuffer& buffer = editor_->buffer();
  if (!buffer.canRedo() || !isInDocument()) return;
  // Redoing every step yields the fullest text that was typed. That text goes to the document's
  // Redo, while the comment keeps its own.
  isBringingBack_ = true;
  while (buffer.canRedo()) buffer.redo();
  isBringingBack_ = false;
  leaveContentsToRedo(document_, comment_, buffer.runs());
  // With nothing kept, refresh cannot return early and puts the comment's text back into the
  // editor.
  kept_.reset();
  refresh();
}

void NoteWindow::showMenu(GtkWidget* from, int x, int y, bool withText) {
  int left = 0, top = 0;
  // The allocation is relative to the parent's window, so its origin and the allocation together
  // turn x and y into places on the screen.
  gdk_window_get_origin(gtk_widget_get_parent_window(from), &left, &top);
  const MenuPlace place{left + from->allocation.x + x, top + from->allocation.y + y};
  // Copied before keepChanges, after which the note may be gone; no member is used from there on.
  const PDAnnot comment = comment_;
  const WidgetPtr<TextEditor> editor = editor_;
  keepChanges();
  showNoteMenu(comment, withText ? editor.get() : nullptr, place);
}

// --- The mouse. What it does here is not for the page below. --------------------------------------

NoteWindow::Part NoteWindow::partAt(double x, double y) const {
  const GdkRectangle button = closeButton();
  const GtkAllocation& size = frame_->allocation;
  // The order decides where parts overlap: the cross lies within the heading, and the corner
  // within the paper and the foot.
  if (x >= button.x && x < button.x + button.width && y >= button.y && y < button.y + button.height)
    return Part::CloseButton;
  if (x >= size.width - scaled(kCornerSide) && y >= size.height - scaled(kCornerSide)) return Part::Corner;
  return y < heading_->allocation.y + heading_->allocation.height ? Part::Heading : Part::Paper;
}

gboolean NoteWindow::pressed(GdkEventButton* event) {
  // The extra events of double and triple clicks are dropped, as are presses that come up from the
  // editor's own window.
  if (event->type != GDK_BUTTON_PRESS || event->window != gtk_widget_get_window(frame_)) return TRUE;
  const Part part = partAt(event->x, event->y);
  // Giving the focus may destroy the note, so the menu is shown only if this copy still holds the
  // editor.
  const WidgetPtr<TextEditor> editor = editor_;
  pressedAt_ = {int(event->x_root), int(event->y_root)};
  if (event->button == 1) held_ = part;
  if (part != Part::CloseButton) editor->focus();
  if (editor && event->button == 3) showMenu(frame_, int(event->x), int(event->y), false);
  return TRUE;
}

// A quick hand leaves the note behind: where it crosses the edge, GDK tells of that in place of the movement.
void NoteWindow::follow(double x, double y) {
  // Measured from the press in screen coordinates, as the note itself moves under the pointer.
  // From 400, 300 to 430, 290 the heading shifts all sides by 30 and -10, while the corner shifts
  // just the right and bottom ones.
  const int dx = int(x) - pressedAt_.x, dy = int(y) - pressedAt_.y;
  if (held_ == Part::Heading) owner_.drag(comment_, {dx, dy, dx, dy});
  if (held_ == Part::Corner) owner_.drag(comment_, {0, 0, dx, dy});
}

gboolean NoteWindow::moved(GdkEventMotion* event) {
  if (event->window != gtk_widget_get_window(frame_)) return TRUE;
  follow(event->x_root, event->y_root);
  // While a button is held, the part that was pressed decides, even if the pointer has run off it.
  const Part part = held_.value_or(partAt(event->x, event->y));
  if (std::exchange(hovered_, part) == part) return TRUE;
  const int32_t cursor = part == Part::Heading ? kMoveCursor : part == Part::Corner ? kCornerCursor : kArrowCursor;
  gdk_window_set_cursor(event->window, gdkCursorOf(HavrView::standardCursor(cursor)));
  // The highlight of the cross lies in the heading, so nothing else needs painting.
  gtk_widget_queue_draw(heading_);
  return TRUE;
}

gboolean NoteWindow::released(GdkEventButton* event) {
  if (event->button != 1 || !held_) return TRUE;
  follow(event->x_root, event->y_root);
  // Emptied before the owner is called, and no member is used after that call. Sliding off the
  // cross before the release takes the closing back.
  if (std::exchange(held_, {}) != Part::CloseButton)
    owner_.drop(comment_);
  else if (partAt(event->x, event->y) == Part::CloseButton)
    owner_.close(comment_);
  return TRUE;
}

gboolean NoteWindow::crossed(GdkEventCrossing* event) {
  if (event->window != gtk_widget_get_window(frame_)) return TRUE;
  follow(event->x_root, event->y_root);
  // Forgets the part under the pointer; the next movement finds it anew and sets the cursor.
  hovered_ = Part::Paper;
  gdk_window_set_cursor(event->window, gdkCursorOf(HavrView::standardCursor(kArrowCursor)));
  gtk_widget_queue_draw(heading_);
  // Leaving for an inferior window, such as the editor's, still counts as being on the note.
  owner_.pointerIsOnNote(comment_, event->type == GDK_ENTER_NOTIFY || event->detail == GDK_NOTIFY_INFERIOR);
  return TRUE;
}

gboolean NoteWindow::toolTipAsked(int x, int y, gboolean, GtkTooltip* tip) {
  gtk_tooltip_set_text(tip, "Close");
  // The answer decides whether the tip appears, so the text may be set in every case.
  return partAt(x, y) == Part::CloseButton;
}

}  // namespace viewer
