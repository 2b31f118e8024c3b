/*
 * Draws the pages of one view on a GTK canvas and keeps scroll bars, page pictures and open notes
 * in step with that view. The scroll bars and the smooth-scroll timer only ask the view to move;
 * the pages, bars and notes follow when scrolled() or laidOut() is called on this screen. Changes
 * to a page are passed to the notes and pictures at once, while the redrawing is gathered into one
 * later update. A list of the living areas serves the static look-ups. The view and its pictures
 * come and go together in show(), and most methods cope with having neither.
 */
#include "host/view/page/PageArea.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "host/api/viewer/LongWork.h"
#include "host/core/Errors.h"
#include "host/core/InterfaceState.h"
#include "host/view/comments/CommentKeys.h"
#include "host/view/comments/CommentPointer.h"
#include "host/view/comments/SelectionVisuals.h"
#include "host/view/input/PageInput.h"
#include "host/view/input/SelectTool.h"
#include "host/view/page/FloatingEffects.h"
#include "host/view/page/PageDrawing.h"
#include "host/view/page/ScreenCopy.h"
#include "host/view/text/PageTyping.h"
#include "host/view/window/FocusRound.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Signals.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

constexpr int kShadowWidth = 5;
constexpr int kFrameTime = 16;  // milliseconds

// The list itself is never destroyed, so an area torn down while the program exits can still be
// erased from it.
std::vector<PageArea*>& areas() {
  static auto& all = *new std::vector<PageArea*>;
  return all;
}

// A light grey, or in a dark theme a little darker than the rest of the window.
GdkColor colorRoundPages() {
  constexpr GdkColor kLightGrey{0, 0xDEDE, 0xE0E0, 0xE3E3}, kBlack{};
  const GdkColor window = resolved(ThemeColor::Window);
  // A theme counts as dark when its window colour is darker than its text colour.
  return brightnessOf(window) < brightnessOf(resolved(ThemeColor::Text)) ? blended(window, kBlack, 0.3) : kLightGrey;
}

// A soft shadow, a little below the page, and a thin line round it.
void paintShadow(cairo_t* cairo, const HVRect& page) {
  // The rectangles overlap, so the shade deepens towards the page: one layer of 3.5% black at the
  // rim, about 16% where all five lie. The outermost, i = 5, reaches 4 pixels past the left and
  // right edges, 2 above the page and 5 below it.
  for (int i = kShadowWidth; i > 0; --i) {
    cairo_set_source_rgba(cairo, 0, 0, 0, 0.035);
    cairo_rectangle(cairo, page.left - i + 1, page.top - i + 3, page.right - page.left + 2 * i - 2,
                    page.bottom - page.top + 2 * i - 3);
    cairo_fill(cairo);
  }
  cairo_set_source_rgba(cairo, 0, 0, 0, 0.22);
  cairo_rectangle(cairo, page.left - 1, page.top - 1, page.right - page.left + 2, page.bottom - page.top + 2);
  cairo_fill(cairo);
}

// `region` is measured from the page's own corner but `page` in window coordinates, hence the
// comparison with the page's width and height rather than its edges.
bool covers(const HVRect& region, const HVRect& page) {
  return region.left <= 0 && region.top <= 0 && region.right >= page.right - page.left &&
         region.bottom >= page.bottom - page.top;
}

GdkRectangle gdkRectangle(const HVRect& rect) {
  return {rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top};
}

}  // namespace

