/*
 * Asks PDModel::imageAtPoint for the picture under a point of small documents built as text. The
 * first test is about a search that has to give up, the second about which picture wins, how near
 * the point must be and which box comes back.
 */
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "host/content/PageImages.h"
#include "host/core/HostStart.h"
#include "tests/support/TextDocument.h"

TEST(PageImages, theSearchForAPictureEndsWhereDrawingWouldNot) {
  // Following each Do to the end would take about 2 to the power of 60 steps.
  constexpr int kForms = 60;  // each drawn twice by the one before
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /XObject << /F 5 0 R >> >> >>");
  text.addStream("", "/F Do");
  for (int i = 0; i < kForms; ++i)
    text.addStream(
        "/Subtype /Form /BBox [0 0 99 99] /Resources << /XObject << /F " + std::to_string(i + 6) + " 0 R >> >>",
        "/F Do /F Do");
  const TextDocument document(text, 1);
  const HSFixedPoint point{};
  HSFixedRect box;
  EXPECT_FALSE(PDModel::imageAtPoint(TestPage(document, 0), &point, 0, &box));
}

TEST(PageImages, theTopmostPictureIsFoundThroughForms) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /XObject << /I 5 0 R /F 6 0 R >> >> >>");
  text.addStream("", "q 100 0 0 100 50 50 cm /I Do Q q 1 0 0 1 100 100 cm /F Do Q /Missing Do 1 cm Q Q");
  text.addStream("/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray", "x");
  // The form draws itself and has a Q without a q, yet the search has to go on to /J. Its matrix
  // doubles the 20 units of /J to 40, which puts the picture at 100 to 140 on the page.
  text.addStream(
      "/Subtype /Form /BBox [0 0 99 99] /Matrix [2 0 0 2 0 0] /Resources << /XObject << /J 7 0 R /F 6 0 R >> >>",
      "/F Do Q q 20 0 0 20 0 0 cm /J Do Q");
  text.addStream("/Subtype /Image /Width 2 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray", "xy");
  const TextDocument document(text, 1);
  const TestPage page(document, 0);
  // /I covers 50 to 150, so at 120 both pictures lie under the point and the later one wins. The
  // tolerance is 5: 47 is 3 away from /I and finds it, 40 is 10 away and does not; 147 is too far
  // from /J.
  const struct {
    int x, y, width;  // of the picture in its own pixels; 0: none
  } cases[] = {{60, 60, 1}, {120, 120, 2}, {147, 120, 1}, {47, 60, 1}, {40, 60, 0}, {300, 200, 0}};
  for (const auto& [x, y, width] : cases) {
    const HSFixedPoint point{x * kFixedOne, y * kFixedOne};
    HSFixedRect box;
    const MoxObj image = PDModel::imageAtPoint(page, &point, 5, &box);
    EXPECT_EQ(image ? Mox::integerValue(Mox::entryValue(image, viewer::atom("Width"))) : 0, width) << x << "," << y;
    if (width != 2) continue;
    EXPECT_EQ(box, (HSFixedRect{100 * kFixedOne, 140 * kFixedOne, 140 * kFixedOne, 100 * kFixedOne}));
  }
}
