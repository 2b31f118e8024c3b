#include "host/view/input/SelectTool.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <memory>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/pdf/pages/TextSelections.h"
#include "host/view/Screen.h"
#include "host/view/ViewStart.h"
#include "host/view/input/Cursors.h"
#include "host/view/input/Input.h"
#include "host/view/input/Selections.h"
#include "host/view/page/ShownDocuments.h"

// Where the last click was in the text of a page view.
struct HVInsertionPointRec {
  HVPageView view = {};
  viewer::TextPoint place = {};
};

namespace viewer {
namespace {

struct SelectionDeleter {
  void operator()(PDTextSelect selection) const { PDModel::destroyTextSelection(selection); }
};
using OwnedSelection = std::unique_ptr<PDTextSelectRec, SelectionDeleter>;

// What a drag has reached so far.
struct Running {
  HVDoc document = {};
  OwnedSelection selection;
};
Running& running() {
  static Running& instance = *new Running;
  return instance;
}

PDTextSelect selectedText(HVDoc handle) {
  if (running().selection && running().document == handle) return running().selection.get();
  const ShownDocument* shown = findShown(handle);
  if (!shown || shown->selectionType != atom("Text")) return nullptr;
  return static_cast<PDTextSelect>(shown->selectionData);
}

TextPoint textPointAt(PageView& view, int x, int y) {
  const int page = view.pageAt(x, y);
  cairo_matrix_t toUser = view.toDevice(page);
  cairo_matrix_invert(&toUser);
  double userX = x, userY = y;
  cairo_matrix_transform_point(&toUser, &userX, &userY);
  return {page, {toFixed(userX), toFixed(userY)}};
}

// A mouse that is held beyond the edge moves the pages along.
void scrollTowards(PageView& view, int x, int y) {
  constexpr int kStep = 12;
  const int dx = x < 0 ? -kStep : x >= view.width() ? kStep : 0;
  const int dy = y < 0 ? -kStep : y >= view.height() ? kStep : 0;
  if (dx || dy) view.scrollTo(view.scrollX() + dx, view.scrollY() + dy);
}

bool endsLine(const PageText& text, size_t word) {
  const auto& words = text.words();
  return word + 1 >= words.size() ||
         text.text(words[word].end, words[word + 1].begin).find(u'\n') != std::u16string::npos;
}

OwnedSelection wordOrLineAt(Document& document, const TextPoint& at, bool wholeLine) {
  const auto text = PageText::of(document, at.page);
  const int32_t position = text->positionNear(at.point);
  const auto& words = text->words();
  for (size_t word = 0; word < words.size(); ++word) {
    if (position < words[word].begin || position > words[word].end) continue;
    size_t first = word, last = word;
    while (wholeLine && first > 0 && !endsLine(*text, first - 1)) --first;
    while (wholeLine && !endsLine(*text, last)) ++last;
    return OwnedSelection(new PDTextSelectRec{{{at.page, text, {text->rangeOf(words[first].begin, words[last].end)}}}});
  }
  return nullptr;
}

HVInsertionPointRec& lastClick() {
  static HVInsertionPointRec& instance = *new HVInsertionPointRec;
  return instance;
}

void selectWordAt(HVInsertionPoint place, int32_t) {
  PageView& view = pageViewOf(place->view);
  OwnedSelection word = wordOrLineAt(documentOf(view.document()), place->place, false);
  if (word && setSelection(view.shownDocument(), atom("Text"), word.get())) word.release();
}

OwnedSelection followDrag(PageView& view, const TextPoint& start) {
  const HVPageView handle = view.handle();
  Document& document = documentOf(view.document());
  running().document = view.shownDocument();
  int32_t lastX = 0, lastY = 0;
  while (isMouseButtonHeld() && findPageView(handle)) {
    int32_t x = 0, y = 0;
    HavrView::pointerPosition(handle, &x, &y);
    scrollTowards(view, x, y);
    if (x == lastX && y == lastY) continue;
    running().selection.reset(selectText(document, start, textPointAt(view, lastX = x, lastY = y)));
    view.invalidateAll();
  }
  return std::move(running().selection);
}

void addQuad(cairo_t* cairo, const cairo_matrix_t& toDevice, const HSFixedQuad& quad) {
  cairo_new_sub_path(cairo);
  for (const HSFixedPoint& corner : {quad.topLeft, quad.topRight, quad.bottomRight, quad.bottomLeft}) {
    double x = toDouble(corner.h), y = toDouble(corner.v);
    cairo_matrix_transform_point(&toDevice, &x, &y);
    cairo_line_to(cairo, x, y);
  }
  cairo_close_path(cairo);
}

// One area a line, so that the blanks between words are marked too.
void addLines(cairo_t* cairo, const cairo_matrix_t& toDevice, const PageText& text, const PDTextSelectRange& range) {
  const int32_t end = text.endOf(range);
  int32_t lineStart = text.beginOf(range);
  for (size_t word = 0; word < text.words().size() && lineStart < end; ++word) {
    const int32_t wordEnd = text.words()[word].end;
    if (wordEnd <= lineStart || (wordEnd < end && !endsLine(text, word))) continue;
    addQuad(cairo, toDevice, text.quadAround(lineStart, std::min(end, wordEnd)));
    lineStart = word + 1 < text.words().size() ? text.words()[word + 1].begin : end;
  }
}

bool isEmpty(const OwnedSelection& selection) { return !selection || selection->parts.empty(); }

bool selectByMouse(HVTool*, HVPageView handle, int32_t x, int32_t y, int16_t, int16_t clicks) {
  PageView& view = pageViewOf(handle);
  const HVDoc document = view.shownDocument();
  if (view.layout().count() == 0) return false;
  clearSelection(document);
  view.invalidateAll();
  const TextPoint start = textPointAt(view, x, y);
  lastClick() = {handle, start};
  OwnedSelection selection =
      clicks > 1 ? wordOrLineAt(documentOf(view.document()), start, clicks > 2) : followDrag(view, start);
  if (!findPageView(handle)) return true;
  if (!isEmpty(selection) && setSelection(document, atom("Text"), selection.get())) selection.release();
  view.invalidateAll();
  return true;
}

PDTextSelect trackSelection(HVPageView view, int32_t x, int32_t y, int32_t) {
  const HVDoc document = pageViewOf(view).shownDocument();
  selectByMouse(nullptr, view, x, y, 0, 1);
  return selectedText(document);
}

HVTool* newTextTool(HSAtom (*getType)(HVTool*)) {
  auto* tool = new HVTool;
  tool->getType = getType;
  tool->isPersistent = [](HVTool*) { return true; };
  tool->doClick = &selectByMouse;
  tool->adjustCursor = [](HVTool*, HVPageView, int32_t, int32_t) {
    setCursor(kTextCursor);
    return true;
  };
  return tool;
}

}  // namespace

HVTool* selectTool() {
  static HVTool* tool = newTextTool([](HVTool*) { return atom("Select"); });
  return tool;
}

HVTool* textEditsTool() {
  static HVTool* tool = newTextTool([](HVTool*) { return atom("TextEdits"); });
  return tool;
}

void paintSelectedText(cairo_t* cairo, const PageView& view, int page) {
  const PDTextSelect selection = selectedText(view.shownDocument());
  if (!selection) return;
  const cairo_matrix_t toDevice = view.toDevice(page);
  cairo_save(cairo);
  cairo_set_operator(cairo, CAIRO_OPERATOR_MULTIPLY);
  cairo_set_source_rgb(cairo, 0.66, 0.80, 1);
  for (const auto& part : selection->parts)
    for (const PDTextSelectRange& range : part.ranges)
      if (part.page == page) addLines(cairo, toDevice, *part.text, range);
  cairo_fill(cairo);
  cairo_restore(cairo);
}

bool hasSelectedText(HVDoc document) { return selectedText(document) != nullptr; }

void copySelectedText(HVDoc document) {
  const PDTextSelect selection = selectedText(document);
  if (!selection || !hasScreen()) return;
  std::u16string text;
  for (const auto& part : selection->parts)
    for (const PDTextSelectRange& range : part.ranges)
      text += part.text->text(part.text->beginOf(range), part.text->endOf(range));
  std::erase(text, u'\r');
  gchar* utf8 =
      g_utf16_to_utf8(reinterpret_cast<const gunichar2*>(text.data()), glong(text.size()), nullptr, nullptr, nullptr);
  if (utf8) gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), utf8, -1);
  g_free(utf8);
}

