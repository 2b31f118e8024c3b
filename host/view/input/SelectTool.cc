/*
 * Selects the text of pages by mouse and keyboard, paints the selection, and copies it. A place of
 * the pointer becomes a point on a page, then a place in the text, and from two places the
 * TextCursor makes the selection of the document. While a drag lasts, followDrag keeps a
 * provisional selection in running(), which selectedText prefers to that of the document, so
 * painting follows the pointer. Clicks and the cursor's shape are offered to the comments first.
 * Drags run a loop in which the document may close, so the view must be looked up again after
 * them.
 */
#include "host/view/input/SelectTool.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "host/api/viewer/CommentsOnPage.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/RedactionAids.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/text/EditSessions.h"
#include "host/view/ViewStart.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/comments/CommentPointer.h"
#include "host/view/input/Cursors.h"
#include "host/view/input/Dragging.h"
#include "host/view/input/Input.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/input/Selections.h"
#include "host/view/menus/Menus.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/text/PageTyping.h"
#include "host/view/text/TextCursor.h"
#include "host/view/text/TextMenu.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

// The text that a drag has reached so far. The document hears of it when the drag is over.
struct Running {
  HVDoc document = {};
  OwnedTextSelection selection;
};
Running& running() {
  static Running& instance = *new Running;
  return instance;
}

// Lends the selection; the caller must not free it. During a drag it lasts only until the next
// place of the pointer replaces it.
PDTextSelect selectedText(HVDoc handle) {
  if (running().selection && running().document == handle) return running().selection.get();
  const ShownDocument* shown = findShown(handle);
  // The data of a selection has the type that its name says, so the cast below depends on this
  // test.
  if (!shown || shown->selectionType != atom("Text")) return nullptr;
  return static_cast<PDTextSelect>(shown->selectionData);
}

// Runs the page's matrix backwards, from pixels to the units of the page, whose vertical axis
// points up. For a page 800 units high, shown at scale 2 from the corner of the view, the pixel
// 100, 200 becomes 50, 700. The document must have pages.
TextPoint textPointAt(PageView& view, int x, int y) {
  const int page = view.pageAt(x, y);
  cairo_matrix_t toUser = view.toDevice(page);
  cairo_matrix_invert(&toUser);
  double userX = x, userY = y;
  cairo_matrix_transform_point(&toUser, &userX, &userY);
  return {page, {toFixed(userX), toFixed(userY)}};
}

bool textIsAtPoint(HVPageView handle, int32_t x, int32_t y) {
  PageView& view = pageViewOf(handle);
  if (view.layout().count() == 0) return false;
  const auto [page, point] = textPointAt(view, x, y);
  return PageText::of(documentOf(view.document()), page)->hasTextAt(point);
}

// --- The mouse ----------------------------------------------------------------------------------------

// Shows what `select` makes of each point that the mouse reaches. Answers the last one; nothing after Escape.
std::optional<TextPoint> followDrag(PageView& view, int32_t x, int32_t y,
                                    const std::function<PDTextSelect(const TextPoint&)>& select) {
  // Empties running() on every way out, an exception included. If it stayed, the document's own
  // selection would remain hidden behind it.
  struct Ending {
    ~Ending() { running() = {}; }
  } const ending;
  const HVPageView handle = view.handle();
  const ScrollingDrag drag(handle);
  running().document = view.shownDocument();
  TextPoint reached = textPointAt(view, x, y);
  bool isCancelled = false;
  // The order matters: isMouseButtonHeld repaints and handles events, during which the document
  // may close, and only then is the view looked up. The body can use the view because this test
  // comes right before it.
  while (!isCancelled && isMouseButtonHeld() && findPageView(handle)) {
    isCancelled = HavrView::cancelRequested(1);
    HavrView::pointerPosition(handle, &x, &y);
    const TextPoint now = textPointAt(view, x, y);
    // Without a new place there is nothing to build or to paint. A press that never moves
    // therefore never calls `select`.
    if (now.page == reached.page && now.point == reached.point) continue;
    running().selection.reset(select(reached = now));
    view.invalidateAll();
  }
  // The view is gone, so not even a repaint may touch it.
  if (!findPageView(handle)) return std::nullopt;
  // The provisional selection vanishes on return, and what it covered has to be painted anew.
  if (running().selection) view.invalidateAll();
  return isCancelled ? std::nullopt : std::optional(reached);
}

