/*
 * Keeps small windows over the page for the comments whose notes are to show, and decides which
 * note has the typing. Nearly all changes end in place(): wantedNotes() lists comments with their
 * rectangles, windows that are still wanted are kept, new ones are made, and the rest are
 * destroyed. Handlers for the pointer and the keyboard change active_, pointedAt_ and rolledOver_
 * and then have the windows placed anew. Destroying a window or keeping its text can call back
 * into this object, so shared state is taken out or cleared before such a step, and windows are
 * looked up again after it.
 */
#include "host/view/notes/OpenNotes.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "host/api/HavrTextServices.h"
#include "host/api/PreferenceTypes.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/core/cabinets/Preferences.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/input/Selections.h"
#include "host/view/notes/NoteContents.h"
#include "host/view/notes/NotePlaces.h"
#include "host/view/notes/NoteWindow.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/panels/Panel.h"
#include "host/view/panels/Panels.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

// More than these cover each other. The latest ones show.
constexpr size_t kMostWindows = 48;
constexpr guint kRolloverGrace = 400;  // milliseconds for the way from a comment to its note
constexpr int kFarthest = 20000;       // pixels; the places of windows have 16 bits
// An opacity preference of 0 still leaves a note at 0.15. The limits of the zoom matter only while
// notes scale with the page: at a page zoom of 8 they are drawn at 4, at 0.25 they are drawn at
// 0.6.
constexpr double kFaintest = 0.15, kSmallestZoom = 0.6, kLargestZoom = 4;

bool wishes(const char* key, bool usually) { return preferenceOr("HVGeneral", key, usually); }

NoteRules rulesOf(const PageView& view) {
  return {wishes("ScaleToFitPopups", false) ? std::clamp(view.zoom(), kSmallestZoom, kLargestZoom) : 1,
          wishes("PopupsScrollWithPage", true)};
}

NoteWindow::Look lookOf(const PageView& view) {
  NoteWindow::Look look;
  const OwnedText family(newText(""));
  HavrTextServices::commentFont(family.get(), &look.size);
  look.family = utf8Of(family.get());
  look.zoom = rulesOf(view).zoom;
  look.opacity = std::max(kFaintest, toDouble(HavrView::preferenceByNumber(kPopupOpacity).fixed));
  return look;
}

PageAnnotations& annotationsOn(const PageView& view, int page) {
  Document& document = documentOf(view.document());
  return document.part<Annotations>().ofPage(document.part<PageList>().at(page));
}

// Whether a pop-up would show something that is not on the page: a text box shows its text by itself.
bool hasNoteToRead(PDAnnot comment) {
  for (const char* subtype : {"FreeText", "Link", "Widget"})
    if (subtypeOf(comment) == atom(subtype)) return false;
  return !contentsOf(comment).empty();
}

// The data is read as a comment only after the type has been compared, since its layout depends on
// the type. What counts is the comment in the block, not the address of the block.
bool hasSelected(HVDoc document, PDAnnot comment) {
  const ShownDocument& shown = shownOf(document);
  return shown.selectionType == atom("Annotation") && shown.selectionData &&
         *static_cast<PDAnnot*>(shown.selectionData) == comment;
}

void selectNoteOf(HVDoc document, PDAnnot comment) {
  auto* const data = static_cast<PDAnnot*>(allocate(sizeof comment));
  if (!data) return;
  *data = comment;
  // Once the selection is accepted the block belongs to it; only a refused one is freed here.
  if (!setSelection(document, atom("Annotation"), data)) freeBlock(data);
}

Panel::Display* panelOf(HVDoc document) {
  const std::shared_ptr<Panel> shown = shownPanelOf(document);
  return shown ? shown->display() : nullptr;
}

GdkPoint middleOf(const HVRect& rect) {
  return {rect.left + (rect.right - rect.left) / 2, rect.top + (rect.bottom - rect.top) / 2};
}

