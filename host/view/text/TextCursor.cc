/*
 * Keeps a text cursor for each page view: its two ends, its blinking, and the calls through which
 * plug-ins read and move it. Steps compute a new place from the text; select() then stores both
 * ends and sets or clears the document's selection. Selections made elsewhere arrive as
 * notifications in selectionChanged(), and isSelecting_ keeps the cursor's own from coming back
 * that way. Setting a selection can run code that closes the view and destroys the cursor, so
 * methods look the view up again afterwards. Plug-ins hold plain addresses of cursors, which
 * known() looks up before use.
 */
#include "host/view/text/TextCursor.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/view/input/SelectTool.h"
#include "host/view/input/Selections.h"
#include "host/view/input/Tools.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

// Elements of an unordered_map keep their address when it grows, so the pointers given to plug-ins
// and timers hold until the view's entry is erased. The map itself is never destroyed, not even at
// exit.
std::unordered_map<HVPageView, TextCursor>& cursors() {
  static auto& all = *new std::unordered_map<HVPageView, TextCursor>;
  return all;
}

// Half a period, in milliseconds; 0 where the desktop wants cursors to stand still.
guint blinkTime() {
  gint period = 1200;
  gboolean blinks = TRUE;
  g_object_get(gtk_settings_get_default(), "gtk-cursor-blink", &blinks, "gtk-cursor-blink-time", &period, nullptr);
  // A period of 1200 gives 600. One of 100 gives 100 instead of 50, which limits how often the
  // cursor is redrawn.
  return blinks ? guint(std::max(period / 2, 100)) : 0;
}

}  // namespace

// Makes the cursor on first use, not yet placed by any move; placedIn() only looks.
TextCursor& TextCursor::of(HVPageView view) { return cursors().try_emplace(view, view).first->second; }

TextCursor* TextCursor::placedIn(HVPageView view) {
  const auto found = cursors().find(view);
  const PageView* const shown = findPageView(view);
  if (found == cursors().end() || !shown) return nullptr;
  TextCursor& cursor = found->second;
  // Pages may have been removed since the last move. With 4 pages, an end on page index 4 makes
  // the cursor count as not placed, so nobody asks for text that is gone.
  const bool hasItsPages = std::max(cursor.anchor_, cursor.place_).page < shown->layout().count();
  return cursor.isPlaced_ && hasItsPages ? &cursor : nullptr;
}

TextCursor* TextCursor::activeIn(HVPageView view) {
  TextCursor* const cursor = placedIn(view);
  return cursor && cursor->isActive() ? cursor : nullptr;
}

// The timer holds a bare pointer to the cursor.
TextCursor::~TextCursor() { stopBlinking(); }

Document& TextCursor::document() const { return documentOf(pageViewOf(view_).document()); }

bool TextCursor::isActive() const {
  const HSAtom selected = shownOf(pageViewOf(view_).shownDocument()).selectionType;
  // A selection of another type, such as one of comments, makes the cursor inactive, unless it
  // stands in marked text.
  return isPlaced_ && selectsText(activeTool()) && (isInMarkedText_ || selected == kNoAtom || selected == atom("Text"));
}

bool TextCursor::isInLeftwardText() const {
  const std::optional<CaretLine> line = caretLineAt(document(), place_);
  return line && line->runsLeftwards;
}

// --- Moving -------------------------------------------------------------------------------------------

void TextCursor::placeInMarkedText(TextPlace place) {
  // Called before and after the change: the first call has the old place drawn again, the second
  // the new one.
  invalidate();
  anchor_ = place_ = place;
  column_.reset();
  isPlaced_ = isInMarkedText_ = true;
  stopBlinking();
  invalidate();
}

void TextCursor::select(TextPlace anchor, TextPlace place, const PagesGoOn& goesOn) {
  const HVDoc shown = pageViewOf(view_).shownDocument();
  // The selection is computed first, while the cursor still has its old state.
  OwnedTextSelection selection(selectText(document(), anchor, place, goesOn));
  invalidate();
  anchor_ = anchor;
  place_ = place;
  column_.reset();
  isInMarkedText_ = false;
  // On a page without words there is nowhere to stand, so the cursor is placed there only if
  // something is selected.
  isPlaced_ = hasSelection() || !PageText::of(document(), place.page)->words().empty();
  stopBlinking();  // after every move the cursor shows for a while
  invalidate();

  // Copied, because the cursor and its view_ may be gone after the calls below.
  const HVPageView view = view_;
  // Without this flag, selectionChanged() would set the ends from the new selection, with the
  // place always at its end, and selecting backwards would turn round.
  isSelecting_ = true;
  // Once the document has accepted the selection it owns it, hence the release; otherwise the
  // local owner keeps it and frees it.
  if (selection->parts.empty())
    clearSelection(shown);
  else if (setSelection(shown, atom("Text"), selection.get()))
    selection.release();
  if (findPageView(view)) isSelecting_ = false;  // whoever heard of the selection may have closed the document
}