// notes_ is built from canvas_, so canvas_ has to stay declared before it in the class.
PageArea::PageArea()
    : canvas_(gtk_fixed_new()), notes_(GTK_FIXED(canvas_), [this](cairo_t* cairo) { paintPages(cairo); }) {
  frame_ = gtk_table_new(2, 2, FALSE);
  // A GtkFixed has no window of its own unless told so before it is realized, and window(), the
  // native window for plug-ins and the events below all depend on one.
  gtk_widget_set_has_window(canvas_, TRUE);
  horizontal_ = GTK_ADJUSTMENT(gtk_adjustment_new(0, 0, 1, 40, 400, 1));
  vertical_ = GTK_ADJUSTMENT(gtk_adjustment_new(0, 0, 1, 40, 400, 1));
  horizontalBar_ = gtk_hscrollbar_new(horizontal_);
  GtkWidget* verticalBar = gtk_vscrollbar_new(vertical_);
  const auto grow = GtkAttachOptions(GTK_EXPAND | GTK_FILL);
  gtk_table_attach(GTK_TABLE(frame_), canvas_, 0, 1, 0, 1, grow, grow, 0, 0);
  // Without a fixed request, the children floating in the overlay would make the whole table grow.
  // It shares its cell with the canvas.
  gtk_widget_set_size_request(overlay_, 0, 0);
  gtk_table_attach(GTK_TABLE(frame_), overlay_, 0, 1, 0, 1, grow, grow, 0, 0);
  gtk_table_attach(GTK_TABLE(frame_), verticalBar, 1, 2, 0, 1, GTK_FILL, grow, 0, 0);
  gtk_table_attach(GTK_TABLE(frame_), horizontalBar_, 0, 1, 1, 2, grow, GTK_FILL, 0, 0);
  gtk_widget_show_all(frame_);
  // Comes after show_all, which would show the bar again. From here on updateScrollbars() decides.
  gtk_widget_hide(horizontalBar_);

  gtk_widget_set_can_focus(canvas_, TRUE);
  gtk_widget_add_events(canvas_, GDK_VISIBILITY_NOTIFY_MASK);
  joinFocusRound(frame_, canvas_);
  connect<&PageArea::realized>(canvas_, "realize", this);
  connect<&PageArea::askForRoom>(canvas_, "size-request", this);
  connect<&PageArea::paint>(canvas_, "expose-event", this);
  connect<&PageArea::coverChanged>(canvas_, "visibility-notify-event", this);
  connect<&PageArea::resized>(canvas_, "size-allocate", this);
  connect<&PageArea::focusChanged>(canvas_, "focus-in-event", this);
  connect<&PageArea::focusChanged>(canvas_, "focus-out-event", this);
  connect<&PageArea::pressed>(canvas_, "button-press-event", this);
  connect<&PageArea::scrollbarMoved>(horizontal_, "value-changed", this);
  connect<&PageArea::scrollbarMoved>(vertical_, "value-changed", this);
  typing_ = std::make_unique<PageTyping>(*this, canvas_);  // first: it sees the keys before all others
  input_ = std::make_unique<PageInput>(*this, canvas_);
  areas().push_back(this);
}

