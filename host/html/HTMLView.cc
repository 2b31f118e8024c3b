/*
 * Shows a laid out page in a drawing area with two scroll bars, and turns mouse and keyboard input
 * into scrolling and followed links. load() keeps the source, and startLayout() has a separate
 * process lay it out for the present viewport. When the pipe of that process stirs, the main loop
 * calls layoutHasNews(), and showPage() puts the result in place of page_. A new size takes the
 * same way, through resized(). Drawing works from page_ and the two adjustments, so the old page
 * stays to be seen until then. A source loaded before the widgets exist waits for their first
 * size.
 */
#include "host/html/HTMLView.h"

#include <gdk/gdkkeysyms.h>
#include <glib-unix.h>

#include <algorithm>

#include "host/html/PagePainting.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Theme.h"
#include "host/widgets/Typing.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer::html {
namespace {

// Seconds of processor time, not of the clock: beginLayoutProcess() sets a timer that counts what
// the process uses.
constexpr int kSecondsOfLayout = 3;
constexpr size_t kLongestPlainText = 200'000, kLongestDescription = 20'000;

std::string firstLineOf(const LaidOutPage& page) {
  const std::string text = page.text();
  return text.substr(0, text.find('\n'));
}

// Keeps the reader's place as far as the new range allows: at 800 in a page of 1000 with 400
// shown, the value becomes 600. The upper end is at least `shown`, so moveBy() gets a last
// position that is not below 0.
void setRange(GtkAdjustment* adjustment, int whole, int shown) {
  const double value = std::clamp<double>(gtk_adjustment_get_value(adjustment), 0, std::max(whole - shown, 0));
  gtk_adjustment_configure(adjustment, value, 0, std::max(whole, shown), 2 * lineHeight(), shown * 0.9, shown);
}

// The keys are in lower case because the layout looks system colors up by their lowered names.
std::map<std::string, std::string> colorsOfTheme() {
  const auto named = [](const GdkColor& color) {
    char text[8];
    // GdkColor has 16 bits for each part, and the shift keeps the upper 8: 0xFFFF becomes ff. With
    // the "#" and the final zero that fills the 8 bytes of `text`.
    std::snprintf(text, sizeof text, "#%02x%02x%02x", color.red >> 8, color.green >> 8, color.blue >> 8);
    return std::string(text);
  };
  const GdkColor paper = resolved(ThemeColor::Base), ink = resolved(ThemeColor::Text);
  return {{"canvas", named(paper)},
          {"canvastext", named(ink)},
          {"graytext", named(blended(ink, paper, 0.35))},
          {"linktext", named(resolved(ThemeColor::Link))},
          {"buttonface", named(resolved(ThemeColor::Stripe))},
          {"buttontext", named(ink)},
          {"buttonborder", named(blended(paper, ink, 0.22))},
          {"activetext", named(resolved(ThemeColor::Warning))}};
}

}  // namespace

GtkWidget* HTMLView::build() {
  canvas_ = gtk_drawing_area_new();
  gtk_widget_set_can_focus(canvas_, TRUE);
  gtk_widget_add_events(canvas_, GDK_POINTER_MOTION_MASK | GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK |
                                     GDK_SCROLL_MASK | GDK_KEY_PRESS_MASK);
  atk_object_set_role(gtk_widget_get_accessible(canvas_), ATK_ROLE_HTML_CONTAINER);
  downBar_ = gtk_vscrollbar_new(nullptr);
  acrossBar_ = gtk_hscrollbar_new(nullptr);
  // The adjustments belong to the scroll bars; the view borrows them.
  down_ = gtk_range_get_adjustment(GTK_RANGE(downBar_));
  across_ = gtk_range_get_adjustment(GTK_RANGE(acrossBar_));

  GtkWidget* table = gtk_table_new(2, 2, FALSE);
  const auto grows = GtkAttachOptions(GTK_EXPAND | GTK_SHRINK | GTK_FILL);
  gtk_table_attach(GTK_TABLE(table), canvas_, 0, 1, 0, 1, grows, grows, 0, 0);
  gtk_table_attach(GTK_TABLE(table), downBar_, 1, 2, 0, 1, GTK_FILL, grows, 0, 0);
  gtk_table_attach(GTK_TABLE(table), acrossBar_, 0, 1, 1, 2, grows, GTK_FILL, 0, 0);
  // The bars are not shown here: updateScrollBars() decides about them once there is a page.
  gtk_widget_show(canvas_);

  listen<&HTMLView::resized>(table, "size-allocate", true);
  listen<&HTMLView::scrolled>(down_, "value-changed");
  listen<&HTMLView::scrolled>(across_, "value-changed");
  listen<&HTMLView::draw>(canvas_, "expose-event");
  listen<&HTMLView::pointerMoved>(canvas_, "motion-notify-event");
  listen<&HTMLView::buttonPressed>(canvas_, "button-press-event");
  listen<&HTMLView::buttonReleased>(canvas_, "button-release-event");
  listen<&HTMLView::wheelTurned>(canvas_, "scroll-event");
  listen<&HTMLView::keyPressed>(canvas_, "key-press-event");
  listen<&HTMLView::focusMoves>(canvas_, "focus");
  return table;
}

