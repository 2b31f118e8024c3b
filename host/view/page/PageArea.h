// The widget that shows a page view: draws the pages, scrolls them, and hands mouse and keys to
// PageInput.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <memory>

#include "host/view/notes/OpenNotes.h"
#include "host/view/page/Inversion.h"
#include "host/view/page/PagePictures.h"
#include "host/view/page/PageView.h"

namespace viewer {

class PageInput;
class PageTyping;

class PageArea : public PageScreen {
 public:
  PageArea();
  ~PageArea() override;
  PageArea(const PageArea&) = delete;
  PageArea& operator=(const PageArea&) = delete;

  GtkWidget* widget() const { return frame_; }
  GdkWindow* window() const { return gtk_widget_get_window(canvas_); }  // null before it is shown
  void show(PageView* view);                                            // null: nothing
  PageView* view() const { return view_; }
  void takeFocus() { gtk_widget_grab_focus(canvas_); }
  bool hasFocus() const { return gtk_widget_is_focus(canvas_); }
  void describeSelection();  // for screen readers
  OpenNotes& notes() { return notes_; }
  PageTyping& typing() { return *typing_; }

  // Holds what floats over the pages, in their coordinates. Its children are destroyed when other pages are shown.
  GtkFixed* overlay() const { return GTK_FIXED(overlay_); }
  GtkWidget* canvas() const { return canvas_; }
  void paintPages(cairo_t* cairo);

  // Scrolls as the wheel and the keys do.
  void scrollSmoothly(int dx, int dy);
  bool isScrolling() const { return scrollTimer_; }

  void scrolled(int dx, int dy) override;
  void laidOut() override;
  void invalidate(const HVRect& rectangle) override;
  void pageChanged(int page) override;
  void contentsChanged(int page) override;
  void forgetPictures() override;
  void drawNow() override;
  void hold() override;
  void resume() override;

  void invert(const HVRect& bounds, const Inversion::Shape& shape);

  static void forEach(const std::function<void(PageArea&)>& visit);
  static PageArea* of(HVPageView view);  // null when it is on no screen
  static bool isPageWindow(GdkWindow* window);
  // Shows the pages that were finished since; for loops that the main loop does not reach.
  static void takeInPictures();

 private:
  gboolean paint(GdkEventExpose* event);
  gboolean coverChanged(GdkEventVisibility* event);
  void paintPage(cairo_t* cairo, int page);
  void realized();
  gboolean focusChanged(GdkEventFocus* event);
  gboolean pressed(GdkEventButton* event);
  void askForRoom(GtkRequisition* room);
  void resized(GtkAllocation* size);
  void updateScrollbars();
  void scrollbarMoved();
  bool stepScroll();
  void stopScroll();
  void updatePictures();
  void updatePicturesSoon();

  GtkWidget* frame_;
  GtkWidget* canvas_;
  GtkWidget* overlay_ = gtk_fixed_new();
  GtkAdjustment* horizontal_;
  GtkAdjustment* vertical_;
  GtkWidget* horizontalBar_;
  std::unique_ptr<PageTyping> typing_;
  std::unique_ptr<PageInput> input_;
  PageView* view_ = nullptr;
  std::unique_ptr<PagePictures> pictures_;
  Inversion inversion_;
  OpenNotes notes_;
  int holds_ = 0;
  bool isCovered_ = false;  // by another window, if only in part
  bool showsKeyboard_ = false;
  bool isAdjusting_ = false;  // the scroll bars follow the view, not the other way round
  double goalX_ = 0, goalY_ = 0;
  guint scrollTimer_ = 0;
  guint pictureUpdate_ = 0;
};

}  // namespace viewer
