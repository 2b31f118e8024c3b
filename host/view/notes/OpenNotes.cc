#include "host/view/notes/OpenNotes.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/ViewStart.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

constexpr int kNarrowest = 190, kLowest = 110, kWidest = 420, kHighest = 420;  // pixels

// Its top left corner follows the page; the size does not depend on the zoom.
HVRect rectOfPopup(const PageView& view, int page, PDAnnot popup) {
  const HSFixedRect rect = annotationRectOf(popup);
  const cairo_matrix_t matrix = view.toDevice(page);
  double left = toDouble(rect.left), top = toDouble(rect.top), right = toDouble(rect.right),
         bottom = toDouble(rect.bottom);
  cairo_matrix_transform_point(&matrix, &left, &top);
  cairo_matrix_transform_point(&matrix, &right, &bottom);
  const int width = std::clamp(int(std::lround(toDouble(rect.right - rect.left) * screenScale())), kNarrowest, kWidest);
  const int height = std::clamp(int(std::lround(toDouble(rect.top - rect.bottom) * screenScale())), kLowest, kHighest);
  const int x = int(std::lround(std::min(left, right))), y = int(std::lround(std::min(top, bottom)));
  return {x, y, x + width, y + height};
}

HSFixedRect userRect(const PageView& view, int page, const HVRect& rect) {
  cairo_matrix_t matrix = view.toDevice(page);
  cairo_matrix_invert(&matrix);
  const PageShape& shape = view.layout().shape(page);
  double x = rect.left, y = rect.top;
  cairo_matrix_transform_point(&matrix, &x, &y);
  const double width = (rect.right - rect.left) / screenScale(), height = (rect.bottom - rect.top) / screenScale();
  // The point is the corner that is at the top left as the page is seen.
  const double left = shape.rotation == 180 || shape.rotation == 270 ? x - width : x;
  const double top = shape.rotation == 90 || shape.rotation == 180 ? y + height : y;
  return {toFixed(left), toFixed(top), toFixed(left + width), toFixed(top - height)};
}

}  // namespace

void OpenNotes::show(PageView* view) {
  notes_.clear();
  open_.clear();
  view_ = view;
}

void OpenNotes::annotationsChanged(int page) {
  if (page < 0)
    open_.clear();
  else
    open_.erase(page);
}

const std::vector<PDAnnot>& OpenNotes::openOn(int page) {
  const auto [found, isNew] = open_.try_emplace(page);
  if (isNew)
    shielded([&] {
      Document& document = documentOf(view_->document());
      const AnnotationList& list = document.part<Annotations>().ofPage(document.part<PageList>().at(page)).list;
      for (int32_t index = 0; index < list.count(); ++index) {
        const PDAnnot annotation = list.at(index);
        if (subtypeOf(annotation) == atom("Popup") && popupParentOf(annotation) && PDModel::isPopupOpen(annotation))
          found->second.push_back(annotation);
      }
    });
  return found->second;
}

void OpenNotes::update() {
  if (!view_ || !view_->layout().count()) return;
  std::map<PDAnnot, Note> kept;
  for (int page = std::max(0, view_->firstShownPage()); page <= view_->lastShownPage(); ++page)
    for (PDAnnot popup : openOn(page)) {
      auto known = notes_.extract(popup);
      if (known) {
        known.mapped().window->refresh();
        kept.insert(std::move(known));
        continue;
      }
      const auto moved = [this, popup](int dx, int dy, bool isDone) { move(popup, dx, dy, isDone); };
      Note note{std::make_unique<NoteWindow>(view_->shownDocument(), popup, moved), page, {}};
      gtk_fixed_put(canvas_, note.window->widget(), 0, 0);
      kept.emplace(popup, std::move(note));
    }
  notes_.swap(kept);
  kept.clear();  // keeps what was typed, which may bring us here again
  place();
}

// Wholly on the screen as long as its page is: files often have pop-ups beside the page. The icon that it belongs to
// stays in sight then.
HVRect OpenNotes::placeOf(const Note& note) const {
  constexpr int kLargestIcon = 60, kDistance = 6;
  const HVRect own = rectOfPopup(*view_, note.page, note.window->popup());
  const int width = own.right - own.left, height = own.bottom - own.top;
  const int left = std::max(0, std::min(own.left, view_->width() - width));
  if (left == own.left) return own;

  const int before = view_->setConversionPage(note.page);
  HVRect icon;
  HavrView::annotationToDevice(view_->handle(), note.window->comment(), &icon);
  view_->setConversionPage(before);
  const bool coversIcon = icon.bottom - icon.top <= kLargestIcon && left < icon.right && left + width > icon.left &&
                          own.top < icon.bottom && own.bottom > icon.top;
  const int top = coversIcon ? icon.bottom + kDistance : own.top;
  return {left, top, left + width, top + height};
}