void TextCursor::step(TextStep step, bool forward, bool extends) {
  // A plain character step only leaves the selection: with 3 to 8 selected, forward goes to 8 and
  // backward to 3. Steps by word, and those that extend, start from place_.
  const bool leavesSelection = hasSelection() && !extends && step == TextStep::kCharacter;
  const TextPlace side = forward ? std::max(anchor_, place_) : std::min(anchor_, place_);
  const HVPageView view = view_;
  moveTo(leavesSelection ? side : stepped(document(), place_, step, forward), extends);
  if (placedIn(view)) scrollIntoView();
}

void TextCursor::stepByLine(bool forward, bool extends) {
  const std::optional<CaretLine> line = caretLineAt(document(), place_);
  if (!line) return;
  // The point where the first of several line steps began is kept, so that a short line in between
  // does not pull the cursor to its end for good. select() forgets it, so it is stored again after
  // the move.
  const HSFixedPoint column = column_.value_or(line->base);
  const HVPageView view = view_;
  moveTo(inNextLine(document(), place_, column, forward), extends);
  if (!placedIn(view)) return;
  column_ = column;
  scrollIntoView();
}

void TextCursor::remove() {
  // Must come first: once the cursor is not placed, deviceLine() answers nothing and the old line
  // would stay on the screen.
  invalidate();
  isPlaced_ = isInMarkedText_ = false;
}

void TextCursor::selectionChanged(PDTextSelect selection) {
  if (isSelecting_) return;
  // With no selection, or an empty one, the cursor stays where it is and selects nothing.
  // Otherwise both ends are set below, from the first range of the first part and the last range
  // of the last.
  anchor_ = place_;
  if (!selection || selection->parts.empty()) return;
  const auto &first = selection->parts.front(), &last = selection->parts.back();
  if (first.ranges.empty() || last.ranges.empty()) return;
  anchor_ = {first.page, first.text->beginOf(first.ranges.front())};
  place_ = {last.page, last.text->endOf(last.ranges.back())};
  column_.reset();
  isPlaced_ = true;
}

// --- On the screen ------------------------------------------------------------------------------------

std::optional<HVCaretLine> TextCursor::deviceLine() const {
  if (!placedIn(view_)) return std::nullopt;
  const std::optional<CaretLine> line = caretLineAt(document(), place_);
  if (!line) return std::nullopt;
  const cairo_matrix_t toDevice = pageViewOf(view_).toDevice(place_.page);
  const auto onDevice = [&toDevice](const HSFixedPoint& point) {
    double x = toDouble(point.h), y = toDouble(point.v);
    cairo_matrix_transform_point(&toDevice, &x, &y);
    return DevicePoint{int(std::lround(x)), int(std::lround(y))};
  };
  const DevicePoint top = onDevice(line->top), base = onDevice(line->base);
  return HVCaretLine{top.x, top.y, base.x, base.y};
}

std::optional<HVRect> TextCursor::deviceRect() const {
  constexpr int kMargin = 2;
  const std::optional<HVCaretLine> line = deviceLine();
  if (!line) return std::nullopt;
  // A line from (50, 100) to (50, 120) gives 48 to 52 and 98 to 122. The margin holds the
  // thickness of the line, its square caps and the shift by half a pixel.
  return HVRect{std::min(line->topX, line->baseX) - kMargin, std::min(line->topY, line->baseY) - kMargin,
                std::max(line->topX, line->baseX) + kMargin, std::max(line->topY, line->baseY) + kMargin};
}

void TextCursor::invalidate() const {
  if (const std::optional<HVRect> rect = deviceRect()) pageViewOf(view_).invalidate(*rect);
}