// --- Layout ------------------------------------------------------------------------------------------

void HTMLView::load(PageSource source) {
  // A running layout is of the old source, and startLayout() would return at once while it is
  // there.
  stopLayout();
  source_ = std::move(source);
  isPlainText_ = false;
  isNewPage_ = true;
  // Noted now, because the layout ends later, when the input that asked for this page is long
  // over.
  isNews_ = !lastInput().isBeingHandled;
  // Without this, a new page in a view of unchanged size would look as if it were laid out
  // already.
  laidOutFor_.reset();
  startLayout();
}

// Gives the room of the whole view, with the width of a scroll bar beside it, so that layOut() can
// take the bar off when the page turns out too high. The bar may be hidden, so it is asked for the
// width it wants and not for the one it has.
Viewport HTMLView::viewport() const {
  GtkRequisition bar;
  gtk_widget_size_request(downBar_, &bar);
  const GtkAllocation room = gtkIfMade()->allocation;
  const PangoFontDescription* font = gtk_widget_get_style(canvas_)->font_desc;
  // In Pango's units, 1024 to a point, or to a pixel when the size is absolute. A font of 10
  // points at 96 dots per inch gives 10 * 96 / 72 = 13.3, thus 13 pixels.
  const int size = pango_font_description_get_size(font);
  const double resolution = std::max(screenResolution(), 96.0);
  return {Medium::screen,
          room.width,
          room.height,
          bar.width,
          pango_font_description_get_family(font),
          PANGO_PIXELS(pango_font_description_get_size_is_absolute(font) ? size : int(size * resolution / 72)),
          int(resolution),
          colorsOfTheme()};
}

void HTMLView::resized(GtkAllocation*) {
  // The old page gets its new ranges at once, so that it can be scrolled while the new layout is
  // under way.
  setRange(down_, page_.height, canvas_->allocation.height);
  setRange(across_, page_.width, canvas_->allocation.width);
  startLayout();
}

// While one layout is under way, the next waits for its end.
void HTMLView::startLayout() {
  // An empty source is laid out if it was just loaded, for it has to replace the old page; before
  // the first load() there is nothing to do.
  if (process_ || !gtkIfMade() || (source_.markup.empty() && !isNewPage_)) return;
  const Viewport room = viewport();
  // GTK gives a widget a width of 1 until it has its real place.
  if (room.width <= 1 || laidOutFor_ == room) return;
  // Set before the process ends, so that the call at the end of layoutHasNews() can tell whether
  // the size has changed meanwhile.
  laidOutFor_ = room;
  prepareForLayoutProcess();
  process_ = std::make_unique<SeparateProcess>([&](SeparateProcess::Answer answer) {
    // Runs in the layout process. The limits are set while the arguments are worked out, thus
    // before layOut() begins, and the page travels back as bytes.
    answer(layOut(source_, room, beginLayoutProcess(kSecondsOfLayout)).toBytes());
  });
  if (process_->pipe() < 0) return stopLayout();
  // G_IO_HUP is watched too, so that a process that ends without a word is noticed. The watch
  // holds a bare pointer to the view, which is why dispose() has to call stopLayout().
  watch_ = g_unix_fd_add(
      process_->pipe(), GIOCondition(G_IO_IN | G_IO_HUP),
      [](gint, GIOCondition, gpointer view) -> gboolean { return static_cast<HTMLView*>(view)->layoutHasNews(); },
      this);
}

void HTMLView::stopLayout() {
  // The watch goes first, as it looks at the pipe of the process. It is set to 0, so a second call
  // does nothing.
  if (watch_) g_source_remove(std::exchange(watch_, 0));
  process_.reset();
}

// Shows the layout once its process has ended. Answers false when there is nothing more to wait for.
bool HTMLView::layoutHasNews() {
  if (!process_->isOver(false)) return true;
  // Has to be read before stopLayout() destroys the process that holds the answer.
  std::optional<LaidOutPage> page = LaidOutPage::fromBytes(process_->answer());
  stopLayout();
  // The first failure finds isPlainText_ false, sets it, and leads to another try with plain text.
  // If that fails as well, the flag is already true and an empty page is shown, which ends the
  // tries. A good page leaves the flag alone.
  if (page || std::exchange(isPlainText_, true)) {
    showPage(std::move(page).value_or(LaidOutPage()));
  } else {
    source_ = source_.asPlainText(kLongestPlainText);
    laidOutFor_.reset();
  }
  // Starts the try with plain text, or a layout for a size that came meanwhile; if neither is due,
  // it returns at once. The watch it may set is a new one, which the FALSE below does not end.
  startLayout();
  return false;
}