// Puts the cursor at the press at once and gives the document the final selection after the
// release. With `extends` and an active cursor, the selection runs from that cursor's anchor
// instead of from the press.
void selectByDrag(PageView& view, int32_t x, int32_t y, bool extends) {
  Document& document = documentOf(view.document());
  const TextCursor* const before = TextCursor::activeIn(view.handle());
  const TextPoint start = textPointAt(view, x, y);
  // A copy, because the cursor is about to be changed by select().
  const std::optional<TextPlace> anchor = extends && before ? std::optional(before->anchor()) : std::nullopt;
  // Without an anchor both ends depend on where the drag has got to, so they are worked out
  // together for each point.
  const auto placesTo = [&](const TextPoint& to) {
    return anchor ? std::pair(*anchor, placeNear(document, to, *anchor)) : placesNear(document, start, to);
  };
  TextCursor& cursor = TextCursor::of(view.handle());
  const auto pressed = placesTo(start);
  cursor.select(pressed.first, pressed.second);
  const std::optional<TextPoint> end = followDrag(view, x, y, [&](const TextPoint& to) {
    const auto [from, reached] = placesTo(to);
    return selectText(document, from, reached);
  });
  // After Escape the state from the press remains. After a closed document the cursor must not be
  // used any more.
  if (!end) return;
  // A plain click ends where it began, and the document need not be told the same again.
  if (const auto released = placesTo(*end); released != pressed) cursor.select(released.first, released.second);
  // Said after a real movement within one page, not after a mere click.
  if (end->point != start.point && end->page == start.page && PageText::of(document, start.page)->words().empty())
    showInWindow(view.shownDocument(), "This page has no text that could be selected. It may be a scan.");
}

// The words in a rectangle, such as one column of a table.
void selectColumnByDrag(PageView& view, int32_t x, int32_t y) {
  Document& document = documentOf(view.document());
  const TextPoint start = textPointAt(view, x, y);
  const TextPlace pressed = placeNear(document, start);
  TextCursor::of(view.handle()).select(pressed, pressed);
  // Keeps its last value while the pointer is over another page, so the rectangle stays on the
  // page where the drag began.
  HSFixedRect swept{};
  const auto select = [&](const TextPoint& to) {
    // Puts the corners in order whichever way the drag goes: from 100, 700 to 250, 650 the edges
    // are left 100, top 700, right 250, bottom 650. The top is the larger number because the axis
    // points up.
    if (to.page == start.page)
      swept = {std::min(start.point.h, to.point.h), std::max(start.point.v, to.point.v),
               std::max(start.point.h, to.point.h), std::min(start.point.v, to.point.v)};
    return selectWordsIn(document, start.page, swept);
  };
  const std::optional<TextPoint> end = followDrag(view, x, y, select);
  OwnedTextSelection selection(end ? select(*end) : nullptr);
  // The document owns the selection once setSelection has answered true, and release() keeps it
  // from being freed twice. Otherwise it is freed here.
  if (selection && setSelection(view.shownDocument(), atom("Text"), selection.get())) selection.release();
}

void selectWordOrLine(PageView& view, int32_t x, int32_t y, bool wholeLine) {
  Document& document = documentOf(view.document());
  const auto [begin, end] =
      (wholeLine ? lineAround : wordAround)(document, placeNear(document, textPointAt(view, x, y)));
  TextCursor::of(view.handle()).select(begin, end);
}