// A point inside stays as it is, one outside moves to the border: with edges at 10 and 50, an x of
// 70 becomes 50. Unlike std::clamp, this also has a defined result when the edges are swapped.
GdkPoint nearestIn(const HVRect& rect, GdkPoint point) {
  return {std::max(rect.left, std::min(point.x, rect.right)), std::max(rect.top, std::min(point.y, rect.bottom))};
}

}  // namespace

OpenNotes::OpenNotes(GtkFixed* canvas, std::function<void(cairo_t*)> paintPages)
    : canvas_(canvas), paintPages_(std::move(paintPages)) {
  // The focus signal belongs to the window around the canvas, which can come later or change, so
  // it is connected anew whenever the hierarchy does.
  connect<&OpenNotes::watchKeyboard>(canvas_, "hierarchy-changed", this);
}

OpenNotes::~OpenNotes() {
  // The notes go first, while the members that their destructors may call back into still exist.
  show(nullptr);
  g_signal_handlers_disconnect_by_data(canvas_, this);
  if (window_) g_signal_handlers_disconnect_by_data(window_, this);
}

void OpenNotes::show(PageView* view) {
  if (rolloverEnd_) g_source_remove(std::exchange(rolloverEnd_, 0));
  // While the windows are destroyed there is no view and notes_ is already empty. Their
  // destructors keep what was typed, and a call that comes back from there, to place() for
  // instance, returns at once.
  view_ = nullptr;
  active_ = pointedAt_ = rolledOver_ = {};
  std::exchange(notes_, {}).clear();
  open_.clear();
  view_ = view;
}

// --- Which notes show, and where -----------------------------------------------------------------

void OpenNotes::annotationsChanged(int page) {
  // A negative page forgets all lists. They are built again by openOn() when the page is next
  // looked at.
  if (page < 0)
    open_.clear();
  else
    open_.erase(page);
}

// A note goes with its comment when that is hidden or filtered out; a reply's goes with the first of its thread.
const std::vector<PDAnnot>& OpenNotes::openOn(int page) {
  if (const auto known = open_.find(page); known != open_.end()) return known->second;
  std::vector<PDAnnot> comments;
  shielded([&] {
    const AnnotationList& list = annotationsOn(*view_, page).list;
    // The pop-up and its comment must name each other. One that points to a comment which has
    // another pop-up is passed over.
    for (int32_t index = 0; index < list.count(); ++index)
      if (const PDAnnot popup = list.at(index); subtypeOf(popup) == atom("Popup") && PDModel::isPopupOpen(popup))
        if (const PDAnnot comment = popupParentOf(popup); comment && popupOf(comment) == popup)
          comments.push_back(comment);
    if (comments.empty()) return;
    std::unordered_set<PDAnnot> shown;
    const auto drawn = view_->comments().on(page);
    for (const ShownComment& one : *drawn) shown.insert(one.annotation);
    std::erase_if(comments, [&](PDAnnot comment) {
      return !shown.contains(comment) && !shown.contains(annotationsOn(*view_, page).threads.rootOf(comment));
    });
  });
  // An empty list is stored too, so a page without open notes is not searched again at each
  // scrolling step.
  return open_[page] = std::move(comments);
}