// A page that comes while nobody clicks or types, and begins with the same line, is the old one with news in it:
// whoever reads it stays at their place.
void HTMLView::showPage(LaidOutPage page) {
  // Copied out before page_ is replaced, since the index means nothing in the new page. The focus
  // then goes to the first area with the same address, or is lost.
  const std::string focusedUrl = focusedLink_ < 0 ? "" : urlOf(focusedLink_);
  const LaidOutPage before = std::exchange(page_, std::move(page));
  const auto isFocused = [&](const LaidOutPage::LinkArea& link) { return page_[link.url] == focusedUrl; };
  const auto focused = focusedUrl.empty() ? page_.links.end() : std::ranges::find_if(page_.links, isFocused);
  focusedLink_ = focused == page_.links.end() ? -1 : int(focused - page_.links.begin());
  // From here on linkAt() finds links again. A mere change of size is no new page and keeps the
  // place, too.
  if (std::exchange(isNewPage_, false) && !(isNews_ && firstLineOf(before) == firstLineOf(page_))) {
    gtk_adjustment_set_value(down_, 0);
    gtk_adjustment_set_value(across_, 0);
  }
  updateScrollBars();
  atk_object_set_description(gtk_widget_get_accessible(canvas_), abridged(text(), kLongestDescription).c_str());
  gtk_widget_queue_draw(canvas_);
}

// The upright bar is settled first because it takes width from the page. In a room of 800 with a
// bar of 16, a page 790 wide fits if it is low, but needs the bar below if it is high, as 790 >
// 784. The canvas gets its new size later, and resized() then sets the ranges again.
void HTMLView::updateScrollBars() {
  const Viewport room = viewport();
  const bool isTooHigh = page_.height > room.height;
  gtk_widget_set_visible(downBar_, isTooHigh);
  gtk_widget_set_visible(acrossBar_, page_.width > room.width - (isTooHigh ? room.scrollBarWidth : 0));
  setRange(down_, page_.height, canvas_->allocation.height);
  setRange(across_, page_.width, canvas_->allocation.width);
}

// --- Drawing -----------------------------------------------------------------------------------------

Area HTMLView::shownArea() const {
  const int left = int(gtk_adjustment_get_value(across_)), top = int(gtk_adjustment_get_value(down_));
  return {left, top, left + canvas_->allocation.width, top + canvas_->allocation.height};
}

gboolean HTMLView::draw(GdkEventExpose* event) {
  if (!typesetter_) typesetter_.emplace(Medium::screen, pango_cairo_font_map_get_default());
  paintWidget(canvas_, event, [this](cairo_t* cairo, int, int) {
    const Area shown = shownArea();
    setColor(cairo, page_.background);
    cairo_paint(cairo);
    // From here on coordinates are those of the page.
    cairo_translate(cairo, -shown.left, -shown.top);
    for (const LaidOutPage::Mark& mark : page_.marks) paintMark(cairo, *typesetter_, page_, mark, shown);
    if (focusedLink_ < 0 || !gtk_widget_has_focus(canvas_)) return;
    const Area link = page_.links[focusedLink_].area.cutTo(shown);
    const double dot = 1;
    setColor(cairo, 0x000000FF);
    cairo_set_dash(cairo, &dot, 1, 0.5);
    cairo_set_line_width(cairo, 1);
    // Half a pixel inwards puts the line on the middle of pixels: an area from 10 to 20 is framed
    // from 10.5 to 19.5 and stays inside itself.
    cairo_rectangle(cairo, link.left + 0.5, link.top + 0.5, link.width() - 1, link.height() - 1);
    if (!link.isEmpty()) cairo_stroke(cairo);
  });
  return TRUE;
}

// --- Mouse and keyboard ------------------------------------------------------------------------------

// While a new page is on its way the old one is still to be seen, but whoever judges links expects the new one.
int HTMLView::linkAt(double x, double y) const {
  if (isNewPage_) return -1;
  const Area shown = shownArea();
  // Backwards, so that where areas overlap the one added last wins.
  for (int index = int(page_.links.size()) - 1; index >= 0; index--)
    if (page_.links[index].area.contains(shown.left + int(x), shown.top + int(y))) return index;
  return -1;
}

void HTMLView::follow(int link) {
  const std::string url = urlOf(link);
  // Address and callback are copies, because the callback may destroy the view. Callers must not
  // touch a member after this.
  if (const auto tell = whenLinkIsFollowed) tell(url);
}