// Answers true also beside the text at that place, and in the gap between two of its lines.
bool isNearText(Document& document, const TextPoint& at, const TextPlace& place) {
  // The nearest place may lie on another page than the click, which counts as not near.
  const std::optional<CaretLine> line = caretLineAt(document, place);
  if (!line || place.page != at.page) return false;
  const double h = toDouble(line->top.h - line->base.h), v = toDouble(line->top.v - line->base.v);
  // This is the square of the line's height, and `above` is the height above the base line times
  // the same factor, so no root is needed and turned text works too. From a base at 100 to a top
  // at 112 it is 144. A click at 120 gives 240, below the limit of 288, and is near; one at 130
  // gives 360 and is not.
  const double height = h * h + v * v;
  const double above = toDouble(at.point.h - line->base.h) * h + toDouble(at.point.v - line->base.v) * v;
  return above > -height && above < 2 * height;
}

// Insertions stand between letters, all other marks lie on them.
bool marksText(PDAnnot comment) {
  return subtypeOf(comment) == atom("Caret") || annotationDictionary(comment).hasKey("/QuadPoints");
}

// A comment has taken the click. What is typed next belongs to the text that it marks, and to no place where one worked
// before. Of any other comment the keys are for the comment.
void followClickOnComment(HVTool* tool, HVPageView handle, int32_t x, int32_t y) {
  PageView* const view = findPageView(handle);
  if (!view) return;
  // Removed first, so that keys do not go to the old place if the comment turns out not to mark
  // text.
  if (TextCursor* const cursor = TextCursor::placedIn(handle)) cursor->remove();
  const std::vector<PDAnnot> selected = selectedComments(view->shownDocument());
  // One selected comment of another kind is enough to leave the keys to the comments.
  if (!correctsTextByTyping(tool) || selected.empty() || !std::ranges::all_of(selected, &marksText)) return;
  Document& document = documentOf(view->document());
  const TextPoint clicked = textPointAt(*view, x, y);
  if (const TextPlace place = placeNear(document, clicked); isNearText(document, clicked, place))
    TextCursor::of(handle).placeInMarkedText(place);
}

// A selected shape takes clicks everywhere between its handles, and a comment on which the pointer has rested takes
// none, so that one can draw there. But whoever corrects text clicks on what shows: the text inside a shape, or the
// comment.
void selectWhatShows(HVPageView handle, int32_t x, int32_t y) {
  PageView& view = pageViewOf(handle);
  const HVDoc document = view.shownDocument();
  endEdit(document);
  const PDAnnot comment = view.comments().at(x, y);
  // A press on a handle is meant to drag the shape, so the selection has to stay. The calls before
  // may have closed the document, hence the lookup at the end.
  if (!comment || marksText(comment) || startsDrag(handle, x, y) || !findPageView(handle)) return;
  // Once it is deselected, the comment is looked for again at the same place. If it is still found
  // there, the click was on what it shows and it is selected again; if not, the click is left for
  // the text.
  deselectComments(document, {&comment, 1});
  if (view.comments().at(x, y) == comment) selectComment(document, comment);
}

// Comments are asked before the text. What remains depends on the count and the modifiers: one
// click starts a drag, two take a word, three or more a line, and Alt with a single click selects
// by a rectangle.
bool click(HVTool* tool, HVPageView handle, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  if (correctsTextByTyping(tool) && !modifiers && clicks == 1) selectWhatShows(handle, x, y);
  if (offerClickToComments(handle, tool->getType(tool), x, y, modifiers, clicks)) {
    followClickOnComment(tool, handle, x, y);
    return true;
  }
  // Looked up after the comments have had their turn, not before, since they may have changed what
  // is shown.
  PageView& view = pageViewOf(handle);
  if (view.layout().count() == 0) return false;
  // Shift or Control was to add a comment to these. Only beside a correction it extends the text that is selected.
  if (anySelectedComment(view.shownDocument()) && !correctsTextByTyping(tool)) return true;
  if (clicks > 1)
    selectWordOrLine(view, x, y, clicks > 2);
  else if (modifiers & kAltKey)
    selectColumnByDrag(view, x, y);
  else
    selectByDrag(view, x, y, modifiers & kShiftKey);
  return true;
}