void OpenNotes::put(Note& note, const HVRect& rect) {
  if (std::exchange(note.rect, rect) == rect) return;
  gtk_widget_set_size_request(note.window->widget(), rect.right - rect.left, rect.bottom - rect.top);
  gtk_fixed_move(canvas_, note.window->widget(), rect.left, rect.top);
}

void OpenNotes::place() {
  if (!view_) return;
  const auto isStale = [this](const auto& entry) {
    return entry.second.page < view_->firstShownPage() || entry.second.page > view_->lastShownPage();
  };
  bool isComplete = std::ranges::none_of(notes_, isStale);
  for (int page = std::max(0, view_->firstShownPage()); page <= view_->lastShownPage() && isComplete; ++page)
    isComplete = std::ranges::all_of(openOn(page), [this](PDAnnot popup) { return notes_.contains(popup); });
  if (!isComplete) return update();
  for (auto& [popup, note] : notes_) put(note, placeOf(note));
}

void OpenNotes::move(PDAnnot popup, int dx, int dy, bool isDone) {
  const auto found = notes_.find(popup);
  if (found == notes_.end()) return;
  Note& note = found->second;
  HVRect rect = note.rect;
  rect.left += dx;
  rect.right += dx;
  rect.top += dy;
  rect.bottom += dy;
  put(note, rect);
  if (!isDone) return;
  const HSFixedRect place = userRect(*view_, note.page, rect);
  changeQuietly(popup, [&] { PDModel::setAnnotationRect(popup, &place); });
}

NoteWindow* OpenNotes::find(PDAnnot popup) const {
  const auto found = notes_.find(popup);
  return found == notes_.end() ? nullptr : found->second.window.get();
}

NoteWindow* OpenNotes::active() const {
  for (const auto& [popup, note] : notes_)
    if (note.window->hasFocus()) return note.window.get();
  return nullptr;
}

void OpenNotes::keepChanges() {
  for (auto& [popup, note] : notes_) note.window->keepChanges();
}

// --- For plug-ins and the page view -------------------------------------------------------------------

namespace {

PageArea* areaShowing(PDAnnot popup) {
  const ObjectStore* store = ObjectStore::find(dictionaryOf(popup));
  if (!store || !store->document()) raise(kErrorBadParameter, "there is no such pop-up");
  return PageArea::of(HavrView::pageViewOf(HavrView::documentShowing(store->document()->handle())));
}

void openPopup(PDAnnot popup, int32_t page) {
  PageArea* const area = areaShowing(popup);
  if (area && (page < area->view()->firstShownPage() || page > area->view()->lastShownPage()))
    area->view()->goToPage(page);
  if (!PDModel::isPopupOpen(popup)) changeQuietly(popup, [&] { PDModel::setPopupOpen(popup, true); });
  if (area) area->notes().update();
}

void focusPopup(PDAnnot annotation, PDPage, int32_t) {
  const PDAnnot popup = popupOf(annotation);
  if (!popup) raise(kErrorBadParameter, "the comment has no pop-up");
  openPopup(popup, PDModel::annotationPageNumber(popup));
  PageArea* const area = areaShowing(popup);
  if (NoteWindow* note = area ? area->notes().find(popup) : nullptr) note->takeFocus();
}

void keepChangesOf(PDDoc document, const PDSaveParameters*, void*) {
  if (PageArea* area = PageArea::of(HavrView::pageViewOf(HavrView::documentShowing(document))))
    area->notes().keepChanges();
}

}  // namespace

void provideOpenNotes() {
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<HavrViewUserInterface::openPopup, &openPopup>();
  table.provide<HavrViewUserInterface::focusPopup, &focusPopup>();
  Notifications::modelDocumentWillBeSaved.listen(nullptr, &keepChangesOf, nullptr,
                                                 std::numeric_limits<int32_t>::min() + 1);
}

}  // namespace viewer