void TextCursor::scrollIntoView() const {
  if (const std::optional<HVRect> rect = deviceRect()) pageViewOf(view_).followCaret(*rect);
}

bool TextCursor::isShown() const {
  const PageArea* const area = PageArea::of(view_);
  return activeIn(view_) && !hasSelection() && area && area->hasFocus();
}

void TextCursor::paint(cairo_t* cairo, int page) {
  const std::optional<HVCaretLine> line = page == place_.page && isShown() ? deviceLine() : std::nullopt;
  if (!line) return;
  // The timer starts with the painting, so a cursor out of sight needs none. stopBlinking() leaves
  // the cursor lit, so it shows at once after a move.
  if (!blinking_) blink();
  if (!isLit_) return;
  // A line of one pixel is sharp in the middle of its pixels.
  const bool isLarge = std::hypot(line->topX - line->baseX, line->topY - line->baseY) > 40;
  // A line of two pixels is sharp on the edge between them and needs no shift.
  const double shift = isLarge ? 0 : 0.5;
  cairo_save(cairo);
  cairo_set_operator(cairo, CAIRO_OPERATOR_DIFFERENCE);  // shows on dark pages too
  cairo_set_source_rgb(cairo, 1, 1, 1);
  cairo_set_line_width(cairo, isLarge ? 2 : 1);
  cairo_set_line_cap(cairo, CAIRO_LINE_CAP_SQUARE);
  cairo_move_to(cairo, line->topX + shift, line->topY + shift);
  cairo_line_to(cairo, line->baseX + shift, line->baseY + shift);
  cairo_stroke(cairo);
  cairo_restore(cairo);
}

void TextCursor::blink() {
  const guint time = blinkTime();
  // blinking_ then stays 0 and isLit_ true: the cursor stands still.
  if (time == 0) return;
  blinking_ = g_timeout_add(
      time,
      [](gpointer data) -> gboolean {
        auto* const cursor = static_cast<TextCursor*>(data);
        cursor->isLit_ = !cursor->isLit_;
        shielded([cursor] { cursor->invalidate(); });
        // This removes the source that is running, after which GLib ignores the returned value.
        // The next painting starts a new one.
        if (!cursor->isShown()) cursor->stopBlinking();
        return G_SOURCE_CONTINUE;
      },
      this);
}

void TextCursor::stopBlinking() {
  if (blinking_) g_source_remove(std::exchange(blinking_, 0));
  isLit_ = true;
}

// --- For plug-ins -------------------------------------------------------------------------------------

namespace {

// Both references hold only until something runs that may close the view.
struct Known {
  TextCursor& cursor;
  Document& document;
};

Known known(HVInsertionPoint handle) {
  // The handle is only compared, never followed, so one whose cursor is gone leads to the error
  // below. A cursor that is not placed counts as unknown too.
  for (auto& [view, cursor] : cursors())
    if (&cursor == handle && TextCursor::placedIn(view)) return {cursor, documentOf(pageViewOf(view).document())};
  raise(kErrorBadParameter, "there is no such text cursor");
}

template <TextStep Step, bool Forward>
void extend(HVInsertionPoint handle, int32_t count) {
  // Looked up for each step, because a step sets the selection, and whoever hears of that may
  // close the document. A count of 0 or less does nothing.
  for (; count > 0; --count) known(handle).cursor.step(Step, Forward, true);
}

template <TextPlace (TextCursor::*End)() const>
void readEnd(HVInsertionPoint handle, HVTextPosition* position) {
  const auto [cursor, document] = known(handle);
  const TextPlace place = (cursor.*End)();
  // An empty range at the place turns its position in the page's text into a word and an offset in
  // it. placeOf() goes the other way.
  const PDTextSelectRange range = PageText::of(document, place.page)->rangeOf(place.position, place.position);
  *position = {place.page, range.firstWord, range.startOffset};
}

TextPlace placeOf(Document& document, const HVTextPosition& position) {
  return {position.page, PageText::of(document, position.page)->beginOf({position.word, 0, position.offset, 0})};
}

bool readCaretLine(HVInsertionPoint handle, HVCaretLine* line) {
  const TextCursor& cursor = known(handle).cursor;
  // While text is selected there is no caret: the answer is false, and *line is left as it was.
  const std::optional<HVCaretLine> found = cursor.hasSelection() ? std::nullopt : cursor.deviceLine();
  if (found) *line = *found;
  return found.has_value();
}

void listenToDocuments() {
  Notifications::selectionWasSet.listen(
      nullptr,
      [](HVDoc document, HSAtom type, void* data, void*) {
        // Makes a cursor if the view has none, so that text selected in another way gives the next
        // key a place to start from. Clearing needs none, and so only looks for a placed one.
        TextCursor& cursor = TextCursor::of(HavrView::pageViewOf(document));
        cursor.somethingElseWasSelected();
        // Only for this type does the data point to a text selection.
        if (type == atom("Text")) cursor.selectionChanged(static_cast<PDTextSelect>(data));
      },
      nullptr);
  Notifications::selectionWasCleared.listen(
      nullptr,
      [](HVDoc document, void*) {
        if (TextCursor* cursor = TextCursor::placedIn(HavrView::pageViewOf(document)))
          cursor->selectionChanged(nullptr);
      },
      nullptr);
  Notifications::activeToolDidChange.listen(
      nullptr,
      [](HVDoc, HVTool*, HVTool*, void*) {
        // Whether a cursor is active depends on the tool, so a change may show or hide it in each
        // view that has one.
        for (const auto& [view, cursor] : cursors())
          if (TextCursor::placedIn(view)) pageViewOf(view).invalidateAll();
      },
      nullptr);
  // Erasing stops the blinking through the destructor, and known() no longer finds the handle.
  Notifications::pageViewWillBeDestroyed.listen(
      nullptr, [](HVPageView view, void*) { cursors().erase(view); }, nullptr);
}

}  // namespace