bool adjustCursor(HVTool* tool, HVPageView view, int32_t x, int32_t y) {
  if (!HavrViewUserInterface::commentTakesCursor(view, tool->getType(tool), x, y)) setCursor(kTextCursor);
  // True in either case: a comment has set its own cursor, and the caller must not replace that or
  // the text cursor by the arrow.
  return true;
}

template <bool InColumns>
PDTextSelect trackSelection(HVPageView handle, int32_t x, int32_t y, int32_t) {
  PageView& view = pageViewOf(handle);
  const HVDoc document = view.shownDocument();
  if (view.layout().count() == 0) return nullptr;
  InColumns ? selectColumnByDrag(view, x, y) : selectByDrag(view, x, y, false);
  // The drag has emptied running() by now, so this is what the document holds, or null if it has
  // closed.
  return selectedText(document);
}

// --- The keyboard -------------------------------------------------------------------------------------

bool useKeyFor(TextCursor* cursor, uint16_t key, uint16_t modifiers) {
  if (!cursor || modifiers & kAltKey) return false;
  const bool control = modifiers & kControlKey, shift = modifiers & kShiftKey;
  switch (key) {
    case kLeftKey:
    case kRightKey:
      // The step goes along the text, not across the screen. In leftward text the Right key gives
      // false, a step back, which is to the right there.
      cursor->step(control ? TextStep::kWord : TextStep::kCharacter, (key == kRightKey) != cursor->isInLeftwardText(),
                   shift);
      return true;
    case kUpKey:
    case kDownKey:
      cursor->stepByLine(key == kDownKey, shift);
      return true;
    case kHomeKey:
    case kEndKey:
      cursor->step(control ? TextStep::kDocumentEdge : TextStep::kLineEdge, key == kEndKey, shift);
      return true;
    case kEscapeKey:  // first the selection goes, then the cursor
      cursor->hasSelection() ? cursor->moveTo(cursor->place(), false) : cursor->remove();
      return true;
    default:
      return false;
  }
}

// People who work without a mouse get the cursor with an arrow key, at the first text in view. While one only reads and
// selects, plain arrows go on scrolling.
bool bringCursor(HVTool* tool, PageView& view, uint16_t key, uint16_t modifiers) {
  const bool isArrow = key == kLeftKey || key == kRightKey || key == kUpKey || key == kDownKey;
  // Control, Alt, an existing selection or a document without pages leave the key to others. A
  // plain arrow brings the cursor just with a tool that corrects text; Shift does so with this
  // tool too.
  if (!isArrow || modifiers & (kControlKey | kAltKey) || !(modifiers & kShiftKey || correctsTextByTyping(tool)) ||
      view.layout().count() == 0 || HavrView::selectionType(view.shownDocument()) != kNoAtom)
    return false;
  const HVPageView handle = view.handle();
  // The pixel 0, 0 is the upper left corner of the view, and the nearest text to it is taken.
  TextCursor::of(handle).moveTo(placeNear(documentOf(view.document()), textPointAt(view, 0, 0)), false);
  const TextCursor* const cursor = TextCursor::activeIn(handle);
  if (cursor) cursor->scrollIntoView();
  return cursor;
}

bool pressKey(HVTool* tool, uint16_t key, int16_t modifiers) {
  const HVPageView handle = HavrView::pageViewOf(activeDocument());
  PageView* const view = findPageView(handle);
  const bool hasCome = view && !TextCursor::activeIn(handle) && bringCursor(tool, *view, key, uint16_t(modifiers));
  // A plain arrow that has just brought the cursor is used up by that. With Shift the same key
  // goes on to useKeyFor and selects the first step from there.
  return (hasCome && !(modifiers & kShiftKey)) || useKeyFor(TextCursor::activeIn(handle), key, uint16_t(modifiers));
}

// --- Painting -----------------------------------------------------------------------------------------

