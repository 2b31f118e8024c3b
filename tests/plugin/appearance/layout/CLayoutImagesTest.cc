/*
 * Makes image objects from pixel streams, draws them on a page and reads back the colours. The
 * helpers build the pixels in memory, open a stream over them and stretch the image over the whole
 * page. Besides correct pictures the tests cover streams that end too early and sizes that are
 * refused. The last test goes the other way round and turns a drawn appearance into a page.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "tests/support/DrawnPage.h"

namespace {

HostStream streamOver(const std::string& data) {
  return HostStream(HavrSupport::openMemoryReadStream(data.data(), int64_t(data.size())));
}

// The array of five is four bytes and the terminator. Appending by count keeps the zero bytes,
// which would end an ordinary C string. The bytes are alpha, red, green and blue.
std::string repeated(const char (&pixel)[5], int count) {
  std::string pixels;
  while (count-- > 0) pixels.append(pixel, 4);
  return pixels;
}

void drawOnWholePage(const DrawnPage& page, MoxObj image) {
  CLayout layout;
  layout.addXObjectResource(Image_K, kNoAtom, image);
  // An image fills the unit square, so this scale spreads it over 100 by 100 units.
  layout.concatMatrix({.a = fixed(100), .d = fixed(100)});
  layout.doForm(Image_K, true);
  EXPECT_EQ(layout.getBBox(), box(0, 0, 100, 100));
  layout.addPageContents(page);
}

}  // namespace

// Two whole pictures of 2 x 2 pixels and half of one: red; blue, half as strong, its upper row not there.
TEST(CLayoutImages, LayersLieOverEachOther) {
  const DrawnPage page;
  // The last two pixels are opaque black and make only half a layer. Were they drawn, the upper
  // half would be black and not red.
  const std::string pixels =
      repeated("\xFF\xFF\0\0", 4) + repeated("\0\0\0\xFF", 2) + repeated("\x80\0\0\xFF", 2) + repeated("\xFF\0\0\0", 2);
  drawOnWholePage(page, CLayout::createLayeredARGBImageXObject(page.objects(), 2, 2, streamOver(pixels).get()));
  EXPECT_EQ(page(25, 75), 0xFF0000u);
  const uint32_t mixed = page(25, 25);
  // Blue with alpha 0x80 lies over red, so 0xFF - 0x80 = 0x7F of the red remains.
  EXPECT_NEAR(mixed >> 16, 0x7F, 2);
  EXPECT_NEAR(mixed & 0xFF, 0x80, 2);
}

TEST(CLayoutImages, TakeTheirPixelsFromTheStream) {
  const DrawnPage page;
  const std::string pixels = repeated("\xFF\0\x80\xFF", 4);
  const MoxObj opaque = CLayout::createARGBImageXObject(page.objects(), 2, 2, streamOver(pixels).get());
  // Alpha is 0xFF in each pixel, so the image needs no soft mask.
  EXPECT_FALSE(Mox::hasEntry(Mox::streamDictionary(opaque), Core::atomFromText("SMask")));
  drawOnWholePage(page, opaque);
  EXPECT_EQ(page(50, 50), 0x0080FFu);

  // One stream of 16 bytes serves both calls, so their order matters: the gray image takes 3 * 2 =
  // 6 bytes, and the 10 left are too few for the 16 of the next.
  const HostStream source = streamOver(pixels);
  const MoxObj gray = CLayout::createGrayImageXObject(page.objects(), 3, 2, source.get());
  EXPECT_EQ(HostStream(Mox::openStream(gray, kMoxStreamDecoded)).readToEnd(), pixels.substr(0, 6));
  EXPECT_FALSE(CLayout::createARGBImageXObject(page.objects(), 2, 2, source.get())) << "the stream is too short";

  const struct {
    int32_t width, height, error;
  } sizes[] = {{0, 5, kErrorBadParameter}, {5, -1, kErrorBadParameter}, {1 << 20, 1 << 20, kErrorNoMemory}};
  for (const auto& [width, height, error] : sizes) {
    for (const auto create :
         {CLayout::createRGBImageXObject, CLayout::createGrayImageXObject, CLayout::createARGBImageXObject}) {
      EXPECT_FALSE(guarded([&] { create(page.objects(), width, height, source.get()); }));
      EXPECT_EQ(Core::errorCode(), error);
    }
    // The layered variant answers a refused size with no object, where the three above raise an
    // error.
    EXPECT_FALSE(CLayout::createLayeredARGBImageXObject(page.objects(), width, height, source.get()));
  }
}

TEST(CLayoutImages, AnAppearanceBecomesAPage) {
  const DrawnPage page;
  CLayout layout;
  layout.setFillRGB(0, 0, fixed(1));
  layout.setOpacities(fixed(1), fixed(0.5));
  layout.rect(0.0, 0.0, 50.0, 20.0);
  layout.fill();
  // The box is 20 units higher than the drawn rectangle. The page takes its size from the box, so
  // its upper half stays white.
  layout.setBBox(box(0, 0, 50, 40));
  const PDPage made = CLayout::createPDPageFromMoxApp(page.document(), 0, layout.createStream(page.objects()));
  EXPECT_EQ(PDModel::pageNumber(made), 1);
  HSFixedRect mediaBox;
  PDModel::pageMediaBox(made, &mediaBox);
  EXPECT_EQ(mediaBox, box(0, 0, 50, 40));
  EXPECT_EQ(colorAt(made, 25, 10), 0x0000FFu);
  EXPECT_EQ(colorAt(made, 25, 30), 0xFFFFFFu);
  PDModel::releasePage(made);
}