// The topmost first. The active one is among them wherever it lies, so that scrolling does not end the typing.
std::vector<OpenNotes::Wanted> OpenNotes::wantedNotes() {
  std::vector<Wanted> wanted;
  const NoteRules rules = rulesOf(*view_);
  // Refuses pages out of range, comments already in the list, and notes wholly above or below the
  // view. In a view 800 high, a note whose top is at 800 is left out, while one whose bottom is at
  // 1 is taken.
  const auto offer = [&](PDAnnot comment, int page) {
    if (page < 0 || page >= view_->layout().count() || std::ranges::count(wanted, comment, &Wanted::comment)) return;
    const HVRect rect = placeOfNote(*view_, page, comment, rules);
    if (comment == active_ || (rect.bottom > 0 && rect.top < view_->height())) wanted.push_back({comment, page, rect});
  };
  // A closed pop-up is not offered even for the active comment; that is how place() notices that
  // the editing has ended.
  if (isAnnotation(active_) && popupOf(active_) && PDModel::isPopupOpen(popupOf(active_)))
    offer(active_, PDModel::annotationPageNumber(active_));
  if (panelHidesNotes(view_->shownDocument())) return wanted;
  if (isAnnotation(rolledOver_)) offer(rolledOver_, PDModel::annotationPageNumber(rolledOver_));
  if (followSelection()) {
    for (PDAnnot comment : selectedComments(view_->shownDocument())) {
      const int page = PDModel::annotationPageNumber(comment);
      const PDAnnot first = page < 0 ? comment : annotationsOn(*view_, page).threads.masterOf(comment);
      if (popupOf(first) && wanted.size() < kMostWindows) offer(first, page);
    }
    return wanted;
  }
  // Pages and their lists are walked backwards, so the latest comments come first and the limit
  // cuts off the earliest.
  for (int page = view_->lastShownPage(); page >= std::max(0, view_->firstShownPage()); --page)
    for (PDAnnot comment : openOn(page) | std::views::reverse) {
      if (wanted.size() >= kMostWindows) return wanted;
      if (isAnnotation(comment)) offer(comment, page);
    }
  return wanted;
}

// For a window that stays, place() sets only look, page and position, so the contents are read
// again here.
void OpenNotes::update() {
  for (auto& [comment, note] : notes_) note.window->refresh();
  place();
}

void OpenNotes::place() {
  if (!view_ || !view_->layout().count()) return;
  std::vector<Wanted> wanted;
  shielded([&] { wanted = wantedNotes(); });
  if (wanted.empty() && notes_.empty()) return;
  const NoteWindow::Look look = lookOf(*view_);
  // Windows are moved from the old map to the new one without being destroyed. What is left in the
  // old map at the end is no longer wanted.
  std::map<PDAnnot, Note> gone = std::exchange(notes_, {});
  // The list has the topmost first and a child put later lies above, hence the reversed order for
  // new windows. Those that exist keep their stacking; the active one is raised below.
  for (const auto& [comment, page, rect] : wanted | std::views::reverse) {
    // For a comment without a window the extracted node is empty and inserting it does nothing;
    // the next line then makes a fresh entry.
    notes_.insert(gone.extract(comment));
    Note& note = notes_[comment];
    if (!note.window) {
      note.window = std::make_unique<NoteWindow>(*this, view_->shownDocument(), comment, look);
      gtk_fixed_put(canvas_, note.window->widget(), 0, 0);
    }
    note.page = page;
    note.window->setLook(look);
    // During a drag the pointer decides where the note lies, not the document.
    if (!note.dragged) put(note, rect);
  }
  if (NoteWindow* const top = active(); top && gtk_widget_get_realized(top->widget()))
    gdk_window_raise(gtk_widget_get_window(top->widget()));
  if (gone.contains(pointedAt_)) gtk_widget_queue_draw(GTK_WIDGET(canvas_));
  // An active comment that has lost its window is no longer active. This and the question about
  // the keyboard must come before the windows are destroyed.
  const PDAnnot ended = active() ? PDAnnot() : std::exchange(active_, {});
  const bool hadKeyboard = gone.contains(ended) && gone[ended].window->editor().hasFocus();
  const HVDoc document = view_->shownDocument();
  gone.clear();  // keeps what was typed, which may bring us here again
  if (hadKeyboard) gtk_widget_grab_focus(GTK_WIDGET(canvas_));
  // The document may have been closed by what the destructors set off, so it is looked up before
  // its selection is touched.
  if (ended && findShown(document) && hasSelected(document, ended)) clearSelection(document);
}

