/*
 * Carries out deleting, cutting, copying, pasting, moving and resizing for the selected comments.
 * The work on a comment goes to the authoring handler registered for its subtype; comments that no
 * plug-in drives can only be deleted, which happens here with an undo step of its own. Commands
 * first ask whether the selection allows them, and those that change the document then run through
 * asOneStep(), so that they form one entry in the history. The handlers and the copied comments
 * lie in one shared state, and the copied data has to be given back before its handlers are
 * destroyed.
 */
#include "host/view/comments/AuthoringServer.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "host/api/CoreTool.h"
#include "host/api/viewer/AuthoringHandler.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/AnnotationExchange.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/ViewStart.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/input/Dragging.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

// Serves both as a place and as a way from one place to another.
struct Point {
  double h = 0, v = 0;
};
struct Box {  // in user space
  double left, bottom, right, top;

  static Box of(const HSFixedRect& rect) {
    return {toDouble(rect.left), toDouble(rect.bottom), toDouble(rect.right), toDouble(rect.top)};
  }
  // The fixed rectangle lists its sides as left, top, right, bottom, while Box has left, bottom,
  // right, top.
  HSFixedRect fixed() const { return {toFixed(left), toFixed(top), toFixed(right), toFixed(bottom)}; }
  Point centre() const { return {(left + right) / 2, (bottom + top) / 2}; }
  Box movedBy(Point way) const { return {left + way.h, bottom + way.v, right + way.h, top + way.v}; }
};

Box boundsOf(const std::vector<PDAnnot>& comments) {  // of one at least
  // Starts with the first comment and not with an empty box, which would draw the origin of the
  // page into the bounds.
  Box bounds = Box::of(annotationRectOf(comments.front()));
  for (const PDAnnot comment : comments) {
    const Box box = Box::of(annotationRectOf(comment));
    bounds = {std::min(bounds.left, box.left), std::min(bounds.bottom, box.bottom), std::max(bounds.right, box.right),
              std::max(bounds.top, box.top)};
  }
  return bounds;
}

// The data comes from the handler's copy() and belongs to this entry until forgetCopiedComments()
// hands it back to the same handler. It may be null.
struct CopiedComment {
  HVAuthoringHandler* handler;
  void* data;
  Point centre;
  int master;  // the index of the master of its group; -1 when it is none, or in no group
};

// The bounds and the rotation describe the comments in `copied` and mean nothing while that is
// empty.
struct State {
  std::vector<HVAuthoringHandler*> handlers;
  std::map<HSAtom, HVAuthoringHandler*> bySubtype;
  std::vector<CopiedComment> copied;
  Box copiedBounds{};
  int copiedRotation = 0;  // of their page
};
// Made at first use and never destroyed, so that a late callback, such as the clipboard's, still
// finds it.
State& state() {
  static State& instance = *new State;
  return instance;
}

// --- The authoring handlers --------------------------------------------------------------------------

void registerHandler(HVAuthoringHandler* handler) {
  state().handlers.push_back(handler);
  HSCabinetRec subtypes;
  handler->getEditTypes(handler, &subtypes);
  // The subtype is the atom stored under each key, not the key itself. When two handlers name the
  // same subtype the later one gets its comments, but both stay in `handlers` and are destroyed at
  // the end.
  for (const HSCabinetRec::Entry& entry : subtypes.entries())
    state().bySubtype[HSExtra::atomEntry(&subtypes, entry.key.c_str(), kNoAtom)] = handler;
}

void dropHandlers(void*) {
  // Has to come first: the data of copied comments can be freed only by handlers that still exist.
  forgetCopiedComments();
  state().bySubtype.clear();
  // The list is emptied before the first handler is destroyed, so nothing called from destroy()
  // can meet a handler that is already gone. Each call is shielded by itself, so that one failure
  // does not keep the others from being destroyed.
  for (HVAuthoringHandler* handler : std::exchange(state().handlers, {})) shielded([&] { handler->destroy(handler); });
}

HVAuthoringHandler* authorOf(PDAnnot comment) {
  // The subtype is read only from what is still an annotation; anything else has no author.
  const auto found = isAnnotation(comment) ? state().bySubtype.find(subtypeOf(comment)) : state().bySubtype.end();
  return found == state().bySubtype.end() ? nullptr : found->second;
}