void HTMLView::moveBy(GtkAdjustment* adjustment, double distance) {
  const double last = gtk_adjustment_get_upper(adjustment) - gtk_adjustment_get_page_size(adjustment);
  gtk_adjustment_set_value(adjustment, std::clamp(gtk_adjustment_get_value(adjustment) + distance, 0.0, last));
}

gboolean HTMLView::pointerMoved(GdkEventMotion* event) {
  const bool isOverLink = linkAt(event->x, event->y) >= 0;
  // The cursor is changed just when the pointer enters or leaves a link, not at each motion.
  if (std::exchange(showsHand_, isOverLink) == isOverLink) return TRUE;
  GdkCursor* hand = isOverLink ? gdk_cursor_new(GDK_HAND2) : nullptr;
  gdk_window_set_cursor(gtk_widget_get_window(canvas_), hand);
  if (hand) gdk_cursor_unref(hand);
  return TRUE;
}

// The second click of a double click follows nothing.
gboolean HTMLView::buttonPressed(GdkEventButton* event) {
  gtk_widget_grab_focus(canvas_);
  // GTK reports the second click first as a plain press and then as GDK_2BUTTON_PRESS, which
  // empties pressedUrl_ again before the button is released.
  const int link = event->button == 1 && event->type == GDK_BUTTON_PRESS ? linkAt(event->x, event->y) : -1;
  // The address is kept and not the index, for another page may come before the button is
  // released.
  pressedUrl_ = link < 0 ? "" : urlOf(link);
  return TRUE;
}

gboolean HTMLView::buttonReleased(GdkEventButton* event) {
  const std::string pressed = std::exchange(pressedUrl_, {});
  const int link = linkAt(event->x, event->y);
  if (link >= 0 && !pressed.empty() && urlOf(link) == pressed) follow(link);
  return TRUE;
}

gboolean HTMLView::wheelTurned(GdkEventScroll* event) {
  const bool isAcross =
      event->direction == GDK_SCROLL_LEFT || event->direction == GDK_SCROLL_RIGHT || event->state & GDK_SHIFT_MASK;
  const bool isBack = event->direction == GDK_SCROLL_UP || event->direction == GDK_SCROLL_LEFT;
  moveBy(isAcross ? across_ : down_, (isBack ? -3 : 3) * lineHeight());
  return TRUE;
}

gboolean HTMLView::keyPressed(GdkEventKey* event) {
  if (focusedLink_ >= 0 && !isNewPage_ && (event->keyval == GDK_KEY_Return || event->keyval == GDK_KEY_KP_Enter)) {
    follow(focusedLink_);
    return TRUE;
  }
  // setRange() has set these: two lines for an arrow key, nine tenths of the view for a page key.
  // Home and End ask for the height of the whole page and rely on moveBy() to stop at the ends.
  const double line = gtk_adjustment_get_step_increment(down_), screen = gtk_adjustment_get_page_increment(down_);
  const struct {
    guint key;
    GtkAdjustment* adjustment;
    double distance;
  } moves[] = {{GDK_KEY_Up, down_, -line},
               {GDK_KEY_Down, down_, line},
               {GDK_KEY_Left, across_, -line},
               {GDK_KEY_Right, across_, line},
               {GDK_KEY_Page_Up, down_, -screen},
               {GDK_KEY_Page_Down, down_, screen},
               {GDK_KEY_Home, down_, -1.0 * page_.height},
               {GDK_KEY_End, down_, 1.0 * page_.height}};
  for (const auto& move : moves)
    if (move.key == event->keyval) {
      moveBy(move.adjustment, move.distance);
      return TRUE;
    }
  return FALSE;
}

// First the page itself has the keyboard, then each link, then the next view.
gboolean HTMLView::focusMoves(GtkDirectionType direction) {
  gtk_widget_queue_draw(canvas_);
  if (!gtk_widget_has_focus(canvas_)) {
    // FALSE lets GTK give the canvas the focus, with no link chosen yet.
    focusedLink_ = -1;
    return FALSE;
  }
  const int step = direction == GTK_DIR_TAB_BACKWARD ? -1 : 1, count = int(page_.links.size()), before = focusedLink_;
  const auto isLink = [&] { return focusedLink_ >= 0 && focusedLink_ < count; };
  // A link broken over lines has several areas with the same `begin`, and Tab should stop at it
  // once. With areas of the links A, A, B, a step from the first A goes to B. Backwards from no
  // link leads to -2, which is no link either, so the focus leaves.
  do focusedLink_ += step;
  while (isLink() && before >= 0 && page_.links[focusedLink_].url.begin == page_.links[before].url.begin);
  if (!isLink()) {
    focusedLink_ = -1;
    return FALSE;
  }
  const Area& area = page_.links[focusedLink_].area;
  gtk_adjustment_clamp_page(down_, area.top, area.bottom);
  return TRUE;
}

}  // namespace viewer::html
