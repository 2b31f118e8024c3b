/*
 * Checks that positions on a page and positions on the screen agree, by way of conversions there
 * and back, drawn pixels, zooming and scrolling. The fixture opens a document of four turned pages
 * in an invisible view, where tests set the size themselves if it matters; the last test uses a
 * real window. A conversion works for one page at a time, which setConversionPage chooses and
 * going to a page changes, so it has to be right before a point is converted.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/core/FixedNumbers.h"
#include "host/view/page/PageFiles.h"
#include "host/view/page/PageView.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"

namespace {

using viewer::toFixed;

// Four pages, turned in the four ways, with a crop box off the origin. At (200, 40) to (210, 50) each
// has a red square.
PdfText turnedPages() {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add(
      "<< /Type /Pages /Kids [4 0 R 5 0 R 6 0 R 7 0 R] /Count 4 /MediaBox [0 0 300 200] /CropBox [20 30 220 130] >>");
  // This is object 3 and the pages after it become 4 to 7, the numbers that /Kids gives; another
  // order of adding would break them.
  text.addStream("", "1 0 0 rg 200 40 10 10 re f");
  for (const char* rotation : {"0", "90", "180", "270"})
    text.add("<< /Type /Page /Parent 2 0 R /Contents 3 0 R /Rotate " + std::string(rotation) + " >>");
  return text;
}

class PageViewTest : public testing::Test {
 protected:
  TextDocument model{turnedPages(), 1};
  // The comma retains the model first and then passes it on. The members rely on their order: the
  // document needs the model, and the view needs the document.
  HVDoc document =
      HavrView::openDocumentWithParameters((PDModel::retainDocument(model), PDDoc(model)), nullptr, &invisible);
  HVPageView view = HavrView::pageViewOf(document);

  // Runs before the members go, so the model is still alive when the document closes.
  ~PageViewTest() override { HavrView::closeDocument(document, true); }

  static constexpr HVOpenParameters invisible{.visible = false};
};

TEST_F(PageViewTest, aPointOfThePageLiesWhereThePictureShowsIt) {
  const viewer::PageView& shown = viewer::pageViewOf(view);
  for (int page = 0; page < 4; ++page) {
    HavrView::setConversionPage(view, page);
    const HSFixedPoint square{toFixed(205), toFixed(45)};
    int32_t x = 0, y = 0;
    HavrView::pointToDevice(view, &square, &x, &y);

    const HVRect rect = shown.pageRect(page);
    viewer::PictureRequest request;
    request.contents = viewer::contentsFile(model, page);
    request.scale = shown.layout().scale();
    request.region = {0, 0, rect.right - rect.left, rect.bottom - rect.top};
    const viewer::Surface picture = viewer::drawPicture(request).whole.surface();
    cairo_surface_t* surface = picture.get();
    ASSERT_TRUE(x >= rect.left && x < rect.right && y >= rect.top && y < rect.bottom) << "page " << page;
    // The stride counts bytes, so the row is found before the cast to pixels. The picture starts
    // at the corner of the page, hence the subtractions. Masking drops the alpha byte.
    const auto* row = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface) +
                                                        (y - rect.top) * cairo_image_surface_get_stride(surface));
    EXPECT_EQ(row[x - rect.left] & 0xFFFFFF, 0xFF0000u) << "page " << page;

    HSFixedPoint back;
    HavrView::pointToPage(view, x, y, &back);
    EXPECT_NEAR(viewer::toDouble(back.h), 205, 0.5);
    EXPECT_NEAR(viewer::toDouble(back.v), 45, 0.5);
  }
}

TEST_F(PageViewTest, annotationsKeepSizeAndDirectionAtTheirTopLeftCorner) {
  HavrView::setConversionPage(view, 1);  // turned by 90 degrees
  viewer::pageViewOf(view).setZoom(2);
  HavrView::setConversionPage(view, 1);
  const HSFixedRect rect{toFixed(100), toFixed(100), toFixed(130), toFixed(90)};  // 30 wide, 10 high
  const HSFixedPoint corner{rect.left, rect.top};
  int32_t x = 0, y = 0;
  HavrView::pointToDevice(view, &corner, &x, &y);
  const double one = viewer::screenScale();
  // At zoom 2 the 30 by 10 rectangle is 60 by 20, and on the turned page 20 by 60, to the left of
  // the corner. Flag 8 takes off the zoom: 10 by 30. Flag 16 takes off the turn: 60 by 20, to the
  // right. With both, 24, it is 30 by 10.
  const struct {
    uint32_t flags;
    double left, top, width, height;  // from the corner
  } cases[] = {
      {0, -20 * one, 0, 20 * one, 60 * one},
      {8, -10 * one, 0, 10 * one, 30 * one},
      {16, 0, 0, 60 * one, 20 * one},
      {24, 0, 0, 30 * one, 10 * one},
  };
  for (const auto& expected : cases) {
    float edges[4];
    HavrViewUserInterface::rectToDeviceForFlags(view, expected.flags, &rect, nullptr, edges);
    EXPECT_NEAR(edges[0], x + expected.left, 1) << expected.flags;
    EXPECT_NEAR(edges[1], y + expected.top, 1) << expected.flags;
    EXPECT_NEAR(edges[2] - edges[0], expected.width, 1) << expected.flags;
    EXPECT_NEAR(edges[3] - edges[1], expected.height, 1) << expected.flags;
  }
}

TEST_F(PageViewTest, zoomingHoldsThePointUnderTheMouse) {
  viewer::PageView& shown = viewer::pageViewOf(view);
  shown.resize(150, 120);
  shown.setZoom(1);
  HavrView::goToPage(view, 2);
  HavrView::setConversionPage(view, 2);
  HSFixedPoint before, after;
  HavrView::pointToPage(view, 70, 60, &before);
  shown.zoomBySteps(3, viewer::DevicePoint{70, 60});
  HavrView::pointToPage(view, 70, 60, &after);
  // Without a real change of zoom the points would agree anyway.
  EXPECT_GT(shown.zoom(), 1.2);
  EXPECT_NEAR(viewer::toDouble(after.h), viewer::toDouble(before.h), 1);
  EXPECT_NEAR(viewer::toDouble(after.v), viewer::toDouble(before.v), 1);
}

TEST(PageView, aPosterOfTenMetresFitsTheWindow) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 28346 28346] >>");
  text.add("<< /Type /Page /Parent 2 0 R >>");
  const TextDocument document(text, 1);
  viewer::PageView view({}, document);
  view.resize(800, 600);
  // 28346 points are 393.7 inches, ten metres. The page is square, so its side is that of the
  // window, 800 or the smaller 600, less a margin at both ends.
  for (const auto& [fit, side] : {std::pair{viewer::ZoomFit::kWidth, 800}, {viewer::ZoomFit::kPage, 600}}) {
    view.setFit(fit);
    const HVRect page = view.pageRect(0);
    EXPECT_NEAR(page.right - page.left, side - 2 * viewer::PageLayout::kMargin, 1);
  }
}

// Else the bar would come and go for ever, as each time the page changes its size.
TEST_F(PageViewTest, whetherAWiderPageNeedsAScrollBarDoesNotHangOnTheRoomThatTheBarTakes) {
  constexpr int kHeight = 300, kBar = 15;
  viewer::PageView& shown = viewer::pageViewOf(view);
  shown.setFit(viewer::ZoomFit::kPage);
  for (const int page : {0, 1}) {
    shown.goToPage(page);  // the second one is upright, between broad ones
    const HVRect rect = shown.pageRect(page);
    EXPECT_LE(rect.bottom - rect.top, shown.height()) << page;
    EXPECT_GE(rect.left, 0) << page;
    EXPECT_LE(rect.right, shown.width()) << page;
  }
  int needed = 0;
  for (int width = 200; width < 700; ++width) {
    shown.resize(width, kHeight);
    const bool isNeeded = shown.isTooWideAt(kHeight);
    EXPECT_EQ(isNeeded, shown.largestScrollX() > 0);
    // The room is now less by the bar, yet the answer for the full height has to stay the same.
    shown.resize(width, kHeight - kBar);
    EXPECT_EQ(shown.isTooWideAt(kHeight), isNeeded) << width;
    needed += isNeeded;
  }
  // Of the 500 widths some must need the bar and some not, or the loop has shown nothing.
  EXPECT_TRUE(needed > 0 && needed < 500);
}

TEST_F(PageViewTest, thePageOfAConversionDoesNotScroll) {
  viewer::pageViewOf(view).resize(300, 100);
  HavrView::goToPage(view, 1);
  const int32_t first = HavrView::firstShownPage(view);
  // Answers the page that was set before, which going to page 1 had made 1.
  EXPECT_EQ(HavrView::setConversionPage(view, 3), 1);
  EXPECT_EQ(HavrView::pageNumberOfPageView(view), 3);
  EXPECT_EQ(PDModel::pageNumber(HavrView::pageOfPageView(view)), 3);
  EXPECT_EQ(HavrView::firstShownPage(view), first);
  EXPECT_EQ(HavrView::setConversionPage(view, 1), 3);
  EXPECT_EQ(HavrView::pageNumberOfPageView(view), 1);
}

using PagesOnScreenTest = WindowDriver;

// Its picture is still being drawn then.
TEST_F(PagesOnScreenTest, aPageCanBeDeletedWhileItIsDrawn) {
  open({{}, {}, {"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0]"}});
  HavrView::goToPage(view, 2);
  // Takes away the page on view and the one before it. A leftover picture would show red at (150,
  // 650).
  PDModel::deletePages(model, 1, 2, nullptr, nullptr);
  EXPECT_EQ(colorAt(150, 650), kWhite);
  EXPECT_EQ(HavrView::pageNumberOfPageView(view), 0);
}

}  // namespace