// Comments that no plug-in drives can be deleted, and nothing else.
uint32_t editOpsOf(HVDoc document, PDAnnot comment) {
  if (hasOwnHandler(comment)) {
    // Either flag is enough to forbid deleting, whatever the document permits.
    const bool isLocked = PDModel::annotationFlags(comment) & (kAnnotLocked | kAnnotReadOnly);
    return !isLocked && HavrView::documentPermits(document, kPermAnnotations, kPermDelete) ? uint32_t{kEditOpDelete}
                                                                                           : 0;
  }
  // Stays 0, which allows nothing, when there is no handler or when its getEditOps() fails.
  uint32_t operations = 0;
  if (HVAuthoringHandler* handler = authorOf(comment))
    shielded([&] { operations = handler->getEditOps(handler, document, comment, kNoAtom); });
  return operations;
}

bool allAllow(HVDoc document, HVEditOps operation) {
  const std::vector<PDAnnot> comments = selectedComments(document);
  // An empty selection has to be refused by itself, as all_of() answers true for an empty list.
  return !comments.empty() &&
         std::ranges::all_of(comments, [&](PDAnnot comment) { return editOpsOf(document, comment) & operation; });
}

// Does the work as one entry of the Edit menu, "Undo" and the title, or for an empty title that of its first step. A
// failure is told.
template <class Work>
void asOneStep(HVDoc document, const std::string& title, const char* failure, Work work) {
  // The group is ended after a failure too, so that the steps done until then can be undone
  // together.
  UndoHistory::of(document).beginGroup();
  const bool isDone = shielded(work);
  // The work can close the document. Then there is no history left to end the group in, and no
  // window for the alert.
  if (!HavrView::documentIsLive(document)) return;
  UndoHistory::of(document).endGroup(title.empty() ? "" : "&Undo " + title, title.empty() ? "" : "&Redo " + title);
  if (!isDone) showError(document, lastErrorCode(), failure);
}

// Does the work for each comment with its page as the current one. Work on one may take others with it.
template <class Work>
void forEach(HVDoc document, const std::vector<PDAnnot>& comments, Work work) {
  for (const PDAnnot comment : comments) {
    const int page = pageOfComment(comment);
    // A comment that went away with an earlier one, or is on no page for another reason, is passed
    // over.
    if (page < 0) continue;
    PageView& view = shownOf(document).view();
    const OnPage onItsPage(view, page);
    work(view, comment);
  }
}

// --- Deleting, moving, resizing ----------------------------------------------------------------------

// The step in the history for deleting a comment that no plug-in drives.
struct Removal {
  PDAnnot comment;
  int32_t page, index;

  static const Removal& of(HVUndoStep step) { return *static_cast<const Removal*>(step->data); }
  static PageReference pageOf(HVUndoStep step) {
    return {documentOf(HavrView::modelDocumentOf(step->document)), of(step).page};
  }
};

const HVUndoHandler kRemovalHandler{
    .type = "RemoveAnnotation",
    .undo =
        [](HVUndoStep step) {
          const Removal& removal = Removal::of(step);
          const PageReference page = Removal::pageOf(step);
          // Puts the comment back at its old index, or at the end when the page now has fewer:
          // index 5 on a page with 3 annotations becomes 3.
          PDModel::addAnnotation(page, std::min(removal.index, PDModel::countAnnotations(page)), removal.comment);
          // Removing took the popup along, so it is brought back too, unless it already is on the
          // page.
          if (const PDAnnot popup = popupOf(removal.comment); popup && PDModel::annotationIndex(page, popup) < 0)
            PDModel::addAnnotation(page, PDModel::kAtEnd, popup);
          return true;
        },
    .redo =
        [](HVUndoStep step) {
          removeWithPopup(Removal::pageOf(step), Removal::of(step).comment);
          return true;
        },
    .getUndoTitle = [](HVUndoStep, HSText title) { setText(title, "&Undo Delete Comment"); },
    .getRedoTitle = [](HVUndoStep, HSText title) { setText(title, "&Redo Delete Comment"); },
    .release = [](HVUndoStep step) { delete &Removal::of(step); }};

void removeUndoably(PageView& view, PDAnnot comment) {
  const PDPage page = view.currentPageReference();
  // The index has to be read before the removal, after which the comment has none on the page.
  const Removal removal{comment, view.currentPage(), PDModel::annotationIndex(page, comment)};
  removeWithPopup(page, comment);
  // Added only once the comment is gone, so a removal that fails leaves no step behind.
  UndoHistory::of(view.shownDocument()).add(&kRemovalHandler, new Removal(removal));
}