bool endsLine(const PageText& text, size_t word) {
  const auto& words = text.words();
  return word + 1 >= words.size() ||
         text.text(words[word].end, words[word + 1].begin).find(u'\n') != std::u16string::npos;
}

// Each area starts a path of its own; otherwise a line would run to it from the one before. The
// corners go round the area so that its sides do not cross.
void addQuad(cairo_t* cairo, const cairo_matrix_t& toDevice, const HSFixedQuad& quad) {
  cairo_new_sub_path(cairo);
  for (const HSFixedPoint& corner : {quad.topLeft, quad.topRight, quad.bottomRight, quad.bottomLeft}) {
    double x = toDouble(corner.h), y = toDouble(corner.v);
    cairo_matrix_transform_point(&toDevice, &x, &y);
    cairo_line_to(cairo, x, y);
  }
  cairo_close_path(cairo);
}

// One area a line, so that the blanks between words are marked too. It holds the same words as the selection has for
// others: of a line at whose end the selection begins there is none.
void addLines(cairo_t* cairo, const cairo_matrix_t& toDevice, const PageText& text, const PDTextSelectRange& range) {
  const int32_t begin = text.beginOf(range), end = text.endOf(range);
  std::optional<int32_t> lineStart;
  for (size_t index = 0; index < text.words().size(); ++index) {
    const PDWordRec& word = text.words()[index];
    // Cuts the word to the selected range and adds the blank behind it. Take words at 0 to 3 and 4
    // to 7 with 1 to 6 selected: the first gives 1 to 4 and waits, the second ends at 6, and one
    // area covers 1 to 6.
    const int32_t from = std::max(begin, word.begin), to = std::min(end, word.end + text.hasBlankAt(word.end));
    if (from >= to) continue;
    if (!lineStart) lineStart = from;
    // The area stays open until the selection or the line ends.
    if (to < end && !endsLine(text, index)) continue;
    addQuad(cairo, toDevice, text.quadAround(*lineStart, to));
    lineStart.reset();
  }
}

void addSelection(cairo_t* cairo, const PageView& view, int page, const PDTextSelectRec& selection) {
  for (const auto& part : selection.parts)
    for (const PDTextSelectRange& range : part.ranges)
      if (part.page == page) addLines(cairo, view.toDevice(page), *part.text, range);
}

// --- The right button ---------------------------------------------------------------------------------

bool isOnSelectedText(const PageView& view, int32_t x, int32_t y) {
  const PDTextSelect selection = selectedText(view.shownDocument());
  if (!selection) return false;
  // Nothing is drawn. cairo_in_fill looks at the path alone and not at the size of the surface, so
  // an empty one will do. The path is the one used for painting, and so the click hits what is
  // seen as marked.
  cairo_surface_t* const nothing = cairo_image_surface_create(CAIRO_FORMAT_A8, 0, 0);
  cairo_t* const cairo = cairo_create(nothing);
  addSelection(cairo, view, view.pageAt(x, y), *selection);
  const bool isInside = cairo_in_fill(cairo, x, y);
  cairo_destroy(cairo);
  cairo_surface_destroy(nothing);
  return isInside;
}

bool isNearCursor(HVPageView view, int32_t x, int32_t y) {
  const TextCursor* const cursor = TextCursor::activeIn(view);
  const std::optional<HVCaretLine> line = cursor && !cursor->hasSelection() ? cursor->deviceLine() : std::nullopt;
  if (!line) return false;
  const double height = std::hypot(line->topX - line->baseX, line->topY - line->baseY);
  // Within two line heights of the middle of the cursor: with its ends at 200 and 220 that is 40
  // pixels around 210. A cursor with a selection does not count.
  return std::hypot(x - (line->topX + line->baseX) / 2, y - (line->topY + line->baseY) / 2) <= 2 * height;
}

// False lets the page offer the click to the comments and then show its own menu.
bool rightClick(HVTool*, HVPageView handle, int32_t x, int32_t y, int16_t, int16_t) {
  const PageView& view = pageViewOf(handle);
  return (isOnSelectedText(view, x, y) || isNearCursor(handle, x, y)) && showTextMenu(handle, x, y);
}

}  // namespace