void selectAllText(HVDoc handle) {
  ShownDocument& shown = shownOf(handle);
  Document& document = documentOf(shown.document());
  OwnedSelection all(new PDTextSelectRec);
  for (int32_t page = 0; page < shown.view().layout().count(); ++page) {
    const auto text = PageText::of(document, page);
    if (text->length()) all->parts.push_back({page, text, {text->rangeOf(0, text->length())}});
  }
  if (!isEmpty(all) && setSelection(handle, atom("Text"), all.get())) all.release();
  shown.view().invalidateAll();
}

void provideSelectTool() {
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<HavrViewUserInterface::insertionPoint, [](HVPageView view) -> HVInsertionPoint {
    HVInsertionPointRec& click = lastClick();
    if (click.view != view || !findPageView(view)) return nullptr;
    return PageText::of(documentOf(pageViewOf(view).document()), click.place.page)->length() ? &click : nullptr;
  }>();
  table.provide<HavrViewUserInterface::secondInsertionPoint, [](HVPageView) -> HVInsertionPoint { return nullptr; }>();
  table.provide<HavrViewUserInterface::beginWordSelection, [](HVInsertionPoint, int32_t) {}>();
  table.provide<HavrViewUserInterface::endWordSelection, &selectWordAt>();
  table.provide<HavrViewUserInterface::trackTextSelection, &trackSelection>();
  table.provide<HavrViewUserInterface::trackTextSelectionOtherMode, &trackSelection>();
}

}  // namespace viewer