bool canDelete(HVDoc document, void*) { return allAllow(document, kEditOpDelete); }

void deleteSelected(HVDoc document, void*) {
  if (!canDelete(document, nullptr)) return;
  const std::vector<PDAnnot> comments = selectedComments(document);
  // The comments were copied into a list above, so the selection can be emptied before they vanish
  // and does not keep any that are deleted.
  HavrViewUserInterface::clearAnnotationSelection(document);
  // A single comment gets the title of its own step. For three, the menu says "Undo Delete
  // Comments".
  asOneStep(document, comments.size() > 1 ? "Delete Comments" : "", "The comments could not be deleted.", [&] {
    forEach(document, comments, [](PageView& view, PDAnnot comment) {
      if (hasOwnHandler(comment)) return removeUndoably(view, comment);
      // Cannot be null here: canDelete() has passed, and a comment without a handler of either
      // kind allows no operation.
      HVAuthoringHandler* const handler = authorOf(comment);
      handler->deleteAnnotation(handler, comment, view.handle());
    });
  });
}

// A point, or so far that what lies on the grid stays there.
int stepOfArrowKey() { return snapsToGrid() ? kGrid : 1; }

// A way on the screen as a way in user space of the current page.
Point wayOnPage(const PageView& view, int right, int down) {
  // Inverts the matrix that leads from the page to the screen. Only the distance is transformed,
  // so the page's position does not matter, and the fixed scale of 1 keeps the way independent of
  // the zoom. User space counts upwards, so a way down has a negative v on an unturned page.
  cairo_matrix_t toPage = pageMatrix(view.layout().shape(view.currentPage()), 1);
  cairo_matrix_invert(&toPage);
  Point way{double(right), double(down)};
  cairo_matrix_transform_distance(&toPage, &way.h, &way.v);
  return way;
}

// The middle of a comment stays on its page, so that it cannot get lost.
bool leavesPage(const PageView& view, PDAnnot comment, Point way) {
  const PageShape& page = view.layout().shape(view.currentPage());
  const auto [h, v] = Box::of(annotationRectOf(comment)).movedBy(way).centre();
  // Only the side towards which the comment moves is asked, so one whose middle already lies
  // outside can still be brought back. With the page's left side at 0, a middle at 0.5 and a way
  // of -1, it would land at -0.5, which counts as leaving.
  return (way.h < 0 && h < page.left) || (way.h > 0 && h > page.right) || (way.v < 0 && v < page.bottom) ||
         (way.v > 0 && v > page.top);
}

// One of the two sides across that way moves: the one that is shown farther right, or lower.
Box resized(Box box, const PageView& view, int right, int down) {
  constexpr double kSmallest = 4;
  // `outwards` tells which side of the box the screen shows farther right or lower, whatever the
  // page's rotation. On an unturned page a way down has a negative v, so the bottom side moves: 1
  // down lowers it by 1 and the box grows.
  const Point way = wayOnPage(view, right, down), outwards = wayOnPage(view, std::abs(right), std::abs(down));
  Box wanted = box;
  (outwards.h > 0 ? wanted.right : wanted.left) += way.h;
  (outwards.v > 0 ? wanted.top : wanted.bottom) += way.v;
  const double side = way.h != 0 ? wanted.right - wanted.left : wanted.top - wanted.bottom;
  // Refuses only to shrink below 4: a width of 4.5 less 1 would be 3.5, so the box stays as it
  // was. Growing from 2 to 3 is allowed. The sum tells the direction because only one of `right`
  // and `down` is expected to differ from 0.
  return right + down < 0 && side < kSmallest ? box : wanted;
}

// --- The clipboard -----------------------------------------------------------------------------------

// Not all selected comments can be copied: marks on text cannot.
std::vector<PDAnnot> copyableComments(HVDoc document) {
  std::vector<PDAnnot> comments;
  const bool isAnswered = shielded([&] {
    forEach(document, selectedComments(document), [&](PageView& view, PDAnnot comment) {
      HVAuthoringHandler* const handler = authorOf(comment);
      if (handler && handler->canCopy(handler, view.handle(), view.currentPageReference(), comment))
        comments.push_back(comment);
    });
  });
  // If a handler fails halfway, the comments found so far are dropped as well, so callers do not
  // take part of the answer for the whole.
  return isAnswered ? comments : std::vector<PDAnnot>();
}

