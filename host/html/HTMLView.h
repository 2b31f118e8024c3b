// The view that shows an HTML page. The page is laid out in a process of its own, anew for every size; meanwhile the
// last layout stays. One that cannot be laid out shows as plain text. Tab walks through the links.
#pragma once

#include "host/core/SeparateProcess.h"
#include "host/html/PageLayout.h"
#include "host/widgets/Views.h"

namespace viewer::html {

class HTMLView : public Widget, public OwnViewClass {
 public:
  void load(PageSource source);
  std::function<void(const std::string& url)> whenLinkIsFollowed;  // may destroy the view

  const LaidOutPage& page() const { return page_; }
  Area shownArea() const;  // of the page, once the view is on the screen
  bool isLayingOut() const { return process_ != nullptr; }
  std::string text() const override { return page_.text(); }

  const char* viewType() const override { return "HVHTMLView"; }
  bool takesFocus() const override { return true; }
  GtkWidget* focusTarget() override { return canvas_; }

 protected:
  GtkWidget* build() override;
  void dispose() override { stopLayout(); }
  Widths measureWidths() override { return {scaled(60), scaled(300)}; }
  int measureHeight(int) override { return scaled(80); }

 private:
  Viewport viewport() const;
  void startLayout();
  void stopLayout();
  bool layoutHasNews();
  void showPage(LaidOutPage page);
  void updateScrollBars();

  int linkAt(double x, double y) const;  // an index into the page's links; -1 for none
  std::string urlOf(int link) const { return std::string(page_[page_.links[size_t(link)].url]); }
  void follow(int link);
  void moveBy(GtkAdjustment* adjustment, double distance);

  void resized(GtkAllocation*);
  void scrolled() { gtk_widget_queue_draw(canvas_); }
  gboolean draw(GdkEventExpose* event);
  gboolean pointerMoved(GdkEventMotion* event);
  gboolean buttonPressed(GdkEventButton* event);
  gboolean buttonReleased(GdkEventButton* event);
  gboolean wheelTurned(GdkEventScroll* event);
  gboolean keyPressed(GdkEventKey* event);
  gboolean focusMoves(GtkDirectionType direction);

  PageSource source_;
  bool isPlainText_ = false, isNewPage_ = false, isNews_ = false;
  std::optional<Viewport> laidOutFor_;  // also while that layout is under way
  std::unique_ptr<SeparateProcess> process_;
  guint watch_ = 0;
  LaidOutPage page_;
  std::optional<Typesetter> typesetter_;

  GtkWidget *canvas_ = nullptr, *downBar_ = nullptr, *acrossBar_ = nullptr;
  GtkAdjustment *down_ = nullptr, *across_ = nullptr;
  std::string pressedUrl_;
  int focusedLink_ = -1;
  bool showsHand_ = false;
};

}  // namespace viewer::html