void OpenNotes::put(Note& note, const HVRect& rect) {
  if (std::exchange(note.rect, rect) == rect) return;
  gtk_widget_set_size_request(note.window->widget(), rect.right - rect.left, rect.bottom - rect.top);
  // Only the position of the widget is limited, while note.rect keeps the true one: a note at
  // 50000 is put at 20000, out of sight either way.
  gtk_fixed_move(canvas_, note.window->widget(), rect.left, std::clamp(rect.top, -kFarthest, kFarthest));
  gtk_widget_queue_draw(GTK_WIDGET(canvas_));  // for the line to its comment, and the page that shows through
}

bool OpenNotes::followSelection() { return wishes("PopupsOpenIffSelected", false); }

NoteWindow* OpenNotes::find(PDAnnot comment) const {
  const auto found = notes_.find(comment);
  return found == notes_.end() ? nullptr : found->second.window.get();
}

void OpenNotes::keepChanges() {
  if (NoteWindow* const note = active()) note->keepChanges();
}

// --- The mouse -----------------------------------------------------------------------------------

void OpenNotes::drag(PDAnnot comment, const HVRect& way) {
  if (!find(comment)) return;
  Note& note = notes_[comment];
  // A press without movement does not begin a drag, so drop() has nothing to write after a mere
  // click.
  if (!note.dragged && way == HVRect{}) return;
  // The way is counted from the start of the drag, so it is applied to the rectangle of that
  // moment and not to the latest one, which would add it up twice.
  const HVRect from = note.dragged.value_or(note.rect);
  note.dragged = from;
  // Keeps the note within the view: one from 100 to 300 in a view 800 wide moves right by 500 at
  // most, and left by 100.
  const int dx = std::max(-from.left, std::min(way.left, view_->width() - from.right));
  // Resizing leaves way.top at 0 and must not shift the note. One that begins at -20, partly
  // scrolled out, would otherwise jump down by 20.
  const int dy = way.top ? std::max(-from.top, std::min(way.top, view_->height() - from.bottom)) : 0;
  const int right = std::min(from.right + dx + way.right - way.left, view_->width());
  put(note, withSizeOfNote(*view_, {from.left + dx, from.top + dy, right, from.bottom + dy + way.bottom - way.top}));
}

void OpenNotes::drop(PDAnnot comment) {
  // Clearing the start of the drag also lets place() position the note again; without a drag
  // nothing is written.
  if (!find(comment) || !std::exchange(notes_[comment].dragged, {}) || !isAnnotation(comment)) return;
  const HSFixedRect rect = popupRectAt(*view_, notes_[comment].page, notes_[comment].rect, rulesOf(*view_));
  changeQuietly(comment, [&] { PDModel::setAnnotationRect(requiredPopupOf(comment), &rect); });
  place();
}

void OpenNotes::close(PDAnnot comment) {
  // The keyboard has to leave the note before its window goes. deactivate() clears active_ before
  // it calls close(), so the two do not run in a circle.
  if (comment == active_) leave();
  if (comment == rolledOver_) rolledOver_ = {};
  const PDAnnot popup = isAnnotation(comment) ? popupOf(comment) : PDAnnot();
  if (popup) changeQuietly(popup, [&] { PDModel::setPopupOpen(popup, false); });
  place();
}

void OpenNotes::pointerIsOnComment(PDAnnot member) {
  if (!view_) return;
  PDAnnot comment;
  shielded([&] {
    if (member) comment = annotationsOn(*view_, PDModel::annotationPageNumber(member)).threads.masterOf(member);
    // This leaves only the lambda; setPointedAt() below still learns of the comment, for the line
    // and the timer.
    if (!comment || !HavrView::preferenceByNumber(kOpenPopupsOnRollover).boolean || !hasNoteToRead(comment)) return;
    if (std::exchange(rolledOver_, comment) != comment) place();
  });
  setPointedAt(comment);
}

void OpenNotes::pointerIsOnNote(PDAnnot comment, bool isOn) {
  // The pointer may enter the next note before the former one reports that it was left. Such a
  // late report must not clear the new one.
  if (isOn || comment == pointedAt_) setPointedAt(isOn ? comment : PDAnnot());
}