// Copying itself says which of them it leaves out. Were it refused, the next paste would bring what was copied before.
bool canCopy(HVDoc document, void*) {
  return HavrView::documentPermits(document, kPermAnnotations, kPermCopy) && !selectedComments(document).empty();
}

// Comments can be cut only if all of them can also be copied: otherwise pasting would not bring all of them back.
bool canCut(HVDoc document, void* data) {
  return canDelete(document, data) && copyableComments(document).size() == selectedComments(document).size();
}

// The desktop's clipboard is ours while ours holds comments: what is copied next, anywhere, replaces them.
void claimClipboard() {
  // The target is offered to this application alone, and the first callback supplies no data,
  // because paste() takes the comments from state(). The claim serves for its second callback,
  // which tells when something else has taken the clipboard.
  static const GtkTargetEntry target{const_cast<char*>("application/x-marqel-comments"), GTK_TARGET_SAME_APP, 0};
  if (hasScreen())
    gtk_clipboard_set_with_data(
        gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), &target, 1,
        [](GtkClipboard*, GtkSelectionData*, guint, gpointer) {},
        [](GtkClipboard*, gpointer) { forgetCopiedComments(); }, nullptr);
}

// The answer tells whether the comments are now held for pasting; cutting deletes nothing without
// it.
bool copySelected(HVDoc document, void*) {
  const std::vector<PDAnnot> comments = copyableComments(document);
  if (comments.empty()) {
    showInWindow(document, "Nothing was copied. Marks on text belong to their words and cannot be copied.");
    return false;
  }
  // Has to come before the new comments are gathered: claiming the clipboard again runs the
  // callback of the earlier claim, which would throw them away. The call after it does the
  // forgetting when there is no screen, and so no clipboard.
  claimClipboard();
  forgetCopiedComments();
  state().copiedBounds = boundsOf(comments);
  const bool isDone = shielded([&] {
    forEach(document, comments, [&](PageView& view, PDAnnot comment) {
      state().copiedRotation = view.layout().shape(view.currentPage()).rotation;
      HVAuthoringHandler* const handler = authorOf(comment);
      const PDPage page = view.currentPageReference();
      // Begins with the annotation's own rectangle, which stays in use if the handler's getRect()
      // sets nothing.
      HSFixedRect own = annotationRectOf(comment);
      handler->getRect(handler, comment, &own, nullptr);
      const PDAnnot master = CoreTool::firstOfGroup(page, comment);
      // The index counts in `comments`, which are pushed onto `copied` in the same order. If A, B
      // and C are copied and A is the master of C, their masters are -1, -1 and 0. A master that
      // is not copied gives -1, and its member is pasted without a group.
      const auto place = master == comment ? comments.end() : std::ranges::find(comments, master);
      state().copied.push_back({handler, handler->copy(handler, view.handle(), page, comment), Box::of(own).centre(),
                                place == comments.end() ? -1 : int(place - comments.begin())});
    });
  });
  if (const size_t selected = selectedComments(document).size(); isDone && comments.size() < selected)
    showInWindow(document, std::to_string(comments.size()) + " of " + std::to_string(selected) +
                               " comments were copied. Marks on text belong to their words and cannot be copied.");
  if (isDone) return true;
  // Some comments may have been copied before the failure; half a selection is not kept for
  // pasting.
  forgetCopiedComments();
  showError(document, lastErrorCode(), "The comments could not be copied.");
  return false;
}

// Answers a place beside the selected comments, else in the middle: always where the person sees it.
Point placeToPaste(PageView& view) {
  const HVRect page = view.pageRect(view.currentPage());
  // The part of the page that lies inside the window. A page from -50 to 550 in a window 400 wide
  // is seen from 0 to 400, so its middle for pasting is at 200, not at 250.
  const HVRect seen{std::max(0, page.left), std::max(0, page.top), std::min(view.width(), page.right),
                    std::min(view.height(), page.bottom)};
  const std::vector<PDAnnot> selected = selectedComments(view.shownDocument());
  cairo_matrix_t matrix = view.toDevice(view.currentPage());
  // A selection on another page says nothing about a place on this one, so the middle is taken
  // instead.
  if (!selected.empty() && pageOfComment(selected.front()) == view.currentPage()) {
    constexpr int kBeside = 20;
    // 20 to the right and 20 down as the screen shows it, whichever way the page is turned, so
    // that the pasted comments do not hide the selected ones.
    const Point beside = boundsOf(selected).movedBy(wayOnPage(view, kBeside, kBeside)).centre();
    double x = beside.h, y = beside.v;
    cairo_matrix_transform_point(&matrix, &x, &y);
    if (x >= seen.left && x < seen.right && y >= seen.top && y < seen.bottom) return beside;
  }
  Point middle{(seen.left + seen.right) / 2.0, (seen.top + seen.bottom) / 2.0};
  // Up to here the matrix led from the page to the window; the middle was found in the window and
  // needs the way back.
  cairo_matrix_invert(&matrix);
  cairo_matrix_transform_point(&matrix, &middle.h, &middle.v);
  return middle;
}