void provideTextCursor() {
  namespace Interface = HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<Interface::insertionPoint,
                [](HVPageView view) -> HVInsertionPoint { return TextCursor::placedIn(view); }>();
  // A view has just one cursor here.
  table.provide<Interface::secondInsertionPoint, [](HVPageView) -> HVInsertionPoint { return nullptr; }>();
  table.provide<Interface::insertionPointIsActive,
                [](HVInsertionPoint handle) { return known(handle).cursor.isActive(); }>();
  table.provide<Interface::caretLine, &readCaretLine>();
  table.provide<Interface::pageOfInsertionPoint,
                [](HVInsertionPoint handle) { return known(handle).cursor.place().page; }>();
  table.provide<Interface::positionOfInsertionPoint, [](HVInsertionPoint handle, int32_t* x, int32_t* y) {
    const HVCaretLine line = known(handle).cursor.deviceLine().value_or(HVCaretLine());
    *x = line.baseX;
    *y = line.baseY;
  }>();

  table.provide<Interface::extendByCharacter, &extend<TextStep::kCharacter, true>>();
  table.provide<Interface::extendBackByCharacter, &extend<TextStep::kCharacter, false>>();
  table.provide<Interface::extendByWord, &extend<TextStep::kWord, true>>();
  table.provide<Interface::extendBackByWord, &extend<TextStep::kWord, false>>();
  table.provide<Interface::beginWordSelection, [](HVInsertionPoint handle, int32_t) {
    const auto [cursor, document] = known(handle);
    // Together with the next call this selects a word: in one from 5 to 10 with the cursor at 7,
    // this moves both ends to 5, and the next extends to 10.
    cursor.moveTo(wordAround(document, cursor.place()).begin, false);
  }>();
  table.provide<Interface::endWordSelection, [](HVInsertionPoint handle, int32_t) {
    const auto [cursor, document] = known(handle);
    cursor.moveTo(wordAround(document, cursor.place()).end, true);
  }>();

  table.provide<Interface::oneEndOfRange, &readEnd<&TextCursor::anchor>>();
  table.provide<Interface::otherEndOfRange, &readEnd<&TextCursor::place>>();
  table.provide<Interface::setOneEndOfRange, [](HVInsertionPoint handle, const HVTextPosition* position) {
    const auto [cursor, document] = known(handle);
    // Moves the anchor and leaves the cursor's own end in place; the next call does the opposite.
    cursor.select(placeOf(document, *position), cursor.place());
  }>();
  table.provide<Interface::setOtherEndOfRange, [](HVInsertionPoint handle, const HVTextPosition* position) {
    const auto [cursor, document] = known(handle);
    cursor.moveTo(placeOf(document, *position), true);
  }>();
  listenToDocuments();
}

}  // namespace viewer