HVTool* selectTool() {
  static HVTool tool{.doKeyDown = &pressKey,
                     .getType = [](HVTool*) { return atom("Select"); },
                     .isPersistent = [](HVTool*) { return true; },
                     .doClick = &click,
                     .adjustCursor = &adjustCursor,
                     .doRightClick = &rightClick};
  return &tool;
}

// Goes by the click procedure, not by the address of the tool, so a tool that borrows this
// procedure counts as well.
bool selectsText(const HVTool* tool) { return tool && tool->doClick == &click; }

void paintSelectedText(cairo_t* cairo, const PageView& view, int page) {
  const PDTextSelect selection = selectedText(view.shownDocument());
  if (!selection) {
    // The cursor is painted when no text is selected, never together with a selection.
    if (TextCursor* const cursor = TextCursor::activeIn(view.handle())) shielded([&] { cursor->paint(cairo, page); });
    return;
  }
  cairo_save(cairo);
  // Multiplying tints white paper light blue and leaves black letters black. The areas form one
  // path that is filled once, so a place where two of them overlap gets no darker.
  cairo_set_operator(cairo, CAIRO_OPERATOR_MULTIPLY);
  cairo_set_source_rgb(cairo, 0.66, 0.80, 1);
  addSelection(cairo, view, page, *selection);
  cairo_fill(cairo);
  cairo_restore(cairo);
}

// Lets Shift with the arrows, Home and End change the selection under tools that do not handle
// these keys. Escape is left out because it has its own step later in the chain of the page.
bool extendSelectedText(PageView& view, uint16_t key, uint16_t modifiers) {
  return modifiers & kShiftKey && key != kEscapeKey && selectedText(view.shownDocument()) &&
         useKeyFor(TextCursor::placedIn(view.handle()), key, modifiers);
}

bool hasSelectedText(HVDoc document) { return selectedText(document) != nullptr; }

bool canCopySelectedText(HVDoc document) {
  return hasSelectedText(document) && HavrView::documentPermits(document, kPermDocument, kPermCopy);
}

void copySelectedText(HVDoc document) {
  const PDTextSelect selection = selectedText(document);
  // A document that forbids copying, or a host without a screen and so without a clipboard, leaves
  // the clipboard as it was.
  if (!canCopySelectedText(document) || !hasScreen()) return;
  std::u16string text = textOfSelection(*selection);
  // Line ends of the form "\r\n" become a plain "\n".
  std::erase(text, u'\r');
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), toUTF8(text).c_str(), -1);
}

void selectAllText(HVDoc handle) {
  ShownDocument& shown = shownOf(handle);
  if (shown.view().layout().count() == 0) return;
  Document& document = documentOf(shown.document());
  // Place 0, 0 need not have text, so the first place is found by a step to the start of the
  // document, and the last by a step from there to its end.
  const TextPlace first = stepped(document, {0, 0}, TextStep::kDocumentEdge, false);
  const TextPlace last = stepped(document, first, TextStep::kDocumentEdge, true);
  HavrViewUserInterface::LongWork work(handle, "Selecting the text");
  // The callback reports how many pages are done and passes on the answer whether to continue.
  TextCursor::of(shown.view().handle()).select(first, last, [&work](int32_t done, int32_t pages) {
    return work.goesOn(done, pages);
  });
}

void provideSelectTool() {
  gHavrViewHFT->provide<HavrView::textIsAtPoint, &textIsAtPoint>();
  HostTable& table = *gHavrViewUserInterfaceHFT;
  // The template argument tells the two apart: false follows the text from place to place, true
  // takes the words in a rectangle.
  table.provide<HavrViewUserInterface::trackTextSelection, &trackSelection<false>>();
  table.provide<HavrViewUserInterface::trackTextSelectionOtherMode, &trackSelection<true>>();
  provideTextCursor();
  provideTextMenu();
}

}  // namespace viewer
