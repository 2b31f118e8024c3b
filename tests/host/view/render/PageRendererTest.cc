/*
 * Checks that the renderer draws comments over the paper of a page, can use that paper again, and
 * does not hand over pictures that a later request has overtaken. Requests go in through draw(), a
 * callback keeps the finished picture, and single pixels of it are read.
 */
#include <glib.h>
#include <gtest/gtest.h>

#include "host/view/render/PageRenderer.h"
#include "tests/fixtures/PdfText.h"

namespace {

using viewer::PageFile;

// A page of 10 x 10 points with that on it.
PageFile page(const std::string& contents) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /MediaBox [0 0 10 10] /Count 1 /Kids [3 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R >>");
  text.addStream("", contents);
  return std::make_shared<const std::string>(text.file(1));
}

// Rows are counted from the top, but PDF counts from the bottom: a comment 2 points high at y 0
// covers rows 8 and 9. The mask drops the highest byte, which holds no colour.
uint32_t colorAt(const viewer::Pixels& pixels, int x, int y) {
  const viewer::Surface surface = pixels.surface();
  const unsigned char* const row =
      cairo_image_surface_get_data(surface.get()) + y * cairo_image_surface_get_stride(surface.get());
  return reinterpret_cast<const uint32_t*>(row)[x] & 0xFFFFFF;
}

}  // namespace

TEST(PageRenderer, changedCommentsAreDrawnOverTheKeptPaper) {
  viewer::PageRenderer renderer;
  viewer::Picture shown;
  const auto keep = [&shown](viewer::Picture picture) { shown = std::move(picture); };
  viewer::PictureRequest request;
  request.contents = page("1 0 0 rg 0 0 5 10 re f");
  request.annotations = page("0 0 1 rg 0 0 10 2 re f");
  request.region = {0, 0, 10, 10};
  std::string slow;  // nobody waits for it
  for (int i = 0; i < 200'000; ++i) slow += "0 0 9 9 re f ";
  viewer::PictureRequest unwanted;
  unwanted.contents = page(slow);
  unwanted.scale = 200;
  unwanted.region = {0, 0, 2000, 2000};
  renderer.draw(unwanted, keep);
  renderer.draw(request, keep);
  renderer.finish();
  ASSERT_TRUE(shown.isComplete);
  EXPECT_EQ(colorAt(shown.paper, 2, 9), 0xFF0000u);
  EXPECT_EQ(colorAt(shown.whole, 2, 9), 0x0000FFu);
  EXPECT_EQ(colorAt(shown.whole, 2, 1), 0xFF0000u);

  viewer::PictureRequest other;  // of which nobody takes the picture
  other.contents = page("0 1 1 rg 0 0 10 10 re f");
  other.region = request.region;
  renderer.draw(other, keep);
  g_usleep(100'000);

  // Without contents the kept paper is the ground, and just the new comment is drawn on it. Cyan
  // at one of the points below would mean that the picture of other had come through.
  request.contents = nullptr;
  request.paper = shown.paper;
  request.annotations = page("0 1 0 rg 8 0 2 10 re f");
  renderer.draw(request, keep);
  renderer.finish();
  ASSERT_TRUE(shown.isComplete);
  EXPECT_EQ(colorAt(shown.whole, 2, 9), 0xFF0000u) << "the old comment is gone";
  EXPECT_EQ(colorAt(shown.whole, 9, 9), 0x00FF00u);
  EXPECT_EQ(colorAt(shown.whole, 6, 5), 0xFFFFFFu);
}