PageArea::~PageArea() {
  // Removes both timers and takes this screen from the view while the members they use are still
  // alive.
  show(nullptr);
  std::erase(areas(), this);
  g_signal_handlers_disconnect_matched(canvas_, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
}

// Lets go of the old view completely before taking the new one. The timers go first because their
// callbacks use view_, then the pictures, which were made for the old view and whose callback
// reads view_ too. With null, laidOut() still runs and leaves an empty area with idle scroll bars.
void PageArea::show(PageView* view) {
  stopScroll();
  if (pictureUpdate_) g_source_remove(std::exchange(pictureUpdate_, 0));
  gtk_container_foreach(
      GTK_CONTAINER(overlay_), [](GtkWidget* child, gpointer) { gtk_widget_destroy(child); }, nullptr);
  pictures_.reset();
  typing_->drop();
  if (view_) view_->setScreen(nullptr);
  notes_.show(view);
  view_ = view;
  if (view_) {
    pictures_ = std::make_unique<PagePictures>(
        *view_, [this](const Pixels& picture, const Surface& old) { return copyForWindow(window(), picture, old); },
        [this](int page) { invalidate(view_->pageRect(page)); });
    view_->setScreen(this);
    GtkAllocation size;
    gtk_widget_get_allocation(canvas_, &size);
    // A width of 1 is what GTK reports before the first real allocation; resized() then brings the
    // true size later.
    if (size.width > 1) view_->resize(size.width, size.height);
  }
  laidOut();
}

gboolean PageArea::paint(GdkEventExpose* event) {
  // Paints from back to front, clipped to the exposed region: pages, comments, selections, typing,
  // note connectors, floating effects, and then what plug-ins draw. The focus frame comes last so
  // that nothing hides it.
  cairo_t* cairo = gdk_cairo_create(event->window);
  gdk_cairo_region(cairo, event->region);
  cairo_clip(cairo);
  paintPages(cairo);
  if (view_ && view_->layout().count()) {
    const HVRect area{event->area.x, event->area.y, event->area.x + event->area.width,
                      event->area.y + event->area.height};
    const int first = view_->firstShownPage(), last = view_->lastShownPage();
    // Comments are painted only for pages whose picture is there and is marked as having some.
    for (int page = first; page <= last; ++page)
      if (const PagePictures::Shown* const shown = pictures_->find(page); shown && shown->hasComments)
        view_->comments().paint(page, area);
    for (int page = first; page <= last; ++page)
      paintSelectionVisuals(cairo, *view_, page, gtk_widget_get_style(canvas_)->bg[GTK_STATE_SELECTED]);
    typing_->paint(cairo);
    notes_.paintConnector(cairo);
    paintFloatingEffects(cairo, view_->handle());
    // Plug-ins may toggle inversions while their procedures run. Between these two calls invert()
    // records the shape without invalidating the window, as otherwise each paint could set off the
    // next.
    inversion_.beginPainting();
    runDrawingProcedures(view_->handle(), area);
    inversion_.endPainting(cairo);
  }
  if (showsKeyboard_ && gtk_widget_has_focus(canvas_))
    paintFocusFrame(cairo, {0, 0, canvas_->allocation.width, canvas_->allocation.height});
  cairo_destroy(cairo);
  return TRUE;
}

// Also handed to notes_ in the constructor as a painter, so it must work with any cairo context
// and not rely on an expose event.
void PageArea::paintPages(cairo_t* cairo) {
  const GdkColor around = colorRoundPages();
  gdk_cairo_set_source_color(cairo, &around);
  cairo_paint(cairo);
  if (!view_ || !view_->layout().count()) return;
  for (int page = view_->firstShownPage(); page <= view_->lastShownPage(); ++page) paintPage(cairo, page);
}

void PageArea::paintPage(cairo_t* cairo, int page) {
  const HVRect rect = view_->pageRect(page);
  paintShadow(cairo, rect);
  cairo_save(cairo);
  cairo_rectangle(cairo, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
  cairo_clip(cairo);
  const PagePictures::Shown* const picture = pictures_->find(page);
  // Until the picture of the new size is there, the old one is stretched.
  const double factor = picture ? view_->layout().scale() / picture->scale : 0;
  // Without a picture the factor is 0, so the first test holds and the null pointer is not
  // followed. White paper is also laid under a stretched picture, such as one made at scale 1.5
  // and shown at 2 (factor 1.33), and under one that covers only part of the page.
  if (factor != 1 || !covers(picture->region, rect)) {
    cairo_set_source_rgb(cairo, 1, 1, 1);
    cairo_paint(cairo);
  }
  if (picture) {
    cairo_translate(cairo, rect.left, rect.top);
    if (factor != 1) cairo_scale(cairo, factor, factor);
    cairo_set_source_surface(cairo, picture->surface.get(), picture->region.left, picture->region.top);
    // At its own size the picture is copied pixel for pixel; a smoothing filter could only blur
    // it.
    if (factor == 1) cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_NEAREST);
    cairo_paint(cairo);
  }
  cairo_restore(cairo);
  // Comes after the restore, when the page's clip, offset and stretching no longer apply.
  paintSelectedText(cairo, *view_, page);
}

// Plug-ins draw with Xlib, which only knows windows of the display.
void PageArea::realized() { gdk_window_ensure_native(window()); }

gboolean PageArea::focusChanged(GdkEventFocus* event) {
  // Only gaining the focus decides anew whether the frame is due. On losing it the flag stays, and
  // the redraw drops the frame because paint() also asks for the focus.
  if (event->in) showsKeyboard_ = showsKeyboard(showsKeyboard_);
  if (showsKeyboard_) gtk_widget_queue_draw(canvas_);
  return FALSE;
}

gboolean PageArea::pressed(GdkEventButton*) {
  // A click shows that the mouse is in use, so the frame goes until the focus comes in again.
  // FALSE lets the press travel on to the other handlers.
  if (std::exchange(showsKeyboard_, false)) gtk_widget_queue_draw(canvas_);
  return FALSE;
}

// The notes on the pages need no room of their own.
void PageArea::askForRoom(GtkRequisition* room) { *room = {200, 150}; }

void PageArea::resized(GtkAllocation* size) {
  inversion_.resize(size->width, size->height);
  // The view learns its size before the pictures are updated, since they depend on its layout.
  if (view_) view_->resize(size->width, size->height);
  updatePictures();
}

// Before the window has its size a page would be drawn in a wrong one.
void PageArea::updatePictures() {
  if (pictures_ && canvas_->allocation.width > 1) pictures_->update();
}

void PageArea::laidOut() {
  updateScrollbars();
  gtk_widget_queue_draw(canvas_);
  notes_.place();
  updatePictures();
  interfaceChanged();
}

// Copies the view's size and position into the bars. Setting an adjustment emits "value-changed",
// and isAdjusting_ keeps scrollbarMoved() from sending that back to the view as a scroll.
void PageArea::updateScrollbars() {
  isAdjusting_ = true;
  const double width = view_ ? view_->width() : 1;
  const double height = view_ ? view_->height() : 1;
  // The sheet is never smaller than the view, so the range cannot turn negative: a layout 600 wide
  // in a view 800 wide gives an upper bound of 800 and a page size of 800, which leaves nothing to
  // scroll.
  const double sheetWidth = view_ ? std::max(view_->layout().width(), view_->width()) : 1;
  const double sheetHeight = view_ ? std::max(view_->layout().height(), view_->height()) : 1;
  gtk_adjustment_configure(horizontal_, view_ ? view_->scrollX() : 0, 0, sheetWidth, 40, width * 0.9, width);
  gtk_adjustment_configure(vertical_, view_ ? view_->scrollY() : 0, 0, sheetHeight, 40, height * 0.9, height);
  GtkRequisition bar;
  gtk_widget_size_request(horizontalBar_, &bar);
  // Whether the bar is needed is judged as if it were hidden. With a visible bar of 15 pixels and
  // a view 600 high, the question is put for 615. Asked for 600, the answer could change with the
  // bar itself, and the bar would flicker on and off.
  const int hidden = gtk_widget_get_visible(horizontalBar_) ? bar.height : 0;
  gtk_widget_set_visible(horizontalBar_, view_ && view_->isTooWideAt(view_->height() + hidden));
  isAdjusting_ = false;
}

void PageArea::scrollbarMoved() {
  if (isAdjusting_ || !view_) return;
  view_->scrollTo(int(gtk_adjustment_get_value(horizontal_)), int(gtk_adjustment_get_value(vertical_)));
}

void PageArea::scrolled(int dx, int dy) {
  stopScroll();  // a drag, a search or a link has moved the pages meanwhile
  if (dx || dy) pointerLeftComments();
  inversion_.move(dx, dy);
  isAdjusting_ = true;
  gtk_adjustment_set_value(horizontal_, view_->scrollX());
  gtk_adjustment_set_value(vertical_, view_->scrollY());
  isAdjusting_ = false;
  gtk_widget_queue_draw(canvas_);
  notes_.place();
  updatePictures();
}

// Moves the goal, not the pages. Calls during a running scroll add up: three of 40 pixels set a
// goal 120 further on. Only the first one starts from the present position.
void PageArea::scrollSmoothly(int dx, int dy) {
  if (!view_) return;
  if (!scrollTimer_) {
    goalX_ = view_->scrollX();
    goalY_ = view_->scrollY();
    scrollTimer_ = g_timeout_add(
        kFrameTime, [](gpointer area) -> gboolean { return static_cast<PageArea*>(area)->stepScroll(); }, this);
  }
  // Kept within the range of the view, so that the scroll does not chase a place it cannot reach.
  goalX_ = std::clamp<double>(goalX_ + dx, 0, view_->largestScrollX());
  goalY_ = std::clamp<double>(goalY_ + dy, 0, view_->largestScrollY());
}

// Each frame goes a third of the way that is left.
bool PageArea::stepScroll() {
  // From 0 to 90 the first stops are 30, 50 and 63. The last 3 pixels are taken in one go, because
  // a third of 2 would be cut to 0 and the scroll would stop short of its goal.
  const auto next = [](int from, double to) {
    const double way = to - from;
    return from + int(std::abs(way) <= 3 ? way : way / 3);
  };
  // Remembered because scrollTo() may lead to another view being shown before it returns.
  const PageView* const view = view_;
  const int x = view->scrollX();
  const int y = view->scrollY();
  const guint timer = std::exchange(scrollTimer_, 0);  // this step does not stop itself
  view_->scrollTo(next(x, goalX_), next(y, goalY_));
  // The order matters: `view` is only followed once it is known to be still shown. The timer also
  // ends when a new scroll has started meanwhile, or when the position did not change, which is
  // how it stops at the goal.
  const bool goesOn = view_ == view && !scrollTimer_ && (view->scrollX() != x || view->scrollY() != y);
  if (goesOn) scrollTimer_ = timer;
  return goesOn;
}

void PageArea::stopScroll() {
  if (scrollTimer_) g_source_remove(std::exchange(scrollTimer_, 0));
}

void PageArea::invalidate(const HVRect& rectangle) {
  const GdkRectangle area = gdkRectangle(rectangle);
  // TRUE takes child windows lying in the area along.
  if (window() && area.width > 0 && area.height > 0) gdk_window_invalidate_rect(window(), &area, TRUE);
}

// Needs a shown view, as pictures_ exists only while there is one; the same goes for the next two
// methods.
void PageArea::pageChanged(int page) {
  notes_.annotationsChanged(page);
  pictures_->annotationsChanged(page);
  updatePicturesSoon();
}

void PageArea::contentsChanged(int page) {
  notes_.annotationsChanged(page);
  pictures_->contentsChanged(page);
  updatePicturesSoon();
}

void PageArea::forgetPictures() {
  pictures_->forget();
  gtk_widget_queue_draw(canvas_);
  updatePicturesSoon();
}

// Many changes in one call-back are drawn once, right after it. Those of long work wait for its end: a page with
// thousands of comments would be read anew between all its steps.
void PageArea::updatePicturesSoon() {
  constexpr guint kWhileAtWork = 200;  // milliseconds
  // An update that is already waiting will cover this change too.
  if (pictureUpdate_) return;
  const auto update = [](gpointer data) -> gboolean {
    auto* area = static_cast<PageArea*>(data);
    // Cleared before the work, so that updatePicturesSoon() below can set up a new source; this
    // one ends by its return value.
    area->pictureUpdate_ = 0;
    shielded([area] {
      const bool waits = HavrViewUserInterface::isAtWork(area->view_->shownDocument());
      // While work goes on the notes are left alone, but the pictures are still updated, and
      // another round is planned.
      if (!waits) area->notes_.update();
      area->updatePictures();
      if (waits) area->updatePicturesSoon();
    });
    return G_SOURCE_REMOVE;
  };
  // Default priority puts the idle call ahead of GTK's own redrawing, which runs at a lower one.
  pictureUpdate_ = HavrViewUserInterface::isAtWork(view_->shownDocument())
                       ? g_timeout_add(kWhileAtWork, update, this)
                       : g_idle_add_full(G_PRIORITY_DEFAULT, update, this, nullptr);
}

void PageArea::describeSelection() {
  if (view_) viewer::describeSelection(*view_, gtk_widget_get_accessible(canvas_));
}

gboolean PageArea::coverChanged(GdkEventVisibility* event) {
  isCovered_ = event->state != GDK_VISIBILITY_UNOBSCURED;
  return FALSE;
}

// Something that lies over the pages, such as a menu, may go away while they are held. Then the display fills the place
// itself, from a picture of how the pages are now.
void PageArea::hold() {
  if (!window()) return;
  // The count rises with every call, but a picture is taken only by the outermost hold, and only
  // when something covers the window. Later holds would find updates already frozen.
  if (GdkPixmap* const now = holds_++ == 0 && isCovered_ ? gtk_widget_get_snapshot(canvas_, nullptr) : nullptr) {
    gdk_window_set_back_pixmap(window(), now, FALSE);
    gdk_window_clear(window());
    g_object_unref(now);
  }
  gdk_window_freeze_updates(window());
}
void PageArea::resume() {
  if (!window() || holds_ == 0) return;
  // Only the last resume() brings back the normal background in place of the picture. The thaw
  // below runs every time, since each hold() froze once.
  if (--holds_ == 0) gtk_style_set_background(gtk_widget_get_style(canvas_), window(), gtk_widget_get_state(canvas_));
  gdk_window_thaw_updates(window());
}

void PageArea::drawNow() {
  // The pictures are finished first, so that the immediate repaint has them to show.
  if (pictures_) pictures_->finish();
  if (window()) gdk_window_process_updates(window(), TRUE);
}

void PageArea::invert(const HVRect& bounds, const Inversion::Shape& shape) {
  inversion_.toggle(shape);
  if (!inversion_.isPainting()) invalidate(bounds);
}

void PageArea::forEach(const std::function<void(PageArea&)>& visit) {
  // Walks a copy, so that an area created during a visit does not upset the loop; it is not
  // visited either.
  for (PageArea* area : std::vector(areas())) visit(*area);
}

PageArea* PageArea::of(HVPageView view) {
  for (PageArea* area : areas())
    if (area->view_ && area->view_->handle() == view) return area;
  return nullptr;
}

bool PageArea::isPageWindow(GdkWindow* window) {
  return std::ranges::any_of(areas(), [&](PageArea* area) { return area->window() == window; });
}

void PageArea::takeInPictures() {
  for (PageArea* area : areas())
    if (area->pictures_) area->pictures_->takeIn();
}

}  // namespace viewer
