// The area that shows the pages of one document: what part of them, how large, and where a point
// of a page lies in it. Behind the handle HVPageView.
//
// It works without a window (with a sheet of paper's size then); PageArea puts it on the screen.
#pragma once

#include <cairo.h>

#include <map>
#include <optional>
#include <utility>

#include "host/api/HostTypes.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/pages/Pages.h"
#include "host/view/comments/PageComments.h"
#include "host/view/page/PageLayout.h"

namespace viewer {

// The functions that a page view needs of the widget that shows it.
class PageScreen {
 public:
  virtual ~PageScreen() = default;
  virtual void scrolled(int dx, int dy) = 0;  // the contents moved by so much
  virtual void laidOut() = 0;                 // sizes changed
  virtual void invalidate(const HVRect& rectangle) = 0;
  virtual void pageChanged(int page) = 0;      // its annotations; -1: of every page
  virtual void contentsChanged(int page) = 0;  // all of it; -1: every page
  virtual void forgetPictures() = 0;           // not even until the new ones are there are they shown
  virtual void drawNow() = 0;
  virtual void hold() = 0;  // until resume(), the screen stays as it is
  virtual void resume() = 0;
};

struct DevicePoint {
  int x, y;
};

enum class ZoomFit { kNone, kWidth, kPage };

class PageView : public PageObserver {
 public:
  static constexpr double kSmallestZoom = 0.01;  // posters of many metres fit the window
  static constexpr double kLargestZoom = 16;

  PageView(HVDoc shownDocument, PDDoc document);
  ~PageView() override;

  HVPageView handle() const { return {serial_, serial_}; }
  HVDoc shownDocument() const { return shownDocument_; }
  PDDoc document() const { return document_; }
  const PageLayout& layout() const { return layout_; }

  void setScreen(PageScreen* screen) { screen_ = screen; }
  PageScreen* screen() const { return screen_; }

  // --- How much is shown ---
  int width() const { return width_; }
  int height() const { return height_; }
  void resize(int width, int height);

  double zoom() const { return zoom_; }  // 1 is the size on paper
  ZoomFit fit() const { return fit_; }
  // The device point stays where it is; without one, the middle of the view.
  void setZoom(double zoom, std::optional<DevicePoint> anchor = {});
  void setFit(ZoomFit fit);
  void zoomBySteps(int steps, std::optional<DevicePoint> anchor = {});

  // --- What is shown ---
  int scrollX() const { return scrollX_; }
  int scrollY() const { return scrollY_; }
  int largestScrollX() const { return std::max(0, layout_.width() - width_); }
  int largestScrollY() const { return std::max(0, layout_.height() - height_); }
  // True when a page would be too wide for a view of that height. A bar that takes room from the view must not ask how
  // things are with it: pages that fit the height would then need it only while it is hidden.
  bool isTooWideAt(int height) const;
  void scrollTo(int x, int y);
  void goToPage(int page);
  void showRect(int page, const HVRect& rectangle);
  void followCaret(const HVRect& caret);  // no farther than it takes, for whoever reads along

  int currentPage() const { return conversionPage_ >= 0 ? conversionPage_ : currentPage_; }
  int firstShownPage() const;
  int lastShownPage() const;
  // Until the old page is put back, conversions are for this page. Answers the one before.
  int setConversionPage(int page);
  int exchangeConversionPage(int page) { return std::exchange(conversionPage_, page); }  // -1 stands for none

  // The reference is valid until pages come or go, or the view closes; null without pages.
  PDPage currentPageReference();

  // --- Where things are: device space has its origin at the top left of the view ---
  HVRect pageRect(int page) const;
  cairo_matrix_t toDevice(int page) const;
  // The matrix is for an annotation with that rectangle: "no zoom" keeps its size, "no rotate" keeps it upright, both
  // hold its top left corner.
  cairo_matrix_t toDevice(int page, uint32_t annotationFlags, const HSFixedRect& rect) const;
  double scaleFor(uint32_t annotationFlags) const;  // pixels for one of its points
  // Answers the page under the point; between pages the nearest.
  int pageAt(int x, int y) const;

  void invalidate(const HVRect& rectangle);
  void invalidateAll() { invalidate({0, 0, width_, height_}); }

  PageComments& comments() { return comments_; }
  void commentsChanged(int page);  // -1: of all pages. Their handlers are asked again, and they are drawn anew

  PDColorValue drawingColor = {kColorGray, {0, 0, 0, 0}};
  PDAnnot focusAnnotation{};  // the one that the keyboard goes to

  void annotationChanged(Document& document, int32_t page, PDAnnot annotation) override;
  void pageContentsChanged(Document& document, int32_t page) override;
  void pagesChanged(Document& document) override;

 private:
  void readShapes();
  void releaseReferences();
  double fittingZoom() const;
  void layOut();
  void keepScrollInside();
  void moveTo(int x, int y);
  void setCurrentPage(int page);
  void updateCurrentPage();
  void tellShownPages();

  const uint32_t serial_;
  const HVDoc shownDocument_;
  const PDDoc document_;
  PageLayout layout_;
  PageComments comments_{*this};
  PageScreen* screen_ = nullptr;
  int width_ = 816;
  int height_ = 1056;
  double zoom_ = 1;
  ZoomFit fit_ = ZoomFit::kNone;
  int scrollX_ = 0;
  int scrollY_ = 0;
  int currentPage_ = -1;
  int conversionPage_ = -1;
  std::map<int, PDPage> references_;
  int toldFirst_ = -1;
  int toldLast_ = -1;
};

PageShape shapeOf(const QPDFObjectHandle& page);

// Answers the pixels for a point at 100 percent; from the screen, once there is one.
double screenScale();

PageView* findPageView(HVPageView handle);  // null for a stale one
PageView& pageViewOf(HVPageView handle);    // raises

}  // namespace viewer