// A way on the page of the copied comments, as it looks the same on a page that is turned otherwise.
Point turnedFor(const PageShape& page, Point way) {
  // Each round is a quarter turn. From a page turned by 90 to an unturned one, (0 - 90 + 360) %
  // 360 = 270 makes three rounds, and the way (1, 0) becomes (0, 1), (-1, 0) and at last (0, -1).
  // Adding 360 keeps the remainder from being negative.
  for (int turn = (page.rotation - state().copiedRotation + 360) % 360; turn > 0; turn -= 90) way = {-way.v, way.h};
  return way;
}

// Answers the way from where the copied comments were to where they go, which is on the page as far as they fit.
Point wayToPaste(PageView& view) {
  const PageShape& page = view.layout().shape(view.currentPage());
  const Box& copied = state().copiedBounds;
  // Turns half the size of the copied bounds along with the page. For 100 by 40 the corner (50,
  // 20) becomes (-20, 50) after a quarter turn, so the halves are 20 and 50; abs() drops the signs
  // that turning brings in.
  const Point middle = copied.centre(), corner = turnedFor(page, {copied.right - middle.h, copied.top - middle.v});
  const double halfWidth = std::abs(corner.h), halfHeight = std::abs(corner.v);
  const Box bounds{middle.h - halfWidth, middle.v - halfHeight, middle.h + halfWidth, middle.v + halfHeight};
  const Point place = placeToPaste(view), centre = bounds.centre();
  const auto within = [](double way, double least, double most) {
    // When the bounds are larger than the page no way fits, and std::clamp() must not be called
    // with its limits crossed, so the way stays as it is. Otherwise, with a page from 0 to 600 and
    // bounds from 100 to 200, the way is held between -100 and 400.
    return least > most ? way : std::clamp(way, least, most);
  };
  return {within(place.h - centre.h, page.left - bounds.left, page.right - bounds.right),
          within(place.v - centre.v, page.bottom - bounds.bottom, page.top - bounds.top)};
}

bool canPaste(HVDoc document) {
  PageView& view = shownOf(document).view();
  // An empty document has no current page to ask the handlers about, so this has to be settled
  // first.
  if (state().copied.empty() || view.layout().count() == 0) return false;
  const HSFixedPoint anywhere;
  // One handler that refuses is enough to refuse the whole paste, so a group is not torn apart.
  return std::ranges::all_of(state().copied, [&](const CopiedComment& one) {
    return one.handler->canPaste(one.handler, view.handle(), view.currentPageReference(), &anywhere, one.data);
  });
}

void paste(HVDoc document) {
  if (!canPaste(document)) return;
  PageView& view = shownOf(document).view();
  const PDPage page = view.currentPageReference();
  // Worked out once, before the first comment arrives, so that all of them go the same way and
  // keep their places towards each other.
  const Point way = wayToPaste(view), middle = state().copiedBounds.centre();
  const PageShape& shape = view.layout().shape(view.currentPage());
  const std::vector<CopiedComment>& copied = state().copied;
  std::vector<PDAnnot> pasted;
  asOneStep(document, "Paste", "The comments could not be pasted.", [&] {
    for (const CopiedComment& one : copied) {
      // Where the comment lay from the common middle, turned to suit this page. With an offset of
      // (30, 0) and a way of (10, -10), its centre comes to lie 40 right of the old middle and 10
      // below it.
      const Point offset = turnedFor(shape, {one.centre.h - middle.h, one.centre.v - middle.v});
      const HSFixedPoint point{toFixed(middle.h + way.h + offset.h), toFixed(middle.v + way.v + offset.v)};
      // Even an empty answer is kept, as the masters are found by their index in this list.
      pasted.push_back(one.handler->paste(one.handler, view.handle(), page, &point, one.data));
    }
    // Needs a loop of its own, since a master may come later in the list than its members. A pair
    // is left ungrouped when either of the two did not arrive.
    for (size_t index = 0; index < copied.size(); ++index)
      if (const int master = copied[index].master; master >= 0 && pasted[size_t(master)] && pasted[index])
        CoreTool::addToGroup(page, pasted[size_t(master)], pasted[index]);
  });
  selectComments(document, pasted);
}