void OpenNotes::setPointedAt(PDAnnot comment) {
  const PDAnnot before = std::exchange(pointedAt_, comment);
  if (before != comment && (find(before) || find(comment))) gtk_widget_queue_draw(GTK_WIDGET(canvas_));
  // The time starts afresh with each call. Leaving a comment for the bare page starts 400 ms;
  // reaching its note within them makes it the one pointed at again, and the note stays.
  if (rolloverEnd_) g_source_remove(std::exchange(rolloverEnd_, 0));
  if (rolledOver_ && rolledOver_ != comment) endRolloverSoon();
}

void OpenNotes::endRolloverSoon() {
  rolloverEnd_ = g_timeout_add(
      kRolloverGrace,
      [](gpointer data) -> gboolean {
        auto& notes = *static_cast<OpenNotes*>(data);
        // The source ends with this call, so its number is forgotten first; otherwise a later
        // g_source_remove() would be given a stale one.
        notes.rolloverEnd_ = 0;
        notes.rolledOver_ = {};
        notes.place();
        return G_SOURCE_REMOVE;
      },
      this);
}

void OpenNotes::paintConnector(cairo_t* cairo) const {
  const auto found = notes_.find(pointedAt_);
  if (found == notes_.end() || !isAnnotation(pointedAt_) || !wishes("ShowAnnotConnector", true)) return;
  const Note& note = found->second;
  const HVRect mark = placeOfComment(*view_, note.page, pointedAt_);
  // The end is found first, then the start nearest to it. A mark from 100 to 120 both ways and a
  // note from 200 to 400 across and 50 to 150 down are joined from (120, 110) to (200, 110).
  const GdkPoint end = nearestIn(note.rect, middleOf(mark)), start = nearestIn(mark, end);
  cairo_save(cairo);
  gdk_cairo_set_source_color(cairo, &note.window->edgeColor());
  cairo_set_line_width(cairo, scaled(2));
  cairo_move_to(cairo, start.x, start.y);
  cairo_line_to(cairo, end.x, end.y);
  cairo_stroke(cairo);
  cairo_arc(cairo, start.x, start.y, scaled(3), 0, 2 * M_PI);
  cairo_fill(cairo);
  cairo_restore(cairo);
}

// --- The keyboard --------------------------------------------------------------------------------

void OpenNotes::watchKeyboard(GtkWidget*) {
  if (window_) g_signal_handlers_disconnect_by_data(std::exchange(window_, nullptr), this);
  GtkWidget* const top = gtk_widget_get_toplevel(GTK_WIDGET(canvas_));
  // A canvas outside any window has a top that is no GtkWindow, and window_ stays null. The
  // handler runs after the default one, when the focus has already moved.
  if (GTK_IS_WINDOW(top)) connectAfter<&OpenNotes::keyboardMoved>(window_ = top, "set-focus", this);
}

void OpenNotes::keyboardMoved(GtkWidget* target) {
  if (!view_ || !target || isSelecting_) return;
  const auto typedIn =
      std::ranges::find(notes_, target, [](const auto& entry) { return entry.second.window->editor().focusTarget(); });
  if (typedIn != notes_.end()) return beginEditing(typedIn->first);
  // Only the page or another text ends the editing. A button in a toolbar can take the keyboard
  // without that.
  if (active_ && (target == GTK_WIDGET(canvas_) || GTK_IS_TEXT_VIEW(target))) {
    const HVDoc document = view_->shownDocument();
    hasSelected(document, active_) ? clearSelection(document) : deactivate();
  }
}

void OpenNotes::activate(PDAnnot comment) {
  const Panel::Display* const panel = view_ ? panelOf(view_->shownDocument()) : nullptr;
  // Asked beforehand, because beginEditing() resets isFromPanel_ and may move the keyboard.
  const bool isFromPanel = panel && panel->hasFocus();
  beginEditing(comment);
  isFromPanel_ = isFromPanel;
  if (NoteWindow* const note = find(comment)) note->takeFocus();
}

void OpenNotes::beginEditing(PDAnnot comment) {
  if (!view_ || comment == active_ || !isAnnotation(comment)) return;
  isFromPanel_ = false;
  const HVDoc document = view_->shownDocument();
  const bool hadKeyboard = find(comment) && find(comment)->editor().hasFocus();
  bool wasClosed = false;
  shielded([&] {
    const PDAnnot popup = requiredPopupOf(comment);
    wasClosed = !PDModel::isPopupOpen(popup);
    // The pop-up must be open before place() runs, or wantedNotes() would not offer it.
    if (wasClosed) changeQuietly(popup, [&] { PDModel::setPopupOpen(popup, true); });
  });
  // What ends with the former selection may move the keyboard; keyboardMoved() passes over that.
  isSelecting_ = true;
  if (!hasSelected(document, comment)) selectNoteOf(document, comment);
  isSelecting_ = false;
  // Ends the former note if the change of selection has not done so. It uses up closesAgain_ of
  // that note, so the value for the new one is set only afterwards.
  deactivate();
  active_ = comment;
  closesAgain_ = wasClosed && panelHidesNotes(document);
  place();
  NoteWindow* const note = active();
  if (!note) return;
  if (hadKeyboard) note->editor().focus();
  note->editor().buffer().forgetHistory();  // what was typed before is a step of the document now
  gtk_widget_queue_draw(note->widget());
  interfaceChanged();
}

void OpenNotes::deactivate() {
  // Cleared first: the calls below can come back here, and then find nothing active.
  const PDAnnot comment = std::exchange(active_, {});
  NoteWindow* note = find(comment);
  if (!note) return;
  const int caret = note->editor().buffer().selection().second;
  note->editor().buffer().select(caret, caret);
  gtk_widget_queue_draw(note->widget());
  const bool hasKeyboard = note->editor().hasFocus();
  note->keepChanges();
  // Keeping the changes may have destroyed the window, so the old pointer is not used again.
  if ((note = find(comment))) note->leaveUndoneToRedo();
  if (hasKeyboard) gtk_widget_grab_focus(GTK_WIDGET(canvas_));
  const bool closes = std::exchange(closesAgain_, false);
  // While a panel hides the notes, this one showed only because it was active, and has to go. If
  // it was opened just for that, its pop-up is closed again too.
  if (view_ && panelHidesNotes(view_->shownDocument())) closes ? close(comment) : place();
  interfaceChanged();
}

// The page may have been scrolled away meanwhile.
void OpenNotes::showTypedIn(PDAnnot comment) {
  if (!view_ || !find(comment)) return;
  // These are copies, since scrolling places the notes anew and may remove the entry.
  const auto& [page, rect] = std::pair(notes_[comment].page, notes_[comment].rect);
  if (rect.right <= 0 || rect.bottom <= 0 || rect.left >= view_->width() || rect.top >= view_->height())
    view_->showRect(page, rect);
}

void OpenNotes::leave() {
  // Taken before the keyboard moves, since keyboardMoved() may then deactivate the note and clear
  // active_.
  const PDAnnot comment = active_;
  const HVDoc document = view_->shownDocument();
  const bool isFromPanel = isFromPanel_;
  gtk_widget_grab_focus(GTK_WIDGET(canvas_));
  shielded([&] {
    const int page = PDModel::annotationPageNumber(comment);
    // From the list the comment itself is selected, from the page the first of its thread.
    const PDAnnot chosen = isFromPanel ? comment : annotationsOn(*view_, page).threads.rootOf(comment);
    HavrViewUserInterface::selectAnnotations(document, page, &chosen, 1);
  });
  if (Panel::Display* const panel = isFromPanel ? panelOf(document) : nullptr) panel->takeFocus();
}

}  // namespace viewer