HVSelectionServerRec server = {
    .getType = [] { return atom("Authoring"); },
    .canDelete = &canDelete,
    .deleteSelection = &deleteSelected,
    .canCopy = &canCopy,
    .copy = &copySelected,
    .canCut = &canCut,
    .cut =
        [](HVDoc document, void* data) {
          // Copying comes first, and only its success leads to deleting. It leaves the selection
          // alone, so that deleteSelected() finds the same comments.
          if (canCut(document, data) && copySelected(document, data)) deleteSelected(document, data);
        },
    .canPaste = &canPaste,
    .paste = &paste,
    .canPasteUnselected = &canPaste,
    .pasteUnselected = &paste,
};

// Calls `change` with the handler, the comment, its rectangle before it was turned, and its angle.
template <class Change>
void changeRects(HVDoc document, const char* title, Change change) {
  asOneStep(document, title, "The comments could not be changed.", [&] {
    forEach(document, selectedComments(document), [&](PageView& view, PDAnnot comment) {
      // Callers have asked allAllow() for moving or resizing, which only a registered handler can
      // grant, so there is one here.
      HVAuthoringHandler* const handler = authorOf(comment);
      HSFixedRect rect;
      double angle = 0;
      // A comment whose handler answers no rectangle is left as it is.
      if (handler->getRect(handler, comment, &rect, &angle)) change(*handler, view, comment, Box::of(rect), angle);
    });
  });
}

}  // namespace

HVSelectionServer authoringServer() { return &server; }

// False means that the selection does not allow moving, while true means that the key has been
// dealt with, even if nothing moved.
bool moveSelectedComments(HVDoc document, int right, int down) {
  if (!allAllow(document, kEditOpMove)) return false;
  right *= stepOfArrowKey();
  down *= stepOfArrowKey();
  bool isAtEdge = false;
  // All comments are checked before the first one moves, so they go together or not at all and
  // keep their distances. This first pass changes nothing and therefore needs no step in the
  // history.
  forEach(document, selectedComments(document), [&](PageView& view, PDAnnot comment) {
    isAtEdge |= leavesPage(view, comment, wayOnPage(view, right, down));
  });
  if (isAtEdge) return true;
  changeRects(document, "Move", [&](HVAuthoringHandler& handler, PageView& view, PDAnnot comment, Box box, double) {
    const HSFixedRect rect = box.movedBy(wayOnPage(view, right, down)).fixed();
    handler.move(&handler, comment, view.handle(), &rect);
  });
  return true;
}

bool resizeSelectedComments(HVDoc document, int right, int down) {
  if (!allAllow(document, kEditOpResize)) return false;
  right *= stepOfArrowKey();
  down *= stepOfArrowKey();
  changeRects(document, "Resize",
              [&](HVAuthoringHandler& handler, PageView& view, PDAnnot comment, Box box, double angle) {
                const HSFixedRect rect = resized(box, view, right, down).fixed();
                // Compared as fixed numbers, the form in which the handler would get it. When
                // resized() has refused to shrink the box, the comment is not touched.
                if (rect == box.fixed()) return;
                // The box is the one before turning, so a turned comment has to get its angle
                // along with the new rectangle.
                angle == 0 ? handler.resize(&handler, comment, view.handle(), &rect)
                           : handler.setRect(&handler, comment, &rect, angle);
              });
  return true;
}

void forgetCopiedComments() {
  // The list is emptied before anything is freed, so that a second call that comes in meanwhile
  // finds nothing to free again.
  for (const CopiedComment& one : std::exchange(state().copied, {}))
    if (one.data) shielded([&] { one.handler->destroyCopyPasteData(one.handler, one.data); });
}

void provideAuthoringServer() {
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::registerAuthoringHandler, &registerHandler>();
  // Handlers live until the extensions are about to end; only then are they destroyed, along with
  // what has been copied.
  Notifications::extensionsWillEnd.listen(nullptr, &dropHandlers, nullptr);
}

}  // namespace viewer
